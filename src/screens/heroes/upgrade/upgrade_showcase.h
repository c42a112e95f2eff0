#pragma once

#include <string>

#include "rules/model/heroes/configuration/character_stats.h"
#include "ui/presentation/tiles/rarity_stars.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

namespace engine {
class Sprite;
}
class Activity;
class ActivityManager;
class BattleClientConfiguration;
class GenericButton;
class HeroConfiguration;
class HeroDefinition;
class LogicConfiguration;
class TextKey;
class WeaponConfiguration;
class WeaponDefinition;
enum class ElementType : int32_t;

// The numbers of a hero or a weapon at one moment.
struct UpgradeValues {
    CharacterStats Stats;
    int32_t Level = 0;
    int32_t Cost = 0;  // in a team
    int32_t Power = 0;
    int32_t AscensionLevel = 0;
    int32_t Xp = 0;

    static UpgradeValues Of(const HeroDefinition& hero, const LogicConfiguration& config);
    static UpgradeValues Of(const WeaponDefinition& weapon, const LogicConfiguration& config);
};

// A hero or a weapon on its stage, with its numbers before and after an upgrade: "templates/upgrade/showcase".
// ShowHero() or ShowWeapon() comes first.
class UpgradeShowcase : public CompositeView {
public:
    // Which rows show their second value even when it is no higher.
    struct Forced {
        bool LevelAndCost = false;
        bool Power = false;
        bool Bonuses = false;
        bool Passive = false;
    };

    void ShowHero(const HeroConfiguration& hero, const TextKey& name);
    void ShowWeapon(const WeaponConfiguration& weapon);
    void ShowStars(int32_t ascensionLevel, bool highlight = false);
    void ShowChange(const UpgradeValues& before, const UpgradeValues& after, Forced forced);

    void ShowTeamCost(bool shown) { Show("Values/Cost", shown && !_isCostume); }  // a team pays for the hero alone
    void ShowMaxLevel(bool shown) { Show("Stage/MaxLevel", shown); }
    void ShowAscensionBar(int32_t ascensionLevel, int32_t maxAscensionLevel);
    void SetGlow(Color color);
    void Cheer();  // a little jump

    engine::Transform& Figure() { return Part("Stage/Figure").Transform(); }

    // "CAPTION (food) PRICE" on the button that pays for the upgrade.
    static void ShowPrice(GenericButton& button, const char* captionKey, bool active, int32_t food,
                          TextColor foodColor);

private:
    Activity& Screen() const;
    void ShowSubject(const std::string& id, ElementType element, int32_t rarity, const TextKey& name);
    void ShowBonuses(const UpgradeValues& before, const UpgradeValues& after, Forced forced);
    bool ShowPassive(const UpgradeValues& before, const UpgradeValues& after, bool forced);

    engine::Handle<ActivityManager> _activityManager;
    RarityStarsController _stars;
    std::string _id;
    int32_t _rarity = 0;
    bool _isHero = true;
    bool _isCostume = false;

    COMPONENT(UpgradeShowcase, CompositeView)
};

// A weapon without a colour borrows the blue ones.
ElementType ShownElement(ElementType element);

// The icon of a weapon's passive skill, and what a tap on it tells.
std::shared_ptr<engine::Sprite> GetWeaponPassiveIcon(const WeaponConfiguration& weapon,
                                                     const BattleClientConfiguration& looks);
void ShowWeaponPassiveInfo(ActivityManager& manager, const std::string& weaponId, int32_t level,
                           engine::Transform& rect);

}  // namespace morvik
