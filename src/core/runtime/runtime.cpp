/*
 * Makes Registry, LoggingService, TaskManager and TimeProvider known to the engine's
 * ComponentType, in this order, with one Register call for each.
 */
#include "core/runtime/runtime.h"

#include "core/runtime/logging_service.h"
#include "core/runtime/registry.h"
#include "core/runtime/task.h"
#include "core/runtime/time_provider.h"

namespace morvik {

void RegisterRuntimeTypes() {
    using engine::ComponentType;
    ComponentType::Register<Registry>();
    ComponentType::Register<LoggingService>();
    ComponentType::Register<TaskManager>();
    ComponentType::Register<TimeProvider>();
}

}  // namespace morvik
