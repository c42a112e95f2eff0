#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/runtime/routine_queue.h"
#include "core/collections/grid.h"
#include "rules/battle/board/battle_logic.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity.h"

namespace morvik {

class AllianceWarBattleData;
class BattleStateManager;
class BattleTutorials;
class BattleViewController;
class BlessingInstance;
class ConfigurationManager;
class ContinueWithGemsDialog;
class GameProgress;
class GameProgressManager;
class LevelUpEvent;
class OpponentData;
struct ResourceValues;
enum class WarEnemySupportType : int32_t;

// The screen of every battle. The rules resolve a whole turn at once and report its steps; the screen queues the view's
// routine for each and plays the queue when the turn is over. Input goes the other way, to the battle's driver. It also
// decides how a battle ends, and which screen follows.
class BattleActivity : public Activity {
public:
    using Action = std::function<void()>;

    static constexpr int32_t Untimed = INT32_MAX;  // seconds left; no arithmetic on it
    static constexpr float DimmerDelay = 0.3f;
    static constexpr int64_t DebugStateDelayTicks = 300'000'000;

    // What the alliance's side tells of a war or a hex map; it is not part of the player's own state.
    struct AllianceLink {
        struct WarOpponent {
            std::string Name, AllianceName;
        };
        std::function<std::optional<WarOpponent>(const std::string& playerId)> FindWarOpponent;
        std::function<void(BattleActivity&)> FinishWarAttack, GoToAllianceWarMap, FinishHexMapAttack;
        std::function<int64_t()> HexMapEndTime;  // 0 while there is no such event
    };
    AllianceLink Alliance;

    BattleActivity();
    ~BattleActivity() override;

    std::string Name() const override { return "Battle"; }
    bool IsFullScreen() const override { return true; }
    bool PauseGameTime() const override;
    morvik::PlaylistType Playlist() const override;

    // ======== preparation, by the openers (activity/entry.cpp) ========
    void PrepareForPveBattle();
    void PrepareForPvpBattle(bool isRevenge);
    void PrepareForPvpEventBattle();
    void PrepareForTitanBattle(int64_t titanEscapeTime);
    void PrepareForQuestBattle();  // of events too
    void PrepareForAllianceWarBattle(const AllianceWarBattleData& battleData);
    void PrepareForHexMapBattle(int64_t titanEscapeTime);
    void PrepareForTutorialBattle(Action onBattleFinished, const LevelId& levelId);
    // One that is no part of the state: nothing is sent, and no results follow.
    void PrepareForCustomBattle(std::shared_ptr<morvik::BattleData> battle, Action onBattleFinished);
    static Routine LoadBattleAudioBundles(engine::Handle<morvik::ConfigurationManager> configManager);

    void Enter() override;
    void Suspend(bool isVisible) override;
    void Leave() override;
    bool HandleBackAction() override;
    void OnFrame() override;
    void Clean(bool cleanView);  // empties the queue and stops the screen's routines

    // ======== how the battle stands: already at the end of the turn that is being shown (activity/queries.cpp)
    // ========
    const BattleLogic& Logic() const;
    const morvik::BattleData& BattleData() const;
    BattleViewController& BattleView() const;
    morvik::ConfigurationManager& ConfigurationManager() const;
    const GameProgress& CurrentProgress() const;

    BattleType TypeOfBattle() const;
    std::optional<LevelId> CurrentLevelId() const;
    const HeroList& Heroes() const { return Logic().CurrentHeroes(); }
    const EnemyList& CurrentWaveEnemies() const { return Logic().CurrentWaveEnemies(); }
    int32_t CurrentWave() const { return Logic().CurrentWave; }
    int32_t TotalWaves() const { return Logic().TotalWaves(); }
    int32_t EnemiesKilledCount() const { return Logic().EnemiesKilledCount; }
    int32_t TotalEnemiesAliveCount() const { return Logic().TotalEnemiesAliveCount(); }
    int32_t TotalHordeEnemiesCount() const { return Logic().TotalHordeEnemiesCount(); }
    int32_t TurnsLeft() const { return Logic().TurnsLeft(); }
    const LevelPropertyTable& LevelProperties() const { return Logic().LevelProperties; }
    const BattleItems& Items() const { return Logic().Items; }
    const ElementData& GetElementData(Position position) const { return Logic().GetElement(position); }
    bool IsFirstTurn() const { return Logic().CurrentTurn == 0; }
    int32_t CurrentTurn() const;  // of a raid's tie-breaker; else -1
    int32_t CurrentDamageMultiplierPercentage() const { return Logic().CurrentDamageMultiplierPerMil() / 10; }
    ElementType OpposingEventElementType() const { return Logic().OpposingEventElementType; }
    bool IsBattleFinished() const { return Logic().IsBattleFinished() || BattleSecondsLeft() < 1; }
    bool HasPlayerWon() const;
    bool CurrentWaveIsLast() const;
    std::shared_ptr<BattleBackgroundData> GetCurrentBackgroundData() const;
    const OpponentData* CurrentPvpOpponent() const;
    std::optional<AllianceLink::WarOpponent> WarOpponent() const;
    WarEnemySupportType EnemySupportType() const;

    bool IsEventBattle() const;
    bool IsPvPBattle() const;
    bool IsTitanBattle() const { return TypeOfBattle() == BattleType::Titan; }
    bool IsHexMapBattle() const { return TypeOfBattle() == BattleType::HexMap; }
    bool IsTimedBattle() const { return IsPvPBattle() || IsTitanBattle() || IsHexMapBattle(); }
    bool HasLoot() const;  // enemies drop some
    bool HasItems() const { return HasLoot() || IsTitanBattle() || IsHexMapBattle(); }
    bool IsSeason2Level() const;

    int64_t BattleTimeMillis() const;
    int32_t SecondsInBattle() const { return static_cast<int32_t>(BattleTimeMillis() / 1000); }
    int32_t PvpSecondsLeft() const;
    int32_t HexMapHordeSecondsLeft() const;
    int32_t TitanSecondsLeft() const;
    int32_t BattleSecondsLeft() const;
    bool ShowTimer() const;

    bool IsOnboardingTutorialActive() const;
    bool IsEarlyTutorialBattle() const;
    bool ShowElementsHelper() const;
    bool IsFirstTutorialBattleActive() const { return ActiveTutorialStepId() == "battle_1"; }
    bool IsForceInputTutorialBattleActive() const;
    bool BattleButtonsHidden() const;
    // At the start of the player's turn; true when one takes it. The battle's time stands still while it covers the
    // board.
    bool CheckTutorials();
    bool LevelRulesShown() const { return _levelRulesShown; }

    // ======== input, from the view (activity/turn_flow.cpp) ========
    void OnElementsSwitched(Position p1, Position p2);
    void OnExplodeSpecialElement(Position position);
    void CastHeroSpecial(const HeroInstance& hero, int32_t targetEnemyIndex);
    bool HasValidSpecialTargets(const CharacterInstance& character);  // tells the player when it has none
    void OnUseItem(const std::string& itemId, int32_t targetIndex, bool targetIsEnemy);
    void AutoCastItem(const BattleItemConfiguration& item);
    void UseEventSpecial();
    void MakeNextAutoMove(int32_t targetEnemyIndex);
    bool FindValidMove(Position& p1, Position& p2);
    bool IsSwitchBlocked(Position p1, Position p2) const;  // by a tutorial
    void ForcedInput(Action onClick, ArrowPosition arrowPosition, bool dimmed, bool delayed,
                     const TextKey& descriptionKey, const std::vector<engine::Handle<engine::Object>>& targets);
    void ForceSwitchElements(HandOrientation handOrientation, const TextKey& descriptionKey, Position p1, Position p2);
    std::string GetRoutineQueueDebugState() const { return _routineQueue.GetDebugState(); }

    void ShowElementsInfo();
    void ShowLevelRules();
    void HideElementsInfo();
    void ShowBattleTimerInfo(engine::Transform& rect);
    void ShowBattleResourcesInfo(engine::Transform& rect);
    void ShowAssassinBadgesInfo(engine::Transform& rect);
    void ShowAllianceWarRevengeAttackInfo(engine::Transform& rect);
    void ShowStagePropertyInfo(engine::Transform& rect,
                               const std::vector<const LevelPropertyConfiguration*>& properties);
    void ShowBlessingsInformation(const engine::Template& row, engine::Transform& rect,
                                  const std::vector<const BlessingInstance*>& activeBlessings);

    // ======== the end (activity/ending.cpp) ========
    void SubmitBattleResultsIfNeeded();  // when the ending begins
    void EndBattle();                    // when it has been shown
    void Flee();
    void GiveUpBattle();
    void ReviveHeroes(Action onSuccess);
    void OnReviveHeroes();

private:
    class TransitionHandler;

    void BeginPreparation();
    void DriveCurrentBattle();
    void StartBattleTime();
    std::string ActiveTutorialStepId() const;  // empty for none
    int32_t TutorialLevelIndex() const;        // -1 outside the onboarding's battles
    std::string BackgroundId() const;
    void ShowInfoBox(const TextKey& text, const SpriteRef& picture);
    void DebugBattle();
    void QueueEnding();
    Routine ContinueWithGems();
    void OnContinuePressed(engine::Handle<ContinueWithGemsDialog> dialog, int32_t price);
    void EndPveBattle();
    void LeaveByFlight();

    engine::Handle<BattleViewController> _view;
    engine::Handle<morvik::ConfigurationManager> _configurationManager;
    engine::Handle<GameProgressManager> _gameProgressManager;

    std::unique_ptr<TransitionHandler> _transitionHandler;
    std::unique_ptr<BattleStateManager> _stateManager;
    std::unique_ptr<BattleTutorials> _tutorials;
    RoutineQueue _routineQueue;

    std::shared_ptr<const ResourceValues> _previousResourceValues;
    std::shared_ptr<const LevelUpEvent> _questLevelUp;
    std::string _warOpponentId;
    bool _isRevenge = false;
    int64_t _titanEscapeTime = 0;  // server seconds
    bool _levelRulesShown = false;
    bool _showingElementsInfo = false;  // or the level's rules
    int64_t _timeDebugTouchStarted = 0;

    Action _onTutorialBattleFinished;
    bool _waitingForForcedClick = false;
    bool _waitingForForcedElementsSwitch = false;
    Position _forcedPosition1, _forcedPosition2;

    COMPONENT(BattleActivity, Activity)
};

}  // namespace morvik
