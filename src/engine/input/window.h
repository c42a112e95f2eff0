#pragma once

namespace morvik::engine {

// Hands, keys, size, focus and closing of the desktop's window go where a phone's would. Called at the start of every
// frame; waits while the window is minimised, as a phone halts an app in the background. Nothing without a window.
void ReadWindowEvents();

}  // namespace morvik::engine
