/*
 * Implements the widgets that the showcase fills with data: a stat's icon and number, a featured
 * hero's portrait and the bonus chest's progress bar. The first two are plain views that change
 * when Configure is called. The progress bar also keeps a flag, set by RefreshProgressBar from the
 * lottery state, which tells OnFrame whether to animate the chest.
 */
#include "screens/summons/showcase/showcase_widgets.h"

#include <cmath>

#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(BattleStat) = {};
COMPONENT_FIELDS(FeaturedHeroSummonViewPortrait) = {FIELD(_button), FIELD(_portrait), FIELD(_background),
                                                    FIELD(_border), FIELD(_starsParent)};
COMPONENT_FIELDS(SummonChestProgressBar) = {
    FIELD(_summonChestSlider),
    FIELD(_summonChestSliderText),
    FIELD(_unclaimedChests),
    FIELD(_sliderBackground),
    FIELD(_sliderFill),
    FIELD(_glow),
    FIELD(_button),
    FIELD(_chestAnimationCurve),
};

void BattleStat::SetCustomization() {
    SetTextSize(CustomTextSize);
    SetTextColor(CustomTextColor);
}

void BattleStat::Configure(CharacterStat stat, const std::string& text) {
    Image().SetSprite(CommonIcons::GetCharacterStatIcon(stat));
    Image().Transform().SetSize(engine::Axis::Horizontal, 91);
    // Resets the icon to light grey, so a caller that wants the element's colour must call
    // SetIconTint after Configure.
    SetIconTint({0.8f, 0.8f, 0.8f, 1});
    Count().SetKey(TextKey::Literal(text));
    MarkLayoutDirty();
}

void BattleStat::SetIconTint(Color color) { Image().SetColor(color); }

void FeaturedHeroSummonViewPortrait::Configure(const BattleClientConfiguration& looks, const HeroConfiguration& hero,
                                               std::function<void()> showHeroInfoMaxStats) {
    _portrait->SetSprite(looks.GetHeroPortrait(hero.Id));
    for (const auto& part : {_border, _background}) part->SetColor(looks.ElementClientData(hero.Element).Color);
    _button->OnClick = std::move(showHeroInfoMaxStats);
    // Rarity 3 turns on children 0 to 2 and turns off the rest, so a portrait can be reused for a
    // hero with fewer stars.
    for (int32_t i = 0; i < _starsParent->ChildCount(); i++) _starsParent->Child(i).SetActive(i < hero.Rarity);
}

void SummonChestProgressBar::RefreshProgressBar(const LotteryProductDefinition& product,
                                                const ScheduledLotteryState& state) {
    const int32_t requirement = product.BonusChestRequirement;
    // Counts within the current chest: with a requirement of 10, 23 summons show as "3/10" and 20
    // as "0/10". A requirement of 0 would make the remainder undefined, so the plain count is
    // used.
    const int32_t progress = requirement == 0 ? state.SummonCount() : state.SummonCount() % requirement;
    _summonChestSlider->SetLimits(0, static_cast<float>(requirement));
    _summonChestSlider->SetValue(static_cast<float>(progress));

    const int32_t unclaimed = state.UnclaimedChestsCount();
    const bool soldOut = state.IsBonusChestSoldOut();
    // Also false once claimed and waiting chests together reach the limit: with a limit of 5, 3
    // collected and 2 unclaimed. The bar then turns grey and reads as sold out, while the chest
    // button goes grey only by soldOut.
    const bool available = !soldOut && unclaimed + state.CollectedChestsCount() != product.BonusChestLimit;
    _summonChestSliderText->SetKey(available ? "$" : "lottery.bonus.sold_out",
                                   std::to_string(progress) + "/" + std::to_string(requirement));
    const auto& grey = UiStyles::Instance().GrayscaleMaterial;
    _button->Get<engine::Image>()->SetMaterial(soldOut ? grey : nullptr);
    for (const auto& part : {_sliderBackground, _sliderFill}) part->SetMaterial(available ? nullptr : grey);
    _unclaimedChests->SetKey(unclaimed >= 1 ? TextKey("common.amount.highlighted", unclaimed) : TextKey());

    _animateChest = state.IsBonusChestUnlocked() && !soldOut;
    _glow->SetActive(_animateChest);
    // OnFrame leaves the scale alone once the flag is off, so without this reset the chest could
    // stay frozen in the middle of a hop.
    if (!_animateChest) _button->Transform().SetLocalScale(1);
}

void SummonChestProgressBar::OnFrame() {
    if (!_animateChest) return;
    // It rests but for the last second of each cycle.
    const double phase =
        std::fmod(Clock::Current().UnscaledTime(), AnimationCycleDuration) - (AnimationCycleDuration - 1);
    // With a cycle of 3 the phase runs from -2 to 1 and is clamped at 0. At 7.5 seconds it is
    // -0.5, so the curve is read at 0; at 8.5 seconds it is read at 0.5.
    _button->Transform().SetLocalScale(_chestAnimationCurve.Evaluate(static_cast<float>(std::max(phase, 0.0))));
}

}  // namespace morvik
