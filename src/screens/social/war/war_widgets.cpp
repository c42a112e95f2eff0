/*
 * Holds the pieces that the war screens share: helpers for names, health and rules, the score
 * slider and the chest bar. The slider computes its position from both scores, and its enemy side
 * can be switched between a known alliance and an unknown one. The chest bar needs Init first,
 * because the points set there limit both the bar and its label. Its tick decides whether the
 * chest is animated, and OnFrame moves the button as long as that flag is set.
 */
#include "screens/social/war/war_widgets.h"

#include <algorithm>
#include <cmath>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/inject.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/social/alliance/alliance_data.h"
#include "rules/social/alliance/war_rule_configuration.h"
#include "rules/social/alliance/war_state.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "screens/social/alliance/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(AllianceWarScoreSlider) = {INJECT(_activityManager)};
COMPONENT_FIELDS(WarChestProgressBar) = {FIELD(_animationCurve)};

std::string WarPlayerName(const AllianceWarPlayer* player) {
    return player && !player->Name.empty() ? DisableMarkup(player->Name)
                                           : TextSource::Current().GetText("alliance.exmember");
}

int32_t MaxHealthOf(const AllianceWarTeamMember& member, const LogicConfiguration& config) {
    const HeroDefinition& hero = member.HeroDefinition.value();
    return config.Battle->GetHeroConfig(hero.Id).GetMaxHealthWithWeapon(config, member.WeaponDefinition.value(), hero);
}

TextKey WarRuleDescription(const WarRuleConfiguration& rule) {
    // Dividing the per mil value by 10 gives whole percent: 250 becomes 25, and 255 becomes 25 as
    // well, since the remainder is dropped.
    return {Language::GetAllianceWarRuleDescription(rule.Id), rule.EnemySupportStrengthPerMil / 10};
}

void ShowWarRule(engine::Object& button, const WarRuleConfiguration& rule, ActivityManager& screens) {
    button.Find("Icon")->Get<engine::Image>()->SetSprite(CommonIcons::GetWarSupportIcon(rule.EnemySupportType));
    // The button and the manager are held by reference and must still exist at the tap. The rule
    // is copied, so the caller's may be gone by then.
    button.Get<CustomButton>()->OnClick = [&button, &screens, rule] {
        screens.ShowInformationBox(Language::GetAllianceWarRuleName(rule.Id), WarRuleDescription(rule),
                                   button.Transform());
    };
}

// ---- the score ----

void AllianceWarScoreSlider::Initialize() {
    OnTap("Bar", [this] {
        _activityManager->ShowInformationBox("alliance.war.tugofwar.title", "alliance.war.tugofwar.description",
                                             Part("Bar").Transform());
    });
    CompositeView::Initialize();
}

float AllianceWarScoreSlider::ValueOf(int32_t allyPoints, int32_t enemyPoints, float max) {
    // The sum is made in 64 bits, since two large scores could overflow 32.
    const int64_t total = int64_t{allyPoints} + enemyPoints;
    // Without points the bar stands in the middle, and the division below never sees a zero total.
    if (total < 1) return max * 0.5f;
    float margin = BaseDigitLimit;
    // The margin grows by one DigitWidth for each digit of the smaller score after the first: 7
    // leaves it at 130, 45 makes it 160 and 250 makes it 190.
    for (int32_t smaller = std::min(allyPoints, enemyPoints); smaller >= 10; smaller /= 10) margin += DigitWidth;
    // For 900 ally points against 100 and a maximum of 1000, the enemy's share is 100, but the
    // margin of 190 lifts the value to 190. The upper bound is applied last, so it wins if the bar
    // is shorter than two margins.
    return std::min(std::max(static_cast<float>(enemyPoints) / static_cast<float>(total) * max, margin), max - margin);
}

void AllianceWarScoreSlider::InitAlliance(bool ally, const AllianceSummary& alliance) {
    const std::string side = ally ? "Ally/" : "Enemy/";
    // ClearEnemyAlliance may have put up the Unknown part, so a known enemy swaps it back for the
    // banner.
    if (!ally) Show("Enemy/Unknown", !Show("Enemy/Banner", true));
    Label(side + "Name").SetText(DisableMarkup(alliance.Name));
    Part<AllianceBanner>(side + "Banner").Initialize(alliance);
    OnTap(side + "Button",
          [this, id = alliance.Id, ally] { ShowInspectAllianceDialog(*_activityManager, id, true, ally); });
}

void AllianceWarScoreSlider::ClearEnemyAlliance() {
    // An empty handler replaces that of an earlier enemy, so a tap no longer opens that alliance.
    OnTap("Enemy/Button", {});
    Show("Enemy/Unknown", !Show("Enemy/Banner", false));
    Label("Enemy/Name").SetKey("common.unknown");
    UpdateScore(0, 0);
}

void AllianceWarScoreSlider::UpdateScore(int32_t allyPoints, int32_t enemyPoints) {
    auto& slider = Part<engine::Slider>("Bar");
    slider.SetValue(ValueOf(allyPoints, enemyPoints, slider.Maximum()));
    Label("Ally/Score").SetText(std::to_string(allyPoints));
    Label("Enemy/Score").SetText(std::to_string(enemyPoints));
}

// ---- the chest ----

void WarChestProgressBar::Init(int32_t pointsNeeded, std::function<void()> onClick) {
    _pointsNeeded = pointsNeeded;
    Part<engine::Slider>("Bar").SetLimits(0, static_cast<float>(pointsNeeded));
    OnTap("Button", std::move(onClick));
}

void WarChestProgressBar::UpdateProgressBar(const WarChestState& chest, const AllianceData& alliance) {
    // A chest that can be collected is drawn full, whatever the alliance's current points are.
    ShowValue(chest.CanCollect ? _pointsNeeded : alliance.WarChestPoints);

    // Grey means that the chest is ready but the player has no points in it. The looks are set in
    // both cases, so a later update can undo the grey.
    const bool grey = chest.CanCollect && chest.PlayerPoints == 0;
    for (const char* picture : {"Bar", "Bar/Area/Fill", "Button"})
        Picture(picture).SetMaterial(grey ? UiStyles::Instance().GrayscaleMaterial : nullptr);
    Picture("Glow/Inner").SetColor(grey ? Color::White : engine::Palette::Get("yellow"));
    Picture("Glow/Outer").SetColor(engine::Palette::Get(grey ? "stone" : "green"));
}

void WarChestProgressBar::ShowValue(int32_t points) {
    Part<engine::Slider>("Bar").SetValue(static_cast<float>(points));
    // The label stops at the goal: 1200 points with 1000 needed read as 1000 of 1000.
    Label("Bar/Points").SetFormatKey("common.value_and_max_spaces", std::min(points, _pointsNeeded), _pointsNeeded);
}

void WarChestProgressBar::OnTickUpdate(bool canCollect) {
    // The exchange stores the new state and compares it with the old one, so the rest runs only on
    // a change and not on every tick.
    if (std::exchange(_animating, canCollect) == canCollect) return;
    Show("Glow", canCollect);
    // The button may have been caught in the middle of a hop, so its scale is put back to 1 when
    // the animation ends.
    canCollect ? ShowValue(_pointsNeeded) : ButtonRectTransform().SetLocalScale(1);
}

void WarChestProgressBar::OnFrame() {
    if (!_animating) return;
    const double time = std::fmod(Clock::Current().UnscaledTime(), AnimationCycleDuration);
    // The curve's input stays at 0 for the first two seconds of each cycle and then climbs towards
    // 1: at 2.25 seconds it is 0.25.
    ButtonRectTransform().SetLocalScale(
        _animationCurve.Evaluate(static_cast<float>(std::max(0.0, time - AnimationCycleDuration + 1))));
}

}  // namespace morvik
