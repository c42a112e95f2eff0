/*
 * Fills an enemy's portrait and prepares the box of text that a tap opens. Configure does all the
 * work in one pass: it looks up the enemy's rules and its looks, sets the images and colours,
 * settles the size and stores a click handler. DescribeEnemy writes the texts for that handler,
 * with the attack already scaled for the level. GetSize only reports what Configure stored, so a
 * changed level, multiplier or special count needs another Configure.
 */
#include "ui/presentation/portraits/enemy_portrait.h"

#include <algorithm>

#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "client/services/color_blind_helper.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/layers/information_box.h"

namespace morvik {

namespace {

std::vector<InfoBoxText> DescribeEnemy(const std::shared_ptr<const LogicConfiguration>& config,
                                       const EnemyConfiguration& enemy, int32_t attack, int32_t specialCount) {
    const auto specials = static_cast<int32_t>(enemy.SpecialIds.size());
    // Boss is tested first, so a boss with specials is still called a boss; otherwise having any
    // special makes an enemy elite, even if specialCount is 0.
    std::vector<InfoBoxText> texts{{enemy.IsBoss() ? "levelinfo.boss_enemy"
                                    : specials > 0 ? "levelinfo.elite_enemy"
                                                   : "levelinfo.common_enemy"}};
    if (specialCount > 1 && specials > 1) texts.push_back({"levelinfo.possible_skills"});
    // The smaller number wins. With a specialCount of 3 and two specials, the box gets the
    // heading, the first special, a divider and the second; with a specialCount of 1 it gets just
    // the first, without heading or divider.
    for (int32_t i = 0; i < std::min(specialCount, specials); i++) {
        const std::string& id = enemy.SpecialIds[i];
        if (i > 0) texts.push_back({"levelinfo.possible_skills_divider"});
        texts.push_back({TextKey("battle.enemy.special", TextKey(Language::GetSpecialNameKey(id)))});
        texts.push_back({SpecialDescriptionHelper::GetKey(
                             SpecialDescriptionHelper::MakeSpecial(config, id, 1, attack, enemy.IsBoss())),
                         engine::Alignment::MiddleLeft});
    }
    return texts;
}

}  // namespace

COMPONENT_FIELDS(EnemyPortrait) = {FIELD(_button), FIELD(_enemyImage), FIELD(_heraldImage), FIELD(_frame),
                                   INJECT(_activityManager)};

void EnemyPortrait::Configure(const std::string& enemyId, ConfigurationManager& configurationManager, int32_t level,
                              int32_t attackMultiplierPerMil, int32_t targetSpecialCount) {
    EnsureInjection();
    const auto config = configurationManager.LogicConfiguration();
    const EnemyConfiguration& enemy = *GLH::Resolve(enemyId, config->Battle->Enemies);
    const BattleClientConfiguration& looks = configurationManager.BattleClientConfiguration();

    // Some enemies share their id with a hero and then use the hero's portrait; this also narrows
    // them below if they are bosses.
    const bool looksLikeHero = FindClientData(looks.HeroPortraitsData(), enemyId) != nullptr;
    _enemyImage->SetSprite(looksLikeHero ? looks.GetHeroPortrait(enemyId) : looks.GetEnemyData(enemyId).GetPortrait());

    const float grey = ColorBlindHelper::GreyLevel(enemy.Element);
    const Color color = looks.ElementClientData(enemy.Element).Color;
    _heraldImage->SetSprite(looks.GetElementHerald(enemy.Element));
    _heraldImage->SetColor({grey, grey, grey, 1});
    _frame->SetColor({color.r * grey, color.g * grey, color.b * grey, 1});

    _isBoss = enemy.IsBoss();
    // A big boss is 432 wide even if it looks like a hero; other bosses are 180 with a hero's
    // looks and 216 without. The height of 216 is common to them, and the rest are 190 square.
    const float bossWidth = enemy.Type == EnemyType::BigBoss ? BigBossWidth : looksLikeHero ? HeroWidth : BossSize;
    _size = _isBoss ? Vector2{bossWidth, BossSize} : Vector2{NormalSize, NormalSize};
    Transform().SetSize(_size);

    const int32_t rarity = config->Battle->IsHero(enemyId) ? config->Battle->GetHeroConfig(enemyId).Rarity : 0;
    // Multiplying before dividing keeps the thousandths: 1250 on an attack of 90 is 112500, which
    // gives 112, the fraction being dropped.
    const int32_t attack = attackMultiplierPerMil * enemy.GetStatValueAtLevel(CharacterStat::Attack, level) / 1000;
    // The id and the finished texts are held by the handler itself, so a tap does not go back to
    // the configuration.
    OnClick = [this, enemyId, rarity, texts = DescribeEnemy(config, enemy, attack, targetSpecialCount)] {
        _activityManager->ShowInformationBoxWithCustomText(Language::GetEnemyNameKey(enemyId), Transform(), rarity,
                                                           texts);
    };
}

engine::LayoutSize EnemyPortrait::GetSize(engine::Axis axis) const {
    return {.Preferred = axis == engine::Axis::Horizontal ? _size.x : _size.y};
}

}  // namespace morvik
