#pragma once

#include <functional>
#include <string>
#include <vector>

#include "rules/common/text_key.h"
#include "rules/model/base/building_type.h"
#include "rules/state/operation_result.h"
#include "screens/crafting/recipe_dialog_type.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity.h"

namespace morvik {

class CompositeCost;
class Cost;
class CraftingViewController;
class GameProgress;
class GameProgressManager;
class GameTimer;
class GenericButton;
class KnownRecipes;
class ProductionState;
class Recipe;
enum class TrainingAmountChange : int32_t;

// How a recipe stands in one building. In the forge, "training" is crafting.
MORVIK_ENUM(TrainingItemState, Locked, ReadyToResearch, Researching, ResearchingElsewhere, ResearchDone, ReadyToTrain,
            TrainingDone, Training)

// The values in which forge, training camp and weaponsmith differ.
struct CraftingKind {
    BuildingType Building;
    void (*Open)(ActivityManager& screens, const std::string& slot, bool switching);
    RecipeDialogType ResearchDialog, MakeDialog, MissingResourcesDialog;
    const char *MakeKey, *MakingKey, *ReadyKey, *ResearchingElsewhereKey;
    const char *StopTrackingId, *StopTitleKey, *StopMessageKey;
    const char *ResearchFailure, *MakeFailure;  // for the log
    // Of the onboarding: the one that asks for the work, and the one that follows when it has begun.
    std::pair<std::string_view, std::string_view> ResearchSteps, MakeSteps;
};

// What a recipe's row shows whatever its state.
struct RecipeLooks {
    TextKey Name, Description;
    SpriteRef Picture;
    Color Border;
    std::optional<int32_t> Owned;  // of what it makes, where that is one item
    bool GoldBorder = false;
};

// The screen of a building in which recipes are researched once and then made, unit after unit. It keeps only the
// slot, and asks the rules again after every dialog: timers run on meanwhile.
class CraftingActivity : public Activity {
public:
    using Action = std::function<void()>;
    using Id = const std::string&;

    bool IsFullScreen() const override { return true; }

    void Prepare(Id slot, bool switching);
    void Enter() override;
    void Resume() override { Refresh(); }  // the shop may have sold what more units take
    void Leave() override;
    void OnFrame() override;

    // ---- what the view shows ----
    virtual const CraftingKind& Kind() const = 0;
    virtual std::vector<std::string> ListedRecipes() const = 0;
    virtual RecipeLooks LooksOf(Id recipeId) const = 0;
    virtual const Recipe& GetRecipe(Id recipeId) const = 0;
    virtual std::string ActiveRecipeId() const = 0;  // empty while idle
    virtual int32_t GetMaxTrainCount() const;        // how many more units could be queued
    const ProductionState& Building() const;
    const GameTimer& Timer() const;
    TrainingItemState GetItemState(Id recipeId) const;
    // The slot so many places on among the finished buildings of this kind; empty where there is no switching.
    std::string NeighbourSlot(int32_t places) const;

    // ---- taps ----
    void OnItemButtonClicked(Id recipeId);
    void ChangeAmount(Id recipeId, TrainingAmountChange change);
    void SwitchBuilding(int32_t places);

protected:
    virtual const KnownRecipes& Recipes() const = 0;
    virtual const CompositeCost& UnitCost(Id recipeId) const = 0;
    virtual void ShowRecipeDialog(const TextKey& title, Id recipeId, RecipeDialogType type, Action onClick) = 0;
    virtual void ListenToWork(const Action& onFinished) = 0;  // into Subscriptions
    // These three apply the operation when the rules allow it.
    virtual OperationResult TryResearch(Id recipeId) = 0;
    virtual OperationResult TryMake(Id recipeId) = 0;
    virtual OperationResult TryChangeAmount(TrainingAmountChange change) = 0;
    virtual void ApplySkip() = 0;
    virtual void ApplyCancel() = 0;

    virtual bool SkipsWithoutAsking() const { return false; }
    virtual std::string DescribeFailure(OperationResult result) const { return NameOf(result); }
    virtual void RefuseAmountChange(Id recipeId, TrainingAmountChange change, OperationResult reason);
    virtual void StopOrDropUnit();

    GameProgressManager& Game() const;
    const GameProgress& Progress() const;
    void Refresh();
    void CollectAllItems(bool cancelAfterCollecting);
    void AskToGiveUpUnit(bool stopsAltogether);

    // ---- for the onboarding ----
    // The recipe's main button. While its row is out of sight there is none, and the step is asked again a frame later.
    GenericButton* TutorialTarget(Id recipeId);
    void CollectAndCompleteStep();
    // The app may have ended between the work's begin and the step that it completes. Empty when it has not.
    std::string_view StepAfterBegunWork() const;

    std::string SlotId;
    std::vector<Subscription> Subscriptions;  // while it is entered

private:
    bool HasBuilding() const;
    void ShowCosts(Id recipeId, RecipeDialogType type);
    void Begin(Id recipeId, bool research);
    Action ShortageDialog(OperationResult reason, const Cost& cost, Action tryAgain);
    void SkipTimer();
    void Collect(bool cancelAfterCollecting);
    void UpdateCollectButton();

    engine::Handle<CraftingViewController> _view;
    int32_t _completedAmount = -1;

    COMPONENT(CraftingActivity, Activity)
};

void RegisterCraftingTypes();

}  // namespace morvik
