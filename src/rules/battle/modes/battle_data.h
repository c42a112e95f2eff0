#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "core/random/deterministic_random.h"
#include "rules/battle/board/records/battle_action.h"
#include "rules/battle/modes/team_data.h"
#include "rules/map/level_id.h"

namespace morvik {

class BattleLogic;
class BattleResult;
class LogicConfiguration;
class OpponentData;

// A battle in progress as the player's state holds it: never a board, but all that it began with and the actions since.
// Its logic is made on demand and brought to the present by replaying them, here and at the server.
//
// Each mode has a record of its own, made known by ModelFamilyOf<BattleData>().Add<...>(); the tutorial's is not, so it
// can be written but never read back.
class BattleData {
public:
    BattleData() = default;
    BattleData(const DeterministicRandom& random, TeamData ownTeam,
               std::optional<std::vector<std::string>> levelProperties, int64_t startTimeSeconds,
               std::string buildVersion, int32_t battleConfigId);
    virtual ~BattleData() = default;

    DeterministicRandom Random;  // as the battle began: the logic draws from a copy
    TeamData OwnTeam;
    int32_t FreeHeroSlots = 0;  // when it began; they cap the rewards
    int32_t FreeWeaponSlots = 0;
    int64_t StartTimeSeconds = 0;
    std::string BuildVersion;  // of the client that started it
    int32_t BattleConfigId = 0;
    std::optional<std::vector<std::string>> LevelProperties;
    int32_t LevelPropertyEffectLevel = 0;
    std::vector<std::shared_ptr<BattleAction>> BattleActions;  // oldest first

    // Not stored.
    std::shared_ptr<BattleLogic> Logic;

    virtual morvik::BattleType BattleType() const = 0;
    virtual std::optional<LevelId> BattleLevelId() const = 0;
    // What stands for the result when the battle must be abandoned.
    virtual std::shared_ptr<BattleResult> BattleFleeResult() const = 0;
    virtual const morvik::OpponentData* OpponentData() const { return nullptr; }
    virtual std::optional<std::string> TitanId() const { return {}; }
    virtual bool RevivalAllowed() const { return false; }
    // Amounts by blessing id that every hero of the team enjoys; only the hex map has them.
    virtual const IndexedDictionary<std::string, int32_t>* HeroBlessings() const { return nullptr; }

    bool Initialized() const { return Logic != nullptr; }
    // The logic stands at the start of the battle: the stored actions are not replayed here.
    void InitLogicIfNeeded(const std::shared_ptr<const LogicConfiguration>& config);
    // Makes the logic and brings it to the present. When that fails, the record stays without one.
    void ReplayIfNeeded(const std::shared_ptr<const LogicConfiguration>& config);
    // The server's generator replaces the one that the start has drawn, before any action.
    void Reseed(const DeterministicRandom& random) {
        Random = random;
        Logic.reset();
    }
    void SetBattleLogic(std::shared_ptr<BattleLogic> logic) { Logic = std::move(logic); }

    // Applies the action and records it. One that the logic refuses fails and is not recorded.
    void PerformAction(const std::shared_ptr<BattleAction>& action);

    DeterministicRandom GetRandomCopy() const { return Random.Copy(); }
    int32_t AutoMovesCount() const;
    // For how long its time has stood still, until the last action.
    int64_t MillisHeld() const {
        return BattleActions.empty() ? 0 : std::max<int64_t>(BattleActions.back()->MillisHeld(), 0);
    }

protected:
    // Makes this mode's logic, sets it up from the record and stores it in Logic.
    virtual void InitLogic(const std::shared_ptr<const LogicConfiguration>& config) = 0;

    POLYMORPHIC_MODEL(BattleData)
};

}  // namespace morvik
