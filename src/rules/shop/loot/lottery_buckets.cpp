/*
 * Sorts the heroes, costumes and weapons a summon product can give into weighted buckets, from
 * which a draw can then be made. The constructor lays out the bucket positions and their weights
 * from the product, and PopulateBuckets() then fills them from the battle configuration for a
 * given purchase time. Weights, Buckets and BucketIndexToEntityType are parallel, so one index has
 * to mean the same family and rarity in all three. CanBeDrawn() and BasicBucket() give meaningful
 * answers about candidates only after the buckets are filled.
 */
#include "rules/shop/loot/lottery_buckets.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/weapons/stock_weapon.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"

namespace morvik {

namespace {

// The stride of the bucket index: each family takes this many consecutive places, one per rarity
// from 1 up.
constexpr int32_t BucketsPerFamily = LotteryProductDefinition::BasicHeroRarityWeightsCount;
constexpr int32_t LowestCostumeRarity = 3;

// Checked after the scheduled weapons, so a period can still feature a weapon that this would
// leave out.
bool IsNeverSummoned(const WeaponConfiguration& weapon, const BattleConfiguration& battle) {
    return weapon.IsTrainer || weapon.Id == battle.DefaultWeaponId || IsStockWeapon(weapon.Id) ||
           GLH::ArrayContains(BattleConfiguration::DeprecatedWeapons, weapon.Id);
}

}  // namespace

LotteryBucketEntry::LotteryBucketEntry(const HeroConfiguration& hero, int32_t previewPriority)
    : Id(hero.Id),
      ParentId(hero.ParentHeroId),
      Rarity(hero.Rarity),
      CanBeReceivedDate(hero.CanBeReceivedDate),
      PreviewPriority(previewPriority) {}

// ParentId stays empty for a weapon, which keeps it out of the costume branches below.
LotteryBucketEntry::LotteryBucketEntry(const WeaponConfiguration& weapon, int32_t previewPriority)
    : Id(weapon.Id),
      Rarity(weapon.Rarity),
      CanBeReceivedDate(weapon.CanBeReceivedDate),
      PreviewPriority(previewPriority),
      IsWeapon(true) {}

EntityIdWithAmount LotteryBucketEntry::ToEntityIdWithAmount() const {
    // The parent is what marks a costume, so it is tested first; a costume would otherwise be
    // given out as a plain hero under its own id.
    if (!ParentId.empty()) return {EntityType::Item, CostumeItemConfiguration::GetCostumeItemIdFromCostumeId(Id), 1};
    return {IsWeapon ? EntityType::Weapon : EntityType::Hero, Id, 1};
}

std::vector<EntityIdWithAmount> LotteryBucketEntry::GetSummonedEntities(const LogicConfiguration& config,
                                                                        int64_t time) const {
    std::vector<EntityIdWithAmount> entities;
    if (!ParentId.empty()) {
        entities.push_back({EntityType::Hero, ParentId, 1});
        // The drawn costume is not among these; it is added last. A costume with two others thus
        // gives four entities: the hero, the two others and the drawn one.
        for (const std::string& other : config.Battle->GetOtherCostumeIds(Id, time)) {
            entities.push_back({EntityType::Item, CostumeItemConfiguration::GetCostumeItemIdFromCostumeId(other), 1});
        }
    }
    entities.push_back(ToEntityIdWithAmount());
    return entities;
}

// Keeps a reference to the product, which must outlive the manager. The families have to be added
// in the order of the Family enum, because Add() and BasicBucket() compute positions from the enum
// values.
LotteryProductBucketManager::LotteryProductBucketManager(const LotteryProductDefinition& lotteryProduct)
    : _lotteryProduct(lotteryProduct) {
    const bool ofCostumes = lotteryProduct.AssociatedEvent == "RecurringCostume";
    AddFamily(lotteryProduct.HeroRarityWeights, EntityType::Hero);
    AddFamily(lotteryProduct.AssociatedHeroRarityWeights, ofCostumes ? EntityType::Item : EntityType::Hero);
    AddFamily(lotteryProduct.FeaturedHeroRarityWeights, ofCostumes ? EntityType::Item : EntityType::Hero);
    // Stopping here is possible because the missing families are the last ones, so the indexes of
    // the first three stay the same as for other products.
    if (ofCostumes) return;
    AddFamily(lotteryProduct.AssociatedCostumeRarityWeights, EntityType::HeroWithCostume);
    AddFamily(lotteryProduct.WeaponRarityWeights, EntityType::Weapon);
    AddFamily(lotteryProduct.AssociatedWeaponRarityWeights, EntityType::Weapon);
    AddFamily(lotteryProduct.FeaturedWeaponRarityWeights, EntityType::Weapon);
}

void LotteryProductBucketManager::AddFamily(const std::optional<std::vector<int32_t>>& weights, EntityType type) {
    for (int32_t i = 0; i < BucketsPerFamily; i++) {
        // A family without weights still takes its places, with weight 0, so that later families
        // do not shift. A list that is given needs at least BucketsPerFamily numbers.
        Weights.push_back(weights ? At(*weights, i) : 0);
        Buckets.emplace_back();
        BucketIndexToEntityType.push_back(type);
    }
}

// Places a candidate by family and rarity. If BucketsPerFamily were 5, a featured hero (family 2)
// of rarity 4 would go to 2 * 5 + 4 - 1 = 13.
template <class Configuration>
void LotteryProductBucketManager::Add(Family family, const Configuration& candidate) {
    // A rarity outside the range would land in the bucket of a neighbouring family.
    GLH::AssertWithContext(candidate.Rarity >= 1 && candidate.Rarity <= BucketsPerFamily, candidate.Id);
    const bool featured = family == FeaturedHeroes || family == FeaturedWeapons;
    At(Buckets, family * BucketsPerFamily + candidate.Rarity - 1).emplace_back(candidate, featured ? 1 : 0);
}

// Appends to the buckets without emptying them, so a second call on the same manager would enter
// the candidates twice. The period is null when no active one belongs to the product, and then
// nothing is featured.
void LotteryProductBucketManager::PopulateBuckets(const LogicConfiguration& config, int64_t purchaseTime) {
    const ScheduledLotteryEntry* period =
        config.Shop->Lottery.GetActiveScheduledLotteryEntryByProduct(_lotteryProduct, purchaseTime);
    if (_lotteryProduct.GivesHeroes()) PopulateHeroes(config, purchaseTime, period);
    if (_lotteryProduct.GivesWeapons()) PopulateWeapons(config, period);
}

bool LotteryProductBucketManager::IsAssociatedOrigin(const std::string& origin) const {
    // The event may be longer than the origin: an event "Summer2" takes in the origin "Summer",
    // but not the other way round. An empty origin is refused first, as every string starts with
    // it.
    return !origin.empty() && (_lotteryProduct.AssociatedEvent.value_or("").starts_with(origin) ||
                               _lotteryProduct.AssociatedOrigin == origin);
}

// Answers the heroes whose costumes these are.
std::vector<std::string> LotteryProductBucketManager::SetupCostumes(const LogicConfiguration& config,
                                                                    int64_t purchaseTime,
                                                                    const ScheduledLotteryEntry* period, Family family,
                                                                    const std::string& origin) {
    std::vector<std::string> parents;
    for (const auto& hero : config.Battle->Heroes.Values()) {
        // The origin must match exactly here, unlike in IsAssociatedOrigin(). The costume summon
        // passes an empty one and so takes costumes without an origin.
        if (!hero->IsCostume() || !hero->CanBeReceived(purchaseTime) || hero->Origin != origin) continue;
        if (hero->Rarity < LowestCostumeRarity || hero->Season != MapSeasons::Season1) continue;
        parents.push_back(hero->ParentHeroId);
        // A costume named by the period goes to the featured bucket instead of the family passed
        // in, so it is entered once.
        Add(period && GLH::ArrayContains(period->ScheduledHeroes, hero->Id) ? FeaturedHeroes : family, *hero);
    }
    return parents;
}

// A hero who comes with a costume of this summon is not among its basic heroes; in a seasonal summon he does not come
// without the costume at all.
void LotteryProductBucketManager::PopulateHeroes(const LogicConfiguration& config, int64_t purchaseTime,
                                                 const ScheduledLotteryEntry* period) {
    const LotteryProductDefinition& product = _lotteryProduct;
    const bool seasonal = LotteryConfiguration::IsSeasonalEventSummon(product.AssociatedEvent.value_or(""));
    std::vector<std::string> dressed;
    // The costume summon puts its costumes among the associated heroes, whose buckets the
    // constructor typed as items; a seasonal summon has a costume family of its own.
    if (period && LotteryConfiguration::IsCostumeSummon(period->ProductId)) {
        dressed = SetupCostumes(config, purchaseTime, period, AssociatedHeroes, "");
    } else if (seasonal) {
        // Reading the event is valid here: without one, seasonal was worked out from an empty
        // string, which starts with no season name.
        dressed = SetupCostumes(config, purchaseTime, period, Costumes, *product.AssociatedEvent);
    }
    const std::vector<std::string> manual = period ? period->GetManuallyAssociatedHeroes() : std::vector<std::string>();

    for (const auto& hero : config.Battle->Heroes.Values()) {
        if (hero->IsCostume() || !hero->CanBeReceived(purchaseTime)) continue;
        const bool isDressed = GLH::ArrayContains(dressed, hero->Id);
        if (seasonal && isDressed) continue;
        // Comes before the trainer and element checks, so a scheduled hero is featured even if
        // those would leave him out. The continue keeps him from being entered a second time.
        if (period && GLH::ArrayContains(period->ScheduledHeroes, hero->Id)) {
            Add(FeaturedHeroes, *hero);
            continue;
        }
        if (hero->IsTrainer || (product.Element != ElementType::All && product.Element != hero->Element)) continue;
        const bool ofLaterSeason = hero->Season != MapSeasons::Season1;
        // The season counts only for heroes of later seasons; one of the first season needs the
        // manual list or a matching origin to be associated.
        if (GLH::ArrayContains(manual, hero->Id) || (ofLaterSeason && hero->Season == product.AssociatedSeason) ||
            IsAssociatedOrigin(hero->Origin)) {
            Add(AssociatedHeroes, *hero);
        } else if (!ofLaterSeason && !hero->HasOrigin() && !isDressed) {
            Add(BasicHeroes, *hero);
        }
    }
}

void LotteryProductBucketManager::PopulateWeapons(const LogicConfiguration& config,
                                                  const ScheduledLotteryEntry* period) {
    for (const auto& weapon : config.Battle->Weapons.Values()) {
        // The order of the branches decides: featured first, then the exclusions, then
        // association. A weapon with an origin that does not match the product ends up in no
        // bucket.
        if (period && GLH::ArrayContains(period->ScheduledWeapons, weapon->Id)) {
            Add(FeaturedWeapons, *weapon);
        } else if (IsNeverSummoned(*weapon, *config.Battle)) {
            continue;
        } else if (IsAssociatedOrigin(weapon->Origin)) {
            Add(AssociatedWeapons, *weapon);
        } else if (weapon->Origin.empty()) {
            Add(BasicWeapons, *weapon);
        }
    }
}

bool LotteryProductBucketManager::CanBeDrawn() const {
    for (size_t i = 0; i < Buckets.size(); i++) {
        // An empty bucket matters only if it can be picked. Weights 0 and 70 with only the first
        // bucket empty can be drawn; with the second one empty they cannot.
        if (Weights[i] > 0 && Buckets[i].empty()) return false;
    }
    return GLH::Any(Weights, [](int32_t weight) { return weight > 0; });
}

LotteryBucket* LotteryProductBucketManager::BasicBucket(EntityType type, int32_t rarity) {
    const int32_t index = (type == EntityType::Weapon ? BasicWeapons : BasicHeroes) * BucketsPerFamily + rarity - 1;
    // The rarity is tested before the index is used, since rarity 0 would give -1 for heroes. The
    // pointer leads into Buckets itself, so it holds only while that vector is not changed in
    // size, and the bucket it names may be empty.
    return rarity > 0 && At(Weights, index) > 0 ? &At(Buckets, index) : nullptr;
}

}  // namespace morvik
