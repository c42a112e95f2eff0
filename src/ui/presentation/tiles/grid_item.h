#pragma once

#include <cstdint>
#include <string>

#include "rules/common/entity.h"
#include "ui/presentation/tiles/rarity_stars.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace engine {
class CanvasGroup;
class Sprite;
}  // namespace engine
class ActivityManager;
class ConfigurationManager;
class StyledText;
enum class ElementType : int32_t;
enum class ResourceType : int32_t;

struct GridItemOptions {
    bool MaxedOutEntities = false;  // a tap shows a hero or weapon fully upgraded
    bool ShowName = false;          // below the tile
    bool AppearEffect = false;
    bool OfferItem = false;        // common items have no stars then
    bool DontScaleAmount = false;  // else the amount grows on a tile that is scaled down
    bool ForceRarity = false;
};

// The square tile of one reward, whose tap shows its tooltip: "templates/GridItem", 200 units wide. Its first child is
// all that is seen of it. It may be filled again and again.
class GridItem : public CustomButton {
public:
    // An amount below 1 is not shown.
    void Init(EntityType entityType, const std::string& id, int32_t amount = -1, const GridItemOptions& options = {});
    void Init(const EntityIdWithAmount& entity, const GridItemOptions& options = {});
    void SetValueEffect(int32_t valueEffect);  // the gleam, after Init(): 0 none, 1 slow, more fast
    void SetIconGrayscaleMaterial(bool grayscale);
    void FitAmountTo(float scale);  // of the tile: the smaller it is, the larger is the amount on it

    engine::Object& Content() const;
    PreciseButton* Button() override { return _button.Get(); }
    void OnFrame() override;

private:
    struct Look;
    bool IsStorageFull(ResourceType type) const;
    Look LookOf(const EntityIdWithAmount& entity, const GridItemOptions& options) const;
    void ShowPicture(const Look& look);
    void ShowAmount(const EntityIdWithAmount& entity);
    float ApparentScale() const;
    void StepAppearance();
    void StepGleam();

    engine::Handle<PreciseButton> _button;
    engine::Handle<engine::Image> _itemImage, _weaponImage, _heroImage;
    engine::Handle<StyledText> _name, _amount;
    engine::Handle<engine::Object> _stars;
    engine::Handle<engine::Image> _portraitBackground, _portraitBorder, _appearEffectPortrait;
    std::shared_ptr<engine::Sprite> _portraitSprite;  // the gleam's mask
    engine::Handle<engine::CanvasGroup> _appearEffectItem;
    engine::Handle<engine::Image> _gleam;
    engine::Handle<StyledText> _full;
    engine::Handle<engine::Object> _trainerHeroIcon, _craftWeaponIcon;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<ActivityManager> _activityManager;

    RarityStarsController _rarityStarsController;
    int32_t _valueEffect = 0;
    float _effectTime = 0;  // seconds into the appearance, or into the gleam's sweep
    bool _appearing = false;
    bool _hasPortrait = false;

    COMPONENT(GridItem, CustomButton)
};

}  // namespace morvik
