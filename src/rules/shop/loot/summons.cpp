/*
 * Works out what summons cost and draws the heroes and weapons they bring. The free daily and the
 * ad summon take two calls: the first checks and starts the timer, the second has the random and
 * draws. SummonEntities makes the ordinary draws, then the monthly bonus rolls, donates each batch
 * and reports the total to the missions. The draws share two members: the last summoned entity,
 * which is not to come twice in a row, and the countdown to the hero promised to first spenders.
 * Everything takes its numbers from one random, so the order of the steps affects the outcome.
 */
#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/weapons/weapon_events.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/lottery_buckets.h"
#include "rules/shop/paid/vip_package_state.h"
#include "rules/shop/rewards/video_ad_operation.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

namespace {

void AppendEntities(ShopLogic::Entities& list, const ShopLogic::Entities& more) {
    list.insert(list.end(), more.begin(), more.end());
}

// Rolls once for each summon, with a chance in thousandths: 50 stands for 5 percent. A win asks
// the random again for one of the entities, so the list must not be empty when a roll can win. The
// same entity may be won more than once.
ShopLogic::Entities DoBonusRoll(int32_t amount, IRandom& random, int32_t bonusChancePerMil,
                                const std::vector<std::string>& bonusEntities, EntityType type) {
    ShopLogic::Entities won;
    for (int32_t roll = 0; roll < amount; roll++) {
        if (!random.NextBool(bonusChancePerMil)) continue;
        won.push_back({type, At(bonusEntities, random.NextInt(static_cast<int32_t>(bonusEntities.size()))), 1});
    }
    return won;
}

// The id has to name a lottery token item; Present does not accept another kind.
int32_t TokensForOneSummon(const GameProgress& progress, const std::string& tokenId) {
    return Present(progress.Config->Inventory->GetItem(tokenId).As<LotteryTokenItemConfiguration>()).AmountForSummon;
}

}  // namespace

// ---- what a summon costs ----

int32_t ShopLogic::ExtraFreeDailySummons() const {
    const morvik::VipPackageState& vip = VipPackage();
    if (!vip.IsActive()) return 0;
    // The boost adds to the package and counts for nothing without it. With 1 from the package and
    // 2 from the boost this is 3, and PlayFreeLottery then makes 4 summons.
    return vip.Product().ExtraSummonTokens + (vip.IsBoostActive() ? vip.BoostProduct().ExtraSummonTokens : 0);
}

bool ShopLogic::IsFreeTutorialSummon(std::string_view productId) const {
    const LotteryConfiguration& lottery = _config->Lottery;
    // Both have to hold: the product is the one the modifier is meant for, and the tutorials have
    // that modifier enabled. The daily summon has two modifiers, and either will do.
    const auto isFree = [&](const std::string& summonId, GameLogicModifier modifier) {
        return productId == summonId && _gameProgress->Tutorials->IsModifierEnabled(modifier);
    };
    return isFree(lottery.DailySummonId, GameLogicModifier::FreeDailyHeroSummon) ||
           isFree(lottery.DailySummonId, GameLogicModifier::FreeDailyWeaponSummon) ||
           isFree(lottery.EpicWeaponSummonId, GameLogicModifier::FreeEpicWeaponSummon) ||
           isFree(lottery.EpicHeroSummonId, GameLogicModifier::FreeEpicHeroSummon);
}

int32_t ShopLogic::GetTokensRequiredForSummon(const ProductDefinition& product) const {
    const auto* lottery = product.TryAs<LotteryProductDefinition>();
    const int32_t summons = lottery ? lottery->Amount : 1;
    const std::string token = product.DefaultLotteryToken();
    // Ten summons with a token that needs 100 for each cost 1000. Without a default token the
    // number of summons itself is the answer, which is 1 for a product that is no lottery.
    return token.empty() ? summons : summons * TokensForOneSummon(*_gameProgress, token);
}

bool ShopLogic::CanBuyWithTokens(std::string_view productId) const {
    return CanBuyWithTokens(_config->GetProduct(productId));
}

bool ShopLogic::CanBuyWithTokens(const ProductDefinition& product) const {
    const ItemsInventory& inventory = *_gameProgress->Inventory;
    const std::string token = product.GetLotteryToken(inventory, *this);
    // An empty token id means there is nothing to pay with, and the inventory is then not asked.
    return !token.empty() && inventory.GetItemAmount(token) >= GetTokensRequiredForSummon(product);
}

int32_t ShopLogic::AmountOfFreeSummonsWithToken(const std::string& tokenId) const {
    return DivOrZero(_gameProgress->Inventory->GetItemAmount(tokenId), TokensForOneSummon(*_gameProgress, tokenId));
}

// The result is a rarity, with 0 for no guarantee, which DrawSummon tells apart by testing for
// more than 0.
int32_t ShopLogic::GetGuaranteedSummonRarity(std::string_view lotteryTokenId) {
    using Items = InventoryConfiguration;
    if (lotteryTokenId == Items::LotterySpecialLegendaryHeroItemId ||
        lotteryTokenId == Items::LotterySpecialLegendaryWeaponItemId) {
        return 5;
    }
    const bool epic = lotteryTokenId == Items::LotterySpecialEpicHeroItemId ||
                      lotteryTokenId == Items::LotterySpecialEpicWeaponItemId;
    return epic ? 4 : 0;
}

bool ShopLogic::KeepsSpecialTokens() const {
    // While the new tokens are disabled, GetSummonEntities gives a special token no guaranteed
    // rarity. That is the case in which house rules answer yes here.
    return _gameProgress->Config->HouseRules && !_config->Lottery.NewEpicAndLegendaryTokensEnabled;
}

// ---- the free ones ----

OperationResult ShopLogic::PlayFreeLottery(PlayFreeLotteryOperation& operation) {
    if (!operation.HasRandom()) {
        GLH::Assert(CanPlayDailyFreeSummon());
        // The timer starts before anything is drawn, and only in this call. The call with the
        // random neither checks nor starts it again.
        _freeDailySummonTimer.Start(_config->Lottery.FreeDailySummonWaitingTime, 0, 0, false);
        return OperationResult::NeedRandom;
    }
    DeterministicRandom random = operation.GetServerRandom();
    operation.EntitiesReceived = PlayDailySummon(1 + ExtraFreeDailySummons(), random);
    return OperationResult::Ok;
}

// Follows the same two steps as PlayFreeLottery but has a timer of its own, and gives one summon
// without the extras of the VIP package.
OperationResult ShopLogic::PlayAdSummon(ViewVideoAdOperation& operation) {
    if (!operation.HasRandom()) {
        GLH::Assert(CanPlayFreeAdSummon());
        _freeSummonAdTimer.Start(_config->Lottery.FreeAdSummonWaitingTime, 0, 0, false);
        return OperationResult::NeedRandom;
    }
    DeterministicRandom random = operation.GetServerRandom();
    operation.EntitiesReceived = PlayDailySummon(1, random);
    return OperationResult::Ok;
}

// At time 0: without featured heroes, and without those that were released later.
ShopLogic::Entities ShopLogic::PlayDailySummon(int32_t summonAmount, IRandom& random) {
    const auto& lottery = _config->GetProduct(_config->Lottery.DailySummonId).As<LotteryProductDefinition>();
    return SummonEntities(lottery, "", summonAmount, random, 0);
}

// ---- the draw ----

ShopLogic::Entities ShopLogic::SummonEntities(const LotteryProductDefinition& lottery,
                                              const std::string& spentLotteryTokenId, int32_t summonAmount,
                                              IRandom& random, int64_t purchaseTime) {
    Entities entities;
    // Donates a batch before the next is drawn, with sources that tell a bonus from an ordinary
    // summon, and adds it to the result.
    const auto grant = [&](const Entities& drawn, bool summonBonus) {
        const HeroSource heroSource = HeroSource::FromSummon(lottery.Id, summonBonus);
        const WeaponSource weaponSource = WeaponSource::FromSummon(lottery.Id, summonBonus);
        DonateEntities(drawn, &heroSource, &weaponSource);
        AppendEntities(entities, drawn);
    };
    grant(GetSummonEntities(summonAmount, lottery, spentLotteryTokenId, random, purchaseTime), false);
    // Summons paid with a special token get no bonus rolls. The others look for the month at the
    // current time, not at the purchase time, so the 0 of the daily summon does not reach them.
    if (!GLH::ArrayContains(InventoryConfiguration::SpecialLotteryTokenIds, spentLotteryTokenId)) {
        grant(GetBonusHeroSummons(summonAmount, lottery, random, _gameProgress->Time), true);
        grant(GetBonusWeaponSummons(summonAmount, lottery, random, _gameProgress->Time), true);
    }

    const auto count = [&](EntityType type) {
        // Counts entries and not their amounts, and includes the bonus ones.
        return GLH::Count(entities, [&](const EntityIdWithAmount& entity) { return entity.Type == type; });
    };
    _gameProgress->Missions->ProcessEvent(SummonUsedMissionEvent(count(EntityType::Hero), count(EntityType::Weapon)));
    return entities;
}

ShopLogic::Entities ShopLogic::GetSummonEntities(int32_t summonAmount, const LotteryProductDefinition& lottery,
                                                 const std::string& spentLotteryTokenId, IRandom& random,
                                                 int64_t purchaseTime) {
    const LogicConfiguration& config = *_gameProgress->Config;
    // One set of buckets serves all the summons of this call. Picking reorders a bucket in place,
    // and the next draw finds it in that order.
    LotteryProductBucketManager buckets(lottery);
    buckets.PopulateBuckets(config, purchaseTime);
    const int32_t guaranteedRarity =
        _config->Lottery.NewEpicAndLegendaryTokensEnabled ? GetGuaranteedSummonRarity(spentLotteryTokenId) : 0;

    Entities entities;
    for (int32_t summon = 0; summon < summonAmount; summon++) {
        const LotteryBucketEntry entry = DrawSummon(buckets, lottery, guaranteedRarity, random);
        // Set after each draw so that the next one avoids it. As a member it also carries over to
        // the next purchase.
        _lastSummonedEntity = entry.Id;
        AppendEntities(entities, entry.GetSummonedEntities(config, purchaseTime));
    }
    return entities;
}

// The first pick is made in full, also when a guarantee then replaces it.
LotteryBucketEntry ShopLogic::DrawSummon(LotteryProductBucketManager& buckets, const LotteryProductDefinition& lottery,
                                         int32_t guaranteedRarity, IRandom& random) {
    // The same index leads into the weights, the buckets and the entity types, so these three
    // lists must stay parallel.
    const int32_t index = GameProgress::GetWeightedRandomIndex(random, buckets.Weights);
    const LotteryBucketEntry drawn = PickFromSummonBucket(At(buckets.Buckets, index), random);
    const EntityType type = At(buckets.BucketIndexToEntityType, index);

    LotteryBucket* better = nullptr;
    if (guaranteedRarity > 0) {
        // The guarantee holds only if the first pick was already of the token's kind: a hero in a
        // hero lottery, or a weapon in a weapon lottery. Otherwise the pick stands.
        const bool tokenFits = (type == EntityType::Hero && lottery.Id.starts_with("lottery_hero")) ||
                               (type == EntityType::Weapon && lottery.Id.starts_with("lottery_weapon"));
        if (tokenFits) better = buckets.BasicBucket(type, guaranteedRarity);
    } else if (type == EntityType::Hero && _firstSpenderSummons > 0 && lottery.Id != _config->Lottery.DailySummonId) {
        LotteryBucket* promised = buckets.BasicBucket(type, _config->FirstSpenderGuaranteedHeroRarity);
        // The bucket is tested first because the call after it changes the countdown and may take
        // a random number.
        if (promised && FirstSpenderGuaranteeStrikes(drawn.Rarity, random)) better = promised;
    }
    return better ? PickFromSummonBucket(*better, random) : drawn;
}

// One time in n, with n summons left: at the last one for certain. A hero that is good enough ends it too.
bool ShopLogic::FirstSpenderGuaranteeStrikes(int32_t drawnRarity, IRandom& random) {
    if (drawnRarity >= _config->FirstSpenderGuaranteedHeroRarity) {
        _firstSpenderSummons = 0;
        return false;
    }
    // With 3 left the chance is 1 in 3, then 1 in 2, then certain. As long as no good hero ends it
    // early, each of the three summons is equally likely to be the one.
    const bool strikes = random.NextInt(1, _firstSpenderSummons) == 1;
    _firstSpenderSummons = strikes ? 0 : _firstSpenderSummons - 1;
    return strikes;
}

// Never the same twice in a row: the last one moves to the bucket's end, where it stays, and is left out of this pick.
LotteryBucketEntry ShopLogic::PickFromSummonBucket(LotteryBucket& bucket, IRandom& random) const {
    auto candidates = static_cast<int32_t>(bucket.size());
    const auto last = std::find_if(bucket.rbegin(), bucket.rend(),
                                   [&](const LotteryBucketEntry& entry) { return entry.Id == _lastSummonedEntity; });
    // A bucket with a single entry may repeat it, as there is nothing else to pick.
    if (candidates > 1 && last != bucket.rend()) {
        // The base of a reverse iterator lies one past its element, hence the minus 1. From A B C
        // D with B drawn last this makes A C D B, and the pick is among the first three.
        std::rotate(last.base() - 1, last.base(), bucket.end());
        candidates--;
    }
    return At(bucket, random.NextInt(candidates));
}

ShopLogic::Entities ShopLogic::GetBonusHeroSummons(int32_t amount, const LotteryProductDefinition& lottery,
                                                   IRandom& random, int64_t summonTime) const {
    const auto* month =
        _config->Lottery.MonthlyBonusSummon.GetActiveBonusSummon(BonusSummonType::MonthlyHero, summonTime);
    // Returns before any roll, so the random is left untouched when there is no bonus to win.
    if (!month || !lottery.HasHeroOfTheMonthBonusRolls()) return {};
    return DoBonusRoll(amount, random, month->BonusSummonChancePerMil,
                       _gameProgress->Config->Battle->GetEventAssociatedHeroes(month->Id), EntityType::Hero);
}

ShopLogic::Entities ShopLogic::GetBonusWeaponSummons(int32_t amount, const LotteryProductDefinition& lottery,
                                                     IRandom& random, int64_t summonTime) const {
    const auto* month =
        _config->Lottery.MonthlyBonusSummon.GetActiveBonusSummon(BonusSummonType::MonthlyWeapon, summonTime);
    // Weapons need one thing more than heroes: the configuration must have featured weapons
    // enabled.
    if (!month || !lottery.HasWeaponOfTheMonthBonusRolls() || !_config->Lottery.FeaturedWeaponEnabled) return {};
    return DoBonusRoll(amount, random, month->BonusSummonChancePerMil,
                       _gameProgress->Config->Battle->GetEventAssociatedWeapons(month->Id), EntityType::Weapon);
}

}  // namespace morvik
