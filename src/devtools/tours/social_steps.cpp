/*
 * Lets a tour's second client talk and listen in the chat, opens the social screens and measures
 * the open chat. Friend lines travel through the server like those of another player. The timing
 * step instead hands lines straight to ChatManager, so what it measures is the app's own work and
 * not the way through the server.
 */
#include "client/chat/chat_manager.h"
#include "client/runtime/registry.h"
#include "client/session/server_connector.h"
#include "devtools/tours/frame_meter.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/second_client.h"
#include "devtools/tours/tour.h"
#include "net/messages/chat_messages.h"
#include "screens/social/chat/openers.h"
#include "screens/social/profile/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

SecondClient& ChattingFriend(Tour& tour) { return Present(tour.Game.Friend.get()); }

void LetFriendSay(Tour& tour, Tour::Words words) {
    // "Hi" with 3 is said as "Hi 1", "Hi 2" and "Hi 3", which keeps the lines distinct for
    // "friend-hears"; a count of 1 leaves the text as it is.
    const int32_t times = words.size() > 2 ? std::stoi(words[2]) : 1;
    for (int32_t i = 1; i <= times; i++)
        ChattingFriend(tour).Say(times == 1 ? words[1] : words[1] + " " + std::to_string(i), words[0] == "alliance");
}

// The whole text must match, exactly once: a lost line and a doubled one both fail. Heard lines
// pile up, so a text said twice in a tour no longer passes.
std::string CheckFriendHears(Tour& tour, Tour::Words text) {
    return std::ranges::count(ChattingFriend(tour).HeardLines(), text[0]) == 1 ? ""
                                                                               : "the friend has not heard it once";
}

// The frame in which a line arrives at the open chat, up to its meshes: the median of many.
void TimeChatLines(Tour& tour, Tour::Words) {
    ChatManager& chat = Registry::GetOnlyIfNoOtherWay<ChatManager>();
    chat::ServerChatRequest line;
    line.Name = line.PlayerId = "Pip";
    line.AvatarId = "profile_icon_character_2";
    const auto arrive = [&] {
        line.Time++;
        line.Text = "One more line for the history, number " + std::to_string(line.Time);
        chat.OnChatLine(line);
    };
    // Two series: a line into an empty chat, and one into a history at its full capacity.
    for (const size_t history : {size_t{0}, ChatManager::HistoryCapacity}) {
        std::vector<int64_t> times;
        for (int32_t round = 0; round < 101; round++) {
            if (history == 0) chat.GlobalChatMessages.clear();
            while (chat.GlobalChatMessages.size() < history) arrive();
            // Clearing the list directly tells nobody, so the events are raised by hand to make
            // the view drop its old lines.
            if (history == 0) chat.TriggerAllChatChangeEvents();
            // Lets the work of clearing or filling finish before the measured frame starts.
            tour.Game.Run(0.05);
            FrameMeter meter;
            meter.BeginFrame();
            arrive();
            tour.Game.RunFrame();
            meter.EndFrame();
            // The meter has seen a single frame, so its mean is that frame's time.
            times.push_back(meter.MeanMicroseconds());
        }
        std::ranges::sort(times);
        // Of 101 sorted times, index 50 has fifty on either side; a few disturbed frames do not
        // move it.
        std::printf("Measured: %ld us after %zu lines\n", times[times.size() / 2], history);
    }
}

}  // namespace

void AddSocialSteps() {
    Tour::AddStep({"friend-says", "global|alliance TEXT [N]", "in the chat; so many numbered lines", LetFriendSay});
    Tour::AddCondition({"friend-hears", "TEXT", "that line has reached the friend's chat", CheckFriendHears});
    Tour::AddStep({"time-chat", "", "tells what a new line costs the open chat, empty and full", TimeChatLines});
    Tour::AddScreen("chat [Alliance]", [](Tour&, Tour::Words channel) {
        StartChatActivity(ScreensOfTour(), channel.empty() ? ChatChannel::Global : ParseEnum<ChatChannel>(channel[0]));
    });
    Tour::AddScreen("recent-activity", [](Tour&, Tour::Words) { ShowRecentActivityDialog(ScreensOfTour()); });
    Tour::AddScreen("player [ID]", [](Tour&, Tour::Words words) {  // or the own double as a raid opponent
        ActivityManager& screens = ScreensOfTour();
        // Without an ID it is the own player and the last argument is true; with one it is that
        // player and false.
        StartPlayerInfoActivity(screens, words.empty() ? screens.Connector().PlayerId() : words[0], words.empty());
    });
}

}  // namespace morvik
