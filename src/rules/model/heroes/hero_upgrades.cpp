/*
 * Turns sacrifices and resources into levels, ascensions and special levels for owned heroes and
 * their costumes. Each upgrade pairs a check that returns a result with a method that asserts this
 * result, pays, changes the definition and then updates teams and war score. The ascension level
 * ties them together: it selects the parameters that hold the highest level and special level, and
 * reaching the highest level opens the next ascension. Costs and experience are read from the
 * state before the change, so the order of steps inside the applying methods matters.
 */
#include <algorithm>
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_ascension_configuration.h"
#include "rules/model/heroes/hero_operations.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

// Levels, ascension and the special of owned heroes and their costumes.

namespace {

// A trainer is worth a fixed amount for its rarity, whatever its level; other heroes are valued by
// rarity, ascension and level.
int32_t XpOfSacrificedHero(const HeroDefinition& hero, const HeroConfiguration& target,
                           const LogicConfiguration& config) {
    const HeroConfiguration& source = config.Battle->GetHeroConfig(hero.Id);
    const CharacterLevelUpParameters& parameters =
        config.CharacterLevelUp->GetConfig(source.Rarity, hero.AscensionLevel);
    const int32_t xp = source.IsTrainer ? config.CharacterLevelUp->TrainerLevelUpXp(source.Rarity)
                                        : parameters.SacrificeXp(hero.Level);
    if (source.Element != target.Element) return xp;
    const int32_t bonusPerMil = target.IsCostume() ? parameters.SameElementCostumeSacrificeXpBonusPerMil
                                                   : parameters.SameElementSacrificeXpBonusPerMil;
    // The bonus comes on top of the full value: 200 experience with a bonus of 250 per mil gives
    // 200 * 1250 / 1000 = 250. Integer division drops the fraction.
    return xp * (1000 + bonusPerMil) / 1000;
}

// A costume that goes with its hero gives back a share of what was put into it.
int32_t XpOfLostCostume(const HeroDefinition& costume, const LogicConfiguration& config) {
    // A costume still at level 1 and ascension 1 has had nothing put into it and gives nothing
    // back.
    if (costume.Level <= 1 && costume.AscensionLevel < 2) return 0;
    const CharacterLevelUpConfiguration& levelUp = *config.CharacterLevelUp;
    const int32_t rarity = config.Battle->GetHeroConfig(costume.Id).Rarity;
    const int32_t xp = levelUp.GetConfig(rarity, costume.AscensionLevel).SacrificeXp(costume.Level);
    return levelUp.ReceivedXpFromCostumeCompensationMultiplierPerMil * xp / 1000;
}

int32_t XpOfCostumeItem(const CostumeItemConfiguration& item, const HeroConfiguration& target,
                        const LogicConfiguration& config) {
    const CharacterLevelUpConfiguration& levelUp = *config.CharacterLevelUp;
    const HeroConfiguration& costume = Present(config.Battle->GetCostumeConfig(item.CostumeId));
    // The list starts with rarity 1 at index 0.
    const int32_t xp = At(levelUp.CostumeItemSacrificeXpPerRarity, costume.Rarity - 1);
    // Items of the very costume being leveled come first, since they share its element as well and
    // would otherwise get the element multiplier. These multipliers are whole factors, not
    // additions: 1500 turns 100 into 150, where XpOfSacrificedHero would need a bonus of 500.
    if (costume.Id == target.Id) return xp * levelUp.DuplicateCostumeItemSacrificeXpBonusMultiplierPerMil / 1000;
    if (costume.Element != target.Element) return xp;
    return xp * levelUp.SameElementSacrificeXpBonusForCostumeMultiplierPerMil / 1000;
}

// Each hero counts as one sacrifice and each item by its amount: two heroes and an item with
// amount 3 make 5.
int32_t CountSacrifices(const std::vector<std::string>& ownedHeroIds, const std::vector<EntityIdWithAmount>& items) {
    return static_cast<int32_t>(ownedHeroIds.size()) + GLH::Sum(items, [](const auto& entry) { return entry.Amount; });
}

// What goes beyond the highest level is lost.
void GainXp(HeroDefinition& hero, int32_t gained, const CharacterLevelUpParameters& parameters) {
    hero.Xp += gained;
    // At level 3 with 20 experience, a gain of 200 and steps of 100 and 110 leave 220 - 100 = 120
    // at level 4, then 120 - 110 = 10 at level 5. The highest level ends the loop, so no step is
    // asked for beyond it.
    while (hero.Xp > 0 && hero.Level < parameters.MaxLevel && hero.Xp >= parameters.XpToNextLevel(hero.Level)) {
        hero.Xp -= parameters.XpToNextLevel(hero.Level);
        hero.Level++;
    }
    if (hero.Level >= parameters.MaxLevel) hero.Xp = 0;
}

}  // namespace

void Heroes::ValidateSacrifice(const std::string& ownedHeroIdToLevelUp, const std::vector<std::string>& ownedHeroIds,
                               const std::vector<EntityIdWithAmount>& costumeItems) const {
    // Each entry is compared with the inventory on its own, so an item listed twice could pass
    // both times and still exceed what is owned.
    OrderedSet<std::string> itemIds;
    for (const EntityIdWithAmount& entry : costumeItems) {
        GLH::AssertNotEmpty(entry.Id);
        GLH::AssertWithContext(itemIds.Add(*entry.Id), *entry.Id);
        // The last item of a costume stays: it is the costume.
        GLH::Assert(entry.Amount >= 0 && entry.Amount < Present(_progress).Inventory->GetItemAmount(*entry.Id));
    }
    // Entries with amount 0 are accepted above but do not count, so a request made of nothing else
    // fails here.
    GLH::Assert(CountSacrifices(ownedHeroIds, costumeItems) > 0);
    GLH::AssertAllExist(ownedHeroIds, OwnedIdToHeroDefinitions);
    // Starts with the hero to level up, so that it cannot be sacrificed to itself. A repeated id
    // fails as well, since it would yield experience twice for one hero.
    OrderedSet<std::string> heroIds = {ownedHeroIdToLevelUp};
    for (const std::string& ownedId : ownedHeroIds) GLH::AssertWithContext(heroIds.Add(ownedId), ownedId);
}

// They are worth experience, so each must be one that is really lost.
void Heroes::ValidateSacrificedCostumes(const std::vector<std::string>& ownedHeroIds,
                                        const std::vector<HeroDefinition>& costumes) const {
    std::vector<HeroDefinition> lost = GetCostumesForHeroes(ownedHeroIds);
    for (const HeroDefinition& costume : costumes) {
        const auto match = std::ranges::find_if(lost, [&](const auto& owned) { return owned.Compare(costume) == 0; });
        GLH::AssertWithContext(match != lost.end(), costume.Id);
        // Each match is used up; a costume that is lost once cannot be counted twice.
        lost.erase(match);
    }
}

// A wrong list of sacrifices fails an assertion, while the highest level and missing food are
// ordinary results for the caller.
OperationResult Heroes::CanLevelUpHero(const std::string& ownedHeroIdToLevelUp, const OptionalCostumeId& costumeId,
                                       const std::vector<std::string>& ownedHeroIdsToSacrifice,
                                       const std::vector<EntityIdWithAmount>& costumeItemIdsToAmount) const {
    ValidateSacrifice(ownedHeroIdToLevelUp, ownedHeroIdsToSacrifice, costumeItemIdsToAmount);
    const HeroDefinition& hero = Definition(ownedHeroIdToLevelUp, costumeId);
    const CharacterLevelUpParameters& parameters = ParametersOf(hero);
    if (hero.Level >= parameters.MaxLevel) return OperationResult::AlreadyAtMaxLevel;
    const int64_t sacrifices = CountSacrifices(ownedHeroIdsToSacrifice, costumeItemIdsToAmount);
    // The price per sacrifice is that of the current level, even if the experience lifts the hero
    // several levels: 3 sacrifices at 200 cost 600. The product is taken in 64 bits.
    const int64_t food = sacrifices * parameters.FoodCostPerSacrifice(hero.Level, hero.IsCostume());
    return _progress->Food < food ? OperationResult::NotEnoughFood : OperationResult::Ok;
}

// The parameters depend on rarity and ascension, not on the level, so a reference stays right
// while a hero gains levels.
const CharacterLevelUpParameters& Heroes::ParametersOf(const HeroDefinition& definition) const {
    return Config().CharacterLevelUp->GetConfig(ConfigurationOf(definition).Rarity, definition.AscensionLevel);
}

int32_t Heroes::GetXpFromSacrificeHeroes(const HeroConfiguration& heroToLevelUpConfiguration,
                                         const std::vector<std::string>& ownedHeroIdsToSacrifice,
                                         const std::vector<HeroDefinition>& costumesOfHeroesToSacrifice,
                                         const CostumeItems& costumeItemsToConsume) const {
    const HeroConfiguration& target = heroToLevelUpConfiguration;
    int32_t xp = 0;
    for (const std::string& id : ownedHeroIdsToSacrifice) xp += XpOfSacrificedHero(Definition(id), target, Config());
    for (const HeroDefinition& costume : costumesOfHeroesToSacrifice) xp += XpOfLostCostume(costume, Config());
    // Costume items count only toward a costume; for a hero they are ignored.
    if (!target.IsCostume()) return xp;

    // Scales what came from heroes and their costumes, but not the items added afterwards. With a
    // multiplier of 500, 400 from heroes and 100 from items make 200 + 100 = 300.
    xp = xp * Config().CharacterLevelUp->ReceivedXpForCostumeMultiplierPerMil / 1000;
    for (const CostumeItemConfiguration* item : costumeItemsToConsume) xp += XpOfCostumeItem(*item, target, Config());
    return xp;
}

Heroes::CostumeItems Heroes::GetCostumeItemsConfigurations(const std::vector<EntityIdWithAmount>& entries) const {
    CostumeItems items;
    for (const EntityIdWithAmount& entry : entries) {
        const ItemConfiguration& item = Config().Inventory->GetItem(entry.Id.value_or(""));
        GLH::AssertEqual(item.ItemType(), ItemType::Costume);
        // Repeats the item once per unit, so that the experience sum needs no amounts.
        for (int32_t i = 0; i < entry.Amount; i++) items.push_back(item.As<CostumeItemConfiguration>());
    }
    ListUtils::Sort(items, [](const auto* a, const auto* b) { return a->CompareTo(*b); });
    return items;
}

OperationResult Heroes::LevelUpHero(const LevelUpHeroOperation& operation) {
    const std::string& ownedId = operation.OwnedHeroIdToLevelUp;
    const std::vector<std::string>& sacrificed = operation.OwnedHeroIdsToSacrifice;
    const auto costumes = operation.CostumesToSacrifice.value_or(std::vector<HeroDefinition>());
    const auto consumed = operation.ConsumedCostumeItemIdsToAmount.value_or(std::vector<EntityIdWithAmount>());
    GLH::AssertEqual(CanLevelUpHero(ownedId, operation.CostumeIdToLevelUp, sacrificed, consumed), OperationResult::Ok);
    ValidateSacrificedCostumes(sacrificed, costumes);

    // The reference is used again after the sacrifices are gone; validation has made sure that
    // this hero is not among them.
    HeroDefinition& hero = Definition(ownedId, operation.CostumeIdToLevelUp);
    const CharacterLevelUpParameters& parameters = ParametersOf(hero);
    // Has to be computed before RemoveHeroes, because it looks up the definitions of the
    // sacrificed heroes.
    const int32_t xp =
        GetXpFromSacrificeHeroes(ConfigurationOf(hero), sacrificed, costumes, GetCostumeItemsConfigurations(consumed));
    // Also read before the gain, so that the food paid is the amount that CanLevelUpHero checked.
    const int32_t food = parameters.FoodCostPerSacrifice(hero.Level, hero.IsCostume());
    _progress->AddFood(-food * CountSacrifices(sacrificed, consumed), false);
    RemoveHeroes(sacrificed);
    for (const EntityIdWithAmount& entry : consumed) _progress->AddItem(*entry.Id, -entry.Amount);

    GainXp(hero, xp, parameters);
    // A costume that can learn talents by now takes over the nodes of its hero, which
    // ApplyTalentTreeChanges skipped until then.
    if (hero.IsCostume() && hero.CanLearnTalents(Config())) {
        hero.UnlockedTalentNodeIds = Definition(ownedId).UnlockedTalentNodeIds;
    }
    if (hero.IsCostume() && hero.IsFullyLeveledUp(Config())) UpdateCostumeBonusLevel(ownedId, 1);
    UpdateWarScore();
    // Passes -1 in the place of the ascension level, which did not change; AscendHero does the
    // same with the level.
    _progress->Missions->ProcessEvent(HeroUpdatedMissionEvent(ownedId, -1, hero.Level));
    RecordTeamsUsing(ownedId);
    return OperationResult::Ok;
}

// Checks the final ascension first, then the hero's lead over its costume, and the level last, so
// the result names the first obstacle in that order.
OperationResult Heroes::HeroReadyToAscend(const HeroDefinition& heroDefinition,
                                          const HeroDefinition& parentHeroDefinition,
                                          const HeroConfiguration& heroConfiguration) const {
    const CharacterLevelUpConfiguration& levelUp = *Config().CharacterLevelUp;
    if (heroDefinition.HasMaxAscensionLevel(heroConfiguration, levelUp)) return OperationResult::AlreadyAtMaxLevel;
    // A costume may catch up with its hero but not overtake it: with both at 2 it has to wait
    // until the hero reaches 3.
    if (heroDefinition.IsCostume() && heroDefinition.AscensionLevel >= parentHeroDefinition.AscensionLevel) {
        return OperationResult::CostumeAtCurrentMaxAscension;
    }
    return heroDefinition.HasMaxLevel(heroConfiguration, levelUp) ? OperationResult::Ok
                                                                  : OperationResult::NotEnoughLevel;
}

CompositeCost Heroes::AscensionCost(const HeroDefinition& definition) const {
    const HeroConfiguration& hero = ConfigurationOf(definition);
    return Config().HeroAscension->GetHeroAscensionRecipe(hero, definition).GetCostByElement(hero.Element, *_progress);
}

OperationResult Heroes::CanAscendHero(const std::string& ownedHeroIdToAscend,
                                      const OptionalCostumeId& costumeId) const {
    const HeroDefinition& hero = Definition(ownedHeroIdToAscend, costumeId);
    // The second argument is the hero itself, even when a costume is to ascend, because the hero's
    // ascension is the costume's limit.
    const OperationResult ready = HeroReadyToAscend(hero, Definition(ownedHeroIdToAscend), ConfigurationOf(hero));
    return ready == OperationResult::Ok ? AscensionCost(hero).CanApply(*_progress) : ready;
}

void Heroes::AscendHero(const AscendHeroOperation& operation) {
    const std::string& ownedId = operation.OwnedHeroIdToAscend;
    GLH::AssertEqual(CanAscendHero(ownedId, operation.CostumeIdToAscend), OperationResult::Ok);
    HeroDefinition& hero = Definition(ownedId, operation.CostumeIdToAscend);
    // The recipe is chosen from the definition, so the cost must be paid before Ascend changes it.
    AscensionCost(hero).Apply(*_progress);
    hero.Ascend();
    // A costume adds to the bonus at each ascension, and in LevelUpHero once more when it is fully
    // leveled.
    if (hero.IsCostume()) UpdateCostumeBonusLevel(ownedId, 1);
    RecordTeamsUsing(ownedId);
    UpdateWarScore();
    _progress->Missions->ProcessEvent(HeroUpdatedMissionEvent(ownedId, hero.AscensionLevel, -1));
}

// Needs a definition for which a next special level has a cost; CanLevelUpHeroSpecial rules out
// trainers and finished specials before it asks.
const CompositeCost& Heroes::SpecialLevelUpCost(const HeroDefinition& definition) const {
    const CompositeCost* cost =
        Config().CharacterLevelUp->GetSpecialLevelUpCost(ConfigurationOf(definition), definition);
    GLH::AssertNotNull(cost);
    return *cost;
}

OperationResult Heroes::CanLevelUpHeroSpecial(const std::string& ownedHeroId,
                                              const OptionalCostumeId& costumeId) const {
    if (!Present(_progress).Tutorials->IsHeroSpecialLevelUpUnlocked()) return OperationResult::FeatureLocked;
    const HeroDefinition& hero = Definition(ownedHeroId, costumeId);
    const HeroConfiguration& configuration = ConfigurationOf(hero);
    if (configuration.IsTrainer || hero.HasAbsoluteMaxSpecialLevel(configuration, *Config().CharacterLevelUp)) {
        return OperationResult::AlreadyAtMaxLevel;
    }
    // The limit of the current ascension, not the final one, so the result asks for more level
    // instead of reporting the end.
    if (hero.SpecialLevel >= ParametersOf(hero).MaxSpecialLevel) return OperationResult::NotEnoughLevel;
    return SpecialLevelUpCost(hero).CanApply(*_progress);
}

void Heroes::LevelUpHeroSpecial(const LevelUpHeroSpecialOperation& operation) {
    GLH::AssertEqual(CanLevelUpHeroSpecial(operation.OwnedHeroId, operation.CostumeId), OperationResult::Ok);
    HeroDefinition& hero = Definition(operation.OwnedHeroId, operation.CostumeId);
    // Paid before the increment, since the cost is looked up from the definition as it stands.
    SpecialLevelUpCost(hero).Apply(*_progress);
    hero.SpecialLevel++;
    RecordTeamsUsing(operation.OwnedHeroId);
    UpdateWarScore();
}

}  // namespace morvik
