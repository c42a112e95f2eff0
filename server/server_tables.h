#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/json/json_handler.h"
#include "net/messages/operation_response.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/operation.h"
#include "server/world.h"

namespace morvik {

class AllianceData;
class AllianceRecord;
struct AllianceChange;

// An operation that the rules have just applied to a player's state, with the result that the client had.
struct OperationCall {
    morvik::World& World;
    ServerPlayer& Player;
    GameProgress& State;  // what is hashed must stay as it is: change that by World::Push
    OperationResult Result;
    std::vector<std::unique_ptr<const GameProgressEvent>> Changes;  // that the rule has recorded
    std::shared_ptr<OperationResponse> Response = AckResponse::Ack();
};

// A message of a player who is logged in.
struct RequestCall {
    morvik::World& World;
    ServerPlayer& Player;
    std::function<void(const ServerToClientMessage& message)> Answer;
    std::function<void(const std::string& code)> Refuse;  // an error for this request; the session goes on
};

// What the server does besides computing with the rules. A feature joins by one function in its own folder,
//
//     void AddRaidAnswers(ServerTables& tables) {
//         tables.OnOperation<FindOpponentOperation>([](OperationCall& call, const auto& operation) { ... });
//         tables.OnRequest<GetLeaderboardRequest>([](RequestCall& call, const auto& request) { ... });
//     }
//
// and one line in server_tables.cpp. What a handler throws refuses the operation or the request.
class ServerTables {
public:
    static const ServerTables& Instance();

    // Several features may listen to one type.
    template <class T>
    void OnOperation(std::function<void(OperationCall& call, const T& operation)> handler) {
        AfterOperation.push_back([handler = std::move(handler)](OperationCall& call, const Operation& operation) {
            if (operation.OperationType() == T::Type) handler(call, static_cast<const T&>(operation));
        });
    }

    // Before the rule: for what an operation needs but does not carry, and for refusing it.
    template <class T>
    void OnBeforeOperation(std::function<void(World& world, ServerPlayer& player, T& operation)> handler) {
        BeforeOperation.push_back(
            [handler = std::move(handler)](World& world, ServerPlayer& player, Operation& operation) {
                if (operation.OperationType() == T::Type) handler(world, player, static_cast<T&>(operation));
            });
    }

    template <class T>
    void OnRequest(std::function<void(RequestCall& call, const T& request)> handler) {
        Requests.Add(T::Model().TypeName(), [handler = std::move(handler)](RequestCall& call, const JsonNode& json) {
            handler(call, JsonHandler::Read<T>(json));
        });
    }
    // For messages that need no answer and that this server has no use for.
    void Ignore(const std::string& frame) {
        Requests.Add(frame, [](RequestCall&, const JsonNode&) {});
    }

    std::vector<std::function<void(World& world, ServerPlayer& player, Operation& operation)>> BeforeOperation;
    std::vector<std::function<void(OperationCall& call, const Operation& operation)>> AfterOperation;
    IndexedDictionary<std::string, std::function<void(RequestCall& call, const JsonNode& message)>> Requests;

    // After the answer to a login or registration, and when the session has ended.
    std::vector<std::function<void(World& world, ServerPlayer& player)>> OnOnline;
    std::vector<std::function<void(World& world, ServerPlayer& player)>> OnOffline;
    // After the start, and whenever the maker has changed them: for records that refer to what has moved since.
    std::vector<std::function<void(World& world)>> OnNewRules;
    // Whenever the server's time has moved on, by a second or by weeks.
    std::vector<std::function<void(World& world)>> OnTick;

    // After an alliance has changed and its members were told (alliance/alliances.h).
    std::vector<std::function<void(World& world, const AllianceChange& change)>> OnAllianceChange;
    // Adds to what `viewer` is shown of the alliance that he is in: its titan.
    std::vector<
        std::function<void(World& world, const AllianceRecord& alliance, ServerPlayer& viewer, AllianceData& data)>>
        DescribeOwnAlliance;

    // For developers and tours; "help" lists them.
    struct Command {
        std::string Name;
        std::string Arguments;
        std::string Help;
        std::function<std::string(World& world, const std::vector<std::string>& words)> Run;
    };
    std::vector<Command> Commands;
};

}  // namespace morvik
