#pragma once

#include <functional>
#include <memory>

#include "rules/map/level_id.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

namespace engine {
class Image;
class Sprite;
}  // namespace engine
class MapActivity;
class MapClientConfiguration;
class StyledText;
struct ProvinceData;

// The chest at the end of a province. One that cannot be opened yet still tells what it holds.
class ProvinceChestButton : public SimpleButton {
public:
    void Show(bool canClaim, std::function<void()> onClick);
    void Hide() { Owner().SetActive(false); }
    bool CanBeClaimed() const;

private:
    engine::Handle<engine::Object> _ready, _waiting;

    COMPONENT(ProvinceChestButton, SimpleButton)
};

// The pin of a level or an outpost. It is pooled: Init() leaves nothing of an earlier level.
class MapLevelButton : public engine::Component {
public:
    void Init(MapActivity& map, const MapClientConfiguration& mapConfig, const LevelId& levelId,
              bool showCollectButton);
    void HideCollectButton() { _collectButton->Hide(); }
    SimpleButton& Button() const { return *_button; }

private:
    void InitLevel(MapActivity& map, const MapClientConfiguration& mapConfig, bool current);
    void InitOutpost(MapActivity& map, const MapClientConfiguration& mapConfig, bool current);
    void ShowCoins(MapActivity& map);

    engine::Handle<SimpleButton> _button;
    engine::Handle<engine::Image> _mainImage, _eliteDecoration, _towerDecoration, _specialStageIcon;
    engine::Handle<StyledText> _label, _coinProgress;
    engine::Handle<engine::Object> _glowBright, _glowDark, _overlay, _coinContainer;
    std::shared_ptr<engine::Sprite> _lockedImage;
    engine::Handle<ProvinceChestButton> _collectButton;
    LevelId _levelId;
    bool _unlocked = false;

    COMPONENT(MapLevelButton, engine::Component)
};

// The sign of a province on the world view.
class ProvinceInfo : public engine::Component {
public:
    bool StoryLocked = false;  // it waits for the calendar, not for the player

    // `provinceNumber` counts from 0.
    void Init(MapActivity& map, const MapClientConfiguration& mapConfig, const ProvinceData& province,
              int32_t provinceNumber, bool previousProvinceStoryLocked, std::function<void()> onClick);
    void Show();
    void HideCollectButton() { _collectButton->Hide(); }
    const ProvinceChestButton& Chest() const { return *_collectButton; }

    struct Look {
        engine::Handle<SimpleButton> Button;
        engine::Handle<StyledText> Name, Number;
        engine::Handle<engine::Image> NumberIcon;

        FIELD_STRUCT(Look)
    };

private:
    void ShowCoins(const MapClientConfiguration& mapConfig);
    void ShowProhibitedElement(bool shown);
    bool ShowStoryUnlock(const MapClientConfiguration& mapConfig,
                         bool unlocked);  // true when it is the next to be released

    Look _current, _unlocked, _locked;
    engine::Handle<engine::Object> _progressContainer, _storyUnlockContainer, _prohibitedElementObject;
    engine::Handle<StyledText> _coinProgress, _storyUnlockTimer, _prohibitedElementText;
    engine::Handle<engine::Image> _prohibitedElementIcon;
    engine::Handle<ProvinceChestButton> _collectButton;
    engine::Handle<MapActivity> _map;
    std::string _provinceId;
    bool _mayHaveChest = false;

    COMPONENT(ProvinceInfo, engine::Component)
};

}  // namespace morvik
