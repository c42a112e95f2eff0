/*
 * Fills one row of a reward list, for a raid season or a tournament, and explains its loot in an
 * information box. A Configure() call sets the fixed parts, stops a running shuffle and empties
 * the cells. ShuffleBundleItems() may then deal example loot through timed tasks, which reuse the
 * cells in _itemInstances and share _entities and _shuffleTag. The odds take another path: a loot
 * table becomes AppearanceRateData groups, and these become lines of text.
 */
#include "screens/events/parts/dynamic_rewards_entry.h"

#include <algorithm>
#include <cmath>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "core/collections/list_utils.h"
#include "engine/drawing/image.h"
#include "engine/layout/layout.h"
#include "engine/scene/template.h"
#include "rules/events/event_scoring.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/entity_data.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// Cells start this far apart while each flips at the slower pace below, so neighbours are in
// motion together. The last of 14 cells starts after about 13 * 0.08 = 1.04 seconds.
constexpr float TimeBetweenItems = 0.08f;
constexpr float TimeBetweenSpriteSwaps = 0.1f;
// Caps the examples. It is also two lines of seven cells, the point past which
// ShuffleBundleItems() makes the row higher.
constexpr size_t MaxItemsToBeDisplayed = 14;
constexpr GridItemOptions WithRarityFrame{.ForceRarity = true};

// Lays the outcomes of one group out in lines. Those at 0 per cent are left out, including small
// chances that were rounded down to 0.
std::vector<TextKey> OutcomeLines(const DynamicRewardsEntry::AppearanceRateData& group) {
    std::vector<TextKey> outcomes;
    for (const auto& [label, percent] : group.AppearanceRates) {
        // Inserting at the front reverses the order of the labels, so rarity 5 is read before
        // rarity 1.
        if (percent > 0) outcomes.insert(outcomes.begin(), TextKey::Format("odds.chest.item", label, percent));
    }
    // Four outcomes go two and two, where threes would leave one alone. Five go three and two.
    const size_t perLine = outcomes.size() == 4 ? 2 : 3;
    std::vector<TextKey> lines;
    for (size_t first = 0; first < outcomes.size(); first += perLine) {
        // The last line may be short: with five outcomes the ranges are 0 to 3 and 3 to 5.
        const size_t end = std::min(first + perLine, outcomes.size());
        lines.push_back(TextKey::Intersperse(group.SeparatorKey, {outcomes.begin() + first, outcomes.begin() + end}));
    }
    return lines;
}

}  // namespace

COMPONENT_FIELDS(DynamicRewardsEntry) = {FIELD(_lootDescriptionText),
                                         FIELD(_exampleLoot),
                                         FIELD(_rewardsParent),
                                         FIELD(_currentRewardTierObjects),
                                         FIELD(_blocker),
                                         FIELD(_chest),
                                         FIELD(_chestRank),
                                         FIELD(_infoButton),
                                         FIELD(_infoButtonBig),
                                         INJECT(_configurationManager),
                                         INJECT(_activityManager)};

// ---- the two kinds of row ----

void DynamicRewardsEntry::Configure(const std::string& id, const TextKey& rankKey, bool isTier, bool isCurrentReward,
                                    bool isExample, bool allowBigInfoButton, const Entities& rewards) {
    EnsureInjection();
    TierId = id;
    _exampleLoot->SetActive(isExample);
    // A tier is named by its id and has its own icon. Ranks bring their label with them and share
    // the _chestRank sprite, drawn at 0.8 of its size.
    _lootDescriptionText->SetKey(isTier ? TextKey("raids.tiers." + id) : rankKey);
    _chest->SetSprite(isTier ? CommonIcons::GetRaidTierIcon(id) : _chestRank);
    _chest->Transform().SetLocalScale(isTier ? 1 : 0.8f);
    _currentRewardTierObjects->SetActive(isCurrentReward);
    _blocker->SetActive(isTier);
    _infoButton->Owner().SetActive(isCurrentReward);
    _infoButtonBig->Owner().SetActive(allowBigInfoButton && isCurrentReward);
    // Both buttons run the same handler, and the box is placed by the small one whichever was
    // pressed.
    _infoButton->OnClick = _infoButtonBig->OnClick = [this, isTier] { ShowTooltip(isTier); };
    ClearCells();
    // For a tier the rewards argument is not read: the row stays without cells and keeps its
    // present height until examples are dealt.
    if (isTier) return;
    FitHeight(rewards.size());
    for (const EntityIdWithAmount& reward : rewards) AddCell().Init(reward, WithRarityFrame);
}

// Leaves TierId, _exampleLoot, the height of the row and the visibility of both info buttons as
// they were, unlike the overload for raid seasons.
void DynamicRewardsEntry::Configure(const DynamicEventRewards& reward, const TextKey& lootTierTextKey,
                                    const std::string& infoTextKeyPrefix, int32_t currentRewardTier,
                                    bool canShowRewardTier, int32_t index) {
    EnsureInjection();
    _lootDescriptionText->SetKey(lootTierTextKey);
    _chest->SetSprite(CommonIcons::GetTournamentChestIcon(reward));
    // Each step down the list takes 5 per cent off the chest: index 0 is drawn at 1, index 4 at
    // 0.8.
    _chest->Transform().SetLocalScale(1 - index / 20.0f);
    // A row is recognised by the start of its range, which is a rank for fixed ranks and a per mil
    // value otherwise. currentRewardTier has to be given in the same terms.
    _currentRewardTierObjects->SetActive(
        canShowRewardTier && currentRewardTier == (reward.IsFixedRank() ? reward.MinRank : reward.MinRankPerMil));
    _blocker->SetActive(true);
    // The reward, the title and the prefix are captured by copy, because the click comes long
    // after the caller's references may have ended.
    _infoButton->OnClick =
        _infoButtonBig->OnClick = [=, this] { ShowLootTierInfo(reward, lootTierTextKey, infoTextKeyPrefix); };
    ClearCells();
    // Has to follow ClearCells(), which sets the count to 0. ShuffleBundleItems() adds it to the
    // examples when it works out the height.
    _guaranteedCells = reward.Entities.size();
    for (const auto& entity :
         CommonUtils::SortEntities(reward.Entities, *_configurationManager->LogicConfiguration(), false))
        AddCell().Init(entity);
}

// The tasks are killed first, because they index _itemInstances and would reach past its end once
// it is cleared. Guaranteed cells go too, as they hang under the same parent.
void DynamicRewardsEntry::ClearCells() {
    TaskManager::KillAllWithTag(_shuffleTag);
    _rewardsParent->DestroyChildren();
    _itemInstances.clear();
    _guaranteedCells = 0;
}

// Does not record the cell in _itemInstances. Shuffler() does that for its own cells, and so the
// guaranteed ones are never shuffled.
GridItem& DynamicRewardsEntry::AddCell() {
    return UiStyles::Instance().GridItem->Instantiate<GridItem>(_rewardsParent.Get());
}

// Seven cells make a line.
void DynamicRewardsEntry::FitHeight(size_t cells) {
    // Eight cells take a second line and so 330. Anything above 21 gets 540, however many there
    // are.
    const float height = cells <= 7 ? 230 : cells <= 14 ? 330 : cells <= 21 ? 435 : 540;
    Transform().SetSize(engine::Axis::Vertical, height);
    // The preferred height has to follow the size set above. It is written straight into the
    // field, so the layout is told of the change afterwards.
    engine::FixedLayout& layout = *Get<engine::FixedLayout>();
    layout.Preferred.y = height;
    layout.MarkChanged();
}

// ---- what a row explains ----

void DynamicRewardsEntry::ShowTooltip(bool isTier) {
    const std::string prefix = isTier ? "raids.season_loot.tier." : "raids.season_loot.rank.";
    _activityManager->ShowInformationBox(prefix + "current", prefix + "info.description", _infoButton->Transform());
}

void DynamicRewardsEntry::ShowLootTierInfo(const DynamicEventRewards& reward, const TextKey& title,
                                           const std::string& prefix) {
    const std::string info = prefix + ".rewards.tier.info.";
    // Without fixed rewards the title and the text of that part are passed as empty keys, and the
    // odds are given alone.
    const bool guaranteed = !reward.Entities.empty();
    _activityManager->ShowInformationBox(
        title, info + "description", _infoButton->Transform(), 0, engine::Alignment::MiddleCenter,
        VerticalPosition::Auto, {}, guaranteed ? TextKey(info + "guaranteed.title") : TextKey(),
        guaranteed ? TextKey::Lines(GetGuaranteedLootFormattedTextKeys(reward.Entities)) : TextKey(),
        info + "odds.title", TextKey::Lines(GetAppearanceRateFormattedTextKeys(GetAppearanceRateData(reward.Loot))));
}

std::vector<TextKey> DynamicRewardsEntry::GetGuaranteedLootFormattedTextKeys(const Entities& loot) {
    // This method is public and can be called on a row that was not configured yet, while the
    // names below need _configurationManager.
    EnsureInjection();
    std::vector<TextKey> lines;
    for (const EntityIdWithAmount& entity : loot) {
        lines.push_back(TextKey::Format("common.amount_and_name", entity.Amount,
                                        CommonUtils::GetEntityData(entity, *_configurationManager).NameKey));
    }
    return lines;
}

// Turns weights into whole per cents and pairs them with the labels. Weights of 50, 30 and 20 with
// two labels give 30 and 20, and the 50 for nothing is not listed.
DynamicRewardsEntry::AppearanceRateData::AppearanceRateData(std::span<const int32_t> lootWeights,
                                                            const std::vector<TextKey>& appearanceRateTypeKeys,
                                                            int32_t draws, TextKey titleKey, std::string separatorKey)
    : Draws(draws), TitleKey(std::move(titleKey)), SeparatorKey(std::move(separatorKey)) {
    const std::vector<float> shares = ListUtils::WeightsToPercentages(lootWeights);
    const auto percentOf = [&](size_t index) {
        // An index past the weights counts as 0, so a short or empty table still gives each label
        // an entry. Rounding is done one by one, and the sum may miss 100: three equal weights
        // give 33 each.
        return index < shares.size() ? static_cast<int32_t>(std::nearbyint(shares[index])) : 0;
    };
    for (size_t i = 0; i < appearanceRateTypeKeys.size(); i++)
        AppearanceRates.emplace_back(appearanceRateTypeKeys[i], percentOf(i + 1));
    const bool hasWeights = std::ranges::any_of(lootWeights, [](int32_t weight) { return weight > 0; });
    // The comparison uses the rounded value. A 99.6 per cent chance of nothing counts as 100,
    // since what remains would round to 0 and leave no outcome to list.
    if (!hasWeights || percentOf(0) == 100) Draws = 0;
}

std::vector<DynamicRewardsEntry::AppearanceRateData> DynamicRewardsEntry::GetAppearanceRateData(
    const LootConfiguration& loot) {
    const auto namesOf = [](std::span<const std::string_view> itemIds) {
        std::vector<TextKey> names;
        // The first id stands beside the weight of nothing and is skipped, which keeps name i in
        // line with weight i + 1. The amounts below are cut in the same way.
        for (const std::string_view id : itemIds.subspan(1))
            names.emplace_back(Language::GetItemNameKey(std::string(id)));
        return names;
    };
    std::vector<TextKey> amounts, rarities;
    for (const int32_t amount : std::span(LootConfiguration::HeroClassEmblemsValues).subspan(1))
        amounts.emplace_back("common.multiplier", amount);
    for (int32_t rarity = 1; rarity <= 5; rarity++) rarities.emplace_back("rarity.short." + std::to_string(rarity));
    // Stands in for an optional table that is absent. Empty weights make Draws 0, and the group is
    // then dropped from the text.
    const std::vector<int32_t> none;
    // Groups that list items by name are joined with the first key, groups that list amounts or
    // rarities with the second. The order of the groups below is the order in which the player
    // reads them.
    const char *below = Language::TwoLinesKey, *beside = Language::VerticalBarKey;
    return {
        {loot.RefillItemWeights, namesOf(LootConfiguration::RefillItemValues), 1, "items.name.group.refills", below},
        {loot.TokenRewardWeights, namesOf(LootConfiguration::TokenRewardValues), loot.TokenRewardDraws,
         "items.name.group.tokens", below},
        {loot.HeroEmblemsWeights.value_or(none), amounts, 1, "items.name.group.emblems", beside},
        {loot.HeroTalentsResetTokenWeights.value_or(none), amounts, 1, "items.name.misc_talents_reset", beside},
        {loot.AscensionRarityWeights, rarities, loot.AscensionRewardDraws, "items.name.group.ascension_materials",
         beside},
        {loot.BattleItemRarityWeights, rarities, loot.BattleItemRewardDraws, "teamedit.items", beside},
        {loot.CraftingRarityWeights, rarities, loot.CraftingRewardDraws, "items.name.group.crafting_materials", beside},
        {loot.SkillbookWeights, rarities, loot.SkillbookDraws, "items.name.group.skillbooks", beside},
        {loot.TrainerWeaponReward.Weights, rarities, loot.TrainerWeaponReward.Draws, "items.name.group.trainer_weapons",
         beside},
    };
}

// Writes a heading with the number of draws for each group, then its outcomes, with an empty line
// between groups.
std::vector<TextKey> DynamicRewardsEntry::GetAppearanceRateFormattedTextKeys(
    const std::vector<AppearanceRateData>& appearanceRateDataList) {
    std::vector<TextKey> lines;
    for (const AppearanceRateData& group : appearanceRateDataList) {
        // Skipping comes before the empty line is added, so a dropped group leaves no gap behind.
        if (group.Draws == 0) continue;
        if (!lines.empty()) lines.push_back(Language::Empty);
        lines.push_back(
            TextKey::Format("common.brackets_highlight", group.TitleKey, TextKey("odds.draw", group.Draws)));
        for (TextKey& line : OutcomeLines(group)) lines.push_back(std::move(line));
    }
    return lines;
}

// ---- examples ----

void DynamicRewardsEntry::ShuffleBundleItems(Entities entities) {
    EnsureInjection();
    // Two shuffles at once would write to the same cells. The cells themselves are kept, and the
    // new run goes on from them.
    TaskManager::KillAllWithTag(_shuffleTag);
    std::erase_if(_itemInstances,
                  [](const auto& cell) { return !cell; });  // the last shuffle may have been removing some
    const auto rules = _configurationManager->LogicConfiguration();
    _entities = std::move(entities);
    // Cutting comes before sorting: of 20 entities the first 14 as passed are kept, not the 14
    // that would sort to the front.
    if (_entities.size() > MaxItemsToBeDisplayed) _entities.resize(MaxItemsToBeDisplayed);
    // The arguments are swapped to sort in descending order. Equal entities keep the order in
    // which they came.
    std::ranges::stable_sort(
        _entities, [&](const auto& a, const auto& b) { return CommonUtils::CompareEntities(b, a, *rules, true) < 0; });
    // Five guaranteed cells and 14 examples make 19, which gives three lines. Up to 14 in total
    // the height is left alone.
    if (_guaranteedCells + _entities.size() > MaxItemsToBeDisplayed) FitHeight(_guaranteedCells + _entities.size());
    BehaviourExtension::StartTask(*this, Shuffler(), {_shuffleTag});
}

// Walks over the longer of the old cells and the new entities. With 10 cells and 6 entities, cells
// 0 to 5 are dealt again and 6 to 9 are destroyed one after another.
Routine DynamicRewardsEntry::Shuffler() {
    for (size_t i = 0; i < std::max(_entities.size(), _itemInstances.size()); i++) {
        // The index rises by one each time, so a missing cell is always the next one to append.
        if (i == _itemInstances.size()) _itemInstances.emplace_back(AddCell());
        if (i < _entities.size()) {
            // Runs as a task of its own, so that the next cell can start before this one has
            // settled.
            BehaviourExtension::StartTask(*this, ShuffleItemOfIndex(i), {_shuffleTag});
        } else if (_itemInstances[i]) {
            // The dead handle stays in the list until the loop is done. Erasing it here would
            // shift the indexes that the loop relies on.
            _itemInstances[i]->Owner().Destroy();
        }
        co_yield Task::WaitForSeconds(TimeBetweenItems);
    }
    _itemInstances.resize(_entities.size());
}

// A cell flips through the two that follow it, and ends on its own.
Routine DynamicRewardsEntry::ShuffleItemOfIndex(size_t index) {
    // Counts down to the cell's own entity. With 10 entities cell 2 shows 4, 3 and 2, and cell 9
    // shows only 9. For index 0 the last decrement wraps around, but the comparison has ended the
    // loop by then.
    for (size_t shown = std::min(index + 3, _entities.size()); shown-- > index;) {
        // The cell may have been destroyed during the wait, so its handle is checked before each
        // use.
        if (_itemInstances[index]) _itemInstances[index]->Init(_entities[shown], WithRarityFrame);
        co_yield Task::WaitForSeconds(TimeBetweenSpriteSwaps);
    }
}

}  // namespace morvik
