/*
 * Builds the list of levels and switches between it and the loading layer. SetupLevelListView
 * makes the rows anew from the rules and the last completed level, and a tap on the next one goes
 * back to the activity to start it. Around a level the activity calls LoadingStarted, then
 * LoadingCompleted once the scene is there, and Unloaded at the end, which may also come without
 * LoadingCompleted.
 */
#include "screens/minigames/mini_game_view.h"

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_id.h"
#include "rules/minigames/mini_game_configuration.h"
#include "rules/minigames/mini_game_state.h"
#include "rules/state/game_progress.h"
#include "screens/minigames/mini_game_activity.h"
#include "screens/minigames/openers.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(MiniGameLevel) = {
    FIELD(_button),       FIELD(_infoTextPosition), FIELD(_glow),    FIELD(_lock),
    FIELD(_tick),         FIELD(_levelNumber),      FIELD(_playNow), FIELD(_clearedSprite),
    FIELD(_lockedSprite), FIELD(_unlockedSprite),   FIELD(_items),   INJECT(_activityManager)};
COMPONENT_FIELDS(MiniGameViewController) = {FIELD(_contents),       FIELD(_rotatingIndicator), FIELD(_dimmer),
                                            FIELD(_activityLayout), FIELD(_listViewContents),  FIELD(_rows),
                                            FIELD(_bannerTemplate), FIELD(_levelTemplate)};
COMPONENT_FIELDS(MiniGameButton) = {FIELD(_notificationParent), FIELD(_notificationText), INJECT(_progressManager)};

// ---- a row ----

void MiniGameLevel::Init(const MiniGameLevelConfiguration& config, int32_t levelIndex, int32_t unlockedLevelIndex,
                         std::function<void(int32_t)> onClick) {
    EnsureInjection();
    // With levels 0 to 2 completed, unlockedLevelIndex is 3: rows 0 to 2 are cleared, row 3 is
    // next and those from 4 on are locked.
    const bool locked = levelIndex > unlockedLevelIndex, cleared = levelIndex < unlockedLevelIndex;
    _levelNumber->SetText(std::to_string(levelIndex + 1));
    _lock->SetActive(locked);
    _glow->SetActive(!locked && !cleared);
    _tick->SetActive(cleared);
    _playNow->Owner().SetActive(!locked);
    // A locked row stays tappable, since its tap explains the lock.
    SetInteractable(!cleared);
    ButtonImage()->SetSprite(locked ? _lockedSprite : cleared ? _clearedSprite : _unlockedSprite);
    OnClick = [=, this] {
        locked ? ShowMiniGameLevelLockedInfoDialog(*_activityManager, _infoTextPosition->Transform())
               : onClick(levelIndex);
    };
    // The row has a fixed set of places: with three places and two rewards the third is hidden,
    // and rewards beyond the last place are not shown.
    for (size_t i = 0; i < _items.size(); i++) {
        const bool shown = !cleared && i < config.Rewards.size();
        _items[i]->Owner().SetActive(shown);
        if (shown) _items[i]->Init(config.Rewards[i]);
    }
    if (cleared) ShowAsCleared();
}

// Init does not turn these colours back, so a row cannot be reused for another level; the list
// makes new ones instead.
void MiniGameLevel::ShowAsCleared() {
    ButtonImage()->SetAlpha(0.7f);
    _playNow->SetKey("minigame.level.cleared");
    _playNow->SetColor(TextColor::FadedGrey);
    _levelNumber->SetColor(TextColor::FadedGrey);
}

// ---- the view ----

void MiniGameViewController::SetupLevelListView(MiniGameActivity& activity) {
    _contents->SetActive(false);
    _listViewContents->SetActive(true);
    _activityLayout->Owner().SetActive(true);
    _activityLayout->ToggleCloseButton(true);
    _activityLayout->SetCloseButtonAction([&activity] { activity.ExitMiniGameLevelList(); });

    _rows->DestroyChildren();
    _bannerTemplate->Instantiate(_rows.Get());
    const auto& levels = activity.Configuration().Levels;
    for (int32_t index = 0; index < levels.Count(); index++) {
        // The id is copied, so the row does not depend on the configuration staying in place until
        // the tap.
        const auto play = [&activity, id = levels.GetAt(index).Value.Id](int32_t levelIndex) {
            activity.StartMiniGame([&activity] { activity.StartMiniGameLevelList(); }, LevelId(id, levelIndex));
        };
        _levelTemplate->Instantiate<MiniGameLevel>(_rows.Get())
            .Init(levels.GetAt(index).Value, index, activity.CompletedLevelIndex() + 1, play);
    }
    ScrollToLevel(activity.CompletedLevelIndex() + 1);
}

// No further than it takes to see it whole. With none left to play, the booth is on top again.
void MiniGameViewController::ScrollToLevel(int32_t index) {
    constexpr float Margin = 48;
    constexpr int32_t RowsBefore = 1;  // the booth
    // The sums below need the sizes and positions of the new rows, which the layout has yet to
    // work out.
    engine::Layout::Rebuild(_rows->Transform());
    engine::ScrollView& scroll = *_rows->GetInAncestors<engine::ScrollView>();
    const float view = scroll.Transform().Size().y, way = _rows->Transform().Size().y - view;
    float below = 0;
    if (index + RowsBefore < _rows->ChildCount()) {
        const engine::Transform& row = _rows->Child(index + RowsBefore).Transform();
        // How far the row's lower edge, with the margin, lies below the view when scrolled to the
        // top. A row 100 high, centred at -650, in a view of 500 gives 50 + 650 + 48 - 500 = 248.
        below = row.Size().y / 2 - row.LocalPosition().y + Margin - view;
    }
    // 1 is the top: 248 of a way of 500 gives 0.504. A row already in view gives a negative value,
    // clamped to the top, and a list no longer than the view never reaches the division.
    scroll.SetVerticalPosition(way > 0 ? 1 - std::clamp(below / way, 0.0f, 1.0f) : 1);
}

void MiniGameViewController::LoadingStarted() {
    _listViewContents->SetActive(false);
    for (engine::Object* part : {_contents.Get(), &_dimmer->Owner(), _rotatingIndicator.Get()}) part->SetActive(true);
    _fadeInTask = BehaviourExtension::StartTask(
        *this, Task::GenericTween(2, [this](float phase) { _dimmer->SetColor(Color::Black.WithAlpha(phase)); }));
}

void MiniGameViewController::LoadingCompleted() {
    _fadeInTask->Kill();
    _contents->SetActive(false);
    _activityLayout->Owner().SetActive(false);
}

void MiniGameViewController::Unloaded() {
    // Needed here too, for a level that ends while still loading. LoadingStarted must have run
    // before, as it creates the task.
    _fadeInTask->Kill();
    _contents->SetActive(true);
    _rotatingIndicator->SetActive(false);
    _dimmer->Owner().SetActive(false);
    _activityLayout->Owner().SetActive(true);
    _activityLayout->ToggleCloseButton(false);
}

// ---- the HUD's button ----

void MiniGameButton::UpdateMiniGameButtonIfNeeded() {
    EnsureInjection();
    const GameProgress& progress = _progressManager->CurrentProgress();
    _notificationText->SetText("!");
    // The last index is Count() - 1: of five levels, a completed index of 3 still shows the mark
    // and 4 hides it.
    _notificationParent->SetActive(progress.MiniGame->CompletedLevelIndex <
                                   progress.Config->MiniGame->Levels.Count() - 1);
}

}  // namespace morvik
