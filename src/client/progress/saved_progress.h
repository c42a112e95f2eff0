#pragma once

#include <memory>

namespace morvik {

class GameProgress;

constexpr const char* SavedProgressFile = "/progress";  // in the private folder

// What the device holds of the player's state, up to the first operation whose outcome has not come. None when nothing,
// or nothing readable, is saved.
std::shared_ptr<GameProgress> ReadSavedProgress();

}  // namespace morvik
