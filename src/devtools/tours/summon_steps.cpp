// The summons' screens for `open`.
#include "client/progress/game_progress_manager.h"
#include "core/support/logging.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/lottery_schedules.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/summons/openers.h"
#include "screens/summons/selection/promo_activity.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

void OpenSummon(Tour&, Tour::Words words) {
    ActivityManager& screens = ScreensOfTour();
    // The number of words picks the screen: none gives the list, two or more go straight to a
    // draw, and exactly one falls through to the showcase below.
    if (words.empty()) return StartSummonSelectionActivity(screens);
    // Only "box" turns the last flag on; any other second word leaves it off.
    if (words.size() > 1) return StartSummonActivity(screens, words[0], true, true, words[1] == "box");
    GameProgressManager& game = screens.ProgressManager();
    for (const ScheduledLotteryType type : ScheduledLotteryTypes) {  // as the list does, which players come from
        // The showcase is opened directly here, so lotteries that are due must be started first.
        // The check keeps out those that cannot start now.
        if (game.CurrentProgress().Shop->CanStartScheduledLottery(type)) game.StartScheduledLottery(type);
    }
    // Read after the lotteries have been started, from the progress as it then is.
    const ShopConfiguration& shop = *game.CurrentProgress().Config->Shop;
    StartSummonShowcaseView(screens, shop.GetProduct(words[0]).As<LotteryProductDefinition>());
}

void OpenPromotion(Tour&, Tour::Words words) {
    // Without a word it is the recurring promotion; otherwise the word must name a PromoType.
    StartPromoActivity(ScreensOfTour(), words.empty() ? PromoType::Recurring : ParseEnum<PromoType>(words[0]));
}

void OpenTrainedHeroes(Tour&, Tour::Words words) {
    std::vector<HeroDefinition> heroes;
    // Each word is a hero's id, and the heroes are shown in the order written. The callback at the
    // end only leaves a line in the log.
    for (const std::string& id : words) heroes.push_back(HeroDefinition::BasicHeroWithId(id));
    ShowHeroesCollectedSequence(
        ScreensOfTour(), heroes, [] { Logging::LogInfo("All heroes are claimed"); }, true);
}

}  // namespace

void AddSummonSteps() {
    Tour::AddScreen("summon [PRODUCT [jumper|box]]", OpenSummon);  // the list, a showcase, or a draw with its film
    Tour::AddScreen("promotion [TYPE]", OpenPromotion);
    Tour::AddScreen("trained HERO ...", OpenTrainedHeroes);
}

}  // namespace morvik
