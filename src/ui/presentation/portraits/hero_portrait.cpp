/*
 * Draws a hero's card from a definition, an owned id, a costume id and the marks a screen puts on
 * it. SetValues stores the four together and refreshes; Draw then decides between an empty slot,
 * an unknown hero and a full card, and only the last goes on to DrawHero. DrawHero first works out
 * _canBeLeveledUp and _isFavorite, which the unavailable overlay and the tag above the card read
 * afterwards. The parts are reused from one draw to the next, so what depends on the marks is
 * switched off as explicitly as on.
 */
#include "ui/presentation/portraits/hero_portrait.h"

#include <array>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "core/support/logging.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(HeroPortrait) = {};

void HeroPortrait::SetValues(std::optional<HeroDefinition> definition, std::string ownedId,
                             std::optional<std::string> costumeId, HeroPortraitMarks marks) {
    _definition = std::move(definition);
    _ownedId = std::move(ownedId);
    _costumeId = std::move(costumeId);
    _marks = std::move(marks);
    // Refreshing comes last, so that a draw never mixes a new hero with the old marks or owned id.
    TryRefresh();
}

CardPortrait::Format HeroPortrait::CurrentFormat() const {
    // The order must follow HeroPortraitSize, whose value is the index: Compact is 260 high,
    // Normal 380 and Tiny 235. A value outside the enum makes at() throw.
    static constexpr std::array<Format, 3> Formats{
        {{"HeroPortraitCompactTemplate", 260}, {"HeroPortraitTemplate", 380}, {"HeroPortraitTinyTemplate", 235}}};
    return Formats.at(static_cast<size_t>(_marks.Size));
}

void HeroPortrait::Draw() {
    const auto config = _configurationManager->LogicConfiguration();
    const bool known = _definition && config->Battle->IsHero(_definition->Id);
    // An owned hero may leave the progress while a card still holds its definition. Treating it as
    // not drawn also means that DrawHero never asks Heroes about an owned id it lacks.
    const bool removed = known && IsOwned() && !Progress().Heroes->OwnedIdToHeroDefinitions.ContainsKey(_ownedId);
    const bool drawn = known && !removed;

    for (engine::Object* part : Part("Portrait").Children()) {
        // An undrawn card loses all its parts, while a drawn one regains only those tagged
        // "Filled"; the others are decided one by one. This must come before the Show calls below,
        // or it would hide the empty slot again.
        if (!drawn || part->Tag() == "Filled") part->SetActive(drawn);
    }
    Show("Portrait/Empty", !_definition || removed);
    // For a definition whose id the configuration does not know as a hero, unlike the empty slot,
    // which stands for no definition or a removed hero.
    Show("Portrait/UnknownOverlay", _definition && !known);
    Show("Portrait/Highlight", _marks.IsHighlighted);
    Show("NewLabel", _marks.IsNew);
    // Both tags start hidden because DrawTag, which may show them again, runs only for a drawn
    // hero.
    Show("InUse", false);
    Show("Teams", false);
    if (removed) {
        Logging::LogWarning("Hero removed from progress being used in portrait. Displaying removed hero " +
                            Describe(_ownedId, _definition->Id) +
                            "\n(This should be harmless and only caused by re-enabling the whole view)");
    }
    if (drawn) DrawHero(config->Battle->GetHeroConfig(_definition->Id));
}

void HeroPortrait::DrawHero(const HeroConfiguration& hero) {
    const auto config = _configurationManager->LogicConfiguration();
    // Null for a hero that is not the player's; every question to it below is therefore guarded by
    // owned.
    const Heroes* owned = IsOwned() ? &*Progress().Heroes : nullptr;
    const bool maxLevel = _definition->HasMaxLevel(hero, *config->CharacterLevelUp);
    // False at the highest level and also for a hero that is not owned. It must be set before
    // IsUnavailable is asked below.
    _canBeLeveledUp = owned && !maxLevel;
    _isFavorite = owned && owned->IsFavoriteHero(_ownedId);

    DrawElement(hero.Element);
    Picture("Portrait/SpriteImage")
        .SetSprite(_configurationManager->BattleClientConfiguration().GetHeroPortrait(hero.Id));
    Show("Portrait/SpriteImage", !_marks.IsDead);
    Show("Portrait/Dead", _marks.IsDead);
    Label("Portrait/NameBackground/Name").SetKey(Language::GetHeroShortNameKey(hero.Id));
    Label("Portrait/LevelBar/LevelText").SetText(std::to_string(_definition->Level));
    Label("Portrait/Power/ValueLayout/Value").SetText(std::to_string(config->Battle->GetHeroPower(*_definition)));
    Show("Portrait/LevelBar/LevelLayout/MaxLevelIndicator", hero.IsTrainer || maxLevel);
    _stars.SetRarity(Part("Portrait/StarsBar/BlackenedStars"), hero.Rarity, _definition->AscensionLevel,
                     owned && owned->CanAscendHero(_ownedId, _costumeId) == OperationResult::Ok);

    if (Show("Portrait/CharacterEquipped", IsUnavailable()))
        Label("Portrait/CharacterEquipped/Text").SetKey(GetHeroUnavailableTextKey());
    Show("Portrait/InfoButton", _marks.ShowInfoButton);
    Show("Portrait/CloseButton", _marks.ShowCloseButton);

    // The hints tell of the player's own upgrades, so a hero that is not owned gets none, whatever
    // the marks say.
    const bool hints = owned && _marks.ShowLevelUpIndicators;
    Show("Portrait/LevelBar/SpecialLevelUpIndicator",
         hints && owned->CanLevelUpHeroSpecial(_ownedId, _costumeId) == OperationResult::Ok);
    Show("Portrait/UpgradeIndicator",
         hints && _definition->CanLearnTalents(*config) && owned->CanUnlockNextTalentTreeNode(_ownedId));

    DrawTag();
    // Only the first family has an icon. HasFamily is tested first, as front() must not be called
    // on an empty list.
    DrawFamily(hero.HasFamily() && _marks.ShowFamily ? hero.Families.front() : "", hero.IsTrainer);
    DrawClass(hero);
    DrawCostumeBadge(hero);
    DrawHealth();
}

void HeroPortrait::DrawTag() {
    // The team numbers take precedence over the "InUse" tag and do not need the ShowTag mark; a
    // new hero gets neither, leaving the place to its label.
    const bool inTeams = Show("Teams", !_marks.IsNew && !_marks.Teams.empty());
    if (inTeams) Label("Teams/Text").SetKey("heroportrait.team", TeamsText(_marks.Teams));
    const std::string text = GetHeroInUseTextKey();
    // An empty key means no tag, which is how GetHeroInUseTextKey hides it while a legends team is
    // edited.
    if (Show("InUse", !_marks.IsNew && !inTeams && ShowTag() && !text.empty())) Label("InUse/Text").SetKey(text);
}

void HeroPortrait::DrawClass(const HeroConfiguration& hero) {
    const auto config = _configurationManager->LogicConfiguration();
    if (!Show("Portrait/ClassLevel", config->HeroClass->Enabled && hero.ClassType != HeroClassType::None &&
                                         _definition->CanLearnTalents(*config)))
        return;
    // An override counts from 1 upwards; 0 and the default of -1 both fall back to the number of
    // unlocked talent nodes.
    const int32_t level =
        _marks.ClassLevelOverride < 1 ? _definition->UnlockedTalentNodesCount() : _marks.ClassLevelOverride;
    Picture("Portrait/ClassLevel/ClassIcon").SetSprite(CommonIcons::GetHeroClassIcon(hero.ClassType));
    // At level 0 the class icon stays and only the number with its background goes.
    Show("Portrait/ClassLevel/Background", level > 0);
    Label("Portrait/ClassLevel/Background/ClassLevelText").SetText(std::to_string(level));
}

void HeroPortrait::DrawCostumeBadge(const HeroConfiguration& hero) {
    const auto config = _configurationManager->LogicConfiguration();
    const int32_t bonusLevel = _definition->PermanentCostumeBonusLevel;
    // A permanent bonus shows the badge in colour even without the HasCostumes mark; costumes
    // alone show it in grey.
    const bool golden = bonusLevel > 0;
    if (!Show("Portrait/IconLayout/Costume",
              config->Events->RecurringCostumeEventsEnabled && (golden || _marks.HasCostumes)))
        return;

    // The maximum is looked up only for a bonus above 0, so a grey badge always has the plain
    // icon.
    const bool best = golden && config->Costumes->HasMaxLevelCostumeBonus(
                                    bonusLevel, hero.Rarity, hero.GetCostumeBonusesId(*config->Battle),
                                    hero.GetMaxLevelCostumeBonusesId(*config->Battle));
    engine::Image& icon = Picture("Portrait/IconLayout/Costume/CostumeIcon");
    icon.SetSprite(CommonIcons::GetIcon(best ? IconType::CostumeBonusMax : IconType::CostumeBonus));
    // Null takes off the grey material that an earlier draw may have left on the same icon.
    icon.SetMaterial(golden ? nullptr : UiStyles::Instance().GrayscaleMaterial);
    Show("Portrait/IconLayout/Costume/NewCostumeLabel", _marks.HasNewCostumes);
    if (Show("Portrait/IconLayout/Costume/CostumeAmountText", _marks.CostumeAmount > 1)) {
        StyledText& amount = Label("Portrait/IconLayout/Costume/CostumeAmountText");
        amount.SetKey("herocard.costume.amount", std::to_string(_marks.CostumeAmount));
        amount.SetColor(golden ? TextColor::BrightYellow : TextColor::FadedGrey);
    }
}

void HeroPortrait::DrawHealth() {
    // Without health the hero is never down. At 0 or less the picture is darkened to a quarter,
    // and unlike IsDead this does not swap it for the "Dead" part.
    const bool down = _marks.Health && _marks.Health->Current < 1;
    const float light = down ? 0.25f : 1;
    Picture("Portrait/SpriteImage").SetColor({light, light, light, 1});
    Show("Portrait/SpriteBackground", !down && !_marks.IsDead);
    // The button depends on the callback being set at the time of drawing, so
    // OnHealthInfoButtonClick should be assigned before the values or marks.
    Show("Portrait/HealthInfoButton", _marks.Health && OnHealthInfoButtonClick);
    if (!Show("Portrait/HealthSlider", _marks.Health.has_value())) return;

    const auto [current, max, reducedMax] = *_marks.Health;
    SetSliderValue(Part<engine::Slider>("Portrait/HealthSlider"), current, max);
    // The second bar shows the lost part of the maximum. With 30 current, 100 max and 80 reduced,
    // the first bar is set to 31.5 and this one to 22, for a loss of 20, while the text reads "30"
    // and "/80".
    SetSliderValue(Part<engine::Slider>("Portrait/HealthSlider/ReducedMaxHealthSlider"), max - reducedMax, max);
    StyledText& points = Label("Portrait/HealthSlider/HealthPointsContainer/HealthPoints");
    points.SetText(std::to_string(current));
    // The warning colour is measured against the full maximum, not the reduced one: 40 of 200 is
    // low even if the reduced maximum is 50.
    points.SetColor(current < 0.3f * max ? TextColor::ResourceUnavailable : TextColor::Default);
    Label("Portrait/HealthSlider/HealthPointsContainer/ReducedMaxHealthPoints")
        .SetText("/" + std::to_string(reducedMax));
    OnTap("Portrait/HealthInfoButton", OnHealthInfoButtonClick);
}

bool HeroPortrait::IsUnavailable() const {
    // Some marks are enough by themselves, while others need a partner: a favourite counts only
    // with UnavailableIfFavorite, and a war team only with UnavailableIfWarTeam and while the
    // player fights in a war.
    return _marks.IsInParty || _marks.NotAllowed || _marks.AlreadyUsed || _marks.HasTalents ||
           _marks.IsInPvpEventDefense || (_isFavorite && _marks.UnavailableIfFavorite) ||
           (_marks.ShowLevelUpOverlay && !_canBeLeveledUp) ||
           (_marks.IsInWarDefenseTeam && _marks.UnavailableIfWarTeam && FightsInWar());
}

bool HeroPortrait::ShowTag() const {
    return _marks.ShowTag && (!_marks.Teams.empty() || _isFavorite || _marks.IsInWarDefenseTeam ||
                              _marks.IsInEventTeam || _marks.IsInPvpEventDefense);
}

const char* HeroPortrait::GetHeroUnavailableTextKey() const {
    // Several reasons may hold at once and the first match gives the text, so the order of these
    // tests is their priority. DrawHero asks only when IsUnavailable is true.
    if (_marks.ShowLevelUpOverlay && !_canBeLeveledUp) return "heroportrait.maxlevel";
    if (_marks.NotAllowed)
        return _marks.HasAllowedCostumes ? "heroportrait.has_allowed_costumes" : "heroportrait.unavailable";
    if (_marks.IsInParty) return "heroportrait.heroinparty";
    // Being in a legends team edit does not make a hero unavailable; it only changes the wording
    // once another reason has.
    if (_marks.IsInLegendsTeamEdit) return "heroportrait.already_used";
    if (_marks.IsInPvpEventDefense) return "heroportrait.in_pvp_event_defense";
    if (_marks.IsInWarDefenseTeam) return "heroportrait.heroinwar";
    if (_marks.HasTalents) return "heroportrait.hastalents";
    if (_marks.AlreadyUsed) return "heroportrait.already_used";
    return _isFavorite ? "heroportrait.heroisfavorite" : "heroportrait.unavailable";
}

std::string HeroPortrait::GetHeroInUseTextKey() const {
    // The order is again the priority: a favourite in the war team is tagged for the war.
    if (_marks.IsInPvpEventDefense) return "roster.in_pvp_event_defense";
    if (_marks.IsInWarDefenseTeam) return "alliance.war";
    if (_isFavorite) return "heroportrait.favorite";
    if (_marks.IsInEventTeam) return _marks.IsInLegendsTeamEdit ? "" : "roster.in_event_team";
    return "roster.in_use";
}

}  // namespace morvik
