/*
 * Tests the shop's configuration from two sides. Rules with a fault put into them must be refused
 * when they are built, and ids and amounts must turn into the right tokens and refill items. The
 * other tests walk through the shipped rules, looking for ids that lead nowhere, offers that are
 * worth too little and days on which a summon has nothing to give. The calendar test alone begins
 * a game and moves its clock; the others work on the configuration without a player's progress.
 */
#include "rules/configuration/schedules.h"
#include "rules/events/events_configuration.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/shop/loot/lottery_buckets.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/rewards/entity_values.h"
#include "tests/rules/shop/shop_fixture.h"

namespace morvik {
namespace {

using CatalogueTest = ShopTest;

TEST_F(CatalogueTest, FaultyConfigurationIsRefused) {
    // Each row pairs a part of the expected message with the change that must cause it. Comparing
    // the text keeps a row from passing because some other check refused the rules first.
    const std::pair<const char*, std::function<void(ShopConfiguration&)>> faults[] = {
        {"Cannot resolve", [](auto& shop) { shop.Lottery.DailySummonId = "gone"; }},
        {"Cannot resolve", [](auto& shop) { shop.Slot2Rotation[0].ProductId = "gone"; }},
        {"Cannot resolve", [](auto& shop) { shop.PiggyBank.EpicBagLootContentsIds[2] = "gone"; }},
        {"Cannot resolve", [](auto& shop) { shop.CustomOfferContents.GetAt(0).Value->Contents = {Item("gone")}; }},
        {"must be positive", [](auto& shop) { shop.Slot1Rotation[1].Duration = 0; }},
        {"must be positive", [](auto& shop) { shop.DailyGoldRotation[0].Duration = -1; }},
        {"must be positive", [](auto& shop) { shop.WarBundle.Timeout = 0; }},
        {"must be positive", [](auto& shop) { shop.AvatarShop.Common.Duration = 0; }},
        {"a day and a week", [](auto& shop) { shop.EmblemBundleRotationConfig.CycleWeeks = 0; }},
        {"needs a rotation", [](auto& shop) { shop.DailyGoldRotation.clear(); }},
        {"has no days", [](auto& shop) { shop.VipBoostOfferRotation[0].CustomContents.reset(); }},
        {"weights of emblems", [](auto& shop) { shop.PiggyBank.TrashBagLoot.HeroEmblemsWeights.reset(); }},
        {"Assertion failed: dull",
         [](auto& shop) {
             AddProduct(
                 shop,
                 R"({"productType": "Chest", "id": "dull", "weights": [0], "rarityWeights": [1], "contents": []})");
         }},
        {"overlapping offers of type SpecialDay: party_offer (starts at: 10) and party_offer (starts at: 19)",
         [](auto& shop) {
             // The two party offers share the time from 19 to 20. The arsenal offer stands between
             // them in the list and runs at the same time, yet it is not named: offers are
             // compared by type, also when they are not neighbours.
             shop.ScheduledOffers = {{"party_offer", 10, 20}, {"arsenal_offer", 10, 20}, {"party_offer", 19, 30}};
         }},
    };
    for (const auto& fault : faults) {
        EXPECT_THAT([&] { RulesWith(fault.second); },
                    testing::ThrowsMessage<GameLogicException>(testing::HasSubstr(fault.first)));
    }
}

TEST_F(CatalogueTest, TokensFollowFromIdAndType) {
    // The product comes by value, so each call sets the id on a copy of its own and no id carries
    // over to the next line.
    const auto token = [](auto product, const char* id) {
        product.Id = id;
        return product.DefaultLotteryToken();
    };
    EXPECT_EQ(token(LotteryProductDefinition(), "lottery_featured_zombie_1"), "lottery_zombie_event_badge");
    EXPECT_EQ(token(LotteryProductDefinition(), "lottery_token_zombies_badges"), "lottery_zombie_badge");
    EXPECT_EQ(token(LotteryProductDefinition(), "lottery_featured_red"), "");
    EXPECT_EQ(token(BundleProductDefinition(), "lottery_hero"), "");
    EXPECT_EQ(token(BundleProductDefinition(), "lottery_token_assassin_badges"), "lottery_assassin_badge");
}

TEST_F(CatalogueTest, ResourcesAsRefillItems) {
    // What is too little for a crate comes last as plain iron: 300 of the 24,300, while the four
    // crates stand for the other 24,000.
    EXPECT_THAT(SampleConfiguration()->Shop->GetBundlesEquivalentToResources(EntityType::Iron, 24'300),
                testing::ElementsAre(Item("refill_iron_small", 2), Item("refill_iron_tiny", 2),
                                     EntityIdWithAmount{EntityType::Iron, std::nullopt, 300}));
}

// What installing does not check.
TEST_F(CatalogueTest, ShippedOffersAndBundlesNameWhatExists) {
    const LogicConfiguration& rules = *SampleConfiguration();
    const ShopConfiguration& shop = *rules.Shop;
    // Nothing is expected of what these lookups return. They are made for the exception that an
    // unknown id raises, which fails the test.
    for (const auto& offer : shop.Offers.Values()) {
        for (const ProductIdWithAmount& product : offer->Products) shop.GetProduct(product.Id);
        if (offer->BonusProduct) shop.GetProduct(offer->BonusProduct->Id);
    }
    for (const ScheduledOfferEntry& entry : shop.ScheduledOffers) {
        if (entry.CustomContent) shop.GetCustomContents(*entry.CustomContent);
    }
    for (const auto& product : shop.Products.Values()) {
        if (const auto* vip = product->TryAs<VipPackageOfferProductDefinition>()) {
            shop.ValidateEntities(vip->InstantContents, rules);
            shop.ValidateEntities(vip->RecurringContents, rules);
        }
    }
    for (const GenericEventDefinition& event : rules.Events->RecurringEventEntries) {
        if (event.EventBundle) shop.GetProduct(*event.EventBundle);
    }
    for (const PvpEventDefinition& tournament : rules.PvpEvents->PvpEventEntries) {
        if (tournament.TournamentOfferId) shop.GetOffer(*tournament.TournamentOfferId);
    }
    shop.ValidateEntities(shop.DailyGoldRotation.at(0).DailyGoldChestRewards, rules);
}

// The shelf is the best plain pack of gems that costs no more; for gems it is what the things cost one by one.
TEST_F(CatalogueTest, ShippedOffersAndBundlesAreAQuarterBetterThanTheShelf) {
    const LogicConfiguration& rules = *SampleConfiguration();
    const ShopConfiguration& shop = *rules.Shop;
    const auto worth = [&](const Entities& contents) {
        int32_t gems = 0;
        for (const EntityIdWithAmount& content : contents) gems += GetGoldValue(content, rules, true);
        return gems;
    };
    const auto shelfFor = [&](const ProductDefinition& product) {
        int32_t gems = product.GoldPrice;
        // A pack's gems are scaled to the price of the product: 100 gems for 2 dollars make 100 *
        // 5 / 2 = 250 for a product of 5. The limit is at least 2 dollars, so a product for 1
        // dollar is also measured against packs for 2, at half their gems. A product without a
        // dollar price gets 0 here and keeps its price in gems.
        for (const auto& other : shop.Products.Values()) {
            const auto* const pack = other->TryAs<GoldProductDefinition>();
            if (pack && !pack->IsFirstTimeOverride() && pack->DollarValue <= std::max(product.DollarValue, 2))
                gems = std::max(gems, pack->Gold * product.DollarValue / pack->DollarValue);
        }
        return gems;
    };
    std::map<std::string, int32_t> onTop;  // the least that comes with a product from its schedule
    for (const ScheduledOfferEntry& entry : shop.ScheduledOffers) {
        const int32_t gems = entry.CustomContent ? worth(shop.GetCustomContents(*entry.CustomContent)) : 0;
        // The first entry for an id sets the value and later ones can only lower it: contents
        // worth 50, then 30, then none at all leave 0.
        int32_t& least = onTop.try_emplace(entry.Id, gems).first->second;
        least = std::min(least, gems);
    }
    for (const auto& [id, product] : shop.Products) {
        // The extra is found by the product's own id; where no schedule entry has that id, the
        // lookup adds a 0.
        int32_t gems = onTop[id];
        if (const auto* const bundle = product->TryAs<BundleProductDefinition>()) {
            gems += worth(bundle->Contents);
        } else if (const auto* const offer = product->TryAs<OfferProductDefinition>()) {
            if (offer->Contents.front().Type == EntityType::VipPass) continue;  // has no price in gems
            gems += worth(offer->Contents);
            // Of the contents to choose from, only the first is counted, not their sum.
            if (const auto& choices = offer->UserSelectableContentId)
                gems += worth({shop.GetCustomContents(*choices).front()});
        } else {
            continue;
        }
        // Whole numbers on both sides avoid rounding. With a shelf of 250 the contents must reach
        // 313, as 313 * 4 = 1252 is the first to pass 250 * 5 = 1250.
        EXPECT_GE(gems * 4, shelfFor(*product) * 5) << id;
    }
}

TEST_F(CatalogueTest, EveryDayOfTheCalendarHasOffersAndSummonsThatCanBeDrawn) {
    Begin();
    const auto canBeDrawn = [&](const ProductDefinition& product) {
        LotteryProductBucketManager buckets(product.As<LotteryProductDefinition>());
        buckets.PopulateBuckets(*State->Config, State->Time);
        return buckets.CanBeDrawn();
    };
    // Wait runs after each round, so the first day is checked as the game begins, and the clock
    // ends 168 days (24 weeks) later.
    for (int day = 0; day < 168; day++, Wait(Day)) {
        SCOPED_TRACE(day);
        ASSERT_FALSE(Config().GetActiveScheduledOffers(State->Time).empty());
        // A slot may be without a product; the call only has to return without throwing. The
        // featured summon below is dereferenced, so it must be there every day.
        for (const auto& slot : EnumTableOf(ProductRotationSlot{}).Entries()) {
            Shop().GetRotationState(static_cast<ProductRotationSlot>(slot.Value)).CurrentProduct();
        }
        ASSERT_TRUE(canBeDrawn(*Shop().LotteryFeaturedRotationState->CurrentProduct()));
        for (const ScheduledLotteryType type : ScheduledLotteryTypes) {
            const ScheduledLotteryEntry* period = Config().Lottery.GetActiveEntry(type, State->Time);
            if (!period) continue;
            // A type may have no period on a given day. When it has one, the bulk form of its
            // summon must exist under the same id with this ending.
            ASSERT_TRUE(canBeDrawn(Config().GetProduct(period->ProductId + "_bulk"))) << period->Id;
        }
    }
    // The clock now stands at the end of the walk, and each kind of schedule must reach beyond it.
    for (const ScheduleKind& kind : ScheduleKind::All()) {
        EXPECT_GT(State->Config->SchedulesGlobalConfig->GetLastEndTime(kind.Type), State->Time) << NameOf(kind.Type);
    }
}

}  // namespace
}  // namespace morvik
