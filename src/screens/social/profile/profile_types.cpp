#include "screens/social/profile/commander_info.h"
#include "screens/social/profile/name_change_dialog.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterProfileTypes() {
    using engine::ComponentType;
    ComponentType::Register<ProfileAvatar>();
    ComponentType::Register<AvatarFullPreview>();
    ComponentType::Register<AvatarSelectionButton>();
    ComponentType::Register<CommanderInfoView>();

    ScreenTable::AddScreen<CommanderInfoActivity>();
    ScreenTable::AddDialog<NameChangeDialog>();
}

}  // namespace morvik
