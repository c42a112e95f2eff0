#pragma once

#include <array>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/input/pointer.h"
#include "rules/common/entity.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/swipe.h"

namespace morvik {

namespace engine {
class Graphic;
class Image;
class Material;
}  // namespace engine
class CharacterAnimation;
class ConfigurationManager;

// A hero, costume or weapon to show large.
struct ItemPreviewData {
    std::string Id;
    morvik::EntityType EntityType = morvik::EntityType::None;
    SpriteRef Image = {};  // in place of a hero's or an item's art
    std::string BundledAssetId = {};
    Color InnerElementColor = {}, OuterElementColor = {};
    std::vector<engine::Handle<engine::Graphic>> ColoredElements =
        {};  // take the outer colour while it is in the middle
};

// The art of one item: a place of the carousel, or alone with the index -1. Template "templates/summons/preview".
class ItemPreviewComponent : public ZorBehaviour {
public:
    void Init(std::shared_ptr<const ItemPreviewData> data, int32_t index);
    // Both are 1 in the middle; the first is 0 at the neighbour's place, the second half-way there.
    void SetPhase(float scalePhase, float colorPhase);
    void CleanReferences();

    const std::shared_ptr<const ItemPreviewData>& Data() const { return _assignedData; }
    int32_t CurrentIndex() const { return _currentIndex; }

protected:
    void SetScreenSizeDependantElements() override;

private:
    bool IsWeapon() const { return _assignedData && _assignedData->EntityType == EntityType::Weapon; }
    void ShowHero();
    void ShowWeapon();
    const std::shared_ptr<engine::Material>& ShineMaterial();

    engine::Handle<engine::Image> _image;
    engine::Handle<engine::Object> _animationParent, _scaler;
    std::shared_ptr<engine::Material> _shiningWeaponMaterial;
    float _shineScale = 1;
    engine::Handle<ConfigurationManager> _configurationManager;

    std::shared_ptr<engine::Material> _ownShine;
    std::shared_ptr<const ItemPreviewData> _assignedData;
    engine::Handle<CharacterAnimation> _heroAnimation;
    float _tallnessRatio = 1;
    int32_t _currentIndex = -1;

    COMPONENT(ItemPreviewComponent, ZorBehaviour)
};

// A carousel of any number of items in three places. It is swiped, snaps, and may turn by itself.
class ItemPreviewSelector : public engine::Component,
                            public engine::PotentialDragHandler,
                            public engine::DragHandler,
                            public engine::PointerDownHandler,
                            public engine::PointerClickHandler {
public:
    using Items = std::vector<std::shared_ptr<const ItemPreviewData>>;
    static constexpr float AnimationSpeed = 2000;  // units a second
    static constexpr float MinWidth = 540, MaxWidth = 600;

    std::function<void(int32_t itemIndex, bool dragged)> OnValueChanged;
    std::function<void()> OnOptionalHitAreaClick;

    void Initialize(Items items, float autoRotateTime, float widthMultiplier, int32_t initialIndex);
    void CleanReferences();
    void RefreshComponents();

    const Items& CurrentItems() const { return _items; }
    const ItemPreviewData* SelectedItem() const;  // none while it is empty
    void SelectNext(bool dragged) { Step(1, dragged); }
    void SelectPrevious(bool dragged) { Step(-1, dragged); }
    void SelectIndex(int32_t index);  // at once, and tells nobody
    void SetAutoRotate(bool active);
    void StayForNow();  // the next turn by itself is a whole while away

    void OnFrame() override;
    void OnPotentialDrag(engine::PointerEvent& event) override { _swipe.Press(event); }
    void OnBeginDrag(engine::PointerEvent& event) override { _swipe.Begin(event); }
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;
    void OnPointerDown(engine::PointerEvent&) override {}
    void OnPointerClick(engine::PointerEvent& event) override;

protected:
    void OnEnabled() override;
    void OnDisabled() override { _swipe.Drop(); }

private:
    int32_t Count() const { return static_cast<int32_t>(_items.size()); }
    int32_t ItemIndexAt(int32_t position) const { return std::abs(position % Count()); }
    float RestingPlace(int32_t position) const { return -static_cast<float>(position * _itemWidth); }
    float StripX() const;
    void MoveStrip(float x);
    int32_t CenterPosition() const;
    void Step(int32_t direction, bool dragged);
    void OnSelectionChanged(bool dragged);
    void ReallocateComponents();
    void UpdateComponentsPhase();

    TemplateRef _componentTemplate;
    engine::Handle<engine::Object> _itemsParent, _optionalHitArea;
    bool _wraped = true;
    bool _autoRotate = false;

    std::vector<engine::Handle<ItemPreviewComponent>> _itemPreviewComponents;
    Items _items;
    int32_t _itemWidth = 0;
    int32_t _currentIndex = 0;  // a position: it goes on counting round after round
    int32_t _visibleCenter = 0;
    Swipe _swipe;
    double _lastRotationTime = 0;
    float _timeBetweenRotations = 3;

    COMPONENT(ItemPreviewSelector, engine::Component)
};

}  // namespace morvik
