// Plays the rules of the game on one player's state, without a screen or a server.
//
//     tools/build rules_console
//     build/rules_console [--configuration FOLDER] [--state FILE] [--seed N] < LINES
//
// Each line is one of
//     {"operationType": "Donate", "gems": 5}    applies an operation; what it does not name is 0 or empty. A rule that
//                                               answers NeedRandom goes on when the line comes again with "randomSeed"
//     {"time": 600}                             lets so many seconds of game time pass
//     {"save": "FILE"}                          for --state
//     {"expect": "gold: 300 -> 305"}            fails unless the answer to the line before has this in it; an error
//                                               that is expected is no failure (tests/scenarios/)
//     # a remark
// and is answered by the result, the events, every changed member and the hash of the state. After an error the state
// is what it was before the line. The exit code is 1 when any line has failed.

#include <algorithm>
#include <iostream>
#include <memory>
#include <optional>
#include <span>
#include <sstream>
#include <string>
#include <utility>

#include "core/json/json_difference.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "core/support/files.h"
#include "core/support/parse_number.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation_rules.h"
#include "rules/state/operation_type.h"

namespace morvik {
namespace {

// Also takes the operations of a log, with all their members.
std::shared_ptr<Operation> ReadOperation(const JsonNode& line) {
    const std::string type(line.GetField("operationType").Str());
    const auto sample = std::static_pointer_cast<Operation>(ModelFamilyOf<Operation>().Make(type));
    JsonNode whole = JsonHandler::Write(*sample);
    const auto& members = sample->ActualModel().Members();
    for (const auto& [key, value] : line.Fields()) {
        if (std::none_of(members.begin(), members.end(), [&](const auto& member) { return member.Key == key; })) {
            throw ArgumentException(type + " has no member " + std::string(key.Str()));
        }
        whole.SetField(key.Str(), value);
    }
    return JsonHandler::Read<std::shared_ptr<Operation>>(whole);
}

void PrintChanges(const std::string& path, const JsonNode& before, const JsonNode& change) {
    if (change.IsNull()) return;
    if (change.IsObject()) {
        for (const auto& [key, inner] : change.Fields()) {
            const std::string name(key.Str());
            if (before.IsArray()) {
                PrintChanges(path + "[" + name + "]", before.Items()[std::stoul(name)], inner);
            } else {
                PrintChanges(path.empty() ? name : path + "." + name, before.GetField(name), inner);
            }
        }
    } else if (change.Count() == 0) {
        std::cout << "changed " << path << ": " << ToJsonText(before) << " -> gone\n";
    } else {
        const JsonNode after = change.Count() == 2 ? change.Items()[0] : ApplyDifference(before, change);
        std::cout << "changed " << path << ": " << ToJsonText(before) << " -> " << ToJsonText(after) << "\n";
    }
}

class RulesConsole {
public:
    RulesConsole(std::shared_ptr<const LogicConfiguration> configuration, const std::string& stateFile, int32_t seed)
        : _configuration(std::move(configuration)) {
        if (stateFile.empty()) {
            constexpr int64_t startTime = 800'000'000;
            _state = std::make_shared<GameProgress>(_configuration, startTime, DeterministicRandom::WithSeed(seed));
            _lastGood = JsonHandler::Write(*_state);
        } else {
            const std::optional<std::string> text = ReadFile(stateFile);
            if (!text) throw ArgumentException("There is no file " + stateFile);
            _lastGood = ParseJson(*text);
            PutBack();
        }
        _state->PollPendingEvents();
    }

    bool Execute(const std::string& text) {
        try {
            const JsonNode line = ParseJson(text);
            if (line.FindField("operationType")) {
                Apply(*ReadOperation(line));
            } else if (const JsonNode* seconds = line.FindField("time")) {
                _state->CatchUp(_state->Time + JsonHandler::Read<int64_t>(*seconds));
            } else if (const JsonNode* file = line.FindField("save")) {
                WriteFile(JsonHandler::Read<std::string>(*file), ToJsonText(_lastGood, JsonStyle::Pretty));
                return true;
            } else {
                throw ArgumentException("Neither operationType nor time nor save");
            }
            Report();
            return true;
        } catch (const std::exception& error) {
            std::cout << "error " << TypeNameOf(error) << ": " << error.what() << std::endl;
            PutBack();
            return false;
        }
    }

private:
    void Apply(Operation& operation) {
        if (operation.OperationType() == OperationType::ApplyPendingOperations) {
            throw NotSupportedException("The operations of a batch are not part of it");
        }
        if (operation.Time != 0) _state->CatchUp(operation.Time);
        const OperationResult result = _state->Apply(operation);
        std::cout << "result " << NameOf(result) << "\n";
    }

    void Report() {
        for (const auto& event : _state->PollPendingEvents()) std::cout << "event " << event->ToString() << "\n";
        const JsonNode before = std::exchange(_lastGood, JsonHandler::Write(*_state));
        PrintChanges("", before, Difference(before, _lastGood));
        std::cout << "hash " << static_cast<int32_t>(JsonHandler::Hash(*_state)) << std::endl;
    }

    void PutBack() {
        _state = JsonHandler::Read<std::shared_ptr<GameProgress>>(_lastGood);
        _state->Init(_configuration, false);
    }

    std::shared_ptr<const LogicConfiguration> _configuration;
    std::shared_ptr<GameProgress> _state;
    JsonNode _lastGood;
};

int Run(std::span<char*> arguments) {
    std::string configurationFolder = CONFIGURATION_FOLDER, stateFile;
    int32_t seed = 1;
    for (size_t i = 0; i < arguments.size(); i += 2) {
        const std::string option = arguments[i];
        if (i + 1 == arguments.size())
            throw ArgumentException("Usage: rules_console [--configuration FOLDER] [--state FILE] [--seed N] < LINES");
        const std::string value = arguments[i + 1];
        if (option == "--configuration") {
            configurationFolder = value;
        } else if (option == "--state") {
            stateFile = value;
        } else if (option == "--seed") {
            seed = RequireNumber<int32_t>(value);
        } else {
            throw ArgumentException("Unknown option " + option);
        }
    }

    RegisterRules();
    const std::shared_ptr<const ClientConfig> configuration = ReadDefaultConfigAndId(configurationFolder).Apply();
    RulesConsole console({configuration, &configuration->Logic}, stateFile, seed);
    bool good = true, failed = false;
    std::ostringstream answer;
    for (std::string line; std::getline(std::cin, line);) {
        if (line.empty() || line[0] == '#') continue;
        if (line.starts_with(R"({"expect")")) {
            const std::string wanted(ParseJson(line).GetField("expect").Str());
            const bool found = answer.str().find(wanted) != std::string::npos;
            if (!found) std::cout << "expected " << wanted << std::endl;
            good &= found;
            if (wanted.starts_with("error")) failed = false;
            continue;
        }
        good &= !failed;
        answer.str("");
        std::streambuf* const output = std::cout.rdbuf(answer.rdbuf());
        failed = !console.Execute(line);
        std::cout.rdbuf(output);
        std::cout << answer.str() << std::flush;
    }
    return good && !failed ? 0 : 1;
}

}  // namespace
}  // namespace morvik

int main(int count, char** arguments) {
    try {
        return morvik::Run({arguments + 1, static_cast<size_t>(count - 1)});
    } catch (const std::exception& error) {
        std::cerr << error.what() << std::endl;
        return 2;
    }
}
