#pragma once

namespace morvik {

class GameProgressManagerCore;

// Ends the open battle as far as it was fought, by the rules that the state has now. One that they cannot even set up
// any more is dropped.
void CountInterruptedBattle(GameProgressManagerCore& manager);

}  // namespace morvik
