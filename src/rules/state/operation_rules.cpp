#include "rules/state/operation_rules.h"

#include "rules/battle/board/records/battle_action.h"
#include "rules/battle/kind_configuration.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/events/event_operations.h"
#include "rules/events/events_state.h"
#include "rules/hexmap/hex_map_operations.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_operations.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/minigames/mini_game_operations.h"
#include "rules/minigames/mini_game_state.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/model/base/building_state.h"
#include "rules/model/heroes/hero_operations.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/teams/team_operations.h"
#include "rules/model/weapons/weapon_operations.h"
#include "rules/pvp/pvp_event_operations.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/social/alliance/alliance_operations.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/social/invites/virality_operations.h"
#include "rules/social/invites/virality_state.h"
#include "rules/social/profile/profile_operations.h"
#include "rules/state/consent/consent_operations.h"
#include "rules/state/consent/consent_states.h"
#include "rules/state/pending_operation.h"
#include "rules/state/root_pending_operations.h"
#include "rules/tutorial/tutorial_operations.h"

namespace morvik {

// Each feature's operations, in the order of OperationType: the state itself, resources and refills, purchases,
// lotteries and offers, the profile, tutorials, battles, teams, heroes, the casino, weapons, buildings, the forge, the
// training camp, the weaponsmith, the bank, missions, the inbox, quests, events, tournaments, the hex map, costumes,
// consent, invites, raid seasons, the piggy bank, challenge seasons, the minigame. A feature joins with one line.
OperationRules::OperationRules() {
    AddRootOperations(*this);
    AddRootPendingOperations();
    AddBattleActionTypes();
    AddBattleKinds();
    AddBattleOperations(*this);
    AddTeamOperations(*this);
    AddHeroOperations(*this);
    AddWeaponOperations(*this);
    AddEventOperations(*this);
    AddPvpEventOperations(*this);
    AddAllianceTypes();
    AddHexMapOperations(*this);
    AddRaidSeasonOperations(*this);
    AddChallengeSeasonOperations(*this);
    AddConsentOperations(*this);
    AddInviteOperations(*this);
    AddMiniGameOperations(*this);
    AddItemConfigurations();
    AddItemOperations(*this);
    AddBuildingKinds();
    AddBaseOperations(*this);
    AddProductionOperations(*this);
    AddRewardOperations(*this);
    AddProfileOperations(*this);
    AddTutorialOperations(*this);
    AddMapOperations(*this);
    AddLevelProperties();
    AddMissionOperations(*this);
    AddInboxOperations(*this);
    AddQuestOperations(*this);
    AddShopOperations(*this);
}

OperationRules& OperationRules::Instance() {
    static OperationRules rules;
    return rules;
}

OperationResult OperationRules::Apply(GameProgress& state, Operation& operation) const {
    const auto rule = _rules.find(operation.OperationType());
    if (rule == _rules.end()) {
        throw GameLogicException("Unsupported operation type " + NameOf(operation.OperationType()));
    }
    return rule->second(state, operation);
}

}  // namespace morvik
