/*
 * Registers the messages of all topics, and before them the rules' types that travel inside, once
 * for the whole program.
 */
#include "net/messages/messages.h"

#include "net/messages/account_messages.h"
#include "net/messages/alliance_messages.h"
#include "net/messages/chat_messages.h"
#include "net/messages/hex_map_messages.h"
#include "net/messages/leaderboard_messages.h"
#include "net/messages/message.h"
#include "net/messages/operation_response.h"
#include "net/messages/player_messages.h"
#include "net/messages/progress_messages.h"
#include "net/messages/quest_messages.h"
#include "net/messages/session_messages.h"
#include "net/messages/shop_messages.h"
#include "net/messages/war_messages.h"
#include "rules/state/operation_rules.h"

namespace morvik {

// Only the two roots list the tag; a message gets it through the parent that its own model names.
MODEL_MEMBERS(ClientToServerMessage) = {TYPE_TAG(Frame)};
MODEL_MEMBERS(ServerToClientMessage) = {TYPE_TAG(Frame)};

void RegisterMessages() {
    // The first call runs the lambda and later ones skip it; threads that arrive meanwhile wait
    // for it to end. No Add function may call RegisterMessages, as entering this initialisation
    // again from within is undefined.
    static const bool once = [] {
        RegisterRules();
        AddOperationResponses();
        AddSessionMessages();
        AddProgressMessages();
        AddAccountMessages();
        AddAllianceMessages();
        AddWarMessages();
        AddHexMapMessages();
        AddPlayerMessages();
        AddLeaderboardMessages();
        AddQuestMessages();
        AddShopMessages();
        AddChatMessages();
        return true;
    }();
    static_cast<void>(once);
}

}  // namespace morvik
