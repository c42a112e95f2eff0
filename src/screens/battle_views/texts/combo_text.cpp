/*
 * Shows the combo count with its multipliers, lets it pop at each new count and slides it away at
 * the end. SetCombo writes the texts and sets the animation time back to 0; OnFrame derives scale,
 * slide-in and splat from that time. Hide starts a fade that the next SetCombo cancels. The blast
 * word runs on a task of its own and so outlasts changes of the count.
 */
#include "screens/battle_views/texts/combo_text.h"

#include "core/support/clock.h"
#include "core/support/geometry/screen_math.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(ComboText) = {
    FIELD(_comboText),    FIELD(_comboValue),  FIELD(_attackMultiplier),  FIELD(_elementalDamageMultiplier),
    FIELD(_blastCombo),   FIELD(_comboCanvas), FIELD(_attackCanvas),      FIELD(_comboScaler),
    FIELD(_attackScaler), FIELD(_splatImage),  FIELD(_comboScaleUpCurve),
};

void ComboText::SetCombo(int32_t combo, int32_t damageMultiplierIncrementPerMil,
                         int32_t elementalDamageMultiplierPerMil, bool showExtraElementalDamage, bool isBombCombo) {
    // A fade still running would go on lowering the alpha and then switch the object off under the
    // new count.
    if (_fadeAwayTask) _fadeAwayTask->Kill();
    Owner().SetActive(true);
    const auto showMultiplier = [](StyledText& text, bool shown, const char* key, int32_t perMil) {
        text.Owner().SetActive(shown);
        if (!shown) return;
        text.SetFormatKey(key, L(Language::PerMilToPercentage(perMil, true)));
        text.InnerText().FlashFor(0.3f);
    };
    showMultiplier(*_attackMultiplier, damageMultiplierIncrementPerMil > 0, "battle.attackmultiplier",
                   damageMultiplierIncrementPerMil);
    showMultiplier(*_elementalDamageMultiplier, showExtraElementalDamage, "battle.elementaldamagemultiplier",
                   elementalDamageMultiplierPerMil);
    _comboValue->SetText(std::to_string(combo));
    _comboValue->InnerText().FlashFor(0.3f);
    _comboText->InnerText().FlashFor(0.3f);
    _comboCanvas->SetAlpha(1);
    _attackCanvas->SetAlpha(1);
    _animationTime = 0;
    // Grows with the count: 2 gives 0.7, 5 gives 0.85, and 8 or more the full size.
    _scale = ScreenMath::MapClamped(static_cast<float>(combo), 2, 8, 0.7f, 1);
    _attackScaler->Transform().SetLocalScale(_scale);

    if (isBombCombo) return ShowBlastCombo();
    // An ordinary combo leaves a running blast word alone, but hides one whose task is over.
    _blastCombo->Owner().SetActive(_showBlastComboTask && _showBlastComboTask->IsAlive());
}

void ComboText::OnFrame() {
    // Reaches 1 after a third of a second. At 0.1 s it is 0.3, which puts sliding multipliers at
    // 300 * (0.3 - 1) = -210.
    const float phase = std::min(_animationTime * 3, 1.0f);
    const bool fadingAway = _fadeAwayTask && _fadeAwayTask->IsAlive();
    if (!fadingAway) PlaceMultipliers(_fadingIn ? 300 * (phase - 1) : 0);
    // Once cleared it stays so until the object is disabled; later counts restart the time but do
    // not slide in again.
    _fadingIn &= phase < 1;
    // The splat turns from white to red in a third of a second and is gone after one.
    _splatImage->SetColor({1, 1 - phase, 1 - phase, 1 - std::min(_animationTime, 1.0f)});
    _comboScaler->Transform().SetLocalScale(_comboScaleUpCurve.Evaluate(_animationTime / 3) * _scale);
    // Advanced last, so the first frame after SetCombo is drawn at time 0.
    _animationTime += Clock::Current().DeltaTime();
}

void ComboText::PlaceMultipliers(float x) {
    for (const auto& text : {_attackMultiplier, _elementalDamageMultiplier})
        text->Transform().SetAnchoredPosition({x, text->Transform().AnchoredPosition().y});
}

void ComboText::ShowBlastCombo() {
    // A second blast starts the word over at full strength.
    if (_showBlastComboTask) _showBlastComboTask->Kill();
    _showBlastComboTask = TaskManager::Run("ShowBlastCombo", this, AnimateBlast());
}

Routine ComboText::AnimateBlast() {
    _blastCombo->Owner().SetActive(true);
    _blastCombo->InnerText().SetAlpha(1);
    _blastCombo->InnerText().FlashFor(0.3f);
    co_yield WaitForUnscaledSeconds(0.8f);
    co_yield Task::GenericTween(0.33f, [this](float phase) { _blastCombo->InnerText().SetAlpha(1 - phase); });
    _blastCombo->Owner().SetActive(false);
}

void ComboText::Hide() {
    // Repeated calls let the fade in progress run on instead of restarting it.
    if (IsActive() && (!_fadeAwayTask || !_fadeAwayTask->IsAlive()))
        _fadeAwayTask = TaskManager::Run("ComboFadeAway", this, FadeAway());
}

Routine ComboText::FadeAway() {
    co_yield Task::GenericTween(0.33f, [this](float phase) {
        _comboCanvas->SetAlpha(1 - phase);
        _attackCanvas->SetAlpha(1 - phase);
        // The multipliers leave to the right, having come in from the left. OnFrame does not place
        // them while this task lives.
        PlaceMultipliers(300 * phase);
    });
    Owner().SetActive(false);
}

void ComboText::Prewarm() {
    _comboText->WarmUp();
    _blastCombo->WarmUp();
    // Renders all the digits beforehand. The multipliers also need the signs of their format, and
    // they keep this sample text until SetCombo shows them.
    _comboValue->InnerText().WarmUpText("1234567890");
    _attackMultiplier->SetFormatKey("battle.attackmultiplier", L("+1234567890.%"));
    _attackMultiplier->WarmUp();
    _elementalDamageMultiplier->SetFormatKey("battle.elementaldamagemultiplier", L("+1234567890.%"));
    _elementalDamageMultiplier->WarmUp();
}

}  // namespace morvik
