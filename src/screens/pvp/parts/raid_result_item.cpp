/*
 * Fills one row of the raid history with outcome, opponent, gains and losses, and offers revenge
 * where the raid allows it. Rows are pooled and filled again for other raids, so SetConfiguration
 * shows or hides each optional part anew and replaces the click handlers. A tap on the row reports
 * the opponent's id to the list's owner. A tap on the revenge button searches the current history
 * for the raid and passes its place there to the opener.
 */
#include "screens/pvp/parts/raid_result_item.h"

#include "client/content/localisation/language.h"
#include "client/runtime/engine_tools.h"
#include "core/time/game_time.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress.h"
#include "rules/state/resource_type.h"
#include "screens/pvp/openers.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(RaidResultItemView) = {};

void RaidResultItemView::SetConfiguration(const RaidResultItemConfig& config) {
    const RaidResult& raid = *config.RaidResult;
    Label("Result").SetKey(raid.Victory ? "defenseresults.youwon" : "defenseresults.youlost");
    Label("Result").SetColor(raid.Victory ? TextColor::ResourceAvailable : TextColor::ResourceUnavailable);
    Label("Time").SetKey(Language::GetFriendlyTimeAgo(raid.ServerTime));
    Label("Name").SetText(DisableMarkup(raid.Opponent.Name));
    // Victory is from the player's side. A lost defense (false, true) and a won attack (true,
    // false) both mean that the attacker won; a won defense (true, true) means that he did not.
    const bool attackerWon = raid.Victory != raid.IsDefense;  // a revenge that was beaten off is only an attack
    Label("Kind").SetKey(std::string(raid.IsDefense ? "raids.enemy" : "raids.player") +
                         (raid.IsRevengeAttempt && attackerWon ? "revenge" : "attack"));
    Part<ProfileAvatar>("Avatar").Configure(raid.Opponent);

    // During the cooldown the change counts as 0, which hides the trophies, and the note that the
    // season is over appears below instead.
    ShowChange("Changes/Trophies", ResourceType::Trophies, raid.IsDuringCooldown ? 0 : raid.TrophyDelta);
    ShowChange("Changes/Food", ResourceType::Food, raid.FoodDelta);
    ShowChange("Changes/Iron", ResourceType::Iron, raid.IronDelta);
    if (Show("Changes/SeasonOver", raid.IsDuringCooldown)) ExplainSeasonOver("Changes/SeasonOver");

    ShowRevenge(config.RaidResult);
    // The copied config shares ownership of the raid, so the tap still finds it after the list has
    // dropped its own entry.
    Get<CustomButton>()->OnClick = [config] { Fire(config.OnClick, config.RaidResult->Opponent.Id); };
}

void RaidResultItemView::ShowChange(std::string_view path, ResourceType resource, int32_t delta) {
    // A change of 0 hides the counter, so from here on delta < 1 in the colour choice means a
    // loss.
    if (!Show(path, delta != 0)) return;
    CountAt(path).Configure(resource, delta, false, true, true);
    CountAt(path).SetTextColor(delta < 1 ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable);
}

void RaidResultItemView::ShowRevenge(const std::shared_ptr<const RaidResult>& raid) {
    // This is 7 × 86,400 seconds, or seven days. The comparison is strict: a raid exactly seven
    // days old no longer shows its power.
    constexpr int64_t PowerShownForSeconds = 604'800;
    const bool powerIsKnown =
        raid->AttackerTeamPower > 0 && GameTime::ServerTimeSeconds() - raid->ServerTime < PowerShownForSeconds;
    if (Show("Power", raid->CanRevenge() && powerIsKnown)) {
        Label("Power/Value").SetText(std::to_string(raid->AttackerTeamPower));
        Explain("Power", "defenseresults.teampower.title", "defenseresults.teampower.description");
    }
    if (!Show("Revenge", raid->CanRevenge())) return;
    GenericButton& button = ButtonAt("Revenge");
    button.SetContents({raid->Revenged ? "raids.alreadyrevenged" : "raids.revenge"});
    // A raid that is already revenged, or has no retries left, keeps its button as long as
    // CanRevenge() holds, but it cannot be pressed.
    button.SetInteractable(!raid->Revenged && raid->RetriesLeft > 0);
    button.OnClick = [this, raid] { Revenge(*raid); };
}

// Its place is looked up now: a full history moves up with every new raid.
void RaidResultItemView::Revenge(const RaidResult& raid) {
    const auto history = Progress().RaidsHistory->GetAllResults();
    for (int32_t index = static_cast<int32_t>(history.size()) - 1; index >= 0; index--) {
        const RaidResult& other = *history[index];
        // Server time and opponent together identify the raid: the same opponent may appear
        // several times, and the place in the list is not stable. CanRevenge() is asked again
        // because the row may have been filled a while ago.
        if (other.CanRevenge() && other.ServerTime == raid.ServerTime && other.Opponent.Id == raid.Opponent.Id) {
            return StartRevengeRaidActivity(Screens(), other.Opponent.Name, index);
        }
    }
    // The raid has left the history or can no longer be revenged, so the player is told instead of
    // being sent against a wrong entry.
    Screens().ShowLightweightNotification("raids.revenge.too_late");
}

}  // namespace morvik
