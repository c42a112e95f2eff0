#pragma once

namespace morvik::engine {

class Sprite;

// Hands, keys, size, focus and closing of the desktop's window go where a phone's would. Called at the start of every
// frame; waits while the window is minimised, as a phone halts an app in the background. Nothing without a window.
void ReadWindowEvents();

void SetWindowIcon(const Sprite& icon);  // nothing without a window

}  // namespace morvik::engine
