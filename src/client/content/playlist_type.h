#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The music that a screen or a step of a story asks for.
MORVIK_ENUM(PlaylistType, None, SameAsPrevious, Menu, Battle, Quests, Events, SpecialQuestEvent, CyberMonday,
            MonsterIslandMap, MonsterIslandBattle, MusicEventBattle)

}  // namespace morvik
