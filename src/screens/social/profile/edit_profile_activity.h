/*
 * Declares the profile page and the data its avatar selector works with. The activity gives access
 * to progress, looks and settings and does the saving; the view reaches these through its activity
 * handle. One view class serves both the page and the selector that slides over it, so the two
 * share the preview and the current choice.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/collections/grid.h"
#include "engine/scene/component.h"
#include "engine/scene/handle.h"
#include "engine/scene/object.h"
#include "rules/common/text_key.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/lists/pooled_grid_scroll.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace engine {
class ScrollView;
class Slider;
}  // namespace engine
class ActivityLayout;
class AllianceManager;
class AvatarFullPreview;
class AvatarsClientConfiguration;
class CustomButton;
class EntityHighlightManager;
class GameProgress;
class GameProgressManager;
class StyledText;
class TabButton;
class Tabs;
class ToggleButton;

class EditProfileViewController;

// What the avatar selector chooses.
struct AvatarChoice {
    // Ids, not the looks themselves; the preview looks them up in the avatars configuration. A pin
    // id equal to the default one means that no pin is shown.
    std::string AvatarId, BackgroundId, PinId;
    bool ValorFrameShown = false;

    // Compares the three ids and the frame flag, so a change to the frame alone already makes two
    // choices differ.
    bool operator==(const AvatarChoice&) const = default;
};

// The player's own page: name, level, look and records.
class EditProfileActivity : public Activity {
public:
    std::string Name() const override { return "EditProfile"; }
    bool IsFullScreen() const override { return true; }

    // Returns a reference into the progress manager's current progress and makes no copy.
    const GameProgress& Progress() const;
    const AvatarsClientConfiguration& Looks();
    EntityHighlightManager& HighlightManager() const;
    bool IsAvatarShopEnabled() const;
    bool IsAvatarBackgroundsAndPinsEnabled() const;

    // Writes the given choice without comparing it with the saved one, so a caller that wants to
    // skip needless saves has to compare first.
    void SaveAvatar(const AvatarChoice& choice);

    void Enter() override;
    void Resume() override;
    void Leave() override;
    bool HandleBackAction() override;

private:
    engine::Handle<EditProfileViewController> _view;
    engine::Handle<GameProgressManager> _progressManager;
    engine::Handle<AllianceManager> _allianceManager;
    engine::Handle<EntityHighlightManager> _highlightManager;
    // Runs from Enter to Leave; its handler uses the view.
    Subscription _purchases;

    COMPONENT(EditProfileActivity, Activity)
};

// The widgets of the page and of the selector. Prepare must run before the other methods that use
// the activity, because it sets the handle they go through.
class EditProfileViewController : public engine::Component {
public:
    // ---- the page (edit_profile_activity.cpp) ----

    void Prepare(EditProfileActivity& activity);
    void RefreshName();

    // ---- the selector, which slides up over it (avatar_selector.cpp) ----

    void HideSelectorInstant();
    // Also called by the activity when an avatar, a pin or a background has been bought while the
    // page is open.
    void RefreshProfileSelector();
    // Called on leaving the page, after the selector has been hidden.
    void ForgetNewMarks();

    void OnFrame() override;

private:
    using Grid = PooledGridScroll<AvatarSelectionItemConfig, AvatarSelectionButton>;

    void UpdateXp();
    void ShowPreview(const AvatarChoice& choice);
    // The row must be a child of the statistics object and hold a "Value" text of its own.
    void ShowStatistic(const char* row, const TextKey& value);
    void ShowStatistics();
    void ShowStoryProgress();

    void PrepareSelector();
    AvatarChoice SavedChoice() const;
    void ShowAvatarSelector();
    void SaveIfChanged();
    void SaveAvatarAndHideSelector();
    void Slide(bool show);
    void SetPageButtonsInteractable(bool interactable);
    void OnTabSwitched(TabType tab);
    std::vector<std::string> OfferedIds(TabType tab) const;
    AvatarSelectionItemConfig MakeTile(TabType tab, const std::string& id);
    // Gives a reference to the string and no copy, so assigning to the result changes the string
    // itself.
    std::string& ChosenId(TabType tab);
    void Choose(TabType tab, const std::string& id);
    void UpdateNewIndicators();

    engine::Handle<EditProfileActivity> _activity;
    engine::Handle<ActivityLayout> _layout;
    engine::Handle<StyledText> _name, _level, _xpInfo, _xpText;
    engine::Handle<engine::Slider> _xpBar;
    engine::Handle<AvatarFullPreview> _preview;
    engine::Handle<CustomButton> _editNameButton, _shopButton;
    std::vector<engine::Handle<CustomButton>> _changeAvatarButtons;
    // The row "StrongestTitan" also needs a "Stars" text, and the second season's two rows are
    // switched on and off as a whole.
    engine::Handle<engine::Object> _statistics;  // its rows are found by their names

    engine::Handle<CustomButton> _selector, _doneButton;
    engine::Handle<engine::Object> _bottomPanel;
    engine::Handle<Tabs> _tabs;
    std::vector<engine::Handle<TabButton>> _tabButtons;
    engine::Handle<engine::ScrollView> _scroll;
    engine::Handle<StyledText> _moreItemsText;
    engine::Handle<ToggleButton> _valorToggle;
    TemplateRef _avatarTile, _backgroundTile, _pinTile;
    // Owned here, so replacing or resetting the pointer destroys the grid before it.
    std::unique_ptr<Grid> _grid;  // of the open tab
    AvatarChoice _current, _new;  // as it is saved, and as it is chosen
    engine::RoutineHandle _sliding;
    Subscription _tabSwitches;

    COMPONENT(EditProfileViewController, engine::Component)
};

}  // namespace morvik
