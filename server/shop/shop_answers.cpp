/*
 * Hooks the shop into the server's tables: one handler runs as a player comes online and may push
 * him an operation, the other answers a request about a single transaction.
 */
#include "net/messages/shop_messages.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"
#include "server/server_tables.h"

namespace morvik {

void AddShopAnswers(ServerTables& tables) {
    // Who has not played for long gets the offers for returning players.
    tables.OnOnline.push_back([](World& world, ServerPlayer& player) {
        // The absence is the world's time less the player's own. One of exactly the threshold
        // already counts, as only a shorter one returns here.
        if (world.Now() - player.Time() < world.Rules()->Shop->ReturningUserTimeToTriggerSeconds) return;
        world.Push(player, std::make_shared<MarkAsReturningUserPendingOperation>());
    });
    tables.OnRequest<GetPurchaseStoredRequest>([](RequestCall& call, const GetPurchaseStoredRequest& request) {
        GetPurchaseStoredResponse response;
        response.IsStored =
            !call.Player.HasPaid && call.World.StateOf(call.Player).Shop->Transactions.Contains(request.TransactionId);
        call.Answer(response);
    });
}

}  // namespace morvik
