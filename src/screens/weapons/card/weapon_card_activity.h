/*
 * Declares the weapon card's screen, which joins the upgrade screens' base with the interface
 * through which a card view calls its screen. The view shows and the activity decides: taps arrive
 * at the overrides below, which check the progress and open other screens. View and options are
 * both set by Prepare, so it comes before any other call on the card.
 */
#pragma once

#include "screens/cards/abstract_card_view.h"
#include "screens/heroes/upgrade/upgrade_activity.h"
#include "ui/stack/card_options.h"

namespace morvik {

class WeaponCardView;
class WeaponDefinition;

// One weapon as a card, over the screen that has opened it.
class WeaponCardActivity : public UpgradeActivity, public ICardActivity {
public:
    std::string Name() const override { return "WeaponCard"; }
    bool IsFullScreen() const override { return false; }

    void Prepare(const WeaponDefinition& weaponDefinition, WeaponCardOptions options);
    void TakeNewRules() override;
    bool HandleBackAction() override;

    Activity& Behaviour() override { return *this; }
    void GoBack() override;
    void MarkAsDirty() override;
    void ShowFavouriteNotification(bool favourite) override;
    void GoToLevelUp() override;
    void ShowLevelUpDisabledDialog() override;
    void GoToAscension() override;
    void ShowAscensionDisabledDialog() override;
    void ChangeFavoriteStatus(bool status) override;
    bool AreFeaturesUnlocked() override;

    // True for a weapon in the main team; other teams do not count.
    bool IsEquipped() const;
    void Disassemble();

protected:
    void ShowTutorialStep(const std::string& stepId) override;

private:
    bool RefusesWhileLocked(const std::string& titleKey);  // and says why
    Routine ShowTutorialStepAfterReveal();

    // Created in Prepare and used without a null check afterwards.
    engine::Handle<WeaponCardView> _view;
    // Kept whole after Prepare, because TakeNewRules prepares the card again from it and GoBack
    // needs its dismiss callback.
    WeaponCardOptions _options;

    COMPONENT(WeaponCardActivity, UpgradeActivity)
};

// The weapons' card, level-up, ascension and disassembly.
void RegisterWeaponTypes();

}  // namespace morvik
