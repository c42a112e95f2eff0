/*
 * Gives the raid and tournament views their common access to game state and their common tooltips
 * and counters. Screens() is the root: it makes sure the injected manager is there, and Progress()
 * and Rules() are reached through it. The tooltip helpers all end in Explain, which ties a tap on
 * a part to an information box placed at that part. The counter of lost lives is a component of
 * its own, which ShowDefeats fills from the rules and the progress.
 */
#include "screens/pvp/parts/pvp_view.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/events/leaderboard_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/runtime/registry.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/state/game_progress.h"
#include "rules/state/resource_type.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(PvpView) = {INJECT(_activityManager)};
COMPONENT_FIELDS(RaidTournamentDefeatsCounter) = {};

TextKey PvpView::RankText(std::string key, int32_t rank) {
    return {std::move(key), rank < 1 ? "-" : std::to_string(rank)};
}

TextKey PvpView::TierChangeText(const std::string& currentTierId, const std::string& previousTierId) {
    // An empty key tells the caller that there is no change to announce. Below, the previous tier
    // is passed first although it is the second parameter, so the text gets the old tier before
    // the new one.
    if (currentTierId == previousTierId) return {};
    return TextKey::Format("battleresults.pvp.raid_tier_change", ColoredTierName(previousTierId),
                           ColoredTierName(currentTierId));
}

ActivityManager& PvpView::Screens() {
    // Injection may not have happened yet when a view is first used, so code here goes through
    // this method and not through the field.
    EnsureInjection();
    return *_activityManager;
}

const GameProgress& PvpView::Progress() { return Screens().ProgressManager().CurrentProgress(); }
// The rules come from the progress, so they can be read only where a progress exists.
const LogicConfiguration& PvpView::Rules() { return *Progress().Config; }

GenericButton& PvpView::ButtonAt(std::string_view path) { return Part<GenericButton>(path); }
ResourceCount& PvpView::CountAt(std::string_view path) { return Part<ResourceCount>(path); }

void PvpView::Explain(std::string_view path, TextKey title, TextKey message) {
    // The part is looked up once, now, and kept by reference as the anchor of the box; title and
    // message are copied. The path is only a view of the caller's string and must not be captured.
    OnTap(path, [this, &target = Part(path).Transform(), title, message] {
        Screens().ShowInformationBox(title, message, target);
    });
}

void PvpView::ExplainResource(std::string_view path, ResourceType resource) {
    Explain(path, Language::GetResourceNameKey(resource), Language::GetResourceDescriptionKey(resource));
}

void PvpView::ExplainSeasonOver(std::string_view path) {
    Explain(path, "raids.season.inactive", "raids.season_ended.trophies_description");
}

void PvpView::ShowTeamPower(std::string_view path, int32_t power) {
    Label(std::string(path) + "/Value").SetText(std::to_string(power));
    Explain(path, "teamedit.power", "teampower.description");
}

void PvpView::ShowTournamentScore(std::string_view path, int32_t score) {
    // A score of -1 gives a dash, while 0 is a real score and is shown as a number.
    if (score < 0) return CountAt(path).Configure(ResourceType::PvpEventBounty, TextKey(Language::Dash));
    CountAt(path).Configure(ResourceType::PvpEventBounty, score, false, false, false, true);
}

void PvpView::ShowDefeats(std::string_view path) {
    const PvpEventsConfiguration& tournaments = *Rules().PvpEvents;
    const TextKey message =
        TextKey::Format("raids.tournament.lives.info.message", tournaments.Lives, tournaments.ContinueCost.Amount);
    auto& counter = Part<RaidTournamentDefeatsCounter>(path);
    // The total of lives comes from the rules and the lives left from the progress. The message is
    // already formatted, so a tap shows the values of this call.
    counter.Init(Progress().PvpEvents->LivesLeft, tournaments.Lives, [this, &counter, message] {
        Screens().ShowInformationBox("raids.tournament.lives.info.title", message, counter.Transform());
    });
}

TextKey PvpView::MainTeamName(int32_t teamIndex) {
    const std::string name = Progress().Heroes->GetMainTeam(teamIndex).TeamName.value_or("");
    // An unnamed team gets a numbered name that counts from 1: index 0 becomes team 1. A name
    // given by the player is passed as literal text, so it is not taken for a language key, and
    // its markup is disabled.
    return name.empty() ? TextKey("teamedit.team", teamIndex + 1) : TextKey::Literal(DisableMarkup(name));
}

LeaderboardManager& Leaderboards() { return Registry::GetOnlyIfNoOtherWay<LeaderboardManager>(); }

// With maxLives 3 and livesLeft 1, the first three children are shown and those at 0 and 1 get a
// mark, since 3 - 1 = 2. Children beyond maxLives are hidden, so the template may hold more than a
// tournament grants.
void RaidTournamentDefeatsCounter::Init(int32_t livesLeft, int32_t maxLives, std::function<void()> onClick) {
    Get<CustomButton>()->OnClick = std::move(onClick);
    int32_t index = 0;
    for (engine::Object* life : Part("Lives").Children()) {
        life->SetActive(index < maxLives);
        // The index moves on in this line, so it has to stay the last use of it in the loop.
        life->Find("Mark")->SetActive(index++ < maxLives - livesLeft);
    }
}

}  // namespace morvik
