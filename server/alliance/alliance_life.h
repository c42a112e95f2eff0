#pragma once

#include <memory>

// What happens to alliances without a request.

namespace morvik {

class AllianceRecord;
class Mail;
class ServerPlayer;
class ServerTables;
class World;

// alliance_news.cpp: members come online, rise, find heroes and buy gifts.
void AddAllianceNews(ServerTables& tables);
// Gives it its id. False when the player has no room for more mail.
bool SendAllianceMail(World& world, ServerPlayer& player, std::shared_ptr<Mail> mail);

// made_up_alliances.cpp: made-up officers answer requests, and made-up players knock at a new alliance's door.
void AddMadeUpAllianceLife(ServerTables& tables);
// One who is in none joins, or asks to. False when there is nobody, or no room.
bool SendMadeUpVisitor(World& world, AllianceRecord& alliance);

void AddAllianceCommands(ServerTables& tables);

}  // namespace morvik
