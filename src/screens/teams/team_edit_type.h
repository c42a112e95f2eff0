#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// What a team is being chosen for.
MORVIK_ENUM(TeamEditType, PveBattlePreparation, TitanBattlePreparation, QuestBattlePreparation, EventBattlePreparation,
            OnlyEditTeam, EditRaidsAttackTeam, EditRaidsDefenseTeam, AllianceWarAttackTeam, AllianceWarDefenseTeam,
            EditPvpEventDefenseTeam, EditPvpEventAttackTeam, LegendsQuestBattlePreparation, HexMapAttackTeam)

}  // namespace morvik
