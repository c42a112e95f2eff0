#pragma once

#include <functional>

namespace morvik::engine {

// Slow work, one piece after the other on a thread of its own. The function that it answers, if any, runs on the main
// thread at the start of a later frame.
void RunInBackground(std::function<std::function<void()>()> work);

}  // namespace morvik::engine
