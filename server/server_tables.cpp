#include "server/server_tables.h"

namespace morvik {

void AddSmallAnswers(ServerTables& tables);

const ServerTables& ServerTables::Instance() {
    static const ServerTables instance = [] {
        ServerTables tables;
        AddSmallAnswers(tables);
        return tables;
    }();
    return instance;
}

}  // namespace morvik
