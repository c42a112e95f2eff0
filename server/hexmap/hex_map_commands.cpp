/*
 * Gives the server's operator one command with which to list the island maps, bring an event on or
 * end it, and change what is on a map. RunHexMapCommand goes by the first word: what concerns the
 * calendar or the made-up members is done there, and the remaining verbs go to ChangeExpedition
 * for those maps that have an explorer online. Events are brought on by moving the world's clock,
 * after which TendExpeditions makes and starts the maps as it would on a tick. Words that make no
 * sense on a map are answered with an ArgumentException.
 */
#include <algorithm>

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "server/alliance/alliances.h"
#include "server/hexmap/expeditions.h"
#include "server/server_tables.h"

namespace morvik {

namespace {

using HexMapWords = std::vector<std::string>;

std::string ListExpeditions(World& world) {
    std::string list;
    for (const auto& record : ExpeditionDirectory::Of(world).Records) {
        const HexMapState& map = *record->Map;
        // The alliance is there to be named, because a disbanding removes its record too. Finished
        // is asked before Started, as a map that is over may still count as started.
        list += Alliances(world).Find(record->AllianceId)->Name + ": difficulty " + std::to_string(map.Difficulty) +
                ", " + std::to_string(map.GetTotalPoints()) + " points, " +
                std::to_string(map.TreasureChestsCollected) + " chests, " +
                (map.Finished  ? "finished"
                 : map.Started ? "running"
                               : "announced") +
                "\n";
    }
    return list;
}

// Moves the clock to so long before the next event, unless one is running.
void GoToIslandEvent(World& world, int64_t secondsBefore) {
    // Called for its effect, since the result is dropped: TendExpeditions does nothing while no
    // alliance exists.
    Alliances(world).All();
    // Brings the maps up to the present time before the next check asks whether one is running.
    TendExpeditions(world);
    const auto& records = ExpeditionDirectory::Of(world).Records;
    if (std::ranges::any_of(records, [](const auto& record) { return record->Map->Started && !record->Map->Finished; }))
        return;
    const auto isIsland = [](const GenericEventDefinition& event) { return event.Type == EventType::MonsterIsland; };
    const GenericEventDefinition* next = world.Rules()->Events->GetFirstMatchingEvent(isIsland, world.Now());
    if (!next) throw ArgumentException("The calendar has no such event");
    // The clock only goes forward. At 10000, with a start at 50000 and 3600 seconds to leave, it
    // moves by 36400; with a start just 2000 seconds away the difference is -1600, and it stays
    // where it is.
    world.ClockOffset += std::max<int64_t>(next->StartTime() - secondsBefore - world.Now(), 0);
    TendExpeditions(world);
}

void EndExpeditionsNow(World& world) {
    for (const auto& record : ExpeditionDirectory::Of(world).Records) {
        Expedition expedition(world, record);
        HexMapPersistedState& map = expedition.Map;
        if (!map.Started) continue;
        // Also done for maps that have finished already and still wait, so the tending at the end
        // rewards them all now.
        map.RewardingStartTime = world.Now();
        if (map.Finished) continue;
        // Puts the end at this moment: a map begun at 1000 and ended at 4000 gets a duration of
        // 3000.
        map.Duration = world.Now() - map.StartTime;
        map.CurrentBattles.Clear();
        expedition.PushMapToAll();
        // Marks the map as finished. Until then, the next Expedition built on this record would
        // have FollowRules restore the calendar's end.
        expedition.Controller.Tick();  // before the calendar moves its end back
    }
    TendExpeditions(world);
}

void HideInCell(Expedition& expedition, const std::string& kind, int32_t index) {
    const HexMapConfiguration& rules = expedition.Rules();
    // The cell must be on the map before the other questions about it make sense. Revealed cells
    // are refused, since players have seen what is there.
    if (!rules.IsOnMap(index) || !rules.IsWalkable(index) || expedition.Map.IsCellRevealed(index)) {
        throw ArgumentException("That is no land under fog");
    }
    HexMapCellContents contents{
        .Index = index, .HasTreasureChest = kind == "treasure", .HasRelicChest = kind == "relic"};
    if (kind == "titan") contents.EnemyId = At(rules.TitanEnemyIds, 0);
    if (kind == "horde") contents.LevelId = LevelId(At(rules.HordeLevelIds, 0), expedition.Map.Difficulty);
    if (contents.HasRelicChest) contents.BlessingId = At(rules.BlessingIds, 0);
    // Has to follow the enemy and level above, from which HasEnemy gets its answer. Enemies carry
    // a key, chests do not.
    contents.HasKey = contents.HasEnemy();
    // An unknown kind shows by having set nothing. It is refused before the cell's former contents
    // are removed.
    if (!contents.HasEnemy() && !contents.HasTreasureChest && !contents.HasRelicChest && kind != "nothing") {
        throw ArgumentException("Titan, horde, treasure, relic or nothing?");
    }
    // Removed first in any case, so new contents replace old ones, and the kind nothing just
    // leaves the cell empty.
    expedition.Map.CellContents.Remove(index);
    if (kind != "nothing") expedition.Map.CellContents.Add(index, contents);
}

void ChangeExpedition(Expedition& expedition, const HexMapWords& words) {
    const std::string& verb = words[0];
    if (verb == "hide" && words.size() > 2) {
        for (size_t i = 2; i < words.size(); i++) HideInCell(expedition, words[1], std::stoi(words[i]));
        // No push is needed: the changed cells lie under fog.
        return;
    }
    if (verb == "reveal") {
        expedition.Controller.DebugRevealHexMap();
    } else if (verb == "relics") {
        expedition.Controller.DebugDonateHexMapRelics();
    } else if (verb == "key") {
        expedition.Map.ChestKeys++;
    } else if (verb == "energy" && words.size() == 2) {
        for (const auto& explorer : expedition.Map.Players.Values()) explorer->EnergyLeft = std::stoi(words[1]);
    } else {
        throw ArgumentException("See help");
    }
    expedition.PushMapToAll();
}

std::string RunHexMapCommand(World& world, const HexMapWords& words) {
    constexpr int64_t Hour = 3600;
    if (words.empty()) return ListExpeditions(world);
    ExpeditionDirectory& directory = ExpeditionDirectory::Of(world);
    const std::string& verb = words[0];
    if (verb == "announce" || verb == "begin") {
        GoToIslandEvent(world, verb == "begin" ? 0 : Hour);
    } else if (verb == "end") {
        EndExpeditionsNow(world);
    } else if (verb == "members" && words.size() == 2) {
        // Any word but rest lets them play again.
        directory.MadeUpMembersRest = words[1] == "rest";
    } else if (verb == "turns" && words.size() == 2) {
        for (const auto& record : directory.Records) {
            // The count applies to each map, not to all together: turns 5 with two maps tries ten
            // deeds. Zero or less does nothing.
            for (int32_t turn = std::stoi(words[1]); turn > 0; turn--) PlayMadeUpExplorer(world, record);
        }
    } else {
        for (const auto& record : directory.Records) {
            Expedition expedition(world, record);
            const auto explorers = expedition.Map.Players.Values().ToList();
            // The flags are fresh, as building the Expedition has just taken them from the world.
            if (std::ranges::any_of(explorers, &HexMapPlayerState::IsOnline)) ChangeExpedition(expedition, words);
        }
    }
    return "";
}

}  // namespace

void AddHexMapCommands(ServerTables& tables) {
    tables.Commands.push_back(
        {"hexmap", "[WHAT]",
         "lists the maps; announce, begin, end, members rest|play, turns N (of made-up members); for "
         "those online: reveal, relics, key, energy N, hide titan|horde|treasure|relic|nothing CELL ...",
         RunHexMapCommand});
}

}  // namespace morvik
