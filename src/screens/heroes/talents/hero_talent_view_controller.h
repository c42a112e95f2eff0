/*
 * Declares the view of a hero's talent tree together with the button that stands for one of its
 * nodes. The view keeps the activity it was prepared with, and two collections tied together by
 * node id: the map leads from an id to its button, while each line stores the ids of the nodes it
 * joins. Both classes hold a subscription, which they replace with an empty one when they are
 * disabled.
 */
#pragma once

#include <map>

#include "engine/drawing/texture.h"
#include "screens/heroes/talents/hero_talent_activity.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class ZoomGestureHandler;

// One node of the talent tree.
class HeroTalentButton : public CompositeView {
public:
    void Init(HeroTalentActivity& activity, int32_t nodeId);
    void SetSelected(bool selected);
    void AnimateSparkles();

protected:
    void OnEnabled() override;
    void OnDisabled() override { _dismissed = {}; }

private:
    void ShowBonus(const HeroTalentActivity& activity, int32_t nodeId);

    std::shared_ptr<engine::Sprite> _reachableImage, _unlockedImage, _unreachableImage;
    Subscription _dismissed;

    COMPONENT(HeroTalentButton, CompositeView)
};

// The tree of nodes and lines, under the hero, its class and its emblems.
class HeroTalentViewController : public CompositeView {
public:
    static constexpr float Padding = 250;

    std::shared_ptr<engine::Template> TooltipTemplate, EmblemRowTemplate;

    void Prepare(HeroTalentActivity& activity);
    void Refresh();
    void Clean();
    void AnimateNodeUnlock(int32_t nodeId);
    void AnimateTalentPointsChange(bool increase);
    void ResetZoomIfNeededAndContinue(int32_t nodeId, std::function<void()> onFinish);

protected:
    // Dereferences the handle without a test, so _contents has to be set before this is called.
    engine::Object& PartsRoot() override { return *_contents; }
    void OnEnabled() override;
    void OnDisabled() override { _renewed = {}; }

private:
    // The ids of both ends are kept beside the view object, so a line can be traced back to its
    // two nodes.
    struct TalentsLine {
        engine::Handle<engine::Object> View;
        int32_t ParentNode, ChildNode;
    };

    void GenerateTalentNodes();
    void PlaceNodes();
    void AddLine(int32_t parentNode, int32_t childNode);
    void FitContent();
    void RefreshHeader();
    Vector2 PointOf(int32_t nodeId) const;
    void RepositionToNode(int32_t nodeId, std::function<void()> onFinish);
    void RepositionToLastNode();

    engine::Handle<engine::Object> _contents;
    engine::Handle<ZoomGestureHandler> _zoomGestureHandler;  // on the nodes' parent
    std::shared_ptr<engine::Template> _nodeTemplate, _lineTemplate;

    engine::Handle<HeroTalentActivity> _activity;
    std::map<int32_t, engine::Handle<HeroTalentButton>> _nodeIdToButton;
    std::vector<TalentsLine> _nodeLines;
    Subscription _renewed;

    COMPONENT(HeroTalentViewController, CompositeView)
};

}  // namespace morvik
