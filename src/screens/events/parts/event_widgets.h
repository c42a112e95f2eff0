#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/motion/curve.h"
#include "rules/common/text_key.h"
#include "rules/events/event_definition.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "screens/map/quests/quest_view_controller.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

class ActivityManager;
class GameProgress;
class RecurringEventClientData;

QuestLineDifficulty SingleDifficultyOf(EventType type);  // None for a kind with three
// "Counting" until the event's results have come, then "ended".
const char* GetEventEndStateKey(const GameProgress& progress, const GenericEventDefinition& event);
std::string RankTextOrDash(int32_t rank);  // "21st"

// A name on a plate, both in an event's colours: "templates/events/title".
class EventTitle : public engine::Component {
public:
    void Show(const TextKey& name, const RecurringEventClientData& looks);
    void OnLateFrame() override;

private:
    engine::Handle<engine::Image> _banner;
    engine::Handle<StyledText> _text;
    Color _tint = Color::White, _topTint = Color::White;

    COMPONENT(EventTitle, engine::Component)
};

// Where an event takes place, and who is there: "templates/events/scene". The skyline is blurred until it has loaded.
class EventScene : public engine::Component {
public:
    void Show(const RecurringEventClientData& looks);

private:
    engine::Handle<engine::Image> _skyline;
    engine::Handle<engine::Object> _cast;  // may be none
    std::string _backgroundId;

    COMPONENT(EventScene, engine::Component)
};

// A chest between the levels of a line: "templates/events/chest". While it can be opened, it beats.
class ChestButton : public engine::Component {
public:
    static constexpr float AnimationCycleDuration = 3;

    void Init(SpriteRef chestImage, bool canCollect, bool collected, std::function<void()> onClick);
    void MarkAsCollected();
    engine::Transform& RectTransform() { return _button->Transform(); }
    void OnFrame() override;

private:
    void UpdateChest();

    engine::Handle<SimpleButton> _button;
    engine::Handle<engine::Object> _glow, _claimedText;
    engine::Handle<engine::Image> _glowOuter, _glowInner, _chest;
    engine::Curve _chestAnimationCurve;
    bool _canCollect = false, _collected = false;

    COMPONENT(ChestButton, engine::Component)
};

// On the quest map: the next event, or the running one that needs an alliance.
class EventCountdown : public engine::Component, public IEventCountdown {
public:
    void ConfigureChallengeEvent(QuestActivity& activity, const GenericEventDefinition& event) override;
    void ConfigureAllianceQuest(QuestActivity& activity, const GenericEventDefinition& event) override;

private:
    void Show(const GenericEventDefinition& event, const char* textKey, int64_t seconds, std::function<void()> onClick);

    engine::Handle<StyledText> _eventCountdownText, _eventCountdownTimer;
    engine::Handle<CustomButton> _eventCountdownButton;
    engine::Handle<engine::Image> _icon;

    COMPONENT(EventCountdown, engine::Component)
};

// On the quest map: an event that has ended, and whose board can still be seen. It hides itself when that is over.
class EventAftermathButton : public SimpleButton, public IEventAftermathButton {
public:
    void SetCurrentEvent(const GenericEventDefinition& event) override;

protected:
    void OnEnabled() override;

private:
    bool AftermathActive() const;
    void Refresh();

    engine::Handle<EventTitle> _caption;
    engine::Handle<engine::Image> _image;
    engine::Handle<StyledText> _stateText;
    engine::Handle<ActivityManager> _activityManager;
    GenericEventDefinition _currentEvent;

    COMPONENT(EventAftermathButton, SimpleButton)
};

}  // namespace morvik
