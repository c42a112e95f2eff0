#pragma once

#include <memory>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "client/runtime/zor_behaviour.h"
#include "engine/scene/object.h"

namespace morvik {

namespace engine {
class CanvasGroup;
class Image;
class Material;
class RenderTarget;
class Sprite;
class Template;
}  // namespace engine
class MapActivity;
class MapBackground;
class MapClientConfiguration;
class MapLevelButton;
class MapTitans;
class SimpleButton;
class StyledText;
class WorldProvinceView;
class ZoomGestureHandler;
struct ProvinceData;

// Shows one map as the world with all its provinces, or zoomed in on one province with its levels. It reads the state
// through its screen and changes nothing.
class MapViewController : public ZorBehaviour {
public:
    float ProvinceBorderWidth = 8;  // on each side of the edge
    float ProvinceGlowWidth = 20;

    void Prepare(MapActivity& mapActivity, std::shared_ptr<const MapClientConfiguration> mapConfiguration,
                 bool resetToCurrentProvince, bool shouldSwitchToWorldAfterBattle);
    void Rebuild();  // under the rules and with the state of now

    bool ShowingWorld() const { return _showingWorld; }
    void ShowWorldView(bool animated);
    void OpenProvince(WorldProvinceView& view);  // not while it zooms
    void OpenProvince(const std::string& provinceId);
    engine::Transform& GetLevelButton(int32_t levelIndex) const;  // of the open province
    void BringChestIntoView();                                    // one that waits to be collected, on the world view

    void ResetForTutorial();
    Routine AnimateMapSwipe(float duration, bool right);
    void HideAllProvinceRewardsCollectButtons(const std::string& provinceId);
    void DestroyUnlockedProvincesMask();

    void OnScreenSizeChanged() override;
    void OnAppPaused(bool paused) override;

protected:
    void OnEnabled() override;
    void OnDisabled() override { _subscriptions.clear(); }
    void SetScreenSizeDependantElements() override;

private:
    // provinces and their mask
    void InitializeProvinces();
    WorldProvinceView& MakeProvinceView(const ProvinceData& province);
    WorldProvinceView* FindView(const std::string& provinceId) const;
    void RefreshUnlockedProvincesMask();
    void SetLockedProvincesStrength(float strength);
    Routine RedrawMaskSoon();

    // the two views
    void ShowSelectedProvinceView(bool animated);
    void ShowProvinceTitle(const ProvinceData& province);
    void ShowBounds(const ProvinceData& province, bool fill, bool animated);
    void SetUiVisibility(bool animated);
    Routine CrossFade();
    void SwapToWorld();
    void SwapToProvince();

    // pins
    void CreatePathDots(WorldProvinceView& view, const ProvinceData& province);
    void CreateStageDots(WorldProvinceView& view);
    void CreateDot(WorldProvinceView& view, Vector2 place, const std::shared_ptr<engine::Sprite>& sprite, float size);
    void CreateLevelButtons(WorldProvinceView& view, const ProvinceData& province);
    void RemoveLevelButtons();
    void DisableLevelButtons(float seconds);

    engine::Handle<ZoomGestureHandler> _zoomGestureHandler;
    engine::Handle<MapBackground> _mapBackground;
    engine::Handle<MapTitans> _titans;
    engine::Handle<engine::Object> _provinceContainer, _provinceNameBackground;
    engine::Handle<StyledText> _provinceNameLabel, _provinceNumberLabel;
    engine::Handle<engine::CanvasGroup> _mapContentsMask, _provinceInfoMask;
    std::vector<engine::Handle<engine::Object>> _clearAreas;  // of the HUD's buttons
    engine::Handle<engine::Image> _provinceTint;
    engine::Handle<engine::Object> _season1Elements, _season2Elements;
    std::vector<engine::Handle<engine::Object>> _season2Spoilers;
    engine::Handle<SimpleButton> _prohibitedElementButton;
    engine::Handle<engine::Object> _bossGraphicsProvince1, _bossGraphicsProvince2;
    std::shared_ptr<engine::Template> _levelButtonTemplate, _dot, _provinceInfoTemplate;
    std::shared_ptr<engine::Sprite> _pathDot, _pathDotGolden;
    std::shared_ptr<engine::Material> _provinceGlowMaterial;

    engine::Handle<MapActivity> _activity;
    std::shared_ptr<const MapClientConfiguration> _mapConfiguration;
    std::vector<engine::Handle<WorldProvinceView>> _provinceViews;  // in the order of play
    std::string _selectedProvinceId;                                // empty on the world view
    bool _showingWorld = true;
    bool _resetToCurrentProvince = false;
    std::shared_ptr<engine::RenderTarget> _unlockedProvincesMask;
    std::vector<engine::Handle<MapLevelButton>> _levelButtons;  // by the level's index
    std::vector<engine::Handle<engine::Object>> _mapDots;
    TaskTag _animationTag{"map_zoom_in_out"};
    std::vector<Subscription> _subscriptions;

    COMPONENT(MapViewController, ZorBehaviour)
};

}  // namespace morvik
