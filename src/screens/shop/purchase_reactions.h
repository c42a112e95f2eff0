#pragma once

namespace morvik {

class ActivityManager;

// Tells the player what the store has to say, and lets popups wait for it.
void ListenToStore(ActivityManager& manager);

// Shows what arrives: purchases, and the rewards for invites, milestones and a first alliance.
void ListenToRewards(ActivityManager& manager);

}  // namespace morvik
