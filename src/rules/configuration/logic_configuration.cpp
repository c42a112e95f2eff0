#include "rules/configuration/logic_configuration.h"

#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/legal_configuration.h"
#include "rules/configuration/part_configurations.h"
#include "rules/configuration/schedules.h"
#include "rules/model/base/base_state.h"
#include "rules/model/level/progression_state.h"

namespace morvik {

// A feature's section joins by a line in the members, and where it has one in Init(). The complete orders:
//
// Members:
//     events, tournaments, progression, profile, missions, quests, challenge seasons, battle, raids, base, map,
//     inventory, forge, training camp, casino, watchtower, bank, weaponsmith, shop, alliance, PvE energy, PvP energy,
//     video ads, levels of heroes, levels of weapons, hero ascension, hero classes, costumes, initial gems, chat,
//     invites, social network, adverts, mail expiration, default, legal, schedules, minigame, addresses of pages.
//     Battle, shop, map and quests travel as parts of their own and are optional here.
//
// Init:
//     map, battle, forge, training camp, weaponsmith, hero ascension, levels of weapons, hero classes, shop, quests,
//     missions, schedules;
//     checked after that: map, raids, inventory, hero classes, progression, events, battle, tournaments;
//     then the schedules once more.

MODEL_MEMBERS(LogicConfiguration) = {
    MEMBER(Progression),
    MEMBER(Quests, Optional),
    MEMBER(Battle, Optional),
    MEMBER(Base),
    MEMBER(Map, Optional),
    MEMBER(Shop, Optional),
    MEMBER(Alliance),
    MEMBER(PveEnergy),
    MEMBER(PvpEnergy),
    MEMBER(VideoAds),
    MEMBER(InitialGemAmount),
    MEMBER(IsDefault, Optional),
    MEMBER(Legal),
    MEMBER(SchedulesGlobalConfig),
};

LogicConfiguration::LogicConfiguration() = default;
LogicConfiguration::~LogicConfiguration() = default;

void LogicConfiguration::Init() {
    if (!Quests || IsDefault) return;
    SchedulesGlobalConfig->Init(*this);
}

}  // namespace morvik
