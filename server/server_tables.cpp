/*
 * Builds the server's single set of handlers. On the first call of Instance each feature's
 * function adds its own to a local ServerTables, which then becomes the constant instance that the
 * game server passes to its world. Handlers for operations are kept in the order in which they
 * were added, so the order of the calls decides which feature sees an operation first.
 */
#include "server/server_tables.h"

#include "server/accounts/accounts.h"
#include "server/alliance/titans/titans.h"
#include "server/alliance/war/wars.h"
#include "server/battle/battle_answers.h"
#include "server/population/careers.h"
#include "server/quests/quest_calendar.h"
#include "server/social/names.h"
#include "server/telemetry/client_reports.h"

namespace morvik {

void AddAllianceAnswers(ServerTables& tables);
void AddEventAnswers(ServerTables& tables);
void AddHexMapAnswers(ServerTables& tables);
void AddChatAnswers(ServerTables& tables);
void AddPostOffice(ServerTables& tables);
void AddProfileAnswers(ServerTables& tables);
void AddShopAnswers(ServerTables& tables);
void AddSmallAnswers(ServerTables& tables);

// The static is initialized once, even if several threads come first together. After that it is
// const: a feature must add everything in its own function.
const ServerTables& ServerTables::Instance() {
    static const ServerTables instance = [] {
        ServerTables tables;
        AddSmallAnswers(tables);
        AddClientReportAnswers(tables);
        AddNameAnswers(tables);
        AddAccountAnswers(tables);
        AddInviteAnswers(tables);
        AddProfileAnswers(tables);
        AddPostOffice(tables);
        AddChatAnswers(tables);
        AddAllianceAnswers(tables);  // before the war and the hex map: a client drops those without an alliance
        AddQuestAnswers(tables);
        AddBattleAnswers(tables);
        AddEventAnswers(tables);
        AddRaidAnswers(tables);
        AddTitanAnswers(tables);
        AddWarAnswers(tables);
        AddHexMapAnswers(tables);  // after the battles: a refusal takes the place of a start's seed
        AddShopAnswers(tables);
        AddMadeUpTraining(tables);
        return tables;
    }();
    return instance;
}

}  // namespace morvik
