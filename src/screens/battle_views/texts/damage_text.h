#pragma once

#include <memory>
#include <vector>

#include "client/runtime/task.h"
#include "engine/motion/curve.h"
#include "screens/battle_views/texts/damage_text_parameters.h"

namespace morvik {

class BattleClientConfiguration;
class FreetypeText;
namespace engine {
class Image;
class Sprite;
}  // namespace engine

// One pooled floating text: it pops up, rises and fades, and goes back to its pool. A battler's numbers push each other
// up.
class DamageText : public engine::Component {
public:
    static constexpr float Duration = 1.5f;

    // A text of the pool, under that parent.
    static DamageText& Take(const BattleClientConfiguration& config, engine::Object& parent);
    // Renders the glyphs of the usual texts before the first of them is needed.
    static void Prewarm(const BattleClientConfiguration& config, engine::Object& parent);
    static void ForgetRising();

    // Starts at that place in its parent, and rises on `layer` if there is one.
    std::shared_ptr<Task> Show(const BattleClientConfiguration& config, Vector2 position,
                               const DamageTextParameters& parameters, engine::Object* layer);

private:
    void Dress(const BattleClientConfiguration& config, const DamageTextParameters& parameters);
    std::shared_ptr<engine::Sprite> IconOf(const BattleClientConfiguration& config,
                                           const DamageTextParameters& parameters) const;
    Routine Animate(float travelDistance);
    void PushOthersUp(std::vector<engine::Handle<DamageText>>& rising);

    engine::Handle<FreetypeText> _text;
    engine::Handle<engine::Image> _icon;
    engine::Curve _scaleUpCurve;
    std::shared_ptr<engine::Sprite> _healingIcon;
    std::shared_ptr<engine::Sprite> _armorIcon;
    float _lift = 0, _lifted = 0;  // how far newer numbers push it, and how far it has gone
    bool _isLeft = false;

    COMPONENT(DamageText, engine::Component)
};

}  // namespace morvik
