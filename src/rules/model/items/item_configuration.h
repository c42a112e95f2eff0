#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/json/model.h"
#include "rules/model/items/item_type.h"

namespace morvik {

class GameProgress;
class LogicConfiguration;
enum class BuffRemovalType : int32_t;
enum class ElementType : int32_t;
enum class HeroClassType : int32_t;
enum class SideAffectedType : int32_t;
enum class SpecialEffectType : int32_t;
enum class TargetType : int32_t;

// One kind of countable thing that a player can own. Each ItemType has a class below, and a prefix that its ids begin
// with.
class ItemConfiguration {
public:
    virtual ~ItemConfiguration() = default;

    std::string Id;
    int32_t Rarity = 0;     // 1 to 5; 0 for none
    int32_t GoldValue = 0;  // what one is worth in gems
    bool NotAllowedAsLoot = false;

    virtual morvik::ItemType ItemType() const = 0;
    bool IsBattleItem() const;

    // This item as one of the classes below; null when it is of another.
    template <class Kind>
    const Kind* As() const {
        return dynamic_cast<const Kind*>(this);
    }

    // Fails with a GameLogicException for an item that the rules cannot work with.
    virtual void Validate(const LogicConfiguration& root) const;

    POLYMORPHIC_MODEL(ItemConfiguration)
};

// An item that the levels of the campaign drop.
class ProvinceRewardItemConfiguration : public ItemConfiguration {
public:
    int32_t FirstProvince = 0;  // from 1; 0 for nowhere
    int32_t ProvinceRewardWeight = 0;

    POLYMORPHIC_MODEL(ProvinceRewardItemConfiguration, ItemConfiguration)
};

// For the ascension of heroes.
class HeroCraftingItemConfiguration : public ProvinceRewardItemConfiguration {
public:
    morvik::ItemType ItemType() const override { return morvik::ItemType::HeroCrafting; }

    POLYMORPHIC_MODEL(HeroCraftingItemConfiguration, ProvinceRewardItemConfiguration)
};

class WeaponPartItemConfiguration : public ProvinceRewardItemConfiguration {
public:
    ElementType Element{};  // None fits every weapon

    morvik::ItemType ItemType() const override { return morvik::ItemType::WeaponPart; }

    POLYMORPHIC_MODEL(WeaponPartItemConfiguration, ProvinceRewardItemConfiguration)
};

// For the recipes of the forge.
class ItemCraftingItemConfiguration : public ProvinceRewardItemConfiguration {
public:
    morvik::ItemType ItemType() const override { return morvik::ItemType::ItemCrafting; }

    POLYMORPHIC_MODEL(ItemCraftingItemConfiguration, ProvinceRewardItemConfiguration)
};

class BattleItemConfiguration : public ItemConfiguration {
public:
    static constexpr int32_t ResetAttackTurnsDelay = 1;

    SideAffectedType SideAffected{};
    TargetType TypeOfTarget{};
    int32_t HealthPoints = 0;  // healed, dealt or revived with; also the attack behind its status effects
    SpecialEffectType DirectSpecialEffectType{};
    int32_t ManaRestoredPerMil = 0;
    int32_t AmountLimitPerBattle = 0;
    std::vector<std::string> StatusEffects;
    BuffRemovalType BuffToRemove{};
    UniqueEffectType UniqueEffect = UniqueEffectType::None;
    int32_t StatusEffectTurns = 0;

    morvik::ItemType ItemType() const override { return morvik::ItemType::Battle; }
    void Validate(const LogicConfiguration& root) const override;

    bool HasStatusEffects() const { return !StatusEffects.empty(); }
    bool HasSideEffects() const;

    // The values of the description's parameters: "health" and "mana", and what the resolver says for all others.
    using TextParameterFunction = std::function<std::string(const std::string& name)>;
    TextParameterFunction GetTextParameterFunction(TextParameterFunction resolver) const;

    POLYMORPHIC_MODEL(BattleItemConfiguration, ItemConfiguration)
};

class EventBattleItemConfiguration : public BattleItemConfiguration {
public:
    static constexpr const char* Prefix = "event_battle";

    morvik::ItemType ItemType() const override { return morvik::ItemType::EventBattle; }

    POLYMORPHIC_MODEL(EventBattleItemConfiguration, BattleItemConfiguration)
};

class LotteryTokenItemConfiguration : public ItemConfiguration {
public:
    int32_t AmountForSummon = 0;
    bool UseFromInventory = false;  // the inventory offers the summon once there are enough
    bool PrioritizeInRewards = false;

    morvik::ItemType ItemType() const override { return morvik::ItemType::LotteryToken; }

    POLYMORPHIC_MODEL(LotteryTokenItemConfiguration, ItemConfiguration)
};

class RefillItemConfiguration : public ItemConfiguration {
public:
    RefillType TypeOfRefill = RefillType::Food;
    RefillAmountType TypeOfRefillAmount = RefillAmountType::Full;
    int32_t RefillAmount = 0;  // of a Specific one

    morvik::ItemType ItemType() const override { return morvik::ItemType::Refill; }
    void Validate(const LogicConfiguration& root) const override;

    bool IsRefillOfCategory(RefillCategory category) const;
    // What using one now would add: never more than there is room for.
    int32_t GetObtainableAmount(const GameProgress& progress) const;

    POLYMORPHIC_MODEL(RefillItemConfiguration, ItemConfiguration)
};

class OtherItemConfiguration : public ItemConfiguration {
public:
    morvik::ItemType ItemType() const override { return morvik::ItemType::Other; }

    POLYMORPHIC_MODEL(OtherItemConfiguration, ItemConfiguration)
};

class HeroEmblemItemConfiguration : public ItemConfiguration {
public:
    HeroClassType HeroClass{};

    morvik::ItemType ItemType() const override { return morvik::ItemType::HeroEmblem; }
    void Validate(const LogicConfiguration& root) const override;

    POLYMORPHIC_MODEL(HeroEmblemItemConfiguration, ItemConfiguration)
};

// A skill book.
class SpecialLevelUpItemConfiguration : public ItemConfiguration {
public:
    int32_t FirstProvince = 0;

    morvik::ItemType ItemType() const override { return morvik::ItemType::SpecialLevelUp; }

    POLYMORPHIC_MODEL(SpecialLevelUpItemConfiguration, ItemConfiguration)
};

class PiggyBankBagItemConfiguration : public ItemConfiguration {
public:
    morvik::ItemType ItemType() const override { return morvik::ItemType::PiggyBankBag; }

    POLYMORPHIC_MODEL(PiggyBankBagItemConfiguration, ItemConfiguration)
};

class CostumeItemConfiguration : public ItemConfiguration {
public:
    static constexpr const char* IdPrefix = "item_";
    static std::string GetCostumeItemIdFromCostumeId(const std::string& costumeId) { return IdPrefix + costumeId; }

    std::string CostumeId;
    std::string ParentHeroId;
    int64_t CanBeReceivedDate = 0;

    morvik::ItemType ItemType() const override { return morvik::ItemType::Costume; }
    void Validate(const LogicConfiguration& root) const override;

    int32_t CompareTo(const CostumeItemConfiguration& other) const;  // by hero, then by costume
    bool CanBeReceived(int64_t atTime) const { return atTime >= CanBeReceivedDate; }

    POLYMORPHIC_MODEL(CostumeItemConfiguration, ItemConfiguration)
};

}  // namespace morvik
