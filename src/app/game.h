#pragma once

#include "app/options.h"

namespace morvik {

// Runs the game until the player or the options end it; the process's exit code.
int RunGame(const Options& options);

}  // namespace morvik
