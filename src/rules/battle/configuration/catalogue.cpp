/*
 * Answers catalogue queries by scanning the tables with a predicate per query. EntriesWhere() does
 * the scan for most of them, and IdsWhere() and IdsPerRarityWhere() reshape its result into ids.
 * The two summon queries share the element and origin rules below, while the costume queries read
 * the index that Init() fills. Nothing here changes the configuration.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"

namespace morvik {

namespace {

// The pointers are borrowed from the table, so they last only as long as its entries.
template <class T, class Predicate>
std::vector<const T*> EntriesWhere(const BattleConfiguration::Table<T>& table, const Predicate& predicate) {
    std::vector<const T*> entries;
    for (const auto& entry : table.Values()) {
        if (predicate(*entry)) entries.push_back(entry.get());
    }
    return entries;
}

template <class T, class Predicate>
std::vector<std::string> IdsWhere(const BattleConfiguration::Table<T>& table, const Predicate& predicate) {
    std::vector<std::string> ids;
    for (const T* entry : EntriesWhere(table, predicate)) ids.push_back(entry->Id);
    return ids;
}

template <class T, class Predicate>
BattleConfiguration::IdsPerRarity IdsPerRarityWhere(const BattleConfiguration::Table<T>& table,
                                                    const Predicate& predicate) {
    // The lists are created up front, so a rarity without matches still has its empty list. Rarity
    // 3 goes to index 2; rarities must lie between 1 and MaxHeroRarity, for weapons too.
    BattleConfiguration::IdsPerRarity ids(CharacterConfiguration::MaxHeroRarity);
    for (const T* entry : EntriesWhere(table, predicate)) At(ids, entry->Rarity - 1).push_back(entry->Id);
    return ids;
}

// All is a wildcard only as the wanted element, not as an entry's own.
bool FitsElement(ElementType own, ElementType wanted) { return wanted == ElementType::All || own == wanted; }

bool FitsOrigin(const std::string& origin, const std::string& eventId, const std::string& associatedOrigin) {
    // An associated origin overrides the event. The test for an empty origin is needed because an
    // empty string is a prefix of everything.
    if (!associatedOrigin.empty()) return !origin.empty() && associatedOrigin.starts_with(origin);
    // Origins match as prefixes: origin "event_a" fits the event "event_a_2". An entry without an
    // origin fits any event, and with an empty event id it is the only kind that fits.
    return eventId.starts_with(origin);
}

}  // namespace

std::vector<const EnemyConfiguration*> BattleConfiguration::GetEnemies(EnemyType enemyType, MapSeasons seasons) const {
    return EntriesWhere(Enemies, [&](const auto& enemy) { return enemy.Type == enemyType && enemy.Season == seasons; });
}

std::vector<std::string> BattleConfiguration::GetTrainerHeroesByRarity(int32_t rarity) const {
    return IdsWhere(Heroes, [&](const auto& hero) { return hero.IsTrainer && hero.Rarity == rarity; });
}

std::vector<std::string> BattleConfiguration::GetTrainerWeaponsByRarity(int32_t rarity) const {
    return IdsWhere(Weapons, [&](const auto& weapon) {
        return weapon.IsTrainer && weapon.Rarity == rarity && weapon.Element != ElementType::None;
    });
}

BattleConfiguration::IdsPerRarity BattleConfiguration::GetPossibleHeroIdsPerRarity(
    ElementType element, bool excludeCostumes, const std::string& eventId, MapSeasons associatedSeason,
    SeasonAssociationFilter seasonAssociationFilter, bool excludeTrainers, const std::string& associatedOrigin) const {
    const bool excludeLegendary = seasonAssociationFilter == SeasonAssociationFilter::ExcludeLegendaryHeroes;
    return IdsPerRarityWhere(Heroes, [&](const HeroConfiguration& hero) {
        if ((excludeTrainers && hero.IsTrainer) || (excludeCostumes && hero.IsCostume())) return false;
        if (!FitsElement(hero.Element, element) || !FitsOrigin(hero.Origin, eventId, associatedOrigin)) return false;
        // Heroes of Season1 stay in whichever season is asked for. For Season2, heroes of Season1
        // and Season2 pass and others drop out; the legendary filter below then touches only those
        // of Season2.
        if (hero.Season != associatedSeason) return hero.Season == MapSeasons::Season1;
        return !excludeLegendary || hero.Rarity != CharacterConfiguration::MaxHeroRarity;
    });
}

BattleConfiguration::IdsPerRarity BattleConfiguration::GetPossibleWeaponIdsPerRarity(
    ElementType element, bool skipDefaultWeapons, bool skipTrainerWeapons, const std::string& eventId,
    const std::string& associatedOrigin) const {
    return IdsPerRarityWhere(Weapons, [&](const WeaponConfiguration& weapon) {
        const auto idHas = [&](const char* text) { return weapon.Id.find(text) != std::string::npos; };
        // "red_default" counts as a default, but "red_common_default" contains both texts and does
        // not. DefaultWeaponId counts whatever its spelling.
        const bool isDefault =
            (idHas(DefaultWeaponSuffix) && !idHas("_common_default")) || weapon.Id == DefaultWeaponId;
        if ((skipDefaultWeapons && isDefault) || (skipTrainerWeapons && weapon.IsTrainer)) return false;
        if (GLH::ArrayContains(DeprecatedWeapons, weapon.Id)) return false;
        return FitsElement(weapon.Element, element) && FitsOrigin(weapon.Origin, eventId, associatedOrigin);
    });
}

std::vector<std::string> BattleConfiguration::GetEventAssociatedHeroes(const std::string& eventId) const {
    // Compares the whole id, unlike the prefix match for summons.
    return IdsWhere(Heroes, [&](const auto& hero) { return hero.HasOrigin() && hero.Origin == eventId; });
}

std::vector<std::string> BattleConfiguration::GetEventAssociatedWeapons(const std::string& eventId) const {
    // Without the first test, an empty event id would match every weapon that has no origin.
    return IdsWhere(Weapons, [&](const auto& weapon) { return !weapon.Origin.empty() && weapon.Origin == eventId; });
}

std::vector<const HeroConfiguration*> BattleConfiguration::GetHeroesPerElement(ElementType element) const {
    return EntriesWhere(Heroes, [&](const auto& hero) { return hero.Element == element; });
}

BattleConfiguration::Table<HeroConfiguration> BattleConfiguration::GetCurrentHeroes(
    int64_t time, const std::function<bool(const HeroConfiguration&)>& predicate) const {
    // The predicate is optional and runs only for heroes that can be received at that time.
    return GLH::Where(Heroes,
                      [&](const auto& hero) { return hero->CanBeReceived(time) && (!predicate || predicate(*hero)); });
}

std::vector<std::string> BattleConfiguration::GetAvailableCostumeIds(const std::string& heroId, int64_t time) const {
    const HeroConfiguration* costume = GetCostumeConfig(heroId);
    // Either kind of id leads to the same parent: for hero A with costumes A1 and A2, each of the
    // three ids gives A1 and A2, less those not receivable at that time.
    const std::string& parentId = costume ? costume->ParentHeroId : heroId;
    return IdsWhere(_costumes,
                    [&](const auto& other) { return other.ParentHeroId == parentId && other.CanBeReceived(time); });
}

std::vector<std::string> BattleConfiguration::GetOtherCostumeIds(const std::string& costumeId, int64_t time) const {
    // Unlike GetAvailableCostumeIds(), this needs the id of a costume. If that costume cannot be
    // received now, its id is already missing and the erase changes nothing.
    std::vector<std::string> ids = GetAvailableCostumeIds(Present(GetCostumeConfig(costumeId)).ParentHeroId, time);
    std::erase(ids, costumeId);
    return ids;
}

}  // namespace morvik
