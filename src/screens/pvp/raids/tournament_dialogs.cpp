/*
 * Builds the tournament's side screens from data the caller already holds: past battles, loot
 * tiers, rules, and the rewards of a finished tournament. The openers at the end are the way in,
 * and those that make a dialog fill it before showing it. The history splits one mixed list of
 * results into two pages, whose row counts then decide subtitles, the info text and the note about
 * the limit. Loot tiers and special rules come from the configuration, so callers pass in at most
 * the player's own standing and results.
 */
#include "screens/pvp/raids/tournament_dialogs.h"

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "core/support/string_utils.h"
#include "core/time/game_time.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/event_scoring.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress.h"
#include "rules/state/resource_type.h"
#include "screens/events/parts/dynamic_rewards_entry.h"
#include "screens/pvp/openers.h"
#include "screens/social/profile/openers.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/stack_types.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

COMPONENT_FIELDS(PvpEventHistoryEntry) = {};
COMPONENT_FIELDS(PvpEventHistoryDialog) = {FIELD(_rowTemplate)};
COMPONENT_FIELDS(PvpEventLootTableDialog) = {FIELD(_rowTemplate)};
COMPONENT_FIELDS(PvpEventRulesDialog) = {};

// ---- the history ----

void PvpEventHistoryEntry::SetConfiguration(const PvpEventRaidResult& result) {
    Label("Result").SetKey(result.Victory ? "defenseresults.youwon" : "defenseresults.youlost");
    Label("Result").SetColor(result.Victory ? TextColor::ResourceAvailable : TextColor::ResourceUnavailable);
    Part<ProfileAvatar>("Avatar").Configure(result.Opponent);
    // A name may hold characters that read as formatting tags, so these are switched off before
    // the label can interpret them.
    Label("Name").SetText(DisableMarkup(result.Opponent.Name));
    Label("Time").SetKey(Language::GetFriendlyTimeAgo(result.Time));
    // The counter is configured only for attacks; on a defense it is hidden and left as it is.
    if (Show("Score", !result.IsDefense))
        CountAt("Score").Configure(ResourceType::PvpEventBounty, result.Score, false, false, true);

    // No event may have started yet; the null result then becomes a start time of 0 in the handler
    // below.
    const PvpEventDefinition* tournament = Rules().PvpEvents->GetLastStartedEvent(GameTime::ServerTimeSeconds());
    // Id and start time are captured by value because the tap comes after this call, when the
    // reference to the result may be gone.
    Get<CustomButton>()->OnClick = [this, id = result.Opponent.Id, start = tournament ? tournament->StartTime() : 0] {
        StartPlayerInfoPvpEventActivity(Screens(), id, start, false);
    };
}

void PvpEventHistoryDialog::Prepare(const std::vector<PvpEventRaidResult>& raidResults, const Defense& defense) {
    // The page is filled first because its subtitle needs the number of rows that came out.
    const int32_t attacks = ShowRaidResults("Attacks", raidResults, false);
    Label("Attacks/Subtitle").SetKey("raids.tournament.history.subtitle.attack", attacks);
    Part("Attacks/Info").Get<CustomButton>()->OnClick = [this] {
        Screens().ShowInformationBox("raids.tournament.history.attacks", "raids.tournament.history.description.attack",
                                     Part("Attacks/Info").Transform());
    };

    const int32_t defenses = ShowRaidResults("Defenses", raidResults, true);
    Label("Defenses/Subtitle").SetFormatKey("raids.tournament.history.subtitle.defense", L(defense.Grade));
    // The handler gets copies of the defense and the count, since it runs after this call has
    // ended. A single defense is enough to switch from the general text to the one with the
    // player's numbers.
    Part("Defenses/Info").Get<CustomButton>()->OnClick = [this, defense, defenses] {
        ExplainDefense(defense, defenses > 0);
    };
    // A full list may have been cut, so the note appears from exactly 30 defenses on; with 29 it
    // stays hidden.
    Show("Defenses/List/Content/Limit", defenses >= DefenseLimit);

    PrepareTabs({{TabType::PvpEventHistoryAttacks, "Attacks"}, {TabType::PvpEventHistoryDefenses, "Defenses"}});
}

// The last comes first. Answers how many there are.
int32_t PvpEventHistoryDialog::ShowRaidResults(const std::string& page,
                                               const std::vector<PvpEventRaidResult>& raidResults, bool showDefenses) {
    // Both pages read the same list, and each keeps the results whose IsDefense matches
    // showDefenses, so a result lands on exactly one of them. Rows are added without clearing
    // earlier ones, so call this once per page and dialog.
    int32_t count = 0;
    for (const PvpEventRaidResult& result : raidResults) {
        if (result.IsDefense != showDefenses) continue;
        auto& row = _rowTemplate->Instantiate<PvpEventHistoryEntry>(&Part(page + "/List/Content"));
        // Putting each new row at the top reverses the list: results A, B, C end up as C, B, A. It
        // also keeps the limit note, which sits in the same container, below the rows.
        row.Owner().SetSiblingIndex(0);
        row.SetConfiguration(result);
        count++;
    }
    Show(page + "/Nothing", count == 0);
    return count;
}

void PvpEventHistoryDialog::ExplainDefense(const Defense& defense, bool hasDefended) {
    std::vector<TextKey> grades;
    for (const PvpEventDefenseScoring& grade : Progress().Config->PvpEvents->PvpEventScoring.DefenseScoringThresholds) {
        // The letter of a grade comes from its position. The size before the push is the index, so
        // the first threshold gets GetRankLetter(1) and the third GetRankLetter(3); reordering the
        // thresholds would rename the grades.
        const std::string letter = Language::GetRankLetter(static_cast<int32_t>(grades.size()) + 1);
        grades.push_back(TextKey::Format("raids.tournament.defense_grade.info",
                                         L(StringUtils::FormatPerMilAsPercent(grade.ScoreThreshold)), L(letter),
                                         grade.Score));
    }
    // Per mil becomes percent with one decimal, which is dropped when it is zero: 625 gives 62 and
    // 5, so "62.5", while 600 gives "60".
    const int32_t tenths = defense.WinPermil % 10;
    const std::string percent =
        std::to_string(defense.WinPermil / 10) + (tenths == 0 ? "" : "." + std::to_string(tenths));
    // Without a defense there is no win rate to tell, so the message names the grade alone and
    // leaves out percent and score.
    const TextKey message = hasDefended
                                ? TextKey::Format("raids.tournament.history.description.defense", L(percent),
                                                  L(defense.Grade), defense.Score)
                                : TextKey::Format("raids.tournament.history.defenses_general_info", L(defense.Grade));
    Screens().ShowInformationBox(
        "raids.tournament.history.defenses", message, Part("Defenses/Info").Transform(), 0,
        engine::Alignment::MiddleCenter, VerticalPosition::Auto, {}, "raids.tournament.defense_grade.info.title",
        TextKey::Paragraphs({"raids.tournament.defense_grade.info.description", TextKey::Lines(grades)}));
}

// ---- rewards and rules ----

void PvpEventLootTableDialog::Configure(int32_t currentLootTierThreshold, bool isRegistered) {
    // The position in this list is the tier number. StartPvpEventRewards names its tier through
    // the same text call and list, so both places show the same name.
    const std::vector<DynamicEventRewards>& tiers = Progress().Config->PvpEvents->Rewards;
    for (int32_t index = 0; index < std::ssize(tiers); index++) {
        auto& row = _rowTemplate->Instantiate<DynamicRewardsEntry>(&Part("List/Content"));
        row.Configure(tiers[index], Language::GetDynamicEventLootTierTextKey(index, tiers), "raids.tournament",
                      currentLootTierThreshold, isRegistered, index);
        AddExampleRow(row, tiers[index].Loot);
    }
}

void PvpEventRulesDialog::Prepare() {
    std::vector<TextKey> rules, rarities, elements;
    for (const std::string& id : Progress().Config->PvpEvents->SpecialRuleIds) {
        rules.push_back(TextKey::Format(Language::Colon, TextKey::Highlight(Language::GetPvpEventNameKey(id)),
                                        Language::GetPvpEventSpecialRule(Progress().Config, id)));
    }
    for (const int32_t stars : {5, 4, 3}) {
        std::string row;
        // For 3 stars the row is ":star:" three times, followed by a line break and the text
        // raids.tournament.limitation.rarity3. Another rarity needs such a text as well as an
        // entry in the loop.
        for (int32_t i = 0; i < stars; i++) row += ":star:";
        rarities.push_back(TextKey::Format(Language::CombinedTexts, L(row + "\n"),
                                           TextKey("raids.tournament.limitation.rarity" + std::to_string(stars))));
    }
    // These ids are written out here and not read from the configuration, so a new element limit
    // must be added by hand, together with its text.
    for (const std::string limit : {"all_elements", "no_blue", "no_green", "no_purple", "no_red", "no_yellow"})
        elements.emplace_back("team_element_requirements." + limit);
    Label("Modifiers/Content/Text")
        .SetFormatKey("raids.tournament.rules.modifiers.all", TextKey::Paragraphs(rules), TextKey::Paragraphs(rarities),
                      TextKey::Lines(elements));
    PrepareTabs(
        {{TabType::RaidTournamentRulesGeneral, "General"}, {TabType::RaidTournamentRulesModifiers, "Modifiers"}});
}

// ---- openers ----

void ShowRaidTournamentHistory(ActivityManager& screens, const std::vector<PvpEventRaidResult>& raidResults,
                               const std::string& currentDefenseGrade, int32_t currentDefenseScore,
                               int32_t defenseWinPermil) {
    auto& dialog = screens.MakeDialog<PvpEventHistoryDialog>();
    // The grade arrives as a finished letter, but the win rate still in per mil; ExplainDefense
    // turns it into percent.
    dialog.Prepare(raidResults,
                   {.Grade = currentDefenseGrade, .Score = currentDefenseScore, .WinPermil = defenseWinPermil});
    screens.ShowDialog("raids.tournament.history.title", dialog, DialogType::Normal);
}

void ShowRaidTournamentRewardsList(ActivityManager& screens, int32_t currentLootTierThreshold, bool isRegistered) {
    auto& dialog = screens.MakeDialog<PvpEventLootTableDialog>();
    dialog.Configure(currentLootTierThreshold, isRegistered);
    screens.ShowDialog("raids.tournament.rewards.title", dialog, DialogType::Normal);
}

void ShowRaidTournamentRules(ActivityManager& screens) {
    auto& dialog = screens.MakeDialog<PvpEventRulesDialog>();
    dialog.Prepare();
    screens.ShowDialog("raids.tournament.rules.title", dialog, DialogType::Normal);
}

void StartPvpEventRewards(ActivityManager& screens, const ApplyPvpEventRewardsPendingOperation& pendingOperation) {
    const TextKey tier = Language::GetDynamicEventLootTierTextKey(
        pendingOperation.LootTier, screens.ProgressManager().CurrentProgress().Config->PvpEvents->Rewards);
    const Ranking& standing = pendingOperation.Rank;
    // Tier 0 alone also names the rank. A score of 5200 at rank 3 fills its text with 5200, 3 and
    // the tier; in tier 2 the other text gets just 5200 and the tier. The two texts therefore need
    // different placeholders.
    const TextKey description =
        pendingOperation.LootTier == 0
            ? TextKey::Format("raids.tournament.rewards.info_with_rank", standing.Score, standing.Rank, tier)
            : TextKey::Format("raids.tournament.rewards.info", standing.Score, tier);
    ShowCollectBundleItemsDialog(screens, "raids.tournament.rewards.title", pendingOperation.RewardsReceived, {},
                                 description, true, {}, false, true);
}

}  // namespace morvik
