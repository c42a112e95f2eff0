/*
 * Registers this folder's component types one by one, so a new component needs a line of its own
 * here before scenes can use it.
 */
#include "client/runtime/runtime.h"

#include "client/runtime/logging_service.h"
#include "client/runtime/registry.h"
#include "client/runtime/task.h"
#include "client/runtime/time_provider.h"

namespace morvik {

void RegisterRuntimeTypes() {
    using engine::ComponentType;
    ComponentType::Register<Registry>();
    ComponentType::Register<LoggingService>();
    ComponentType::Register<TaskManager>();
    ComponentType::Register<TimeProvider>();
}

}  // namespace morvik
