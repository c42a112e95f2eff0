#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "rules/common/rules_clock.h"
#include "server/hexmap/hex_map_controller.h"

namespace morvik {

class AllianceRecord;
class GenericEventDefinition;
class HexMapConfiguration;
class ServerPlayer;
class ServerTables;
class World;

// One alliance's map, from the event's announcement to the end of its aftermath.
class ExpeditionRecord {
public:
    int32_t AllianceId = 0;
    std::shared_ptr<HexMapState> Map;  // always the server's kind
    std::vector<std::string>
        RefusedBattles;  // of these players: their state has a battle that the map knows nothing of
    int64_t NextMadeUpTurn = 0;
    // When all made-up members were too tired for anything. Not stored.
    int64_t MadeUpRestUntil = 0;
    IndexedDictionary<std::string, std::shared_ptr<FinishHexMapBattleNotification>> LastBattles;  // see the push

    HexMapPersistedState& Stored() const { return static_cast<HexMapPersistedState&>(*Map); }

    MODEL(ExpeditionRecord)
};

class ExpeditionDirectory {
public:
    std::vector<std::shared_ptr<ExpeditionRecord>> Records;
    bool MadeUpMembersRest = false;

    static ExpeditionDirectory& Of(World& world);
    std::shared_ptr<ExpeditionRecord> Find(int32_t allianceId) const;
    // Those of that event and difficulty that have points, the best first.
    std::vector<std::shared_ptr<ExpeditionRecord>> Ranking(int64_t startTime, int32_t difficulty) const;
    int32_t RankOf(const ExpeditionRecord& record) const;  // 0 without points

    MODEL(ExpeditionDirectory)
};

// Runs a record's map for the request, tick or command at hand, by the world's clock and newest rules.
class Expedition : IHexMapControllerContext {
public:
    Expedition(World& world, std::shared_ptr<ExpeditionRecord> record);
    static std::unique_ptr<Expedition> Of(World& world, const ServerPlayer& player);  // none: his alliance has no map
    // The one on which he is in a fight, though he may have left the alliance since its end; else that of his alliance.
    static std::unique_ptr<Expedition> FoughtOnBy(World& world, const ServerPlayer& player);

    const std::shared_ptr<ExpeditionRecord> Record;
    HexMapPersistedState& Map;
    HexMapController Controller;

    const HexMapConfiguration& Rules() const;
    void Enlist(ServerPlayer& member);
    void PushMap(const ServerPlayer& member);
    void PushMapToAll();

private:
    void FollowRules();

    void SendMessage(const std::string& playerId, const HexMapServerToClientMessage& message) override;
    void SendMessageToAll(const HexMapServerToClientMessage& message) override;
    void SendAllianceEvent(const std::string& eventType, const std::string& text) override;
    void RequestImmediateSave() override {}  // the world stores all before any message leaves
    void LogDebug(const std::string& message) override;
    void LogWarning(const std::string& message) override;

    World& _world;
    AllianceRecord& _alliance;
    RulesClock _now;
};

void CountLateBattles(World& world, Expedition& expedition);  // before any tick of the controller, which drops them
// Makes the maps that are due, lets time pass on all, rewards those that are over and forgets the old ones.
void TendExpeditions(World& world);

// One deed of a made-up member who can do any: a fight, a chest or a walk. False when all are too tired.
bool PlayMadeUpExplorer(World& world, const std::shared_ptr<ExpeditionRecord>& record);
void AddMadeUpExplorers(ServerTables& tables);

void AddExpeditionLife(ServerTables& tables);
void AddHexMapCommands(ServerTables& tables);

}  // namespace morvik
