/*
 * Stands for one building slot on the island and draws its status, level, builders, progress and
 * collect bubble. BaseViewController clones it from a template, hands it its slot id through
 * Init() and only then activates it. Later changes are pushed in by the controller through the
 * Update methods, while taps go through OnClick() or Select(). The last known status is stored in
 * the view and read back through Status().
 */
#pragma once

#include <string>

#include "screens/base/base_client_configuration.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

namespace engine {
class CanvasGroup;
}
class BaseActivity;
class BaseViewController;
class BuildingState;
class CollectButton;
class GameTimer;
class ProgressBar;
class StyledText;

MORVIK_ENUM(BuildingStatus, Locked, FreeSlot, Building, Upgrading, Converting, Ready, Unknown)

// One slot of the island and what stands on it. It looks its building up anew for everything.
class BaseBuildingView : public engine::Component {
public:
    void Init(BaseViewController& baseView, BaseActivity& activity, std::string slot);

    // Returns the stored value without working it out again, so it is Unknown until a status has
    // been set.
    BuildingStatus Status() const { return _buildingStatus; }
    bool IsUnderConstruction() const;
    engine::Transform& BuildingButtonRect() const { return _button->Transform(); }

    // The controller passes true only when it is told of a move, through OnBuildingUpdated(); its
    // other refreshes pass false.
    void UpdateStatus(bool relocated);
    void UpdateLevelInfo();
    void UpdateBuildersInfo();
    void SetHighlighted(bool highlighted);
    // Only stores the flag. The controller sets it on the valid targets of a relocation and clears
    // it on all views when that mode ends or a construction starts.
    void SetHighlightAnimation(bool active) { _highlightAnimationActive = active; }
    void ShowCollectButton();
    engine::Transform& CollectButtonRect() const;  // once it was shown
    void HideCollectButton();
    void CollectResources();  // and shows the amount rising

    void OnClick();  // Select(), with the sounds of a tap
    void Select();
    void OnFrame() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    const BuildingState* State() const;
    BuildingStatus GetBuildingStatus() const;
    void UpdatePicture();
    void UpdateCaption();
    void ShowCaption();
    void AddExtraAnimations();
    void Relight(Color light);
    void UpdateProgressBar(const GameTimer* timer);
    bool HasSomethingToCollect() const;
    void OnCollectButtonClicked();
    void PlayConstructionsSound();
    void ShowConstructionFinishedAnimation(bool relocated);
    engine::Object& PlayEffect(const TemplateRef& effect, int32_t relativeIndex);

    engine::Handle<LongClickButton> _button;
    engine::Handle<engine::Image> _image, _shadow;
    SpriteRef _shadowTent;
    engine::Handle<StyledText> _levelText, _buildingText;
    engine::Handle<engine::CanvasGroup> _levelInfo;
    engine::Handle<engine::Object> _upgradeIndicator, _convertIndicator, _extraAnimationsLayer, _progressBarAnchor,
        _collectButtonAnchor;
    TemplateRef _collectButtonTemplate, _progressBarTemplate, _constructionAnimation, _finishAnimationBack,
        _finishAnimationFront;
    std::string _constructBuildingLoopSound, _constructBuildingEndSound;

    engine::Handle<BaseViewController> _baseView;
    engine::Handle<BaseActivity> _activity;
    // The same id is the key of this view in the controller's map.
    std::string _slot;
    BuildingStatus _buildingStatus = BuildingStatus::Unknown;
    engine::Handle<CollectButton> _collectButton;
    engine::Handle<ProgressBar> _progressBar;
    engine::Handle<engine::Object> _constructionLoop;
    bool _highlightAnimationActive = false;
    bool _hasCaption = false;
    bool _hidesCaption = false;  // while the building is selected

    COMPONENT(BaseBuildingView, engine::Component)
};

}  // namespace morvik
