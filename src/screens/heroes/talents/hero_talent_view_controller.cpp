/*
 * Draws a talent tree as buttons joined by lines inside a zoomable area, and fills in the header
 * and footer around it. Prepare() creates the nodes that the hero's rarity allows, places them,
 * adds the lines and sizes the content. OnEnabled() then wires the controls, and Refresh() updates
 * the existing parts in place, as it does again when progress is renewed. The map from node id to
 * button is the shared base for layout, lines, effects and scrolling. Taps go to the activity,
 * which comes back through ResetZoomIfNeededAndContinue() before it opens a box.
 */
#include "screens/heroes/talents/hero_talent_view_controller.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "client/content/localisation/descriptions/hero_talent_description_helper.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/progress/visible_progress.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/canvas.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/layers/information_box.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/animated_value_field.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// ---- a node ----

COMPONENT_FIELDS(HeroTalentButton) = {FIELD(_reachableImage), FIELD(_unlockedImage), FIELD(_unreachableImage)};

void HeroTalentButton::OnEnabled() {
    // If the button was disabled in mid-effect, the delayed hiding may not have happened, so it
    // starts from a hidden state.
    Show("Sparkles", false);
    // Buttons do not know which of them the box belongs to, so each one goes back to its resting
    // size when a box is dismissed.
    _dismissed = InformationBox::OnInfoBoxDismissed.Subscribe([this] { SetSelected(false); });
}

// Runs again on each refresh of the same button, so parts are set for both cases and not just
// switched on. The click handler keeps a reference to the activity, which therefore has to outlive
// the button's use.
void HeroTalentButton::Init(HeroTalentActivity& activity, int32_t nodeId) {
    const TalentNodeState state = activity.NodeState(nodeId);
    const bool owned = state == TalentNodeState::Owned;
    // A costume cannot learn, so its reachable nodes get the same dark look as blocked ones. Owned
    // nodes stay lit.
    const bool learnable = state == TalentNodeState::Reachable && !activity.Hero().IsCostume();
    const bool lit = owned || learnable;
    Show("GlowBright", owned);
    Show("Shadow", owned);
    Show("GlowSemiBright", learnable);
    Show("GlowDark", !lit);
    Picture("Main").SetSprite(owned ? _unlockedImage : learnable ? _reachableImage : _unreachableImage);
    Part<engine::CanvasGroup>("Main/Face").SetAlpha(lit ? 1 : 0.6f);
    // An owned node is also the one that shows its label, and there the icon sits higher, at 24
    // instead of 10.
    Part("Main/Face/Icon").Transform().SetAnchoredPosition({0, owned ? 24.0f : 10});
    for (const char* path : {"Main/Face/Icon", "Main/Face/Multiplier"})
        Picture(path).SetColor(lit ? Color::White : Color{0.8f, 0.8f, 0.8f, 1});
    Show("Main/Face/Label", owned);
    ShowBonus(activity, nodeId);
    SetSelected(false);
    Get<CustomButton>()->OnClick = [this, &activity, nodeId] {
        // Selecting comes second on purpose: opening a box can dismiss an earlier one, and that
        // event shrinks the buttons, this one included.
        activity.OnTalentNodeClicked(nodeId, Transform());
        SetSelected(true);
    };
}

// Picks the label from three sources. A multiplier gain comes first, so a gain of 12 gives "+12"
// whatever the points are. Without a gain, a Stat node with 3 points gives "+3". Anything else is
// shown as a percentage, where 20 per mil is 2 percent.
void HeroTalentButton::ShowBonus(const HeroTalentActivity& activity, int32_t nodeId) {
    const LogicConfiguration& config = *activity.Progress().Config;
    const HeroClassType classType = activity.HeroConfig().ClassType;
    const TalentBonusConfiguration& bonus = config.HeroClass->GetNodeTalentBonus(nodeId, classType);
    const auto gain =
        HeroTalentDescriptionHelper::GetMultiplierGain(nodeId, config, activity.HeroConfig(), activity.Hero());
    Picture("Main/Face/Icon").SetSprite(CommonIcons::GetTalentIcon(bonus.BonusType, classType));
    Show("Main/Face/Multiplier", gain.has_value());

    StyledText& label = Label("Main/Face/Label/Text");
    if (gain || bonus.NodeClass() == TalentNodeClass::Stat)
        return label.SetText("+" + std::to_string(gain.value_or(bonus.Points())));
    const bool isSkill = bonus.NodeClass() == TalentNodeClass::TalentSkill;
    // The activation chance of a skill is stored per class, so the node's own per mil value is not
    // used for it.
    label.SetText(Language::PerMilToPercentage(
        isSkill ? config.HeroClass->ClassTalents.Item(classType)->TalentSkillActivationPerMilPerNode : bonus.PerMil(),
        true));
}

void HeroTalentButton::SetSelected(bool selected) { Part("Main").Transform().SetLocalScale(selected ? 1 : 0.85f); }

void HeroTalentButton::AnimateSparkles() {
    auto& sparkles = Part<AnimationRoot>("Sparkles");
    // Init() sets up the effect before its duration is read below to time the hiding.
    sparkles.Init(true, {.TintGradient = "Fire"}, 0);
    Show("Sparkles", true);
    BehaviourExtension::StartTask(*this,
                                  Task::ExecuteDelayedAction(sparkles.Duration(), [this] { Show("Sparkles", false); }));
}

// ---- the tree ----

COMPONENT_FIELDS(HeroTalentViewController) = {FIELD(TooltipTemplate), FIELD(EmblemRowTemplate),
                                              FIELD(_contents),       FIELD(_zoomGestureHandler),
                                              FIELD(_nodeTemplate),   FIELD(_lineTemplate)};

void HeroTalentViewController::Prepare(HeroTalentActivity& activity) {
    // Must be set first, since generating the nodes reads the hero and the tree through it.
    _activity = activity;
    GenerateTalentNodes();
}

void HeroTalentViewController::Clean() {
    // Buttons and lines are both children of this object, so both go at once. The two containers
    // are emptied with them, or they would keep handles to destroyed objects.
    _zoomGestureHandler->Owner().DestroyChildren();
    _nodeIdToButton.clear();
    _nodeLines.clear();
}

void HeroTalentViewController::OnEnabled() {
    // The view can be enabled before Prepare() has given it an activity, and then there is nothing
    // to wire or draw.
    if (!_activity) return;
    Owner().GetInDescendants<ActivityLayout>()->SetCloseButtonAction([this] { _activity->Close(); });
    OnTap("Footer/Reset", [this] { _activity->ShowTalentResetDialog(); });
    OnTap("Header/Emblems", [this] { _activity->ShowEmblemsInfo(Part("Header/Emblems").Transform()); });
    _renewed = _activity->Manager().ProgressManager().OnRenewed.Subscribe([this] { Refresh(); });
    Refresh();
    RepositionToLastNode();
}

void HeroTalentViewController::GenerateTalentNodes() {
    Clean();
    const auto& tree = _activity->Progress().Config->HeroClass->TalentTree;
    for (const TalentTreeNodeConfiguration& node : tree) {
        // Nodes above the hero's rarity get no button at all: one that needs 4 is left out for a
        // hero of 3. That is why later code tests whether an id is in the map.
        if (node.HeroRarityRequired > _activity->HeroConfig().Rarity) continue;
        auto& button = _nodeTemplate->Instantiate<HeroTalentButton>(&_zoomGestureHandler->Owner());
        button.Owner().SetName("Node" + std::to_string(node.Id));
        // Starting point for all nodes. One that no parent places stays here, at the top of the
        // tree.
        button.Transform().SetAnchoredPosition({0, -Padding});
        _nodeIdToButton[node.Id] = button;
    }
    // Lines read the final positions of both their ends, so they can be added only after this.
    PlaceNodes();
    for (const auto& [id, button] : _nodeIdToButton) {
        for (const int32_t parent : tree.at(id).ParentNodeIds) {
            if (_nodeIdToButton.contains(parent)) AddLine(parent, id);
        }
    }
    FitContent();
}

// Each child lies one line's length from its parent. Where two ways meet, the later parent, on the right, places it.
void HeroTalentViewController::PlaceNodes() {
    const HeroClassConfiguration& classes = *_activity->Progress().Config->HeroClass;
    // The line's own length is the step, so a line spans the gap between two nodes without being
    // stretched.
    const float step = _lineTemplate->Root().Transform().Size().x;
    // Goes by rising id. A child is placed from its parent's current position, so a parent needs a
    // lower id than its children.
    for (const auto& [id, button] : _nodeIdToButton) {
        std::vector<int32_t> children = classes.GetNode(id).ChildNodes;
        // Done before counting, so a fork with one child left can count as a single way. It also
        // keeps the lookup below from inserting empty entries.
        std::erase_if(children, [this](int32_t child) { return !_nodeIdToButton.contains(child); });
        for (size_t i = 0; i < children.size(); i++) {
            // A lone child goes straight down unless it has several parents. With a step of 100, a
            // fork puts its children about 71 down and 71 to either side. If they share a child,
            // the left one first places it at about (-141, -141) from the fork, then the right one
            // moves it to (0, -141).
            const bool straight = children.size() == 1 && classes.GetNode(children[i]).ParentNodeIds.size() == 1;
            const Vector2 way = Normalized(Vector2{straight ? 0.0f : i == 0 ? -1 : 1, -1});
            _nodeIdToButton[children[i]]->Transform().SetAnchoredPosition(button->Transform().AnchoredPosition() +
                                                                          way * step);
        }
    }
}

void HeroTalentViewController::AddLine(int32_t parentNode, int32_t childNode) {
    const Vector2 start = _nodeIdToButton[childNode]->Transform().AnchoredPosition();
    // The line starts at the child and points to the parent. For a child straight below its parent
    // this is (0, 100) at a step of 100, which gives a rotation of 90 degrees.
    const Vector2 way = _nodeIdToButton[parentNode]->Transform().AnchoredPosition() - start;
    engine::Object& line = _lineTemplate->Instantiate(&_zoomGestureHandler->Owner());
    // Moved ahead of the buttons in sibling order, so that they are drawn over its ends.
    line.SetAsFirstSibling();
    line.Transform().SetAnchoredPosition(start);
    line.Transform().SetLocalRotation(std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>);
    _nodeLines.push_back({line, parentNode, childNode});
}

void HeroTalentViewController::FitContent() {
    const float viewport = _zoomGestureHandler->ScrollView().Transform().Size().y;
    // The node with the highest id is taken as the lowest one in the tree. Positions run downwards
    // from zero, hence the minus sign.
    const float depth =
        _nodeIdToButton.empty() ? 0 : -_nodeIdToButton.rbegin()->second->Transform().AnchoredPosition().y;
    const float height = std::max(depth + Padding, viewport);
    // With a viewport of 800 and a height of 1600 this gives 0.6, a little more than the 0.5 at
    // which the whole tree would fit. The height is at least the viewport, so a short tree reaches
    // 1.2 and is capped at 1.
    _zoomGestureHandler->MinScale = std::min(1.0f, viewport / height * 1.2f);
    _zoomGestureHandler->SetDefaultZoom();
    _zoomGestureHandler->Content().SetSize(engine::Axis::Vertical, height);
    _zoomGestureHandler->Content().SetAnchoredPosition({});
}

void HeroTalentViewController::Refresh() {
    RefreshHeader();
    for (const auto& [id, button] : _nodeIdToButton) button->Init(*_activity, id);
    for (const TalentsLine& line : _nodeLines) {
        // A line needs its own parent to be owned. Where a child has two parents and one is owned,
        // just that way glows. An owned child has both glows on, while a child blocked by its
        // sibling has neither.
        const bool open = _activity->NodeState(line.ParentNode) == TalentNodeState::Owned;
        const TalentNodeState child = _activity->NodeState(line.ChildNode);
        line.View->Find("ReachableGlow")->SetActive(open && child != TalentNodeState::SiblingOwned);
        line.View->Find("UnlockedGlow")->SetActive(open && child == TalentNodeState::Owned);
    }
}

void HeroTalentViewController::RefreshHeader() {
    const HeroDefinition& hero = _activity->Hero();
    const HeroClassType classType = _activity->HeroConfig().ClassType;
    auto& portrait = Part<HeroPortrait>("Header/Portrait");
    portrait.OnClick = [this] { _activity->OpenHeroInfo(); };
    portrait.SetValues(hero, {}, {},
                       {.Size = HeroPortraitSize::Compact, .ClassLevelOverride = hero.UnlockedTalentNodesCount()});
    Label("Header/Class").SetKey(Language::GetHeroClassKey(classType));
    Label("Header/Lore").SetKey(Language::GetHeroClassLoreKey(classType));
    Picture("Header/Icon").SetSprite(CommonIcons::GetHeroClassIcon(classType));
    Picture("Emboss").SetSprite(CommonIcons::GetHeroClassEmbossIcon(classType));

    const std::string emblem = ItemsInventory::GetEmblemItemId(classType);
    Part<ItemCountUi>("Header/Emblems")
        .InitItem(emblem, _activity->Manager().ProgressManager().CurrentProgress().Inventory->GetItemAmount(emblem), 0,
                  true, true);
    Show("Header/Emblems", !hero.IsCostume());
    Show("Footer/Hint", !hero.IsCostume());
    Show("Footer/CostumeWarning", hero.IsCostume());
    // With no node unlocked there is nothing to reset.
    Part<GenericButton>("Footer/Reset").SetInteractable(hero.UnlockedTalentNodesCount() > 0);
}

void HeroTalentViewController::AnimateNodeUnlock(int32_t nodeId) {
    ZorAudio::PlaySound("ui_item_appear_3star");
    // at() throws for an id without a button, so call this just for nodes that are in the tree.
    _nodeIdToButton.at(nodeId)->AnimateSparkles();
}

void HeroTalentViewController::AnimateTalentPointsChange(bool increase) {
    Part<ValueChangeAnimation>("Header/Change").AnimateValueChange(increase);
}

// ---- moving to a node ----

// The point of the content that is in the middle when the node is as central as the tree's ends allow.
Vector2 HeroTalentViewController::PointOf(int32_t nodeId) const {
    const Rect content = _zoomGestureHandler->Content().Rect();
    const float half = _zoomGestureHandler->ScrollView().Transform().Size().y / 2;
    // Keeps the view inside the content. With a content of 1600 that hangs down from zero and a
    // viewport of 800, y stays between -1200 and -400, so a node at -100 gives -400 and one at
    // -1500 gives -1200. FitContent() makes the content at least as high as the viewport, so the
    // limits cannot cross.
    const float y =
        std::min(std::max(_nodeIdToButton.at(nodeId)->Transform().LocalPosition().y, content.YMin() + half), -half);
    // Turns the position into a distance from the content's lower corner: -400 in a content that
    // begins at -1600 becomes 1200. The horizontal position ignores the node and stays on the
    // tree's axis.
    return Vector2{0, y} - content.Min();
}

void HeroTalentViewController::RepositionToNode(int32_t nodeId, std::function<void()> onFinish) {
    const float zoom = _zoomGestureHandler->DefaultZoomLevel();
    _zoomGestureHandler->RepositionToPointWithScale(PointOf(nodeId), {zoom, zoom, 1}, 0, std::move(onFinish));
}

void HeroTalentViewController::ResetZoomIfNeededAndContinue(int32_t nodeId, std::function<void()> onFinish) {
    const ZoomGestureHandler& zoom = *_zoomGestureHandler;
    // Nodes are left where they are unless zoomed out to half the default or less. With a default
    // of 1, a scale of 0.6 runs the callback at once, before this returns, while 0.5 first moves
    // to the node at default zoom.
    const bool closeEnough = zoom.IsDefaultZoom() || zoom.CurrentScale() > zoom.DefaultZoomLevel() / 2;
    closeEnough ? onFinish() : RepositionToNode(nodeId, std::move(onFinish));
}

void HeroTalentViewController::RepositionToLastNode() {
    const TalentNodeIds unlocked = _activity->Hero().GetUnlockedTalentNodesForUi();
    if (unlocked.Empty()) return;
    // The highest unlocked id stands for the furthest progress, in line with ids rising down the
    // tree. With nothing unlocked, or if that node has no button, the scroll position is left
    // alone.
    const int32_t last = std::ranges::max(unlocked.Items());
    if (_nodeIdToButton.contains(last)) _zoomGestureHandler->RepositionToPointImmediately(PointOf(last));
}

}  // namespace morvik
