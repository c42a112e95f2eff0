#pragma once

namespace morvik {

// Battles outside the player's state, of any team, kind and configuration, for looking at what their turns show.
void AddSparringSteps();

}  // namespace morvik
