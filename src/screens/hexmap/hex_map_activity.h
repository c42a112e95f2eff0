#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/alliance/alliance_manager.h"
#include "rules/events/event_definition.h"
#include "rules/hexmap/hex_map_state.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/widgets/buttons/button_info.h"

namespace morvik {

class AllianceManager;
class AllianceRankingResponse;
class GameProgress;
class GameProgressManager;
class HexMapConfiguration;
class HexMapGridItem;
class HexMapViewController;
class LeaderboardManager;
class TopAlliancesLeaderboardResponse;
enum class TabType : int32_t;

// The island that an alliance explores together. The map is the AllianceManager's: a deed goes to the server as an
// operation and is shown when its push comes back, as for every other member.
class HexMapActivity : public Activity {
public:
    using Id = const std::string&;

    GenericEventDefinition CurrentEvent;
    bool InputDisabled = false;  // while an answer is awaited

    HexMapActivity() { PlaylistType = morvik::PlaylistType::MonsterIslandMap; }
    std::string Name() const override { return "HexMap"; }
    bool IsFullScreen() const override { return true; }

    // ---- how things stand; ask anew every time ----

    const HexMapConfiguration& HexMapConfig() const;
    std::shared_ptr<HexMapClientState> HexMapState() const;  // none once the alliance has no event
    const std::string& PlayerId() const;
    std::shared_ptr<HexMapPlayerState> Player() const;  // none for a spectator
    AllianceManager& Alliance() const { return *_allianceManager; }
    const std::string& EventId() const { return CurrentEvent.Id; }
    bool HexMapDisabled() const;
    bool IsPlayerTeamAlive() const;
    HexCellState CellAt(int32_t index) const;  // an empty one where nothing was found
    std::optional<std::string> GetLocationKey(const HexCellState& cell) const;
    morvik::HexMapState::Amounts GetBattleItems() const;

    // ---- the stack ----

    bool ResolveCurrentEvent();
    void Prepare();
    void Enter() override;
    void Resume() override;
    void TakeNewRules() override;
    void Leave() override;
    bool HandleBackAction() override;
    void GoBack();
    void StartChatActivity();
    void OnHexMapDisabled();

    // ---- deeds (hex_map_deeds.cpp) ----

    void MoveMainPlayer(const std::vector<int32_t>& path);
    void StartBattle(const HexCellState& cell);
    void CollectChest(const HexCellState& cell);
    void OnHexMapActionError(Id error);
    void ShowAttackFinishedDialogIfNeeded();

    // ---- what it tells (hex_map_information.cpp) ----

    void TryShowInvestigationDialog(HexMapGridItem& item, const HexCellState& cell);
    void ShowEnemyInfo(const HexCellState& cell);
    void ShowChestInfo(const HexCellState& cell);
    void ShowPlayerInfo(Id playerId, int32_t cellIndex);
    void ShowSettingsDropdown(engine::Transform& anchor);
    void ShowEventInfo();
    void ShowAllianceInfo();
    void ShowLeaderboard(TabType contentTab);
    void ShowInspectAllianceView(int32_t allianceId);
    void RequestLeaderboard(int32_t difficulty, std::function<void(const TopAlliancesLeaderboardResponse&)> onSuccess,
                            std::function<void(Id)> onError);
    void RequestRanking(std::function<void(const AllianceRankingResponse&)> onSuccess, std::function<void(Id)> onError);
    // These two say nothing once the screen was left.
    void ShowLightweightNotification(const TextKey& message);
    void ShowAllianceLightweightError(Id error);

private:
    // The one button of the screen that tells of a member or a foe.
    struct InfoButton {
        std::vector<ButtonContent> Contents;
        std::function<void()> OnClick;  // after that screen has closed
        ButtonStyle Style = ButtonStyle::Normal;
        bool IgnoreHighlight = false;
    };

    const GameProgress& Progress() const;
    morvik::HexMapState::Team AttackTeam() const;
    bool InputAllowed() const;
    void NextFrameIfActive(std::function<void()> action);
    void Subscribe();
    void OnTick();
    void OnHexMapChanged();
    void LeaveWhateverGoesOn();

    void Attack();
    void OpenBattle(const HexCellState& cell);
    void OpenChest();
    void OnChestCollected(int32_t cellIndex, Id playerId, Id blessingId);

    void ShowInfoScreen(const TextKey& title, const HexMapPlayerState& player, const HexCellState& cell,
                        InfoButton button);
    void ShowChestMessage(const HexCellState& cell, Id keyPrefix, DialogType type, std::vector<ButtonInfo> buttons);
    void EditTeam(bool atCampsite, const morvik::HexMapState::Amounts& items);
    bool IsInvestigationDialogOnTop();
    bool WasWelcomed() const;
    bool ShowWelcomeMessageIfNeeded();
    void ShowWelcomeMessage();
    bool ShowForceTeamEditIfNeeded();

    engine::Handle<HexMapViewController> _view;
    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<AllianceManager> _allianceManager;
    engine::Handle<LeaderboardManager> _leaderboardManager;
    std::vector<Subscription> _subscriptions;
    bool _startingBattle = false;

    COMPONENT(HexMapActivity, Activity)
};

void RegisterHexMapTypes();

}  // namespace morvik
