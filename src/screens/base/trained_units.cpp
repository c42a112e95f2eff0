// What the training camp and the weaponsmith have finished: each new kind as a card, then all of them in a list.
#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/base/production/weaponsmith_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/weapons/weapon_definition.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/base_activity.h"
#include "screens/summons/openers.h"
#include "screens/summons/reveal/summon_claim_activity.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

using TrainedUnits = std::vector<EntityIdWithAmount>;

// Keeps the first appearance of each id and its order, so units a, b, a give a, b. Amounts are
// dropped here, since the cards only introduce each kind once.
std::vector<std::string> DistinctIds(const TrainedUnits& units) {
    std::vector<std::string> ids;
    for (const EntityIdWithAmount& unit : units) {
        // Each unit must carry an id, because value() throws on an empty one.
        if (std::ranges::find(ids, unit.Id.value()) == ids.end()) ids.push_back(*unit.Id);
    }
    return ids;
}

// The cards show each kind once, while the list that follows gets all units with their amounts.
// The callback copies that list because it can run after this function has returned. Without
// heroes nothing opens.
void ShowTrainedHeroes(ActivityManager& manager, const TrainedUnits& heroes, bool offerClaimAll) {
    if (heroes.empty()) return;
    std::vector<HeroDefinition> cards;
    for (const std::string& id : DistinctIds(heroes)) cards.push_back(HeroDefinition::BasicHeroWithId(id));
    ShowHeroesCollectedSequence(
        manager, cards, [&manager, heroes] { manager.ShowSummonClaimView("training.results", heroes); }, offerClaimAll);
}

void ShowAssembledWeapons(ActivityManager& manager, const TrainedUnits& weapons) {
    if (weapons.empty()) return;
    std::vector<WeaponDefinition> cards;
    for (const std::string& id : DistinctIds(weapons)) cards.push_back({id, 1, 1});
    ShowWeaponsCollectedSequence(
        manager, cards, [&manager, weapons] { manager.ShowSummonClaimView("assembling.results", weapons); }, true);
}

// The tutorial's hero needs no chance.
void CollectFreeTraining(ActivityManager& manager, const BuildingState& camp) {
    // The operation hands back no list here, so the heroes are gathered from the events raised
    // while it runs. This works for events that fire before CollectFromBuilding returns.
    TrainedUnits heroes;
    {
        // The listener writes into the local list by reference, so its scope ends the subscription
        // before the results are shown.
        const Subscription listener = manager.ProgressManager().OnHeroAdded.Subscribe([&](const HeroAddedEvent& event) {
            heroes.push_back({EntityType::Hero, event.HeroDefinition.Id, 1});
        });
        manager.ProgressManager().CollectFromBuilding(camp);
    }
    ShowTrainedHeroes(manager, heroes, false);
}

// These two show that they wait for the server's seed, and then what it has brought.
void CollectHeroes(ActivityManager& manager, const std::string& slot, const ActivityManager::Action& onCollected) {
    // The empty list opens first as a waiting screen. When the answer comes it is closed before
    // the cards are shown, and onCollected runs last.
    SummonClaimActivity& waiting = manager.ShowSummonClaimView("training.results", {});
    manager.ProgressManager().CollectFromTrainingCamp(
        slot, [&manager, &waiting, onCollected](const CollectTrainedHeroesOperation& done) {
            waiting.Close();
            ShowTrainedHeroes(manager, done.HeroesReceived, true);
            onCollected();
        });
}

// The recipe decides which of the two waiting screens is opened, so just one handle is set. The
// callback copies both and acts on the one that is there.
void CollectFromSmith(ActivityManager& manager, const WeaponsmithState& smith,
                      const ActivityManager::Action& onCollected) {
    engine::Handle<SummonClaimActivity> weaponsScreen;
    engine::Handle<CollectBundleItemsDialog> partsDialog;
    // The recipe is read before the request goes out, so an active one is a precondition.
    if (smith.ActiveRecipe->YieldsWeapons()) {
        weaponsScreen = manager.ShowSummonClaimView("assembling.results", {});
    } else {
        partsDialog = ShowCollectBundleItemsDialog(manager, "assembling.results", {});
    }
    manager.ProgressManager().CollectFromWeaponsmith(
        std::string(smith.Slot), [=, &manager](const CollectWeaponsmithTrainingOperation& done) {
            // Parts are revealed in the dialog that is already open, while weapons close their
            // waiting screen and get cards and a list of their own.
            if (partsDialog) partsDialog->RevealRewards(done.EntitiesReceived, "common.empty");
            if (weaponsScreen) {
                weaponsScreen->Close();
                ShowAssembledWeapons(manager, done.EntitiesReceived);
            }
            onCollected();
        });
}

}  // namespace

void BaseActivity::CollectTrainedUnits(const BuildingState& state, Action onUpdate, bool cancelAfterCollecting) {
    const auto* const smith = state.As<WeaponsmithState>();
    // Free training applies to the camp alone, and it finishes within this call: no waiting
    // screen, no click lock and a single onUpdate.
    if (!smith &&
        GameProgressManager().CurrentProgress().Tutorials->IsModifierEnabled(GameLogicModifier::FreeTraining)) {
        CollectFreeTraining(Manager(), state);
        return Fire(onUpdate);
    }
    // The callback runs later, so it keeps the slot, the kind of building and its type as values
    // and looks the building up again.
    const std::string slot = state.Slot;
    const Action onCollected = [this, slot, onUpdate, cancelAfterCollecting, camp = !smith,
                                type = state.TypeOfBuilding()] {
        PreventCollectButtonClicks = false;
        const BuildingState& building = CurrentBase().GetBuildingState(slot);  // by now, perhaps another one
        // Cancelling needs the same type of building in the slot, still busy. If a smith has taken
        // the camp's place meanwhile, its work goes on.
        if (cancelAfterCollecting && building.TypeOfBuilding() == type && building.IsBusy()) {
            camp ? GameProgressManager().CancelTrainingCampActivity(slot)
                 : GameProgressManager().CancelWeaponsmithTraining(slot);
        }
        Fire(onUpdate);
    };
    // This comes before the lock is set, because only onCollected releases it. Returning later
    // would leave the collect buttons dead.
    if (GameProgressManager().MustWait()) return;
    // Set before the request, so that an answer arriving at once still clears it last.
    PreventCollectButtonClicks = true;
    smith ? CollectFromSmith(Manager(), *smith, onCollected) : CollectHeroes(Manager(), slot, onCollected);
    // Callers are updated twice: now, while the result is awaited, and again from onCollected.
    Fire(onUpdate);
}

}  // namespace morvik
