/*
 * Turns a table of rank limits into labelled tiers, and shows the rewards of one tier in a grid of
 * pooled tiles. Configure() returns the old tiles, sorts and places the new ones, and then sizes
 * the view from the grid. The tiles in _items are on loan from the pool, so Clear() has to give
 * them back.
 */
#include "screens/events/parts/event_rewards_tier_view.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "engine/layout/layout.h"
#include "engine/scene/template.h"
#include "rules/events/event_scoring.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/lists/pool_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

namespace {

constexpr float MinimumTierHeight = 220;

const engine::Object& RewardTileTemplate() { return UiStyles::Instance().GridItem->Root(); }

}  // namespace

// Each entry is the worst rank of its tier, and the next entry bounds it from above. Limits of 0,
// 500, 10 and 1 give "501 and lower", "11 - 500", "2 - 10" and rank 1. A limit of 0 or less means
// that the tier has no lower end.
std::vector<RankTier> GetRankTiers(const RankRewards& rewards) {
    const std::vector<int32_t>& worst = rewards.RankRequirements;
    std::vector<RankTier> tiers;
    for (size_t i = 0; i < worst.size(); i++) {
        const int32_t best = i + 1 < worst.size() ? worst[i + 1] + 1 : 1;
        if (worst[i] <= 0) {
            tiers.push_back({TextKey("events.ranks", TextKey("events.ranks.lower", best)), best});
        } else if (i + 1 == worst.size()) {
            tiers.push_back({TextKey("events.rank", worst[i]), worst[i]});
        } else {
            tiers.push_back(
                {TextKey("events.ranks", TextKey::Literal(std::to_string(best) + " - " + std::to_string(worst[i]))),
                 best});
        }
    }
    return tiers;
}

COMPONENT_FIELDS(EventRewardsTierView) = {FIELD(_requirementsText), FIELD(_grid),       FIELD(_backgroundOverlay),
                                          FIELD(_claimedObject),    FIELD(_infoButton), INJECT(_activityManager)};

void EventRewardsTierView::Configure(const std::vector<EntityIdWithAmount>& entities, const TextKey& requirementsKey,
                                     TierType type, bool isMercenaryEvent, bool collected) {
    EnsureInjection();
    Clear();
    _requirementsText->SetKey(requirementsKey);
    _backgroundOverlay->SetActive(type != TierType::Rank);
    _claimedObject->SetActive(collected);

    const auto rules = _activityManager->Configurations().LogicConfiguration();
    std::vector<EntityIdWithAmount> sorted = entities;
    std::ranges::stable_sort(
        sorted, [&](const auto& a, const auto& b) { return CommonUtils::CompareEntities(a, b, *rules, true) < 0; });
    PoolManager::CreatePool(RewardTileTemplate(), static_cast<int32_t>(sorted.size()));
    for (const EntityIdWithAmount& entity : sorted) {
        engine::Object& tile = *PoolManager::GetFromPool(RewardTileTemplate(), _grid.Get());
        // A pooled tile may still carry the scale of its last use.
        tile.Transform().SetLocalScale(1);
        // Each tile goes in front of the earlier ones, so the grid shows the sorted list
        // backwards.
        tile.SetAsFirstSibling();
        _items.emplace_back(*tile.Get<GridItem>())->Init(entity);
    }
    engine::Transform& grid = _grid->Transform();
    // The preferred size must count the tiles just added, so the layout is rebuilt before it is
    // read.
    engine::Layout::Rebuild(grid);
    const float gridHeight = engine::Layout::PreferredSize(grid, engine::Axis::Vertical) * grid.LocalScale().y;
    // A grid of 150 at scale 0.8 takes 120, and with the padding the view is 236 high. A scaled
    // height of 100 gives 216 and is raised to 220.
    Transform().SetSize(engine::Axis::Vertical, std::max(gridHeight + Padding, MinimumTierHeight));

    const std::string completion =
        isMercenaryEvent ? "events.rewards_mercenary.completion" : "events.rewards.completion";
    _infoButton->Owner().SetActive(type != TierType::Rank);
    _infoButton->OnClick = [this, completion, own = type == TierType::YourRewards] {
        _activityManager->ShowInformationBox(own ? "events.rewards.current.title" : completion,
                                             own ? "events.rewards.current.description" : completion + ".description",
                                             _infoButton->Transform());
    };
}

void EventRewardsTierView::Clear() {
    // The list is emptied before the tiles go back, so a second call returns nothing twice. Tiles
    // that no longer exist are skipped.
    for (const engine::Handle<GridItem>& tile : std::exchange(_items, {})) {
        if (tile) PoolManager::ReturnToPool(&tile->Owner(), RewardTileTemplate());
    }
}

}  // namespace morvik
