/*
 * Checks that the shipped rules and the shipped looks fit together, and that the effects play
 * without errors. The first test walks the battle configuration and looks up each id in the
 * client's data, so a new entry without its picture or animation fails under its own name. The
 * second starts the effects of two folders at once and gathers what the engine logs as errors
 * while they run.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/weapons/weapon_instance.h"
#include "screens/battle_views/weapons/weapon_effects.h"
#include "tests/ui/toolkit/toolkit_test.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/effects/animation_root.h"

namespace morvik {
namespace {

using BattleLooksTest = ToolkitTest;

TEST_F(BattleLooksTest, AllThatShipsHasItsEffectIconOrShot) {
    const auto shipped = ReadDefaultConfigAndId("assets/rules").Apply();
    const BattleConfiguration& battle = *shipped->Logic.Battle;
    const auto looks = engine::Assets::Load<BattleClientConfiguration>("Configuration/BattleConfig");

    for (const auto& [id, special] : battle.CharacterSpecials) {
        const auto look = looks->BattleOnlyConfig().Specials.Get(id);
        // The look must exist and also name an animation, as an entry without one would show
        // nothing.
        EXPECT_TRUE(look && look->SingleAnimation) << id;
    }
    for (const auto& [id, effect] : battle.StatusEffects)
        EXPECT_TRUE(looks->StatusEffectsClientData().contains(id)) << id;
    for (const auto& [id, minion] : battle.Minions) EXPECT_TRUE(looks->GetMinionTemplate(id)) << id;
    for (const auto& [id, item] : shipped->Logic.Inventory->Items) {
        // Only battle items are looked up here. Other kinds of item pass without an entry.
        EXPECT_TRUE(!dynamic_cast<const BattleItemConfiguration*>(item.get()) ||
                    looks->BattleItemsClientData().contains(id))
            << id;
    }
    const BattleAnimations& shared = looks->BattleOnlyConfig().Animations;
    for (const auto& support :
         {shared.AllianceWarRevengeArrows, shared.AllianceWarRevengeHeal, shared.AllianceWarRevengeBuff})
        EXPECT_TRUE(support.SingleAnimation);
    // Shots belong to the one projectile template, so that is where each weapon's is sought.
    const WeaponProjectile& projectile =
        *looks->BattleOnlyConfig().Templates.Projectile->Root().Get<WeaponProjectile>();
    for (const auto& [id, weapon] : battle.Weapons) {
        // Trainer weapons and ids ending in "_default" may go without a shot of their own.
        EXPECT_TRUE(weapon->IsTrainer || id.ends_with("_default") || projectile.ShotOf(id)) << id;
    }
}

// A clip that names a part which is not there tells only when it plays.
TEST_F(BattleLooksTest, EveryEffectPlaysToItsEnd) {
    // Declared before the subscription whose callback writes to it, so it is destroyed after it.
    std::vector<std::string> complaints;
    const Subscription listening = engine::EngineLog::Line.Subscribe([&](const engine::LogLine& line) {
        if (line.Kind == LogKind::Error) complaints.push_back(line.Message);
    });
    for (const char* folder : {"effects/kit", "effects/battlers"}) {
        const auto effects = engine::Assets::LoadFolder<engine::Template>(folder);
        // An empty or misnamed folder would otherwise pass without a single effect played.
        EXPECT_GE(effects.size(), 20u);
        for (const auto& effect : effects) {
            AnimationRoot& root = effect->Instantiate<AnimationRoot>(_canvas);
            // A flash set at or past the end of its effect would have no time to show.
            EXPECT_LT(root.LastTargetFlashTime(), root.Duration()) << root.Name();
            root.Init(true, {}, 0);
        }
    }
    // The effects were only started above. Their clips run during these frames, and that is when a
    // missing part is reported.
    RunFrames(90);
    EXPECT_EQ(complaints, std::vector<std::string>{});
}

}  // namespace
}  // namespace morvik
