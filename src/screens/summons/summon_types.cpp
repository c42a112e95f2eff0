/*
 * Registers the summon screens, their components and their data file with the engine in one call.
 * Activities go to the screen table, views and widgets to the component types. Each screen is
 * followed by its view controller and then by the widgets that belong with it. SummonScreen is not
 * in the list, being the base of screens and not one to open.
 */
#include "screens/summons/preview/item_preview.h"
#include "screens/summons/reveal/summon_activity.h"
#include "screens/summons/reveal/summon_claim_activity.h"
#include "screens/summons/reveal/summon_intro_activity.h"
#include "screens/summons/reveal/summon_view_controller.h"
#include "screens/summons/selection/monthly_hero_entry.h"
#include "screens/summons/selection/promo_activity.h"
#include "screens/summons/selection/summon_selection_activity.h"
#include "screens/summons/selection/summon_selection_item_view.h"
#include "screens/summons/showcase/showcase_widgets.h"
#include "screens/summons/showcase/summon_showcase_activity.h"
#include "screens/summons/showcase/summon_showcase_view_controller.h"
#include "screens/summons/summon_client_configuration.h"
#include "ui/stack/screen_table.h"

namespace morvik {

void RegisterSummonTypes() {
    using engine::ComponentType;
    // SummonScreen loads this file the first time a screen asks for its looks, so its type has to
    // be known before any summon screen opens.
    engine::DataFile::Register<SummonClientConfiguration>();
    ComponentType::Register<ItemPreviewComponent>();
    ComponentType::Register<ItemPreviewSelector>();

    ScreenTable::AddScreen<SummonSelectionActivity>();
    ComponentType::Register<SummonSelectionViewController>();
    ComponentType::Register<SummonSelectionItemView>();
    ComponentType::Register<MonthlyHeroEntry>();
    ScreenTable::AddScreen<PromoActivity>();
    ComponentType::Register<PromoViewController>();

    ScreenTable::AddScreen<SummonShowcaseActivity>();
    ComponentType::Register<SummonShowcaseViewController>();
    // The showcase's view controller holds these three kinds of widgets by handle; a new kind of
    // widget needs its own line here as well.
    ComponentType::Register<SummonChestProgressBar>();
    ComponentType::Register<BattleStat>();
    ComponentType::Register<FeaturedHeroSummonViewPortrait>();

    ScreenTable::AddScreen<SummonIntroActivity>();
    ComponentType::Register<SummonIntroViewController>();
    ScreenTable::AddScreen<SummonActivity>();
    ComponentType::Register<SummonViewController>();
    ComponentType::Register<SummonEntity>();
    ComponentType::Register<SummonFanfare>();
    ScreenTable::AddScreen<SummonClaimActivity>();
    ComponentType::Register<SummonClaimViewController>();
    ComponentType::Register<SummonClaimItem>();
}

}  // namespace morvik
