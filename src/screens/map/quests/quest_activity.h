#pragma once

#include <functional>
#include <string>
#include <vector>

#include "rules/map/quests/active_quest_line.h"
#include "ui/stack/activity.h"

namespace morvik {

class ActiveMissionState;
class ChestButton;
class GameProgress;
class QuestLineCompletionRewardsReceived;
class QuestLineConfiguration;
class QuestLineProgress;
class QuestManager;
class QuestsClientConfiguration;
class QuestViewController;
class TrainerRewardConfiguration;
struct StoryStep;

// The quest map, and the levels of the line that is open. That line stays open across its battles, and may vanish at
// any moment: the screen then returns to the map.
class QuestActivity : public Activity {
public:
    static constexpr int32_t NoLine = -1;

    std::string Name() const override { return "Quest"; }
    bool IsFullScreen() const override { return true; }
    bool AllowsPopups() const override { return true; }
    morvik::PlaylistType Playlist() const override { return morvik::PlaylistType::Menu; }
    morvik::OverlayLayoutMode OverlayLayoutMode() const override { return morvik::OverlayLayoutMode::MapWorld; }
    void Enter() override;
    void Resume() override;
    void Leave() override;
    bool HandleBackAction() override;
    void UpdateOverlay() override { UpdateOverlay(false); }

    int32_t ActiveQuestLineId() const { return _activeQuestLineId; }
    const GameProgress& CurrentProgress() const;
    const QuestsClientConfiguration& ClientConfiguration();
    bool AllianceJoined() const;
    int64_t GetNextEventCountdownTime() const;

    void OpenQuestLineFromSlot(int32_t activeQuestLineId);  // refuses a player whose level is too low
    void OpenQuestLine(int32_t activeQuestLineId);
    void CloseQuestLine(bool animateZoom);
    void StartQuest(int32_t index);
    void GoBackToEvent(const QuestLineConfiguration& questLineConfig);  // after a battle of that line

    // A chest of a line's progress, here or on an event's screen. True when it can be opened.
    bool ShowProgressChest(ChestButton& chest, const QuestLineProgress& progress, int32_t chestIndex);

    void CollectQuestMissionRewardsIfNeeded(const std::string& questLineId, engine::Transform& missionBarTransform);
    void ShowTrainerWeaponsOddsInfo(const TrainerRewardConfiguration& trainerWeaponRewardConfig,
                                    engine::Transform& target);
    void ShowAllianceRequiredDialog(bool eventStarted);
    void ShowMonsterIslandAllianceRequiredDialog(bool eventStarted);

private:
    void UpdateOverlay(bool animateProvinceUi);
    void RefreshQuests(bool isResume);
    void PlayStory(const std::vector<StoryStep>& steps, std::function<void()> onFinished);
    void ShowStartStoryIfNeeded(int32_t activeQuestLineId, std::function<void(bool storyShown)> onFinished);
    void StartQuestLine(int32_t activeQuestLineId);
    std::vector<ActiveQuestLineInfo> GetAllEventQuestLines(const std::string& eventId) const;
    void ShowStartedLine(int32_t activeQuestLineId, bool animate);
    bool IsEndedHere(const QuestLineProgress& progress, const QuestLineConfiguration& line) const;
    void EndCompletedLines();
    void ConcludeQuestLine(int32_t activeQuestLineId);
    void CollectQuestLineRewardsIfNeeded();
    void OpenProgressChest(int32_t activeQuestLineId, int32_t chestIndex);
    void OnProgressChestClicked(int32_t activeQuestLineId, int32_t chestIndex, ChestButton& chest);
    void OnQuestlineRewardsReceived(const QuestLineCompletionRewardsReceived& event);
    void AskToJoinAlliance(const std::string& messageKey, bool eventStarted);

    engine::Handle<QuestViewController> _view;
    engine::Handle<QuestManager> _questManager;
    std::shared_ptr<const QuestsClientConfiguration> _clientConfiguration;
    int32_t _activeQuestLineId = NoLine;
    std::vector<Subscription> _whileEntered;

    COMPONENT(QuestActivity, Activity)
};

// The quest manager, the quest screen and their widgets.
void RegisterQuestTypes();

}  // namespace morvik
