#pragma once

namespace morvik {

// The test runner's steps and scripts, for tours.
void AddRunnerSteps();

}  // namespace morvik
