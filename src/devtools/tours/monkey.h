#pragma once

namespace morvik {

// The step `monkey`: a player without sense or mercy, on a phone with a bad line.
void AddMonkeySteps();

}  // namespace morvik
