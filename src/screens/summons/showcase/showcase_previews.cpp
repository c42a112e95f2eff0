/*
 * Drives the carousel of summon candidates and the stats panel under it. InitializeItemPreviewList
 * turns the product's previews into carousel items, and a change of selection goes through
 * OnSelectionChanged to either UpdateHeroStats or UpdateWeaponStats. Both use ShowCommonStats for
 * the shared part and then set what differs; since one panel serves both kinds, each must also
 * hide what the other may have left visible. Handlers tied to an item keep its id and look up the
 * configuration at the click. The featured portraits are filled separately, from the lottery
 * period active at the current progress time.
 */
#include <algorithm>

#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "core/time/game_time.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/loot/lottery_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/summons/preview/item_preview.h"
#include "screens/summons/reveal/summoned_entities.h"
#include "screens/summons/showcase/showcase_content.h"
#include "screens/summons/showcase/showcase_widgets.h"
#include "screens/summons/showcase/summon_showcase_activity.h"
#include "screens/summons/showcase/summon_showcase_view_controller.h"
#include "screens/summons/summon_art.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/portraits/individual_stats.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

void SetButtonPicture(CustomButton& button, SpriteRef picture) {
    button.Get<engine::Image>()->SetSprite(CommonIcons::OrPlaceholder(picture));
}

// Picks the schedule that belongs to the kind of summon and asks it for the period active at the
// given time. Products of other kinds give null, which the caller treats as having no portraits.
const ScheduledLotteryEntry* PeriodWithPortraits(const std::string& productId, const LotteryConfiguration& lottery,
                                                 int64_t time) {
    if (LotteryConfiguration::IsLegendsSummon(productId)) return lottery.LegendsLottery.GetActiveLegendsLottery(time);
    if (LotteryConfiguration::IsChallengeEventSummon(productId))
        return lottery.ChallengeLottery.GetActiveScheduledLottery(time);
    if (LotteryConfiguration::IsCostumeSummon(productId)) return lottery.CostumeLottery.GetActiveScheduledLottery(time);
    return LotteryConfiguration::IsSeason2Summon(productId) ? lottery.Season2Lottery.GetActiveScheduledLottery(time)
                                                            : nullptr;
}

}  // namespace

// ---- the carousel ----

void SummonShowcaseViewController::InitializeItemPreviewList() {
    constexpr float SecondsBetweenTurns = 3;
    ItemPreviewSelector::Items items;
    for (const EntityIdWithAmount& entity : GetSummonPreviews(_activity->Product(), _activity->Progress()))
        items.push_back(MakePreview(entity));
    // With no candidates there is nothing to describe, so the panel is hidden. The test has to
    // come before Initialize, which takes the list over by move.
    _statsPanel->SetActive(!items.empty());
    // Both handlers are set before Initialize, so a selection reported while it runs would already
    // reach the panel.
    _itemPreviewSelector->OnValueChanged = [this](int32_t, bool) { OnSelectionChanged(); };
    _itemPreviewSelector->OnOptionalHitAreaClick = [this] { ShowDisplayingItemInfo(); };
    _itemPreviewSelector->Initialize(std::move(items), SecondsBetweenTurns, 1, 0);
}

// A summon's candidates are heroes, costumes and weapons.
std::shared_ptr<const ItemPreviewData> SummonShowcaseViewController::MakePreview(
    const EntityIdWithAmount& entity) const {
    const std::string& id = entity.Id.value();
    // A null hero marks the candidate as a weapon. The element and the art below are then taken
    // from the weapon's configuration instead.
    const HeroConfiguration* const hero = SummonedEntities::HeroOf(entity, _activity->Config());
    const ElementType element = hero ? hero->Element : _activity->Config().Battle->GetWeaponConfig(id).Element;
    const ElementClientData& colors = _activity->BattleClientConfiguration().ElementClientData(element);
    return std::make_shared<ItemPreviewData>(
        ItemPreviewData{.Id = id,
                        .EntityType = entity.Type,
                        .BundledAssetId = hero ? HeroClientData::GetHeroAssetId(hero->Id) : GetWeaponAssetId(id),
                        .InnerElementColor = colors.InnerGlowColor,
                        .OuterElementColor = colors.OuterGlowColor,
                        .ColoredElements = _coloredElements});
}

// Brings the first weapon among the candidates into view, for the tutorial step about the free
// weapon summon. Without a weapon the carousel stays where it is.
void SummonShowcaseViewController::ScrollToWeapon() {
    const auto& items = _itemPreviewSelector->CurrentItems();
    // The member pointer serves as the projection, so the search compares each item's type. It
    // works on items held by smart pointer because std::invoke dereferences them.
    const auto weapon = std::ranges::find(items, EntityType::Weapon, &ItemPreviewData::EntityType);
    if (weapon == items.end()) return;
    _itemPreviewSelector->SelectIndex(static_cast<int32_t>(weapon - items.begin()));
    // Called directly so that the panel matches the weapon without relying on SelectIndex to
    // report the change. A second call does no harm, since the panel is simply filled again.
    OnSelectionChanged();
}

// Null means that the item is a weapon, and both callers branch on that.
const HeroConfiguration* SummonShowcaseViewController::TryGetHeroConfig(const ItemPreviewData& item) const {
    return SummonedEntities::HeroOf({item.EntityType, item.Id, 1}, _activity->Config());
}

// Needs a selected item, so it may run only while the carousel has candidates. The panel is filled
// completely for the new item, whatever was shown before.
void SummonShowcaseViewController::OnSelectionChanged() {
    const ItemPreviewData& item = *_itemPreviewSelector->SelectedItem();
    const HeroConfiguration* const hero = TryGetHeroConfig(item);
    hero ? UpdateHeroStats(*hero) : UpdateWeaponStats(_activity->Config().Battle->GetWeaponConfig(item.Id));
}

void SummonShowcaseViewController::ShowDisplayingItemInfo() {
    const ItemPreviewData* const item = _itemPreviewSelector->SelectedItem();
    // The information button and the carousel's hit area both lead here, and an empty carousel has
    // no item to show.
    if (!item) return;
    const HeroConfiguration* const hero = TryGetHeroConfig(*item);
    // A hero configuration found for an entity of type Item means a costume, and the flag asks for
    // the hero's information in that costume.
    hero ? _activity->ShowHeroInfoMaxStats(hero->Id, item->EntityType == EntityType::Item)
         : _activity->ShowWeaponInfoMaxStats(item->Id);
}

// ---- the panel under it ----

void SummonShowcaseViewController::BindStats() {
    // These handlers can be set once per Prepare because none of them stores an item: this one
    // asks for the selection at the click. The family, costume bonus and passive buttons do depend
    // on the item and are bound again as the selection changes.
    _infoButton->OnClick = [this] { ShowDisplayingItemInfo(); };
    _starsButton->OnClick = [this] { ShowStarsTooltip(_activity->Manager(), _starsButton->RectTransform()); };
    _elementButton->OnClick = [this] { ShowElementTooltip(_activity->Manager(), _elementButton->RectTransform()); };
    _battleAttack->OnClick = [this] {
        ShowStatInfo(_activity->Manager(), CharacterStat::Attack, _battleAttack->RectTransform());
    };
    _battleDefense->OnClick = [this] {
        ShowStatInfo(_activity->Manager(), CharacterStat::Defense, _battleDefense->RectTransform());
    };
    _battleHealth->OnClick = [this] {
        ShowStatInfo(_activity->Manager(), CharacterStat::Health, _battleHealth->RectTransform());
    };
}

// Fills what heroes and weapons have in common. The flag decides between the health stat, shown
// for heroes, and the bonus stats block, shown for weapons.
void SummonShowcaseViewController::ShowCommonStats(ElementType element, int32_t rarity, const CharacterStats& stats,
                                                   bool isHero) {
    const BattleClientConfiguration& looks = _activity->BattleClientConfiguration();
    const ElementClientData& colors = looks.ElementClientData(element);
    SetButtonPicture(*_elementButton, looks.GetElementHerald(element));
    SetStarCount(*_stars, rarity);

    _battleAttack->Configure(CharacterStat::Attack, stats.Attack);
    _battleDefense->Configure(CharacterStat::Defense, stats.Defense);
    _battleHealth->Configure(CharacterStat::Health, stats.Health);
    // The tint must follow Configure, which resets the icon to light grey.
    for (const auto& stat : {_battleAttack, _battleDefense, _battleHealth}) stat->SetIconTint(colors.StatIconColor);
    _battleHealth->Owner().SetActive(isHero);
    _weaponBonusStats->Owner().SetActive(!isHero);

    const Color tint = colors.CardData.TintColor;
    // Moves each channel halfway to white: 0.2 becomes 0.6, and 1 stays 1. The edges thus keep the
    // element's hue but are paler than the card, and the bottom edge is drawn at twice the opacity
    // of the top one.
    const Color edge{(tint.r + 1) / 2, (tint.g + 1) / 2, (tint.b + 1) / 2, 1};
    _edgeBottom->SetColor(edge.WithAlpha(0.3f));
    _edgeTop->SetColor(edge.WithAlpha(0.15f));
}

void SummonShowcaseViewController::UpdateHeroStats(const HeroConfiguration& hero) {
    _name->SetKey(Language::GetHeroNameKey(hero.Id));
    // The stats are those at maximum ascension, worked out for the current server time, with the
    // costume flag passed along.
    ShowCommonStats(hero.Element, hero.Rarity,
                    hero.GetStatsAtMaxAscension(_activity->Config(), GameTime::ServerTimeSeconds(), hero.IsCostume()),
                    true);
    // The item shown before may have been a weapon with a passive, so its block has to be hidden
    // here.
    _weaponPassiveProperty->SetActive(false);

    // A costume hides the family button even if it has a family. The picture is set whenever a
    // family exists, because front() needs a list that is not empty.
    _familyButton->Owner().SetActive(hero.HasFamily() && !hero.IsCostume());
    if (hero.HasFamily())
        SetButtonPicture(*_familyButton, _activity->BattleClientConfiguration().GetFamilyIcon(hero.Families.front()));
    // Only the id is copied, so the handler holds no reference to a configuration object between
    // selections. Taking the first family relies on the button being hidden for heroes that have
    // none.
    _familyButton->OnClick = [this, id = hero.Id] {
        const HeroConfiguration& member = _activity->Config().Battle->GetHeroConfig(id);
        ShowHeroFamilyTooltip(_activity->Manager(), member.Families.at(0), member, nullptr, _activity->Config(),
                              _familyButton->RectTransform());
    };

    // Shown for costumes only. UpdateWeaponStats turns it off again when a weapon follows.
    _costumeBonusButton->Owner().SetActive(hero.IsCostume());
    _costumeBonusButton->OnClick = [this, id = hero.Id] {
        const BattleConfiguration& battle = *_activity->Config().Battle;
        const CostumeConfiguration& costumes = *_activity->Config().Costumes;
        const HeroConfiguration& costume = battle.GetHeroConfig(id);
        const std::string bonusesId = costume.GetCostumeBonusesId(battle);
        // The tooltip shows the bonuses at the highest bonus level that the costume's rarity and
        // bonus id allow, not at a level the player has reached.
        const CostumeBonuses bonuses =
            costumes.GetCostumeBonuses(costumes.GetMaxCostumeBonusLevel(costume.Rarity, bonusesId), costume.Rarity,
                                       bonusesId, costume.GetMaxLevelCostumeBonusesId(battle));
        // Counts the costumes available for the parent hero at the time of the click, so the
        // number can change while the screen stays open.
        const auto wardrobe = battle.GetAvailableCostumeIds(costume.ParentHeroId, GameTime::ServerTimeSeconds());
        ShowCostumeBonusTooltip(_activity->Manager(), bonuses, static_cast<int32_t>(wardrobe.size()),
                                _costumeBonusButton->RectTransform());
    };
}

void SummonShowcaseViewController::UpdateWeaponStats(const WeaponConfiguration& weapon) {
    const BattleClientConfiguration& looks = _activity->BattleClientConfiguration();
    const CharacterStats stats = weapon.GetMaxStats(*_activity->Config().WeaponLevelUp);
    _name->SetKey(Language::GetWeaponNameKey(weapon.Id));
    ShowCommonStats(weapon.Element, weapon.Rarity, stats, false);
    _weaponBonusStats->InitStats(stats, true, true, false, false);
    _weaponBonusStats->ChangeAllFramesColors(looks.ElementClientData(weapon.Element).StatIconColor);
    // Needed because the previous item may have been a costume, whose handler would otherwise
    // remain within reach.
    _costumeBonusButton->Owner().SetActive(false);
    ShowWeaponPassive(weapon);

    // A weapon has a single family, unlike a hero, whose families form a list. The picture is
    // changed only if there is one to show.
    _familyButton->Owner().SetActive(weapon.HasFamily());
    if (weapon.HasFamily()) SetButtonPicture(*_familyButton, looks.GetFamilyIcon(weapon.Family));
    _familyButton->OnClick = [this, id = weapon.Id] {
        const WeaponConfiguration& member = _activity->Config().Battle->GetWeaponConfig(id);
        ShowWeaponFamilyTooltip(_activity->Manager(), member.Family, member, nullptr, _activity->Config(),
                                _familyButton->RectTransform());
    };
}

void SummonShowcaseViewController::ShowWeaponPassive(const WeaponConfiguration& weapon) {
    _weaponPassiveProperty->SetActive(weapon.PassiveProperty != nullptr);
    // A weapon without a passive leaves the old icon, level and handler in place, which does not
    // matter because the whole block has just been hidden.
    if (!weapon.PassiveProperty) return;
    const BattleClientConfiguration& looks = _activity->BattleClientConfiguration();
    // The look is found by the first status effect of the passive, so a passive must have at least
    // one: at(0) throws on an empty list. If no client data matches, the icon for missing graphics
    // is used.
    const auto* const passive =
        FindClientData(looks.WeaponPassiveClientData(), weapon.PassiveProperty->StatusEffectIds.at(0));
    _weaponPassivePropertyIcon->SetSprite(passive ? passive->GetIcon() : CommonIcons::GetMissingGraphicsIcon());
    _weaponPassivePropertyBorder->SetColor(looks.ElementClientData(weapon.Element).CardData.TintColor);
    // The level shown is the weapon's rarity. The description opened by the button is built with
    // the same value, so the two must stay in step.
    _weaponPassivePropertyLevel->SetText(std::to_string(weapon.Rarity));
    _weaponPassivePropertyButton->OnClick = [this, id = weapon.Id] {
        const WeaponConfiguration& owner = _activity->Config().Battle->GetWeaponConfig(id);
        const TextKey text =
            SpecialDescriptionHelper::GetWeaponPassiveFullTextKey(owner, _activity->Config(), owner.Rarity);
        _activity->ShowInformationBox("weapon.passive.title", text, _weaponPassivePropertyButton->RectTransform(), 0,
                                      engine::Alignment::MiddleLeft);
    };
}

void SummonShowcaseViewController::SetFeaturedPortraitsIfNeeded() {
    const std::string& productId = _activity->Product().Id;
    const ScheduledLotteryEntry* const period =
        PeriodWithPortraits(productId, _activity->Lottery(), _activity->Progress().Time);
    // No active period and a period without heroes both end as an empty list, which hides the
    // container.
    const auto heroIds = period && period->ScheduledHeroes ? *period->ScheduledHeroes : std::vector<std::string>();
    const bool inCostume = LotteryConfiguration::IsCostumeSummon(productId);
    _featuredPortraitsContainer->SetActive(!heroIds.empty());
    // The number of portraits is fixed by the view. With 5 portraits and 3 ids, the first three
    // are filled and the last two hidden; with 7 ids, the last two are not shown.
    for (size_t i = 0; i < _featuredPortraits.size(); i++) {
        _featuredPortraits[i]->Owner().SetActive(i < heroIds.size());
        if (i >= heroIds.size()) continue;
        _featuredPortraits[i]->Configure(
            _activity->BattleClientConfiguration(), _activity->Config().Battle->GetHeroConfig(heroIds[i]),
            [this, id = heroIds[i], inCostume] { _activity->ShowHeroInfoMaxStats(id, inCostume); });
    }
}

}  // namespace morvik
