/*
 * Lays out the chosen line as a column of pooled level rows with chests between them, and works
 * out where the scroll opens. AddLevels fills the newest panel and notes the row in focus, and the
 * scroll position is later computed from that row's place and the column's size. A notice on the
 * panel tells alliance players what keeps a difficulty shut. Rows go back to the pools they came
 * from when a panel is emptied.
 */
#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/state/game_progress.h"
#include "screens/events/event/event_activity.h"
#include "screens/events/event/event_view.h"
#include "screens/events/parts/event_widgets.h"
#include "screens/events/parts/sliding_panels.h"
#include "screens/map/quests/event_quest_level.h"
#include "screens/map/quests/quest_activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/lists/pool_manager.h"

// The levels of the chosen line, with its chests between them.
namespace morvik {

// The remainder goes into the first gap, so that the last chest falls on the last level. With 11
// levels and 3 chests the step is 3 and the first chest stands after 3 + 2 = 5, then come 8 and
// 11.
std::vector<int32_t> GetChestPositions(int32_t levels, int32_t chests) {
    // Guards the division and the remainder below against zero.
    if (chests == 0) return {};
    const int32_t step = levels / chests;
    // With fewer levels than chests the step is zero and the loop below would never end, so one
    // position at the last level is given: 2 levels and 3 chests give just 2.
    if (step == 0) return {levels};
    std::vector<int32_t> positions;
    for (int32_t position = step + levels % chests; position <= levels; position += step) positions.push_back(position);
    return positions;
}

// Walks the levels and the chest positions side by side. Both rise, so one running index into the
// chests is enough.
void EventView::AddLevels() {
    const QuestLineConfiguration* line = _activity->SelectedLineConfiguration();
    const QuestLineProgress* progress =
        _activity->CurrentProgress().Quests->GetProgress(_activity->SelectedQuestLineId());
    // Without a line or its progress no row is added, and the focus and _builtUnlocked keep their
    // values.
    if (!line || !progress) return;
    _builtUnlocked = _activity->IsQuestLineUnlocked(*line);
    const auto levels = static_cast<int32_t>(line->Quests.size());
    const std::vector<int32_t> chests = GetChestPositions(levels, static_cast<int32_t>(line->ProgressChests.size()));
    // Holds a copy of the id, so a click starts a level of the line these rows were built for,
    // whatever is selected by then.
    const auto start = [this, id = progress->ActiveQuestLineId](int32_t index) { _activity->StartQuest(id, index); };
    for (int32_t i = 0, chest = 0; i < levels; i++) {
        engine::Object& level =
            *PoolManager::GetFromPool(_levelTemplate->Root(), _panels->Newest().VerticalLayout.Get());
        level.SetName("Level" + std::to_string(i + 1));
        level.Get<EventQuestLevel>()->Init(line->Quests[i], *progress, i, _builtUnlocked, IsSeasonalEvent(), true,
                                           start);
        // NextQuestIndex can lie past the end, and then the last level takes the focus: with 10
        // levels and an index of 10 it is row 9. A locked line gets no level in focus.
        if (i == std::min(progress->NextQuestIndex, levels - 1)) _focus = _builtUnlocked ? &level : nullptr;
        // Positions count from 1 and i from 0, so position 4 is met at i = 3. The bound is tested
        // first, because the loop goes on after the last chest.
        if (chest < std::ssize(chests) && chests[chest] == i + 1) AddChest(*progress, chest++, i + 1 == levels);
    }
    UpdateDifficultyLockedText(*line);
}

void EventView::AddChest(const QuestLineProgress& progress, int32_t chestIndex, bool isLast) {
    engine::Object& place = *PoolManager::GetFromPool(_chestTemplate->Root(), _panels->Newest().VerticalLayout.Get());
    place.SetName("Chest" + std::to_string(chestIndex + 1));
    QuestActivity& quests = _activity->Manager().Screen<QuestActivity>();
    const bool canCollect = quests.ShowProgressChest(*place.Get<ChestButton>(), progress, chestIndex);
    // AddLevels sets the focus on a level before it adds the chest behind it, so a last chest that
    // can be collected takes the focus over.
    if (isLast && canCollect) _focus = &place;
}

// Finds the rows by their components, so whatever else stands in the column is left to the caller.
void EventView::ReturnToPools(ScrollReferences& panel) {
    for (auto* level : panel.VerticalLayout->GetAllInDescendants<EventQuestLevel>())
        PoolManager::ReturnToPool(&level->Owner(), _levelTemplate->Root());
    for (auto* chest : panel.VerticalLayout->GetAllInDescendants<ChestButton>())
        PoolManager::ReturnToPool(&chest->Owner(), _chestTemplate->Root());
}

// The focus stands in the middle of the panel, as far as the column's ends allow. 1 is the top.
float EventView::GetNormalisedVerticalPosition() const {
    if (!_focus) return 1;
    const ScrollReferences& panel = _panels->Newest();
    const float view = panel.Transform().Size().y;
    const float hidden = panel.VerticalLayout->Transform().Size().y - view;
    // A column that fits into the panel has nothing to scroll, and the division below needs a
    // positive number.
    if (hidden <= 0) return 1;
    // Local y falls below zero further down, so its negative is the distance from the top. A focus
    // at -900 with a view of 600 and 1000 hidden gives (900 - 300) / 1000 = 0.6, and so a position
    // of 0.4.
    return 1 - std::clamp((-_focus->Transform().LocalPosition().y - view / 2) / hidden, 0.0f, 1.0f);
}

// Why this line is locked, or what opens the next.
void EventView::UpdateDifficultyLockedText(const QuestLineConfiguration& line) {
    using enum QuestLineDifficulty;
    if (!IsAllianceEvent()) return;
    ScrollReferences& panel = _panels->Newest();
    // A line that is not AllianceRegular asks about AllianceElite, so the elite line asks about
    // its own tier.
    const QuestLineDifficulty next = line.Difficulty == AllianceRegular ? AllianceVeteran : AllianceElite;
    // The order matters: a player who may not take part is told so first, even if the alliance's
    // score would open the line.
    if (!_activity->EligibleForAllianceQuestBattle()) {
        panel.ShowNotice("events.difficulty.locked.joined_at");
    } else if (!_activity->IsQuestLineUnlocked(line)) {
        panel.ShowNotice(
            TextKey("events.difficulty.locked.score", Language::FormattedBigNumber(line.MinimumAllianceScore)));
    } else if (!_activity->IsQuestLineDifficultyUnlocked(next)) {
        panel.ShowNotice(TextKey("events.difficulty.locked.score.next",
                                 Language::FormattedBigNumber(_activity->GetMinimumAllianceScoreForDifficulty(next))));
    } else {
        // This runs again on the same panel when the ranking comes, so a notice shown before has
        // to go.
        panel.HideNotice();
    }
}

}  // namespace morvik
