/*
 * Hands a list of rewards to the player by walking it in order and turning each entry into calls
 * on the game progress. ShopLogic::DonateEntities packs its arguments into a Donation, whose Grant
 * method picks the receiver by entity type. Items, passes and things that are owned one by one go
 * on to helper methods, which read their options from the same Donation. Nothing here undoes
 * entries already granted if a later one throws.
 */
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_events.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"

// The one way by which rewards reach the player.

namespace morvik {

namespace {

// One call of DonateEntities.
struct Donation {
    // Progress and TransactionId are references, so a Donation must not outlive the call that
    // builds it; the two sources are copies.
    GameProgress& Progress;
    std::optional<HeroSource> SourceOfHeroes;
    std::optional<WeaponSource> SourceOfWeapons;
    bool FullyUpgradedHeroes;
    bool ViralityReward;
    const std::optional<std::string>& TransactionId;

    void Grant(const EntityIdWithAmount& entity) const;
    void GrantItem(const EntityIdWithAmount& entity) const;
    void GrantOne(EntityType type, const std::string& id) const;
    void GrantPass(EntityType type, const ProductDefinition& product) const;
};

void Donation::Grant(const EntityIdWithAmount& entity) const {
    const std::string id = entity.Id.value_or("");
    switch (entity.Type) {
        case EntityType::Gold: return Progress.AddGold(entity.Amount);
        case EntityType::Food: return Progress.AddFood(entity.Amount, false);
        case EntityType::Iron: return Progress.AddIron(entity.Amount, false);
        case EntityType::Recruits: return Progress.AddRecruits(entity.Amount, false);
        case EntityType::Xp: return Progress.AddXp(entity.Amount);
        case EntityType::Item: return GrantItem(entity);
        case EntityType::Hero:
        case EntityType::Weapon:
        case EntityType::TeamSlot:
            // The receivers take one hero, weapon or slot at a time, so an amount of 3 makes three
            // calls; 0 or a negative amount makes none.
            for (int32_t unit = 0; unit < entity.Amount; unit++) GrantOne(entity.Type, id);
            return;
        case EntityType::Avatar: return Progress.Profile->AddAvatar(id);
        case EntityType::AvatarBackground: return Progress.Profile->AddAvatarBackground(id);
        case EntityType::AvatarPin: return Progress.Profile->AddAvatarPin(id);
        case EntityType::VipPass:
        case EntityType::VipBoost:
        // For these types the id names a product of the shop, and the amount is not used.
        case EntityType::SeasonPass: return GrantPass(entity.Type, *GLH::Resolve(id, Progress.Config->Shop->Products));
        case EntityType::ChallengeSeasonPoints: return Progress.AddChallengeSeasonPoints(entity.Amount);
        case EntityType::HeroCapIncrease: return Progress.Progression->ExpandHeroRosterCap(entity.Amount);
        case EntityType::WeaponCapIncrease: return Progress.Progression->ExpandWeaponRosterCap(entity.Amount);
        case EntityType::ValorBundleAvatarFrame: return;  // comes with the bundle itself
        // None and ValorChest have no case above and end at this assertion.
        default: GLH::AssertWithContext(false, entity.Type);
    }
}

// A costume that is to be fully upgraded comes with a hero to wear it.
void Donation::GrantItem(const EntityIdWithAmount& entity) const {
    Progress.Inventory->AddItem(entity.Id.value_or(""), entity.Amount);
    if (!FullyUpgradedHeroes) return;
    if (const CostumeItemConfiguration* costume = TryResolveAsCostumeItem(entity, *Progress.Config)) {
        // AddCostume needs the id that AddHero returns, so the hero comes first. One hero is added
        // whatever the item's amount, and SourceOfHeroes is not passed on.
        const std::string ownedId = Progress.Heroes->AddHero(costume->ParentHeroId, std::nullopt, true, true);
        Progress.Heroes->AddCostume(ownedId, costume->CostumeId, true);
    }
}

// Expects one of the three types that the loop in Grant sends; another type would pass through
// without effect. FullyUpgradedHeroes does not reach weapons.
void Donation::GrantOne(EntityType type, const std::string& id) const {
    if (type == EntityType::Hero) Progress.Heroes->AddHero(id, SourceOfHeroes, true, FullyUpgradedHeroes);
    if (type == EntityType::Weapon) Progress.Weapons->AddWeapon(id, SourceOfWeapons, true);
    if (type == EntityType::TeamSlot) Progress.Heroes->AddNewTeamSlot();
}

// Both VIP types go the same way, and only that way passes on ViralityReward. The product must be
// of the class that its branch converts it to.
void Donation::GrantPass(EntityType type, const ProductDefinition& product) const {
    if (type == EntityType::SeasonPass) {
        Progress.Shop->DeliverSeasonPass(TransactionId, product.As<SeasonPassProductDefinition>());
    } else {
        Progress.Shop->DeliverVipOffer(TransactionId, product.As<VipPackageOfferProductDefinition>(), ViralityReward);
    }
}

template <class Source>
std::optional<Source> CopyOfSource(const Source* source) {
    return source ? std::optional(*source) : std::nullopt;
}

}  // namespace

void ShopLogic::DonateEntities(const Entities& entities, const HeroSource* heroSource, const WeaponSource* weaponSource,
                               bool fullyUpgradedHeroes, bool viralityReward,
                               const std::optional<std::string>& transactionId) {
    // The values follow the order of the fields in Donation, since this is aggregate
    // initialisation; swapping the two bool fields there would still compile and would swap their
    // meaning here.
    const Donation donation{Present(_gameProgress), CopyOfSource(heroSource), CopyOfSource(weaponSource),
                            fullyUpgradedHeroes,    viralityReward,           transactionId};
    // A copy: the list may be part of the state that a grant changes.
    for (const EntityIdWithAmount& entity : Entities(entities)) donation.Grant(entity);
}

}  // namespace morvik
