#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "client/runtime/zor_behaviour.h"
#include "engine/scene/object.h"

// Aids for developers' scenes. Nothing in the game calls them.

namespace morvik {

class BattleBackgroundController;
class BattleBackgroundData;
class BattleData;
class ConfigurationManager;
class Enemy;
class EnemyInstance;
class LevelConfiguration;

// Lets a test report a key as pressed. The first answer about a key stays for as long as the component lives.
class DebugInput : public engine::Component {
public:
    bool GetKey(char keyCode);
    void SetKey(char keyCode) { _keysDown[keyCode] = true; }

private:
    std::map<char, bool> _keysDown;

    COMPONENT(DebugInput, engine::Component)
};

// Shows the enemies of one wave before their level's scenery, without a battle. A tour opens it with
// "open battlefield PROVINCE INDEX WAVE".
class BattlefieldTester : public ZorBehaviour {
public:
    static constexpr int32_t Seed = 8553;

    // `wave` counts from 0. A tutorial's level is one of the TutorialConfiguration's map.
    void Prepare(const LevelConfiguration& level, int32_t wave, bool tutorial);

private:
    std::shared_ptr<BattleData> CampaignBattle(const LevelConfiguration& level) const;
    std::shared_ptr<BattleData> TutorialBattle(const LevelConfiguration& level) const;
    Enemy& InstantiateEnemy(const EnemyInstance& enemyInstance);

    engine::Handle<BattleBackgroundController> _backgroundController;
    engine::Handle<engine::Object> _enemiesPanel, _elementsGrid;
    engine::Handle<ConfigurationManager> _configurationManager;
    std::shared_ptr<BattleBackgroundData> _backgroundData;
    std::shared_ptr<BattleData> _battle;  // owns the enemies that are shown

    COMPONENT(BattlefieldTester, ZorBehaviour)
};

// These only mark a scene's objects by their role.
class AbstractVisualization : public engine::Component {
    COMPONENT(AbstractVisualization, engine::Component)
};
class CardVisualization : public AbstractVisualization {
    COMPONENT(CardVisualization, AbstractVisualization)
};
class EnemyVisualization : public AbstractVisualization {
    COMPONENT(EnemyVisualization, AbstractVisualization)
};
class ItemVisualization : public AbstractVisualization {
    COMPONENT(ItemVisualization, AbstractVisualization)
};
class StoryVisualization : public AbstractVisualization {
    COMPONENT(StoryVisualization, AbstractVisualization)
};
class UIVisualization : public AbstractVisualization {
    COMPONENT(UIVisualization, AbstractVisualization)
};
class WaveVisualization : public AbstractVisualization {
    COMPONENT(WaveVisualization, AbstractVisualization)
};
struct VisualizationLanguage {};

void RegisterPreviewTypes();

}  // namespace morvik
