/*
 * Keeps what the clients tell about themselves and lets the operator read it. Log lines of all
 * players go into one shared ClientLog, while crashes, ids and advert counts go into a
 * DeviceReports note for each player. Reports arrive with a login through TakeClientReports or in
 * requests of their own, and both ways use KeepEvents and ChangeReports. The commands list this
 * data, switch the shared ConnectionBasedConfig that RegimesOf hands out, and tell apps to
 * restart.
 */
#include "server/telemetry/client_reports.h"

#include "core/json/json_text.h"
#include "core/support/errors.h"
#include "core/support/text.h"
#include "net/messages/account_messages.h"
#include "server/server_tables.h"

namespace morvik {

MODEL_MEMBERS(ClientLog) = {MEMBER(Lines)};

MODEL_MEMBERS(DeviceReports) = {
    MEMBER(Crashes),
    MEMBER(AdvertisingId, Optional),
    MEMBER(AttributionId, Optional),
    MEMBER(PushLanguage, Optional),
    MEMBER(AdvertsLoaded),
    MEMBER(AdvertsMissed),
};

namespace {

using Words = std::vector<std::string>;

// Clients may say what they like, at any length, and it is kept.
constexpr size_t LongestLine = 1000, LongestId = 100;

// The limit counts UTF-16 units, not bytes.
std::string IdOf(const std::string& told) { return Utf16Cut(told, LongestId); }

// Reads the player's note, lets the caller change the copy and stores it again. Changes to
// DeviceReports should go through here, since without SetNote they would be lost.
template <class Change>
void ChangeReports(World& world, ServerPlayer& player, const Change& change) {
    auto reports = world.NoteOf<DeviceReports>(player);
    change(reports);
    world.SetNote(player, reports);
}

void KeepEvents(World& world, const ServerPlayer& player, const std::vector<ClientEvent>& events) {
    // A reference to the shared log, so lines added here are kept without being stored again.
    std::vector<std::string>& lines = world.Shared<ClientLog>().Lines;
    for (const ClientEvent& event : events) {
        // The cut applies to the whole line, so the start of the player's id and the event type
        // take their share of the 1000 units.
        lines.push_back(Utf16Cut(
            player.PlayerId.substr(0, 8) + " " + event.EventType() + ": " + event.Message().value_or(""), LongestLine));
    }
    // Drops the oldest lines, which stand in front: of 2010 lines the first 10 go. This is done
    // once for a whole batch, so the log may be longer than MaxLines during the loop.
    if (lines.size() > ClientLog::MaxLines) lines.erase(lines.begin(), lines.end() - ClientLog::MaxLines);
}

std::string ListEvents(World& world, const Words& words) {
    std::string text;
    for (const std::string& line : world.Shared<ClientLog>().Lines) {
        const auto has = [&](const std::string& word) { return line.find(word) != line.npos; };
        // A line must contain every word given, in the same upper and lower case. With no words
        // the whole log is listed.
        if (std::all_of(words.begin(), words.end(), has)) text += line + "\n";
    }
    return text;
}

std::string ListDevices(World& world, const Words&) {
    std::string text;
    for (const auto& player : world.Players()) {
        if (player->IsMadeUp()) continue;
        text += player->PlayerId + " " + ToJsonText(JsonHandler::Write(world.NoteOf<DeviceReports>(*player))) + "\n";
    }
    return text;
}

std::string SwitchRegimes(World& world, const Words& words) {
    using Config = ConnectionBasedConfig;
    // Maps each word of the command to the member it sets. A new regime needs an entry here and a
    // mention in the help text of the command below.
    static const IndexedDictionary<std::string, bool Config::*> switches = {
        {"california", &Config::UnderCaliforniaConsumerPrivacyAct},
        {"gdpr", &Config::UnderGdpr},
        {"tcf", &Config::UnderTcf},
        {"age-gate", &Config::UnderUkAgeGate},
        {"embargo", &Config::Embargoed},
        {"no-chat", &Config::GlobalChatDisabled},
        {"mini-game", &Config::MiniGameSupported},  // new players begin with a level of the shooter
    };
    // Begins with the defaults and not with the present regimes, so each command replaces the
    // last: "gdpr" after "tcf" does not keep "tcf". With no words, all go back to their defaults.
    Config regimes;
    for (const std::string& word : words) {
        const auto* const found = switches.TryGetValue(word);
        if (!found) throw ArgumentException("No such regime: " + word);
        regimes.*(*found) = true;
    }
    // Stored only after all words were understood, so an unknown one throws and leaves the old
    // regimes in force.
    world.Shared<Config>() = regimes;
    return "Holds from the next login on";
}

std::string ForceRestart(World& world, const Words&) {
    ForcedAppRestartNotification notification;
    notification.Time = world.Now();
    for (const auto& player : world.Players()) {
        // Players who are offline are passed over, and nothing is kept to tell them later.
        if (player->Online) world.Notify(*player, notification);
    }
    return "";
}

void AddTrackingAnswers(ServerTables& tables) {
    tables.OnRequest<TrackingIdentifierRequest>([](RequestCall& call, const TrackingIdentifierRequest& request) {
        ChangeReports(call.World, call.Player,
                      [&](auto& reports) { reports.AdvertisingId = IdOf(request.AdvertisingId); });
        call.Answer(TrackingIdentifierResponse());
    });
    tables.OnRequest<TrackAppsFlyerRequest>([](RequestCall& call, const TrackAppsFlyerRequest& request) {
        ChangeReports(call.World, call.Player,
                      [&](auto& reports) { reports.AttributionId = IdOf(request.AppsFlyerDeviceId); });
        TrackAppsFlyerResponse response;
        response.PreferenceKey = request.PreferenceKey;
        call.Answer(response);
    });
    tables.OnRequest<TrackVideoAdsRequest>([](RequestCall& call, const TrackVideoAdsRequest& request) {
        // A mere request for an advert is not counted. Of the other actions, Loaded raises one
        // counter and any other raises the missed one.
        if (request.TrackAction == VideoAdsTrackAction::Request) return;
        ChangeReports(call.World, call.Player, [&](auto& reports) {
            (request.TrackAction == VideoAdsTrackAction::Loaded ? reports.AdvertsLoaded : reports.AdvertsMissed)++;
        });
    });
}

}  // namespace

void TakeClientReports(World& world, ServerPlayer& player, const std::optional<std::vector<ClientEvent>>& events,
                       bool crashed) {
    // No events at all and an empty list come to the same: no line is added.
    if (events) KeepEvents(world, player, *events);
    // A crash is counted once for each call that reports it.
    if (crashed) ChangeReports(world, player, [](auto& reports) { reports.Crashes++; });
}

// Returns a copy, so a later "regime" command does not alter what a caller already holds.
ConnectionBasedConfig RegimesOf(World& world) { return world.Shared<ConnectionBasedConfig>(); }

void AddClientReportAnswers(ServerTables& tables) {
    AddTrackingAnswers(tables);
    tables.OnRequest<ClientEventsRequest>([](RequestCall& call, const ClientEventsRequest& request) {
        KeepEvents(call.World, call.Player, request.Events);
        call.Answer(ClientEventsResponse());
    });
    tables.OnRequest<SetPushDataRequest>([](RequestCall& call, const SetPushDataRequest& request) {
        ChangeReports(call.World, call.Player, [&](auto& reports) { reports.PushLanguage = IdOf(request.Language); });
    });
    tables.OnRequest<RemovePushDataRequest>([](RequestCall& call, const RemovePushDataRequest&) {
        // Removes the language altogether, because its presence is what shows that notifications
        // are wanted.
        ChangeReports(call.World, call.Player, [](auto& reports) { reports.PushLanguage.reset(); });
    });

    tables.Commands.push_back({"client-log", "[WORD ...]", "lists the lines of the clients' logs", &ListEvents});
    tables.Commands.push_back({"devices", "", "lists crashes, tracking ids and adverts of each player", &ListDevices});
    tables.Commands.push_back({"regime", "[NAME ...]",
                               "only these hold: california gdpr tcf age-gate embargo no-chat mini-game",
                               &SwitchRegimes});
    tables.Commands.push_back({"force-restart", "", "has all apps quit at their next safe pause", &ForceRestart});
}

}  // namespace morvik
