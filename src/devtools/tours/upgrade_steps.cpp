#include "devtools/tours/upgrade_steps.h"

#include "client/progress/game_progress_manager.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

std::optional<std::string> SecondWord(Tour::Words words) { return words.size() > 1 ? std::optional(words[1]) : std::nullopt; }

void OpenWeaponCard(Tour& tour, Tour::Words words) {
    const WeaponDefinition& weapon = tour.WaitForState().CurrentProgress().Weapons->GetOwnedWeaponDefinition(words[0]);
    ScreensOfTour().StartWeaponInfoActivity(weapon, false, false, true, words[0], false, true, SecondWord(words), 2);
}

}  // namespace

// Each takes an owned id; then a hero may have a costume, and a weapon's card a masterwork's status effect.
void AddUpgradeSteps() {
    Tour::AddScreen("hero-level-up", [](Tour&, Tour::Words words) { ScreensOfTour().StartHeroLevelUpActivity(words[0], SecondWord(words)); });
    Tour::AddScreen("hero-ascension", [](Tour&, Tour::Words words) { ScreensOfTour().StartHeroAscensionActivity(words[0], SecondWord(words)); });
    Tour::AddScreen("weapon", OpenWeaponCard);
}

}  // namespace morvik
