#pragma once

#include <memory>
#include <vector>

#include "client/progress/resource_values.h"
#include "client/runtime/cached_pref.h"
#include "client/runtime/task.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity.h"

namespace morvik {

class AnimatedRewardsList;
class BattleLogic;
class BattleResult;
class BattleResultsActivity;
class CustomButton;
class EntityIdWithAmount;
class GameProgress;
class GenericButton;
class ItemCountUi;
class LevelUpEvent;
class QuestBattleResult;
class ResourceGauge;
class StyledText;
enum class ResourceType : int32_t;

// What a level of the campaign or of a quest has given, counted up; or what it would have, with the offer of a revive.
class BattleResultsViewController : public engine::Component {
public:
    void Prepare(BattleResultsActivity& activity, const ResourceValues& previousResourceValues);
    void AnimateRewards();
    void FinalizeAnimations();
    bool AnimatingBattleRewards() const { return TaskManager::IsTaskWithTagRunning(_animationTag); }
    void UpdateGold();
    bool ProgressIndicatorActive() const { return _progressIndicator->Active(); }
    void SetProgressIndicatorActive(bool active);  // while a revive is under way
    CustomButton& PveContinueButton() const;

private:
    void ShowPveHeader();
    void ShowQuestHeader(const QuestBattleResult& result);
    void ShowDefeat(int32_t chests);
    void ShowVictory();
    void ShowResource(ItemCountUi& widget, ResourceType resource, int32_t amount);
    const BattleLogic* OpenBattle() const;
    Routine RevealRewards();

    engine::Handle<engine::Object> _titleTextVictory, _hardModeTitle, _pveVictoryObjects, _pveDefeatedObjects;
    engine::Handle<StyledText> _titleTextDefeat, _provinceText, _stageText, _healText, _additionalTurnsText;
    engine::Handle<CustomButton> _pveContinueButton, _pveReplayButton, _giveUpButton, _skipAnimationsButton;
    engine::Handle<GenericButton> _fightButton;
    engine::Handle<ResourceGauge> _xp, _food, _iron, _recruits;
    engine::Handle<AnimatedRewardsList> _itemsCollectedList, _heroesCollectedList;
    engine::Handle<engine::Object> _noItemsFoundPanel, _noHeroesFoundPanel;
    engine::Handle<ItemCountUi> _foodLost, _ironLost, _recruitsLost, _itemsLost;
    engine::Handle<engine::Object> _progressIndicator;
    std::string _xpCounterSound, _coinCounterSound;

    engine::Handle<BattleResultsActivity> _activity;
    ResourceValues _previousResourceValues;
    const TaskTag _animationTag{"BattleResultsAnimation"};

    COMPONENT(BattleResultsViewController, engine::Component)
};

// Lies over the battle's screen. A lost battle stays open until the player goes on, so that a revive can return to it.
class BattleResultsActivity : public Activity, public ITutorialHandler {
public:
    std::string Name() const override { return "BattleResults"; }
    bool IsFullScreen() const override { return true; }
    morvik::PlaylistType Playlist() const override { return PlaylistType::None; }

    // The result is that of the campaign or of a quest; `levelUpData` may be none.
    void Prepare(std::shared_ptr<const BattleResult> result, std::shared_ptr<const LevelUpEvent> levelUpData,
                 const ResourceValues& previousResourceValues);
    void Enter() override;
    void Resume() override;
    void Leave() override;
    bool HandleBackAction() override;
    void CheckTutorials() override;

    void Continue();  // these two show a new level first
    void Replay();
    void RecoverAndFight();

    const BattleResult& Result() const { return *_battleResult; }
    const GameProgress& Progress();
    int32_t RevivePrice();
    bool IsReviveFree();

private:
    void AfterLevelUp(std::function<void()> action);
    void FinishLostBattle();
    void GoToMap();
    void ReplayQuest(const QuestBattleResult& result);
    void Revive();
    Routine ForceContinue(std::string stepId, bool leadsToMap);

    engine::Handle<BattleResultsViewController> _view;
    std::shared_ptr<const BattleResult> _battleResult;
    std::shared_ptr<const LevelUpEvent> _levelUpData;
    bool _leaving = false;  // the next screen may take a moment to come
    CachedPrefBool _normalModeCompletedDialogShown{"NormalModeCompletedDialogShown"};
    CachedPrefBool _hardModeCompletedDialogShown{"HardModeCompletedDialogShown"};

    COMPONENT(BattleResultsActivity, Activity)
};

}  // namespace morvik
