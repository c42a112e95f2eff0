#pragma once

#include "client/runtime/zor_behaviour.h"
#include "engine/scene/field_types.h"

// Fields of a ZorBehaviour that the registry fills. They are no part of templates and copies.

#define INJECT_AS(Name, FlagName)                                                            \
    ::morvik::engine::MakeField<decltype(FieldSelf::Name)>(#Name, offsetof(FieldSelf, Name), \
                                                           ::morvik::engine::FieldFlag::FlagName)
#define INJECT(Name) INJECT_AS(Name, Injected)
#define INJECT_OPTIONAL(Name) INJECT_AS(Name, InitializationOptional)
