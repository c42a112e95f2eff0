#pragma once

namespace morvik {

// Tells the player of rewards that were drawn while no screen waited for them, as after a restart, and of having been
// taken out of the wars.
void AddPendingOutcomes();

}  // namespace morvik
