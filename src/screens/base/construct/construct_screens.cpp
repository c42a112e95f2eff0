/*
 * Runs the two screens that offer buildings for a slot: one for constructing, one for converting
 * what stands there. Each activity turns rules and base state into BuildingViewConfig offers,
 * sorts them and passes them to the shared list view, which makes the cards. A click comes back
 * through the offer's callback to a Try method, which asks for the verdict again before it lets
 * BaseActivity act. Prepare has to run before the other methods, since it sets the view, the base
 * and the slot they use.
 */
#include "screens/base/construct/construct_screens.h"

#include <algorithm>

#include "client/runtime/engine_tools.h"
#include "core/support/string_utils.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/shop/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(ConstructBuildingViewController) = {FIELD(_activityLayout), FIELD(_scrollRect), FIELD(_cardTemplate),
                                                     FIELD(_title), FIELD(_description)};
COMPONENT_FIELDS(ConvertBuildingViewController) = {FIELD(_previewImage), FIELD(_currentLevel)};
COMPONENT_FIELDS(ConstructBuildingActivity) = {};
COMPONENT_FIELDS(ConvertBuildingActivity) = {};

namespace {

// Leaves ConvertBuilding, ComingSoon and Disabled at false for the caller to set. The picture is
// never below level 2, so levels 0 and 1 look like level 2 while level 5 shows its own. The kind
// has to belong to the configuration in Rules, as that pointer is what keeps it alive.
BuildingViewConfig MakeOffer(const BaseActivity& base, const BuildingConfiguration& kind, int32_t level,
                             std::function<OperationResult()> verdict, std::function<void()> onClick) {
    return {
        .Rules = base.Progress().Config,
        .BuildingConfiguration = &kind,
        .StrongholdLevel = base.CurrentBase().Stronghold().Level,
        .Picture = base.GetBuildingSprite(kind.Type, std::max(level, 2)),
        .CanCreateBuilding = std::move(verdict),
        .BuildingLevel = level,
        .OnClick = std::move(onClick),
    };
}

// What is nearest to being possible comes first.
auto ConversionOrder(const BuildingViewConfig& offer) {
    // The tuple is compared from left to right: offers coming soon go last, then obstacles decide,
    // then the name, then the higher level first. No obstacle gives {0, 0}, a required level 6 of
    // the original building gives {1, 6} and a required stronghold level 9 gives {2, 9}, so they
    // sort in that order. Other verdicts, such as too little food, count as no obstacle here.
    const BuildingConfiguration& kind = *offer.BuildingConfiguration;
    const OperationResult verdict = offer.CanCreateBuilding();
    std::pair<int32_t, int32_t> obstacle;
    if (verdict == OperationResult::NeedsBuildingUpgrade) obstacle = {1, kind.OriginalBuildingLevelRequired};
    if (verdict == OperationResult::NeedsStrongholdUpgrade)
        obstacle = {2, kind.GetRequiredStrongholdLevelForNext(offer.StrongholdLevel)};
    return std::tuple(offer.ComingSoon, obstacle, NameOf(kind.Type), -offer.BuildingLevel);
}

// Ties a tutorial step to the building whose card has to be tapped. HasText decides whether the
// step's text appears with the arrow.
struct BuildingLesson {
    std::string_view StepId;
    BuildingType Type;
    bool HasText;
    ArrowPosition Arrow;
};
constexpr BuildingLesson BuildingLessons[] = {
    {TutorialSteps::ConstructMineMenu, BuildingType::Mine, true, ArrowPosition::Up},
    {TutorialSteps::ConstructIronStorageMenu, BuildingType::IronStorage, true, ArrowPosition::Up},
    {TutorialSteps::ConstructHouseMenu, BuildingType::House, true, ArrowPosition::Up},
    {TutorialSteps::BuildForgeMenu, BuildingType::Forge, false, ArrowPosition::Up},
    {TutorialSteps::BuildTrainingCamp, BuildingType::TrainingCamp, false, ArrowPosition::Down},
};

}  // namespace

void ConstructBuildingViewController::Prepare(Activity& activity, const std::vector<BuildingViewConfig>& offers) {
    using List = PooledScroll<BuildingViewConfig, ConstructBuildingButton>;
    List::Configurations cards;
    for (const BuildingViewConfig& offer : offers) {
        // One advanced building can be offered at several levels, so the level is part of the key:
        // levels 3 and 4 of the same type stay distinct. Offers for constructing are made at level
        // 0 and go by the name alone.
        cards.emplace_back(NameOf(offer.BuildingConfiguration->Type) +
                               (offer.ConvertBuilding ? std::to_string(offer.BuildingLevel) : ""),
                           offer);
    }
    _pooledScroll = std::make_shared<List>(cards, _cardTemplate->Root(), *_scrollRect, *_scrollRect->Content);
    // Puts the content back at its origin, so a new list does not keep the scroll position of the
    // last one.
    _scrollRect->Content->Transform().SetAnchoredPosition({});
    _activityLayout->SetCloseButtonAction([&activity] { activity.Close(); });
}

// Asks for the verdicts again for the cards in sight, but keeps the order and the scroll position.
// The list from Prepare must exist.
void ConstructBuildingViewController::Refresh() {
    for (const auto& card : _pooledScroll->Items()) {
        if (card.IsVisible()) card.Component()->SetConfiguration(card.Configuration);
    }
}

// Each kind of plot takes buildings of its own.
void ConstructBuildingViewController::ShowPlot(BuildingSlotType type) {
    // The text keys are built from the type's name in lower case, so a new slot type needs a text
    // under both prefixes.
    const std::string kind = StringUtils::ToLowerInvariant(NameOf(type));
    _title->SetKey("constructbuilding.plot." + kind);
    _description->SetKey("constructbuilding.choose." + kind);
}

ConstructBuildingButton* ConstructBuildingViewController::FirstCard() {
    // Updates the list now instead of on the next frame, which gives a list made a moment ago the
    // chance to create its first card. The list must hold at least one offer.
    _pooledScroll->Update();
    return _pooledScroll->Items().at(0).Component();
}

void ConstructBuildingViewController::OnFrame() {
    if (_pooledScroll) _pooledScroll->Update();
}

void ConvertBuildingViewController::ShowCurrentBuilding(const BaseActivity& base, const std::string& slot) {
    const BuildingState& current = base.CurrentBase().GetBuildingState(slot);
    _previewImage->SetSprite(base.GetSlotSprite(slot));
    _title->SetKey(BaseActivity::GetTitle(current));
    _currentLevel->SetKey(BaseActivity::GetLevelText(current.Level));
    _description->SetKey(current.Config->IsAdvanced() ? "base.convert.convertback" : "base.convert.choose");
}

// ---- constructing ----

void StartConstructBuildingActivity(ActivityManager& screens, const std::string& slot) {
    auto& screen = screens.Screen<ConstructBuildingActivity>();
    // The callback captures by reference, so it has to run before this function returns.
    screens.PushActivity(screen, [&] { screen.Prepare(slot, screens.Screen<BaseActivity>()); });
}

// The view comes first because ShowPlot writes to it, and ListOffers reads both _base and _slot.
void ConstructBuildingActivity::Prepare(const std::string& slot, BaseActivity& baseActivity) {
    InstantiateView(_view);
    _base = &baseActivity;
    _slot = slot;
    _view->ShowPlot(_base->BaseConfiguration().GetSlotType(slot));
    ListOffers({});
}

void ConstructBuildingActivity::CheckTutorials() {
    // The delayed call further down may arrive when the screen is no longer active.
    if (Status != ActivityStatus::Active) return;
    TutorialTracker& tracker = TutorialTracker::Get();
    if (!tracker.ActiveStep()) return Manager().AllowUserInput();
    const BuildingLesson* const lesson =
        std::ranges::find(BuildingLessons, tracker.ActiveStepId(), &BuildingLesson::StepId);
    // A step that belongs to another screen leaves the user's input as it is.
    if (lesson == std::end(BuildingLessons)) return;

    // Lists the offers again with the lesson's building in front, so the first card is the one to
    // tap, provided the slot offers that building.
    ListOffers(lesson->Type);
    ConstructBuildingButton* const card = _view->FirstCard();
    // Without a card yet, the whole check is repeated later, which also picks up a tutorial step
    // that has changed in the meantime.
    if (!card) return BehaviourExtension::ExecuteDelayedAction(*this, [this] { CheckTutorials(); });
    // Has to follow the listing, as filling a card clears its highlight.
    card->SetHighlighted();
    tracker.ForceStepTap(card->ButtonRect(), lesson->Arrow, lesson->HasText ? tracker.ActiveStepText() : TextKey());
}

void ConstructBuildingActivity::ListOffers(std::optional<BuildingType> first) {
    const std::string& slot = _slot;
    std::vector<BuildingViewConfig> offers;
    for (const BuildingConfiguration* kind :
         _base->BaseConfiguration().GetAvailableBuildingConfigurationsForSlot(slot)) {
        const BuildingType type = kind->Type;
        // The callbacks keep the type rather than the configuration's address, and read _base and
        // _slot when they are called, so they use the base as it is at that moment.
        offers.push_back(MakeOffer(
            *_base, *kind, 0, [this, type] { return _base->CurrentBase().CanCreateBuilding(type, _slot); },
            [this, type] { TryConstructNewBuilding(type); }));
    }
    // Sorts by the order of the OperationResult values and leaves ties as the configuration lists
    // them. The partition has to come second, or the sort would move the wanted building away from
    // the front. An empty first equals no type, so it changes nothing.
    std::ranges::stable_sort(offers, {}, [](const BuildingViewConfig& offer) { return offer.CanCreateBuilding(); });
    std::ranges::stable_partition(
        offers, [&](const BuildingViewConfig& offer) { return offer.BuildingConfiguration->Type == first; });
    _view->Prepare(*this, offers);
}

void ConstructBuildingActivity::TryConstructNewBuilding(BuildingType type) {
    // The card may show an older verdict, so the click asks again. On failure the handler receives
    // this same method as a callback, so a further attempt passes through the check too.
    const OperationResult verdict = _base->CurrentBase().CanCreateBuilding(type, _slot);
    if (verdict != OperationResult::Ok) {
        return _base->HandleConstructionFailed(_base->BaseConfiguration().Buildings.Item(type), verdict,
                                               [this, type] { TryConstructNewBuilding(type); });
    }
    Close();
    _base->CreateBuilding(type, _slot);
}

// ---- converting ----

void StartConvertBuildingActivity(ActivityManager& screens, const std::string& slot) {
    auto& screen = screens.Screen<ConvertBuildingActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(slot, screens.Screen<BaseActivity>()); });
}

void ConvertBuildingActivity::Prepare(const std::string& slot, BaseActivity& baseActivity) {
    InstantiateView(_view);
    _base = &baseActivity;
    _slot = slot;
    const BaseState& base = _base->CurrentBase();
    std::vector<BuildingViewConfig> offers;
    // An advanced building has a single offer, the way back. The state read with false gives the
    // configuration and level for that card.
    if (base.GetBuildingState(slot).Config->IsAdvanced()) {
        const BuildingState& kept = base.GetBuildingState(slot, false);
        offers.push_back(MakeOffer(
            *_base, *kept.Config, kept.Level,
            [this] { return _base->CurrentBase().CanConvertFromAdvancedBuilding(_slot); },
            [this] { TryConvertFromAdvancedBuilding(); }));
    } else {
        offers = ListAdvancedOffers();
    }
    // MakeOffer leaves this false, and the cards would then show the caption, price and time of a
    // new building.
    for (BuildingViewConfig& offer : offers) offer.ConvertBuilding = true;
    _view->ShowCurrentBuilding(*_base, slot);
    _view->Prepare(*this, offers);
}

std::vector<BuildingViewConfig> ConvertBuildingActivity::ListAdvancedOffers() {
    const BaseState& base = _base->CurrentBase();
    std::vector<BuildingViewConfig> offers;
    for (const auto& spec : base.GetAdvancedBuildingSpecsConvertableFrom(base.GetBuildingState(_slot))) {
        const BuildingType type = spec.Config->Type;
        for (const int32_t level : spec.Levels) {
            const auto verdict = [=, this] {
                return _base->CurrentBase().CanConvertToAdvancedBuilding(type, level, _slot);
            };
            BuildingViewConfig& offer = offers.emplace_back(MakeOffer(
                *_base, *spec.Config, level, verdict, [=, this] { TryConvertToAdvancedBuilding(type, level); }));
            // No upgrade can help when the required stronghold level lies above the highest one in
            // the rules. With a maximum of 12 and a requirement of 13 the card says it is coming
            // soon; with a maximum of 13 it names the level to reach.
            offer.ComingSoon =
                verdict() == OperationResult::NeedsStrongholdUpgrade &&
                _base->BaseConfiguration().CurrentStrongholdMaxLevel() < base.GetRequiredStrongholdLevelForNext(type);
            offer.Disabled = base.IsBuildingDisabled(type);
        }
    }
    if (offers.empty())
        throw std::invalid_argument(
            "Shouldn't be showing the Convert Building view when building not convertable to anything");
    // The sort asks the offers for their verdicts again as it compares, so nothing they depend on
    // may change meanwhile.
    std::ranges::stable_sort(offers, {}, ConversionOrder);
    return offers;
}

void ConvertBuildingActivity::TryConvertToAdvancedBuilding(BuildingType type, int32_t level) {
    const BuildingConfiguration& kind = _base->BaseConfiguration().Buildings.Item(type);
    const OperationResult verdict = _base->CurrentBase().CanConvertToAdvancedBuilding(type, level, _slot);
    if (verdict != OperationResult::Ok)
        return _base->HandleConstructionFailed(kind, verdict, [=, this] { TryConvertToAdvancedBuilding(type, level); });

    // Closing is left to a callback given to the base, whereas the way back closes the screen
    // before it converts.
    const auto convert = [=, this] { _base->ConvertToAdvancedBuilding(type, level, _slot, [this] { Close(); }); };
    // Confirmation is asked only at level 0 and only if gems would be consumed. The rules must
    // then have a price for level 0, since its amount goes into the dialog.
    if (level > 0 || !_base->CurrentBase().WillConversionConsumeGems(type)) return convert();
    ShowConsumeGoldConfirmationDialog(Manager(), kind.GetUpgradePrice(0)->Amount, convert);
}

void ConvertBuildingActivity::TryConvertFromAdvancedBuilding() {
    const OperationResult verdict = _base->CurrentBase().CanConvertFromAdvancedBuilding(_slot);
    if (verdict != OperationResult::Ok) {
        // Passes the configuration of the building to return to, the same one the card shows, and
        // not that of the advanced building.
        return _base->HandleConstructionFailed(*_base->CurrentBase().GetBuildingState(_slot, false).Config, verdict,
                                               [this] { TryConvertFromAdvancedBuilding(); });
    }
    Close();
    _base->ConvertFromAdvancedBuilding(_slot);
}

}  // namespace morvik
