// New heroes and weapons are claimed card by card, the last first.
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/model/weapons/weapon_definition.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/card/hero_card_activity.h"
#include "screens/summons/openers.h"
#include "screens/weapons/card/weapon_card_activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

namespace {

// Shows the last definition of its own copy of the list and hands the rest to the next call
// through claimSingle, so three items A, B, C appear as C, B, A. It ends when the list is empty
// and onFinished fires.
template <class Definition>
void ShowCollectedSequence(ActivityManager& manager, std::vector<Definition> added,
                           const ActivityManager::Action& onFinished, bool offerClaimAll) {
    // Also covers a list that is empty from the start: no card opens and the caller still gets its
    // callback.
    if (added.empty()) return Fire(onFinished);
    // Copied before pop_back, which destroys the element in the vector.
    const Definition shown = added.back();
    added.pop_back();
    // A card closes itself when it is claimed alone.
    const auto claimSingle = [&manager, added, onFinished, offerClaimAll] {
        // The captured list is already one shorter. It is passed by value, so the closure keeps
        // its own list unchanged.
        ShowCollectedSequence(manager, added, onFinished, offerClaimAll);
    };
    // Stays an empty function when claiming all is not offered, and goes to the card as such.
    ActivityManager::Action claimAll;
    if (offerClaimAll) {
        // Opens no further card: onFinished goes to the manager, and the remaining definitions are
        // dropped with the closure.
        claimAll = [&manager, onFinished] { manager.ResumeParentActivity(onFinished); };
    }
    // The type of the definition selects the hero or the weapon overload.
    ShowTrainingFinishedDialog(manager, shown, claimSingle, claimAll);
}

}  // namespace

void ShowHeroesCollectedSequence(ActivityManager& screens, std::vector<HeroDefinition> heroesAdded,
                                 std::function<void()> onSequenceFinished, bool showClaimAllButtonIfNeeded) {
    // Read once at the start, so the answer holds for the whole sequence.
    const bool unlocked = screens.ProgressManager().CurrentProgress().Base->ClaimAllUnlockedForTrainingCamps();
    ShowCollectedSequence(screens, std::move(heroesAdded), onSequenceFinished, showClaimAllButtonIfNeeded && unlocked);
}

void ShowWeaponsCollectedSequence(ActivityManager& screens, std::vector<WeaponDefinition> weaponsAdded,
                                  std::function<void()> onSequenceFinished, bool showClaimAllButtonIfNeeded) {
    // Weapons depend on the weaponsmith's unlock, heroes on that of the training camps.
    const bool unlocked = screens.ProgressManager().CurrentProgress().Base->ClaimAllUnlockedForWeaponsmith();
    ShowCollectedSequence(screens, std::move(weaponsAdded), onSequenceFinished, showClaimAllButtonIfNeeded && unlocked);
}

void ShowTrainingFinishedDialog(ActivityManager& screens, const HeroDefinition& heroDefinition,
                                std::function<void()> onClaimSingle, std::function<void()> onClaimAll) {
    ZorAudio::PlaySound("ui_item_appear");
    HeroCardActivity& card = screens.Screen<HeroCardActivity>();
    // The preparing lambda captures the parameters by reference, so it must run before this
    // function returns.
    screens.PushActivity(card,
                         [&] { card.Prepare(heroDefinition, {.OnDismiss = onClaimSingle, .OnClaimAll = onClaimAll}); });
}

void ShowTrainingFinishedDialog(ActivityManager& screens, const WeaponDefinition& weaponDefinition,
                                std::function<void()> onClaimSingle, std::function<void()> onClaimAll) {
    ZorAudio::PlaySound("ui_item_appear");
    WeaponCardActivity& card = screens.Screen<WeaponCardActivity>();
    screens.PushActivity(card, [&] {
        card.Prepare(weaponDefinition,
                     {.OnDismiss = onClaimSingle, .OnClaimAll = onClaimAll, .ShowDisassembleButton = true});
    });
}

}  // namespace morvik
