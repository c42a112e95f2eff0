/*
 * Makes the hero screens known at start: component classes go to the engine's type registry, while
 * activities and the dialog go to the screen table. The two groups are separate, so a new view or
 * button belongs in the first and a new activity in the second.
 */
#include "screens/heroes/hero_types.h"

#include "screens/cards/card_scroller_selector.h"
#include "screens/heroes/card/hero_card_activity.h"
#include "screens/heroes/card/hero_card_view.h"
#include "screens/heroes/costumes/costume_item_portrait.h"
#include "screens/heroes/costumes/costume_item_sorter.h"
#include "screens/heroes/costumes/costume_selector.h"
#include "screens/heroes/roster/roster_activity.h"
#include "screens/heroes/roster/roster_view_controller.h"
#include "screens/heroes/talents/hero_talent_activity.h"
#include "screens/heroes/talents/hero_talent_view_controller.h"
#include "screens/heroes/talents/special_skill_learn_activity.h"
#include "screens/heroes/talents/talents_reset_dialog.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterHeroTypes() {
    using engine::ComponentType;
    // Some of these classes, such as HeroTalentButton, have no header of their own name in the
    // list above.
    ComponentType::Register<CardScrollerSelector>();
    ComponentType::Register<CostumeItemPortrait>();
    ComponentType::Register<CostumeItemPortraitGridItem>();
    ComponentType::Register<CostumeItemSorter>();
    ComponentType::Register<CostumeSelector>();
    ComponentType::Register<HeroCardView>();
    ComponentType::Register<HeroTalentButton>();
    ComponentType::Register<HeroTalentViewController>();
    ComponentType::Register<RosterViewController>();
    ComponentType::Register<SpecialSkillLearnViewController>();

    // Full activities and dialogs enter the table through different calls. StartRosterActivity,
    // for one, later asks the activity manager for its screen by the class registered here.
    ScreenTable::AddScreen<HeroCardActivity>();
    ScreenTable::AddScreen<HeroTalentActivity>();
    ScreenTable::AddScreen<RosterActivity>();
    ScreenTable::AddScreen<SpecialSkillLearnActivity>();
    ScreenTable::AddDialog<TalentsResetDialog>();
}

}  // namespace morvik
