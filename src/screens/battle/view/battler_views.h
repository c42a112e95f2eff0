#pragma once

// The views that stand on the battle's screen.
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/enemies/titan_enemy.h"
#include "screens/battle_views/texts/combo_text.h"
#include "screens/battle_views/texts/damage_text.h"
