#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "rules/common/entity.h"

namespace morvik {

class HeroConfiguration;
class LogicConfiguration;
class LotteryProductDefinition;
class ScheduledLotteryEntry;
class WeaponConfiguration;

// A hero, a costume or a weapon that a summon can give.
class LotteryBucketEntry {
public:
    LotteryBucketEntry(const HeroConfiguration& hero, int32_t previewPriority);
    LotteryBucketEntry(const WeaponConfiguration& weapon, int32_t previewPriority);

    std::string Id;
    std::string ParentId;  // of a costume: its hero
    int32_t Rarity = 0;
    int64_t CanBeReceivedDate = 0;
    int32_t PreviewPriority = 0;  // 1 for what is featured
    bool IsWeapon = false;

    EntityIdWithAmount ToEntityIdWithAmount() const;  // a costume as its item
    // What the player gets: with a costume its hero and that hero's other costumes.
    std::vector<EntityIdWithAmount> GetSummonedEntities(const LogicConfiguration& config, int64_t time) const;
};

using LotteryBucket = std::vector<LotteryBucketEntry>;

// The candidates of one summon product at one time, in buckets of one family and one rarity each: basic, associated and
// featured heroes, costumes, then basic, associated and featured weapons. The costume summon has the first three
// families only. A summon picks a bucket by its weight, then an entry.
class LotteryProductBucketManager {
public:
    explicit LotteryProductBucketManager(const LotteryProductDefinition& lotteryProduct);

    void PopulateBuckets(const LogicConfiguration& config, int64_t purchaseTime);

    // One of each for every bucket.
    std::vector<int32_t> Weights;
    std::vector<LotteryBucket> Buckets;
    std::vector<EntityType> BucketIndexToEntityType;

    bool CanBeDrawn() const;  // some bucket has a weight, and each that has one has a candidate

    // The basic heroes or weapons of a rarity, to which a guarantee falls back; none when they have no weight.
    LotteryBucket* BasicBucket(EntityType type, int32_t rarity);

private:
    enum Family {
        BasicHeroes,
        AssociatedHeroes,
        FeaturedHeroes,
        Costumes,
        BasicWeapons,
        AssociatedWeapons,
        FeaturedWeapons
    };

    void AddFamily(const std::optional<std::vector<int32_t>>& weights, EntityType type);
    template <class Configuration>
    void Add(Family family, const Configuration& candidate);
    void PopulateHeroes(const LogicConfiguration& config, int64_t purchaseTime, const ScheduledLotteryEntry* period);
    void PopulateWeapons(const LogicConfiguration& config, const ScheduledLotteryEntry* period);
    std::vector<std::string> SetupCostumes(const LogicConfiguration& config, int64_t purchaseTime,
                                           const ScheduledLotteryEntry* period, Family family,
                                           const std::string& origin);
    bool IsAssociatedOrigin(const std::string& origin) const;

    const LotteryProductDefinition& _lotteryProduct;
};

}  // namespace morvik
