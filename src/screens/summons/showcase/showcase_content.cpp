/*
 * Works out what the carousel of a summon shows, and in which order. GetSummonPreviews first looks
 * for a tutorial step that calls for one fixed preview. Otherwise PossibleDraws collects the
 * entries of the product's loot buckets, the list is shuffled, and for most products
 * PreviewPrecedence then scores each preview to bring the featured and scheduled ones forward.
 */
#include "screens/summons/showcase/showcase_content.h"

#include <algorithm>

#include "client/content/bundles/bundle_versions.h"
#include "client/runtime/ui_tools.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_id.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/lottery_buckets.h"
#include "rules/shop/loot/scheduled_lottery_state.h"
#include "rules/shop/offers/product_rotation_state.h"
#include "rules/shop/rewards/entity_values.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

namespace {

using Previews = std::vector<EntityIdWithAmount>;
using PreviewIds = std::vector<std::string>;

struct TutorialTeaser {
    const char* Step;
    // When false, the teaser also shows at its step after onboarding is done.
    bool OnlyInOnboarding;
    EntityType Type;
    const char* Id;
};

constexpr TutorialTeaser TutorialTeasers[] = {
    {"summon_daily_open_menu", true, EntityType::Hero, "retired_soldier"},
    {"weapons_start", true, EntityType::Weapon, "yellow_common_default"},
    {"summon_hero_open_menu", true, EntityType::Hero, "beret_lady"},
    {"weapon_levelup_start", false, EntityType::Weapon, "revolver_bully"},
};

bool IsListed(const PreviewIds& ids, const std::string& id) { return std::ranges::find(ids, id) != ids.end(); }

Previews PossibleDraws(const LotteryProductDefinition& product, const GameProgress& progress, bool onboarding) {
    // While weapons are being levelled up, heroes are left out altogether, in onboarding or not.
    const bool hidesHeroes = progress.Tutorials->CurrentTutorialType == TutorialType::WeaponLevelUp;
    const auto isShown = [&](EntityType type, const std::string& id) {
        if (type == EntityType::Weapon)
            return !onboarding || IsListed(AssetBundlesConfiguration::TutorialWeapons(), id);
        // Anything that is neither a weapon nor a hero passes, even in onboarding.
        if (type != EntityType::Hero) return true;
        return !hidesHeroes && (!onboarding || IsListed(AssetBundlesConfiguration::TutorialHeroes(), id));
    };
    LotteryProductBucketManager buckets(product);
    // Fills the buckets, their weights and their entity types for the given time; the three are
    // read below by the same index.
    buckets.PopulateBuckets(*progress.Config, progress.Time);
    Previews previews;
    for (size_t i = 0; i < buckets.Buckets.size(); i++) {
        // Entries of a bucket with a weight below 1 are not offered as possible draws.
        if (buckets.Weights[i] < 1) continue;
        for (const LotteryBucketEntry& entry : buckets.Buckets[i]) {
            if (isShown(buckets.BucketIndexToEntityType[i], entry.Id)) previews.push_back(entry.ToEntityIdWithAmount());
        }
    }
    return previews;
}

// How far to the front a preview belongs.
class PreviewPrecedence {
public:
    PreviewPrecedence(const LotteryProductDefinition& product, const GameProgress& progress)
        : _config(*progress.Config) {
        const auto& rotation = _config.Shop->Lottery.FeaturedRotation;
        const IProductRotationState& featured = progress.Shop->GetRotationState(ProductRotationSlot::LotteryFeatured);
        // The featured id counts for any product listed in the rotation, not just for the current
        // one. For other products it stays unset.
        if (featured.CurrentProduct() &&
            std::ranges::find(rotation, product.Id, &RotationElement::ProductId) != rotation.end()) {
            _featuredId = featured.FeaturedEntityId();
        }
        const ScheduledLotteryState* const state = progress.Shop->GetIScheduledLotteryStateByProduct(product);
        // Without a schedule or an active period both lists stay empty, and Billing gives 0
        // throughout.
        if (const ScheduledLotteryEntry* const period = state ? state->ActiveSchedule() : nullptr) {
            _scheduledHeroes = period->ScheduledHeroes.value_or(PreviewIds());
            _scheduledWeapons = period->ScheduledWeapons.value_or(PreviewIds());
        }
    }

    int32_t operator()(const EntityIdWithAmount& preview) const {
        const std::string id = preview.Id.value_or("");
        // An unset _featuredId equals no string, so an empty preview id does not count as
        // featured.
        const int32_t featured = id == _featuredId ? 3 : 0;
        if (preview.Type == EntityType::Hero) {
            // The conditions add or take 1 each. A featured hero who heads the period's list and
            // is from a later season gets 3 + 6 + 1 = 10 before the last two terms; a first season
            // hero with no origin and no other merit gets -1.
            const HeroConfiguration& hero = _config.Battle->GetHeroConfig(id);
            return featured + 3 * Billing(_scheduledHeroes, id) + (hero.Season != MapSeasons::Season1) +
                   hero.FeaturedInUi - hero.Origin.empty();
        }
        if (preview.Type == EntityType::Weapon)
            return featured + 3 * Billing(_scheduledWeapons, id) - _config.Battle->GetWeaponConfig(id).Origin.empty();
        // Costumes score 1 to 3, as their billing is not tripled, so the leading costume at 3 only
        // draws level with a hero listed further down the period. Other types get 0.
        const CostumeItemConfiguration* const costume = TryResolveAsCostumeItem(preview, _config);
        return costume ? 1 + Billing(_scheduledHeroes, costume->CostumeId) : 0;
    }

private:
    // 2 for the first of the period's list, 1 for the others in it.
    static int32_t Billing(const PreviewIds& scheduled, const std::string& id) {
        // The list test comes first, so front() is not called on an empty list.
        return !IsListed(scheduled, id) ? 0 : scheduled.front() == id ? 2 : 1;
    }

    const LogicConfiguration& _config;
    std::optional<std::string> _featuredId;
    PreviewIds _scheduledHeroes, _scheduledWeapons;
};

}  // namespace

std::vector<EntityIdWithAmount> GetSummonPreviews(const LotteryProductDefinition& product,
                                                  const GameProgress& progress) {
    const bool onboarding = !progress.Tutorials->IsTutorialCompleted(TutorialType::Onboarding);
    for (const TutorialTeaser& teaser : TutorialTeasers) {
        // The step alone picks the teaser; the product is not looked at.
        if (progress.Tutorials->CurrentTutorialStep == teaser.Step && (onboarding || !teaser.OnlyInOnboarding))
            return {{teaser.Type, teaser.Id, 1}};
    }
    // Shuffled before the sort: the stable sort keeps this random order among previews with the
    // same score.
    Previews previews = UiTools::Randomize(PossibleDraws(product, progress, onboarding));
    const LotteryConfiguration& lottery = progress.Config->Shop->Lottery;
    // The daily and the epic weapon summon skip the sort and stay in random order.
    if (product.Id != lottery.DailySummonId && product.Id != lottery.EpicWeaponSummonId) {
        std::ranges::stable_sort(previews, std::greater(), PreviewPrecedence(product, progress));
    }
    return previews;
}

}  // namespace morvik
