/*
 * Registers the data files and component types behind rewards, avatars, notices and decorations in
 * one call, and adds the pending outcomes at the end. It creates none of these objects itself.
 */
#include "ui/presentation/tiles/reward_types.h"

#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/overlay/animation_view_controller.h"
#include "ui/presentation/overlay/decorations.h"
#include "ui/presentation/rewards/item_cost.h"
#include "ui/presentation/rewards/pending_outcomes.h"
#include "ui/presentation/rewards/reward_chest.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/presentation/tiles/grid_item.h"

namespace morvik {

void RegisterRewardTypes() {
    using engine::ComponentType;
    engine::DataFile::Register<AvatarsClientConfiguration>();
    engine::DataFile::Register<ShopClientConfiguration>();
    ComponentType::Register<AvatarPreview>();

    ComponentType::Register<AnimatedRewardsList>();
    ComponentType::Register<ItemCost>();
    ComponentType::Register<GridItem>();
    // Just the star row is registered: RarityStarsController is a plain member of its user and not
    // a component.
    ComponentType::Register<RarityStars>();
    ComponentType::Register<RewardChest>();

    ComponentType::Register<AnimationViewController>();
    ComponentType::Register<LightweightNotification>();

    ComponentType::Register<CharacterAnimation>();
    ComponentType::Register<GlowAnimator>();
    ComponentType::Register<LightBlink>();
    ComponentType::Register<SnowParticles>();

    // Comes last, when the types above are already registered.
    AddPendingOutcomes();
}

}  // namespace morvik
