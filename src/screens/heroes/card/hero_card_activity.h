/*
 * Declares the activity behind the hero card, which the view calls for everything that reaches
 * beyond the card: saving, opening other screens, dialogs and tutorials. Prepare must run first,
 * as it creates the view and stores the options that the other methods read. The view knows what
 * is on show, the options know which owned hero and costume are meant, and many answers combine
 * the two.
 */
#pragma once

#include <optional>

#include "rules/model/heroes/owned_hero.h"
#include "screens/cards/abstract_card_view.h"
#include "ui/stack/activity.h"
#include "ui/stack/card_options.h"

namespace morvik {

class AllianceManager;
class GameProgress;
class HeroCardView;

// One hero as a card, over the screen that has opened it.
class HeroCardActivity : public Activity, public ICardActivity, public ITutorialHandler {
public:
    std::string Name() const override { return "HeroCard"; }
    bool IsFullScreen() const override { return false; }

    // Takes the options by value and keeps them; callers can move theirs in.
    void Prepare(const HeroDefinition& heroDefinition, HeroCardOptions options);
    void ChangeCostume(const HeroDefinition& heroDefinition);  // the open card shows another look of its hero
    // Opens the card again for another owned hero, where ChangeCostume keeps it open.
    void ChangeDisplayedHero(const std::string& ownedHeroId);

    void TakeNewRules() override;
    bool HandleBackAction() override;
    void CheckTutorials() override;

    Activity& Behaviour() override { return *this; }
    void GoBack() override;
    void MarkAsDirty() override;
    void ShowFavouriteNotification(bool favourite) override;
    void GoToLevelUp() override;
    void ShowLevelUpDisabledDialog() override;
    void GoToAscension() override;
    void ShowAscensionDisabledDialog() override;
    void ChangeFavoriteStatus(bool status) override;
    bool AreFeaturesUnlocked() override { return true; }

    // Refers into _options, which the next Prepare overwrites; copy it if it has to last. Empty
    // for a hero that is not owned.
    const std::string& OwnedHeroId() const { return _options.OwnedHeroId; }
    void LevelUpHeroSpecial();
    bool IsHeroSpecialLevelUpAvailable() const;
    bool CanLevelUpSpecial() const;
    bool CanLevelUpClass() const;
    bool IsPlayerInHexMapCampsite() const;
    bool CreateCostumeIfNeeded();  // false when the hero lacks the one that is shown, and cannot have it
    void ShowSpecialLevelUpFeatureLockedDialog();
    void ShowTalentTreeFeatureLockedDialog();
    void ShowCostumeFeatureLockedDialog();

private:
    using Opener = void (*)(ActivityManager& screens, const std::string& ownedHeroId,
                            const OptionalCostumeId& costumeId);

    // Valid as long as the progress manager keeps that progress, so fetch it again instead of
    // storing it.
    const GameProgress& Progress() const;
    void ConfigureCard(const HeroDefinition& heroDefinition, bool isCostumeChanged);
    // Empty when the plain look is on show, even if the options name a costume.
    OptionalCostumeId ShownCostumeId() const;
    // Closes the card before it calls open, and does neither when the costume on show cannot be
    // had.
    void HandOverTo(Opener open);
    Routine CheckTutorialsAfterRewardsAnimationTask();
    void ShowTutorialStep();

    // Created in Prepare, and used by nearly all methods without asking whether it is there.
    engine::Handle<HeroCardView> _view;
    engine::Handle<AllianceManager> _allianceManager;
    HeroCardOptions _options;
    // Kept so that a new check can stop one that is still waiting for the reveal.
    engine::RoutineHandle _tutorialCheck;

    COMPONENT(HeroCardActivity, Activity)
};

}  // namespace morvik
