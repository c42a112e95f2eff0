/*
 * Fills a page with sample rewards, so that tiles, the reveal and the effects of collecting can be
 * looked at in the running game. OnStart makes one tile for each sample, plays the reveal once and
 * connects the two buttons, which repeat the reveal or start the collecting effects. The tiles and
 * the reveal draw on the same list of samples, and its order matters to both Reveal and Collect.
 */
#include "devtools/reward_pages.h"

#include "client/runtime/inject.h"
#include "engine/scene/template.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

namespace {

// Entries without a third value leave the amount at its default. Reveal shows the first six
// entries, and Collect counts on the fifth being the jetpack.
std::vector<EntityIdWithAmount> SampleRewards() {
    return {
        {EntityType::Food, {}, 15000},
        {EntityType::Gold, {}, 15000},
        {EntityType::Hero, "futuristic_agent", 1},
        {EntityType::Weapon, "assault_rifle_ak", 1},
        {EntityType::Item, "hero_jetpack_red", 2},
        {EntityType::Item, "lottery_zombie_badge", 30},
        {EntityType::Item, "item_riot_officer_costume_knight"},
        {EntityType::Item, "piggybank_rare_bag"},
        {EntityType::Avatar, "avatar_test_bunny"},
        {EntityType::VipPass, "com.zorvane.morvik.vippass1a"},
        {EntityType::HeroCapIncrease, {}, 5},
        {EntityType::ValorChest, "valor_chest", 1},
    };
}

class RewardSamples : public ZorBehaviour {
    void OnStart() override {
        Owner().SetSiblingIndex(_activityManager->DialogsTransform().SiblingIndex());  // below tooltips and notices
        for (const EntityIdWithAmount& reward : SampleRewards()) {
            auto& tile = UiStyles::Instance().GridItem->Instantiate<GridItem>(_tiles.Get());
            // Food, for example, has no id, so its tile is named after its type.
            tile.Owner().SetName(reward.Id.value_or(NameOf(reward.Type)));
            tile.Init(reward, {.ShowName = true, .AppearEffect = true, .OfferItem = true});
            // The effect is asked of the animated list, so that a reward gets the same one on its
            // tile as the list has for it.
            tile.SetValueEffect(_list->GetValueEffect(reward));
        }
        Reveal();
        _reveal->OnClick = [this] { Reveal(); };
        _collect->OnClick = [this] { Collect(); };
    }

    void Reveal() {
        std::vector<EntityIdWithAmount> rewards = SampleRewards();
        // Keeps the samples from Food to the lottery badge. With the entry added below there are
        // seven rewards, two of them Food, with 15000 and 5000.
        rewards.resize(6);
        rewards.push_back({EntityType::Food, {}, 5000});
        // The list is filled again on each click, before the animation that plays on its contents.
        _list->InitRewards(rewards);
        _list->AnimateRewards();
    }

    void Collect() {
        ActivityManager& screens = *_activityManager;
        screens.ShowLightweightNotification("gallery.collected");
        screens.AnimateResource(ResourceType::Gold, 50, _gems.Get(), &_gems->Transform(), 0.6f, 2.4f);
        // Children count from 0, so Child(4) is the tile of the fifth sample, the same jetpack
        // that flies there. This holds while the tiles are the panel's first children and the
        // samples keep their order.
        screens.AnimateItemCollection("hero_jetpack_red", 6, _collect->Transform(), &_tiles->Child(4).Transform(),
                                      0.6f);
    }

    engine::Handle<engine::Object> _tiles;
    engine::Handle<AnimatedRewardsList> _list;
    engine::Handle<CustomButton> _reveal, _collect;
    engine::Handle<StyledText> _gems;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(RewardSamples, ZorBehaviour)
};
COMPONENT_FIELDS(RewardSamples) = {FIELD(_tiles),   FIELD(_list), FIELD(_reveal),
                                   FIELD(_collect), FIELD(_gems), INJECT(_activityManager)};

}  // namespace

void RegisterRewardPageTypes() { engine::ComponentType::Register<RewardSamples>(); }

}  // namespace morvik
