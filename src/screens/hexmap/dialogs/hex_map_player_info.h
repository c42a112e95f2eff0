/*
 * Declares the player info screen of the hex map as a pair: an activity that holds the inputs and
 * looks up the team, and a view controller that draws them. The activity prepares the view on
 * entering and calls OnPlayerFound when the team is known. The view goes back to the activity for
 * the inputs and for closing.
 */
#pragma once

#include <functional>
#include <vector>

#include "client/runtime/task.h"
#include "rules/hexmap/hex_cell_state.h"
#include "rules/hexmap/hex_map_player_state.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

class DialogFrame;
class GameProgress;
class GetHexMapPlayerInfoResponse;
class HexMapActivity;
class HexMapPlayerInfoViewController;
class HexMapTeamData;

// A member of the expedition with his team, over the island. The own player also sees the foe whom he stands at.
class HexMapPlayerInfoActivity : public Activity {
public:
    // Player and Cell are held by value, so they stay as they were at opening even if the map
    // changes. What must be current, such as points and own battle items, is read through Island.
    struct Inputs {
        engine::Handle<HexMapActivity> Island;
        TextKey Title;
        HexMapPlayerState Player;
        HexCellState Cell;
        std::function<void()> OnButtonClick;
        ButtonStyle Style = ButtonStyle::Normal;
        bool IgnoreButtonHighlight = false;
        std::vector<ButtonContent> ButtonContents;
    };

    std::string Name() const override { return "HexMapPlayerInfo"; }
    bool IsFullScreen() const override { return false; }
    const Inputs& Shown() const { return _inputs; }
    bool IsMainPlayer() const;

    void Prepare(Inputs inputs);
    void Enter() override;
    void Leave() override;
    void TakeNewRules() override { Close(); }  // an attack may have another price now
    void GoBack();

private:
    void RequestTeam();
    void OnTeamArrived(const GetHexMapPlayerInfoResponse& response);
    void FailSearch();

    engine::Handle<HexMapPlayerInfoViewController> _view;
    Inputs _inputs;
    // True only between entering for another player and the answer. A lost connection closes the
    // screen only in that time.
    bool _searchingForPlayer = false;
    int32_t _visit = 0;  // an answer to an earlier one is dropped
    // Held from Enter to Leave; assigning an empty one ends it.
    Subscription _connection;

    COMPONENT(HexMapPlayerInfoActivity, Activity)
};

// Draws either a searching part or a found part. Prepare has to come before OnPlayerFound, because
// it sets the activity from which the inputs are read.
class HexMapPlayerInfoViewController : public CompositeView {
public:
    void Prepare(HexMapPlayerInfoActivity& activity);
    void OnPlayerFound(const HexMapTeamData& team);

protected:
    void OnEnabled() override;
    engine::Object& PartsRoot() override { return *_contents; }

private:
    const GameProgress& Progress() const;
    void Explain(std::string_view path, const TextKey& title, const TextKey& message);
    void ShowSearchingPlayerView(bool show);
    void ShowMember(const HexMapPlayerState& player);
    void ShowSlot(const HexMapTeamData& team, int32_t slot);
    void SetupItems(const std::vector<std::string>& battleItemIds,
                    const IndexedDictionary<std::string, int32_t>& amounts);
    void SetEnemyInfo(const HexMapPlayerState& player, const HexCellState& cell);
    void ShowTitan(const HexCellState& cell);
    void ShowHorde(const HexCellState& cell);
    bool ShowPreview(const std::string& enemyId, Color tint);  // false when there is no such picture

    engine::Handle<DialogFrame> _frame;
    engine::Handle<engine::Object> _contents;
    engine::Handle<HexMapPlayerInfoActivity> _activity;
    // Marks the loading of enemy figures, so that SetEnemyInfo can stop those still under way
    // before it fills the stage again.
    const TaskTag _artTag{"hexmap_info_art"};

    COMPONENT(HexMapPlayerInfoViewController, CompositeView)
};

}  // namespace morvik
