/*
 * Chooses one running summon to advertise and shows it as a dialog with its art, colours and
 * texts. The choice is made from the progress and the shop configuration, first by the wanted kind
 * and then by fallbacks. The activity makes it on entering, to fill the view, and again when the
 * player goes on to the summon, since starting due periods can change the answer. The view keeps
 * the activity and the end time from Prepare, and its buttons and frame check rely on both.
 */
#include "screens/summons/selection/promo_activity.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/time/game_time.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/level_id.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/base/openers.h"
#include "screens/summons/openers.h"
#include "screens/summons/summon_art.h"
#include "screens/summons/summon_client_configuration.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(PromoActivity) = {};
COMPONENT_FIELDS(PromoViewController) = {
    FIELD(_closeButton),     FIELD(_goButton),
    FIELD(_promoTitle),      FIELD(_promoDescription),
    FIELD(_image),           FIELD(_flareGlow),
    FIELD(_frame),           FIELD(_background),
    FIELD(_topRibbon),       FIELD(_bottomBackground),
    FIELD(_topBackground),   FIELD(_heroParent),
    FIELD(_customArtParent), FIELD(_animationParent),
    FIELD(_flareParent),     FIELD(_dialog),
    FIELD(_dialogFrame),     FIELD(_eventTitleEffectColor),
};

namespace {

// Gives an empty result, with a null Product, when there is no period or the shop has no product
// for it. A featured hero goes before a featured weapon; with neither, the id stays empty though
// the product is set. The product belongs to the shop configuration and is only pointed at.
PromotedSummonData PromotePeriod(const ScheduledLotteryEntry* period, const ShopConfiguration& shop) {
    const auto* const found = period ? shop.Products.TryGetValue(period->ProductId) : nullptr;
    if (!found) return {};
    const auto& product = (*found)->As<LotteryProductDefinition>();
    const std::string hero = product.GetFeaturedHero(period).value_or("");
    return {&product, hero.empty() ? product.GetFeaturedWeapon(period).value_or("") : hero, period->EndDate};
}

// Periods are looked up here in the configuration by time, not in the player's own state. A summon
// can therefore be promoted before the player's period has been started, which OpenFeaturedSummon
// makes up for.
PromotedSummonData PromoteOwnKind(PromoType promoType, const GameProgress& progress) {
    const ShopConfiguration& shop = *progress.Config->Shop;
    const auto promote = [&](ScheduledLotteryType type) {
        return PromotePeriod(shop.Lottery.GetActiveEntry(type, progress.Time), shop);
    };
    switch (promoType) {
        case PromoType::MapSeason: return promote(ScheduledLotteryType::Season2);
        case PromoType::Legends: return promote(ScheduledLotteryType::Legends);
        case PromoType::Recurring: return promote(ScheduledLotteryType::Challenge);
        // The seasonal kind has no scheduled period; it leaves the switch and is found through the
        // running event instead.
        case PromoType::Seasonal: break;
    }
    const GenericEventDefinition* const event = progress.Events->GetActiveEvent(EventType::Seasonal);
    const auto* const product = event ? shop.EventLotteryProducts.TryGetValue(event->Id) : nullptr;
    if (!product) return {};
    // There is no period to pass on, and no weapon is tried: a product without a featured hero
    // gives an empty id.
    return {*product, (*product)->GetFeaturedHero(nullptr).value_or(""), event->EndTime()};
}

}  // namespace

PromotedSummonData GetPromotedSummonData(PromoType promoType, const GameProgress& progress) {
    // A product is enough to settle it, even if its featured id is empty; the fallbacks are for
    // when the kind has no product at all.
    if (const PromotedSummonData own = PromoteOwnKind(promoType, progress); own.Product) return own;
    using enum ScheduledLotteryType;
    // The order is the priority: the first type with an active period in the player's state
    // decides. Season2, Legends and Challenge are left out, as they have promo types of their own.
    for (const auto type : {Normal, Mercenary, Masterwork, AllianceOps, Zombie, MonsterIsland, Music, Costume}) {
        if (const auto* const period = progress.Shop->LotteryStateOfType(type).ActiveSchedule())
            return PromotePeriod(period, *progress.Config->Shop);
    }
    // The last resort is the featured slot of the rotation, whose own timer gives the end.
    const IProductRotationState& rotation = progress.Shop->GetRotationState(ProductRotationSlot::LotteryFeatured);
    if (!rotation.CurrentProduct()) return {};
    return {&rotation.CurrentProduct()->As<LotteryProductDefinition>(), rotation.FeaturedEntityId().value_or(""),
            rotation.Timer().EndTime()};
}

void StartPromoActivity(ActivityManager& screens, PromoType promoType) {
    PromoActivity& screen = screens.Screen<PromoActivity>();
    // Must come before the push, since Enter reads the type to choose the summon.
    screen.SetPromoType(promoType);
    screens.PushActivity(screen);
}

void PromoActivity::Enter() {
    InstantiateView(_view);
    const PromotedSummonData data = GetPromotedSummonData(_promoType, Progress());
    // Prepare dereferences the product and looks up the entity's element by its id, so it may run
    // only when both are there.
    if (!data.Product || data.FeaturedEntityId.empty()) return Close();
    _view->Prepare(*this, data);
    Activity::Enter();
}

void PromoActivity::OpenFeaturedSummon() {
    // Raised before the way back to the base begins and lowered at the end of the action, after
    // the showcase has been asked for. An early return added to the action would leave it raised.
    Manager().AutomaticallySwitchingActivities = true;
    StartBaseActivityIfNeededAndPerformAction(Manager(), [this](BaseActivity&) {
        // The summon's period must be the player's own before he can draw from it.
        for (const ScheduledLotteryType type : ScheduledLotteryTypes) {
            // Comes before the lookup below, because the fallbacks there read the player's active
            // periods and would miss one that had not been started.
            if (ShopLogic().CanStartScheduledLottery(type)) ProgressManager().StartScheduledLottery(type);
        }
        // Looked up afresh rather than kept from Enter. If nothing is left to promote by now, the
        // player simply ends up at the base.
        if (const auto* const product = GetPromotedSummonData(_promoType, Progress()).Product)
            StartSummonShowcaseView(Manager(), *product);
        Manager().AutomaticallySwitchingActivities = false;
    });
}

// ---- the view ----

void PromoViewController::Prepare(PromoActivity& activity, const PromotedSummonData& data) {
    // Has to be first: ShowArt and the colour methods called below reach the configuration through
    // it.
    _activity = activity;
    _endTime = data.EndTime;
    _dialog->Transform().SetSize(engine::Axis::Vertical, HeroFrameSize);

    const LotteryProductDefinition& product = *data.Product;
    const std::string& entityId = data.FeaturedEntityId;
    const BattleConfiguration& battle = *activity.Config().Battle;
    const PromoDialogClientData& promo = activity.SummonConfiguration().GetPromoClientData(product.Id);
    // An id that is not among the heroes is taken for a weapon's, here and in all that follows.
    const bool isHero = battle.Heroes.ContainsKey(entityId);
    const ElementType elementType =
        isHero ? battle.GetHeroConfig(entityId).Element : battle.GetWeaponConfig(entityId).Element;
    const ElementClientData& element = activity.BattleClientConfiguration().ElementClientData(elementType);

    std::string background = ShowArt(entityId, isHero);
    // A product counts as having its own background if it is tied to one element, to a season
    // other than the first, or to the legends event. The promo's bundle then replaces the card's,
    // even with an empty name. Whatever comes out empty falls back to the element's: a product for
    // all elements in Season1 shows the card's background, or the element's if the card has none.
    const bool hasOwnBackground = product.Element != ElementType::All ||
                                  product.AssociatedSeason != MapSeasons::Season1 ||
                                  product.AssociatedEvent == activity.Config().Events->LegendsEventId;
    if (hasOwnBackground) background = promo.BackgroundImageBundle;
    BundledCardBackgroundData::SetAsync(background.empty() ? element.CardData.BackgroundImageBundle : background,
                                        _background);
    // A product of one element takes its frame colour from the featured entity's element; one for
    // all elements is coloured by its promo and its entry in the list.
    product.Element == ElementType::All ? ConfigureEventColorContent(product.Id)
                                        : ConfigureColorContent(element, product.Id);

    // A hero's name is wrapped in a text chosen by element, with the name as its argument; a
    // weapon's name is used bare.
    const TextKey name =
        isHero ? TextKey("common.name." + Language::Lower(elementType), TextKey(Language::GetHeroNameKey(entityId)))
               : TextKey(Language::GetWeaponNameKey(entityId));
    _promoDescription->SetColor(element.CardData.DescriptionColor);
    _promoDescription->SetKey(Language::GetPromoDescriptionKey(product.Id), name);
    StyledText::ApplyEffect(*_promoTitle, EffectType::OutlineStronger);
    _promoTitle->SetKey(Language::GetPromoTitlePart1(product.Id));

    // Emptied first, so that preparing the view again does not pile up animations or custom art.
    _animationParent->DestroyChildren();
    if (promo.DialogAnimation) promo.DialogAnimation->Instantiate(_animationParent.Get());
    _customArtParent->DestroyChildren();
    if (promo.CustomArt) promo.CustomArt->Instantiate(_customArtParent.Get());
    // Custom art takes the place of the hero: the whole parent is hidden, although ShowArt has
    // already filled it. It is switched back on when there is none.
    _heroParent->Parent()->SetActive(!promo.CustomArt);
}

// Shows either the still image or the animated hero, never both. The answer is empty when the
// entity has no client data or its card names no background, and Prepare then falls back to the
// element's.
std::string PromoViewController::ShowArt(const std::string& entityId, bool isHero) {
    const BattleClientConfiguration& looks = _activity->BattleClientConfiguration();
    const SummonSelectionEntityClientData& place = _activity->SummonConfiguration().GetEntityClientData(entityId);
    const auto hero = isHero ? looks.GetHeroData(entityId) : nullptr;
    const bool animated = hero && hero->Animated();
    _heroParent->DestroyChildren();
    _image->Owner().SetActive(!animated);
    _image->Transform().SetAnchoredPosition(place.PromoPosition);
    _image->Transform().SetLocalScale({place.PromoScale, place.PromoScale, 1});
    // The flare follows the art sideways only and keeps its own height.
    _flareParent->Transform().SetAnchoredPosition(
        {place.PromoPosition.x, _flareParent->Transform().AnchoredPosition().y});

    if (!isHero) {
        BundledWeaponData::SetAsync(entityId, _image);
        const WeaponClientData* const weapon = FindClientData(looks.WeaponsClientData(), entityId);
        return weapon ? weapon->CardCustomBackgroundBundle : "";
    }
    if (animated) {
        PlaceAnimatedHero(*hero, *_heroParent, place.PromoPosition, place.PromoScale);
    } else {
        BundledHeroData::SetAsync(entityId, _image);
    }
    return hero ? hero->CardCustomBackgroundBundle : "";
}

// The promo's colours are used as they are, without the fallbacks that the event variant has.
void PromoViewController::ConfigureColorContent(const ElementClientData& element, const std::string& productId) {
    const PromoDialogClientData& promo = _activity->SummonConfiguration().GetPromoClientData(productId);
    SetColors(element.Color, promo.BannerColor, promo.GlowColor, promo.TitleBottomGradientColor,
              promo.TitleTopGradientColor);
}

void PromoViewController::ConfigureEventColorContent(const std::string& productId) {
    const PromoDialogClientData& promo = _activity->SummonConfiguration().GetPromoClientData(productId);
    const SummonSelectionItemClientData& style = _activity->SummonConfiguration().GetItemClientData(productId);
    // Unset marks a colour that the promo leaves open, so a promo cannot ask for that very colour
    // here.
    const auto either = [](Color own, Color otherwise) {
        return own == PromoDialogClientData::Unset ? otherwise : own;
    };
    const Color banner = either(promo.BannerColor, style.BorderTint);
    // Frame and banner share one colour, and the glow comes from the list entry's style whatever
    // the promo says.
    SetColors(banner, banner, style.EffectTint, either(promo.TitleBottomGradientColor, style.TitleColor),
              either(promo.TitleTopGradientColor, _eventTitleEffectColor));
}

// Five colours in a row: the compiler will not notice two that are swapped, so check the order at
// both callers. The title's plain colour is the lower end of its gradient.
void PromoViewController::SetColors(Color frame, Color banner, Color glow, Color titleBottom, Color titleTop) {
    _frame->SetColor(frame);
    for (const auto& part : {_topRibbon, _bottomBackground, _topBackground}) part->SetColor(banner);
    _flareGlow->SetColor(glow);
    _promoTitle->SetColor(titleBottom);
    _promoTitle->SetGradientTopColor(titleTop);
}

void PromoViewController::OnEnabled() {
    // The button and a dismissal of the frame share one handler. It reads the activity only when
    // it runs, so it may be set before Prepare has stored it.
    _closeButton->OnClick = _dialogFrame->Dismissed = [this] { _activity->Close(); };
    _goButton->OnClick = [this] { _activity->OpenFeaturedSummon(); };
    _dialogFrame->SetDismissable(true);
    BehaviourExtension::StartTask(
        *this, CommonUtils::RevealAnimationTask(_dialog->Transform(), UiAnimations::Instance().DialogRevealAnimation, 0,
                                                _dialogFrame.Get()));
}

void PromoViewController::OnFrame() {
    // Closes with one second left: for an end at 1000 the dialog is still there at 998 and goes at
    // 999. Prepare has to run before the first frame, since an end of 0 would count as past while
    // there is no activity to close.
    if (_endTime - GameTime::ServerTimeSeconds() <= 1) _activity->Close();
}

}  // namespace morvik
