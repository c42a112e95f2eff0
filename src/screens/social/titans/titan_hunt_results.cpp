/*
 * Shows the end of a titan hunt: victory or escape, the player's grade and damage, the titan, the
 * top players and the loot. StartTitanHuntResults pushes the screen, whose Prepare makes the view
 * and fills it from the result before Enter plays the sound and animates the rewards. The titan's
 * art and the players' names come later, so both are guarded against a screen that has moved on.
 * The activity handles leaving, and the view goes through it to reach the managers.
 */
#include "screens/social/titans/titan_hunt_results.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/social/alliance/titan_result.h"
#include "screens/social/titans/openers.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/push_results.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(TitanHuntResultsViewController) = {FIELD(_winSound), FIELD(_victoryRibbon), FIELD(_escapeRibbon)};
COMPONENT_FIELDS(TitanHuntResultsActivity) = {INJECT(_allianceManager)};

namespace {

constexpr float ActivityLeaveDelay = 1;

TextKey WhyLootIsReduced(const TitanResultPendingOperation& result, const LogicConfiguration& config) {
    const std::string prefix = "titan.huntresults.reduced_loot_tier.";
    // An escape is the reason whatever the titan's type. For a defeated one, the text names the
    // hours that the configuration sets for rare or for other titans.
    if (result.Escaped()) return prefix + "info_escaped";
    if (TitanOf(result.EnemyConfigId, *config.Battle)->Type == EnemyType::RareTitan)
        return {prefix + "info_description_rare", config.Alliance->RareTitanLootMinimumHoursInAlliance};
    return {prefix + "info_description_normal", config.Alliance->TitanLootLimitHours};
}

}  // namespace

void StartTitanHuntResults(ActivityManager& screens, const TitanResultPendingOperation& operation) {
    TitanHuntResultsActivity& screen = screens.Screen<TitanHuntResultsActivity>();
    PushResults(screens, screen, [&] { screen.Prepare(operation); });
}

AllianceManager& TitanHuntResultsActivity::Alliances() const { return *_allianceManager; }

void TitanHuntResultsActivity::Prepare(const TitanResultPendingOperation& operation) {
    InstantiateView(_view);
    _view->Prepare(*this, operation);
}

void TitanHuntResultsActivity::Enter() {
    Manager().AllowUserInput();
    Activity::Enter();
    _view->Enter();
}

void TitanHuntResultsActivity::Leave() {
    _view->Leave();
    Activity::Leave();
}

// Going back does the same as the Continue button, and true tells the caller that the action is
// dealt with.
bool TitanHuntResultsActivity::HandleBackAction() {
    Continue();
    return true;
}

void TitanHuntResultsActivity::Continue() {
    ZorAudio::PlaySound("ui_collect_valuable");
    Close();
}

// ---- the view ----

void TitanHuntResultsViewController::Prepare(TitanHuntResultsActivity& activity,
                                             const TitanResultPendingOperation& result) {
    _activity = activity;
    Label("Result/Text").SetKey(result.Escaped() ? "titan.huntresults.escaped" : "titan.huntresults.defeated");
    Picture("Result").SetSprite(result.Escaped() ? _escapeRibbon : _victoryRibbon);
    Show("Rays", !result.Escaped());
    // Show answers whether the part is now visible, so exactly one of the two pictures is seen.
    Show("Glum", !Show("Party", !result.Escaped()));
    // A negative contribution is graded like 0.
    Label("Own/Grade").SetText(Language::GetRankLetter(std::max(0, result.Contribution)));
    Label("Own/Damage").SetText(Language::FormattedBigNumber(result.PlayerDamage));
    ShowTitan(result);
    ShowTopPlayers(result);
    ShowLoot(result);
    OnTap("Continue", [this] { _activity->Continue(); });
}

void TitanHuntResultsViewController::ShowTitan(const TitanResultPendingOperation& result) {
    ConfigurationManager& configurations = _activity->Manager().Configurations();
    const BattleConfiguration& battle = *configurations.LogicConfiguration()->Battle;
    const auto enemy = TitanOf(result.EnemyConfigId, battle);
    // A titan state made up from the result, so that the bars can be drawn by the same code as for
    // other titans. The fields that the result can't fill stay empty or 0.
    const TitanState titan("", result.EnemyConfigId, 0, result.Stars, 0, result.MaxHealth, result.MaxArmor,
                           result.DamageReceived, result.ArmorDamageReceived, 0, 0, result.TopPlayers,
                           result.PlayerDamage, true);
    Label("Titan/Name").SetKey(Language::GetEnemyNameKey(enemy->Id));
    ShowStarsInTwoRows("Titan/Stars", "Titan/StarsExtra", result.Stars);
    OnTap("Titan/Stars", [this] { ShowTitanStarsTooltip(_activity->Manager(), Part("Titan/Stars").Transform()); });
    const Color color = configurations.BattleClientConfiguration().ElementClientData(enemy->Element).Color;
    // Only the hue follows the element; each picture keeps its own transparency.
    for (const char* part : {"Titan/Tint", "Titan/Glow"})
        Picture(part).SetColor(color.WithAlpha(Picture(part).Color().a));
    ShowBars("Titan/Bars", titan);
    // The bar is hidden for a titan that never had armor. For one whose armor is gone it is set to
    // 0 after ShowBars, so that this value is the one that stays.
    if (Show("Titan/Bars/Armor", titan.MaxArmor > 0) && titan.CurrentArmor() == 0)
        Part<engine::Slider>("Titan/Bars/Armor").SetValue(0);

    // Stops a load still running for an earlier result and removes its art, or two titans could
    // end up in the same place.
    Leave();
    // The id is copied because the art may arrive after this method has ended.
    const auto place = [this, &configurations, id = enemy->Id](const TemplateRef& art) {
        PlaceTitan(Part("Titan/Art"), art, configurations.BattleClientConfiguration(), id);
    };
    // The tag is what lets Leave stop the task.
    BehaviourExtension::StartTask(*_activity, BundledEnemyData::LoadOrGetFromCache(enemy->Id, place), {_loadTag});
    // Loads the first special only; front() must not be called on an empty list.
    if (!enemy->SpecialIds.empty()) BundledSpecialData::LoadAsync(enemy->SpecialIds.front());
}

void TitanHuntResultsViewController::ShowTopPlayers(const TitanResultPendingOperation& result) {
    // Each filling gets its own number, which the name callbacks carry along. If the view is
    // filled a third time while a name for the second is still to come, that name brings 2,
    // doesn't match 3 and is dropped.
    const int32_t showing = ++_showings;
    for (size_t i = 0; i < TitanState::MaxTopPlayers; i++) {
        // Rows are named from 1, so the first player is in "Top/Row1". Rows beyond the number of
        // players are hidden.
        const std::string row = "Top/Row" + std::to_string(i + 1);
        if (!Show(row, i < result.TopPlayers.size())) continue;
        Label(row + "/Damage").SetText(Language::FormattedBigNumber(result.TopPlayers[i].Damage));
        // Clears the name of an earlier result, which would otherwise stand beside the new damage
        // until the answer comes.
        Label(row + "/Name").SetText("");
        _activity->Alliances().GetMemberName(result.TopPlayers[i].PlayerId,
                                             [self = engine::Handle(*this), row, showing](const std::string& name) {
                                                 if (self && self->_showings == showing)
                                                     self->Label(row + "/Name").SetText(DisableMarkup(name));
                                             });
    }
}

void TitanHuntResultsViewController::ShowLoot(const TitanResultPendingOperation& result) {
    const bool reduced = Show("Loot/Info", result.IsReducedLoot());
    Label("Loot/Tier")
        .SetKey(reduced ? "titan.huntresults.reduced_loot_tier" : "titan.huntresults.loottier",
                Language::GetRoman(result.RewardTier));
    // The reason is worked out now and kept with the button, since the result need not exist any
    // more when it is tapped.
    OnTap("Loot/Info",
          [this, why = WhyLootIsReduced(result, *_activity->Manager().Configurations().LogicConfiguration())] {
              _activity->Manager().ShowInformationBox("titan.huntresults.reduced_loot_tier.info_title", why,
                                                      Part("Loot/Info").Transform());
          });
    // The rewards are set up here and only start moving in Enter.
    Part<AnimatedRewardsList>("Loot/Rewards").InitRewards(result.Rewards);
}

void TitanHuntResultsViewController::Enter() {
    // Keeps a tap meant for the screen before from closing this one at once.
    Part<CustomButton>("Continue").DisableTemporary(ActivityLeaveDelay);
    Part<AnimatedRewardsList>("Loot/Rewards").AnimateRewards({});
    ZorAudio::PlaySound(_winSound);
}

void TitanHuntResultsViewController::Leave() {
    // The load is stopped before the art is removed; in the other order it could still put new art
    // into the emptied place. ShowTitan calls this too, so it must do no harm when nothing is
    // loaded.
    TaskManager::KillAllWithTag(_loadTag);
    Part("Titan/Art").DestroyChildren();
}

}  // namespace morvik
