/*
 * Holds the parts of the combo display and the state that carries it from one frame to the next;
 * SetCombo and Hide set it in motion, and OnFrame plays it.
 */
#pragma once

#include <memory>

#include "client/runtime/task.h"
#include "engine/motion/curve.h"

namespace morvik {

class StyledText;
namespace engine {
class CanvasGroup;
class Image;
}  // namespace engine

// Counts the matches of a cascade: "templates/battle_views/combo_text". Show its object, then SetCombo.
class ComboText : public engine::Component {
public:
    void SetCombo(int32_t combo, int32_t damageMultiplierIncrementPerMil, int32_t elementalDamageMultiplierPerMil,
                  bool showExtraElementalDamage, bool isBombCombo);
    void Hide();  // fades away, and hides its object
    void ShowBlastCombo();
    void Prewarm();

    void OnFrame() override;

protected:
    // Makes the multipliers slide in again the next time the object is shown.
    void OnDisabled() override { _fadingIn = true; }

private:
    Routine FadeAway();
    Routine AnimateBlast();
    void PlaceMultipliers(float x);

    engine::Handle<StyledText> _comboText, _comboValue, _attackMultiplier, _elementalDamageMultiplier, _blastCombo;
    engine::Handle<engine::CanvasGroup> _comboCanvas, _attackCanvas;
    engine::Handle<engine::Object> _comboScaler, _attackScaler;
    engine::Handle<engine::Image> _splatImage;
    engine::Curve _comboScaleUpCurve;

    bool _fadingIn = true;
    // Seconds since the last SetCombo.
    float _animationTime = 0;
    // Set from the count, between 0.7 and 1, and multiplied with the scale curve in each frame.
    float _scale = 1;
    // Checked for being alive as well as for null, since a finished task stays here.
    std::shared_ptr<Task> _fadeAwayTask, _showBlastComboTask;

    COMPONENT(ComboText, engine::Component)
};

}  // namespace morvik
