#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/pooled_scroll.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"

namespace morvik {

class ActivityManager;
class GridItem;
class LogicConfiguration;
class QuestConfiguration;
class QuestLineConfiguration;
class ResourceCost;
class StyledText;

struct QuestLevelConfig {
    bool Unlocked = false;  // reached, and the player's level is high enough
    bool Completed = false;
    bool LevelRequirementMatched = false;
    int32_t Index = 0;
    int32_t ActiveQuestLineIndex = 0;
    std::shared_ptr<const morvik::QuestLineConfiguration> QuestLineConfiguration;  // keeps its configuration alive
    std::function<void(int32_t index)> OnClick;

    const QuestConfiguration& QuestConfig() const;
    bool IsLongQuestLine() const;
};

// One row of an open quest line: "templates/quests/level".
class QuestLevel : public SimpleButton, public IScrollListItem<QuestLevelConfig> {
public:
    int32_t MinSize() const override { return 700; }
    int32_t Spacing() const override { return 118; }
    int32_t Height(const QuestLevelConfig& config) override { return config.IsLongQuestLine() ? 88 : 120; }
    void SetConfiguration(const QuestLevelConfig& config) override;

private:
    void UpdateStatus(bool unlocked, bool completed);
    void ShowDots(const QuestLevelConfig& config);
    void ShowTeamPower(const QuestLevelConfig& config);

    engine::Handle<engine::Image> _background, _icon, _dot1, _dot2;
    engine::Handle<ResourceCost> _energyCost;
    engine::Handle<StyledText> _levelNumber, _difficultyText, _recommendedTeamPower, _levelRequirement;
    engine::Handle<engine::Object> _claimedText, _currentGlow, _currentInnerGlow, _currentOverlay, _rewardsObject;
    engine::Handle<CustomButton> _recommendedTeamPowerButton, _infoButton;
    std::vector<engine::Handle<GridItem>> _items;
    SpriteRef _goldenDot, _silverDot, _currentSprite, _completedSprite, _lockedSprite;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(QuestLevel, SimpleButton)
};

// Fills the tiles with what that quest of that run of its line will give, and hides those that are left over.
void ShowQuestRewardPreview(const std::vector<engine::Handle<GridItem>>& items, const QuestConfiguration& quest,
                            int32_t activeQuestLineId, int32_t index, const LogicConfiguration& config);

}  // namespace morvik
