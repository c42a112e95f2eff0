/*
 * Gives tours the words to open hero screens and to measure the roster and the cards.
 * AddHeroSteps() registers them; each one works on the screens of the running tour and, where it
 * needs heroes, on the player's state, for which it waits. The measuring steps run frames
 * themselves and write their results to the log as lines that begin with "Measured:".
 */
#include "devtools/tours/hero_steps.h"

#include <algorithm>
#include <ctime>
#include <map>

#include "client/content/localisation/descriptions/hero_talent_description_helper.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/user_settings.h"
#include "core/support/logging.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "screens/cards/card_scroller_selector.h"
#include "screens/crafting/openers.h"
#include "screens/heroes/card/hero_card_activity.h"
#include "screens/heroes/card/hero_card_view.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/roster/roster_activity.h"
#include "screens/heroes/roster/roster_view_controller.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/presentation/portraits/hero_sorter.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// The last of the player's heroes of that kind, or none. "$hero" names it from now on.
const KeyHeroDefinitionPair* FindOwnedHero(Tour& tour, const std::string& heroId) {
    // The loop does not stop at a match, so the last one wins. Without a match "$hero" keeps its
    // old value. The pointer belongs to the player's state and must not be kept beyond it.
    const KeyHeroDefinitionPair* found = nullptr;
    for (const auto& hero : tour.WaitForState().CurrentProgress().Heroes->OwnedIdToHeroDefinitions.Values()) {
        if (hero->HeroDefinition.Id == heroId) found = hero.get();
    }
    if (found) tour.Values["hero"] = found->Key;
    return found;
}

void OpenHero(Tour& tour, Tour::Words words) {
    ActivityManager& screens = ScreensOfTour();
    const KeyHeroDefinitionPair* const owned = FindOwnedHero(tour, words[0]);
    // Without an owned hero there is no key to open the full screen with, so a dialog shows the
    // kind at its highest stats instead.
    if (!owned)
        return CommonUtils::ShowHeroInfoMaxStats(
            words[0], screens.Configurations(), screens,
            screens.Configurations().LogicConfiguration()->Battle->IsCostume(words[0]));
    screens.StartHeroInfoActivity(owned->HeroDefinition, {.OwnedHeroId = owned->Key, .HasLevelUpButtons = true});
}

void OpenTalentDialog(Tour& tour, Tour::Words words) {
    // The state is needed only for its configuration; the hero is a basic one made from the ID, so
    // the player need not own it.
    const auto config = tour.WaitForState().CurrentProgress().Config;
    const HeroDefinition hero = HeroDefinition::BasicHeroWithId(words[0]);
    const HeroConfiguration& kind = config->Battle->GetHeroConfig(hero.Id);
    ShowHeroTalentDialog(ScreensOfTour(), {},
                         HeroTalentDescriptionHelper::GetTalentDescriptionKey(0, config, kind, hero),
                         config->HeroClass->GetNode(0), kind, {ButtonInfo("common.ok")});
}

// Gives the client so many heroes behind the rules' back, for as long as it lives.
class LentHeroes {
public:
    // Goes round the kinds until the total is reached, leaving out costumes. With 1 hero owned, 3
    // kinds and a total of 6, the first round adds lent_0 to lent_2 and the second lent_3 and
    // lent_4. If the player has enough already, nothing is lent.
    LentHeroes(const GameProgress& progress, int32_t total)
        : _owned(const_cast<Heroes&>(*progress.Heroes).OwnedIdToHeroDefinitions) {
        while (_owned.Count() < total) {
            for (const auto& kind : progress.Config->Battle->Heroes.Values()) {
                if (kind->IsCostume() || _owned.Count() == total) continue;
                const auto hero = std::make_shared<KeyHeroDefinitionPair>();
                hero->Key = _lent.emplace_back("lent_" + std::to_string(_lent.size()));
                hero->HeroDefinition = HeroDefinition::BasicHeroWithId(kind->Id);
                _owned.Add(hero->Key, hero);
            }
        }
    }
    // Removes only what was lent. It works through a reference into the player's state, so that
    // state must outlive this object.
    ~LentHeroes() {
        for (const std::string& id : _lent) _owned.Remove(id);
    }

private:
    decltype(Heroes::OwnedIdToHeroDefinitions)& _owned;
    std::vector<std::string> _lent;
};

// Processor time, the least of many rounds: what others do on the machine only ever adds to it.
void TimeRoster(Tour& tour, Tour::Words words) {
    const LentHeroes lent(tour.WaitForState().CurrentProgress(), std::stoi(words[0]));
    std::map<std::string, int64_t> least;
    const auto time = [&](const std::string& what, const std::function<void()>& action) {
        const std::clock_t start = std::clock();
        action();
        tour.Game.RunFrame();
        const int64_t microseconds = (std::clock() - start) * 1'000'000 / CLOCKS_PER_SEC;
        // The right side is evaluated first, so emplace() stores a first measurement before
        // least[what] could create a zero. After that the smaller value stays: 900, 700 and 800
        // leave 700.
        least[what] = std::min(least.emplace(what, microseconds).first->second, microseconds);
    };
    RosterActivity& roster = ScreensOfTour().Screen<RosterActivity>();
    for (int32_t round = 0; round < 20; round++) {
        time("opening", [] { StartRosterActivity(ScreensOfTour(), TabType::RosterHeroes); });
        RosterViewController& view = roster.RosterView();
        // Both orders share one name, so the cheaper of the two is what remains. ByPower stays set
        // after the step.
        for (const HeroSortingType order : {HeroSortingType::ByName, HeroSortingType::ByPower}) {
            HeroSorter::CurrentSorting() = order;
            time("sorting", [&] { view.HeroSorter().OnSortingChanged.Fire(); });
        }
        // Moves the content from 0 to 1000 at frame 10 and back to 0 at frame 20, with a frame
        // drawn up by the game at each of the 21 positions.
        time("scrolling", [&] {
            for (int32_t frame = 0; frame <= 20; frame++) {
                view.Part("Pages/Heroes/Grid/Content")
                    .Transform()
                    .SetAnchoredPosition({0, 100.0f * (10 - std::abs(frame - 10))});
                tour.Game.RunFrame();
            }
        });
        // Closes the roster outside the measured part, so that the next round opens it again.
        roster.GoBack();
        tour.Game.RunFrame();
    }
    for (const auto& [what, microseconds] : least)
        Logging::LogInfo("Measured: " + what + " " + words[0] + " " + std::to_string(microseconds));
}

void SwipeCards(Tour& tour, Tour::Words) {
    auto& card = *tour.WaitFor(":HeroCardView").Get<HeroCardView>();
    // Weak pointers, since strong ones would keep the very pictures alive whose release is
    // measured.
    std::vector<std::weak_ptr<engine::Sprite>> seen;
    const size_t count = ScreensOfTour().Screen<RosterActivity>().OrderedOwnedHeroesIds().size();
    for (size_t i = 0; i < count; i++) {
        card.Scroller().SelectNext();
        tour.Game.Run(0.2);
        const auto& art = card.SpriteImage().Sprite();
        if (std::ranges::none_of(seen, [&](const auto& other) { return other.lock() == art; })) seen.push_back(art);
    }
    // Counts the pictures that something else still holds at the end: "art 40 3" means 40 heroes
    // swiped and 3 pictures still loaded.
    const auto kept = std::ranges::count_if(seen, [](const auto& art) { return !art.expired(); });
    Logging::LogInfo("Measured: art " + std::to_string(count) + " " + std::to_string(kept));
}

}  // namespace

void AddHeroSteps() {
    Tour::AddScreen("roster [weapons]", [](Tour&, Tour::Words words) {
        StartRosterActivity(ScreensOfTour(), words.empty() ? TabType::RosterHeroes : TabType::RosterWeapons);
    });
    Tour::AddScreen("hero ID", OpenHero);  // one that the player lacks is shown at its best
    // Unlike "hero", this needs a hero that the player owns, because the screen is opened with its
    // key.
    Tour::AddScreen("talents HERO", [](Tour& tour, Tour::Words words) {
        StartHeroTalentActivity(ScreensOfTour(), engine::Existing(FindOwnedHero(tour, words[0])).Key, {});
    });
    Tour::AddScreen("first-talent HERO", OpenTalentDialog);
    Tour::AddStep(
        {"time-roster", "N", "logs what opening, sorting and scrolling a roster of so many heroes cost", TimeRoster});
    Tour::AddStep(
        {"swipe-cards", "", "through the whole roster, and logs how many of their pictures stay loaded", SwipeCards});
}

}  // namespace morvik
