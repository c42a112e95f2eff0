/*
 * Checks a shop's configuration against the inventory, battle and profile configurations, and
 * fills in two things derived from it: the weight of each entry in a chest and the lookup from an
 * event to its summon. Validate drives the rest: products, bonus chests and offer contents first,
 * then the ids and rotations that refer to them, then checks made only under HouseRules. Drawing a
 * bonus chest reads the derived weights, so the configuration has to pass through here first.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/contradiction.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/social/profile/profile_configuration.h"

// What is checked, and worked out, when a shop's configuration is installed.

namespace morvik {

namespace {

// An empty list sums to zero and fails too, since a weighted pick needs something to land on.
void AssertAnyWeight(const std::vector<int32_t>& weights, const std::string& chestId) {
    GLH::AssertWithContext(GLH::Sum(weights, [](int32_t weight) { return weight; }) > 0, chestId);
}

// Time is divided by periods and walked in steps of them.
void AssertPeriod(int64_t seconds, const std::string& of) {
    GLH::AssertWithContext(seconds > 0, "The period of " + of + " must be positive");
}

// EntityWeights[i] belongs to entry i of the contents, so both lists must keep the same order.
// Rarities count from 1 and the weights from index 0: with RarityWeights {70, 25, 5}, an entry of
// rarity 2 gets 25. Chest products and bonus chests are separate classes with the same members,
// hence the template.
template <class Chest>
void WeighContents(Chest& chest, const LogicConfiguration& config) {
    // Without this, a second validation would append its weights behind the old ones.
    chest.EntityWeights.clear();
    for (const EntityIdWithAmount& entity : chest.Contents) {
        const int32_t rarity = GetRarity(entity, config);
        chest.EntityWeights.push_back(rarity < 1 ? 0 : At(chest.RarityWeights, rarity - 1));
    }
    if (!config.HouseRules) return;
    const auto givable = std::ranges::count_if(chest.EntityWeights, [](int32_t weight) { return weight > 0; });
    // A count that reaches the size of the contents is left out, because then everything is given
    // and no weight is looked at. Below that, each pick uses up one entry of positive weight: with
    // five entries, two of them weighted, Weights {1, 1, 1} fails at count 3 and {1, 1, 0} passes.
    for (int32_t count = 1; count <= std::ssize(chest.Weights) && count < std::ssize(chest.Contents); count++) {
        GLH::AssertWithContext(chest.Weights[count - 1] == 0 || count <= givable,
                               "It gives " + std::to_string(count) + ", but not of the rarities that are in it");
    }
}

void ValidateAvatarRotation(const AvatarsRotationConfiguration& rotation) {
    AssertPeriod(rotation.Duration, "an avatar rotation");
    GLH::AssertWithContext(!rotation.Rotation.empty(), "An avatar rotation needs a set");
}

}  // namespace

void ShopConfiguration::Validate() {
    const LogicConfiguration& config = Present(_config);
    // ValidateProduct fills this lookup with pointers to products, so entries of an earlier run
    // must be gone before the loop starts.
    EventLotteryProducts.Clear();
    for (const auto& product : Products.Values()) CheckEntry(*product, [&] { ValidateProduct(*product); });
    for (const auto& chest : Lottery.BonusChests.Values()) {
        CheckEntry(*chest, [&] { WeighContents(*chest, config); });
    }
    for (const auto& content : CustomOfferContents.Values()) ValidateEntities(content->Contents, config);

    GLH::AssertExists(Lottery.EpicHeroSummonId, Products);
    GLH::AssertExists(Lottery.EpicWeaponSummonId, Products);
    GLH::AssertExists(Lottery.DailySummonId, Products);
    GLH::AssertExists(Lottery.CostumeSummonId, Products);
    ValidateRotations();

    std::string overlap;
    const bool overlapping = OffersOfSameTypeOverlapping(ScheduledOffers, overlap);
    Require(!overlapping, ScheduledOffers, overlap);
    ValidatePiggyBank();

    if (!config.HouseRules) return;
    for (const auto& chest : LootChests.Values()) chest->Loot.Validate();
    if (!PiggyBank.Disabled) PiggyBank.TrashBagLoot.Validate();
    GLH::AssertExists(VipPassMonthId, Products);  // it stands in for every pass that goes
    AssertPeriod(WarBundle.Timeout, "the war bundle");
    // Enabled boosts without a rotation have to fail in ValidateVipBoosts, and a rotation is
    // checked even while boosts are switched off.
    if (VipBoostEnabled || !VipBoostOfferRotation.empty())
        CheckEntry(VipBoostOfferRotation, [&] { ValidateVipBoosts(); });
}

// The product is not const because a chest gets its EntityWeights here. Types that reach the
// default case are not checked.
void ShopConfiguration::ValidateProduct(ProductDefinition& product) {
    const LogicConfiguration& config = *_config;
    switch (product.ProductType()) {
        case ProductType::BattleItem: return GLH::AssertExists(product.Id, config.Inventory->Items);
        case ProductType::Avatar: return GLH::AssertExists(product.Id, config.Profile->Avatars);
        case ProductType::AvatarPin: return GLH::AssertExists(product.Id, config.Profile->AvatarPins);
        case ProductType::AvatarBackground: return GLH::AssertExists(product.Id, config.Profile->AvatarBackgrounds);
        case ProductType::Bundle: return ValidateEntities(product.As<BundleProductDefinition>().Contents, config);
        case ProductType::Offer: return ValidateEntities(product.As<OfferProductDefinition>().Contents, config);
        case ProductType::Loot:
            if (config.HouseRules) product.As<LootProductDefinition>().LootConfig.Validate();
            return;
        case ProductType::VipPackageOffer:
            return AssertPeriod(product.As<VipPackageOfferProductDefinition>().RecurringContentsTimeout, product.Id);
        case ProductType::Chest: {
            auto& chest = static_cast<ChestProductDefinition&>(product);
            ValidateEntities(chest.Contents, config);
            AssertAnyWeight(chest.Weights, chest.Id);
            AssertAnyWeight(chest.RarityWeights, chest.Id);
            return WeighContents(chest, config);
        }
        case ProductType::Lottery: {
            const auto& summon = product.As<LotteryProductDefinition>();
            // Only a summon that names itself as its single product is entered, so another summon
            // of the same event that points to it does not take its place. The lookup holds an
            // address, not a copy: the product must outlive the entry.
            if (!IsNullOrEmpty(summon.AssociatedEvent) && summon.SingleProductId() == summon.Id)
                EventLotteryProducts.SetItem(*summon.AssociatedEvent, &summon);
            return;
        }
        default: return;
    }
}

// Types that the switch does not name, such as gold, pass with or without an id. For the others a
// missing id is looked up as an empty one.
void ShopConfiguration::ValidateEntities(std::span<const EntityIdWithAmount> entities,
                                         const LogicConfiguration& config) const {
    for (const EntityIdWithAmount& entity : entities) {
        const std::string id = entity.Id.value_or("");
        switch (entity.Type) {
            case EntityType::Item: GLH::AssertExists(id, config.Inventory->Items); break;
            case EntityType::Hero: GLH::AssertExists(id, config.Battle->Heroes); break;
            case EntityType::Weapon: GLH::AssertExists(id, config.Battle->Weapons); break;
            case EntityType::Avatar: GLH::AssertExists(id, config.Profile->Avatars); break;
            case EntityType::AvatarBackground: GLH::AssertExists(id, config.Profile->AvatarBackgrounds); break;
            case EntityType::AvatarPin: GLH::AssertExists(id, config.Profile->AvatarPins); break;
            case EntityType::VipPass:
            case EntityType::VipBoost: GLH::AssertExists(id, Products); break;
            default: break;
        }
    }
}

void ShopConfiguration::ValidateRotations() const {
    for (const auto* rotation :
         {&MonthlyOfferRotation, &WeeklyOfferRotation, &Slot1Rotation, &Slot2Rotation, &Slot3Rotation}) {
        ValidateRotation(*rotation);
    }
    CheckEntry(DailyGoldRotation, [&] { ValidateDailyGoldRotation(); });
    ValidateRotation(Lottery.FeaturedRotation);
    if (AvatarShopEnabled) {
        ValidateAvatarRotation(AvatarShop.Featured);
        ValidateAvatarRotation(AvatarShop.Common);
        // Only the common sets have a fixed size, and only under HouseRules; a featured set may
        // hold any number of products.
        for (const AvatarRotationSet& set : AvatarShop.Common.Rotation)
            Require(set.Products.size() == 5 || !_config->HouseRules, set, "Five are on sale each day");
    }
}

// An empty rotation passes. A caller that needs an entry asks for it itself, as
// ValidateDailyGoldRotation does.
void ShopConfiguration::ValidateRotation(std::span<const RotationElement> elements) const {
    for (const RotationElement& element : elements) {
        GLH::AssertExists(element.ProductId, Products);
        AssertPeriod(element.Duration, element.ProductId);
    }
}

void ShopConfiguration::ValidateDailyGoldRotation() const {
    GLH::AssertWithContext(!DailyGoldRotation.empty() || DisableDailyGoldAfterCurrentRotation,
                           "The daily gold needs a rotation");
    for (const RotationElement& element : DailyGoldRotation) ValidateRotation({&element, 1});
}

// These ids must exist even when the piggy bank is disabled; only the check of TrashBagLoot
// depends on that.
void ShopConfiguration::ValidatePiggyBank() const {
    GLH::AssertExists(PiggyBank.CommonBagContentsId, CustomOfferContents);
    GLH::AssertAllExist(PiggyBank.RareBagLootContentsIds, CustomOfferContents);
    GLH::AssertAllExist(PiggyBank.EpicBagLootContentsIds, CustomOfferContents);
    GLH::AssertExists(PiggyBank.BonusBagLootContentsId, CustomOfferContents);
}

void ShopConfiguration::ValidateVipBoosts() const {
    GLH::AssertWithContext(!VipBoostOfferRotation.empty(), "VIP boosts need a rotation");
    for (const VipBoostOfferEntry& boost : VipBoostOfferRotation) {
        GLH::AssertExists(boost.OfferId, Products);
        // This comes before the lookup of the ids, which dereferences CustomContents.
        GLH::AssertWithContext(boost.CustomContents && !boost.CustomContents->empty(), boost.OfferId + " has no days");
        GLH::AssertAllExist(*boost.CustomContents, CustomOfferContents);
    }
}

}  // namespace morvik
