#pragma once

#include "engine/scene/object.h"
#include "screens/battle/info/info_lines.h"
#include "ui/presentation/tiles/rarity_stars.h"

namespace morvik {

namespace engine {
class CanvasGroup;
class Image;
}  // namespace engine
class StyledText;

// A battler's numbers as they are now, over a row for each thing that he can do or that works on him. It stands on the
// other half of the screen than the finger, and shrinks when it would not fit there.
class CharacterInfoSheet : public engine::Component {
public:
    // An opponent's hero does too.
    static bool UsesHeroLayout(const CharacterInstance& character, ConfigurationManager& configurations);
    static std::string ChargeText(int32_t mana, int32_t maxMana);  // never 100% before it is complete
    void Show(const InfoSubject& subject);
    void OnFrame() override;

private:
    void ShowHead(const InfoSubject& subject);
    void ShowNumbers(const InfoSubject& subject);
    void ShowChargeSpeed(const InfoSubject& subject);
    void AddWeapon(const InfoSubject& subject);
    void AddMinions(const InfoSubject& subject);
    void AddSection(const TextKey& heading, const InfoLines& lines);
    void AddHeading(const TextKey& heading);
    void AddRows(const InfoLines& lines);
    engine::Object& AddRow(const InfoLine& line);
    void Place(bool belowEnemies);

    engine::Handle<engine::Image> _element, _elementLinkIcon, _armorIcon;
    engine::Handle<StyledText> _name, _attack, _defense, _health, _armor, _charge, _chargeSpeed;
    engine::Handle<engine::CanvasGroup> _chargeSpeedOverride;
    engine::Handle<engine::Object> _stars, _rows;
    TemplateRef _rowTemplate, _headingTemplate, _minionsTemplate;
    RarityStarsController _rarityStars;

    COMPONENT(CharacterInfoSheet, engine::Component)
};

}  // namespace morvik
