/*
 * Adds the "alliance" command, which lists the alliances or applies a verb to the players who are
 * online. The verbs work on Alliances directly and skip the checks that a player's own request has
 * to pass. Bad input ends in an ArgumentException.
 */
#include "net/messages/alliance_messages.h"
#include "server/alliance/alliance_life.h"
#include "server/alliance/alliances.h"
#include "server/server_tables.h"

namespace morvik {

namespace {

using CommandWords = std::vector<std::string>;

// The id comes first in each line, as "join" takes it.
std::string ListAlliances(World& world) {
    std::string list;
    for (const auto& alliance : Alliances(world).All()) {
        list += std::to_string(alliance->Id) + " " + alliance->Name + ", " + NameOf(alliance->Type) + ", " +
                std::to_string(alliance->Members.size()) + " members\n";
    }
    return list;
}

void MoveInto(Alliances& alliances, ServerPlayer& player, const CommandWords& words) {
    if (AllianceRecord* old = alliances.Of(player)) alliances.Dismiss(*old, player);
    // "join 7" leads to alliance 7, and "join" alone to alliance 1.
    AllianceRecord* alliance = alliances.Find(words.size() > 1 ? std::stoi(words[1]) : 1);
    if (!alliance) throw ArgumentException("There is no such alliance");
    alliances.Admit(*alliance, player);
}

void RunAllianceCommand(World& world, ServerPlayer& player, const CommandWords& words) {
    Alliances alliances(world);
    const std::string& verb = words[0];
    // These three come before the lookup because they also work for a player without an alliance.
    // "disconnect" merely sends the notice and leaves his membership alone, and "reconnect" sends
    // what he gets when he comes online.
    if (verb == "join") return MoveInto(alliances, player, words);
    if (verb == "disconnect") return world.Notify(player, AllianceDisconnectedNotification());
    if (verb == "reconnect") return alliances.PushDataAndFeed(player);

    AllianceRecord* alliance = alliances.Of(player);
    if (!alliance) throw ArgumentException("The player is in no alliance");
    // The first in the list acts as the officer behind a kick or a new rank. The list cannot be
    // empty here, as the player is in the alliance himself.
    ServerPlayer& eldest = *alliances.PlayersOf(*alliance).front();
    if (verb == "kick") return alliances.Dismiss(*alliance, player, &eldest);
    if (verb == "visitor") {
        if (!SendMadeUpVisitor(world, *alliance)) throw ArgumentException("Nobody is left who could come");
        return;
    }
    // Unknown verbs, a missing rank and a misspelt one all end up without a value and share one
    // error.
    const std::optional<AllianceRank> rank =
        verb == "rank" && words.size() == 2 ? TryParseEnum<AllianceRank>(words[1]) : std::nullopt;
    if (!rank || rank == AllianceRank::None) throw ArgumentException("See help");
    // If B leads, A is first in the list and B is to be Elder, A becomes Leader before B gives up
    // the rank.
    const bool stepsDown = alliance->FindMember(player.PlayerId)->Rank == AllianceRank::Leader && &eldest != &player;
    if (stepsDown) alliances.SetRank(*alliance, eldest, AllianceRank::Leader, player);
    alliances.SetRank(*alliance, player, *rank, eldest);
}

}  // namespace

void AddAllianceCommands(ServerTables& tables) {
    tables.Commands.push_back({"alliance", "[WHAT]",
                               "lists them; for those online: join [ID], rank Leader|Coleader|Elder|Member, kick, "
                               "visitor, disconnect, reconnect",
                               [](World& world, const CommandWords& words) -> std::string {
                                   if (words.empty()) return ListAlliances(world);
                                   Alliances(world).All();
                                   // Walks over a copy, so a command that changes the list of
                                   // players cannot upset the loop. An exception for one player
                                   // ends it, and those after him are not reached.
                                   for (const auto& player : std::vector(world.Players())) {
                                       if (player->Online) RunAllianceCommand(world, *player, words);
                                   }
                                   return "";
                               }});
}

}  // namespace morvik
