#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/data_file.h"
#include "engine/drawing/texture.h"
#include "rules/state/resource_type.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

class DynamicEventRewards;
enum class CharacterStat : int32_t;
enum class HeroClassType : int32_t;
enum class MailType : int32_t;
enum class SpecialEventType : int32_t;
enum class TalentBonusType : int32_t;
enum class WarEnemySupportType : int32_t;

// The pictures of the icon types, and the icon types of the game's kinds. A kind without one gets the placeholder.
class CommonIcons : public engine::DataFile {
public:
    using Icon = std::shared_ptr<engine::Sprite>;

    static Icon GetIcon(IconType iconType);  // none for None
    static Icon GetMissingGraphicsIcon() { return GetIcon(IconType::MissingGraphics); }
    static Icon OrPlaceholder(const Icon& icon) { return icon ? icon : GetMissingGraphicsIcon(); }

    static Icon GetResourceIcon(ResourceType resourceType);
    static Icon GetResourceBarSprite(ResourceType resourceType);
    static Icon GetCharacterStatIcon(CharacterStat stat);
    static Icon GetTalentIcon(TalentBonusType nodeType, HeroClassType classType);
    static Icon GetHeroClassIcon(HeroClassType classType);
    static Icon GetHeroClassEmbossIcon(HeroClassType classType);
    static Icon GetWarSupportIcon(WarEnemySupportType enemySupportType);
    static Icon GetRaidTierIcon(std::string_view raidTierId);
    static Icon GetMailIcon(MailType mailType, bool isRead = false, bool isHelpshift = false);
    static Icon GetEventSpecialIcon(SpecialEventType eventType);
    static Icon GetTournamentChestIcon(const DynamicEventRewards& reward);

private:
    std::map<IconType, Icon> _iconTypeToData;

    DATA_FILE(CommonIcons)
};

// Icons by the ids of a configuration, such as those of blessings:
//
//     IconCollectionConfiguration
//         data={ iron_will=icon_shield ... }
class IconCollectionConfiguration : public engine::DataFile {
public:
    std::map<std::string, CommonIcons::Icon> Data;

    CommonIcons::Icon GetIcon(const std::string& id) const;  // the placeholder when it has none
    // Adds, with a warning, the ids that it lacks.
    void Validate(const std::vector<std::string>& ids, const std::string& iconCollectionAssetName);

    DATA_FILE(IconCollectionConfiguration)
};

}  // namespace morvik
