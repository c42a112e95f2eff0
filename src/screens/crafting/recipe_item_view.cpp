/*
 * Shows one recipe in the list of a crafting screen and passes its taps back to that screen.
 * SetConfiguration binds the view to a recipe and calls UpdateItemState, which asks the screen for
 * the recipe's state and redraws text, colours, visible parts and main button from it. While the
 * recipe is being researched or made, OnFrame keeps the time and bar moving. Views are pooled, so
 * ReturnedToPool unbinds them until the next SetConfiguration.
 */
#include "screens/crafting/recipe_item_view.h"

#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/model/base/production/production_state.h"
#include "rules/model/base/production/recipes.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

COMPONENT_FIELDS(RecipeItemView) = {FIELD(_previewImage),  FIELD(_border),          FIELD(_itemName),
                                    FIELD(_itemCount),     FIELD(_description),     FIELD(_levelRequirement),
                                    FIELD(_timer),         FIELD(_progress),        FIELD(_maxCraftCount),
                                    FIELD(_mainButton),    FIELD(_minusButton),     FIELD(_plusButton),
                                    FIELD(_lockedObjects), FIELD(_unlockedObjects), FIELD(_craftingObjects),
                                    FIELD(_glow),          FIELD(_dimmer),          FIELD(_goldBorder)};

void RecipeItemView::SetConfiguration(const RecipeItemConfig& config) {
    _config = config;
    // The handlers hold their own copy of config, so they do not depend on _config, which is
    // emptied in the pool.
    _mainButton->OnClick = [config] { config.Screen->OnItemButtonClicked(config.RecipeId); };
    _minusButton->OnClick = [config] { config.Screen->ChangeAmount(config.RecipeId, TrainingAmountChange::Decrement); };
    _plusButton->OnClick = [config] { config.Screen->ChangeAmount(config.RecipeId, TrainingAmountChange::Increment); };
    UpdateItemState();
}

void RecipeItemView::ReturnedToPool() {
    _config = {};
    // Takes the countdown off the button, since UpdateMainButton does not put a timer in while one
    // is already there.
    if (_mainButton->CurrentTimer()) _mainButton->SetContents({});
}

void RecipeItemView::OnFrame() {
    // The screen is tested first because _state keeps its last value in the pool, and UpdateTimer
    // needs the screen.
    if (_config.Screen && IsWorking()) UpdateTimer();
}

// Needs a bound view, as it dereferences the screen unchecked.
void RecipeItemView::UpdateItemState() {
    using enum TrainingItemState;
    const CraftingActivity& screen = *_config.Screen;
    const RecipeLooks looks = screen.LooksOf(_config.RecipeId);
    const std::string activeId = screen.ActiveRecipeId();
    // Set before anything is drawn: Description, ShowColors, IsWorking and UpdateMainButton all
    // read _state.
    _state = screen.GetItemState(_config.RecipeId);

    _itemName->SetKey(looks.Name);
    _description->SetKey(Description(looks));
    _previewImage->SetSprite(looks.Picture);
    // Owned is optional: without a value the count is hidden, while an owned amount of 0 still
    // shows as "x 0".
    _itemCount->Owner().SetActive(looks.Owned && _state != Locked);
    _itemCount->SetText("x " + std::to_string(looks.Owned.value_or(0)));
    _levelRequirement->SetKey(
        _state == Locked ? TextKey("forge.description.locked", screen.GetRecipe(_config.RecipeId).BuildingLevel)
                         : TextKey());
    ShowColors(looks);

    const bool closed = _state == Locked || _state == ResearchingElsewhere;
    _lockedObjects->SetActive(closed);
    _unlockedObjects->SetActive(!closed);
    _craftingObjects->SetActive(_state == Training);
    _progress->Owner().SetActive(IsWorking());
    _glow->SetActive(activeId == _config.RecipeId);
    _goldBorder->SetActive(looks.GoldBorder);
    // Work on one recipe dims the others. With "a" active, "b" is dimmed and "a" glows; with
    // nothing active, only locked recipes are dimmed.
    _dimmer->SetActive(_state == Locked || (!activeId.empty() && activeId != _config.RecipeId));

    if (_state == Training) _maxCraftCount->SetCount(screen.GetMaxTrainCount());
    if (IsWorking()) UpdateTimer();
    UpdateMainButton();
}

// A silhouette while it is locked, faded until it is known.
void RecipeItemView::ShowColors(const RecipeLooks& looks) {
    using enum TrainingItemState;
    constexpr Color Silhouette{0, 0, 0, 0.5f}, Faded{0.5f, 0.5f, 0.5f, 0.75f}, Full{1, 1, 1, 1};
    // Locked is left out because it is checked first below. Its texts therefore keep the default
    // colour while its picture and border turn into a silhouette.
    const bool faded = _state == ReadyToResearch || _state == Researching || _state == ResearchingElsewhere;
    _previewImage->SetColor(_state == Locked ? Silhouette : faded ? Faded : Full);
    _border->SetColor(_state == Locked ? Silhouette : faded ? looks.Border.WithAlpha(0.6f) : looks.Border);
    for (const auto& text : {_itemName, _itemCount}) text->SetColor(faded ? TextColor::FadedGrey : TextColor::Default);
}

TextKey RecipeItemView::Description(const RecipeLooks& looks) const {
    const CraftingKind& kind = _config.Screen->Kind();
    const GameTimer& timer = _config.Screen->Timer();
    switch (_state) {
        case TrainingItemState::Researching: return "forge.description.researching";
        case TrainingItemState::ResearchingElsewhere: return kind.ResearchingElsewhereKey;
        case TrainingItemState::ResearchDone: return "forge.researchready.label";
        case TrainingItemState::TrainingDone: return kind.ReadyKey;
        // Counts the units still to come, the current one included: 5 ordered and 2 completed
        // gives 3.
        case TrainingItemState::Training: return {kind.MakingKey, timer.TotalAmount() - timer.CompletedAmount()};
        // Locked, ReadyToResearch and ReadyToTrain have no progress to report, so they show the
        // recipe's own description.
        default: return looks.Description;
    }
}

// Shows a caption when nothing is running and a countdown otherwise. Finished work offers to be
// collected, a known recipe to be made, and what remains gets the research caption.
void RecipeItemView::UpdateMainButton() {
    using enum TrainingItemState;
    _mainButton->SetStyle(_state == ReadyToResearch ? ButtonStyle::Green : ButtonStyle::Normal);
    if (!IsWorking()) {
        const bool done = _state == ResearchDone || _state == TrainingDone;
        return _mainButton->SetContents({done                     ? "teamedit.done"
                                         : _state == ReadyToTrain ? _config.Screen->Kind().MakeKey
                                                                  : "forge.research.button"});
    }
    // The button shares this one timer object, so copying the screen's timer into it updates the
    // countdown without setting the contents again.
    if (!_buttonsTimer) _buttonsTimer = std::make_shared<GameTimer>();
    *_buttonsTimer = _config.Screen->Timer();
    if (!_mainButton->CurrentTimer()) _mainButton->SetContents({_buttonsTimer});
}

// The time is that of the whole queue, the bar that of the unit in the making.
void RecipeItemView::UpdateTimer() {
    const GameTimer& timer = _config.Screen->Timer();
    const int64_t secondsLeft = timer.SecondsLeft();
    // The text is set only when the second changes, not on each frame.
    if (std::exchange(_lastTimerSecondsLeft, secondsLeft) != secondsLeft) _timer->SetFriendlyTime(secondsLeft, 3);
    // The remainder gives the time spent on the current unit: with units of 60 seconds and 150
    // passed, 30 / 60 fills half the bar. The casts keep the division from truncating to 0. When
    // the timer is not ticking, the bar stays where it was.
    if (timer.Ticking())
        _progress->SetValue(static_cast<float>(timer.SecondsPassed() % timer.UnitDuration()) /
                            static_cast<float>(timer.UnitDuration()));
}

}  // namespace morvik
