#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "rules/battle/modes/mode_logic.h"
#include "rules/model/items/item_data.h"
#include "rules/tutorial/tutorial_types.h"

namespace morvik {

class ProvinceConfiguration;

// How a tutorial changes the rules of one campaign battle.
class TutorialBattleModifiers {
public:
    OrderedSet<GameLogicModifier> ActiveModifiers;

    bool HasGameLogicModifier(GameLogicModifier modifier) const { return ActiveModifiers.Contains(modifier); }

    MODEL(TutorialBattleModifiers)
};

// A level of the campaign.
class PveBattleData : public BattleData {
public:
    BattleItems Items;
    morvik::LevelId LevelId;
    bool IsLevelCompleted = false;  // before this battle
    std::optional<morvik::TutorialBattleModifiers> TutorialBattleModifiers;

    morvik::BattleType BattleType() const override { return BattleType::PvE; }
    std::optional<morvik::LevelId> BattleLevelId() const override { return LevelId; }
    std::shared_ptr<BattleResult> BattleFleeResult() const override;
    bool RevivalAllowed() const override { return true; }

private:
    void InitLogic(const std::shared_ptr<const LogicConfiguration>& config) override;

    POLYMORPHIC_MODEL(PveBattleData, BattleData)
};

// The level's loot is drawn before the first turn and spread over its enemies. Its result is a PveBattleResult.
class PveBattleLogic : public LootingLogic {
public:
    using LootingLogic::LootingLogic;
    void Init(const PveBattleData& data);

    BattleType TypeOfBattle() const override { return BattleType::PvE; }
    std::shared_ptr<BattleResult> GetBattleResult() const override;
    const LevelConfiguration& GetLevelConfiguration(const LevelId& levelId) const override;

    static BattleLoot RandomizeLoot(const LevelConfiguration& level, const LogicConfiguration& config, IRandom& random,
                                    int32_t freeHeroSlots, int32_t freeWeaponSlots);
    static std::vector<std::string> GetVictoryRewardItems(IRandom& random, const ProvinceConfiguration& province);
    static std::vector<std::string> GetHeroesReward(const ProvinceConfiguration& province, IRandom& random,
                                                    int32_t freeSlots);
    static std::vector<std::string> GetWeaponsReward(const ProvinceConfiguration& province, IRandom& random,
                                                     int32_t freeSlots);

    // For a bare logic: draws the level's waves, and counts all their enemies as beaten, with their badges.
    void WinWithoutBattle(const LevelConfiguration& level, PveBattleResult& kills, BattleLoot& loot);

private:
    void AddBadges(BattleLoot& loot, int32_t assassins, MapSeasons season) const;
};

}  // namespace morvik
