#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/layout/layout.h"
#include "ui/toolkit/lists/pooled_grid_scroll.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

class AvatarsClientConfiguration;
class ConfigurationManager;
class GameProgressManager;
class PlayerData;
namespace engine {
class Sprite;
}

// Squares of 200, 260, 100, 80, 120 and 155 units.
MORVIK_ENUM(ProfileAvatarSize, Default, Overlay, Small, Chat, RaidResult, Pvp)

// A player's look, wherever players are shown. It sizes itself, and takes calls before it is first shown.
//
//     Avatar position=-400,0
//         : ProfileAvatar size=Small          # player=true: the own player's, and it follows his changes
class ProfileAvatar : public CustomButton, public engine::LayoutElement, public engine::LayoutController {
public:
    using Size = ProfileAvatarSize;

    void Configure(std::string avatarId, std::string backgroundId, std::string pinId, std::string raidTierId,
                   bool seasonBundleFrameActive, std::function<void()> buttonAction);
    void Configure(const PlayerData& playerData);  // without an action

    PreciseButton* Button() override;
    engine::LayoutSize GetSize(engine::Axis axis) const override;
    void SetLayout(engine::Axis axis) override { Transform().SetSize(axis, Side()); }
    bool SizesItself() const override { return true; }

protected:
    void OnEnabled() override;

private:
    engine::Object& Contents();
    float Side() const;
    void TakeOwnLook(bool withBackgroundAndPin);
    void SetCustomization();

    ProfileAvatarSize _size = ProfileAvatarSize::Default;
    bool _player = false;
    engine::Handle<ConfigurationManager> _configurationManager;
    engine::Handle<GameProgressManager> _gameProgressManager;

    std::string _avatarId = "profile_icon_character_4";
    std::string _backgroundId = "default";
    std::string _pinId = "flag_brazil";
    std::string _raidTierId = "silver";  // all tiers wear the same frame
    bool _seasonBundleFrameActive = false;

    COMPONENT(ProfileAvatar, CustomButton)
};

// A large look whose parts are set one by one: "templates/profile/avatar_full_preview".
class AvatarFullPreview : public engine::Component {
public:
    using Sprite = std::shared_ptr<engine::Sprite>;

    // A new one, at the top level.
    static engine::Object& Make(const AvatarsClientConfiguration& looks, const std::string& avatarId,
                                const std::string& backgroundId, const std::string& pinId);

    void ConfigureAvatar(Sprite sprite);
    void ConfigureBackground(Sprite sprite);  // none: a plain one
    void ConfigurePin(Sprite sprite);         // may be none
    void ConfigureBuyerBonusFrame(bool enabled) { _buyerBonusFrame->SetActive(enabled); }

private:
    engine::Handle<engine::Image> _avatar, _background, _pin;
    engine::Handle<engine::Object> _standByBackground, _buyerBonusFrame;

    COMPONENT(AvatarFullPreview, engine::Component)
};

struct AvatarSelectionItemConfig : IGridScrollListItemConfig {
    const engine::Object* TileTemplate = nullptr;  // needed in a pooled grid only
    std::string Id;
    std::shared_ptr<engine::Sprite> Sprite;
    std::shared_ptr<engine::Sprite> Background;  // behind an avatar
    std::string CurrentSelection;
    std::function<void(const std::string& id)> OnClick;
    bool IsNew = false;

    int32_t Width() const override { return 220; }
    int32_t Height() const override { return 220; }
    int32_t HorizontalSpacing() const override { return 35; }
    int32_t VerticalSpacing() const override { return 40; }
    const engine::Object& Template() const override { return *TileTemplate; }
};

// A picture to choose: "templates/profile/avatar_tile". Tiles of backgrounds and pins leave out the parts they lack.
class AvatarSelectionButton : public CustomButton, public IGridScrollListItem<AvatarSelectionItemConfig> {
public:
    void SetConfiguration(const AvatarSelectionItemConfig& config) override;
    PreciseButton* Button() override { return _button.Get(); }

private:
    engine::Handle<PreciseButton> _button;
    engine::Handle<engine::Image> _image, _background;
    engine::Handle<engine::Object> _selectedBorder, _newLabel, _noPinText;

    COMPONENT(AvatarSelectionButton, CustomButton)
};

void RegisterProfileTypes();

}  // namespace morvik
