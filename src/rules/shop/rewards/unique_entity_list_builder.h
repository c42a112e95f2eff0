#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "rules/common/entity.h"

namespace morvik {

// Merges the parts of a reward into one list with one entry for each thing. Empty ids are ignored.
class UniqueEntityListBuilder {
public:
    void AddGold(int32_t amount) { _gold += amount; }
    void AddFood(int32_t amount) { _food += amount; }
    void AddIron(int32_t amount) { _iron += amount; }
    void AddRecruits(int32_t amount) { _recruits += amount; }
    void AddXp(int32_t amount) { _xp += amount; }

    void AddItem(const std::string& id, int32_t amount) { Add(_items, id, amount); }
    void AddHero(const std::string& id, int32_t amount) { Add(_heroes, id, amount); }
    void AddWeapon(const std::string& id, int32_t amount) { Add(_weapons, id, amount); }
    void AddItems(std::span<const std::string> ids) { AddEach(_items, ids); }
    void AddHeroes(std::span<const std::string> ids) { AddEach(_heroes, ids); }
    void AddWeapons(std::span<const std::string> ids) { AddEach(_weapons, ids); }
    void AddAvatar(const std::string& id) { Add(_avatars, id, 1); }
    void AddAvatarBackground(const std::string& id) { Add(_avatarBackgrounds, id, 1); }
    void AddAvatarPin(const std::string& id) { Add(_avatarPins, id, 1); }

    // The kinds in the order above, each in the order in which its ids came. Totals of 0 and less are left out.
    std::vector<EntityIdWithAmount> Entities() const;

private:
    using Amounts = IndexedDictionary<std::string, int32_t>;
    static void Add(Amounts& amounts, const std::string& id, int32_t amount);
    static void AddEach(Amounts& amounts, std::span<const std::string> ids);

    int32_t _gold = 0;
    int32_t _food = 0;
    int32_t _iron = 0;
    int32_t _recruits = 0;
    int32_t _xp = 0;
    Amounts _items;
    Amounts _heroes;
    Amounts _weapons;
    Amounts _avatars;
    Amounts _avatarBackgrounds;
    Amounts _avatarPins;
};

}  // namespace morvik
