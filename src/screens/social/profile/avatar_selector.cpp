/*
 * Lets the player pick an avatar, background and pin in a panel that slides up over the profile
 * page. PrepareSelector sets up tabs and buttons once, and ShowAvatarSelector starts a round of
 * choosing. _current holds the saved choice and _new the one being made; clicks change only _new
 * and the preview until SaveIfChanged sends it. Switching a tab rebuilds the grid of tiles, while
 * choosing a tile only updates the selection in it.
 */
#include <algorithm>

#include "client/runtime/ui_tools.h"
#include "client/services/entity_highlight_manager.h"
#include "core/collections/grid.h"
#include "core/collections/ordered_set.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "engine/scene/transform.h"
#include "rules/common/entity.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/social/profile/profile_configuration.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "screens/social/profile/edit_profile_activity.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

namespace {

// In the order of the tabs.
constexpr EntityType AvatarPartTypes[] = {EntityType::Avatar, EntityType::AvatarBackground, EntityType::AvatarPin};

// What the player owns, the newest first, and then what is everybody's.
template <class Table, class IsSold>
std::vector<std::string> OwnedThenFree(const OrderedSet<std::string>& owned, const Table& configured, IsSold isSold) {
    std::vector<std::string> ids(owned.begin(), owned.end());
    std::ranges::reverse(ids);
    for (const auto& [id, part] : configured) {
        // Owned parts are already in the list, so they are skipped here to avoid duplicates. With
        // a then b owned, c sold and d free, the result is b, a, d.
        if (!(part.*isSold)() && !owned.Contains(id)) ids.push_back(id);
    }
    return ids;
}

}  // namespace

void EditProfileViewController::PrepareSelector() {
    const bool extras = _activity->IsAvatarBackgroundsAndPinsEnabled();
    _tabs->Prepare({TabType::ProfileAvatars, TabType::ProfileBackgrounds, TabType::ProfilePins});
    _tabSwitches = _tabs->OnTabSwitched.Subscribe([this](TabType tab) { OnTabSwitched(tab); });
    // Without the extra parts the tab buttons are hidden, and the selector stays on avatars.
    for (const auto& button : _tabButtons) button->Owner().SetActive(extras);
    if (extras) UpdateNewIndicators();

    const bool hasValorFrame = _activity->Progress().ChallengeSeason->SeasonBundlePurchased;
    _valorToggle->Owner().Parent()->SetActive(hasValorFrame);
    engine::Transform& area = _scroll->Transform();
    // The frame toggle needs room, so the list shrinks by 240 instead of 130. The offset below is
    // half of that each time, -120 or -65; with stretched anchors and a centred pivot, the whole
    // cut then comes off the top.
    area.SetSizeDelta({area.SizeDelta().x, hasValorFrame ? -240.0f : -130.0f});
    area.SetAnchoredPosition({area.AnchoredPosition().x, hasValorFrame ? -120.0f : -65.0f});
    _valorToggle->OnClick = [this] {
        // Changes only the pending choice and the preview; it is saved with the rest on closing.
        _new.ValorFrameShown = !_new.ValorFrameShown;
        _valorToggle->SetToggle(_new.ValorFrameShown);
        _preview->ConfigureBuyerBonusFrame(_new.ValorFrameShown);
    };

    for (const auto& button : _changeAvatarButtons) button->OnClick = [this] { ShowAvatarSelector(); };
    _selector->OnClick = _doneButton->OnClick = [this] { SaveAvatarAndHideSelector(); };
    _shopButton->Owner().SetActive(extras && _activity->IsAvatarShopEnabled());
    _shopButton->OnClick = [this] {
        // Saved before leaving, as going to the shop does not pass through
        // SaveAvatarAndHideSelector.
        SaveIfChanged();
        _activity->Manager().StartShopActivity(TabType::ShopFeatured);
    };
}

AvatarChoice EditProfileViewController::SavedChoice() const {
    const GameProgress& progress = _activity->Progress();
    const ProfileState& profile = *progress.Profile;
    return {profile.AvatarId, profile.AvatarBackgroundId, profile.AvatarPinId, progress.ValorFrameEnabledAndShown()};
}

// ---- opening and closing ----

void EditProfileViewController::ShowAvatarSelector() {
    // Both start equal, so closing without a change sends nothing.
    _current = _new = SavedChoice();
    _valorToggle->SetToggle(_new.ValorFrameShown);
    SetPageButtonsInteractable(false);
    _selector->Owner().SetActive(true);
    _tabs->SwitchTab(TabType::ProfileAvatars);
    ActivityManager::LetPlayerLook();  // a tap beside the choices ends choosing
    Slide(true);
}

void EditProfileViewController::SaveIfChanged() {
    if (_new != _current) _activity->SaveAvatar(_new);
    // Makes a second call harmless: after saving on the way to the shop, closing the selector does
    // not send the same choice again.
    _current = _new;
}

void EditProfileViewController::SaveAvatarAndHideSelector() {
    SaveIfChanged();
    SetPageButtonsInteractable(true);
    Slide(false);
}

// Neither saves nor slides. A pending choice is not sent here, and the next ShowAvatarSelector
// overwrites it.
void EditProfileViewController::HideSelectorInstant() {
    _selector->Owner().SetActive(false);
    SetPageButtonsInteractable(true);
}

void EditProfileViewController::Slide(bool show) {
    // Stops a slide still under way, so that two do not move the panel at once.
    StopRoutine(_sliding);
    // Hiding takes effect on input at once, so a tap during the slide does not close the selector
    // twice.
    _selector->SetInteractable(show);
    _sliding = UiTools::GenericTween(*this, 0.2f, [this, show](float phase) {
        engine::Transform& panel = _bottomPanel->Transform();
        // At phase 0.25 a panel 400 high stands at -300 when opening and at -100 when closing. The
        // selector is switched off only at the end, so the slide stays visible.
        panel.SetAnchoredPosition({0, -panel.Size().y * (show ? 1 - phase : phase)});
        if (!show && phase >= 1) _selector->Owner().SetActive(false);
    });
}

void EditProfileViewController::SetPageButtonsInteractable(bool interactable) {
    for (const auto& button : _changeAvatarButtons) button->SetInteractable(interactable);
    _editNameButton->SetInteractable(interactable);
}

// ---- the tiles ----

void EditProfileViewController::RefreshProfileSelector() {
    if (_selector->Owner().Active()) OnTabSwitched(_tabs->CurrentTab);
}

void EditProfileViewController::OnTabSwitched(TabType tab) {
    Grid::Configurations tiles;
    for (const std::string& id : OfferedIds(tab)) tiles.emplace_back(id, MakeTile(tab, id));
    // A single background or pin is no choice, so a text replaces the list. Avatars are always
    // listed.
    const bool nothingToChoose = tab != TabType::ProfileAvatars && tiles.size() == 1;
    _scroll->Owner().SetActive(!nothingToChoose);
    _moreItemsText->Owner().SetActive(nothingToChoose);
    _moreItemsText->SetKey(_activity->IsAvatarShopEnabled() ? "editprofile.avatar.get_more" : "inventory.noitems");
    Grid::CreateOrUpdate(_grid, tiles, _scroll->Owner(), *_scroll->Content);
    _scroll->SetVerticalPosition(1);
}

std::vector<std::string> EditProfileViewController::OfferedIds(TabType tab) const {
    const ProfileState& owned = *_activity->Progress().Profile;
    const ProfileConfiguration& all = *_activity->Progress().Config->Profile;
    if (tab == TabType::ProfileAvatars)
        return OwnedThenFree(owned.OwnedAvatars, all.Avatars, &AvatarConfiguration::Unlockable);
    if (tab == TabType::ProfilePins)
        return OwnedThenFree(owned.OwnedAvatarPins, all.AvatarPins, &AvatarPinConfiguration::CanBePurchased);
    // Any tab other than avatars and pins gets backgrounds, as in MakeTile and ChosenId.
    return OwnedThenFree(owned.OwnedAvatarBackgrounds, all.AvatarBackgrounds,
                         &AvatarBackgroundConfiguration::CanBePurchased);
}

AvatarSelectionItemConfig EditProfileViewController::MakeTile(TabType tab, const std::string& id) {
    const AvatarsClientConfiguration& looks = _activity->Looks();
    EntityHighlightManager& marks = _activity->HighlightManager();
    AvatarSelectionItemConfig tile;
    tile.Id = id;
    tile.CurrentSelection = ChosenId(tab);
    tile.OnClick = [this, tab](const std::string& chosen) { Choose(tab, chosen); };
    if (tab == TabType::ProfileAvatars) {
        tile.TileTemplate = &_avatarTile->Root();
        tile.Sprite = looks.GetAvatarCharacter(id);
        tile.Background = looks.GetAvatarBackground(_current.BackgroundId);
        // The mark is read before it is removed, or the tile would never look new. Marks of
        // backgrounds and pins stay until ForgetNewMarks.
        tile.IsNew = marks.IsNew(EntityType::Avatar, id);
        marks.Remove(EntityType::Avatar, id);
    } else if (tab == TabType::ProfileBackgrounds) {
        tile.TileTemplate = &_backgroundTile->Root();
        tile.Sprite = looks.GetAvatarBackground(id);
        tile.IsNew = marks.IsNew(EntityType::AvatarBackground, id);
    } else {
        tile.TileTemplate = &_pinTile->Root();
        tile.Sprite = looks.GetAvatarPin(id);
        tile.IsNew = marks.IsNew(EntityType::AvatarPin, id);
    }
    return tile;
}

// Returns a reference into _new, so that Choose can write through it as well as read.
std::string& EditProfileViewController::ChosenId(TabType tab) {
    return tab == TabType::ProfileAvatars ? _new.AvatarId
           : tab == TabType::ProfilePins  ? _new.PinId
                                          : _new.BackgroundId;
}

void EditProfileViewController::Choose(TabType tab, const std::string& id) {
    ChosenId(tab) = id;
    ShowPreview(_new);
    Grid::Configurations tiles;
    for (const Grid::Item& item : _grid->Items()) {
        // The existing configurations are reused with only the selection changed. Building them
        // through MakeTile would lose the "new" badges of avatars, whose marks are already
        // removed.
        tiles.emplace_back(item.Name, item.Configuration).second.CurrentSelection = ChosenId(tab);
    }
    _grid->UpdateConfigurations(tiles);
}

void EditProfileViewController::UpdateNewIndicators() {
    // Button i belongs to AvatarPartTypes[i], so the buttons must keep that order and not
    // outnumber the types.
    for (size_t i = 0; i < _tabButtons.size(); i++)
        _tabButtons[i]->Indicator().SetCount(_activity->HighlightManager().Count(AvatarPartTypes[i]));
}

void EditProfileViewController::ForgetNewMarks() {
    if (!_activity->IsAvatarBackgroundsAndPinsEnabled()) return;
    for (const EntityType type : AvatarPartTypes) _activity->HighlightManager().Clear(type);
    // Follows the clearing, so that the tab counts are read without the old marks.
    UpdateNewIndicators();
}

void EditProfileViewController::OnFrame() {
    // There is no grid until a tab has first been filled.
    if (_grid && _selector->Owner().Active()) _grid->Update();
}

}  // namespace morvik
