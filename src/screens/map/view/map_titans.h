#pragma once

#include <cstdint>
#include <memory>

#include "client/runtime/task.h"
#include "screens/social/titans/titan_widgets.h"

namespace morvik {

class ActivityManager;
class AllianceManager;
class CustomButton;
class MapClientConfiguration;
class ZoomGestureHandler;

// The alliance's titan on the world view, or the countdown to the next one.
class MapTitanButton : public TitanView {
public:
    void Init(std::shared_ptr<const TitanState> titan, const TemplateRef& art, ActivityManager& screens);
    void OnFrame() override;

private:
    int64_t Now() const;

    engine::Handle<ActivityManager> _screens;
    std::shared_ptr<const TitanState> _titan;
    bool _alive = false;

    COMPONENT(MapTitanButton, TitanView)
};

// The titans' layer of the first season's map: the marker with a shortcut that moves the map to it, or an advert for
// players without an alliance. It follows the alliance while it is shown.
class MapTitans : public ZorBehaviour {
public:
    void Prepare(std::shared_ptr<const MapClientConfiguration> map);

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void UpdateTitans();
    void ClearTitans();
    void ShowMarker(const std::shared_ptr<const TitanState>& titan, const TemplateRef& art);
    void ShowAdvert(const TemplateRef& art);
    void ShowTitanAdvertDialog();

    engine::Handle<ZoomGestureHandler> _zoomGestureHandler;
    engine::Handle<CustomButton> _titanButton;  // the shortcut
    TemplateRef _titanButtonTemplate, _titanAdvertTemplate;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<AllianceManager> _allianceManager;
    std::shared_ptr<const MapClientConfiguration> _map;
    Subscription _allianceChange;
    TaskTag _loadTitanTag{"load_titan"};

    COMPONENT(MapTitans, ZorBehaviour)
};

}  // namespace morvik
