/*
 * Loads the looks of battles, items and the shop one after the other, before they are needed.
 * WarmUpLooks reads a file over several frames and then has the configuration manager take it up.
 */
#include "screens/startup/warm_up.h"

#include "client/content/lazy_resource.h"
#include "client/progress/configuration_manager.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// The file is held until the manager has asked for it, and so is not read twice.
template <class Looks>
Routine WarmUpLooks(engine::Handle<ActivityManager> manager, std::string path,
                    const Looks& (ConfigurationManager::*keep)()) {
    // The path and the manager come in by value, since the routine goes on after its caller's
    // arguments are gone.
    LazyResource<Looks> file(std::move(path));
    co_yield file.WarmUpRoutine();
    (manager->Configurations().*keep)();
}

}  // namespace

Routine WarmUpResourcesRoutine(engine::Handle<ActivityManager> manager) {
    co_yield WarmUpLooks(manager, "Configuration/BattleConfig", &ConfigurationManager::BattleClientConfiguration);
    // Has to follow the line above, which has already brought in the configuration that is asked
    // for here.
    co_yield manager->Configurations().BattleClientConfiguration().WarmUpRoutine();
    co_yield WarmUpLooks(manager, "Configuration/ItemsConfig", &ConfigurationManager::ItemsConfiguration);
    co_yield WarmUpLooks(manager, "Configuration/ShopConfig", &ConfigurationManager::ShopClientConfiguration);
}

}  // namespace morvik
