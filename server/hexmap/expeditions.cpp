/*
 * Carries each alliance's island map through its event: made when the event is due, ticked while
 * it runs, rewarded once it is over and then forgotten. The records live in the directory, which
 * the world shares; an Expedition is a short-lived wrapper that puts a controller on one record's
 * map and, on construction, first brings that map up to date with the world's players and rules.
 * What the controller has to say comes back through the Send methods and goes out through the
 * world or the alliance. TendExpeditions drives it all from the server's tick in a fixed order:
 * time, rewards, forgetting, new maps. The map's Finished and Rewarded flags lead a record from
 * one stage to the next, while changes in an alliance and players who come or go enter through the
 * hooks set at the end.
 */
#include "server/hexmap/expeditions.h"

#include <algorithm>

#include "core/support/logging.h"
#include "rules/battle/modes/hex_map_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_operations.h"
#include "server/alliance/alliances.h"
#include "server/alliance/titans/titans.h"
#include "server/battle/battle_answers.h"
#include "server/each_apart.h"
#include "server/public_data.h"
#include "server/server_tables.h"

namespace morvik {

// Of a player.
class IslandNote {
public:
    int64_t RewardsOfEvent = 0;  // by its start: the last that he was sent

    MODEL(IslandNote)
};

MODEL_MEMBERS(IslandNote) = {MEMBER(RewardsOfEvent)};
MODEL_MEMBERS(ExpeditionRecord) = {MEMBER(AllianceId), MEMBER(Map), MEMBER(RefusedBattles), MEMBER(NextMadeUpTurn),
                                   MEMBER(LastBattles, OrEmpty)};
MODEL_MEMBERS(ExpeditionDirectory) = {MEMBER(Records), MEMBER(MadeUpMembersRest)};

// ---- the directory ----

ExpeditionDirectory& ExpeditionDirectory::Of(World& world) { return world.Shared<ExpeditionDirectory>(); }

// Takes the first match, which suffices because TendExpeditions begins a map only for an alliance
// that has none here. Null is an ordinary answer: the alliance has no map at present.
std::shared_ptr<ExpeditionRecord> ExpeditionDirectory::Find(int32_t allianceId) const {
    const auto found = std::ranges::find(Records, allianceId, &ExpeditionRecord::AllianceId);
    return found == Records.end() ? nullptr : *found;
}

std::vector<std::shared_ptr<ExpeditionRecord>> ExpeditionDirectory::Ranking(int64_t startTime,
                                                                            int32_t difficulty) const {
    // Maps without points are left out altogether, which is why RankOf may fail to find its record
    // and answers 0.
    auto rivals = GLH::Where(Records, [&](const auto& record) {
        const HexMapState& map = *record->Map;
        return map.StartTime == startTime && map.Difficulty == difficulty && map.GetTotalPoints() > 0;
    });
    // The stable sort keeps equals in the order of Records, so ranks do not jump between two
    // calls. Points of 50, 80, 0 and 50 give 80, the first 50, then the second 50.
    std::stable_sort(rivals.begin(), rivals.end(),
                     [](const auto& a, const auto& b) { return a->Map->GetTotalPoints() > b->Map->GetTotalPoints(); });
    return rivals;
}

int32_t ExpeditionDirectory::RankOf(const ExpeditionRecord& record) const {
    const auto rivals = Ranking(record.Map->StartTime, record.Map->Difficulty);
    const auto found = std::ranges::find(rivals, record.AllianceId, &ExpeditionRecord::AllianceId);
    // The position counts from 0, the rank from 1. Equal points do not share a rank: in a ranking
    // of 80, 50 and 50 the last one gets 3.
    return found == rivals.end() ? 0 : static_cast<int32_t>(found - rivals.begin()) + 1;
}

// ---- one map ----

Expedition::Expedition(World& world, std::shared_ptr<ExpeditionRecord> record)
    : Record(std::move(record)),
      Map(Record->Stored()),
      Controller(*this, {Record->Map, &Map}, world.Rules()),
      _world(world),
      _alliance(Present(Alliances(world).Find(Record->AllianceId))),
      _now(world.Now()) {
    // The flags in the record may date from an earlier request, so they are taken anew from the
    // world each time. An explorer whom the world does not know counts as offline.
    for (const auto& [id, explorer] : Map.Players) {
        const ServerPlayer* player = world.FindPlayer(id);
        explorer->IsOnline = player && player->Online;
    }
    // Comes last, since it may push the map, and the push needs the alliance and should show who
    // is online now.
    FollowRules();
}

// An event may be moved, or made longer or shorter, while it is on.
void Expedition::FollowRules() {
    const LogicConfiguration& rules = *_world.Rules();
    bool changed = Map.ReplaceWhatHasGone(rules);
    const GenericEventDefinition* run = rules.Events->GetRunBegunAt(Map.EventId.value_or(""), Map.StartTime);
    // A finished map keeps its dates, so a calendar that still has the event running cannot open
    // it again; EndExpeditionsNow depends on this. For a map that goes from 1000 to 1500 while the
    // calendar now ends the run at 1700, the start stays and the duration becomes 700.
    if (run && !Map.Finished && (run->StartTime() != Map.StartTime || run->EndTime() != Map.EndTime())) {
        Map.StartTime = run->StartTime();
        Map.Duration = run->EndTime() - run->StartTime();
        Map.RewardingStartTime = run->QuarantineEndTime;
        changed = true;
    }
    if (changed) PushMapToAll();
}

std::unique_ptr<Expedition> Expedition::Of(World& world, const ServerPlayer& player) {
    const AllianceRecord* alliance = Alliances(world).Of(player);
    const auto record = alliance ? ExpeditionDirectory::Of(world).Find(alliance->Id) : nullptr;
    return record ? std::make_unique<Expedition>(world, record) : nullptr;
}

std::unique_ptr<Expedition> Expedition::FoughtOnBy(World& world, const ServerPlayer& player) {
    // Found by the open battle and not by membership, so the result reaches the map on which the
    // fight began. Once the controller has dropped that battle, the search falls through to the
    // map of his present alliance.
    for (const auto& record : ExpeditionDirectory::Of(world).Records) {
        if (record->Stored().CurrentBattles.ContainsKey(player.PlayerId))
            return std::make_unique<Expedition>(world, record);
    }
    return Of(world, player);
}

const HexMapConfiguration& Expedition::Rules() const { return *_world.Rules()->Events->HexMap; }

void Expedition::Enlist(ServerPlayer& member) {
    // Start cells are dealt out in turn by the number of explorers already there. With 3 cells and
    // 4 explorers the next one gets 4 % 3, the cell at index 1. The configuration must name at
    // least one cell, or this divides by zero.
    const int32_t start = At(Rules().StartCellIds, Map.Players.Count() % std::ssize(Rules().StartCellIds));
    HexMapPlayerState explorer(Alliances(_world).MemberOf(_alliance, member), start, Rules().MaxEnergy);
    // The constructor set this flag for those who were on the map then; a newcomer needs it set
    // here.
    explorer.IsOnline = member.Online;
    Controller.AddPlayer(explorer);
}

void Expedition::PushMap(const ServerPlayer& member) {
    if (!member.Online) return;
    HexMapPushNotification push = Controller.PlayerConnected(member.PlayerId);
    // Gives him the result of his latest fight again, in case he was away when it was sent. It is
    // repeated with each push until TryDeed removes it at his next deed on the island.
    push.LastBattle = GLH::Lookup(Record->LastBattles, member.PlayerId);
    _world.Notify(member, push);
}

void Expedition::PushMapToAll() {
    for (const ServerPlayer* member : Alliances(_world).PlayersOf(_alliance)) PushMap(*member);
}

void Expedition::SendMessage(const std::string& playerId, const HexMapServerToClientMessage& message) {
    // A message to a player whom the world does not know is dropped.
    if (const ServerPlayer* player = _world.FindPlayer(playerId)) _world.Notify(*player, message);
}

void Expedition::SendMessageToAll(const HexMapServerToClientMessage& message) {
    // A finished battle is also kept for its fighter before it goes out to all. PushMap repeats it
    // to him, and FinishMapBattle measures a late ending against it to see whether he has done
    // more since. Made-up members need neither, and a newer result replaces the older.
    const auto* battle = dynamic_cast<const FinishHexMapBattleNotification*>(&message);
    const ServerPlayer* fighter = battle ? _world.FindPlayer(battle->Player.Id) : nullptr;
    if (fighter && !fighter->IsMadeUp())
        Record->LastBattles.SetItem(fighter->PlayerId, std::make_shared<FinishHexMapBattleNotification>(*battle));
    Alliances(_world).Notify(_alliance, message);
}

void Expedition::SendAllianceEvent(const std::string& eventType, const std::string& text) {
    // With an end at 5000 and a server that wakes at 8000, the news is dated 5000; at 4000 it is
    // dated 4000. The object must stay a named local, so that it lives until Announce has
    // returned.
    const EarlierTime end(_world, std::min(_world.Now(), Map.EndTime()));  // the server may have been off
    Alliances(_world).Announce(_alliance, eventType, nullptr, nullptr, {text});
}

void Expedition::LogDebug(const std::string& message) { Logging::LogInfo(message); }
void Expedition::LogWarning(const std::string& message) { Logging::LogWarning(message); }

// ---- the course of an event ----

namespace {

constexpr int64_t SecondsToComeAboard = 86'400;  // after the start; who joins the alliance later only watches
constexpr int32_t TitanScorePerLevel = 100;

// Before an alliance's first titan, its score stands for it.
int32_t TitanLevelOf(World& world, const AllianceRecord& alliance) {
    const TitanHunt* hunt = Titans(world).Of(alliance.Id);
    // Whole-number division: a score of 1250 gives level 12, and one below 100 gives level 0.
    return hunt ? hunt->Titan.Level : alliance.TitanScore / TitanScorePerLevel;
}

// The one that runs, or else the one that is announced.
const GenericEventDefinition* DueIslandEvent(const World& world) {
    const EventsConfiguration& events = *world.Rules()->Events;
    if (!events.HexMapEnabled()) return nullptr;
    const GenericEventDefinition* running = events.GetActiveEvent(EventType::MonsterIsland, world.Now());
    // Asks which event will be on once the countdown has passed. With a countdown of 3600 seconds,
    // an event that starts at 10000 is due from 6400 on. A running event goes before an announced
    // one.
    return running ? running
                   : events.GetActiveEvent(EventType::MonsterIsland, world.Now() + events.EventCountdownDuration);
}

void BeginExpedition(World& world, const AllianceRecord& alliance, const GenericEventDefinition& event) {
    const LogicConfiguration& rules = *world.Rules();
    // A seed for each map, so alliances in the same event do not explore the same random island.
    DeterministicRandom random = DeterministicRandom::WithSeed(world.NewSeed());
    const auto record = std::make_shared<ExpeditionRecord>();
    record->AllianceId = alliance.Id;
    record->Map = std::make_shared<HexMapPersistedState>(
        *rules.Events->HexMap, *rules.Battle, event.StartTime(), event.EndTime() - event.StartTime(),
        TitanLevelOf(world, alliance), random, static_cast<int32_t>(event.StartTime()), event.QuarantineEndTime,
        event.Id);
    record->NextMadeUpTurn = event.StartTime();
    // Appended at the end, where TendExpeditions picks it up with Records.back() right after this
    // call.
    ExpeditionDirectory::Of(world).Records.push_back(record);

    Expedition expedition(world, record);
    // All members are enlisted before the one push, so the first state that anyone sees has
    // everybody in it.
    for (ServerPlayer* member : Alliances(world).PlayersOf(alliance)) expedition.Enlist(*member);
    expedition.PushMapToAll();
}

}  // namespace

// The controller drops a battle that takes too long, with all that was done in it. Whoever is still there fights on,
// for a lesson may have covered the board; whoever has not come back gets what he had done.
void CountLateBattles(World& world, Expedition& expedition) {
    // Works on a copy of the list, since finishing a battle below may take it out of
    // CurrentBattles.
    for (const HexMapCurrentBattleInfo& open : expedition.Map.CurrentBattles.Values().ToList()) {
        const auto cell = expedition.Map.GetRevealedCellWithContents(open.CellIndex);
        ServerPlayer* player = world.FindPlayer(open.AttackerId);
        if (!cell || !player || player->IsMadeUp()) continue;
        const HexMapConfiguration& rules = expedition.Rules();
        const int64_t limit = cell->HasTitan() ? rules.TitanBattleSecondsLimit : rules.HordeBattleSecondsLimit;
        // Battles that the controller would still leave open are not touched. Were the limit 90
        // and the margin 10, a battle begun at 1000 would be passed over until 1100.
        if (world.Now() - open.StartTime <= limit + HexMapController::BattleTimeOutSafetyMarginSeconds) continue;
        const auto* battle = dynamic_cast<const HexMapBattleData*>(OpenBattleOf(world, *player));
        if (!battle) continue;
        // Nobody comes back to a titan's fight so late.
        const bool isAwaited = IsAwaited(*player, *battle) && (player->Online || !cell->HasTitan());
        // Measured from the start in the player's own battle, not from the map's entry, because
        // the next line moves that entry. Measured by the entry, the extension would renew itself
        // without end.
        if (isAwaited && world.Now() - battle->StartTimeSeconds <= limit + BattleClock::Lessons) {
            // Puts the battle exactly at its limit, so the ticks that follow still find it within
            // the margin. The next round of tending comes here again for as long as the lessons'
            // allowance lasts.
            expedition.Map.CurrentBattles.Item(open.AttackerId).StartTime = world.Now() - limit;
        } else if (!battle->BattleActions.empty()) {
            // The -1 says that nobody has measured the time of the fight. A battle without a
            // single action is not counted and is left for the controller to drop.
            expedition.Controller.HandleFinishBattle(
                open.AttackerId, static_cast<const HexMapBattleResult&>(*battle->Logic->GetBattleResult()), -1);
        }
    }
}

namespace {

void LetTimePass(World& world, const std::shared_ptr<ExpeditionRecord>& record) {
    constexpr int32_t TicksToCatchUp = 3;  // the start, the time-out of open battles, the end
    if (record->Map->Finished) return;
    Expedition expedition(world, record);
    // Must come before the ticks, which drop the late battles that are counted here.
    CountLateBattles(world, expedition);
    for (int32_t tick = 0; tick < TicksToCatchUp; tick++) expedition.Controller.Tick();
    for (const auto& [id, explorer] : expedition.Map.Players) {
        // The player is there to be dereferenced, because the constructor marks as online only
        // those whom the world has found.
        if (explorer->IsOnline) expedition.Controller.UpdatePlayerData(PlayerDataOf(world, *world.FindPlayer(id)));
    }
}

bool IsOver(const World& world, const HexMapState& map) { return world.Now() >= map.EndTime(); }

// For those who have lent a hand. A server that was killed may have rewarded some, and new rules moved the event since.
void RewardExplorers(World& world, ExpeditionRecord& record) {
    const HexMapConfiguration& rules = *world.Rules()->Events->HexMap;
    HexMapPersistedState& map = record.Stored();
    // Set before anyone is rewarded; it keeps TendExpeditions and a later disbanding from
    // rewarding this map a second time.
    map.Rewarded = true;
    const auto startNow = [&](int64_t formerStart) {
        // Translates a start as it was once noted into the start that the calendar gives now. If a
        // player was rewarded under a start of 1000 and the event has since moved to 1200, his
        // note and the map both come out as 1200, and he is passed over.
        return world.Rules()->Events->StartNow(map.EventId.value(), formerStart);
    };
    const AllianceRecord* alliance = Alliances(world).Find(record.AllianceId);
    for (const std::string& id : map.PlayerIdToPoints.Keys()) {
        ServerPlayer* player = world.FindPlayer(id);
        if (!player || player->IsMadeUp() || map.GetPlayerPoints(id) < 1) continue;
        const bool isBack = alliance && alliance->FindMember(id);  // who left meanwhile only watches, but has helped
        // Whoever is neither on the map nor in the alliance any more gets nothing, whatever points
        // he left behind.
        if (!map.GetPlayer(id) && !isBack) continue;
        if (startNow(world.NoteOf<IslandNote>(*player).RewardsOfEvent) == startNow(map.StartTime)) continue;
        // This note is what the check above compares on a repeated run, so it has to be set for
        // each player who gets rewards.
        world.SetNote(*player, IslandNote{map.StartTime});
        auto rewards = std::make_shared<HexMapRewardsPendingOperation>("");
        rewards->EventId = map.EventId.value();
        rewards->Difficulty = map.Difficulty;
        rewards->AlliancePoints = map.GetTotalPoints();
        rewards->AllianceRank = ExpeditionDirectory::Of(world).RankOf(record);
        // Multiplied before the division, which would otherwise lose the fraction: 200 of 800
        // cells give 200000 / 800 = 250 per mil.
        rewards->IslandExploredPerMil =
            DivOrZero(map.GetRevealedCellsCount(rules) * 1000, rules.GetTotalExplorableCellsCount());
        rewards->TreasureChestsCollected = map.TreasureChestsCollected;
        rewards->RandomSeed = world.NewSeed();
        world.Push(*player, std::move(rewards));
    }
}

// They see no results, from which the others learn that all is counted.
void TellWhoWonNothing(World& world, const std::shared_ptr<ExpeditionRecord>& record) {
    Expedition expedition(world, record);
    for (const ServerPlayer* member : Alliances(world).PlayersOf(*Alliances(world).Find(record->AllianceId))) {
        // The exact counterpart of the points check in RewardExplorers. It must run after that,
        // when the map is already marked as rewarded.
        if (expedition.Map.GetPlayerPoints(member->PlayerId) < 1) expedition.PushMap(*member);
    }
}

void ForgetExpedition(World& world, const std::shared_ptr<ExpeditionRecord>& record) {
    const Alliances alliances(world);
    // After a disbanding the alliance may be gone already; then there is nobody to tell, and just
    // the record is removed.
    if (const AllianceRecord* alliance = alliances.Find(record->AllianceId))
        alliances.Notify(*alliance, HexMapPushNotification());
    // The argument must not refer to an element of Records itself, as erasing shifts the elements
    // while it still compares with it. Callers pass a pointer of their own or one from a copied
    // list.
    std::erase(ExpeditionDirectory::Of(world).Records, record);
}

// Who has left with points does not come back rested.
bool MayComeAboard(const World& world, const HexMapState& map, const std::string& playerId) {
    // For a start of 1000 the door closes at 87400. Before the start it is open as well, so who
    // joins during the announcement takes part.
    return !map.Finished && world.Now() < map.StartTime + SecondsToComeAboard && map.GetPlayerPoints(playerId) == 0;
}

void FollowAllianceChange(World& world, const AllianceChange& change) {
    using enum AllianceChange::Kind;
    const auto record = ExpeditionDirectory::Of(world).Find(change.Alliance.Id);
    if (!record || change.What == SettingsChanged) return;
    if (change.What == Disbanded) {
        // Rewards come first, since the rank is worked out from the records in the directory, and
        // after the removal no tick would come back to this map.
        if (IsOver(world, *record->Map) && !record->Map->Rewarded) RewardExplorers(world, *record);
        return ForgetExpedition(world, record);
    }

    // Built after the disbanding is dealt with, because an Expedition requires its alliance to
    // exist.
    Expedition expedition(world, record);
    const std::string& id = change.Player->PlayerId;
    if (change.What == Left) {
        // Whoever has stayed to the end is rewarded, though it takes a while.
        if (!IsOver(world, expedition.Map)) expedition.Controller.RemoveHexMapPlayer(id);
        return;
    }
    if (change.What == RankChanged)
        return expedition.Controller.UpdateMemberRank(id, change.Alliance.FindMember(id)->Rank);
    // Whoever comes too late or left points here before gets the map to look at, but no explorer
    // on it.
    if (!MayComeAboard(world, expedition.Map, id)) return expedition.PushMap(*change.Player);
    expedition.Enlist(*change.Player);
    expedition.PushMapToAll();  // an open map shows a newcomer only with a whole state
}

}  // namespace

void TendExpeditions(World& world) {
    const Alliances alliances(world);
    if (alliances.Existing().empty()) return;
    ExpeditionDirectory& directory = ExpeditionDirectory::Of(world);
    // Time goes first, so a map that ends in this very tick can be rewarded and forgotten further
    // down without waiting for the next.
    EachApart(directory.Records, [&](const auto& record) { LetTimePass(world, record); });

    const GenericEventDefinition* due = DueIslandEvent(world);
    EachApart(directory.Records, [&](const auto& record) {
        const HexMapState& map = *record->Map;
        // Finishing is not enough: rewards wait for the time set from the event's quarantine,
        // which FollowRules may move until the map is finished.
        if (!map.Finished || map.Rewarded || world.Now() < map.RewardingStartTime) return;
        RewardExplorers(world, *record);
        TellWhoWonNothing(world, record);
    });
    // Goes over a copy, since ForgetExpedition takes records out of the directory's own list.
    EachApart(std::vector(directory.Records), [&](const auto& record) {
        const HexMapState& map = *record->Map;
        const EventsConfiguration& events = *world.Rules()->Events;
        const bool faded = world.Now() >= map.EndTime() + events.EventClientAftermathDurationSeconds;
        // Compares addresses, so both definitions have to come from the same rules object.
        const bool isAnother = due != events.GetRunBegunAt(record->Stored().EventId.value_or(""), map.StartTime);
        // While an event is due, a rewarded map of that same run stays, however long ago it ended.
        // Otherwise the loop below would find the alliance without a map and begin the same event
        // again. A map of another run makes room at once; with nothing due, it goes after the
        // aftermath.
        if (map.Rewarded && (due ? isAnother : faded)) ForgetExpedition(world, record);
    });
    if (!due) return;
    EachApart(alliances.Existing(), [&](const auto& alliance) {
        // An alliance whose old map still waits for its rewards gets the new one in a later tick,
        // once the old one is forgotten.
        if (directory.Find(alliance->Id)) return;
        BeginExpedition(world, *alliance, *due);
        // Without this tick, a map made while its event already runs would stay unstarted until
        // the next tending.
        Expedition(world, directory.Records.back()).Controller.Tick();  // the rest is made up for next
    });
}

void AddExpeditionLife(ServerTables& tables) {
    tables.OnTick.push_back(TendExpeditions);
    tables.OnAllianceChange.push_back(FollowAllianceChange);
    // Relies on Online being set before the hook runs, as PushMap sends nothing to someone
    // offline. A member whose alliance has no map gets an empty push, and a player without an
    // alliance gets nothing.
    tables.OnOnline.push_back([](World& world, ServerPlayer& player) {
        if (const auto expedition = Expedition::Of(world, player)) return expedition->PushMap(player);
        if (Alliances(world).Of(player)) world.Notify(player, HexMapPushNotification());
    });
    tables.OnOffline.push_back([](World& world, ServerPlayer& player) {
        if (const auto expedition = Expedition::Of(world, player))
            expedition->Controller.PlayerDisconnected(player.PlayerId);
    });
}

}  // namespace morvik
