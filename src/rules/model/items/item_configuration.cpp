/*
 * Maps the item classes to their JSON members, checks configured items and works out how much a
 * refill can give. A Validate override first runs the base check of the id's prefix, then the
 * checks of its own class, and the first failure throws a GameLogicException. Refills get their
 * amount from the live GameProgress, so it holds only for the state at the time of the call.
 */
#include "rules/model/items/item_configuration.h"

#include <algorithm>
#include <cstdlib>

#include "core/support/string_utils.h"
#include "core/support/text.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/battle/characters/status_effects/status_effect_type.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/special_types.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/configuration/hero_class_type.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(ItemConfiguration) = {
    MEMBER(Id),         MEMBER(Rarity, Optional), MEMBER(GoldValue, Optional), MEMBER(NotAllowedAsLoot, Optional),
    TYPE_TAG(ItemType),
};
// The list of a class names just the members that the class itself adds, not those of its base.
MODEL_MEMBERS(ProvinceRewardItemConfiguration) = {MEMBER(FirstProvince), MEMBER(ProvinceRewardWeight)};
MODEL_MEMBERS(HeroCraftingItemConfiguration) = {};
MODEL_MEMBERS(WeaponPartItemConfiguration) = {MEMBER(Element)};
MODEL_MEMBERS(ItemCraftingItemConfiguration) = {};
MODEL_MEMBERS(BattleItemConfiguration) = {
    MEMBER(SideAffected),
    MEMBER(TypeOfTarget),
    MEMBER(HealthPoints),
    MEMBER(DirectSpecialEffectType),
    MEMBER(ManaRestoredPerMil, Optional),
    MEMBER(AmountLimitPerBattle),
    MEMBER(StatusEffects),
    MEMBER(BuffToRemove, Optional),
    MEMBER(UniqueEffect, Optional),
    MEMBER(StatusEffectTurns, Optional),
};
MODEL_MEMBERS(EventBattleItemConfiguration) = {};
MODEL_MEMBERS(LotteryTokenItemConfiguration) = {
    MEMBER(AmountForSummon),
    MEMBER(UseFromInventory, Optional),
    MEMBER(PrioritizeInRewards, Optional),
};
MODEL_MEMBERS(RefillItemConfiguration) = {
    MEMBER(TypeOfRefill),
    MEMBER(TypeOfRefillAmount, Optional),
    MEMBER(RefillAmount, Optional),
};
MODEL_MEMBERS(OtherItemConfiguration) = {};
MODEL_MEMBERS(HeroEmblemItemConfiguration) = {MEMBER(HeroClass)};
// Names FirstProvince itself because the class derives straight from ItemConfiguration, and has no
// ProvinceRewardWeight.
MODEL_MEMBERS(SpecialLevelUpItemConfiguration) = {MEMBER(FirstProvince)};
MODEL_MEMBERS(PiggyBankBagItemConfiguration) = {};
MODEL_MEMBERS(CostumeItemConfiguration) = {
    MEMBER(CostumeId),
    MEMBER(ParentHeroId),
    MEMBER(CanBeReceivedDate, Optional),
};

namespace {

// Ties a type to the prefix that is tested and, separately, to the words that the error message
// prints.
struct ItemIdRule {
    ItemType Type;
    const char* Prefix;
    const char* KindInMessage;
    const char* PrefixInMessage;
};

// Prefixes do not identify a type: an id that begins with "item_" satisfies both ItemCrafting and
// Costume. A type without a row here gets no prefix check.
constexpr ItemIdRule ItemIdRules[] = {
    {ItemType::HeroCrafting, "hero", "Hero crafting", "'hero'"},
    {ItemType::WeaponPart, "weapon_part", "Weapon Part", "'weapon_part'"},
    {ItemType::ItemCrafting, "item", "Item crafting", "'item'"},
    {ItemType::Battle, "battle", "Battle", "'battle'"},
    {ItemType::LotteryToken, "lottery", "Lottery token", "'lottery'"},
    {ItemType::Refill, "refill", "Refill", "'refill'"},
    {ItemType::Other, "misc", "Other", "'misc'"},
    {ItemType::HeroEmblem, "emblem", "Hero Emblem", "'emblem'"},
    {ItemType::SpecialLevelUp, "special_levelup", "Special Level Up", "'special_levelup'"},
    {ItemType::PiggyBankBag, "piggybank", "Piggy Bank Bag", "'piggybank'"},
    {ItemType::EventBattle, EventBattleItemConfiguration::Prefix, "Event battle", "event_battle"},
    {ItemType::Costume, CostumeItemConfiguration::IdPrefix, "Costume", "'item'"},
};

// Being noreturn, it can end RoomForRefill after the switch without a return value there.
[[noreturn]] void FailUnsupportedRefill(RefillType type) {
    throw GameLogicException("Unsupported refill item type: " + NameOf(type));
}

// Capacity less what is held now: with a capacity of 1000 and 940 held, 60. Food and iron take
// their capacity from the base, the energies from their own state.
int32_t RoomForRefill(RefillType type, const GameProgress& progress) {
    const auto roomIn = [](const TimedResourceState& energy) {
        return energy.MaxCapacity() - energy.GetCurrentAmount();
    };
    switch (type) {
        case RefillType::Food: return progress.Base->GetStorageCapacity(ResourceType::Food) - progress.Food;
        case RefillType::Iron: return progress.Base->GetStorageCapacity(ResourceType::Iron) - progress.Iron;
        case RefillType::PveEnergy: return roomIn(progress.PveEnergy);
        case RefillType::PvpEnergy: return roomIn(progress.PvpEnergy);
        case RefillType::AllianceEnergy: return roomIn(progress.TitanEnergy);
    }
    FailUnsupportedRefill(type);
}

}  // namespace

// The enum is written with its namespace because inside the class the plain name ItemType means
// the method.
bool ItemConfiguration::IsBattleItem() const {
    return ItemType() == morvik::ItemType::Battle || ItemType() == morvik::ItemType::EventBattle;
}

void ItemConfiguration::Validate(const LogicConfiguration&) const {
    // Rules of other types are passed over, so only the row of the item's own type can fail it. A
    // Battle item called "potion" throws "Battle item id potion should start with 'battle'".
    for (const ItemIdRule& rule : ItemIdRules) {
        if (rule.Type != ItemType() || Id.starts_with(rule.Prefix)) continue;
        throw GameLogicException(rule.KindInMessage + (" item id " + Id) + " should start with " +
                                 rule.PrefixInMessage);
    }
}

// Event battle items inherit this check. The base call asks the virtual ItemType, so they are
// still held to their own prefix.
void BattleItemConfiguration::Validate(const LogicConfiguration& root) const {
    ItemConfiguration::Validate(root);
    for (const std::string& effectId : StatusEffects) {
        if (root.Battle->StatusEffects.ContainsKey(effectId)) continue;
        throw GameLogicException("Unknown statusEffectId " + effectId + " for item " + Id);
    }
}

// Health and mana do not count as side effects; an item that only heals answers false.
bool BattleItemConfiguration::HasSideEffects() const {
    return BuffToRemove != BuffRemovalType::None || HasStatusEffects() || UniqueEffect != UniqueEffectType::None;
}

BattleItemConfiguration::TextParameterFunction BattleItemConfiguration::GetTextParameterFunction(
    TextParameterFunction resolver) const {
    // The numbers are copied and the resolver is moved into the function, so it stays usable after
    // this item is gone. Mana loses its sign: -250 is formatted as 250, and the text around it has
    // to say whether it is gained or lost.
    return [health = HealthPoints, mana = ManaRestoredPerMil, resolver = std::move(resolver)](const std::string& name) {
        if (name == "health") return std::to_string(health);
        if (name == "mana") return StringUtils::FormatPerMilAsPercent(std::abs(mana));
        return resolver(name);
    };
}

void RefillItemConfiguration::Validate(const LogicConfiguration& root) const {
    ItemConfiguration::Validate(root);
    // Every supported type belongs to one of the two categories, so belonging to neither means a
    // value outside the enum.
    if (!IsRefillOfCategory(RefillCategory::Resource) && !IsRefillOfCategory(RefillCategory::Energy)) {
        FailUnsupportedRefill(TypeOfRefill);
    }
}

// A new refill type needs a case here, or Validate rejects its items, and another in RoomForRefill
// and in ItemsInventory::UseRefillItem.
bool RefillItemConfiguration::IsRefillOfCategory(RefillCategory category) const {
    switch (TypeOfRefill) {
        case RefillType::Food:
        case RefillType::Iron: return category == RefillCategory::Resource;
        case RefillType::PveEnergy:
        case RefillType::PvpEnergy:
        case RefillType::AllianceEnergy: return category == RefillCategory::Energy;
    }
    return false;
}

int32_t RefillItemConfiguration::GetObtainableAmount(const GameProgress& progress) const {
    const int32_t room = RoomForRefill(TypeOfRefill, progress);
    // A Specific refill of 100 with room for 60 gives 60, with room for 300 it gives 100. A Full
    // one ignores RefillAmount and gives the whole room.
    return TypeOfRefillAmount == RefillAmountType::Specific ? std::min(RefillAmount, room) : room;
}

void HeroEmblemItemConfiguration::Validate(const LogicConfiguration& root) const {
    ItemConfiguration::Validate(root);
    // The class name begins at position 7, behind the underscore.
    constexpr size_t ClassPosition = std::string_view("emblem_").size();
    // The base check accepts the bare id "emblem", which has 6 characters, and substr throws
    // std::out_of_range for a start beyond the end. The min turns that case into an empty name,
    // which fails as a mismatch. ItemsInventory::GetEmblemItemId builds ids by the same pattern,
    // so an emblem that broke it would not be found.
    if (Id.substr(std::min(ClassPosition, Id.size())) != StringUtils::ToLowerInvariant(NameOf(HeroClass))) {
        throw GameLogicException("Hero Emblem item id " + Id + " should match with class " + NameOf(HeroClass));
    }
}

void CostumeItemConfiguration::Validate(const LogicConfiguration& root) const {
    ItemConfiguration::Validate(root);
    // For the parent "hero_a", "hero_a_costume_1" passes and "hero_b_costume_1" does not.
    if (!CostumeId.starts_with(ParentHeroId + "_costume_")) {
        throw GameLogicException("CostumeItem.CostumeId " + CostumeId + " should start with '" + ParentHeroId +
                                 "_costume_'");
    }
    const int64_t heroDate = root.Battle->GetHeroConfig(ParentHeroId).CanBeReceivedDate;
    // Equal dates pass. A costume whose date is left at 0 passes only if its hero's date is not
    // above 0.
    if (CanBeReceivedDate < heroDate) {
        throw GameLogicException("CanBeReceivedDate " + std::to_string(CanBeReceivedDate) + " on " + Id +
                                 " CostumeItem cannot be earlier than costume's parent hero's CanBeReceivedDate " +
                                 std::to_string(heroDate));
    }
}

int32_t CostumeItemConfiguration::CompareTo(const CostumeItemConfiguration& other) const {
    // The costume id decides only between costumes of the same hero; 0 means that both ids are
    // equal.
    const int32_t byHero = Utf16Compare(ParentHeroId, other.ParentHeroId);
    return byHero != 0 ? byHero : Utf16Compare(CostumeId, other.CostumeId);
}

}  // namespace morvik
