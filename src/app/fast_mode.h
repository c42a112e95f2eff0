#pragma once

#include "app/options.h"

namespace morvik {

// Plays the steps, the tour and the frames of the options on the fast game; the process's exit code.
int RunFast(const Options& options);

}  // namespace morvik
