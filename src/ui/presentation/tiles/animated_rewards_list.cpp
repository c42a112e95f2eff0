/*
 * Shows rewards as tiles and reveals them one after another, popping up in a strip or flying in
 * from a point. InitRewards comes first: it merges and ranks the rewards, fills and hides the
 * tiles and picks the layout. _allInView, set anew with each fit of the panel, tells fixed rows,
 * which tiles can fly to, from the scrolled strip. A reveal is a tagged task whose finalizer shows
 * what is left, clears the running flag and fires the callback, so a skipped reveal ends like a
 * finished one.
 */
#include "ui/presentation/tiles/animated_rewards_list.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "engine/motion/animation.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/shop/rewards/entity_values.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

COMPONENT_FIELDS(AnimatedRewardsList) = {
    FIELD(_itemsPanel), FIELD(_scroll),       FIELD(_skipButton),           FIELD(Centered),
    FIELD(_scale),      FIELD(_fitUpToScale), INJECT(_configurationManager)};

namespace {

constexpr float SecondsPerReward = 5.0f / 12;
constexpr float SecondsOfFlight = 0.42f, SecondsBetweenFlights = 0.2f, SecondsOfAllTakeOffs = 1.6f;
constexpr float SuspenseBeforeTheRarest = 0.35f, HeightOfFlight = 130;
constexpr float TilePitch = 216;
constexpr float SmallestReadableScale = 0.42f;

struct TileRows {
    int32_t Rows = 1, Columns = 1;
    float Scale = 0;
};

// Tries each number of rows and keeps the one with the largest tiles. For 5 tiles in a room of 864
// by 432 and a limit of 1, one row gives 864 / 1080 = 0.8, two rows of 3 give 1, three rows of 2
// give 0.67, so two rows win. Equal scales keep the fewer rows, and no tiles leave the scale at 0.
TileRows LargestRows(int32_t tiles, Vector2 room, float maxScale) {
    TileRows best;
    for (int32_t rows = 1; rows <= tiles; rows++) {
        const int32_t columns = (tiles + rows - 1) / rows;
        const float scale = std::min({maxScale, room.x / (TilePitch * columns), room.y / (TilePitch * rows)});
        if (scale > best.Scale) best = {rows, columns, scale};
    }
    return best;
}

// Grades how festively an item appears; 0 is plain. Rarity 4 gives 2 for crafting goods but 1 for
// battle items, which have to be rarer for the same effect.
int32_t ItemValueEffect(const ItemConfiguration& item) {
    switch (item.ItemType()) {
        case ItemType::HeroCrafting:
        case ItemType::WeaponPart:
        case ItemType::ItemCrafting:
        case ItemType::HeroEmblem:
        case ItemType::SpecialLevelUp:
        case ItemType::PiggyBankBag: return std::max(0, item.Rarity - 2);
        case ItemType::Battle:
        case ItemType::Refill:
        case ItemType::EventBattle: return std::max(0, item.Rarity - 3);
        case ItemType::LotteryToken: {
            const bool elite = item.Id == InventoryConfiguration::LotteryEliteHeroItemId ||
                               item.Id == InventoryConfiguration::LotteryEliteWeaponItemId;
            return elite ? 2 : 1;
        }
        default: return 0;
    }
}

// From phase 0 a tile already shown is left alone, so revealing all does not replay it. Any other
// phase is applied even to a visible tile.
void PopUp(GridItem& tile, float fromPhase) {
    if (tile.Content().Active() && fromPhase == 0) return;
    tile.Content().SetActive(true);
    engine::AnimationPlayer& player = *tile.Content().Get<engine::AnimationPlayer>();
    player.Play("ItemReward", fromPhase);
    player.Advance(0);
}

void PlayAppearance(int32_t valueEffect) {
    ZorAudio::PlaySound("ui_item_appear");
    if (const std::string sound = AnimatedRewardsList::GetSound(valueEffect); !sound.empty()) {
        ZorAudio::PlaySound(sound, 0.15f);
    }
}

}  // namespace

void AnimatedRewardsList::OnEnabled() {
    _skipButton->OnClick = [this] { FinalizeAnimations(); };
    // Another dialog may have covered this one while a tile popped up, and so have stopped it half-way.
    for (const EntityWithComponent& item : _currentItems) {
        const engine::Object& tile = item.Component->Content();
        if (tile.Active() && !tile.Get<engine::AnimationPlayer>()->Playing()) PopUp(*item.Component, 1);
    }
}

void AnimatedRewardsList::InitRewards(const std::vector<EntityIdWithAmount>& itemRewards) {
    EnsureInjection();
    // Ends a running reveal while the old tiles are still listed, because its finalizer walks that
    // list.
    FinalizeAnimations();
    _currentItems.clear();
    for (const auto& reward :
         CommonUtils::MergeAndRankRewards(itemRewards, *_configurationManager->LogicConfiguration())) {
        // The current size is the index of the next tile, so reward and child share their
        // position, and tiles from an earlier list are filled again before new ones are made.
        GridItem& tile = TileAt(static_cast<int32_t>(_currentItems.size()));
        tile.Content().Transform().SetLocalScale(_scale);
        tile.Init(reward, {.DontScaleAmount = true});
        _currentItems.push_back({GetValueEffect(reward), reward, tile});
        tile.SetValueEffect(_currentItems.back().ValueEffect);
    }
    // Switches off what a longer list left behind: after 8 rewards, a list of 5 hides children 5
    // to 7.
    for (int32_t i = 0; i < _itemsPanel->ChildCount(); i++) {
        _itemsPanel->Child(i).SetActive(i < std::ssize(_currentItems));
    }
    HideAllItems();
    FitPanel();
}

GridItem& AnimatedRewardsList::TileAt(int32_t index) {
    if (index < _itemsPanel->ChildCount()) return *_itemsPanel->Child(index).Get<GridItem>();
    return UiStyles::Instance().GridItem->Instantiate<GridItem>(_itemsPanel.Get());
}

// The panel fills the view at least, so that tiles that all fit can stand in its middle.
void AnimatedRewardsList::FitPanel() {
    _allInView = ArrangeAllInView();
    _scroll->Get<engine::RectMask>()->SetEnabled(!_allInView);  // tiles may come from outside
    _scroll->Horizontal = !_allInView;
    // The grid would move the tiles away from the places that ArrangeAllInView gave them, so it
    // works just for the strip.
    _itemsPanel->Get<engine::GridGroup>()->SetEnabled(!_allInView);
    const float tilesWidth = _allInView ? 0 : WidthOf(static_cast<int32_t>(_currentItems.size()));
    _itemsPanel->Transform().SetSize(engine::Axis::Horizontal, std::max(tilesWidth, _scroll->Transform().Size().x));
    _itemsPanel->Transform().SetAnchoredPosition({});
    _itemsPanel->Get<engine::GridGroup>()->Alignment =
        Centered ? engine::Alignment::MiddleCenter : engine::Alignment::MiddleLeft;
    engine::Layout::MarkForRebuild(_itemsPanel->Transform());
}

// Tiles that are too many even for rows stay a strip.
bool AnimatedRewardsList::ArrangeAllInView() {
    const auto count = static_cast<int32_t>(_currentItems.size());
    const auto [rows, columns, scale] = LargestRows(count, _scroll->Transform().Size(), _fitUpToScale);
    // Leaves before a tile is moved. An empty list ends here too, since its scale is 0.
    if (scale < SmallestReadableScale) return false;
    for (int32_t i = 0; i < count; i++) {
        // Each row is centred by its own count. With 5 tiles in 2 rows of 3, tile 4 is in row 1
        // with inRow = 2, so its place is 1 - 0.5 = 0.5 across and 0.5 - 1 = -0.5 down; at scale 1
        // that is (108, -108) from the middle.
        const int32_t row = i / columns, inRow = std::min(columns, count - row * columns);
        const Vector2 place{i % columns - (inRow - 1) / 2.0f, (rows - 1) / 2.0f - row};
        GridItem& tile = *_currentItems[i].Component;
        tile.Transform().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        tile.Transform().SetAnchoredPosition(place * (TilePitch * scale));
        tile.Content().Transform().SetLocalScale(scale);
        tile.FitAmountTo(scale);
    }
    return true;
}

// There is one gap fewer than there are tiles: 5 cells of 200 with gaps of 16 take 216 * 5 - 16 =
// 1064. A fixed number of columns caps the count, as further tiles wrap below.
float AnimatedRewardsList::WidthOf(int32_t tiles) const {
    const engine::GridGroup& grid = *_itemsPanel->Get<engine::GridGroup>();
    if (grid.Constraint == engine::GridConstraint::FixedColumnCount) tiles = std::min(tiles, grid.ConstraintCount);
    return (grid.Spacing.x + grid.CellSize.x) * tiles - grid.Spacing.x;
}

// Rounds up to whole rows: 7 tiles in 3 columns need 3. Without a fixed number of columns it is
// one row.
float AnimatedRewardsList::HeightOfRows() const {
    const engine::GridGroup& grid = *_itemsPanel->Get<engine::GridGroup>();
    const bool wraps = grid.Constraint == engine::GridConstraint::FixedColumnCount;
    const auto rows = wraps ? (std::ssize(_currentItems) + grid.ConstraintCount - 1) / grid.ConstraintCount : 1;
    return (grid.Spacing.y + grid.CellSize.y) * rows - grid.Spacing.y;
}

// The old reveal is ended first, since its finalizer clears the flag and hides the skip button
// that are set here for the new one.
void AnimatedRewardsList::StartReveal(Routine reveal) {
    FinalizeAnimations();
    _animatingRewards = true;
    EnableAnimationSkip(true);
    BehaviourExtension::StartTask(*this, std::move(reveal), {_animationTag});
}

void AnimatedRewardsList::AnimateRewards(std::function<void()> onFinished) {
    StartReveal(Reveal(std::move(onFinished)));
}

void AnimatedRewardsList::FlyOutOf(engine::Transform& source, std::function<void()> onFinished) {
    // Tiles of a strip may lie outside the view, so they pop up instead of flying.
    if (!_allInView) return AnimateRewards(std::move(onFinished));
    // The position is taken now, so the flight does not depend on the source living on.
    StartReveal(Fly(source.Position(), std::move(onFinished)));
}

// Has to be called from within the reveal's task, as it adds to the current one. The finalizer
// holds a handle, not this: if the list is gone, the tiles are skipped but the callback still
// fires. Tiles caught in flight are put back in place here, and RevealAllItems lays them out
// again, which restores their scale.
void AnimatedRewardsList::EndRevealWith(std::function<void()> onFinished) {
    Task::Current().AddFinalizer([list = engine::Handle<AnimatedRewardsList>(*this), onFinished] {
        if (list) {
            for (const auto& item : list->_currentItems) item.Component->Content().Transform().SetAnchoredPosition({});
            list->RevealAllItems(true);
            list->_animatingRewards = false;
        }
        Fire(onFinished);
    });
}

Routine AnimatedRewardsList::Fly(Vector3 source, std::function<void()> onFinished) {
    EndRevealWith(std::move(onFinished));
    const auto count = static_cast<int32_t>(_currentItems.size());
    // Many tiles take off more quickly: 4 keep the pause of 0.2 s, while 16 get 1.6 / 16 = 0.1 s.
    const float pause = std::min(SecondsBetweenFlights, SecondsOfAllTakeOffs / std::max(count, 1));
    const float scale = count > 0 ? _currentItems[0].Component->Content().Transform().LocalScale().x : 1;
    int32_t landed = 0;  // in the order of flight: the list begins with the best
    for (float elapsed = 0; landed < count; elapsed += Clock::Current().UnscaledDeltaTime()) {
        for (int32_t turn = landed; turn < count; turn++) {
            const EntityWithComponent& item = _currentItems[count - 1 - turn];
            // The best tile flies last and is held back, but only if others went before it and it
            // has an effect. As the last of 4 it starts at 0.2 * 3 + 0.35 = 0.95 s.
            const bool isRarest = turn == count - 1 && turn > 0 && item.ValueEffect > 0;
            const float delay = pause * turn + (isRarest ? SuspenseBeforeTheRarest : 0);
            // Delays grow with the turn, so no later tile can be due either.
            if (elapsed < delay) break;
            engine::Object& tile = item.Component->Content();
            const float phase = std::min((elapsed - delay) / SecondsOfFlight, 1.0f);
            // Fast at first, then slowing: half the time covers 0.75 of the way, while the arc is
            // at its full height of 130.
            const float way = phase * (2 - phase);
            const Vector2 from = item.Component->Transform().ToLocal(source).XY();
            const Vector2 arc{0, 4 * phase * (1 - phase) * HeightOfFlight};
            // In flight the tile shows the end pose of its pop-up; on landing the motion is played
            // again from 0.4.
            if (!tile.Active()) PopUp(*item.Component, 1);
            tile.Transform().SetAnchoredPosition(from * (1 - way) + arc);
            tile.Transform().SetLocalScale(scale * (0.2f + 0.8f * way));
            if (phase < 1) continue;
            // Flights last equally long and start in order, so they also land in order and the
            // next frame can begin after this one.
            landed = turn + 1;
            PopUp(*item.Component, 0.4f);
            PlayAppearance(item.ValueEffect);
        }
        co_yield NextFrame{};
    }
    co_yield WaitForUnscaledSeconds(0.2f);
}

// Goes through the list from its start, so here the best comes first, unlike in Fly. At 5/12 s
// each, 12 rewards take 5 s.
Routine AnimatedRewardsList::Reveal(std::function<void()> onFinished) {
    EndRevealWith(std::move(onFinished));
    ScrollToEdge(false);
    for (size_t i = 0; i < _currentItems.size(); i++) {
        PopUp(*_currentItems[i].Component, 0);
        ScrollToCurrentIndex(static_cast<int32_t>(i), 0.2f);
        PlayAppearance(_currentItems[i].ValueEffect);
        co_yield WaitForUnscaledSeconds(SecondsPerReward);
    }
}

// Serves as the skip button's action too. The running flag is not cleared here but in the
// finalizer of the killed task.
void AnimatedRewardsList::FinalizeAnimations() {
    EnableAnimationSkip(false);
    if (_animatingRewards) TaskManager::KillAllWithTag(_animationTag);
}

// Tiles not yet shown pop up together; those already visible stay as they are.
void AnimatedRewardsList::RevealAllItems(bool skippingAnimationToEndOfList) {
    if (!_itemsPanel) return;
    for (const EntityWithComponent& item : _currentItems) PopUp(*item.Component, 0);
    ScrollToEdge(skippingAnimationToEndOfList);
    EnableAnimationSkip(false);
}

// Phase 1 brings even a tile in mid-motion to its end pose. The grayscale is set either way, so
// passing false takes it off again.
void AnimatedRewardsList::RevealAllItemsInstantly(bool scrollToStart, bool setItemsGrayscale) {
    if (!_itemsPanel) return;
    for (const EntityWithComponent& item : _currentItems) {
        PopUp(*item.Component, 1);
        item.Component->SetIconGrayscaleMaterial(setItemsGrayscale);
    }
    ScrollToEdge(!scrollToStart);
    EnableAnimationSkip(false);
}

// Hides the content alone; the tile around it stays active and keeps its place in the layout.
void AnimatedRewardsList::HideAllItems() {
    for (const EntityWithComponent& item : _currentItems) item.Component->Content().SetActive(false);
}

void AnimatedRewardsList::ToggleScrollRect(bool scrollable) { _scroll->SetEnabled(scrollable); }

void AnimatedRewardsList::EnableAnimationSkip(bool skipEnabled) { _skipButton->Owner().SetActive(skipEnabled); }

// A running scroll and the view's own momentum are stopped first, or they would move the panel on.
// FitPanel puts it back at the start, so only the end needs a position; if all fits, the overflow
// is 0.
void AnimatedRewardsList::ScrollToEdge(bool end) {
    TaskManager::KillAllWithTag(_scrollTag);
    _scroll->StopMovement();
    FitPanel();
    const float overflow = _itemsPanel->Transform().Size().x - _scroll->Transform().Size().x;
    if (end) _itemsPanel->Transform().SetAnchoredPosition({-overflow, 0});
}

// Scrolls just far enough to bring the tile's right edge into view: if tiles up to this one take
// 1064 in a view of 1000, the panel goes to -64. Tiles that already fit cause no movement.
void AnimatedRewardsList::ScrollToCurrentIndex(int32_t index, float duration) {
    const float overflow = WidthOf(index + 1) - _scroll->Transform().Size().x;
    if (_allInView || overflow <= 0) return;
    const auto move = [this, overflow, from = _itemsPanel->Transform().AnchoredPosition()](float phase) {
        _itemsPanel->Transform().SetAnchoredPosition(Lerp(from, Vector2{-overflow, 0}, phase));
    };
    BehaviourExtension::StartTask(*this, "ScrollToCurrentIndex", Task::GenericTween(duration, move), {_scrollTag});
}

// Sets both the tile's effect and its sound. Heroes and weapons count from rarity 3: rarity 3
// gives 1, rarity 5 gives 3, and lower ones 0.
int32_t AnimatedRewardsList::GetValueEffect(const EntityIdWithAmount& entity) {
    EnsureInjection();
    const auto config = _configurationManager->LogicConfiguration();
    switch (entity.Type) {
        case EntityType::Gold:
        case EntityType::Avatar:
        case EntityType::VipPass:
        case EntityType::SeasonPass:
        case EntityType::HeroCapIncrease:
        case EntityType::WeaponCapIncrease:
        case EntityType::TeamSlot:
        case EntityType::VipBoost: return 1;
        case EntityType::Hero:
        case EntityType::Weapon: return std::max(0, GetRarity(entity, *config) - 2);
        case EntityType::Item: return ItemValueEffect(config->Inventory->GetItem(entity.Id.value_or("")));
        default: return 0;
    }
}

// Grades above 2 share the sound of 2. Grade 0 gives an empty name, which PlayAppearance takes as
// no second sound.
std::string AnimatedRewardsList::GetSound(int32_t valueEffect) {
    return valueEffect >= 2 ? "ui_item_appear_4star" : valueEffect == 1 ? "ui_item_appear_3star" : "";
}

}  // namespace morvik
