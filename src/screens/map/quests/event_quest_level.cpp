/*
 * Draws one level of an event's quest line as a button. Init compares the level's index with the
 * line's NextQuestIndex to find whether it is won, current or locked, and the sprites, labels and
 * buttons follow from that. It also gathers the special properties of the level's enemies and
 * spreads them over the icons that the template provides. Taps on the level go to the caller,
 * while the info button and the icons open their own windows through the activity manager.
 */
#include "screens/map/quests/event_quest_level.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "client/services/color_blind_helper.h"
#include "engine/drawing/image.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "screens/map/openers.h"
#include "screens/map/quests/quest_level.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/resources/resource_cost.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(EventQuestLevel) = {FIELD(_background),
                                     FIELD(_energyCost),
                                     FIELD(_caption),
                                     FIELD(_score),
                                     FIELD(_clearedSprite),
                                     FIELD(_normalSprite),
                                     FIELD(_currentSprite),
                                     FIELD(_lock),
                                     FIELD(_playNow),
                                     FIELD(_currentGlow),
                                     FIELD(_rewardsObject),
                                     FIELD(_scoreCycleAnimator),
                                     FIELD(_specialPropertyIcons),
                                     FIELD(_items),
                                     FIELD(_infoButton),
                                     INJECT(_activityManager)};

void EventQuestLevel::Init(const QuestConfiguration& questConfig, const QuestLineProgress& questLineProgress,
                           int32_t index, bool isQuestLineUnlocked, bool isSeasonalEvent, bool showEnemyInfoButton,
                           std::function<void(int32_t)> onClick) {
    // Must come first, as the next line already uses the injected activity manager.
    EnsureInjection();
    const std::shared_ptr<const LogicConfiguration> rules = _activityManager->Configurations().LogicConfiguration();
    // With NextQuestIndex 2 in an unlocked line, levels 0 and 1 are won, 2 is current and 3 is
    // locked. In a locked line a level can be won and still not playable, which is why some tests
    // below ask for both.
    const bool won = index < questLineProgress.NextQuestIndex;
    const bool playable = isQuestLineUnlocked && index <= questLineProgress.NextQuestIndex;
    const bool current = playable && !won;
    Transform().SetLocalScale(1);
    SetInteractable(playable);
    OnClick = [onClick = std::move(onClick), index] { onClick(index); };
    // Whatever cannot be played gets the normal sprite, even a won level of a locked line.
    _background->SetSprite(!playable ? _normalSprite : current ? _currentSprite : _clearedSprite);
    _currentGlow->SetActive(current);
    _playNow->SetActive(current);
    _lock->SetActive(!playable);
    _caption->SetText(std::to_string(index + 1));
    _energyCost->Init(ResourceType::PveEnergy, questConfig.Level.EnergyCost, !playable);

    const int32_t score = questLineProgress.GetScore(index);
    _score->Owner().SetActive(playable && won);
    // A seasonal event says that the level is cleared where other events print the score.
    _score->SetKey(isSeasonalEvent ? TextKey("quests.cleared") : TextKey::Literal(Language::FormattedBigNumber(score)));
    _scoreCycleAnimator->SetEnabled(current && score > 0);

    _rewardsObject->SetActive(isSeasonalEvent && !won);
    if (isSeasonalEvent)
        ShowQuestRewardPreview(_items, questConfig, questLineProgress.ActiveQuestLineId, index, *rules);
    // A locked level passes an empty list, which switches the icons off instead of leaving old
    // ones in view.
    ShowSpecialProperties(playable ? GetEnemiesSpecialProperties(questConfig.Level, *rules->Battle)
                                   : std::vector<SpecialProperty>());
    // A won level of a seasonal event has no info button; in other events it keeps one if the
    // caller wants it.
    _infoButton->Owner().SetActive(playable && !(won && isSeasonalEvent) && showEnemyInfoButton);
    // The level is copied into the callback, which can run long after the caller's configuration
    // reference has ended.
    _infoButton->OnClick = [this, level = questConfig.Level] {
        ShowEventQuestLevelInfoDialog(*_activityManager, level);
    };
}

std::vector<EventQuestLevel::SpecialProperty> EventQuestLevel::GetEnemiesSpecialProperties(
    const LevelConfiguration& levelConfig, const BattleConfiguration& battle) {
    // A copy, because the bosses are appended to it. Common enemies stay in front, so their
    // properties take the first icons.
    std::vector<std::string> ids = levelConfig.CommonEnemyIds;
    for (const auto& boss : levelConfig.BossEnemyDefinitions()) ids.push_back(boss->Id);
    std::vector<SpecialProperty> properties;
    for (const std::string& id : ids) {
        const EnemyConfiguration& enemy = *battle.Enemies.Item(id);
        // Property and element are looked up separately, not as a pair. Once {A, X} and {B, Y} are
        // listed, an enemy with {A, Y} adds nothing, while {A, Z} is still added.
        const bool listed = std::ranges::count(properties, enemy.CharacterProperty, &SpecialProperty::Type) &&
                            std::ranges::count(properties, enemy.Element, &SpecialProperty::Element);
        if (enemy.CharacterProperty != CharacterPropertyType::None && !listed)
            properties.push_back({enemy.CharacterProperty, enemy.Element});
    }
    return properties;
}

void EventQuestLevel::ShowSpecialProperties(const std::vector<SpecialProperty>& properties) {
    // The template sets the number of icons. Spare icons are hidden, and properties beyond the
    // last icon are not shown: with three icons and five properties, the first three appear.
    for (size_t i = 0; i < _specialPropertyIcons.size(); i++) {
        CustomButton& icon = *_specialPropertyIcons[i];
        icon.Owner().SetActive(i < properties.size());
        if (i >= properties.size()) continue;
        const float grey = ColorBlindHelper::GreyLevel(properties[i].Element);
        engine::Image& image = *icon.Owner().Get<engine::Image>();
        image.SetSprite(
            _activityManager->Configurations().BattleClientConfiguration().GetElementHerald(properties[i].Element));
        // One grey level fills red, green and blue, so the tint varies by element without adding a
        // hue.
        image.SetColor({grey, grey, grey, 1});
        // The name completes both text keys, so a new property type needs a title and a
        // description under its lower-case name.
        icon.OnClick = [this, &icon, name = Language::Lower(properties[i].Type)] {
            _activityManager->ShowInformationBox("events.specialproperty.title." + name,
                                                 "events.specialproperty.description." + name, icon.Transform());
        };
    }
}

}  // namespace morvik
