/*
 * Registers the component with an empty field list, as the class declares no fields to bind or
 * inject.
 */
#include "ui/presentation/portraits/hero_improved_stats.h"

#include "client/content/localisation/language.h"
#include "client/runtime/inject.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(HeroImprovedStats) = {};

}  // namespace morvik
