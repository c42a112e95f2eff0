#pragma once

#include "engine/scene/object.h"
#include "rules/battle/board/records/battle_types.h"
#include "rules/common/text_key.h"
#include "ui/presentation/client_data/battle_client_configuration.h"

namespace morvik {

namespace engine {
class Image;
}
class ConfigurationManager;
class StyledText;

// A battler's numbers as they are now, over a row for each thing that he can do or that works on him. It stands on the
// other half of the screen than the finger, and shrinks when it would not fit there.
class CharacterInfoSheet : public engine::Component {
public:
    struct Subject {
        ICharacterInstance& Character;
        bool AsHero;
        bool IsPvp;
        const LevelPropertyTable& LevelProperties;
        ConfigurationManager& Configurations;
    };

    static bool UsesHeroLayout(ICharacterInstance& character, ConfigurationManager& configurations);  // an opponent's hero too
    static std::string ChargeText(int32_t mana, int32_t maxMana);  // never 100% before it is complete
    void Show(const Subject& subject);

private:
    void ShowNumbers(const Subject& subject);
    void AddSpecial(const Subject& subject);
    void AddEquipment(const Subject& subject);
    void AddPassiveSkills(const Subject& subject);
    void AddMinions(const Subject& subject);
    void AddStatusEffects(const Subject& subject);
    void AddRow(SpriteRef icon, const TextKey& title, const TextKey& description);
    void Place(bool belowEnemies);

    engine::Handle<engine::Image> _element;
    engine::Handle<StyledText> _name, _attack, _defense, _health, _armor, _charge;
    engine::Handle<engine::Object> _stars, _rows;
    TemplateRef _rowTemplate;

    COMPONENT(CharacterInfoSheet, engine::Component)
};

}  // namespace morvik
