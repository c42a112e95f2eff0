/*
 * Draws one level of an open quest line and passes its clicks on. SetConfiguration is the entry:
 * it takes a QuestLevelConfig and derives from it the state, trail, team power, title, costs and
 * reward preview. Since it sets each visibility both ways, a widget can be configured again as the
 * line advances. The preview is a free function, so that other widgets can fill their own items
 * with it.
 */
#include "screens/map/quests/quest_level.h"

#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/map/quests/quests_configuration.h"
#include "screens/map/openers.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/resources/resource_cost.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// The first match wins. A seasonal line counts its levels from the index, so index 2 reads as
// level 3; legends and costume lines use the number from GetDifficultyIndex, and the rest turn
// that number into a key such as "quests.difficulty.1".
TextKey QuestLevelTitle(const QuestLineConfiguration& line, int32_t index) {
    if (line.IsLegendsQuest() || line.IsCostume()) return {"levelname", line.GetDifficultyIndex(index)};
    if (line.IsSeasonal()) return {"levelname", index + 1};
    return "quests.difficulty." + std::to_string(line.GetDifficultyIndex(index));
}

}  // namespace

const QuestConfiguration& QuestLevelConfig::QuestConfig() const { return QuestLineConfiguration->Quests.at(Index); }

// Four quests still count as short; the fifth makes the line long and costs each level its second
// dot.
bool QuestLevelConfig::IsLongQuestLine() const { return QuestLineConfiguration->Quests.size() > 4; }

void ShowQuestRewardPreview(const std::vector<engine::Handle<GridItem>>& items, const QuestConfiguration& quest,
                            int32_t activeQuestLineId, int32_t index, const LogicConfiguration& config) {
    // Seeded by line and index, so the same level draws the same preview at each refresh instead
    // of changing before the player's eyes.
    DeterministicRandom random = QuestConfiguration::Random(activeQuestLineId, index);
    const auto rewards = quest.GetDisplayedRewards(CommonUtils::MergeAndRankRewards(quest.DrawLoot(random), config));
    // With 4 items and 2 rewards, the last two items are hidden and keep their old contents; with
    // 6 rewards, the last two are not shown.
    for (size_t i = 0; i < items.size(); i++) {
        items[i]->Owner().SetActive(i < rewards.size());
        if (i < rewards.size()) items[i]->Init(rewards[i], {.DontScaleAmount = true});
    }
}

COMPONENT_FIELDS(QuestLevel) = {FIELD(_background),
                                FIELD(_icon),
                                FIELD(_dot1),
                                FIELD(_dot2),
                                FIELD(_levelNumber),
                                FIELD(_difficultyText),
                                FIELD(_energyCost),
                                FIELD(_recommendedTeamPower),
                                FIELD(_levelRequirement),
                                FIELD(_claimedText),
                                FIELD(_currentGlow),
                                FIELD(_currentInnerGlow),
                                FIELD(_currentOverlay),
                                FIELD(_rewardsObject),
                                FIELD(_recommendedTeamPowerButton),
                                FIELD(_infoButton),
                                FIELD(_items),
                                FIELD(_goldenDot),
                                FIELD(_silverDot),
                                FIELD(_currentSprite),
                                FIELD(_completedSprite),
                                FIELD(_lockedSprite),
                                INJECT(_activityManager)};

void QuestLevel::SetConfiguration(const QuestLevelConfig& config) {
    // Must come first, as the reward preview below already needs _activityManager.
    EnsureInjection();
    const QuestConfiguration& quest = config.QuestConfig();
    UpdateStatus(config.Unlocked, config.Completed);
    ShowDots(config);
    ShowTeamPower(config);
    _levelNumber->SetText(std::to_string(config.Index + 1));
    _energyCost->Init(ResourceType::PveEnergy, quest.Level.EnergyCost);
    _energyCost->Owner().SetActive(!config.Completed);
    _levelRequirement->SetKey("quests.level_gate", quest.XpLevelRequirement);
    _levelRequirement->Owner().SetActive(!config.LevelRequirementMatched);
    _difficultyText->SetKey(QuestLevelTitle(*config.QuestLineConfiguration, config.Index));
    _difficultyText->Owner().SetActive(!config.Completed);
    // ActiveQuestLineIndex is passed as the line's id, which seeds the draw, so it must not be
    // replaced by a position in a list.
    ShowQuestRewardPreview(_items, quest, config.ActiveQuestLineIndex, config.Index,
                           *_activityManager->Configurations().LogicConfiguration());
    // Both callbacks copy the config, because the reference passed in need not last until a click.
    _infoButton->OnClick = [this, config] {
        ShowEventQuestLevelInfoDialog(*_activityManager, config.QuestConfig().Level);
    };
    OnClick = [config] { config.OnClick(config.Index); };
}

// Only an unlocked level that isn't completed is playable, and just that one glows, shows its
// number and takes clicks. Completed levels swap their rewards for the claimed text, while locked
// ones keep the rewards in view.
void QuestLevel::UpdateStatus(bool unlocked, bool completed) {
    const bool playable = unlocked && !completed;
    _claimedText->SetActive(completed);
    _rewardsObject->SetActive(!completed);
    _levelNumber->Owner().SetActive(playable);
    for (const auto& glow : {_currentGlow, _currentInnerGlow, _currentOverlay}) glow->SetActive(playable);
    SetInteractable(playable);
    _background->SetSprite(playable ? _currentSprite : completed ? _completedSprite : _lockedSprite);

    engine::Transform& icon = _icon->Transform();
    // Scale and size work together: an unlocked icon appears 250 x 0.7 = 175 wide, a locked one
    // 250 x 0.6 = 150. Change them as a pair.
    icon.SetLocalScale(unlocked ? 0.7f : 0.6f);
    icon.SetSizeDelta({250, unlocked ? 241.95f : 220});
    icon.SetAnchoredPosition({0, unlocked ? -8.5f : 0});
    _icon->SetSprite(CommonIcons::GetIcon(!unlocked   ? IconType::LevelLocked
                                          : completed ? IconType::LevelClaimed
                                                      : IconType::LevelUnlocked));
}

// The trail from the row above; a long line has no room for the second dot.
void QuestLevel::ShowDots(const QuestLevelConfig& config) {
    for (const auto& dot : {_dot1, _dot2}) dot->SetSprite(config.Unlocked ? _goldenDot : _silverDot);
    // The first level has no row above it and so no dots. At index 2, a line of four quests shows
    // both dots and a line of five only the first.
    _dot1->Owner().SetActive(config.Index > 0);
    _dot2->Owner().SetActive(config.Index > 0 && !config.IsLongQuestLine());
}

void QuestLevel::ShowTeamPower(const QuestLevelConfig& config) {
    // StartQuest makes the same call for legends lines; keep the arguments alike, or the level and
    // the team screen could name different powers.
    _recommendedTeamPower->SetText(config.QuestConfig().GetRecommendedTeamPower(
        config.ActiveQuestLineIndex, config.Index, *config.QuestLineConfiguration));
    _recommendedTeamPowerButton->Owner().SetActive(!config.Completed);
    _recommendedTeamPowerButton->OnClick = [this] {
        _activityManager->ShowInformationBox("quests.recommendedteampower.title",
                                             "quests.recommendedteampower.description",
                                             _recommendedTeamPower->Transform());
    };
}

}  // namespace morvik
