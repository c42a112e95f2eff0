#pragma once

#include <functional>
#include <string>

#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

class ActiveQuestLine;
class EventScene;
class EventTitle;
class GameProgress;
class QuestLineConfiguration;
class QuestManager;
class StyledText;

// The button of one active quest line on the quest map: "templates/quests/slot".
class QuestSlot : public SimpleButton {
public:
    // It hides itself when the line has no time left. `onClick` gets the id of the active line.
    void Init(const ActiveQuestLine& activeQuestLine, const QuestLineConfiguration& config, SpriteRef icon,
              Vector2 iconScale, Vector2 position, const GameProgress& currentProgress,
              std::function<void(int32_t)> onClick);

protected:
    // A line of an event is completed once all lines of that event are.
    virtual bool IsQuestCompleted(int32_t activeQuestLineId, const QuestLineConfiguration& config,
                                  const GameProgress& progress) const;

    virtual void ShowKind(const QuestLineConfiguration& config);

private:
    void ShowSeason(const std::string& eventId);

    engine::Handle<engine::Image> _background, _icon, _rareDecoration;
    engine::Handle<StyledText> _name, _timer, _questTypeText;
    engine::Handle<engine::Object> _new, _completed, _commonDecoration, _specialDecoration, _rareGlow, _seasonalBorder;
    SpriteRef _rareDecorationSprite, _uncommonDecorationSprite, _normalButtonSprite, _goldenButtonSprite;
    Vector2 _defaultIconScale{150, 150};
    engine::Handle<QuestManager> _questManager;

    COMPONENT(QuestSlot, SimpleButton)
};

// The larger slot of a major event. Only the legends' line is ever done: the others are played on for their scores.
class EventQuestSlot : public QuestSlot {
protected:
    bool IsQuestCompleted(int32_t activeQuestLineId, const QuestLineConfiguration& config,
                          const GameProgress& progress) const override;

    void ShowKind(const QuestLineConfiguration& config) override;

private:
    engine::Handle<EventTitle> _eventName;
    engine::Handle<EventScene> _scene;
    engine::Handle<engine::Image> _borderImage;

    COMPONENT(EventQuestSlot, QuestSlot)
};

}  // namespace morvik
