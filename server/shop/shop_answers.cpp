#include "rules/configuration/logic_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_operations.h"
#include "server/server_tables.h"

namespace morvik {

void AddShopAnswers(ServerTables& tables) {
    // Who has not played for long gets the offers for returning players.
    tables.OnOnline.push_back([](World& world, ServerPlayer& player) {
        if (world.Now() - player.Time() < world.Rules()->Shop->ReturningUserTimeToTriggerSeconds) return;
        world.Push(player, std::make_shared<MarkAsReturningUserPendingOperation>());
    });
}

}  // namespace morvik
