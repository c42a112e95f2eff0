#pragma once

#include <memory>
#include <string>

namespace morvik {

class GameProgress;

constexpr const char* SavedProgressFile = "/progress";  // in the private folder

// What the device holds of the player's state, without a last battle that has not opened. None when nothing is saved or
// the file is damaged; fails when another build has written it.
std::shared_ptr<GameProgress> ReadSavedProgress();

// Whose state that is; empty when nothing is saved.
std::string SavedPlayerId();

}  // namespace morvik
