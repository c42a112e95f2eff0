#pragma once

#include <cstdint>
#include <string>

#include "core/json/model.h"
#include "rules/tutorial/tutorial_types.h"

// What the state keeps of each flow, and what each does to the rest of the game.

namespace morvik {

class GameProgress;
class Operation;

class ITutorialState {
public:
    virtual ~ITutorialState() = default;

    void Init(GameProgress& progress) { _progress = &progress; }

    virtual bool Started() const { return Completed(); }
    virtual bool Completed() const = 0;
    virtual bool CanStart() const { return !Started(); }
    virtual bool CanContinue() const { return false; }  // after a restart
    virtual void StartTutorial() {}
    virtual void CompleteTutorial() = 0;

    // These two are asked only while the flow runs.
    virtual bool IsModifierEnabled(GameLogicModifier) const { return false; }
    virtual void PostApply(const Operation&) {}

protected:
    GameProgress* _progress = nullptr;

    POLYMORPHIC_MODEL(ITutorialState)
};

// A flow that only shows something; a restart aborts it.
class SimpleTutorialState : public ITutorialState {
public:
    bool Completed() const override { return _completed; }
    void CompleteTutorial() override { _completed = true; }

private:
    bool _completed = false;

    POLYMORPHIC_MODEL(SimpleTutorialState, ITutorialState)
};

class RepeatableTutorialState : public SimpleTutorialState {
public:
    bool Started() const override { return false; }

    POLYMORPHIC_MODEL(RepeatableTutorialState, SimpleTutorialState)
};

// Ends with a gift of emblems.
class HeroClassUnlockedTutorialState : public SimpleTutorialState {
public:
    void CompleteTutorial() override;

    POLYMORPHIC_MODEL(HeroClassUnlockedTutorialState, SimpleTutorialState)
};

// Counts as completed only for a while.
class InviteAFriendTutorialState : public ITutorialState {
public:
    int64_t CompletedAt = 0;

    bool Completed() const override;
    void CompleteTutorial() override;

    POLYMORPHIC_MODEL(InviteAFriendTutorialState, ITutorialState)
};

// A flow that begins once and goes on after a restart.
class ResumableTutorialState : public ITutorialState {
public:
    bool Started() const override { return _started; }
    bool Completed() const override { return _completed; }
    bool CanContinue() const override { return true; }
    void StartTutorial() override { _started = true; }
    void CompleteTutorial() override { _completed = true; }

private:
    bool _started = false;
    bool _completed = false;

    POLYMORPHIC_MODEL(ResumableTutorialState, ITutorialState)
};

// Gives two of an item, and a free battle in which to try them.
class BattleItemsTutorialState : public ResumableTutorialState {
public:
    void Init(GameProgress& progress, TutorialType type);
    void StartTutorial() override;
    bool IsModifierEnabled(GameLogicModifier modifier) const override;

private:
    TutorialType _type = TutorialType::BattleItems;

    POLYMORPHIC_MODEL(BattleItemsTutorialState, ResumableTutorialState)
};

// Gives a weapon and all that its first level costs.
class WeaponLevelUpTutorialState : public ResumableTutorialState {
public:
    bool WeaponDisassembled = false;

    void StartTutorial() override;
    bool IsModifierEnabled(GameLogicModifier modifier) const override;
    void PostApply(const Operation& operation) override;

    POLYMORPHIC_MODEL(WeaponLevelUpTutorialState, ResumableTutorialState)
};

class MiniGameTutorialState : public ResumableTutorialState {
public:
    bool CanStart() const override { return !Completed() && CanContinue(); }
    bool CanContinue() const override;
    void PostApply(const Operation& operation) override;

    POLYMORPHIC_MODEL(MiniGameTutorialState, ResumableTutorialState)
};

// A new player's first minutes: all that they show is free, and the first levels of the map are won by the story.
class OnboardingTutorialState : public ResumableTutorialState {
public:
    static constexpr const char* NewHeroId = "combat_specialist";  // is trained, levelled and ascended
    static constexpr int32_t NewHeroLevelForAscension = 20;

    bool SkipTimersCompleted = false;
    bool HeroDailySummonCompleted = false;
    bool WeaponDailySummonCompleted = false;
    bool EpicHeroSummonCompleted = false;
    bool CollectIronCompleted = false;
    bool PrepareForAscensionCompleted = false;
    int32_t SkippedTimers = 0;

    bool CanContinue() const override { return !Completed(); }  // new rules may have skipped it
    void StartTutorial() override;
    void CompleteTutorial() override;
    bool IsModifierEnabled(GameLogicModifier modifier) const override;
    void PostApply(const Operation& operation) override;

    // The flow has moved from one step to the next.
    void OnStep(const std::string& completedStepId, const std::string& nextStepId);

private:
    void TeachFirstRecipes();
    void GiveAscensionCost();
    bool PostApplyElsewhere(const Operation& operation);
    void OnSummon(const std::string& productId);
    void PrepareForAscension(int32_t mainTeamIndex);
    void CompleteLevelIfCurrent(int32_t seasonIndex);
    void AddHeroIfMissing(int32_t level);
    void ReportBeatenThugs(int32_t count);

    POLYMORPHIC_MODEL(OnboardingTutorialState, ResumableTutorialState)
};

}  // namespace morvik
