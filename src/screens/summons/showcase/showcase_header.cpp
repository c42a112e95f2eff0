/*
 * Fills the parts of the summon showcase that depend on the product as a whole: title,
 * descriptions, theme colour, disclaimer, information buttons and bonus chest bar. Prepare stores
 * the activity first, because the later steps read the product and the configuration through it,
 * and then runs the set-up steps in turn. Texts are picked by testing the product id against a
 * table of families and, for some products, by the type of the associated event. OnEnabled
 * subscribes to ticks and advert changes to keep the single draw current, and brings the chest bar
 * up to date.
 */
#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "screens/summons/preview/item_preview.h"
#include "screens/summons/showcase/showcase_widgets.h"
#include "screens/summons/showcase/summon_showcase_activity.h"
#include "screens/summons/showcase/summon_showcase_view_controller.h"
#include "screens/summons/summon_client_configuration.h"
#include "ui/presentation/entities/shop_texts.h"
#include "ui/presentation/portraits/individual_stats.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(SummonShowcaseViewController) = {
    FIELD(_activityLayout),
    FIELD(_description),
    FIELD(_descriptionAlt),
    FIELD(_scheduledLotteryInfoButtonText),
    FIELD(_disclaimer),
    FIELD(_descriptionAltSeparator),
    FIELD(_eventStuff),
    FIELD(_eventBackground),
    FIELD(_themeColor),
    FIELD(_themeColor2),
    FIELD(_costumeInfoButton),
    FIELD(_oddsInfoButton),
    FIELD(_scheduledLotteryInfoButton),
    FIELD(_epicHeroBorderColor),
    FIELD(_epicWeaponBorderColor),
    FIELD(_dailyBorderColor),
    FIELD(_eventBorderColor),
    FIELD(_summonChestProgressBar),
    FIELD(_draw1Button),
    FIELD(_draw10Button),
    FIELD(_drawAdButton),
    FIELD(_draw1Cost),
    FIELD(_draw10Cost),
    FIELD(_draw1Contents),
    FIELD(_draw1DailyFree),
    FIELD(_adIconObject),
    FIELD(_adLoadingObject),
    FIELD(_freeLotteryTimerObject),
    FIELD(_freeLotteryTimerClock),
    FIELD(_nextFreeText),
    FIELD(_guaranteedObject),
    FIELD(_draw1DailyAmount),
    FIELD(_freeLotteryTimerText),
    FIELD(_freeLotteryTimerFriendly),
    FIELD(_guaranteedText),
    FIELD(_itemPreviewSelector),
    FIELD(_coloredElements),
    FIELD(_name),
    FIELD(_weaponPassivePropertyLevel),
    FIELD(_battleHealth),
    FIELD(_battleAttack),
    FIELD(_battleDefense),
    FIELD(_infoButton),
    FIELD(_starsButton),
    FIELD(_elementButton),
    FIELD(_familyButton),
    FIELD(_costumeBonusButton),
    FIELD(_weaponPassivePropertyButton),
    FIELD(_stars),
    FIELD(_edgeTop),
    FIELD(_edgeBottom),
    FIELD(_weaponPassivePropertyIcon),
    FIELD(_weaponPassivePropertyBorder),
    FIELD(_weaponBonusStats),
    FIELD(_statsPanel),
    FIELD(_weaponPassiveProperty),
    FIELD(_featuredPortraitsContainer),
    FIELD(_featuredPortraits),
};

namespace {

// The summons that have texts of their own and may have a bonus chest.
struct SummonFamily {
    // Tests a product id. The first row whose test succeeds decides the family.
    bool (*Matches)(std::string_view productId);
    // Becomes part of localisation keys, such as "lottery.title.mercenary", so it has to change
    // together with the texts.
    const char* Name;
    // When true, the title of a recurring or seasonal event replaces the family's own title. Other
    // texts built from Name are not affected.
    bool YieldsTitleToEvent = false;
};

// Order matters where an id could satisfy more than one test, since FamilyOf stops at the first
// match.
constexpr SummonFamily SummonFamilies[] = {
    {&LotteryConfiguration::IsMercenarySummon, "mercenary"},
    {&LotteryConfiguration::IsMasterworkSummon, "masterwork"},
    {&LotteryConfiguration::IsAllianceOpsSummon, "allops"},
    {&LotteryConfiguration::IsZombieSummon, "zombie"},
    {&LotteryConfiguration::IsLegendsSummon, "legends", true},
    {&LotteryConfiguration::IsSeason2Summon, "season2", true},
    {&LotteryConfiguration::IsMonsterIslandSummon, "monsterisland"},
    {&LotteryConfiguration::IsMusicSummon, "music"},
    {&LotteryConfiguration::IsCostumeSummon, "costume"},
};

// Returns a pointer into the constant table, so it stays valid for the whole run. Null means that
// the product belongs to no family, and callers have to allow for that.
const SummonFamily* FamilyOf(const std::string& productId) {
    const auto found =
        std::ranges::find_if(SummonFamilies, [&](const SummonFamily& family) { return family.Matches(productId); });
    return found == std::end(SummonFamilies) ? nullptr : found;
}

// Joins the parts into a key: a legends product with "button" and "_details" gives
// "lottery.button.legends_details". A product outside the table gets "unknown" in place of the
// family name.
std::string GetSummonSpecificKey(const std::string& productId, const std::string& subKey,
                                 const std::string& suffix = "") {
    const SummonFamily* const family = FamilyOf(productId);
    return "lottery." + subKey + "." + (family ? family->Name : "unknown") + suffix;
}

// An event may name the summon only if the product has no family or its family yields the title.
// In a seasonal event a season2 product is therefore titled "lottery.title.seasonal", while a
// costume product keeps "lottery.title.costume". Without such an event the family's key is used,
// or the general title key for a product with no family.
std::string ShowcaseTitleKey(const std::string& productId, EventType event, const LotteryConfiguration& lottery) {
    const SummonFamily* const family = FamilyOf(productId);
    if (!family || family->YieldsTitleToEvent) {
        if (EventTypeUtils::IsRecurringEvent(event)) return "lottery.title.event";
        if (event == EventType::Seasonal) return "lottery.title.seasonal";
    }
    return family ? GetSummonSpecificKey(productId, "title") : CommonUtils::GetSummonTitleKey(productId, lottery);
}

// The masterwork test comes first, so such a product keeps the weapons text even during a costume
// or seasonal event. Event types not tested here fall through to the heroes text.
const char* EventDescriptionKey(const std::string& productId, EventType event) {
    if (LotteryConfiguration::IsMasterworkSummon(productId)) return "lottery.description.event.weapons";
    if (event == EventType::RecurringCostume) return "lottery.description.event.costume";
    return event == EventType::Seasonal ? "lottery.description.limitedtime" : "lottery.description.event.heroes";
}

}  // namespace

ItemPreviewSelector& SummonShowcaseViewController::Carousel() const { return *_itemPreviewSelector; }

bool SummonShowcaseViewController::IsDailySummon() const {
    return _activity->Product().Id == _activity->Lottery().DailySummonId;
}

// The product's flag alone is not enough: the chest's button and title texts are built from the
// family name, so a family is required as well.
bool SummonShowcaseViewController::HasBonusChest() const {
    return _activity->Product().BonusChestEnabled && FamilyOf(_activity->Product().Id);
}

// Runs when the screen is opened and again from TakeNewRules, so a step added here must bear being
// repeated on a view that is already filled.
void SummonShowcaseViewController::Prepare(SummonShowcaseActivity& activity) {
    _activity = activity;
    _activityLayout->SetCloseButtonAction([this] { _activity->Close(); });
    _activityLayout->SetShopButtonAction([this] { _activity->OpenShop(); });
    ShowTitleAndDescription();
    ShowInfoButtons();
    BindDrawButtons();
    BindStats();
    UpdateDraw1();
    InitializeItemPreviewList();
    SetFeaturedPortraitsIfNeeded();
}

void SummonShowcaseViewController::OnEnabled() {
    GameProgressManager& game = _activity->ProgressManager();
    _subscriptions.push_back(game.OnTick.Subscribe([this] { UpdateDraw1(); }));
    _subscriptions.push_back(game.OnVideoAdsChanged.Subscribe([this](const auto&) { UpdateDraw1(); }));
    // The chest is refreshed here rather than in Prepare, so its state is read again whenever the
    // view is enabled.
    RefreshChest();
}

void SummonShowcaseViewController::ShowTitleAndDescription() {
    const LotteryProductDefinition& product = _activity->Product();
    const LotteryConfiguration& lottery = _activity->Lottery();
    const std::string eventId = product.AssociatedEvent.value_or("");
    // A product without an associated event has an empty id here, which counts as no event and
    // skips the lookup in the events configuration.
    const EventType event = eventId.empty() ? EventType::None : _activity->Config().Events->GetEventType(eventId);
    const bool ofEvent = EventTypeUtils::IsMajorEvent(event);
    const bool featured = product.Id.find("featured") != std::string::npos;
    _activityLayout->SetTitleKey(ShowcaseTitleKey(product.Id, event, lottery));

    const std::string shortDescription = CommonUtils::GetShortSummonDescriptionKey(product.Id, lottery);
    // There are three layouts. A major event shows only the alternative description, a featured
    // product shows both with the separator between them, and the rest show only the main one. The
    // SetActive calls below repeat these conditions and must change together with this branch.
    if (ofEvent) {
        _descriptionAlt->SetKey(EventDescriptionKey(product.Id, event));
    } else if (featured) {
        // A missing featured weapon and an empty id are treated alike: both select the hero text.
        _description->SetKey(product.GetFeaturedWeapon(nullptr).value_or("").empty()
                                 ? "lottery.description.featured_hero"
                                 : "lottery.description.featured_weapon");
        _descriptionAlt->SetKey(shortDescription);
    } else {
        _description->SetKey(shortDescription);
    }
    _description->Owner().SetActive(!ofEvent);
    _descriptionAlt->Owner().SetActive(ofEvent || featured);
    _descriptionAltSeparator->SetActive(featured && !ofEvent);
    // This goes by the recurring test, not by ofEvent, which governs the descriptions.
    _eventStuff->SetActive(EventTypeUtils::IsRecurringEvent(event));

    // The event colour is also the default for products with no event. The tests that follow
    // overwrite it in turn, so the last match wins: a daily summon takes the daily colour whatever
    // was chosen before.
    Color theme = featured && !ofEvent ? _activity->SummonConfiguration().GetItemClientData(product.Id).BorderTint
                                       : _eventBorderColor;
    if (product.Id == lottery.EpicHeroSummonId) theme = _epicHeroBorderColor;
    if (product.Id == lottery.EpicWeaponSummonId) theme = _epicWeaponBorderColor;
    if (IsDailySummon()) theme = _dailyBorderColor;
    for (const auto& graphic : {_themeColor, _themeColor2}) graphic->SetColor(theme);

    const bool ofWeapons = product.Id.find("weapon") != std::string::npos;
    // The weapon test precedes the daily one, so an id containing "weapon" gets the weapons
    // disclaimer even if it is the daily summon.
    _disclaimer->SetKey(ofWeapons         ? "lottery.disclaimer_weapons"
                        : IsDailySummon() ? "lottery.disclaimer_both"
                                          : "lottery.disclaimer");
}

void SummonShowcaseViewController::ShowInfoButtons() {
    const LotteryProductDefinition& product = _activity->Product();
    // Gives a button an information box anchored to itself. Title and message are copied into the
    // handler because the arguments are often temporaries that are gone by the time of the click.
    const auto explain = [this](CustomButton& button, const TextKey& title, const TextKey& message) {
        button.OnClick = [this, &button, title, message] {
            _activity->Manager().ShowInformationBox(title, message, button.RectTransform());
        };
    };
    _oddsInfoButton->Owner().SetActive(_activity->Config().Shop->OddsDisplayEnabled);
    _oddsInfoButton->OnClick = [this] { _activity->ShowOddsInfo(_oddsInfoButton->RectTransform()); };

    const bool ofCostumes = LotteryConfiguration::IsCostumeSummon(product.Id);
    _costumeInfoButton->Owner().SetActive(ofCostumes);
    _eventBackground->Owner().SetActive(ofCostumes);
    _eventBackground->SetSprite(_activity->SummonConfiguration().GetItemClientData(product.Id).SummonBackground);
    explain(*_costumeInfoButton, "costumeitem.header",
            TextKey::Paragraphs(
                {"herocard.permanent_bonus.description", "herocard.permanent_bonus.description_secondary"}));

    // Legends summons get the details button even without a bonus chest. Either condition implies
    // a family, so the keys built below cannot contain "unknown".
    const bool scheduled = HasBonusChest() || LotteryConfiguration::IsLegendsSummon(product.Id);
    _scheduledLotteryInfoButton->Owner().SetActive(scheduled);
    if (scheduled) {
        _scheduledLotteryInfoButtonText->SetKey(GetSummonSpecificKey(product.Id, "button", "_details"));
        const std::string details = CommonUtils::GetFullLotteryDescriptionKey(product.Id, _activity->Lottery());
        explain(*_scheduledLotteryInfoButton, GetSummonSpecificKey(product.Id, "title"),
                TextKey::Format(details, product.BonusChestRequirement, product.BonusChestLimit));
    }

    CustomButton& chest = _summonChestProgressBar->Button();
    // RefreshChest is handed over as a callback, which the activity passes on when a chest is
    // collected, so that the bar can show the new state afterwards.
    chest.OnClick = [this, &chest] { _activity->OnChestClicked(chest.RectTransform(), [this] { RefreshChest(); }); };
}

void SummonShowcaseViewController::RefreshChest() {
    // A null state hides the bar and leaves its contents alone, because RefreshProgressBar needs a
    // state to read.
    const ScheduledLotteryState* const state =
        _activity->ShopLogic().GetIScheduledLotteryStateByProduct(_activity->Product());
    _summonChestProgressBar->Owner().SetActive(HasBonusChest() && state);
    if (state) _summonChestProgressBar->RefreshProgressBar(_activity->Product(), *state);
}

}  // namespace morvik
