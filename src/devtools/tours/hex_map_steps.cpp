// The island in tours: taps on its hexes, and a friend who plays on it from another client.
#include <cmath>
#include <cstdio>

#include "client/alliance/alliance_manager.h"
#include "devtools/tours/frame_meter.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/second_client.h"
#include "devtools/tours/tour.h"
#include "engine/device/device.h"
#include "engine/input/pointer.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/social/profile/profile_operations.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/map/hex_map_player.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "screens/hexmap/openers.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

namespace {

// The reference belongs to the open island screen, so it is fetched for each step and not kept.
HexMapViewController& IslandView(Tour& tour) {
    return *tour.WaitFor(":HexMapViewController").Get<HexMapViewController>();
}

// An empty answer ends the wait, and a text says what is still in the way. A view without a player
// figure counts as standing still. The position is worked out only after both waits, because the
// map may have moved under the hex until then.
void TapHex(Tour& tour, Tour::Words cell) {
    HexMapViewController& view = IslandView(tour);
    tour.WaitUntil(
        [&] { return view.InputDisabled() || (view.Player && view.Player->Moving) ? "The island takes no taps" : ""; });
    tour.WaitUntilHeard();
    tour.Tap(view.WorldPositionOf(std::stoi(cell[0])).XY());
}

// Receives before handing the friend out, so that each deed starts from what the server has sent
// so far.
SecondClient& FriendOf(Tour& tour) {
    if (!tour.Game.Friend) throw InvalidOperationException("No friend has come: `friend come`");
    tour.Game.Friend->Receive();
    return *tour.Game.Friend;
}

// Only an island answer that carries an error fails here; an answer of another type, or none,
// passes.
void DoOnIsland(SecondClient& client, std::shared_ptr<Operation> deed) {
    const auto answer = std::dynamic_pointer_cast<HexMapActionResponse>(client.Do(std::move(deed)));
    if (answer && answer->Error) throw InvalidOperationException("The friend was refused: " + *answer->Error);
}

// The path starts at the cell where the friend stands now, so the client needs a map with its own
// player on it. The goal is a cell index.
void WalkFriend(SecondClient& client, int32_t goal) {
    const HexMapClientState& map = Present(client.HexMap);
    const auto move = std::make_shared<HexMapMovePlayerOperation>();
    move->Path = Present(map.FindPath(Present(map.GetPlayer(client.PlayerId)).CurrentCellIndex, goal,
                                      *client.State->Config->Events->HexMap));
    DoOnIsland(client, move);
}

void FightAsFriend(SecondClient& client) {
    // The friend's first main team is stored as the island's attack team before the battle starts
    // with the same members.
    const auto team = std::make_shared<UpdateRequirementTeamOperation>();
    team->TeamId = Heroes::HexMapAttackTeamId;
    team->Team = client.State->Heroes->GetMainTeam(0);
    client.Do(team);

    const HexMapPlayerState& self = *Present(client.HexMap).Players.Item(client.PlayerId);
    // The battle is for the contents of the cell the friend stands on, so "friend walk" has to
    // bring it there first.
    const auto start = std::make_shared<StartHexMapBattleOperation>(
        Present(client.HexMap->GetRevealedCellWithContents(self.CurrentCellIndex)));
    start->TeamMembers = self.GetTeamMemberDefinitions(team->Team.TeamMembers);
    start->BlessingsToAmounts = client.HexMap->BlessingsToAmounts;
    const auto seed = std::dynamic_pointer_cast<StartBattleResponse>(client.Do(start));
    if (!seed) throw InvalidOperationException("The friend's battle was refused");
    BattleData& battle = *client.State->Battling->BattleData;
    // The server's answer brings the random state, so it goes in before anything is played;
    // otherwise the friend's outcomes would part from the server's.
    battle.Reseed(seed->Random);
    battle.ReplayIfNeeded(client.State->Config);
    // A fixed seed makes the friend choose the same moves in each run. Each move goes through the
    // client as an operation, and the battle is closed only when its logic says that it is
    // finished.
    AutoPlayer hand(*battle.Logic, DeterministicRandom::WithSeed(1));
    while (!battle.Logic->IsBattleFinished())
        client.Do(std::make_shared<PerformBattleActionOperation>(hand.NextAction()));
    client.Do(std::make_shared<FinishBattleOperation>());
}

void PlayFriend(Tour& tour, Tour::Words words) {
    const std::string& verb = words[0];
    if (verb == "come") {
        // Needs a running server, since Server() throws without one. A friend who is already there
        // is replaced.
        tour.Game.Friend = std::make_unique<SecondClient>(tour.Game.Server());
        const auto rename = std::make_shared<UpdateProfileNameOperation>();
        rename->Name = "Pip";
        tour.Game.Friend->Do(rename);
    } else if (verb == "go") {
        tour.Game.Friend.reset();
    } else if (verb == "walk") {
        // Each cell is a walk of its own from where the last one ended: "walk 12 30" goes to 12
        // and then on to 30. FriendOf() is called each time, so the client catches up in between.
        for (const std::string& cell : words.subspan(1)) WalkFriend(FriendOf(tour), std::stoi(cell));
    } else if (verb == "fight") {
        FightAsFriend(FriendOf(tour));
    } else if (verb == "open") {
        DoOnIsland(FriendOf(tour), std::make_shared<CollectHexMapChestOperation>());
    } else if (verb == "collect") {
        FriendOf(tour).TakeOverPendingOperations();
    } else {
        throw ArgumentException("A friend cannot " + verb);
    }
}

// An empty answer means that the condition holds. The maps are compared as whole JSON texts, so a
// difference in any written field counts.
std::string CheckSameIsland(Tour& tour, Tour::Words) {
    const auto own = ScreensOfTour().Screen<HexMapActivity>().HexMapState();
    const auto theirs = FriendOf(tour).HexMap;
    if (!own || !theirs) return "A client has no map";
    return JsonHandler::Write(*own) == JsonHandler::Write(*theirs) ? "" : "The two clients' maps differ";
}

// The app's own configuration and map are replaced, so nothing else can be played after it.
void TimeIslandOfWidth(Tour& tour, Tour::Words words) {
    constexpr int32_t Frames = 600, Grass = 2;
    const int32_t width = std::stoi(words[0]);
    HexMapActivity& screen = ScreensOfTour().Screen<HexMapActivity>();
    auto& rules = const_cast<HexMapConfiguration&>(screen.HexMapConfig());
    // The width is set before TotalCellCount() is asked, so that the cell types are filled for the
    // new map.
    rules.HexMapWidth = width;
    rules.CellTypes.assign(static_cast<size_t>(rules.TotalCellCount()), Grass);
    HexMapClientState& map = *screen.HexMapState();
    map.RevealedCellIds.Clear();
    // Reveals every third cell: 0, 3, 6 and so on.
    for (int32_t index = 0; index < rules.TotalCellCount(); index += 3) map.RevealCell(index);
    // Half the rows down and half a row across: a width of 31 gives 31 * 15 + 15 = 480. All
    // players are moved, so that none keeps a cell of the old map.
    for (const auto& member : map.Players.Values()) member->CurrentCellIndex = width * (width / 2) + width / 2;
    // Called once rules, revealed cells and players all fit the new width.
    screen.Prepare();

    const Vector2 middle = engine::Device::Current().ScreenSize / 2;
    engine::Input& input = engine::Input::Current();
    tour.WaitUntilHeard();
    input.InjectPress(middle);
    FrameMeter meter;
    for (int32_t frame = 0; frame < Frames; frame++) {
        // The finger starts in the middle and swings up to 480 to each side, twice as slowly up
        // and down as sideways. It stays pressed for all 600 frames, so the whole measurement is
        // one drag.
        const float turn = static_cast<float>(frame) * 0.05f;
        input.InjectMove(middle + Vector2{std::sin(turn), std::sin(turn / 2)} * 480);
        // Only the game's frame lies between the two calls, so moving the finger is not counted.
        meter.BeginFrame();
        tour.Game.RunFrame();
        meter.EndFrame();
    }
    input.InjectRelease();
    // Time for the map to come to rest before the tour goes on.
    tour.Game.Run(2);
    // The mean, not the highest: 1,200,000 us over 600 frames give 2000.
    std::printf("Measured: %ld\n", meter.MeanMicroseconds());
}

}  // namespace

void AddHexMapSteps() {
    Tour::AddScreen("island", [](Tour&, Tour::Words) { StartHexMapActivity(ScreensOfTour()); });
    Tour::AddStep({"hex", "CELL", "taps that hex of the island, once it takes taps", TapHex});
    Tour::AddStep({"friend", "WHAT ...",
                   "a second client: come, go, collect; on the island: walk CELL ..., fight, open", PlayFriend});
    Tour::AddStep(
        {"time-island", "WIDTH", "tells what a frame of scrolling an island of that width costs", TimeIslandOfWidth});
    Tour::AddCondition({"same-island", "", "the friend's client has the map that the app has", CheckSameIsland});
}

}  // namespace morvik
