#pragma once

#include <optional>

#include "rules/common/text_key.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

enum class ResourceType : int32_t;
class ActivityManager;
class GameProgress;
class GenericButton;
class LeaderboardManager;
class LogicConfiguration;
class ResourceCount;

// Base of what raids and tournaments show: the state, and the tooltips that they share.
class PvpView : public CompositeView {
public:
    static TextKey RankText(std::string key, int32_t rank);  // with a dash below 1
    // Empty when the two are the same.
    static TextKey TierChangeText(const std::string& currentTierId, const std::string& previousTierId);
    static TextKey ColoredTierName(const std::string& tierId) { return "raids.tierscolored." + tierId; }

protected:
    ActivityManager& Screens();
    const GameProgress& Progress();
    const LogicConfiguration& Rules();

    GenericButton& ButtonAt(std::string_view path);
    ResourceCount& CountAt(std::string_view path);

    // These make a tap on the part show a tooltip.
    void Explain(std::string_view path, TextKey title, TextKey message);
    void ExplainResource(std::string_view path, ResourceType resource);
    void ExplainSeasonOver(std::string_view path);

    void ShowTeamPower(std::string_view path, int32_t power);        // on a "templates/pvp/power"
    void ShowTournamentScore(std::string_view path, int32_t score);  // a dash below 0
    void ShowDefeats(std::string_view path);                         // on a "templates/pvp/defeats"
    TextKey MainTeamName(int32_t teamIndex);

private:
    engine::Handle<ActivityManager> _activityManager;
    COMPONENT(PvpView, CompositeView)
};

// A mark for each life that the tournament has cost: "templates/pvp/defeats".
class RaidTournamentDefeatsCounter : public CompositeView {
public:
    void Init(int32_t livesLeft, int32_t maxLives, std::function<void()> onClick);

    COMPONENT(RaidTournamentDefeatsCounter, CompositeView)
};

LeaderboardManager& Leaderboards();

// The screens, dialogs and parts of raids and tournaments.
void RegisterPvpTypes();

}  // namespace morvik
