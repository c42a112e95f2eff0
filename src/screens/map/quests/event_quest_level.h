/*
 * Declares the button for one level of an event's quest line. Init sets its whole appearance from
 * the line's progress, and the private parts are handles that the template fills in. The
 * collecting of enemy properties is static, so it can be used without a button.
 */
#pragma once

#include <functional>
#include <vector>

#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

namespace engine {
class AnimationPlayer;
}
enum class CharacterPropertyType : int32_t;
enum class ElementType : int32_t;
class ActivityManager;
class BattleConfiguration;
class GridItem;
class LevelConfiguration;
class QuestConfiguration;
class QuestLineProgress;
class ResourceCost;
class StyledText;

// One level of a line on an event's screen: "templates/quests/event_level".
class EventQuestLevel : public SimpleButton {
public:
    // What one icon stands for: the type chooses its texts, the element its sprite and grey level.
    struct SpecialProperty {
        CharacterPropertyType Type;
        ElementType Element;
    };

    void Init(const QuestConfiguration& questConfig, const QuestLineProgress& questLineProgress, int32_t index,
              bool isQuestLineUnlocked, bool isSeasonalEvent, bool showEnemyInfoButton,
              std::function<void(int32_t index)> onClick);

    // An enemy adds nothing when both its property and its colour are listed already.
    static std::vector<SpecialProperty> GetEnemiesSpecialProperties(const LevelConfiguration& levelConfig,
                                                                    const BattleConfiguration& battle);

private:
    void ShowSpecialProperties(const std::vector<SpecialProperty>& properties);

    engine::Handle<engine::Image> _background;
    engine::Handle<ResourceCost> _energyCost;
    engine::Handle<StyledText> _caption, _score;
    // Init picks one of these by state; the normal one also serves for locked levels.
    SpriteRef _clearedSprite, _normalSprite, _currentSprite;
    engine::Handle<engine::Object> _lock, _playNow, _currentGlow, _rewardsObject;
    engine::Handle<engine::AnimationPlayer> _scoreCycleAnimator;
    // Its length limits how many properties can be seen.
    std::vector<engine::Handle<CustomButton>> _specialPropertyIcons;
    // Filled with the reward preview for seasonal events only.
    std::vector<engine::Handle<GridItem>> _items;
    engine::Handle<CustomButton> _infoButton;
    // Injected; Init makes sure of it before the first use.
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(EventQuestLevel, SimpleButton)
};

}  // namespace morvik
