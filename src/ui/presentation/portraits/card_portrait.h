#pragma once

#include <optional>
#include <vector>

#include "engine/input/pointer.h"
#include "engine/layout/layout.h"
#include "ui/presentation/tiles/rarity_stars.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class ActivityManager;
class ConfigurationManager;
class GameProgress;
class GameProgressManager;
enum class ElementType : int32_t;
namespace engine {
class Slider;
}

// What the portraits of heroes and weapons share: a card that builds itself from the template of its size, is drawn
// when it is next seen, and tells of taps.
class CardPortrait : public CompositeView,
                     public engine::LayoutElement,
                     public engine::PointerDownHandler,
                     public engine::PointerUpHandler,
                     public engine::PointerClickHandler {
public:
    std::function<void()> OnClick, OnInfoButtonClick, OnCloseButtonClick;
    bool InScrollableList = false;

    void TryRefresh();

    // A bar that is neither empty nor full never looks so.
    static void SetSliderValue(engine::Slider& slider, int32_t value, int32_t maximum);

    engine::LayoutSize GetSize(engine::Axis axis) const override;
    void OnPointerDown(engine::PointerEvent&) override;
    void OnPointerUp(engine::PointerEvent&) override;
    void OnPointerClick(engine::PointerEvent&) override;

protected:
    struct Format {
        const char* Template;
        float Height;
    };

    virtual Format CurrentFormat() const = 0;
    virtual bool TakesClicks() const = 0;
    virtual void Draw() = 0;

    void OnEnabled() override { TryRefresh(); }
    engine::Object& PartsRoot() override;

    const GameProgress& Progress() const;
    void DrawElement(ElementType element);
    void DrawFamily(const std::string& family, bool isTrainer);                     // an empty family is none
    std::string Describe(const std::string& ownedId, const std::string& id) const;  // for the log
    static std::string TeamsText(const std::vector<int32_t>& teams);
    static bool FightsInWar();

    RarityStarsController _stars;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ActivityManager> _activityManager;

private:
    engine::Handle<engine::Object> _contents;
    std::string _builtFrom;

    COMPONENT(CardPortrait, CompositeView)
};

// The portraits, their cells and their sorters.
void RegisterPortraitTypes();

}  // namespace morvik
