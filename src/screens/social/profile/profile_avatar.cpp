/*
 * Draws avatars as layers of background, character and pin. ProfileAvatar gets its ids from a
 * Configure call or, if _player is set, from the current progress, and SetCustomization turns them
 * into sprites and sizes. AvatarFullPreview makes a large picture from given ids, and
 * AvatarSelectionButton is a tile that reports its id when clicked. The first two look up their
 * sprites in the client's avatar configuration, while a tile is handed its own.
 */
#include "screens/social/profile/profile_avatar.h"

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/player_data.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/toolkit/layout/ui_template_tools.h"

namespace morvik {

COMPONENT_FIELDS(ProfileAvatar) = {FIELD(_size), FIELD(_player), INJECT(_configurationManager),
                                   INJECT(_gameProgressManager)};
COMPONENT_FIELDS(AvatarFullPreview) = {FIELD(_avatar), FIELD(_background), FIELD(_pin), FIELD(_standByBackground),
                                       FIELD(_buyerBonusFrame)};
COMPONENT_FIELDS(AvatarSelectionButton) = {
    FIELD(_button),
    FIELD(_image),
    OPTIONAL_FIELD(_background),
    FIELD(_selectedBorder),
    OPTIONAL_FIELD(_newLabel),
    OPTIONAL_FIELD(_noPinText),
};

// ---- a player's look ----

void ProfileAvatar::Configure(std::string avatarId, std::string backgroundId, std::string pinId, std::string raidTierId,
                              bool seasonBundleFrameActive, std::function<void()> buttonAction) {
    _avatarId = std::move(avatarId);
    _backgroundId = std::move(backgroundId);
    _pinId = std::move(pinId);
    _raidTierId = std::move(raidTierId);
    _seasonBundleFrameActive = seasonBundleFrameActive;
    OnClick = std::move(buttonAction);
    SetCustomization();
}

void ProfileAvatar::Configure(const PlayerData& playerData) {
    // The configuration manager is used on the next lines, before SetCustomization would see to
    // the injection.
    EnsureInjection();
    // A missing background or pin becomes an empty id, which is later drawn as the default
    // background and as no pin. Negative trophies count as 0 for the raid tier, and the empty last
    // argument removes an earlier click action.
    Configure(playerData.AvatarId, playerData.AvatarBackgroundId.value_or(""), playerData.AvatarPinId.value_or(""),
              _configurationManager->LogicConfiguration()->Raids->GetRaidTier(std::max(0, playerData.Trophies)),
              playerData.SeasonBundleFrameActive, {});
}

PreciseButton* ProfileAvatar::Button() { return Contents().Find("Avatar")->Get<PreciseButton>(); }

// The axis makes no difference, so the avatar asks for a square but may be squeezed down to
// nothing.
engine::LayoutSize ProfileAvatar::GetSize(engine::Axis) const { return {.Minimum = 0, .Preferred = Side()}; }

void ProfileAvatar::OnEnabled() {
    // Drawn afresh on each enabling, because the subscription below lasts only until the avatar is
    // disabled and changes in between go unheard.
    SetCustomization();
    engine::Layout::MarkForRebuild(Transform());
    CustomButton::OnEnabled();
    if (_player)
        ListenUntilDisabled(_gameProgressManager->OnProfileAvatarChanged.Subscribe([this] { SetCustomization(); }));
}

engine::Object& ProfileAvatar::Contents() {
    static const UiTemplateReference Template("ProfileAvatarTemplate");
    return UiTemplateTools::EnsureTemplate(Owner(), Template);
}

float ProfileAvatar::Side() const {
    switch (_size) {
        case ProfileAvatarSize::Overlay: return 260;
        case ProfileAvatarSize::Small: return 100;
        case ProfileAvatarSize::Chat: return 80;
        case ProfileAvatarSize::RaidResult: return 120;
        case ProfileAvatarSize::Pvp: return 155;
        default: return 200;
    }
}

void ProfileAvatar::TakeOwnLook(bool withBackgroundAndPin) {
    const GameProgress& progress = _gameProgressManager->CurrentProgress();
    _avatarId = progress.Profile->AvatarId;
    // With backgrounds and pins switched off, both ids keep what an earlier call has stored.
    if (withBackgroundAndPin) {
        _backgroundId = progress.Profile->AvatarBackgroundId;
        _pinId = progress.Profile->AvatarPinId;
    }
    _seasonBundleFrameActive = progress.ValorFrameEnabledAndShown();
    _raidTierId = progress.RaidTier();
}

void ProfileAvatar::SetCustomization() {
    EnsureInjection();
    const bool pinsEnabled = _configurationManager->LogicConfiguration()->Profile->AvatarBackgroundsAndPinsEnabled;
    // The player's own look replaces what Configure has stored, but only once there is valid
    // progress to read. Until then the stored ids are drawn.
    if (_player && _gameProgressManager->HasValidGameProgress()) TakeOwnLook(pinsEnabled);

    const AvatarsClientConfiguration& looks = _configurationManager->AvatarsConfiguration();
    engine::Object& contents = Contents();
    const float side = Side();
    contents.Transform().SetSize({side, side});
    contents.Find("BundleBuyerBonusFrame")->SetActive(_seasonBundleFrameActive);
    contents.Find("Background")
        ->Get<engine::Image>()
        ->SetSprite(looks.GetAvatarBackground(_backgroundId.empty() ? "default" : _backgroundId));

    engine::Image& avatar = *contents.Find("Avatar")->Get<engine::Image>();
    // Without an id the picture is made transparent and its object stays active, since Button
    // finds the button on that same object. The alpha must go back to 1 when an id arrives later.
    avatar.SetSprite(_avatarId.empty() ? nullptr : looks.GetAvatarCharacter(_avatarId));
    avatar.SetAlpha(_avatarId.empty() ? 0 : 1);

    // The default pin is the lack of one.
    engine::Object& pin = *contents.Find("Pin");
    pin.SetActive(pinsEnabled && !_pinId.empty() && _pinId != ProfileState::DefaultAvatarPinId);
    // A hidden pin needs neither sprite nor place, and an empty id is not looked up.
    if (!pin.Active()) return;
    pin.Get<engine::Image>()->SetSprite(looks.GetAvatarPin(_pinId));
    pin.Transform().SetSize({side, side});
    // Offset and shadow grow with the side. At 200 the pin moves by -20 on both axes with a shadow
    // distance of about -13.3; at 100 it is -10 and about -6.7.
    pin.Transform().SetAnchoredPosition({-side / 10, -side / 10});
    pin.Get<engine::Shadow>()->SetDistance({0, -side / 15});
}

// ---- the large preview ----

engine::Object& AvatarFullPreview::Make(const AvatarsClientConfiguration& looks, const std::string& avatarId,
                                        const std::string& backgroundId, const std::string& pinId) {
    static const UiTemplateReference Template("profile/avatar_full_preview");
    AvatarFullPreview& preview = Template->Instantiate<AvatarFullPreview>();
    preview.ConfigureAvatar(looks.GetAvatarCharacter(avatarId));
    preview.ConfigureBackground(looks.GetAvatarBackground(backgroundId));
    preview.ConfigurePin(looks.GetAvatarPin(pinId));
    return preview.Owner();
}

void AvatarFullPreview::ConfigureAvatar(Sprite sprite) { _avatar->SetSprite(std::move(sprite)); }

void AvatarFullPreview::ConfigureBackground(Sprite sprite) {
    // Both tests have to come before the sprite is moved away on the last line. Without a sprite
    // the stand-by background takes its place.
    _background->Owner().SetActive(sprite != nullptr);
    _standByBackground->SetActive(!sprite);
    _background->SetSprite(std::move(sprite));
}

void AvatarFullPreview::ConfigurePin(Sprite sprite) {
    // Tested before the move, as above, but a missing pin is simply hidden with nothing in its
    // stead.
    _pin->Owner().SetActive(sprite != nullptr);
    _pin->SetSprite(std::move(sprite));
}

// ---- tiles to choose from ----

void AvatarSelectionButton::SetConfiguration(const AvatarSelectionItemConfig& config) {
    _image->SetSprite(config.Sprite);
    // The background, the label and the text are optional fields, so a tile's layout may lack them
    // and each is tested before use.
    if (_background) _background->SetSprite(config.Background);
    if (_newLabel) _newLabel->SetActive(config.IsNew);
    if (_noPinText) _noPinText->SetActive(config.Id == ProfileState::DefaultAvatarPinId);
    _selectedBorder->SetActive(config.Id == config.CurrentSelection);
    // Copies the callback and the id, as the configuration is only borrowed for this call.
    OnClick = [onClick = config.OnClick, id = config.Id] { onClick(id); };
}

}  // namespace morvik
