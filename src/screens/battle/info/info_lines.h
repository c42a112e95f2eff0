#pragma once

#include <string>
#include <vector>

#include "rules/battle/board/records/battle_types.h"
#include "rules/common/text_key.h"
#include "ui/presentation/client_data/battle_client_configuration.h"

// What the sheet of a battler says of him. The texts are filled in at once, since what they are made from may be gone
// before their row is.

namespace morvik {

class ConfigurationManager;

struct InfoSubject {
    const CharacterInstance& Character;
    bool AsHero;
    bool IsPvp;
    const LevelPropertyTable& LevelProperties;
    ConfigurationManager& Configurations;
};

struct InfoLine {
    SpriteRef Icon;
    TextKey Title;  // either of the two may be empty
    TextKey Description;
    int32_t Level = 0;  // a badge on the icon; 0: none
};
using InfoLines = std::vector<InfoLine>;

TextKey SettledText(const TextKey& key);

// Each is empty when he has nothing of the kind.
InfoLines DescribeSpecial(const InfoSubject& subject);
InfoLines DescribeWeapon(const InfoSubject& subject);
InfoLines DescribeTalent(const InfoSubject& subject);
InfoLines DescribeCostumeBonus(const InfoSubject& subject);
InfoLines DescribeCharacterProperty(const InfoSubject& subject);
InfoLines DescribePassiveSkills(const InfoSubject& subject);

// The special of his last family, and the bonuses of all.
InfoLines FamilyBonusDescriptions(const InfoSubject& subject);
InfoLines StatusEffectEntries(const InfoSubject& subject, bool stacks);

}  // namespace morvik
