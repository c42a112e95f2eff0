/*
 * Declares the screen that stands between the level-up view and the rules. The view passes a
 * HeroSacrifice to the public questions to learn its price and gain, and to LevelUp or a
 * notification when the button is tapped. The selection is not kept here, so each call that needs
 * it is given it.
 */
#pragma once

#include "rules/model/heroes/owned_hero.h"
#include "screens/heroes/upgrade/hero_sacrifice.h"
#include "screens/heroes/upgrade/owned_hero_activity.h"

namespace morvik {

class HeroLevelUpViewController;
enum class OperationResult : int32_t;

// Feeds other heroes, and to a costume also costume items, to one hero. It asks and warns; the results screen applies.
class HeroLevelUpActivity : public OwnedHeroActivity {
public:
    std::string Name() const override { return "HeroLevelUp"; }

    void Prepare(std::string ownedHeroId, OptionalCostumeId costumeId);
    void Enter() override;
    void Resume() override;

    const CharacterLevelUpParameters& Parameters() const;
    int32_t FoodCost(const HeroSacrifice& sacrifice) const;
    XpGain GainFrom(const HeroSacrifice& sacrifice) const;
    bool WillReachMaxLevelAfterLevelUp(const HeroSacrifice& sacrifice) const;
    bool IsInWarDefenseTeam(const std::string& ownedHeroId) const;  // of a war that is on
    bool IsInPvpEventDefenseTeam(const std::string& ownedHeroId) const;

    // Leads on to CheckWarTeamAndLevelUp and then FinalizeLevelUp; a failed check or an
    // unconfirmed warning ends the chain.
    void LevelUp(HeroSacrifice sacrifice);
    void ShowCannotLevelUpHeroNotification(const HeroSacrifice& sacrifice);
    void ShowMaxLevelReachedNotification();
    void ShowHeroInformation(const std::string& ownedHeroId, const OptionalCostumeId& costumeId);

protected:
    void ShowTutorialStep(const std::string& stepId) override;

private:
    OperationResult Check(const HeroSacrifice& sacrifice) const;
    std::vector<Sacrificed> StrongestFirst(const HeroSacrifice& sacrifice) const;  // without trainers
    bool CostumeHasCaughtUpWithHero() const;
    // May ask the player a second time, so the sacrifice can be out of date when FinalizeLevelUp
    // receives it.
    void CheckWarTeamAndLevelUp(const HeroSacrifice& sacrifice);
    void FinalizeLevelUp(const HeroSacrifice& sacrifice);
    // Null when the portrait is out of sight or the index is out of range, so callers must test
    // it.
    engine::Transform* TutorialTarget(int32_t index);

    engine::Handle<HeroLevelUpViewController> _view;

    COMPONENT(HeroLevelUpActivity, OwnedHeroActivity)
};

}  // namespace morvik
