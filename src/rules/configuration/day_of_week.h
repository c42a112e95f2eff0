/*
 * Names the days of the week as one enumeration, Sunday first.
 */
#pragma once

#include "core/json/enum_names.h"

namespace morvik {

MORVIK_ENUM(DayOfWeek, Sunday, Monday, Tuesday, Wednesday, Thursday, Friday, Saturday)

}  // namespace morvik
