#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/battle/modes/hex_map_team.h"
#include "rules/battle/modes/mode_logic.h"
#include "rules/model/items/item_data.h"

namespace morvik {

// Against a horde when it has a level, else against a titan.
class HexMapBattleData : public BattleData {
public:
    BattleItems Items;
    std::optional<std::string> TitanEnemyConfigId;
    int32_t TitanLevel = 0;
    int32_t TitanMaxHealth = 0;
    int32_t TitanDamageReceived = 0;  // before this battle
    int32_t HordeEnemiesLeft = 0;
    std::vector<HexMapTeamMember> TeamMemberDefinitions;  // with the empty slots
    std::optional<IndexedDictionary<std::string, int32_t>> BlessingsToAmounts;
    int64_t HexMapBattleStartTime = 0;  // the server's own
    std::optional<morvik::LevelId> LevelId;

    morvik::BattleType BattleType() const override { return BattleType::HexMap; }
    std::optional<morvik::LevelId> BattleLevelId() const override { return LevelId; }
    std::shared_ptr<BattleResult> BattleFleeResult() const override;
    const IndexedDictionary<std::string, int32_t>* HeroBlessings() const override {
        return BlessingsToAmounts ? &*BlessingsToAmounts : nullptr;
    }

private:
    void InitLogic(const std::shared_ptr<const LogicConfiguration>& config) override;

    POLYMORPHIC_MODEL(HexMapBattleData, BattleData)
};

class HexMapBattleResult : public BattleResult {
public:
    int32_t TitanHealthDamageDone = 0;
    int32_t HordeEnemiesKilled = 0;
    IndexedDictionary<std::string, HexMapHeroHealth> OwnedHeroIdToHeroHealth;  // for the next battle
    IndexedDictionary<std::string, int32_t> ItemIdToAmountLeft;

    BattleType TypeOfBattle() const override { return BattleType::HexMap; }

    POLYMORPHIC_MODEL(HexMapBattleResult, BattleResult)
};

// The heroes come with the wounds of their last battle, adjusted for the bonuses that have changed since.
class HexMapBattleLogic : public ModeLogic {
public:
    using ModeLogic::ModeLogic;
    void Init(const HexMapBattleData& data);

    BattleType TypeOfBattle() const override { return BattleType::HexMap; }
    std::shared_ptr<BattleResult> GetBattleResult() const override;
    const LevelConfiguration& GetLevelConfiguration(const LevelId& levelId) const override;
    int32_t TotalHordeEnemiesCount() const override { return _hordeEnemiesLeft; }

private:
    std::vector<HexMapTeamMember> _filledSlots;  // one for each hero
    int32_t _titanStartingHealth = 0;
    int32_t _hordeEnemiesLeft = -1;
};

}  // namespace morvik
