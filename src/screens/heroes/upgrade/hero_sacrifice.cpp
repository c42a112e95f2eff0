/*
 * Turns a choice of owned heroes and costume items into the amounts and experience an upgrade
 * needs, and works out what that experience buys and what the loss should ask. Xp draws on
 * CostumeItems, which in turn draws on ItemAmounts. The free functions work on plain values and
 * change no state.
 */
#include "screens/heroes/upgrade/hero_sacrifice.h"

#include <algorithm>

#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"

namespace morvik {

std::vector<EntityIdWithAmount> HeroSacrifice::ItemAmounts() const {
    std::vector<EntityIdWithAmount> amounts;
    for (const std::string& itemId : CostumeItemIds) {
        const auto known =
            std::ranges::find_if(amounts, [&](const EntityIdWithAmount& entry) { return entry.Id == itemId; });
        if (known != amounts.end()) {
            known->Amount++;
        } else {
            amounts.push_back({EntityType::Item, itemId, 1});
        }
    }
    return amounts;
}

std::vector<const CostumeItemConfiguration*> HeroSacrifice::CostumeItems(const GameProgress& progress) const {
    return progress.Heroes->GetCostumeItemsConfigurations(ItemAmounts());
}

int32_t HeroSacrifice::Xp(const HeroConfiguration& receiver, const GameProgress& progress) const {
    const Heroes& heroes = *progress.Heroes;
    return heroes.GetXpFromSacrificeHeroes(receiver, OwnedHeroIds.Items(),
                                           heroes.GetCostumesForHeroes(OwnedHeroIds.Items()), CostumeItems(progress));
}

XpGain GetLevelsAddedFromXp(const HeroDefinition& hero, const CharacterLevelUpParameters& parameters, int32_t totalXp) {
    int32_t levels = 0;
    // The hero's own experience counts as well, but a level is added only once its whole price is
    // covered. With 30 owned, 100 gained and prices of 50, 60 and 70, 130 falls to 80, then to 20,
    // and the third price fails: two levels. At the highest level the rest is left out of XpUsed.
    for (int32_t remaining = hero.Xp + totalXp; remaining > 0; levels++) {
        if (hero.Level + levels >= parameters.MaxLevel) return {levels, totalXp - remaining};
        remaining -= parameters.XpToNextLevel(hero.Level + levels);
        if (remaining < 0) break;
    }
    return {levels, totalXp};
}

std::optional<TextKey> ValuablesWarning(const std::vector<Sacrificed>& things, const char* one, const char* several) {
    const auto first = std::ranges::find_if(things, &Sacrificed::IsValuable);
    if (first == things.end()) return {};
    // The first one is named, so only the rest are counted: three valuable things give its name
    // and 2.
    const auto others = std::ranges::count_if(things, &Sacrificed::IsValuable) - 1;
    const TextKey name(first->NameKey);
    return others == 0 ? TextKey(one, name) : TextKey::Format(several, name, others);
}

std::optional<TextKey> TreasuresWarning(const std::vector<Sacrificed>& things, const char* legendary,
                                        const char* ascended) {
    const auto isLegendary = [](const Sacrificed& thing) { return thing.Rarity > 4; };
    const auto isAscendedEpic = [](const Sacrificed& thing) { return thing.Rarity == 4 && thing.AscensionLevel > 2; };
    // Legendary things are looked for first, so a mix of both kinds asks one question, the
    // legendary one.
    if (std::ranges::any_of(things, isLegendary)) return TextKey(legendary);
    if (std::ranges::any_of(things, isAscendedEpic)) return TextKey(ascended);
    return {};
}

}  // namespace morvik
