#pragma once

#include "core/json/json_handler.h"
#include "net/messages/message.h"
#include "net/messages/messages.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/social/alliance/alliance_member.h"
#include "tests/rules/sample_state.h"

namespace morvik {

// A player of an alliance, with heroes to fight with.
struct Squad {
    AllianceMember Member;
    std::shared_ptr<GameProgress> State = PlayerAfterOnboarding();

    explicit Squad(const std::string& id) {
        Member.Id = id;
        Member.Name = "Major " + id;
    }

    // Five heroes that have not been in a team before.
    std::vector<TeamMemberDefinition> Recruit(bool fullyUpgraded) {
        std::vector<TeamMemberDefinition> team;
        for (const char* hero :
             {"tank_commander", "ghillie_marksman", "arctic_commando", "tesla_professor", "spy_mistress"}) {
            team.emplace_back().OwnedHeroId = State->Heroes->AddHero(hero, {}, false, fullyUpgraded);
        }
        return team;
    }

    // Starts a battle, lets it play itself and finishes it.
    template <class Result>
    Result Fight(StartBattleOperation& start) {
        State->Apply(start);
        BattleData& battle = *State->Battling->BattleData;
        battle.InitLogicIfNeeded(State->Config);
        AutoPlayer::PlayToTheEnd(battle);
        FinishBattleOperation finish;
        State->Apply(finish);
        return dynamic_cast<const Result&>(*finish.BattleResult);
    }
};

// As the other end reads it.
template <class T>
std::shared_ptr<T> Transmit(const T& message) {
    RegisterMessages();
    return std::dynamic_pointer_cast<T>(
        JsonHandler::Read<std::shared_ptr<ServerToClientMessage>>(JsonHandler::Write(message)));
}

}  // namespace morvik
