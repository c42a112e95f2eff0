#pragma once

#include <string>

namespace morvik {

class ServerPlayer;
class ServerTables;
class World;

// A device logs in with the credentials that it got when it registered. It plays the account made then, until a
// sign-in or a transfer code gives it another.
std::string AccountIdOf(World& world, const ServerPlayer& device);
// The device that has played as this account last, by the player as whom it registered.
ServerPlayer& DeviceOf(const World& world, ServerPlayer& account);
void NotePlayedOn(World& world, ServerPlayer& account, const ServerPlayer& device);  // as a session begins

std::string PublicIdOf(const ServerPlayer& account);  // shown to the player and to support

// Capitals and digits that nobody can guess or misread; at most 16.
std::string NewCode(size_t length);

void AddAccountAnswers(ServerTables& tables);
void AddInviteAnswers(ServerTables& tables);

}  // namespace morvik
