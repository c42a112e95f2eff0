/*
 * Makes up a team to reach a wanted power by trial. FreshTeam draws one hero per colour at a given
 * rarity, GrowHero moves a hero one step further, and TeamOfPower alternates between measuring the
 * team and growing it. When a rarity is fully grown and still too weak, its team is thrown away
 * and the next rarity begins with a new draw, so the number of random draws depends on the power
 * asked for.
 */
#include "rules/battle/modes/sample_teams.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/heroes.h"

namespace morvik {

namespace {

constexpr int32_t HighestRarity = 5;

// A colour without a fitting hero is left out along with its weapon, so the two lists stay in step
// but may hold fewer than five entries, or none.
TeamData FreshTeam(const BattleConfiguration& battle, int32_t rarity, IRandom& random) {
    TeamData team;
    for (const ElementType element :
         {ElementType::Red, ElementType::Green, ElementType::Blue, ElementType::Yellow, ElementType::Purple}) {
        const auto heroes = GLH::Where(battle.GetHeroesPerElement(element), [&](const HeroConfiguration* hero) {
            return hero->Rarity == rarity && !hero->IsTrainer && !hero->IsCostume();
        });
        if (heroes.empty()) continue;
        const HeroConfiguration* hero = At(heroes, random.NextInt(static_cast<int32_t>(heroes.size())));
        team.HeroDefinitions.push_back(HeroDefinition::BasicHeroWithId(hero->Id));
        team.WeaponDefinitions.push_back(battle.GetDefaultWeaponDefinition(element));
    }
    return team;
}

}  // namespace

bool GrowHero(const LogicConfiguration& config, HeroDefinition& hero) {
    const int32_t rarity = config.Battle->GetHeroConfig(hero.Id).Rarity;
    const CharacterLevelUpConfiguration& levelUp = *config.CharacterLevelUp;
    const CharacterLevelUpParameters& parameters = levelUp.GetConfig(rarity, hero.AscensionLevel);
    if (hero.Level < parameters.MaxLevel) {
        hero.Level++;
        return true;
    }
    if (hero.AscensionLevel >= levelUp.MaxAscensionLevel(rarity)) return false;
    // The special is set to the maximum of the ascension being left, which is why this comes
    // before Ascend.
    hero.SpecialLevel = parameters.MaxSpecialLevel;
    hero.Ascend();
    return true;
}

// Of the lowest rarity that reaches the power.
TeamData TeamOfPower(const LogicConfiguration& config, int32_t power, IRandom& random) {
    TeamData team;
    for (int32_t rarity = 1; rarity <= HighestRarity; rarity++) {
        team = FreshTeam(*config.Battle, rarity, random);
        for (bool grown = true; grown;) {
            // Measured before the first growth too, so a fresh team that is strong enough stays as
            // drawn. An empty team is never measured: nothing grows in it and the next rarity
            // follows.
            if (!team.IsEmpty() && Heroes::GetTeamPower(team, config) >= power) return team;
            grown = false;
            // The |= calls GrowHero for each hero even after one has grown; a short-circuiting ||
            // would raise only the first.
            for (HeroDefinition& hero : team.HeroDefinitions) grown |= GrowHero(config, hero);
        }
    }
    // Reached when even the last rarity, fully grown, falls short: the caller gets that team,
    // which may be weaker than asked or empty.
    return team;
}

}  // namespace morvik
