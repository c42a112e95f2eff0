/*
 * Runs a screen on which a hero's talents are viewed, learned and reset. A tapped node goes
 * through the view, which may zoom in first, and comes back as an information box. For a node that
 * is not owned the box holds a tooltip with the price, and its button leads to the checks in
 * AddNode(). Once progress has accepted a change, learning and resetting share one path that marks
 * the heroes dirty, refreshes the view and animates it. Node states are worked out from the hero's
 * unlocked set on request, so nothing here has to be kept in step.
 */
#include "screens/heroes/talents/hero_talent_activity.h"

#include <algorithm>

#include "client/content/localisation/descriptions/hero_talent_description_helper.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/image.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorial_types.h"
#include "screens/base/openers.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/talents/hero_talent_view_controller.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/card_options.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/info/info_rows.h"

namespace morvik {

// The order of the checks decides the result. A node without parents is Reachable before its
// sibling is looked at, and an owned sibling blocks a node even when a parent is owned. One owned
// parent is enough. Take node 5 with parents 2 and 3 and sibling 6: unlocked {2} gives Reachable,
// {2, 6} gives SiblingOwned, and {1} gives Unreachable.
TalentNodeState GetTalentNodeState(const TalentTreeNodeConfiguration& node, const TalentNodeIds& unlocked) {
    if (unlocked.Contains(node.Id)) return TalentNodeState::Owned;
    if (node.ParentNodeIds.empty()) return TalentNodeState::Reachable;
    if (unlocked.Contains(node.SiblingNode)) return TalentNodeState::SiblingOwned;
    const bool reached =
        std::ranges::any_of(node.ParentNodeIds, [&](int32_t parent) { return unlocked.Contains(parent); });
    return reached ? TalentNodeState::Reachable : TalentNodeState::Unreachable;
}

void StartHeroTalentActivity(ActivityManager& screens, const std::string& ownedHeroId,
                             const std::optional<std::string>& costumeId) {
    // The callback below captures both ids by reference, so it has to run before this function
    // returns.
    HeroTalentActivity& screen = screens.Screen<HeroTalentActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(ownedHeroId, costumeId); });
}

COMPONENT_FIELDS(HeroTalentActivity) = {};

// Judges by the same unlocked set that AddNode() extends, so what the tree shows and what is
// submitted start from the same nodes.
TalentNodeState HeroTalentActivity::NodeState(int32_t nodeId) const {
    return GetTalentNodeState(Progress().Config->HeroClass->GetNode(nodeId), Hero().GetUnlockedTalentNodesForUi());
}

void HeroTalentActivity::Prepare(std::string ownedHeroId, OptionalCostumeId costumeId) {
    // The view must exist before it is used below, and both ids must be set before its Prepare(),
    // which reads the hero's configuration to choose the nodes.
    InstantiateView(_view);
    OwnedHeroId = std::move(ownedHeroId);
    CostumeId = std::move(costumeId);
    _view->Prepare(*this);
    // The portrait leads to the card, where the costume may come off: then the hero can learn.
    _costumeChanges = Manager().ActiveCostumeChanged.Subscribe([this](const std::string& id, const auto& costume) {
        // CostumeId still has its old value here, so Hero() tells what the screen has been
        // showing. A screen that already shows the plain hero stays on it when a costume is put
        // on, and changes to other heroes are ignored.
        if (id != OwnedHeroId || !Hero().IsCostume()) return;
        CostumeId = costume;
        _view->Refresh();
    });
}

void HeroTalentActivity::Leave() {
    Activity::Leave();
    // The callback captures this activity and refreshes the view, so it is dropped before the
    // nodes are destroyed.
    _costumeChanges = {};
    _view->Clean();
}

void HeroTalentActivity::OpenHeroInfo() {
    Manager().StartHeroInfoActivity(Hero(), {.OwnedHeroId = OwnedHeroId, .CostumeId = CostumeId});
}

// ---- tooltips ----

void HeroTalentActivity::OnTalentNodeClicked(int32_t nodeId, engine::Transform& rect) {
    // The callback may come after a zoom, and the node can be destroyed in the meantime. That is
    // why a handle is captured and tested, and not the transform reference.
    _view->ResetZoomIfNeededAndContinue(nodeId, [this, nodeId, node = engine::Handle(rect.Owner())] {
        if (node) ShowNodeInfo(nodeId, node->Transform());
    });
}

void HeroTalentActivity::ShowNodeInfo(int32_t nodeId, engine::Transform& rect) {
    const HeroClassType classType = HeroConfig().ClassType;
    const TextKey title = Language::GetHeroTalentNameKey(
        Progress().Config->HeroClass->GetNodeTalentBonus(nodeId, classType).BonusType, classType);
    const TextKey description =
        HeroTalentDescriptionHelper::GetTalentDescriptionKey(nodeId, Progress().Config, HeroConfig(), Hero());
    // Nothing can be bought for an owned node or by a costume, so these get the text alone.
    // Blocked nodes go on to the tooltip, which still shows their price.
    if (NodeState(nodeId) == TalentNodeState::Owned || Hero().IsCostume()) {
        return Manager().ShowInformationBox(title, description, rect, 0, engine::Alignment::MiddleCenter,
                                            VerticalPosition::Top);
    }
    Manager().ShowInformationBox(title, description, rect, VerticalPosition::Top, true, false,
                                 {&MakeNodeTooltip(nodeId)});
}

engine::Object& HeroTalentActivity::MakeNodeTooltip(int32_t nodeId) {
    const CompositeCost cost = Progress().Config->HeroClass->GetUnlockCost(nodeId, HeroConfig());
    const std::string emblem = ItemsInventory::GetEmblemItemId(HeroConfig().ClassType);
    // Owned nodes have been turned away by ShowNodeInfo(), so this means that the sibling is taken
    // or that no parent is owned yet. The costs are then shown as inactive and the button is
    // hidden.
    const bool inactive = NodeState(nodeId) != TalentNodeState::Reachable;
    engine::Object& tooltip = _view->TooltipTemplate->Instantiate();
    // The cost must include items here, because value() throws on an empty optional.
    tooltip.Find("Costs/Emblems")
        ->Get<EntityCost>()
        ->Init({EntityType::Item, emblem, cost.ItemToCount.value().Item(emblem)}, inactive);
    tooltip.Find("Costs/Food")->Get<EntityCost>()->Init({EntityType::Food, {}, cost.Food}, inactive);
    tooltip.Find("Costs/Iron")->Get<EntityCost>()->Init({EntityType::Iron, {}, cost.Iron}, inactive);
    tooltip.Find("Title")->Get<StyledText>()->SetColor(inactive ? TextColor::FadedGrey : TextColor::Default);
    tooltip.Find("Learn")->SetActive(!inactive);
    tooltip.Find("Learn")->Get<GenericButton>()->OnClick = [this, nodeId] { OnTooltipButtonClicked(nodeId); };
    return tooltip;
}

void HeroTalentActivity::ShowEmblemsInfo(engine::Transform& anchor) {
    std::vector<engine::Object*> rows;
    // Goes by the configured classes and not by the inventory, so a class without emblems still
    // gets a row.
    for (const auto& [classType, talents] : Progress().Config->HeroClass->ClassTalents) {
        engine::Object& row = _view->EmblemRowTemplate->Instantiate();
        row.Find("Icon")->Get<engine::Image>()->SetSprite(
            Manager().Configurations().ItemsConfiguration().GetImage(ItemsInventory::GetEmblemItemId(classType)));
        row.Find("Class")->Get<StyledText>()->SetKey(Language::GetHeroClassKey(classType));
        row.Find("Amount")->Get<StyledText>()->SetKey("common.amount",
                                                      Progress().Inventory->GetEmblemAmount(classType));
        rows.push_back(&row);
    }
    Manager().ShowInformationBox("inventory.emblems", {}, anchor, VerticalPosition::Auto, true, false, rows);
}

// ---- learning and forgetting ----

void HeroTalentActivity::OnTooltipButtonClicked(int32_t nodeId) {
    // The box is closed first, so that a dialog opened by AddNode() does not share the screen with
    // it. The state is then asked again, since progress may have changed while the tooltip was
    // open.
    Manager().HideInformationBox();
    if (NodeState(nodeId) == TalentNodeState::Reachable) return AddNode(nodeId);
    engine::EngineLog::Write(LogKind::Error, "Talent node state unsupported!");
    _view->Refresh();
}

void HeroTalentActivity::AddNode(int32_t newNode) {
    const CompositeCost cost = Progress().Config->HeroClass->GetUnlockCost(newNode, HeroConfig());
    for (const ResourceType resource : {ResourceType::Food, ResourceType::Iron}) {
        // Comes before the check for missing resources, because a price above the storage capacity
        // cannot be saved up for. With a capacity of 400, a price of 500 stops here while 400
        // passes. If both resources are over, the dialog names food, which is tested first.
        if (cost.GetAmount(resource) <= Progress().Base->GetStorageCapacity(resource)) continue;
        const std::string key = "hero.talenttree.resourcecap." + Language::Lower(resource);
        return Manager().ShowSimpleDialog("Over Resource Cap", key + ".title", key + ".message");
    }

    // Progress is given the whole resulting set and not just the new node, so a copy is extended
    // here.
    TalentNodeIds tree = Hero().GetUnlockedTalentNodesForUi();
    tree.Add(newNode);
    // Starts over from the top once resources were obtained, so the capacity and the tree are
    // checked again against the new state. It captures by value because the dialog can outlast
    // this call.
    const auto tryAgain = [this, newNode] { AddNode(newNode); };
    switch (Progress().Heroes->CanApplyTalentTreeChanges(OwnedHeroId, tree)) {
        case OperationResult::Ok: break;
        case OperationResult::NotEnoughFood:
            return ShowGetResourceDialog(Manager(), cost, ResourceType::Food, tryAgain);
        case OperationResult::NotEnoughIron:
            return ShowGetResourceDialog(Manager(), cost, ResourceType::Iron, tryAgain);
        case OperationResult::NotEnoughItems:
            return Manager().ShowSimpleDialog("NotEnoughItems", "hero.talenttree.insufficientitems.title",
                                              "hero.talenttree.insufficientitems.message");
        case OperationResult::InvalidTalentTree:
            return engine::EngineLog::Write(LogKind::Error, "Trying to apply invalid talent tree changes!");
        default: return;
    }
    // Reached just for Ok, as the other results return above. Progress has to change before the
    // refresh, or the view would draw the old states.
    Manager().ProgressManager().ApplyTalentTreeChanges(OwnedHeroId, tree);
    OnTreeChangeApplied(true);
    _view->AnimateNodeUnlock(newNode);
    TutorialTracker::Get().ShowTipIfDue(SimpleTutorialType::HeroTalentsChoice,
                                        Language::GetTutorialText("hero_talents_choice"));
}

void HeroTalentActivity::ShowTalentResetDialog() {
    ShowTalentsResetDialog(Manager(), OwnedHeroId, [this] { OnTreeChangeApplied(false); });
}

// Shared end of learning and resetting. The flag affects nothing but the direction of the points
// animation.
void HeroTalentActivity::OnTreeChangeApplied(bool increase) {
    Manager().MarkHeroesAsDirty();
    _view->Refresh();
    _view->AnimateTalentPointsChange(increase);
}

void HeroTalentActivity::ShowTutorialStep(const std::string& stepId) {
    TutorialTracker& tutorial = TutorialTracker::Get();
    // Other steps are passed over. The step is completed through the callback given to the
    // message, not here.
    if (stepId == TutorialSteps::HeroClassUnlockedExplainTalents)
        tutorial.ShowMessage(tutorial.ActiveStepText(), tutorial.StepCompleter());
}

}  // namespace morvik
