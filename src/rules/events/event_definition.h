#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "core/json/model.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/configuration/schedules.h"

namespace morvik {

MORVIK_ENUM(EventType, RecurringChallenge, Seasonal, RecurringMercenary, AllianceOps, RecurringMasterwork,
            RecurringZombie, Legends, MonsterIsland, RecurringMusic, RecurringCostume, None)

class EventTypeUtils {
public:
    // Has a quarantine, an aftermath and a state for each player.
    static bool IsChallengeEvent(EventType type);
    // Comes from a rotation.
    static bool IsRecurringEvent(EventType type) {
        return IsChallengeEvent(type) || type == EventType::RecurringCostume;
    }
    static bool IsMajorEvent(EventType type) { return IsRecurringEvent(type) || type == EventType::Seasonal; }
};

// An event, raid season or tournament: it is played, then the results are worked out (the quarantine), then they are
// shown (the aftermath). Every span includes its first second and not its end.
class CompetitionEventDefinition : public ScheduleEntry {
public:
    int64_t QuarantineEndTime = 0;  // these two follow from the configured durations
    int64_t AftermathEndTime = 0;

    int64_t StartTime() const final { return _startTime; }
    int64_t EndTime() const final { return _endTime; }

    bool IsActive(int64_t gameTime) const { return _startTime <= gameTime && gameTime < _endTime; }
    bool IsQuarantineOver(int64_t gameTime) const { return gameTime >= QuarantineEndTime; }
    bool IsAftermath(int64_t gameTime) const { return IsQuarantineOver(gameTime) && gameTime < AftermathEndTime; }
    bool IsClientAftermath(int64_t gameTime, int32_t clientAftermathDuration) const {
        return IsAftermath(gameTime) && gameTime < _endTime + clientAftermathDuration;
    }

protected:
    int64_t _startTime = 0;
    int64_t _endTime = 0;
};

// One occurrence of an event.
class GenericEventDefinition : public CompetitionEventDefinition {
public:
    std::string Id;  // shared by the occurrences of one event
    EventType Type = EventType::RecurringChallenge;
    ElementType AssociatedElementType = ElementType::None;
    std::optional<std::string> EventBundle;  // a product of the shop
    std::optional<std::string> EventOffer;
    bool Skipped = false;

    void Init(int32_t quarantineDuration, int32_t aftermathDuration);

    std::string Identifier() const override { return Id; }
    bool RequiresAlliance() const { return Type == EventType::AllianceOps || Type == EventType::MonsterIsland; }
    bool IsPlayerEligible(bool isInAlliance) const { return isInAlliance || !RequiresAlliance(); }

    POLYMORPHIC_MODEL(GenericEventDefinition)
};

using EventFilter = std::function<bool(const GenericEventDefinition& definition)>;

}  // namespace morvik
