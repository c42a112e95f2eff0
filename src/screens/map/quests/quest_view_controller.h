/*
 * Declares the controller of the quest map, whose methods are spread over three sources that share
 * the private state here: one fills the map's slots, one the panel of the open line, and one
 * switches between them. The activity and the manager come in through Prepare, and the activity
 * holds which line is open, so no field here stores that id. The two interfaces let the event
 * buttons be configured without their concrete classes being known.
 */
#pragma once

#include <map>
#include <memory>
#include <vector>

#include "client/runtime/task.h"
#include "screens/map/quests/quest_level.h"

namespace morvik {

namespace engine {
class AnimationPlayer;
class CanvasGroup;
}  // namespace engine
enum class EventType : int32_t;
class ActiveQuestLine;
class ChestButton;
class GenericEventDefinition;
class QuestActivity;
class QuestLineProgress;
class QuestManager;
class QuestMissionProgressBar;
class QuestSlot;
class ZoomGestureHandler;

// The lines of all other events are played from the event's own screen.
bool IsPlayedOnQuestScreen(EventType type);

// The events' buttons on the quest map.
class IEventCountdown {
public:
    virtual ~IEventCountdown() = default;
    virtual void ConfigureChallengeEvent(QuestActivity& activity, const GenericEventDefinition& event) = 0;
    virtual void ConfigureAllianceQuest(QuestActivity& activity, const GenericEventDefinition& event) = 0;
};

class IEventAftermathButton {
public:
    virtual ~IEventAftermathButton() = default;
    virtual void SetCurrentEvent(const GenericEventDefinition& event) = 0;
};

// The quest map with a slot for each line, and over it the "province": the levels of the open line. It reads all anew
// at each refresh.
class QuestViewController : public ZorBehaviour {
public:
    // Must run before a line is opened, since that reads the activity; OnFrame skips placing the
    // expedition until then.
    void Prepare(QuestActivity& activity, QuestManager& questManager);
    void RefreshQuests(bool isResume);  // closes an open line that is gone
    void ShowMap(bool animateZoom);
    void OpenActiveQuestLine(bool animateZoom);
    void OnFrame() override;

protected:
    void OnEnabled() override;
    void SetScreenSizeDependantElements() override;

private:
    // quest_view_map.cpp
    bool RefreshAftermathButton();  // whether it is shown
    void RefreshCountdown();
    void RefreshLockedAllianceQuestSlot();
    bool IsOnOffer(const QuestLineConfiguration& config, EventType type) const;
    void PlaceSlots(bool eventButtonShown);
    void InitSlot(QuestSlot& slot, const ActiveQuestLine& line, Vector2 position);
    void RefreshClassQuestSlot();

    // quest_view_line.cpp
    void RefreshActiveSlot(bool isResume);
    // nextQuestIndex is also the number of levels won, as they are completed in order. On resume
    // the list isn't scrolled.
    void ShowLevels(const ActiveQuestLine& line, int32_t nextQuestIndex, bool isResume);
    void ShowLineKind(const QuestLineConfiguration& config);
    void ConfigureProgressBar(const QuestLineConfiguration& config);
    void ShowChests(const QuestLineConfiguration& config, const QuestLineProgress& progress);
    void ConfigureOddsButton(const QuestLineConfiguration& config);

    // quest_view_controller.cpp
    Rect GetBounds(int32_t activeQuestLineId) const;
    // isProvince names the layer to end on. The change is animated only while the controller is
    // active in the tree.
    void SetUiMode(bool isProvince, bool animated);
    void SetUiModeAtOnce(bool isProvince);
    void SetActiveObjects(bool isProvince);
    void SetLayerAlpha(bool ofProvince, float alpha);  // the other layer gets 0
    Routine AnimateUiSwap(bool isProvince, float duration);
    void BreatheGrid();

    template <class T>
    using Part = engine::Handle<T>;

    Part<ZoomGestureHandler> _zoomGestureHandler;
    engine::Handle<engine::Object> _expeditionPlace;
    Part<engine::CanvasGroup> _mapGroup, _cloudObjectsCanvas, _provinceObjectsCanvas;
    std::vector<Part<QuestSlot>> _questSlots;
    Part<QuestSlot> _classQuestSlot, _majorEventQuestSlot, _secondaryMajorEventQuestSlot;
    Part<engine::Object> _eventAftermathButton, _eventCountdown, _secondEventCountdown;
    Part<engine::Image> _mapGrid;
    Vector3 _mapGridParameters;  // lowest alpha, highest alpha, change in a second
    Part<engine::AnimationPlayer> _planeAnimation;

    Part<engine::ScrollView> _levelsScrollView;
    TemplateRef _questLevelTemplate;
    Part<StyledText> _provinceName, _selectedQuestType, _timer, _specialRuleText;
    Part<QuestMissionProgressBar> _missionProgressBar;
    Part<GridItem> _featuredEntityItem;
    Part<engine::Object> _featuredEntityObjects, _specialRuleContents, _questNameObject;
    Part<CustomButton> _oddsInfoButton, _rulesInfoButton;

    Part<engine::Object> _chestRow;
    TemplateRef _chestTemplate;

    Part<QuestActivity> _activity;
    Part<QuestManager> _questManager;
    // Empty until a line is first shown, then kept and given new rows for each later one.
    std::unique_ptr<PooledScroll<QuestLevelConfig, QuestLevel>> _levelsPooledScroll;
    // Lets GetBounds find where to zoom; a line with no entry is taken to be on the class slot.
    std::map<int32_t, Part<QuestSlot>> _activeQuestLineIdToSlot;
    // Grows to the largest number of chests needed so far; the surplus is hidden, not destroyed.
    std::vector<Part<ChestButton>> _chests;
    bool _mapMaterialRising = false;
    // The grid's current alpha, kept between frames and set to the upper limit on enabling.
    float _mapMaterialValue = 0;
    // Marks the fade task so that a new switch can kill the one still running.
    TaskTag _swapTag{"quest_ui_swap"};

    COMPONENT(QuestViewController, ZorBehaviour)
};

}  // namespace morvik
