#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "rules/state/game_progress_event.h"

namespace morvik {

template <GameProgressEventType TheType>
class BuildingEventOf : public GameProgressEventOf<TheType> {
public:
    explicit BuildingEventOf(std::string slot) : Slot(std::move(slot)) {}
    std::string Slot;
    std::string ToString() const override { return NameOf(TheType) + " on " + Slot; }
};

using BuildingUpgradeStartedEvent = BuildingEventOf<GameProgressEventType::BuildingUpgradeStarted>;
using BuildingConversionStartedEvent = BuildingEventOf<GameProgressEventType::BuildingConversionStarted>;
using BuildingConversionFinishedEvent = BuildingEventOf<GameProgressEventType::BuildingConversionFinished>;

class BuildingUpgradeFinishedEvent : public BuildingEventOf<GameProgressEventType::BuildingUpgradeFinished> {
public:
    BuildingUpgradeFinishedEvent(std::string slot, int32_t level) : BuildingEventOf(std::move(slot)), Level(level) {}
    int32_t Level;
};

class BuildingUpdatedEvent : public BuildingEventOf<GameProgressEventType::BuildingUpdated> {
public:
    BuildingUpdatedEvent(std::string slot, bool relocated) : BuildingEventOf(std::move(slot)), Relocated(relocated) {}
    bool Relocated;
};

// No rule records it: deposits show as changes of the gems.
class BankStateChangedEvent : public GameProgressEventOf<GameProgressEventType::BankStateChanged> {};

}  // namespace morvik
