/*
 * Describes changes of a building that the game progress can record, each tied at compile time to
 * one GameProgressEventType. A shared template carries the slot and the text form, so a concrete
 * class adds only what its change needs, such as the level reached. BankStateChangedEvent stands
 * apart and names no slot.
 */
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
    // Joins the name of the event type and the slot; a level or flag of a derived class does not
    // show up.
    std::string ToString() const override { return NameOf(TheType) + " on " + Slot; }
};

class BuildingUpgradeStartedEvent : public BuildingEventOf<GameProgressEventType::BuildingUpgradeStarted> {
public:
    using BuildingEventOf::BuildingEventOf;
};

class BuildingConversionStartedEvent : public BuildingEventOf<GameProgressEventType::BuildingConversionStarted> {
public:
    using BuildingEventOf::BuildingEventOf;
};

class BuildingConversionFinishedEvent : public BuildingEventOf<GameProgressEventType::BuildingConversionFinished> {
public:
    using BuildingEventOf::BuildingEventOf;
};

class BuildingUpgradeFinishedEvent : public BuildingEventOf<GameProgressEventType::BuildingUpgradeFinished> {
public:
    BuildingUpgradeFinishedEvent(std::string slot, int32_t level) : BuildingEventOf(std::move(slot)), Level(level) {}
    // The level after the work, which is the old one when an upgrade came to nothing.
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
