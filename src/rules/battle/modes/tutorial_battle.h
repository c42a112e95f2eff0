#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/battle/modes/mode_logic.h"

namespace morvik {

class WaveConfiguration;

class TutorialTeamMember {
public:
    std::string HeroId;
    int32_t HeroLevel = 0;
    int32_t AscensionLevel = 0;
    std::string WeaponId;
    int32_t WeaponLevel = 0;
    int32_t WeaponAscensionLevel = 0;

    MODEL(TutorialTeamMember)
};

// The script of one battle of the onboarding.
class TutorialLevelParameters {
public:
    std::vector<int32_t> ElementsToGenerate;  // numbers of ElementType: the first board, then the first refills
    std::vector<TutorialTeamMember> TeamMembers;
    int32_t Seed = 0;

    TeamData Team() const;

    MODEL(TutorialLevelParameters)
};

class ITutorialBattleListener {
public:
    virtual ~ITutorialBattleListener() = default;
    virtual void DarkLordKilledParty() = 0;  // in level 1, when an enemy has cast its special
};

// A scripted battle. It is no part of the player's state, and cannot be read back from JSON.
class TutorialBattleData : public BattleData {
public:
    // With its logic, which plays by the tutorial's own rules. The listener must outlive it.
    static std::shared_ptr<TutorialBattleData> Create(const morvik::LevelId& levelId,
                                                      const TutorialLevelParameters& parameters,
                                                      const std::shared_ptr<const LogicConfiguration>& tutorialLogic,
                                                      ITutorialBattleListener& listener, int64_t startTimeSeconds,
                                                      int32_t battleConfigId);

    morvik::LevelId LevelId;

    morvik::BattleType BattleType() const override { return BattleType::OnBoardingTutorial; }
    std::optional<morvik::LevelId> BattleLevelId() const override { return LevelId; }
    std::shared_ptr<BattleResult> BattleFleeResult() const override;
    bool RevivalAllowed() const override { return true; }

private:
    void InitLogic(const std::shared_ptr<const LogicConfiguration>&) override {}  // it has one from the start

    POLYMORPHIC_MODEL(TutorialBattleData, BattleData)
};

// Its result is a PveBattleResult.
class TutorialBattleLogic : public LootingLogic {
public:
    using LootingLogic::LootingLogic;
    void Init(const TutorialBattleData& data, ITutorialBattleListener& listener, TutorialLevelParameters parameters);

    BattleType TypeOfBattle() const override { return BattleType::OnBoardingTutorial; }
    std::shared_ptr<BattleResult> GetBattleResult() const override;
    bool SpecialShieldsEnabled() const override { return _levelNumber >= 2; }

private:
    bool UseEnemySpecial(EnemyInstance& enemy) override;
    ModifiedDamage GetNormalAttackDamageToHero(EnemyInstance& enemy, CharacterInstance& targetHero, bool isCritical,
                                               const SpecialActions& sideEffects) override;
    CharacterInstance& ChooseTargetHero(const CharacterList& pool) override;

    void CreateScriptedWave(const LevelConfiguration& level, int32_t number);
    EnemyDefinition DrawCommonEnemy(const LevelConfiguration& level, const EnemyPositionInFormation& position);
    int32_t EnemyTutorialStartingTurns(int32_t drawnTurns) const;

    ITutorialBattleListener* _listener = nullptr;
    int32_t _levelNumber = 0;
};

}  // namespace morvik
