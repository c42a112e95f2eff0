/*
 * Fills the panel of the open quest line from the activity's current progress and the line's
 * configuration. RefreshActiveSlot is the entry: it checks that the line still has time and
 * progress, closes it otherwise, then hands the configuration to one method per section, for kind,
 * mission bar, chests and levels. The mission bar's method goes on to the featured entity and its
 * odds button. Widgets are reused from line to line, so the sections also hide what a line doesn't
 * use.
 */
#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/quests/quest_manager.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/missions_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/events/event/event_view.h"
#include "screens/events/parts/event_widgets.h"
#include "screens/map/quests/quest_activity.h"
#include "screens/map/quests/quest_mission_progress_bar.h"
#include "screens/map/quests/quest_view_controller.h"
#include "screens/map/quests/quests_client_configuration.h"
#include "ui/presentation/entities/odds.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

// The panel of the open line.
namespace morvik {

namespace {

// Rows that fit in the list; the chest row takes the place of one.
constexpr int32_t RowsWithoutScrolling = 5, RowsAboveChests = 4;
constexpr const char* LegendsRuleKey = "quests.special_rule.name.hero_roster_mastery";

}  // namespace

void QuestViewController::RefreshActiveSlot(bool isResume) {
    const int32_t id = _activity->ActiveQuestLineId();
    if (id == QuestActivity::NoLine) return;
    const ActiveQuestLine* line = _questManager->GetActiveQuestLine(id);
    const QuestLineProgress* progress = _activity->CurrentProgress().Quests->GetProgress(id);
    // A line the manager no longer knows counts as having no time left, so it closes just like an
    // expired one.
    const int64_t secondsLeft = line ? line->ExpirationTime - GameTime::ServerTimeSeconds() : 0;
    if (secondsLeft <= 0 || !progress) return _activity->CloseQuestLine(false);

    const QuestLineConfiguration& config = *_questManager->GetQuestLineConfiguration(line->QuestLineId);
    _provinceName->SetKey(Language::GetQuestNameKey(config.Id));
    _timer->SetKey(std::make_shared<ClientTimer>(secondsLeft), 2);
    ShowLineKind(config);
    ConfigureProgressBar(config);
    ShowChests(config, *progress);
    ShowLevels(*line, progress->NextQuestIndex, isResume);
}

void QuestViewController::ShowLevels(const ActiveQuestLine& line, int32_t nextQuestIndex, bool isResume) {
    // Shares ownership of the whole logic configuration while pointing at one line in it. The rows
    // hold this pointer, so the line's data stays valid for them even if the activity moves on to
    // a new configuration.
    const std::shared_ptr<const QuestLineConfiguration> config(
        _activity->Manager().Configurations().LogicConfiguration(),
        _questManager->GetQuestLineConfiguration(line.QuestLineId));
    const auto count = static_cast<int32_t>(config->Quests.size());
    PooledScroll<QuestLevelConfig, QuestLevel>::Configurations rows;
    for (int32_t i = 0; i < count; i++) {
        const bool matched = _activity->CurrentProgress().Progression->XpLevel >= config->Quests[i].XpLevelRequirement;
        // With nextQuestIndex 2, levels 0 and 1 are completed, 2 is unlocked if the player's level
        // suffices, and 3 onwards stay locked. LevelRequirementMatched is passed separately, so
        // that a row can tell a level gate from a level not yet reached.
        rows.emplace_back(std::to_string(i),
                          QuestLevelConfig{.Unlocked = i <= nextQuestIndex && matched,
                                           .Completed = i < nextQuestIndex,
                                           .LevelRequirementMatched = matched,
                                           .Index = i,
                                           .ActiveQuestLineIndex = line.Id,
                                           .QuestLineConfiguration = config,
                                           .OnClick = [this](int32_t index) { _activity->StartQuest(index); }});
    }
    if (_levelsPooledScroll) {
        _levelsPooledScroll->UpdateConfigurations(rows);
    } else {
        _levelsPooledScroll = std::make_unique<PooledScroll<QuestLevelConfig, QuestLevel>>(
            rows, _questLevelTemplate->Root(), *_levelsScrollView, *_levelsScrollView->Content);
    }
    // Five levels fit without chests, and the list stays fixed at the top; with chests the same
    // five scroll.
    const bool scrolls = count > (config->ProgressChests.empty() ? RowsWithoutScrolling : RowsAboveChests);
    // A finished line has nextQuestIndex equal to count, one past the last row, hence the cap. On
    // resume the player's scroll position is left alone.
    if (!isResume) _levelsPooledScroll->ScrollToIndex(scrolls ? std::min(nextQuestIndex, count - 1) : 0);
    _levelsScrollView->SetEnabled(scrolls);
}

// Each with how many of its levels are won.
void QuestViewController::ShowChests(const QuestLineConfiguration& config, const QuestLineProgress& progress) {
    const std::vector<int32_t> positions = GetChestPositions(static_cast<int32_t>(config.Quests.size()),
                                                             static_cast<int32_t>(config.ProgressChests.size()));
    _chestRow->SetActive(!positions.empty());
    while (_chests.size() < positions.size())
        _chests.emplace_back(&_chestTemplate->Instantiate<ChestButton>(_chestRow.Get()));
    for (size_t i = 0; i < _chests.size(); i++) {
        engine::Object& place = _chests[i]->Owner();
        place.SetActive(i < positions.size());
        if (!place.Active()) continue;
        place.SetName("Chest" + std::to_string(i + 1));
        const bool isEarned = _activity->ShowProgressChest(*_chests[i], progress, static_cast<int32_t>(i));
        // Positions count levels. For a chest at 5 that isn't earned, three wins read 3/5. Seven
        // wins read 5/5, as wins beyond the chest don't count for it. An earned chest reads as
        // full even if fewer wins are recorded than its position asks: 3/3.
        const int32_t won = std::min(progress.NextQuestIndex, positions[i]), needed = isEarned ? won : positions[i];
        place.GetInDescendants<StyledText>()->SetText(std::to_string(won) + "/" + std::to_string(needed));
    }
}

void QuestViewController::ShowLineKind(const QuestLineConfiguration& config) {
    // Only rare and uncommon lines show their kind. For others the label is hidden, so the
    // uncommon key and colour it is still given aren't seen.
    _selectedQuestType->Owner().SetActive(config.Rare() || config.Difficulty == QuestLineDifficulty::RecurringUncommon);
    _selectedQuestType->SetKey(config.Rare() ? "quests.rare" : "quests.uncommon");
    _selectedQuestType->SetColor(config.Rare() ? TextColor::Default : TextColor::PvpBlue);

    _specialRuleContents->SetActive(config.IsLegendsQuest());
    _specialRuleText->SetKey("quests.special_rule", TextKey(LegendsRuleKey));
    _rulesInfoButton->OnClick = [this] {
        _activity->Manager().ShowInformationBox(LegendsRuleKey, "quest.legends.rules.info",
                                                _rulesInfoButton->Transform());
    };
}

void QuestViewController::ConfigureProgressBar(const QuestLineConfiguration& config) {
    const GameProgress& progress = _activity->CurrentProgress();
    const QuestlineClientData& data = _activity->ClientConfiguration().GetQuestLineClientData(config);
    const ActiveMissionState* mission = progress.Missions->GetQuestMission(config.Id);
    // Without a mission both the bar and the featured entity are hidden, and the method ends
    // before filling either.
    _missionProgressBar->Owner().SetActive(mission != nullptr);
    _featuredEntityObjects->SetActive(mission && !data.FeaturedEntity.empty());
    if (!mission) return;
    // The id is copied into the handler, which can run long after the config reference has gone.
    _missionProgressBar->Init(*mission, data, [this, id = config.Id] {
        _activity->CollectQuestMissionRewardsIfNeeded(id, _missionProgressBar->Transform());
    });
    if (data.FeaturedEntity.empty()) return;
    const EntityType type =
        progress.Config->Battle->IsHero(data.FeaturedEntity) ? EntityType::Hero : EntityType::Weapon;
    _featuredEntityItem->Init(type, data.FeaturedEntity, -1, {.MaxedOutEntities = true});
    ConfigureOddsButton(config);
}

// The line's rule tells what its chest holds: trainer weapons, or badges for a summon.
void QuestViewController::ConfigureOddsButton(const QuestLineConfiguration& config) {
    // Copied into the tap handlers, so that the configuration they read, including the product
    // summon points into, lives as long as they do.
    const std::shared_ptr<const LogicConfiguration> rules = _activity->CurrentProgress().Config;
    const std::vector<std::string>& propertyIds = config.Quests.at(0).Level.PropertyIds();
    // Only the first property of the line's first level decides, and a level without properties
    // matches nothing. The at(0) above requires a line with at least one level.
    const auto has = [&](LevelPropertyType type) {
        return !propertyIds.empty() && rules->Battle->LevelProperties.Item(propertyIds.front())->PropertyType() == type;
    };
    _oddsInfoButton->Owner().SetActive(has(LevelPropertyType::LimitedTurns) || has(LevelPropertyType::Horde));
    if (has(LevelPropertyType::LimitedTurns)) {
        _oddsInfoButton->OnClick = [this, rules, id = config.Id] {
            _activity->ShowTrainerWeaponsOddsInfo(rules->Missions->QuestMissions.Item(id)->Loot->TrainerWeaponReward,
                                                  _oddsInfoButton->Transform());
        };
    } else if (has(LevelPropertyType::Horde)) {
        // TryGetValue gives a pointer, null when there is no such product. The button is then
        // hidden again, so the handler that dereferences it can't be tapped.
        const auto* const summon = rules->Shop->Products.TryGetValue(
            InventoryConfiguration::GetProductAssociatedToToken("lottery_zombie_badge"));
        _oddsInfoButton->Owner().SetActive(summon != nullptr);
        _oddsInfoButton->OnClick = [this, rules, summon] {
            // The odds are worked out at the tap, not when the panel is filled.
            const auto lines = CommonUtils::GetOddsInfo((*summon)->As<LotteryProductDefinition>(), *rules, nullptr);
            _activity->Manager().ShowInformationBox("odds.chest.title", TextKey::Lines(lines),
                                                    _oddsInfoButton->Transform());
        };
    }
}

}  // namespace morvik
