/*
 * Carries out the lines typed into the server's console. Command splits a line into a name and
 * words, looks the name up first in the server's own table and then in that of the features, runs
 * what it finds, and lets the server tick and deliver. The server's commands are functions without
 * captures that get the server, the words and the answer to fill. They refuse bad input by
 * throwing, which Command turns into an answer. Push hands operations to all who are logged in;
 * Donation and Change turn words into JSON for gifts and configuration values.
 */
#include <algorithm>
#include <sstream>

#include "core/json/json_difference.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "core/support/parse_number.h"
#include "net/messages/session_messages.h"
#include "rules/configuration/configuration_files.h"
#include "rules/configuration/contradictions.h"
#include "rules/state/root_operations.h"
#include "rules/state/root_pending_operations.h"
#include "server/game_server.h"
#include "server/server_tables.h"

namespace morvik {

namespace {

using Words = std::vector<std::string>;

// Without a number the faults count for one: "conflict" refuses a single operation.
int32_t CountIn(const Words& words) { return words.empty() ? 1 : RequireNumber<int32_t>(words[0]); }
std::string TextIn(const Words& words) { return words.empty() ? "" : words[0]; }

// Gives the word the kind of value that the field already has. Strings and lists are settled
// first, because only what remains must be a number.
JsonNode GiftOfKind(JsonKind kind, const std::string& word) {
    if (kind == JsonKind::String) return JsonNode(word);
    if (kind == JsonKind::Array) {  // "itemIds emblem_spy": one of it
        JsonNode ids = JsonNode::Array();
        ids.Add(JsonNode(word));
        return ids;
    }
    const auto amount = RequireNumber<int64_t>(word);
    // A yes or no is given as a number too: "maxPromote 1" is true, 0 is false.
    return kind == JsonKind::Bool ? JsonNode(amount != 0) : JsonNode(amount);
}

// "gems 100 food 5"
std::shared_ptr<Operation> Donation(const Words& words) {
    // A fresh operation serves as the pattern: its fields tell which names can be given and, by
    // their present values, of which kind.
    JsonNode json = JsonHandler::Write(DonateOperation());
    // These are put in by hand as false, so that the search below finds them and GiftOfKind sees a
    // Bool.
    for (const char* unwritten :
         {"nextMapLevel", "nextProvince", "maxPromote", "maxTalents", "withCostumes", "piggyBankBag"})
        json.SetField(unwritten, JsonNode(false));
    json.SetField("mapSeasonContext", JsonNode("Season1"));
    // Words go in pairs of name and amount. "gems 100 food" has three, so at i = 2 the amount is
    // missing and the command is refused.
    for (size_t i = 0; i < words.size(); i += 2) {
        if (!json.FindField(words[i])) throw ArgumentException("Nobody can be given " + words[i]);
        if (i + 1 == words.size()) throw ArgumentException("How much " + words[i] + "?");
        json.SetField(words[i], GiftOfKind(json.GetField(words[i]).Kind(), words[i + 1]));
    }
    return JsonHandler::Read<std::shared_ptr<Operation>>(json);
}

// "quests.questLines.gather_food.duration", "60". An entry of a list stands there by its id, or by its number.
void Change(ClientConfigAndId& configuration, const std::string& path, const std::string& value) {
    std::istringstream steps(path);
    Words keys;
    for (std::string key; std::getline(steps, key, '.');) keys.push_back(key);
    // At least one key must follow the part, since the difference built below begins under it.
    if (keys.size() < 2) throw ArgumentException("A value's path begins with its part: other.logic.initialGemAmount");
    const auto part = ParseEnum<ConfigPartId>(keys[0]);
    // The walk goes down the present configuration only to turn ids into numbers; nothing is
    // changed on the way.
    JsonNode around = configuration.GetPart(part);
    // By reference, because the key found is written back for the difference below. If gather_food
    // is the third entry of questLines, its key becomes "2".
    for (std::string& key : std::span(keys).subspan(1)) {
        const auto entries = around.Items();
        const auto named = std::ranges::find_if(entries, [&](const JsonNode& entry) {
            return entry.GetField("id") == JsonNode(key) || entry.GetField("itemId") == JsonNode(key);
        });
        if (named != entries.end()) key = std::to_string(named - entries.begin());
        // In a list, a key that matches no id must be a number.
        const size_t place = around.IsArray() ? RequireNumber<size_t>(key) : 0;
        around = JsonNode(place < entries.size() ? entries[place] : around.GetField(key));
    }
    // In a difference, a list with one value in it stands for the new value.
    JsonNode change = JsonNode::Array();
    std::string json = value;
    // Single quotes become double ones, so 'abc' is read as a string. A value that already has
    // double quotes keeps its apostrophes.
    if (json.find('"') == std::string::npos)
        std::ranges::replace(json, '\'', '"');  // a tour cannot pass double quotes on
    change.Add(ParseJson(json));
    // Wraps the value from the inside out: [60] becomes {"duration": [60]}, then {"2": ...}, then
    // {"questLines": ...}. It stops before keys[0], which names the part and is no field in it.
    for (size_t i = keys.size() - 1; i > 0; i--) {
        JsonNode outer;
        outer.AddField(keys[i], std::move(change));
        change = std::move(outer);
    }
    configuration.SetPart(part, ApplyDifference(configuration.GetPart(part), change));
    // The ids follow from the contents, so they are calculated again after each change.
    configuration.CalculateIds();
}

std::string Help(const auto& commands) {
    constexpr size_t UsageWidth = 42;
    std::string lines;
    for (const auto& command : commands) {
        std::string usage = command.Name + " " + command.Arguments;
        // Pads to 42 columns so that the help texts line up: "time [SECONDS]" has 14 characters
        // and gets 28 spaces. A longer usage still gets one space.
        usage.resize(std::max(usage.size() + 1, UsageWidth), ' ');
        lines += usage + command.Help + "\n";
    }
    return lines;
}

}  // namespace

// For all who are logged in.
std::string GameServer::Push(const std::function<std::shared_ptr<PendingOperation>(ServerPlayer& player)>& make) {
    int32_t count = 0;
    for (Client* client : _clients) {
        // A connection that has not logged in yet has no player. make runs once for each that has,
        // so each gets an operation of his own and make can look at his state.
        if (!client->_player) continue;
        _world.Push(*client->_player, make(*client->_player));
        count++;
    }
    return count == 0 ? "Nobody is logged in" : "Sent";
}

// The commands that reach into the server itself; those of the features are in the ServerTables.
struct GameServer::Console {
    struct Known {
        std::string Name;
        std::string Arguments;
        std::string Help;
        // A plain function pointer, which is why the functions in the tables capture nothing and
        // get the server handed in. One that leaves answer alone answers with an empty text.
        void (*Run)(GameServer& server, const Words& words, std::string& answer);
    };
    using Table = std::vector<Known>;

    static Table ForPlayers();
    static Table ForTheWorld();
    static Table ForFaults();
    static Table All();
};

GameServer::Console::Table GameServer::Console::ForPlayers() {
    return {
        {"players", "", "lists all players",
         [](GameServer& server, const Words&, std::string& answer) {
             for (const auto& player : server._world.Players()) {
                 answer += player->PlayerId + " version " + std::to_string(player->Version) + ", gems " +
                           std::to_string(player->Progress.GetField("gold").Long());
                 if (player->Online) answer += ", logged in";
                 if (player->IsMadeUp()) answer += ", made up";
                 answer += "\n";
             }
         }},
        {"player", "new|veteran|pupil", "what those who register begin as",
         [](GameServer& server, const Words& words, std::string&) {
             // TextIn turns a missing word into an empty one, which is refused here; so words[0]
             // exists below.
             if (TextIn(words) != "new" && TextIn(words) != "veteran" && TextIn(words) != "pupil")
                 throw ArgumentException("New, veteran or pupil?");
             server._makesPupils = words[0] == "pupil";
             // A pupil is made as a veteran too, so both flags are set for him; "new" clears both.
             server._makesVeterans = words[0] == "veteran" || server._makesPupils;
         }},
        {"donate", "gems 100 food 5 ...", "gives to all who are logged in",
         [](GameServer& server, const Words& words, std::string& answer) {
             // The words are read once for each player. With nobody logged in they are not read at
             // all, and a misspelt gift goes unnoticed.
             answer = server.Push([&](const ServerPlayer&) {
                 auto gift = std::make_shared<ContinueWithRandomPendingOperation>();
                 gift->Continuation = Donation(words);
                 return gift;
             });
         }},
        {"cost", "Food 50", "takes from all who are logged in",
         [](GameServer& server, const Words& words, std::string& answer) {
             if (words.size() != 2) throw ArgumentException("Which resource, and how much?");
             // The amount comes second in the command but first in the cost.
             const SimpleCost cost(RequireNumber<int32_t>(words[1]), ParseEnum<ResourceType>(words[0]));
             answer = server.Push([&](ServerPlayer& player) {
                 // Asked before the operation is made; a player who cannot pay ends the command
                 // with the result's name as the error.
                 const OperationResult result = cost.CanApply(server._world.StateOf(player));
                 if (result != OperationResult::Ok) throw ArgumentException(NameOf(result));
                 return std::make_shared<ApplyCostPendingOperation>("", cost);
             });
         }},
        {"popup", "KEY [TEXT ...]", "shows a message to all who are logged in",
         [](GameServer& server, const Words& words, std::string& answer) {
             if (words.empty()) throw ArgumentException("Which message?");
             answer = server.Push([&](const ServerPlayer&) {
                 // The first word is the message's key; the others, if there are any, are its
                 // texts.
                 return std::make_shared<ShowPopupPendingOperation>("", words[0],
                                                                    Words(words.begin() + 1, words.end()));
             });
         }},
    };
}

GameServer::Console::Table GameServer::Console::ForTheWorld() {
    return {
        {"config", "other.logic.initialGemAmount 500", "changes a value of the configuration until the next start",
         [](GameServer& server, const Words& words, std::string& answer) {
             if (words.size() != 2) throw ArgumentException("Which value, and what shall it be?");
             // A copy: the change is made and checked on it, and the running configuration stays
             // as it is until UseConfiguration. An error on the way leaves the server with the old
             // one.
             ClientConfigAndId configuration = server._world._configuration;
             Change(configuration, words[0], words[1]);
             RefuseContradictions(configuration, server._world.Rules().get());
             server.RefuseLosses(configuration);
             server.UseConfiguration(std::move(configuration));
             answer = server._world._configuration.ToString();
         }},
        {"foreign", "", "serves as one that others have built, until the next start",
         [](GameServer& server, const Words&, std::string& answer) {
             server._world._isForeign = true;
             // Goes through Command like a typed line, so the change passes the same checks, and
             // an error comes back as the answer's text.
             answer = server.Command("config other.logic.houseRules false");
         }},
        {"reload", "", "reads the configuration's files again",
         [](GameServer& server, const Words&, std::string& answer) {
             ClientConfigAndId configuration =
                 ReadDefaultConfigAndId(server._world._settings.ConfigurationFolder, "", server._world.Now());
             // Comes before UseConfiguration here too, so that a refusal leaves the running
             // configuration in place.
             server.RefuseLosses(configuration);
             server.UseConfiguration(std::move(configuration));
             answer = server._world._configuration.ToString();
         }},
        {"time", "[SECONDS]", "moves game time on, or back as far as the last thing that a player did",
         [](GameServer& server, const Words& words, std::string& answer) {
             // Steps add up: "time 60" given twice moves the clock by 120 seconds. A negative
             // number moves it back.
             if (!words.empty()) server._world.ClockOffset += RequireNumber<int64_t>(words[0]);
             for (Client* client : server._clients) {
                 if (!client->_player || words.empty()) continue;  // who only asks disturbs nobody
                 // Must come before the state is sent, since the state brings the client the time.
                 server._world.KeepClockAfter(*client->_player);
                 // It asks for the state as soon as all that it has done is here, and the time comes with that.
                 server.SendState(*client, UpdateProgressReason::FastForward);
                 client->_needsState = true;  // something may be on its way
             }
             answer = "It is " + std::to_string(server._world.Now());
         }},
    };
}

GameServer::Console::Table GameServer::Console::ForFaults() {
    return {
        {"cut", "", "ends all connections",
         [](GameServer& server, const Words&, std::string&) {
             for (Client* client : server._clients) server.Close(*client);
         }},
        {"cut-before", "[N]", "ends the connection in place of the answer to the next updates; they count",
         [](GameServer& server, const Words& words, std::string&) {
             // Only sets a count; the fault itself happens when later updates are answered.
             server.Faults.LoseConnectionBeforeAnswer = CountIn(words);
         }},
        {"cut-after", "[N]", "ends the connection after the answer to the next updates",
         [](GameServer& server, const Words& words, std::string&) {
             server.Faults.LoseConnectionAfterAnswer = CountIn(words);
         }},
        {"conflict", "[N]", "refuses the next operations",
         [](GameServer& server, const Words& words, std::string&) { server.Faults.RefuseOperations = CountIn(words); }},
        {"error", "CODE", "ends all sessions with an error; after \"refresh\" they come back at once",
         [](GameServer& server, const Words& words, std::string&) {
             for (Client* client : server._clients) {
                 if (client->_player) SendError(*client, TextIn(words));
             }
         }},
        {"login", "[CODE]", "answers every login with an error, or with success again",
         [](GameServer& server, const Words& words, std::string&) { server.Faults.LoginError = TextIn(words); }},
        {"ban", "[KEY [mail]]", "bans everybody for a reason, or nobody any more",
         [](GameServer& server, const Words& words, std::string&) {
             // Reason and mail are set before the loop, so that those who are already logged in
             // are judged by the new values.
             server.Faults.BanReason = TextIn(words);
             server.Faults.BanAllowsMail = words.size() > 1 && words[1] == "mail";
             for (Client* client : server._clients) {
                 if (client->_player) server.RefuseByFault(*client, client->_player);
             }
         }},
        {"delay", "[MILLISECONDS]", "answers so late",
         [](GameServer& server, const Words& words, std::string&) {
             // Without a number the delay ends.
             server.Faults.AnswerDelayMillis = words.empty() ? 0 : RequireNumber<int64_t>(words[0]);
         }},
        {"handshake", "[LINE]", "refuses new connections, or sends them on: \"try morlink://HOST:PORT/\"",
         [](GameServer& server, const Words& words, std::string&) {
             std::string& answer = server.Faults.HandshakeAnswer;
             answer.clear();
             // Command has split the line at its spaces, so the words are joined again with one
             // space between them. Without words the answer stays empty.
             for (const std::string& word : words) answer += (answer.empty() ? "" : " ") + word;
         }},
        {"key", "", "shows new connections a wrong key, or the right one again",
         [](GameServer& server, const Words&, std::string& answer) {
             // Each call switches over; the second brings the right key back.
             server.Faults.WrongKey = !server.Faults.WrongKey;
             answer = server.Faults.WrongKey ? "wrong" : "right";
         }},
    };
}

GameServer::Console::Table GameServer::Console::All() {
    Table all;
    // The order of the parts is the order in the help.
    for (const Table& part : {ForPlayers(), ForTheWorld(), ForFaults()})
        all.insert(all.end(), part.begin(), part.end());
    return all;
}

std::string GameServer::Command(const std::string& line) {
    _world.KeepClockSteady();
    // Built at the first command and kept. This works for any server, because the entries hold
    // none and get theirs at each call.
    static const Console::Table commands = Console::All();
    std::istringstream stream(line);
    std::string name;
    stream >> name;
    Words words;
    for (std::string word; stream >> word;) words.push_back(word);
    // An empty line ends here, without a tick and without the help.
    if (name.empty()) return "";
    const auto found = std::ranges::find(commands, name, &Console::Known::Name);
    const auto& ofFeatures = _world._tables.Commands;
    const auto ofFeature = std::ranges::find(ofFeatures, name, &ServerTables::Command::Name);
    // A name in neither table gets the usage of all commands as its answer.
    if (found == commands.end() && ofFeature == ofFeatures.end()) return Help(commands) + Help(ofFeatures);

    std::string answer;
    try {
        // The server's own commands go first, so a feature's command of the same name would not be
        // reached.
        if (found != commands.end()) {
            found->Run(*this, words, answer);
        } else {
            const int64_t offset = _world.ClockOffset;
            answer = ofFeature->Run(_world, words);
            // A feature has moved the clock. "time 0" adds nothing to it, but its word makes the
            // command send the state to each player logged in, as "time" alone does not. Its own
            // answer is dropped.
            if (_world.ClockOffset != offset) Command("time 0");  // the clients must learn of it
        }
        // Brings what the command has set going to the clients before the answer is given. A
        // command that throws skips both steps.
        Tick();
        Deliver();
    } catch (const std::exception& error) {
        answer = std::string("error: ") + error.what();
    }
    return answer;
}

}  // namespace morvik
