#pragma once

#include <utility>
#include <vector>

#include "screens/battle_views/battlers/character.h"
#include "ui/presentation/client_data/battle_animation_data.h"

namespace morvik {

// One effect to put on the screen.
struct EffectRequest {
    EffectRef Effect;
    AnimationProperties Properties = {};
    engine::Handle<engine::Object> Anchor = {};
    float Delay = 0;
    bool Pooled = false;
    engine::Handle<engine::Object> Layer = {};  // none: in front of the battlers
    float Angle = 0;
    const TaskTag* Tag = nullptr;
    Vector3 Offset = {};  // in the world
};

// When a skill's effect reaches each battler: by his index, a delay for each time, in the order of the first hits.
class AnimationDelays {
public:
    struct Target {
        int32_t Index;
        float X;  // on the screen
    };

    AnimationDelays() = default;
    // `hits` names a battler once for each hit. Without data all are reached at once.
    AnimationDelays(const BattleAnimationData* data, const std::vector<Target>& hits, bool mirrorSideways);

    std::vector<float> Of(int32_t index) const;
    float Longest() const;
    int32_t FirstIndex() const;  // the later of two that are reached together; -1 for none

private:
    void Add(int32_t index, float delay);
    void Sweep(const BattleAnimationData& data, std::vector<Target> targets, bool mirrorSideways);

    std::vector<std::pair<int32_t, std::vector<float>>> _delays;
};

// The heroes or the enemies that a skill touches.
struct SkillSide {
    using Views = std::vector<engine::Handle<Character>>;

    bool AreEnemies = false;
    Views Targets = {};  // once for each hit, until MakeDistinct
    Views DirectTargets = {};
    Views Killed = {};
    int32_t MainTargetIndex = 0;
    AnimationDelays Delays = {};

    void Time(const BattleAnimationData* data, bool mirrorSideways);
    void MakeDistinct();
    Character* WithIndex(int32_t index) const;
    Vector3 Middle() const;  // of the targets, of which there must be one
};

// The records of one cast, sorted by what the screen does with them.
struct SkillCast {
    EffectTarget Caster = {};  // a battler, an item's slot or none
    std::shared_ptr<const BattleAnimationData> Data = {};
    bool IsEventSpecial = false;
    SkillSide Enemies{.AreEnemies = true};
    SkillSide Heroes = {};
    bool Reversed = false;  // by a curse
    std::string TintOverride = {};
    SpecialAction ResetMana = {};
    std::vector<SpecialAction> Summons = {};
    std::vector<SpecialAction> Delayed = {};
    SpecialActions Remaining = {};  // all but the summons and the reset

    Character* Battler() const { return Caster.As<Character>(); }
    bool ByEnemy() const { return Battler() && Battler()->IsEnemy(); }
    bool ByHero() const { return Battler() && !Battler()->IsEnemy(); }
    const SkillSide& Opponents() const { return ByEnemy() ? Heroes : Enemies; }
    const SkillSide& Allies() const { return ByEnemy() ? Enemies : Heroes; }
    // Whether a setting that names a side, as the caster sees it, means that one.
    bool Covers(SingleInstanceAnimationSide named, const SkillSide& side) const;
    std::string CasterGradient() const;
};

// What a skill plays on each target of one side.
struct SingleAnimationRequest {
    EffectRef Single;
    EffectRef Secondary = {};
    EffectRef Background = {};
    std::string Tint = {};
    EffectTarget Caster = {};
    std::string HitSound = {};
    const BattleAnimationData* Data = nullptr;
    engine::Handle<engine::Object> Layer = {};
    float SecondaryDelay = 0;
    bool OnMainTargetOnly = false;
    bool ReverseTargets = false;
    bool IgnoreSource = false;
};

// Whether a record is a hit that takes its place in the order of hits.
bool CanHaveAdditionalHitEffect(const SpecialActionInfo& action);
bool IsEvaded(const AttackInfo& attack);  // dodged or missed
std::string GradientOf(const Character& battler);

}  // namespace morvik
