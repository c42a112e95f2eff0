// Checks the configuration's JSON files and packs them into the default that ships with the game.

#include <iostream>

#include "core/json/eva/eva3.h"
#include "core/json/json_handler.h"
#include "core/support/files.h"
#include "net/messages/session_messages.h"
#include "net/wire/handshake.h"
#include "rules/configuration/configuration_files.h"

namespace morvik {
namespace {

// The server sends a changed part whole.
void CheckSizes(const ClientConfigAndId& configuration, const std::string& folder) {
    // Shared by all the parts, since only the size that Encode returns matters and the bytes are
    // dropped.
    std::vector<uint8_t> buffer(8'388'608);
    for (const auto& [part, single] : configuration.Explode()) {
        // Each part is measured inside the message that carries it, so what the message adds
        // counts towards the limit as well.
        ConfigChangedNotification message;
        message.Config = single;
        const size_t size = JsonToEva3().Encode(buffer, JsonHandler::Write(message));
        // A message that fills the receive buffer exactly still passes. The first one above it
        // ends the check, so later parts go unmeasured.
        if (size <= MainProtocol::ReceiveBufferSize) continue;
        throw ProtocolException(folder + "/" + NameOf(part) + ": too large to send, " + std::to_string(size) + " of " +
                                std::to_string(MainProtocol::ReceiveBufferSize) + " bytes");
    }
}

}  // namespace
}  // namespace morvik

int main(int count, char** values) {
    using namespace morvik;
    WriteForEverybody();
    if (count != 3) {
        std::cerr << "usage: pack_configuration FOLDER OUTPUT\n";
        return 2;
    }
    try {
        const ClientConfigAndId configuration = ReadDefaultConfigAndId(values[1]);
        // Has to come before the writing: a part that is too large throws here, and OUTPUT is left
        // as it was.
        CheckSizes(configuration, values[1]);
        WriteBinary(configuration, values[2], true);
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
    return 0;
}
