/*
 * Adds tour steps and screens for heroes and weapons that the player owns. The step "owned" looks
 * up an owned id by the id of its definition and stores it in the tour's values under a name.
 * Later words can then pass it as $NAME to the screens, which expect owned ids and open the
 * level-up, the ascension or the weapon card on the tour's screens.
 */
#include "devtools/tours/upgrade_steps.h"

#include "client/progress/game_progress_manager.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/card_options.h"

namespace morvik {

namespace {

std::optional<std::string> SecondWord(Tour::Words words) {
    return words.size() > 1 ? std::optional(words[1]) : std::nullopt;
}

// Owned ids are numbers written as text, and the highest counts as the newest. They are compared
// as numbers, because as text "9" would come after "10". Heroes and weapons are searched alike, so
// the caller need not say which it means.
std::string NewestOwnedId(const GameProgress& progress, const std::string& id) {
    int32_t newest = -1;
    for (const auto& [ownedId, hero] : progress.Heroes->OwnedIdToHeroDefinitions) {
        if (hero->HeroDefinition.Id == id) newest = std::max(newest, std::stoi(ownedId));
    }
    for (const auto& [ownedId, weapon] : progress.Weapons->OwnedIdToWeaponDefinitions) {
        if (weapon->WeaponDefinition.Id == id) newest = std::max(newest, std::stoi(ownedId));
    }
    // The search starts from -1, so an owned id of 0 still counts as found.
    if (newest < 0) throw ArgumentException("The player has no " + id);
    return std::to_string(newest);
}

void RememberOwnedId(Tour& tour, Tour::Words words) {
    // Waits for the state first, as the progress is read from it.
    tour.Values[words[0]] = NewestOwnedId(tour.WaitForState().CurrentProgress(), words[1]);
}

void OpenWeaponCard(Tour& tour, Tour::Words words) {
    const WeaponDefinition& weapon = tour.WaitForState().CurrentProgress().Weapons->GetOwnedWeaponDefinition(words[0]);
    ScreensOfTour().StartWeaponInfoActivity(weapon, {.OwnedWeaponId = words[0],
                                                     .HasLevelUpButtons = true,
                                                     .ShowDisassembleButton = true,
                                                     .StatusEffectId = SecondWord(words).value_or(""),
                                                     .StatusEffectBattlesLeft = 2});
}

}  // namespace

void AddUpgradeSteps() {
    Tour::AddStep(
        {"owned", "NAME ID", "$NAME stands for the owned id of the newest such hero or weapon", RememberOwnedId});

    Tour::AddScreen("hero-level-up OWNED-ID [COSTUME]", [](Tour&, Tour::Words words) {
        StartHeroLevelUpActivity(ScreensOfTour(), words[0], SecondWord(words));
    });
    Tour::AddScreen("hero-ascension OWNED-ID [COSTUME]", [](Tour&, Tour::Words words) {
        StartHeroAscensionActivity(ScreensOfTour(), words[0], SecondWord(words));
    });
    Tour::AddScreen("weapon OWNED-ID [STATUS-EFFECT]", OpenWeaponCard);
}

}  // namespace morvik
