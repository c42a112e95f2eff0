// The names of skills across the screen, and the darkness behind their effects.
#include "engine/drawing/image.h"
#include "rules/battle/characters/enemy_instance.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/choreography/skill_timing.h"
#include "screens/battle_views/battlers/hero.h"
#include "screens/battle_views/enemies/enemy.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/freetype_text.h"

namespace morvik {

// Shows titles and darkens the screen, both through tasks. A title is filled in, held and faded
// out, and the family flag picks the text and panel for it. The darkness is one shared task that
// lasts while _fadeCount is above zero: FadeInDarkness joins a running one or starts
// DisplayDarkness anew.
Routine BattleViewController::ShowSpecialTitle(std::string specialId, bool isFamilySpecial, Color color,
                                               Color gradientTopColor) {
    return ShowTitle("specials.name." + specialId, color, gradientTopColor,
                     isFamilySpecial ? _familySpecialTitle : _specialTitle,
                     isFamilySpecial ? _familySpecialTitlePanel : _specialTitlePanel);
}

// As a task; killing it hides the title at once.
Routine BattleViewController::ShowTitle(std::string key, Color color, Color gradientTopColor,
                                        Handle<FreetypeText> title, Handle<engine::CanvasGroup> panel) {
    Task::Current().AddFinalizer([panel] {
        if (panel) panel->Owner().SetActive(false);
    });
    title->SetKey(key);
    title->SetColor(color);
    title->SetGradientTopColor(gradientTopColor);
    // An earlier run ends its fade at alpha 0, so the panel must be made opaque again before it is
    // switched on.
    panel->SetAlpha(1);
    panel->Owner().SetActive(true);
    co_yield WaitForUnscaledSeconds(1);
    co_yield Task::GenericTween(0.5f, [panel](float phase) { panel->SetAlpha(1 - phase); });
}

bool BattleViewController::ResizeSpecialTitleIfNeeded() {
    constexpr float TitleScale = 0.5817f;
    const engine::Transform& row = _enemiesPanel->Transform();
    const float center = row.ToLocal(_specialTitleContainer->Transform().Position()).x;
    const float room = std::min(center - row.Rect().XMin(), row.Rect().XMax() - center);
    // Measures _specialTitleSize and not the current width, so repeated calls don't shrink the
    // title step by step. With a width of 800 and room for 200, 400 * 0.5817 = 232.7 is too wide,
    // and the new width is 400 / 0.5817 = 687.6.
    if (_specialTitleSize.x / 2 * TitleScale <= room) return false;
    _specialTitle->Transform().SetSize({room * 2 / TitleScale, _specialTitleSize.y});
    return true;
}

// Skills that overlap share one darkening.
void BattleViewController::FadeInDarkness() {
    // At a count of 0 a task that still runs may be fading out already, so it is replaced instead
    // of joined.
    if (_fadeCount++ > 0 && TaskManager::IsTaskWithTagRunning(_darknessTag)) return;
    _fadeCount = 1;  // what an earlier battle left open counts no more
    TaskManager::KillAllWithTag(_darknessTag);
    TaskManager::Run("Darkness", this, DisplayDarkness(), {_darknessTag});
}

Routine BattleViewController::DisplayDarkness() {
    const Handle<engine::Image> black = _blackBackgroundImage;
    // The larger alpha wins, so a restart in the middle of a fade-out doesn't brighten the screen
    // first.
    co_yield Task::GenericTween(
        FadeLength, [black](float phase) { black->SetAlpha(std::max(black->Color().a, phase * FadeOpacity)); });
    while (_fadeCount > 0) co_yield NextFrame{};
    co_yield Task::GenericTween(FadeLength, [black](float phase) { black->SetAlpha((1 - phase) * FadeOpacity); });
}

}  // namespace morvik
