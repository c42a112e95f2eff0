/*
 * Compares what the client's services hold for the player before and after a restart, and fails at
 * the first service that differs. HeldForPlayer walks the registered services, looks up a teller
 * for each by its type name and stores what it tells as JSON text. RequireLikeNew calls it once,
 * quits the game, waits for it to be up again and calls it a second time. Both calls get the same
 * moment as `until`, so that events and chat lines which arrive later do not count as differences.
 */
#include <map>
#include <sstream>

#include "client/alliance/alliance_manager.h"
#include "client/chat/chat_manager.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/registry.h"
#include "client/services/entity_highlight_manager.h"
#include "client/session/server_connector.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "core/time/game_time.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "net/messages/hex_map_messages.h"
#include "net/messages/war_messages.h"

// Whatever has disturbed the client, it must hold for its player what a freshly started one holds.

namespace morvik {

namespace {

// Of what has a time, what is not newer than `until`: the world goes on meanwhile.
using ServiceTeller = std::function<JsonNode(engine::Component& service, int64_t until)>;

// A missing value becomes an empty node instead of being left out, so a state that is there before
// the restart and gone after it, or the other way round, shows up in the comparison.
template <class T>
JsonNode WrittenIfAny(const std::shared_ptr<T>& value) {
    return value ? JsonHandler::Write(*value) : JsonNode();
}

JsonNode TellAlliance(AllianceManager& alliances, int64_t until) {
    JsonNode all = JsonNode::Object(), feed = JsonNode::Array();
    for (const AllianceEvent& event : alliances.CurrentAllianceEvents) {
        // The limit is inclusive and the same in both passes: with `until` at 1000, an event of
        // 1000 is told both times and one of 1001 neither time.
        if (event.Timestamp <= until) feed.Add(JsonHandler::Write(event));
    }
    all.AddField("alliance, titan", WrittenIfAny(alliances.CurrentAlliance));
    all.AddField("feed", std::move(feed));
    all.AddField("war", WrittenIfAny(alliances.WarState));
    all.AddField("island", WrittenIfAny(alliances.HexMapState));
    all.AddField("out of order", JsonNode(alliances.WarTemporarilyDisabled()));
    return all;
}

JsonNode TellChat(ChatManager& chat, int64_t until) {
    JsonNode lines = JsonNode::Array();
    for (const auto& line : chat.AllChatMessages) {
        // Filtered like the alliance's feed. The counter and the mute fields below carry no time,
        // so they are told as they stand when asked.
        if (line->ServerTime <= until)
            lines.Add(JsonNode(NameOf(line->ChatChannel) + " " + line->PlayerName + ": " + line->Text.Id));
    }
    JsonNode all = JsonNode::Object();
    all.AddField("lines", std::move(lines));
    all.AddField("unread", JsonNode(int64_t{chat.GetPendingAllianceMessagesCounter()}));
    all.AddField("muted", JsonNode(chat.IsMuted()));
    all.AddField("why", JsonNode(NameOf(chat.MuteReason)));
    all.AddField("only globally", JsonNode(chat.MutedGlobalOnly));
    return all;
}

// The quests have no time to filter by; the unused parameter is there to fit the signature that
// TellerOf takes.
JsonNode TellQuests(QuestManager& quests, int64_t) {
    JsonNode all = JsonNode::Object();
    all.AddField("lines", JsonHandler::Write(quests.GetActiveQuestLines()));
    all.AddField("new", JsonNode(int64_t{quests.NewQuestsCount()}));
    return all;
}

JsonNode TellMarks(EntityHighlightManager& marks, int64_t) {
    JsonNode all = JsonNode::Object();
    for (const EntityType type : {EntityType::Hero, EntityType::Weapon, EntityType::Item, EntityType::Avatar})
        all.AddField(NameOf(type), JsonNode(int64_t{marks.Count(type)}));
    return all;
}

JsonNode TellSession(ServerConnector& connector, int64_t) { return JsonNode(connector.PlayerId()); }

// Gives tellers for different service classes one common type, so that they fit into one map. The
// cast is to a reference, so a service registered under the name of another class throws
// std::bad_cast instead of being read wrongly.
template <class T>
ServiceTeller TellerOf(JsonNode (*tell)(T&, int64_t)) {
    return [tell](engine::Component& service, int64_t until) { return tell(dynamic_cast<T&>(service), until); };
}

// Every service of the app. Those without a teller keep nothing of the player beyond his state, or ask for it anew
// whenever they show it.
const std::map<std::string, ServiceTeller>& KnownServices() {
    // Built at the first call and then shared. HeldForPlayer compares an iterator from one call
    // with end() from another, which is valid only because both refer to this same map. An entry
    // with {} holds an empty std::function, which tests as false.
    static const std::map<std::string, ServiceTeller> services = {
        {"AllianceManager", TellerOf(TellAlliance)},
        {"ChatManager", TellerOf(TellChat)},
        {"QuestManager", TellerOf(TellQuests)},
        {"EntityHighlightManager", TellerOf(TellMarks)},
        {"ServerConnector", TellerOf(TellSession)},
        {"ActivityManager", {}},
        {"AdsHelper", {}},
        {"AnalyticsManager", {}},
        {"AppsflyerManager", {}},
        {"AssetBundlesManager", {}},
        {"AudioManager", {}},
        {"BackgroundDownloadsManager", {}},
        {"ChallengeSeasonMissionManager", {}},
        {"Conductor", {}},
        {"CrashDetection", {}},
        {"DeepLinkManager", {}},
        {"FacebookSocialLoginHelper", {}},
        {"GameProgressManager", {}},
        {"GooglePlayAchievementsHelper", {}},
        {"HelpshiftManager", {}},
        {"InAppPurchasesManager", {}},
        {"LeaderboardManager", {}},
        {"LogEventTracker", {}},
        {"LoggingService", {}},
        {"NotificationHelper", {}},
        {"OffersManager", {}},
        {"RecentActivityManager", {}},
        {"SocialLoginHelper", {}},
        {"TaskManager", {}},
        {"TimeProvider", {}},
        {"TrackingManager", {}},
        {"TutorialTracker", {}},
        {"VideoAdsManager", {}},
    };
    return services;
}

std::map<std::string, std::string> HeldForPlayer(int64_t until) {
    std::map<std::string, std::string> held;
    for (const auto& service : Registry::Instance().StaticComponents) {
        const std::string& name = service->ActualType().Name();
        const auto known = KnownServices().find(name);
        // A service that is not listed stops the check rather than being passed over, so whoever
        // adds one has to decide whether it needs a teller.
        if (known == KnownServices().end())
            throw InvalidOperationException("Does " + name +
                                            " keep anything for the player? Say so in player_steps.cpp");
        // The pretty style spreads the JSON over many lines, which DifferenceOf relies on to point
        // at a single place.
        if (known->second) held[name] = ToJsonText(known->second(*service, until), JsonStyle::Pretty);
    }
    return held;
}

// Walks both texts in step and stops at the first pair of lines that differ, keeping the last
// equal line as context. If the texts share a line "{" and then have "new": 1 and "new": 2, the
// message shows "{" followed by those two lines.
std::string DifferenceOf(const std::string& before, const std::string& after) {
    std::istringstream old(before), fresh(after);
    std::string a, b, context;
    while (std::getline(old, a) && std::getline(fresh, b) && a == b) context = a;
    return context + "\n held:  " + a + "\n fresh: " + b;
}

void RequireLikeNew(Tour& tour, Tour::Words) {
    const auto settle = [&] {
        tour.WaitUntil([&] {
            // The connector is asked for only once "started" holds, because && stops at the first
            // failure.
            const bool ready = tour.Check(std::vector<std::string>{"started"}).empty() &&
                               Registry::GetOnlyIfNoOtherWay<ServerConnector>().Chat().ChatServiceConnected();
            return ready ? "" : "the client is not connected";
        });
        tour.Game.Run(3);
    };
    settle();
    // Taken after settling and before the first reading, then used again after the restart. A
    // fresh time for the second pass would let in whatever has happened meanwhile.
    const int64_t until = GameTime::ServerTimeSeconds();
    const auto held = HeldForPlayer(until);
    // The first reading must be complete by now: it is kept as text, so it does not depend on
    // services that go away with the game.
    tour.Game.Quit();
    settle();
    for (const auto& [service, fresh] : HeldForPlayer(until)) {
        if (held.at(service) != fresh)
            throw InvalidOperationException(service + " differs after " + DifferenceOf(held.at(service), fresh));
    }
}

}  // namespace

void AddPlayerSteps() {
    Tour::AddStep(
        {"like-new", "", "the client holds for its player what it holds after a fresh start", RequireLikeNew});
}

}  // namespace morvik
