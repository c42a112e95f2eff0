/*
 * Works out how long after the start of an effect each battler is reached, and answers small
 * questions about the sides and records of a cast. `SkillSide::Time` turns the targets and their
 * places into hits, `AnimationDelays` turns the hits into a list of delays per battler, and
 * callers read these by index. `Time` has to run while `Targets` still names a battler once for
 * each hit; after `MakeDistinct` the repeated hits are lost to it.
 */
#include "screens/battle/choreography/skill_timing.h"

#include <algorithm>
#include <cmath>

#include "rules/battle/skills/special_types.h"
#include "ui/toolkit/graphics/gradients.h"

namespace morvik {

AnimationDelays::AnimationDelays(const BattleAnimationData* data, const std::vector<Target>& hits,
                                 bool mirrorSideways) {
    if (data && data->UseHitTargetOrderForAnimationOrder) {
        // With a single delay of 0.1, hits on battlers 2, 0, 2 give battler 2 the delays 0 and
        // 0.2, and battler 0 the delay 0.1.
        for (size_t i = 0; i < hits.size(); i++) Add(hits[i].Index, data->SingleDelay * static_cast<float>(i));
        return;
    }
    std::vector<Target> distinct;
    for (const Target& hit : hits) {
        // A battler already known is skipped, so without hit order each has exactly one delay,
        // starting at 0, which Sweep adds to.
        if (!Of(hit.Index).empty()) continue;
        distinct.push_back(hit);
        Add(hit.Index, 0);
    }
    if (data && !distinct.empty()) Sweep(*data, std::move(distinct), mirrorSideways);
}

// Needs at least one target, each already added. Sideways and outwards delays add up if both are
// set. A negative step runs the other way: with -0.2 and three targets the delays from left to
// right are 0.4, 0.2 and 0.
void AnimationDelays::Sweep(const BattleAnimationData& data, std::vector<Target> targets, bool mirrorSideways) {
    constexpr float Least = 0.01f;
    const auto delay = [this](const Target& target, float step, int32_t place, int32_t lastPlace) {
        const auto entry = std::ranges::find(_delays, target.Index, [](const auto& pair) { return pair.first; });
        entry->second[0] += std::abs(step) * static_cast<float>(step > 0 ? place : lastPlace - place);
    };
    const int32_t count = static_cast<int32_t>(targets.size());

    if (std::abs(data.SingleSidewaysDelay) > Least) {
        std::ranges::stable_sort(targets, {}, &Target::X);
        const float step = mirrorSideways ? -data.SingleSidewaysDelay : data.SingleSidewaysDelay;
        for (int32_t i = 0; i < count; i++) delay(targets[i], step, i, count - 1);
    }
    if (std::abs(data.SingleOutwardsDelay) > Least) {
        float sum = 0;
        for (const Target& target : targets) sum += target.X;
        // Overwrites X with the distance from the average place, so this has to come after the
        // sideways sort. Places 0, 1, 2 become distances 1, 0, 1; sorted, they form rings 0, 1, 1,
        // and the outer two are reached together.
        for (Target& target : targets) target.X = std::abs(target.X - sum / static_cast<float>(count));
        std::ranges::stable_sort(targets, {}, &Target::X);
        std::vector<int32_t> rings(count);
        for (int32_t i = 1; i < count; i++) rings[i] = rings[i - 1] + (targets[i].X - targets[i - 1].X > Least);
        for (int32_t i = 0; i < count; i++) delay(targets[i], data.SingleOutwardsDelay, rings[i], rings.back());
    }
}

void AnimationDelays::Add(int32_t index, float delay) {
    for (auto& [known, delays] : _delays) {
        if (known == index) return delays.push_back(delay);
    }
    _delays.emplace_back(index, std::vector{delay});
}

std::vector<float> AnimationDelays::Of(int32_t index) const {
    for (const auto& [known, delays] : _delays) {
        if (known == index) return delays;
    }
    return {};
}

float AnimationDelays::Longest() const {
    float longest = 0;
    for (const auto& entry : _delays) longest = std::max(longest, std::ranges::max(entry.second));
    return longest;
}

int32_t AnimationDelays::FirstIndex() const {
    int32_t first = -1;
    float earliest = INFINITY;
    for (const auto& [index, delays] : _delays) {
        if (std::ranges::min(delays) > earliest) continue;
        earliest = std::ranges::min(delays);
        first = index;
    }
    return first;
}

void SkillSide::Time(const BattleAnimationData* data, bool mirrorSideways) {
    std::vector<AnimationDelays::Target> hits;
    for (const auto& view : Targets) hits.push_back({view->Index(), view->Anchor().Transform().Position().x});
    Delays = AnimationDelays(data, hits, mirrorSideways);
}

void SkillSide::MakeDistinct() {
    // The list is emptied and refilled in order, so the first mention counts: A, B, A becomes A,
    // B.
    for (const auto& view : std::exchange(Targets, {})) {
        if (std::ranges::find(Targets, view) == Targets.end()) Targets.push_back(view);
    }
}

Character* SkillSide::WithIndex(int32_t index) const {
    for (const auto& view : Targets) {
        if (view && view->Index() == index) return view.Get();
    }
    return nullptr;
}

Vector3 SkillSide::Middle() const {
    const auto placeOf = [this](size_t i) { return Targets[i]->Anchor().Transform().Position(); };
    // With three targets both places are the second one; with four they are the second and the
    // third.
    return (placeOf((Targets.size() - 1) / 2) + placeOf(Targets.size() / 2)) * 0.5f;
}

bool SkillCast::Covers(SingleInstanceAnimationSide named, const SkillSide& side) const {
    // With no battler as caster ByEnemy is false, so the heroes count as the caster's own side.
    const bool isOwnSide = side.AreEnemies == ByEnemy();
    return named == SingleInstanceAnimationSide::Both || isOwnSide == (named == SingleInstanceAnimationSide::Ally);
}

std::string SkillCast::CasterGradient() const { return Battler() ? GradientOf(*Battler()) : "Fire"; }

std::string GradientOf(const Character& battler) { return GradientDefinitions::GetElementGradient(battler.Element()); }

bool IsEvaded(const AttackInfo& attack) {
    return attack.AttackNotification == AttackNotificationType::Dodged ||
           attack.AttackNotification == AttackNotificationType::Missed;
}

bool CanHaveAdditionalHitEffect(const SpecialActionInfo& action) {
    // Records that show a talent or touch status effects are not hits and must not use up a place
    // in the order.
    if (action.HighlightTalentAction || !action.StatusEffectsToRemove.empty() || !action.StatusEffectConfigId.empty()) {
        return false;
    }
    switch (action.AttackNotification) {
        case AttackNotificationType::Reflected:
        // These two count only if they accompany a real effect; as a bare notice they do not.
        case AttackNotificationType::Resisted: return action.SpecialEffect != SpecialEffectType::None;
        case AttackNotificationType::Taunt:
        case AttackNotificationType::Protected:
        case AttackNotificationType::DebuffReturn: return false;
        default: return true;
    }
}

}  // namespace morvik
