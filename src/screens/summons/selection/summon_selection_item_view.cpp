/*
 * Dresses one entry of the summon list for its product. Configure sets the parts that the kinds
 * share, hands the product to one Show method chosen by kind and event, and ends with the
 * countdown. The standing summons go through ShowStanding, which tints a default background with
 * the entry's own colour fields. Those that feature somebody go through
 * ShowFeaturedEntityIfNeeded, which takes tints, background and art from the client configuration.
 * Parts are mainly switched on and not back off, so an entry is meant for a single Configure call.
 */
#include "screens/summons/selection/summon_selection_item_view.h"

#include <algorithm>

#include "client/content/bundles/bundled_backgrounds.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/summon_period.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/summons/selection/summon_selection_activity.h"
#include "screens/summons/summon_art.h"
#include "screens/summons/summon_client_configuration.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/entities/shop_texts.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

// The optional fields may be unset in a template, so the code tests those handles before it uses
// them.
COMPONENT_FIELDS(SummonSelectionItemView) = {
    FIELD(_button),
    FIELD(_title),
    FIELD(_description),
    FIELD(_descriptionAlt),
    FIELD(_featuredName),
    FIELD(_freeText),
    FIELD(_timerFriendly),
    FIELD(_freeBadge),
    OPTIONAL_FIELD(_freeAdBadge),
    FIELD(_featuredArt),
    FIELD(_effects),
    FIELD(_heroObjects),
    FIELD(_weaponObjects),
    FIELD(_dailyObjects),
    FIELD(_borderGold),
    FIELD(_borderSeason2),
    FIELD(_borderLegends),
    FIELD(_borderMonsterIsland),
    OPTIONAL_FIELD(_legendsSummonEffect),
    OPTIONAL_FIELD(_monsterIslandSummonEffect),
    FIELD(_gleam),
    FIELD(_featuredImage),
    FIELD(_backgroundImage),
    FIELD(_elementalBackgroundImage),
    FIELD(_glow),
    FIELD(_glow2),
    FIELD(_glowElemental1),
    FIELD(_glowElemental2),
    FIELD(_border),
    FIELD(_epicHeroSummonGlow),
    FIELD(_epicWeaponSummonGlow),
    FIELD(_dailySummonGlow),
    FIELD(_heroEffectColor),
    FIELD(_weaponEffectColor),
    FIELD(_dailyEffectColor),
    FIELD(_epicHeroBorderColor),
    FIELD(_epicWeaponBorderColor),
    FIELD(_dailyBorderColor),
};

namespace {

// These are compared with the whole result of KindOf, not as prefixes of the id:
// "lottery_heroes_1" has the kind "lottery_heroes" and matches none of them.
constexpr std::string_view DailySummonIdPrefix = "lottery_common";
constexpr std::string_view EpicWeaponSummonIdPrefix = "lottery_weapon";
constexpr std::string_view EpicHeroSummonIdPrefix = "lottery_hero";
constexpr std::string_view ElementalSummonIdPrefix = "lottery_featured";
constexpr std::string_view MapSeasonSummonIdPrefix = "lottery_season";
constexpr std::string_view LegendsSummonIdPrefix = "lottery_legends";
constexpr std::string_view CostumeSummonIdPrefix = "lottery_costume";
// Set for the seasonal and the season entries; the others keep the alpha that the template gives
// the gleam.
constexpr float BrightGleam = 0.75f;

struct EventEntryTexts {
    EventType Type;
    const char* Title;
    // Holds for the table rows that name no description of their own, and for the fallback in
    // TextsOfEventEntry.
    const char* Description = "lottery.description.event.heroes";
};

EventEntryTexts TextsOfEventEntry(EventType type) {
    static constexpr EventEntryTexts Texts[] = {
        {EventType::Seasonal, "lottery.title.seasonal"},
        {EventType::RecurringMercenary, "lottery.title.mercenary"},
        {EventType::AllianceOps, "lottery.title.allops"},
        {EventType::RecurringMasterwork, "lottery.title.masterwork", "lottery.description.event.weapons"},
        {EventType::RecurringZombie, "lottery.title.zombie"},
        {EventType::Legends, "lottery.title.legends", "lottery.description.legends"},
        {EventType::MonsterIsland, "lottery.title.monsterisland"},
        {EventType::RecurringMusic, "lottery.title.music"},
        {EventType::RecurringCostume, "lottery.title.costume", "lottery.description.event.costume"},
    };
    // A type without a row gets the general event title, and the heroes' description through the
    // default member value.
    const auto found = std::ranges::find(Texts, type, &EventEntryTexts::Type);
    return found == std::end(Texts) ? EventEntryTexts{type, "lottery.title.event"} : *found;
}

}  // namespace

std::string SummonSelectionItemView::KindOf(const std::string& productId) {
    // The inner find gives the first underscore and the outer one searches just after it. For
    // "lottery_hero_12" they give 7 and 12, so the kind is "lottery_hero". With fewer than two
    // underscores the outer find gives npos and the whole id is the kind.
    return productId.substr(0, productId.find('_', productId.find('_') + 1));
}

void SummonSelectionItemView::Configure(const LotteryProductDefinition& product, SummonSelectionActivity& activity) {
    // This comes first, since the helpers called below reach the shop, the progress and the
    // configuration through it.
    _activity = activity;
    // The id is copied, so a click does not depend on the product reference. The activity is
    // captured by reference and has to outlive this handler.
    OnClick = [&activity, id = product.Id] { activity.OpenLotteryViewIfPossible(id); };
    InScrollableList = true;
    Owner().SetName(product.Id);

    const std::string kind = KindOf(product.Id), eventId = product.AssociatedEvent.value_or("");
    // A product without an event has an empty id here and gets None without a lookup.
    const EventType event = eventId.empty() ? EventType::None : activity.Config().Events->GetEventType(eventId);
    // During onboarding this is false whatever the event, so event summons then fall back to their
    // ordinary look. Legends is named apart, so it counts whether or not it is a major event.
    const bool ofEvent =
        !activity.OnboardingActive() && (EventTypeUtils::IsMajorEvent(event) || event == EventType::Legends);
    _title->SetKey(CommonUtils::GetSummonTitleKey(product.Id, activity.Lottery()));
    _title->Transform().SetSize(engine::Axis::Horizontal, kind == DailySummonIdPrefix ? 500 : 640);
    // The elemental kind is left out because both of its branches below write _description
    // themselves; ShowFeatured puts this short text into _descriptionAlt instead.
    if (kind != ElementalSummonIdPrefix)
        _description->SetKey(CommonUtils::GetShortSummonDescriptionKey(product.Id, activity.Lottery()));
    // Off only for an elemental summon that is not shown as an event's.
    _effects->SetActive(ofEvent || kind != ElementalSummonIdPrefix);
    if (_legendsSummonEffect) _legendsSummonEffect->SetActive(event == EventType::Legends);
    if (_monsterIslandSummonEffect) _monsterIslandSummonEffect->SetActive(event == EventType::MonsterIsland);
    // This has to run before ShowDaily, which leaves the badges alone when this one is already on.
    ShowTokenBadge(product);

    // The seasonal hero branch has to stand before the plain hero branch, which would otherwise
    // take it. A kind that matches no branch keeps just the common parts set above.
    if (kind == DailySummonIdPrefix) {
        ShowDaily();
    } else if (kind == EpicHeroSummonIdPrefix && ofEvent && event == EventType::Seasonal) {
        ShowSeasonal(product);
    } else if (kind == EpicHeroSummonIdPrefix) {
        // Hero summons of events other than the seasonal one also end up here, with the title and
        // description set above.
        ShowStanding(_epicHeroSummonGlow, _heroEffectColor, _epicHeroBorderColor, *_heroObjects);
    } else if (kind == EpicWeaponSummonIdPrefix) {
        ShowStanding(_epicWeaponSummonGlow, _weaponEffectColor, _epicWeaponBorderColor, *_weaponObjects);
    } else if (kind == MapSeasonSummonIdPrefix) {
        ShowSeason(product);
    } else if (kind == ElementalSummonIdPrefix || kind == CostumeSummonIdPrefix || kind == LegendsSummonIdPrefix) {
        ofEvent ? ShowEventSummon(product, event) : ShowFeatured(product);
    }
    // The daily summon counts down to its next free draw, the others to the end of their period.
    // Without an end the value is 0, which leaves no seconds in InitTimer, and the countdown stays
    // hidden.
    InitTimer(kind == DailySummonIdPrefix ? activity.ShopLogic().FreeDailySummonTimer().EndTime()
                                          : EndOfSummon(activity.Progress(), product).value_or(0));
}

void SummonSelectionItemView::ShowTokenBadge(const LotteryProductDefinition& product) {
    // The badge is not switched off here, so a hidden badge relies on the template having it
    // hidden.
    if (!_activity->ShopLogic().CanBuyWithTokens(product)) return;
    _freeBadge->SetActive(true);
    _freeText->SetKey("lottery.free");
}

// ---- the standing summons ----

void SummonSelectionItemView::SetGlows(Color color) {
    for (const auto& glow : {_glow, _glow2}) glow->SetColor(color);
}

void SummonSelectionItemView::ShowStanding(Color background, Color effect, Color border, engine::Object& decoration) {
    // Each standing summon uses the same image; the tints and the one decoration switched on below
    // are what tell them apart.
    BundledSummonBackgroundData::SetAsync("default", _backgroundImage);
    _backgroundImage->SetColor(background);
    SetGlows(effect);
    _border->SetColor(border);
    decoration.SetActive(true);
}

void SummonSelectionItemView::ShowDaily() {
    ShowStanding(_dailySummonGlow, _dailyEffectColor, _dailyBorderColor, *_dailyObjects);
    // Tokens already gave the entry its free badge, so neither the free draw nor the ad has to be
    // looked at.
    if (_freeBadge->Active()) return;
    if (_activity->ShopLogic().CanPlayDailyFreeSummon()) {
        _freeBadge->SetActive(true);
        _freeText->SetKey("lottery.free");
    } else if (_freeAdBadge) {
        _freeAdBadge->SetActive(_activity->CanViewFreeSummonAd());
    }
}

// ---- those that feature somebody ----

void SummonSelectionItemView::ShowSeasonal(const LotteryProductDefinition& product) {
    // Replaces the title and description that Configure has set from the product id.
    _title->SetKey("lottery.title.seasonal");
    _description->SetKey("lottery.description.limitedtime");
    _gleam->SetAlpha(BrightGleam);
    // The gold border takes the place of the plain one; ShowFeaturedEntityIfNeeded still tints the
    // plain one, but its object is off.
    _border->Owner().SetActive(false);
    _borderGold->SetActive(true);
    // The yellow reaches the name only for a weapon: with ofEvent set, a hero's name takes the
    // colour of the hero's element.
    ShowFeaturedEntityIfNeeded(GetFeaturedEntity(product), product.Id, true, TextColor::BrightYellow);
}

void SummonSelectionItemView::ShowSeason(const LotteryProductDefinition& product) {
    _title->SetKey("lottery.title.season2");
    _description->SetKey("lottery.description.season2");
    _gleam->SetAlpha(BrightGleam);
    // Comes on top of the plain border, which stays on here, unlike in ShowSeasonal and
    // ShowEventSummon.
    _borderSeason2->SetActive(true);
    ShowFeaturedEntityIfNeeded(GetFeaturedEntity(product), product.Id, true, TextColor::BrightYellow);
}

void SummonSelectionItemView::ShowEventSummon(const LotteryProductDefinition& product, EventType event) {
    const EventEntryTexts texts = TextsOfEventEntry(event);
    _title->SetKey(texts.Title);
    _description->SetKey(texts.Description);
    _border->Owner().SetActive(false);
    (event == EventType::MonsterIsland ? _borderMonsterIsland : _borderGold)->SetActive(true);
    ShowFeaturedEntityIfNeeded(GetFeaturedEntity(product), product.Id, true, TextColor::BrightYellow);
    // Legends wears this in addition to the gold border, which the choice above has switched on
    // for it.
    if (event == EventType::Legends) _borderLegends->SetActive(true);
}

void SummonSelectionItemView::ShowFeatured(const LotteryProductDefinition& product) {
    // A scheduled summon that belongs to no event does not promise the rotation's hero.
    const IProductRotationState& rotation =
        _activity->ShopLogic().GetRotationState(ProductRotationSlot::LotteryFeatured);
    // The test compares addresses, so the product has to be the very object that the rotation
    // holds; an equal copy would count as outside the rotation.
    std::string entityId =
        rotation.CurrentProduct() == &product ? rotation.FeaturedEntityId().value_or("") : GetFeaturedEntity(product);
    // Onboarding shows a fixed hero, whatever the rotation or the period says.
    if (_activity->OnboardingActive()) entityId = "bahama_agent";

    // All and None name no single element, so the yellow element's colours serve for them.
    const bool ofOneElement = product.Element != ElementType::All && product.Element != ElementType::None;
    const ElementClientData& element =
        _activity->BattleClientConfiguration().ElementClientData(ofOneElement ? product.Element : ElementType::Yellow);
    _descriptionAlt->SetKey(CommonUtils::GetShortSummonDescriptionKey(product.Id, _activity->Lottery()));
    _descriptionAlt->SetColor(element.CardData.TextColor);
    _descriptionAlt->Owner().SetActive(true);
    // An id that is not among the weapons gets the hero text.
    _description->SetKey(_activity->Config().Battle->Weapons.ContainsKey(entityId)
                             ? "lottery.description.featured_weapon"
                             : "lottery.description.featured_hero");
    for (const auto& glow : {_glowElemental1, _glowElemental2}) glow->SetColor(element.OuterGlowColor);
    // With ofEvent false the elemental glows stay on, and the text colour given here is used for
    // heroes and weapons alike.
    ShowFeaturedEntityIfNeeded(entityId, product.Id, false, element.CardData.TextColor);
}

std::string SummonSelectionItemView::GetFeaturedEntity(const LotteryProductDefinition& product) {
    const ScheduledLotteryEntry* const period =
        _activity->Lottery().GetActiveScheduledLotteryEntryByProduct(product, _activity->Progress().Time);
    // A hero goes before a weapon: the weapon is asked for only when the hero is missing or empty.
    // With neither, the result is an empty string, which the caller shows as an entry without name
    // and art.
    const std::string hero = product.GetFeaturedHero(period).value_or("");
    return hero.empty() ? product.GetFeaturedWeapon(period).value_or("") : hero;
}

void SummonSelectionItemView::ShowFeaturedEntityIfNeeded(const std::string& entityId, const std::string& productId,
                                                         bool ofEvent, TextColor textColor) {
    const SummonClientConfiguration& looks = _activity->SummonConfiguration();
    const SummonSelectionItemClientData& style = looks.GetItemClientData(productId);
    SetGlows(style.EffectTint);
    _border->SetColor(style.BorderTint);

    // The elemental glows are switched through the parent of the first one, and belong only to
    // entries that are not shown as an event's.
    _glowElemental1->Owner().Parent()->SetActive(!ofEvent);
    // The two background images take turns: the standing summons use the plain one, everything
    // that comes through here the elemental one.
    _backgroundImage->Owner().SetActive(false);
    _elementalBackgroundImage->Owner().SetActive(true);
    _elementalBackgroundImage->SetColor(style.BackgroundTint);
    // An item style without a background of its own borrows the card background of the product's
    // promo.
    if (style.BackgroundBundle.empty()) {
        BundledCardBackgroundData::SetAsync(looks.GetPromoClientData(productId).BackgroundImageBundle,
                                            _elementalBackgroundImage);
    } else {
        BundledSummonBackgroundData::SetAsync(style.BackgroundBundle, _elementalBackgroundImage);
    }
    // Tints and background are done by now, so an entry that features nobody still looks complete;
    // only the name and the art are left out.
    if (entityId.empty()) return;

    const BattleConfiguration& battle = *_activity->Config().Battle;
    const bool isWeapon = battle.Weapons.ContainsKey(entityId);
    // Replaces the caller's colour for a hero in an event entry. The lookup takes any id that is
    // not a weapon's for a hero's.
    if (ofEvent && !isWeapon)
        textColor = _activity->BattleClientConfiguration()
                        .ElementClientData(battle.GetHeroConfig(entityId).Element)
                        .CardData.TextColor;
    const std::string name = Language::GetShownText(isWeapon ? Language::GetWeaponNameKey(entityId)
                                                             : Language::GetHeroShortNameKey(entityId));
    _featuredName->Owner().Parent()->SetActive(true);
    _featuredName->SetFormatKey("$$$$", TextKey("lottery.featuring"),
                                Language::ColoredText(name, UiStyles::GetTextColor(textColor)));
    ShowFeaturedArt(entityId, isWeapon);
}

void SummonSelectionItemView::ShowFeaturedArt(const std::string& entityId, bool isWeapon) {
    // Position and scale are configured for each entity, so that different pictures can sit
    // properly in the same frame.
    const SummonSelectionEntityClientData& place = _activity->SummonConfiguration().GetEntityClientData(entityId);
    _featuredArt->SetActive(true);
    if (isWeapon) {
        BundledWeaponData::SetAsync(GetWeaponAssetId(entityId), _featuredImage, {}, {}, true);
    } else if (const auto hero = _activity->BattleClientConfiguration().GetHeroData(entityId); hero->Animated()) {
        BundledHeroData::PinEntry(hero->BattleImageId());
        PlaceAnimatedHero(*hero, *_featuredImage->Owner().Parent(), place.Position, place.Scale);
        // The animated hero was placed under the image's parent with its own position and scale,
        // so the still image is neither switched on nor moved.
        return;
    } else {
        BundledHeroData::SetAsync(entityId, _featuredImage, {}, {}, true);
    }
    _featuredImage->Owner().SetActive(true);
    _featuredImage->Transform().SetAnchoredPosition(place.Position);
    _featuredImage->Transform().SetLocalScale({place.Scale, place.Scale, 1});
}

// ---- the countdown ----

void SummonSelectionItemView::InitTimer(int64_t endTime) {
    // With a state time of 1000 and an end of 1600, 600 seconds are left and the countdown shows.
    // An end at or before the state's time gives 0 or less and hides it.
    const int64_t secondsLeft = endTime - _activity->Progress().Time;
    const bool shown = secondsLeft > 0 && !_activity->OnboardingActive();
    // Kept only for a countdown that is on show. Otherwise IsExpired would report entries whose
    // end has passed or was never set, and ask for a new list again and again.
    _shownEndTime = shown ? std::optional(endTime) : std::nullopt;
    _timerFriendly->SetKey(std::make_shared<ClientTimer>(secondsLeft), 2);
    _timerFriendly->Owner().Parent()->SetActive(shown);
}

// By the state's time: the list that is made then has what follows.
bool SummonSelectionItemView::IsExpired() const {
    // The end itself counts as expired: an end of 1600 is reached at 1600. Without a shown
    // countdown the answer is false.
    return _shownEndTime && _activity->Progress().Time >= *_shownEndTime;
}

}  // namespace morvik
