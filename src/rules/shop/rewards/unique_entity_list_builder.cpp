/*
 * Sums reward parts by kind and id and writes them out as one flat list. The Add methods collect
 * into counters and into one dictionary for each kind that has ids; Entities reads them without
 * clearing, so more can be added afterwards and the list built again.
 */
#include "rules/shop/rewards/unique_entity_list_builder.h"

#include "rules/common/glh.h"

namespace morvik {

void UniqueEntityListBuilder::Add(Amounts& amounts, const std::string& id, int32_t amount) {
    // An id seen for the first time starts from 0, so adding 2 and then 3 of one item leaves a
    // single entry of 5.
    if (!id.empty()) amounts.SetItem(id, GLH::Lookup(amounts, id) + amount);
}

void UniqueEntityListBuilder::AddEach(Amounts& amounts, std::span<const std::string> ids) {
    for (const std::string& id : ids) Add(amounts, id, 1);
}

std::vector<EntityIdWithAmount> UniqueEntityListBuilder::Entities() const {
    std::vector<EntityIdWithAmount> entities;
    const auto addTotal = [&](EntityType type, int32_t total) {
        if (total > 0) entities.push_back({type, std::nullopt, total});
    };
    const auto addById = [&](EntityType type, const Amounts& amounts) {
        for (const auto& [id, amount] : amounts) entities.push_back({type, id, amount});
    };
    addTotal(EntityType::Gold, _gold);
    addTotal(EntityType::Food, _food);
    addTotal(EntityType::Iron, _iron);
    addTotal(EntityType::Recruits, _recruits);
    addTotal(EntityType::Xp, _xp);
    addById(EntityType::Item, _items);
    addById(EntityType::Hero, _heroes);
    addById(EntityType::Weapon, _weapons);
    addById(EntityType::Avatar, _avatars);
    addById(EntityType::AvatarBackground, _avatarBackgrounds);
    addById(EntityType::AvatarPin, _avatarPins);
    return entities;
}

}  // namespace morvik
