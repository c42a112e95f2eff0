/*
 * Makes the profile screens known to the engine and to the screen stack, in one function that
 * keeps no state. Widgets, list rows, view controllers and the recent-activity manager are
 * registered as component types, activities go into the screen table as screens, and dialogs as
 * dialogs.
 */
#include "screens/social/profile/avatar_offer_dialog.h"
#include "screens/social/profile/commander_info.h"
#include "screens/social/profile/edit_profile_activity.h"
#include "screens/social/profile/name_change_dialog.h"
#include "screens/social/profile/player_info_activity.h"
#include "screens/social/profile/profile_avatar.h"
#include "screens/social/profile/recent_activity.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterProfileTypes() {
    using engine::ComponentType;
    ComponentType::Register<ProfileAvatar>();
    ComponentType::Register<AvatarFullPreview>();
    ComponentType::Register<AvatarSelectionButton>();
    ComponentType::Register<CommanderInfoView>();

    ComponentType::Register<AvatarShopButton>();
    ComponentType::Register<AvatarShopItem>();
    ComponentType::Register<EditProfileViewController>();
    ComponentType::Register<PlayerInfoViewController>();
    ComponentType::Register<RecentActivityItem>();
    // The manager is a component too; ShowRecentActivityDialog and the "more" row get it from the
    // Registry by its type.
    ComponentType::Register<RecentActivityManager>();
    ScreenTable::AddScreen<CommanderInfoActivity>();
    ScreenTable::AddScreen<EditProfileActivity>();
    ScreenTable::AddScreen<PlayerInfoActivity>();
    ScreenTable::AddDialog<AvatarOfferDialog>();
    ScreenTable::AddDialog<RecentActivityDialog>();
    ScreenTable::AddDialog<NameChangeDialog>();
}

}  // namespace morvik
