/*
 * Checks what a battle shows: a hero's bar, numbers, presses, flashes and icons, the delays of a
 * skill across its targets, weapon pictures and spawned effects. The hero tests build a real view
 * over a test battle, feed it hits or heals marked with a step, and run frames by hand before they
 * read what is visible. The delay and picture tests need no view and compare computed values only.
 */
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "screens/battle/choreography/skill_timing.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/battlers/minion.h"
#include "screens/battle_views/texts/damage_text.h"
#include "screens/battle_views/weapons/weapon_effects.h"
#include "tests/rules/battle/test_battle.h"
#include "tests/ui/toolkit/toolkit_test.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/effects/animation_parts.h"
#include "ui/toolkit/text/freetype_text.h"

namespace morvik {
namespace {

class HeroViewTest : public ToolkitTest {
protected:
    HeroViewTest() {
        _canvas->SetTag("MainCanvas");
        _view.Init(nullptr, _battle.Hero(0), *_looks, _battle.BattleConfig(), _costumes, 148, false, false);
    }

    // The step tells the view how old a hit is, whatever the order of calls. The damage is 10 each
    // time, and the health afterwards is given separately, so the two need not agree.
    void Hit(int32_t step, int32_t healthAfter, AttackNotificationType notification = {}) {
        AttackInfo hit(step, _battle.Hero(0), 10, 0, 0, notification);
        hit.TargetHealthAfterAttack = healthAfter;
        _view.Hit(hit, {});
    }
    std::vector<std::string> Texts() const {
        std::vector<std::string> texts;
        for (const DamageText* text : _view.Owner().GetAllInDescendants<DamageText>())
            texts.push_back(text->Owner().GetInDescendants<FreetypeText>()->ShownText());
        return texts;
    }

    TestBattle _battle{
        {.Config = R"({"statusEffects": [{"id": "silenced", "statusEffect": "Silence", "buff": "MinorDebuff"}]})"}};
    CostumeConfiguration _costumes;
    std::shared_ptr<BattleClientConfiguration> _looks =
        engine::Assets::Load<BattleClientConfiguration>("Configuration/BattleConfig");
    // Made from the looks and tied to the battle, so it has to be declared after both.
    Hero& _view = _looks->BattleOnlyConfig().Templates.Hero->Instantiate<Hero>(_canvas);
};

TEST_F(HeroViewTest, AnOlderStepShowsItsNumberButLeavesTheBar) {
    Hit(5, 900);
    Hit(7, 700);
    // Step 6 arrives after step 7, so its 800 must not replace the 700 on the bar. Its number is
    // shown all the same.
    Hit(6, 800);
    RunFrames(15);
    EXPECT_EQ(_view.VisibleHealth, 700);
    EXPECT_EQ(Texts().size(), 3u);
}

TEST_F(HeroViewTest, NumbersOfAnEnemyMakeRoomForEachOther) {
    std::vector<engine::Transform*> numbers;
    for (const int32_t points : {120, 98, 7, 240, 15}) {
        DamageText& text = DamageText::Take(*_looks, *_canvas);
        text.Show(*_looks, {}, {.TextKey = TextKey::Literal(std::to_string(points)), .Type = BattleTextType::Strong},
                  {});
        numbers.push_back(&text.Transform());
        // The numbers come four frames apart, so older ones are still on their way when the next
        // appears.
        RunFrames(4);
    }
    RunFrames(20);
    for (size_t i = 0; i < numbers.size(); i++) {
        for (size_t j = 0; j < i; j++) {
            const Vector2 apart = numbers[j]->AnchoredPosition() - numbers[i]->AnchoredPosition();
            // A pair is clear of each other when it is more than 120 apart sideways or when the
            // older one stands more than 55 higher.
            EXPECT_TRUE(std::abs(apart.x) > 120 || apart.y > 55)
                << j << " and " << i << ": " << apart.x << "," << apart.y;
        }
    }
}

TEST_F(HeroViewTest, ALateHealDoesNotRaiseTheFallen) {
    // The heal belongs to step 3, before the deadly hit of step 4, but it reaches the view last.
    const SpecialActionInfo heal(3, _battle.Hero(0), SpecialEffectType::Heal, 50);
    _battle.Hero(0).SetCurrentHealth(0);
    Hit(4, 0);
    _view.Heal(heal, false);
    EXPECT_TRUE(_view.MarkedAsDead);
    EXPECT_EQ(_view.VisibleHealth, 0);
}

TEST_F(HeroViewTest, TextsRiseAgainAfterTheViewWasHiddenAmidThem) {
    Hit(1, 990);
    Hit(2, 980);
    // Hiding the view cuts the first two texts short. Only the third hit's text may be there
    // afterwards, and it must still be able to appear.
    _view.Owner().SetActive(false);
    RunFrames(2);
    _view.Owner().SetActive(true);
    Hit(3, 970);
    EXPECT_EQ(Texts(), std::vector<std::string>{"10"});
}

TEST_F(HeroViewTest, AWordIsNotRepeatedAtOnce) {
    // The frames add up: the second word comes at frame 30 and is dropped, the third at frame 55
    // and is shown beside the first.
    for (const auto& [frames, expected] : {std::pair{30, 1u}, {25, 1u}, {1, 2u}}) {
        Hit(0, 1000, AttackNotificationType::Dodged);
        RunFrames(frames);
        EXPECT_EQ(Texts().size(), expected);
    }
}

TEST_F(HeroViewTest, APressIsATapALongPressOrBoth) {
    std::string heard;
    _view.OnClick = [&](Character&, const CharacterInstance&) { heard += "tap "; };
    _view.OnLongPress = [&](Character&, const CharacterInstance&) { heard += "long "; };
    _view.OnCancelLongPress = [&] { heard += "end "; };
    // Six frames make a tap. After 24 the long press has begun, but the release still counts as a
    // tap too. After 36 only the long press is left.
    for (const auto& [frames, expected] : {std::pair{6, "tap "}, {24, "long end tap "}, {36, "long end "}}) {
        heard.clear();
        Press(_view);
        RunFrames(frames);
        Release();
        EXPECT_EQ(heard, expected);
    }
}

TEST_F(HeroViewTest, FlashesAddUpAndEndWithTheirEffects) {
    const auto flash = [this] {
        AnimationRoot& effect =
            Make<AnimationRoot>("Flash\n    : AnimationRoot targetFlashPhase=0.4 targetFlashTint=#FF0000\n");
        effect.Init(true, {.Target = _view}, 0);
        return &effect.Owner();
    };
    // Two red flashes together reach an alpha of 0.9, one alone 0.7, so they add up to less than
    // their sum.
    engine::Object *first = flash(), *second = flash();
    RunFrames();
    EXPECT_EQ(_view.MainColor().g, 0);
    EXPECT_NEAR(_view.MainColor().a, 0.9f, 1e-5);
    first->Destroy();
    EXPECT_NEAR(_view.MainColor().a, 0.7f, 1e-5);
    // Switching an effect off ends its flash just as destroying it does, and the colour follows
    // without another frame.
    second->SetActive(false);
    EXPECT_EQ(_view.MainColor(), Character::NeutralColor);
}

TEST_F(HeroViewTest, AnEffectThatEndsBeforeItsIconIsDueGetsNone) {
    _battle.Give(_battle.Hero(0), "silenced");
    const StatusEffectInstance& effect = *_battle.Hero(0).GetStatusEffects().at(0);
    _view.AddStatusEffect(effect.Configuration, effect.Key, true, false, 3);
    // Removed before any frame has run, so the icon that was still waiting must be dropped and not
    // appear later.
    _view.RemoveStatusEffect(effect.Key);
    RunFrames(5);
    EXPECT_TRUE(_view.ShownStatusEffectKeys().empty());
}

TEST(BattlerBars, NeverLookEmptyOrFullTooEarly) {
    // Between the ends the bar follows 30 + 0.95 * value: 1 gives 30.95 and 999 gives 979.05. Only
    // 0 and the full 1000 reach the true ends.
    for (const auto& [value, shown] : {std::pair{0.0f, 0.0f}, {1, 30.95f}, {999, 979.05f}, {1000, 1000}})
        EXPECT_NEAR(Character::SliderValue(value, 1000), shown, 0.01);
}

TEST(SkillDelays, SweepSidewaysAndOutwards) {
    struct Case {
        float Sideways, Outwards;
        bool Mirror;
        std::vector<float> Delays;
    };
    // Index and sideways position, out of order and with index 0 twice, to show that places are
    // sorted and a repeated target gets one delay.
    const std::vector<AnimationDelays::Target> row = {{2, 50}, {0, -150}, {3, 150}, {1, -50}, {0, -150}};
    // The outward delay is 0 for the inner two and 0.2 for the outer two. Negative values turn a
    // sweep round, and both kinds add up: index 1 gets 0.2 + 0.2 = 0.4. Steps as small as 0.01
    // give no delay.
    for (const Case& sweep : {Case{0.1f, 0, false, {0, 0.1f, 0.2f, 0.3f}},
                              {0.1f, 0, true, {0.3f, 0.2f, 0.1f, 0}},
                              {0, 0.2f, false, {0.2f, 0, 0, 0.2f}},
                              {-0.1f, -0.2f, false, {0.3f, 0.4f, 0.3f, 0}},
                              {0.01f, 0.01f, false, {0, 0, 0, 0}}}) {
        BattleAnimationData data;
        data.SingleSidewaysDelay = sweep.Sideways;
        data.SingleOutwardsDelay = sweep.Outwards;
        const AnimationDelays delays(&data, row, sweep.Mirror);
        for (int32_t index = 0; index < 4; index++) {
            ASSERT_EQ(delays.Of(index).size(), 1u);
            EXPECT_NEAR(delays.Of(index)[0], sweep.Delays[index], 1e-5);
        }
    }
}

TEST(SkillDelays, FollowTheHitsWhenAsked) {
    BattleAnimationData data;
    data.UseHitTargetOrderForAnimationOrder = true;
    data.SingleDelay = 0.25f;
    // The hits fall at 0, 0.25 and 0.5, so index 4, hit first and last, gets two delays.
    const AnimationDelays delays(&data, {{4, 0}, {1, 0}, {4, 0}}, false);
    EXPECT_EQ(delays.Of(4), (std::vector<float>{0, 0.5f}));
    EXPECT_EQ(delays.Longest(), 0.5f);
    EXPECT_EQ(delays.FirstIndex(), 4);
    // Without data the order of hits is not followed, and the first index is 1 although 4 comes
    // first in the list.
    EXPECT_EQ(AnimationDelays(nullptr, {{4, 0}, {1, 0}}, false).FirstIndex(), 1);
}

TEST(BundledArtIds, WeaponsThatLookAlikeShareAPicture) {
    // A trainer weapon drops its rarity and "red_default" its colour. The longer
    // "red_common_default" and ordinary weapons keep their whole id.
    for (const auto& [id, art] : {std::pair{"trainer_weapon_red_uncommon", "trainer_weapon_red"},
                                  {"red_default", "default"},
                                  {"red_common_default", "red_common_default"},
                                  {"gun_rare", "gun_rare"}}) {
        EXPECT_EQ(GetWeaponAssetId(id), art);
    }
}

using EffectPartsTest = ToolkitTest;

TEST_F(EffectPartsTest, ASpawnerPlaysACopyEachPeriodAndForgetsThoseOfALaterTime) {
    _canvas->SetTag("MainCanvas");
    AnimationSpawner& spawner =
        Make<AnimationSpawner>("Spawner\n    : AnimationSpawner template=effects/kit/gas spawnPeriod=0.25\n");
    // Counts active children only, so a copy that is kept but switched off does not count.
    const auto shown = [&] { return std::ranges::count_if(spawner.Owner().Children(), &engine::Object::Active); };
    spawner.Init({}, 0.1f);
    EXPECT_EQ(shown(), 1);
    spawner.SetTime(0.1f, 0.5f);
    // At 0.5 with a period of 0.25 there are three copies, as for 0, 0.25 and 0.5. Going back to 0
    // leaves the first one.
    EXPECT_EQ(shown(), 3);
    spawner.SetTime(0.2f, 0);
    EXPECT_EQ(shown(), 1);
}

}  // namespace
}  // namespace morvik
