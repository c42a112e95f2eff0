/*
 * Fills a reward tile from an entity and its amount, then animates it frame by frame. Init first
 * works out a Look from the configuration and the player's progress, and the Show methods then
 * write it to the tile's images and texts, switching off what the new look doesn't use, so a tile
 * can be filled again with another kind of entity. SetValueEffect reads what Init left behind,
 * hence it has to come later. The appearance and the gleam share one clock, _effectTime, and the
 * gleam waits until the appearance is over.
 */
#include "ui/presentation/tiles/grid_item.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/device_info.h"
#include "client/runtime/inject.h"
#include "client/services/color_blind_helper.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/entities/openers.h"
#include "ui/presentation/entity_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(GridItem) = {
    FIELD(_button),
    FIELD(_itemImage),
    FIELD(_weaponImage),
    FIELD(_heroImage),
    FIELD(_name),
    FIELD(_amount),
    FIELD(_stars),
    FIELD(_portraitBackground),
    FIELD(_portraitBorder),
    FIELD(_appearEffectPortrait),
    FIELD(_portraitSprite),
    FIELD(_appearEffectItem),
    FIELD(_gleam),
    OPTIONAL_FIELD(_full),
    FIELD(_trainerHeroIcon),
    FIELD(_craftWeaponIcon),
    INJECT(_configurationManager),
    INJECT(_activityManager),
};

// What a tile is to show, worked out before anything on it is touched. The order of the members
// matters: LookOf fills heroes and weapons by position, and its designated initializers must
// follow the declaration order too.
struct GridItem::Look {
    enum Kind { Icon, Hero, Weapon } Kind = Icon;
    SpriteRef Sprite;
    TextKey Name;
    int32_t Rarity = -1;  // no stars
    ElementType Element = ElementType::None;
    bool Trainer = false;
    bool BrightGleam = false;
    bool Full = false;  // a bag, or the store that this goes into: it takes no more
};

namespace {

constexpr float Value1Duration = 1.5f;  // seconds of a sweep of the gleam
constexpr float Value2Duration = 0.75f;
// How far the gleam's centre strays from the middle of the tile on either axis, in local units.
constexpr float GleamOffset = 120;
constexpr float AppearDuration = 0.25f;

// Types without a visible rarity get stars just for battle items outside an offer, and ForceRarity
// doesn't change that. Of the other types, an offer hides the stars of rarity 2 and below: an item
// of rarity 3 keeps them, one of rarity 2 needs ForceRarity or the type SpecialLevelUp.
bool ShowsStars(const ItemConfiguration& item, const GridItemOptions& options) {
    if (!InventoryConfiguration::HasVisibleRarity(item.ItemType())) return item.IsBattleItem() && !options.OfferItem;
    return options.ForceRarity || !options.OfferItem || item.Rarity > 2 || item.ItemType() == ItemType::SpecialLevelUp;
}

}  // namespace

void GridItem::Init(EntityType entityType, const std::string& id, int32_t amount, const GridItemOptions& options) {
    Init({entityType, id, amount}, options);
}

void GridItem::Init(const EntityIdWithAmount& entity, const GridItemOptions& options) {
    // LookOf and the tap handler both use the injected managers, so these must be in place before
    // the rest.
    EnsureInjection();
    _appearing = options.AppearEffect;
    // Restarts whichever effect comes next, so a tile that is filled again doesn't enter it
    // halfway.
    _effectTime = 0;

    const Look look = LookOf(entity, options);
    ShowPicture(look);
    _name->Owner().SetActive(options.ShowName);
    _name->SetKey(look.Name);
    ShowAmount(entity);

    // DontScaleAmount makes the tile count as full size, which also lets the stars pass the size
    // test below. Otherwise a tile at 0.4 or smaller has no stars unless ForceRarity is set.
    const float scale = options.DontScaleAmount ? 1 : ApparentScale();
    FitAmountTo(scale);
    _stars->SetActive(look.Rarity >= 0 && (scale > 0.4f || options.ForceRarity));
    // Rarity is passed as the ascension too, so all the stars are golden. The star row is created
    // on the first such call, and tiles without stars don't pay for it.
    if (_stars->Active()) _rarityStarsController.SetRarity(*_stars, look.Rarity, look.Rarity);

    // The handler keeps its own copies of the entity and the options, because the arguments may be
    // gone by the time of the tap. Each Init replaces it, so a tap tells of the latest filling.
    OnClick = [this, entity, options] {
        ShowEntityTooltip(*_activityManager, entity.Type, entity.Id.value_or(""), entity.Amount,
                          options.MaxedOutEntities, Transform(), options.OfferItem);
    };
}

// This is asked while the tile is being filled. A store that fills up or empties later doesn't
// change the tile until the next Init.
bool GridItem::IsStorageFull(ResourceType type) const {
    return _activityManager->ProgressManager().CurrentProgress().Base->IsStorageFull(type);
}

// Starts from the picture and name that the entity data gives, and each case then adds to that
// look or returns one of its own. A type without a case keeps the plain look: no stars, no element
// and the faint gleam.
GridItem::Look GridItem::LookOf(const EntityIdWithAmount& entity, const GridItemOptions& options) const {
    const auto config = _configurationManager->LogicConfiguration();
    const std::string id = entity.Id.value_or("");
    const CommonUtils::EntityData data = CommonUtils::GetEntityData(entity, *_configurationManager);
    Look look{.Sprite = data.Image, .Name = data.NameKey};
    switch (entity.Type) {
        case EntityType::Hero: {
            const HeroConfiguration& hero = config->Battle->GetHeroConfig(id);
            return {Look::Hero, data.Image, data.NameKey, hero.Rarity, hero.Element, hero.IsTrainer};
        }
        case EntityType::Weapon: {
            const WeaponConfiguration& weapon = config->Battle->GetWeaponConfig(id);
            return {Look::Weapon, data.Image, data.NameKey, weapon.Rarity, weapon.Element, weapon.IsTrainer};
        }
        case EntityType::Item: {
            const ItemConfiguration& item = config->Inventory->GetItem(id);
            // A costume looks like the hero whose id it carries. The second call takes the hero
            // case and so goes no deeper. The amount and the tooltip still come from the original
            // entity, since Init doesn't take them from the look.
            if (const auto* costume = item.As<CostumeItemConfiguration>()) {
                return LookOf({EntityType::Hero, costume->CostumeId}, options);
            }
            if (ShowsStars(item, options)) look.Rarity = item.Rarity;
            look.Full = item.ItemType() == ItemType::PiggyBankBag && entity.Amount < 1;
            look.BrightGleam = id == InventoryConfiguration::LotteryEliteHeroItemId ||
                               id == InventoryConfiguration::LotteryEliteWeaponItemId;
            return look;
        }
        case EntityType::Food: look.Full = IsStorageFull(ResourceType::Food); return look;
        case EntityType::Iron: look.Full = IsStorageFull(ResourceType::Iron); return look;
        case EntityType::Recruits: look.Full = IsStorageFull(ResourceType::Recruits); return look;
        case EntityType::Gold:
            return {.Sprite = CommonIcons::GetIcon(IconType::GoldItem), .Name = data.NameKey, .BrightGleam = true};
        case EntityType::Avatar:
            return {.Sprite = CommonIcons::GetIcon(IconType::UnlockableAvatar), .Name = "profile.avatar"};
        case EntityType::VipPass: return {.Sprite = data.Image, .Name = "shop.vipbanner.infotitle"};
        case EntityType::VipBoost: return {.Sprite = data.Image, .Name = "shop.vipboost.info.title"};
        // These two have a picture but no name, so the name label gets an empty key even with
        // ShowName.
        case EntityType::None:
        case EntityType::HeroWithCostume: return {.Sprite = data.Image};
        default: return look;
    }
}

// Must run before SetValueEffect and StepAppearance, which choose between the portrait and the
// icon by the _hasPortrait set here.
void GridItem::ShowPicture(const Look& look) {
    _hasPortrait = look.Kind != Look::Icon;
    for (const auto& [image, kind] : {std::pair(_itemImage, Look::Icon), std::pair(_heroImage, Look::Hero),
                                      std::pair(_weaponImage, Look::Weapon)}) {
        image->Owner().SetActive(look.Kind == kind);
        // The two hidden images let go of their sprites, so nothing of an earlier filling lingers
        // on them.
        image->SetSprite(look.Kind == kind ? look.Sprite : nullptr);
    }
    _appearEffectItem->Get<engine::Image>()->SetSprite(look.Sprite);
    _trainerHeroIcon->SetActive(look.Trainer && look.Kind == Look::Hero);
    _craftWeaponIcon->SetActive(look.Trainer && look.Kind == Look::Weapon);
    _gleam->SetAlpha(look.BrightGleam ? 0.5f : 0.25f);
    // The label is an optional field, so a template may lack it. Its parent is what gets switched
    // and moved, not the text alone.
    if (_full) {
        _full->Owner().Parent()->SetActive(look.Full);
        if (look.Full) _full->SetKey("piggybank.full");
    }

    _portraitBackground->Owner().SetActive(_hasPortrait);
    // Has to stand before the return below: a tile that showed a hero and now shows an item must
    // lose its border as well.
    _portraitBorder->Owner().SetActive(look.Element != ElementType::None);
    if (!_hasPortrait) return;
    const Vector3 scale{look.Kind == Look::Hero ? 0.85f : 0.9f, 0.9f, 1};
    _portraitBackground->Transform().SetLocalScale(scale);
    _portraitBorder->Transform().SetLocalScale(scale);
    // White takes away the tint that an earlier element may have left on the background. The
    // border is already hidden here.
    if (look.Element == ElementType::None) return _portraitBackground->SetColor(Color::White);

    const ElementClientData& element =
        _configurationManager->BattleClientConfiguration().ElementClientData(look.Element);
    const float grey = ColorBlindHelper::GreyLevel(look.Element);
    _portraitBackground->SetColor(element.Color);
    _portraitBorder->SetSprite(element.CardData.PortraitBorder);
    _portraitBorder->SetColor({grey, grey, grey, 1});
}

// The "full" label shares the space with the amount: it sits at 66 while an amount is shown, and
// at -66, on the other side of the centre, when there is none.
void GridItem::ShowAmount(const EntityIdWithAmount& entity) {
    _amount->Owner().SetActive(entity.Amount > 0);
    if (_full) _full->Owner().Parent()->Transform().SetAnchoredPosition({0, entity.Amount > 0 ? 66.0f : -66.0f});
    // These raise a limit, so their amount is worded as an addition and not as a quantity.
    const bool room = entity.Type == EntityType::HeroCapIncrease || entity.Type == EntityType::WeaponCapIncrease ||
                      entity.Type == EntityType::TeamSlot;
    // Gold is written with all its digits, while other amounts are shortened.
    _amount->SetKey(
        room ? "common.addition" : "common.amount.highlighted",
        entity.Type == EntityType::Gold ? std::to_string(entity.Amount) : Language::ShortenedNumber(entity.Amount));
}

// In units of the canvas, so that a tile looks the same on every screen.
float GridItem::ApparentScale() const {
    const engine::Object* canvas = DeviceInfo::MainCanvas();
    const bool onCanvas = canvas && Owner().IsPartOf(*canvas);
    // Dividing by the canvas's scale cancels the screen's share: a tile with a world scale of 0.3
    // on a canvas scaled to 0.5 counts as 0.6. A tile outside the main canvas keeps its world
    // scale as it is.
    return Transform().WorldScale().x / (onCanvas ? canvas->Transform().WorldScale().x : 1);
}

// The box narrows as the letters grow, so their product stays at 176. At a scale of 0.6 the growth
// is 1.3 and the width about 135; at exactly 0.5 the growth is already 1.5 and the width about
// 117.
void GridItem::FitAmountTo(float scale) {
    constexpr float TextWidth = 176;  // of the tile's 200, however large the letters are
    const float growth = scale > 0.7f ? 1 : scale > 0.5f ? 1.3f : 1.5f;
    _amount->Transform().SetLocalScale(growth);
    _amount->Transform().SetSize(engine::Axis::Horizontal, TextWidth / growth);
}

// The gleam is clipped by its parent's sprite: the picture itself for an icon, one common shape
// for portraits. Both depend on the last Init, so call this again after refilling the tile with
// something else.
void GridItem::SetValueEffect(int32_t valueEffect) {
    _valueEffect = valueEffect;
    engine::Object& mask = *_gleam->Owner().Parent();
    mask.Get<engine::Image>()->SetSprite(valueEffect <= 0 ? nullptr
                                         : _hasPortrait   ? _portraitSprite
                                                          : _itemImage->Sprite());
    mask.SetActive(valueEffect > 0);
}

void GridItem::SetIconGrayscaleMaterial(bool grayscale) {
    const UiStyles& styles = UiStyles::Instance();
    // The hidden images are changed too, so the choice survives an Init that switches to another
    // kind.
    for (const auto& image : {_itemImage, _heroImage, _weaponImage}) {
        image->SetMaterial(grayscale ? styles.GrayscaleMaterial : styles.BattlefieldMaterial);
        image->SetAlpha(grayscale ? 1 : 0.5f);  // which that material draws as it is
    }
}

engine::Object& GridItem::Content() const { return Owner().Child(0); }

// While the content is hidden the appearance stands still, so a tile that is revealed late still
// plays it in full.
void GridItem::OnFrame() {
    if (_appearing) {
        if (Content().Active()) StepAppearance();
    } else if (_valueEffect > 0) {
        StepGleam();
    }
}

// Starts at 1.3 times the size with the flash fully opaque and settles at 1. The flash holds for
// the first third and then fades: at phase 0.5 it is 0.75 and the scale 1.15. The phase is capped
// at 1, so the last step lands exactly on scale 1 and hides the flash, however long the frame was.
// It overwrites the tile's own local scale.
void GridItem::StepAppearance() {
    const float phase = std::min(_effectTime / AppearDuration, 1.0f);
    const float flash = std::min(1.0f, 1.5f - 1.5f * phase);
    _appearing = phase < 1;
    // The last step sets the time back to 0, from where the gleam takes over.
    _effectTime = _appearing ? _effectTime + Clock::Current().DeltaTime() : 0;
    _appearEffectItem->Owner().SetActive(_appearing && !_hasPortrait);
    _appearEffectItem->SetAlpha(flash);
    _appearEffectPortrait->Owner().SetActive(_appearing && _hasPortrait);
    _appearEffectPortrait->SetAlpha(flash);
    Transform().SetLocalScale(1 + 0.3f * (1 - phase));
}

// Moves the gleam along a diagonal from (-120, 120) to (120, -120), then jumps back to the start.
// With value 1 the middle is reached after 0.75 seconds of 1.5, and higher values take half as
// long.
void GridItem::StepGleam() {
    const float period = _valueEffect == 1 ? Value1Duration : Value2Duration;
    _effectTime += Clock::Current().DeltaTime();
    if (_effectTime >= period) _effectTime = 0;
    const float along = GleamOffset * (2 * _effectTime / period - 1);
    _gleam->Transform().SetLocalPosition({along, -along, 0});
}

}  // namespace morvik
