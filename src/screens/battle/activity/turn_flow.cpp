/*
 * Carries the player's input to the state manager and opens the boxes that explain the battle.
 * Input that comes too late, after the end of the battle, is dropped for specials, items and
 * automatic moves. Tutorials can force a switch or a click, and boxes can stop the input; a flag
 * for each remembers that it has to be given back. Every frame also looks after the held timer and
 * the gesture for the log.
 */
#include "client/battle/battle_state_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/engine_tools.h"
#include "core/support/clock.h"
#include "core/support/logging.h"
#include "engine/input/pointer.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/battle/skills/special_types.h"
#include "rules/map/level_properties.h"
#include "rules/model/items/item_configuration.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/tutorial/battle_tutorials.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/widgets/info/info_rows.h"

namespace morvik {

// ---- input ----

void BattleActivity::OnElementsSwitched(Position p1, Position p2) {
    _stateManager->OnElementsSwitched(p1, p2, false);
    // The exchange reads the flag and clears it in one step, so the input is given back once, and
    // only if a tutorial was waiting for this switch.
    if (std::exchange(_waitingForForcedElementsSwitch, false)) Manager().AllowUserInput();
}

bool BattleActivity::IsSwitchBlocked(Position p1, Position p2) const {
    // While a click is awaited, no switch passes at all, not even the forced pair.
    if (_waitingForForcedClick) return true;
    const bool isForcedPair =
        (p1 == _forcedPosition1 && p2 == _forcedPosition2) || (p1 == _forcedPosition2 && p2 == _forcedPosition1);
    // Outside a forced switch everything is allowed. During one, only the named pair passes, in
    // either direction: if A and B are asked for, dragging B onto A will do as well.
    return _waitingForForcedElementsSwitch && !isForcedPair;
}

void BattleActivity::OnExplodeSpecialElement(Position position) {
    _stateManager->OnExplodeSpecialElement(position, false);
}

void BattleActivity::CastHeroSpecial(const HeroInstance& hero, int32_t targetEnemyIndex) {
    if (IsBattleFinished()) return;
    // Only a cast that came about counts for the tutorials.
    if (_stateManager->CastHeroSpecial(hero, targetEnemyIndex, false)) return _tutorials->CountSpecial();
    // No turn follows a cast that did not come about, so nothing else would give the input back.
    _view->UserInputEnabled = true;
}

// More than a question: when there is no target, the player is told so. Don't call it just to
// look.
bool BattleActivity::HasValidSpecialTargets(const CharacterInstance& character) {
    if (_stateManager->HasValidSpecialTargets(character, true)) return true;
    Manager().ShowLightweightNotification("battle.special.notargets");
    return false;
}

void BattleActivity::OnUseItem(const std::string& itemId, int32_t targetIndex, bool targetIsEnemy) {
    if (!IsBattleFinished()) _stateManager->OnUseItem(itemId, targetIndex, targetIsEnemy);
}

// An item with a target goes to that target. One for the board needs none and is used without it.
// Any other item that finds no target is not used, so it isn't spent for nothing.
void BattleActivity::AutoCastItem(const BattleItemConfiguration& item) {
    if (IsBattleFinished()) return;
    if (const CharacterInstance* target = _stateManager->GetAutoCastTarget(item)) {
        OnUseItem(item.Id, target->Index, target->IsEnemy());
    } else if (item.SideAffected == SideAffectedType::Board) {
        OnUseItem(item.Id, BattleLogic::NoTargetIndex, false);
    }
}

void BattleActivity::UseEventSpecial() {
    // BeginMove comes second on purpose, for it is then called only when the special can be cast.
    // The other way round, a refused special would already have begun a move.
    if (!Logic().CanCastEventSpecial() || !_view->BeginMove()) return;
    _stateManager->OnUseEventSpecial(false);
    ActivityManager::LetPlayerLook();  // its button gives way to one that explains it
}

void BattleActivity::MakeNextAutoMove(int32_t targetEnemyIndex) {
    if (!IsBattleFinished()) _stateManager->MakeNextAutoMove(targetEnemyIndex);
}

bool BattleActivity::FindValidMove(Position& p1, Position& p2) { return _stateManager->FindValidMove(p1, p2); }

// ---- boxes that explain ----

void BattleActivity::ShowElementsInfo() { ShowInfoBox("battle.elementsinfo", _view->ElementsHelperSprite()); }

void BattleActivity::ShowLevelRules() {
    std::vector<TextKey> rules;
    // Each property of the level adds a paragraph, and all of them share one box.
    for (const auto& [type, property] : LevelProperties())
        rules.push_back(GetLevelPropertyDescriptionKey(Manager(), *property, property->Id));
    ShowInfoBox(TextKey::Paragraphs(rules), nullptr);
    _levelRulesShown = true;
}

// Used for the elements and for the level's rules alike. Both rely on the same flag, which records
// that a box has stopped the input.
void BattleActivity::ShowInfoBox(const TextKey& text, const SpriteRef& picture) {
    Manager().ShowMessageBox([this] { HideElementsInfo(); }, text, engine::Alignment::MiddleLeft, picture,
                             engine::Alignment::MiddleCenter, true);
    _showingElementsInfo = true;
}

void BattleActivity::HideElementsInfo() {
    // Called when the box closes and again from Leave. The exchange lets only the first call after
    // a box give the input back; the rest do nothing.
    if (std::exchange(_showingElementsInfo, false)) Manager().AllowUserInput();
}

void BattleActivity::ShowBattleTimerInfo(engine::Transform& rect) {
    Manager().ShowInformationBox("events.battletimer", "events.battletimer.tooltip", rect);
}
void BattleActivity::ShowBattleResourcesInfo(engine::Transform& rect) {
    Manager().ShowInformationBox("battleresults.levelup.reward", "battle.resources.tooltip", rect);
}
void BattleActivity::ShowAssassinBadgesInfo(engine::Transform& rect) {
    Manager().ShowInformationBox("battle.veteranbadges.tooltip.title", "battle.veteranbadges.tooltip", rect);
}

void BattleActivity::ShowAllianceWarRevengeAttackInfo(engine::Transform& rect) {
    // The cast throws outside an alliance war, so only the display of such a battle may call this.
    const WarRuleConfiguration& rule = dynamic_cast<const AllianceWarBattleLogic&>(Logic()).WarRules();
    // The strength is in thousandths and the text shows hundredths: 250 becomes 25. The finished
    // effect is then set into the general description as its argument.
    const TextKey effect(Language::GetAllianceWarRuleBattleDescription(rule.Id), rule.EnemySupportStrengthPerMil / 10);
    Manager().ShowInformationBox(Language::GetAllianceWarRuleName(rule.Id),
                                 TextKey("alliance.war.enemy_support.description", effect), rect);
}

void BattleActivity::ShowStagePropertyInfo(engine::Transform& rect,
                                           const std::vector<const LevelPropertyConfiguration*>& properties) {
    ShowStagePropertyInformationBox(Manager(), rect, properties);
}

void BattleActivity::ShowBlessingsInformation(const engine::Template& row, engine::Transform& rect,
                                              const std::vector<const BlessingInstance*>& activeBlessings) {
    // The qualifier is needed, because inside the class the plain name would find this method and
    // not the free function.
    morvik::ShowBlessingsInformation(Manager(), true, *row.Root().Get<SpriteAndTextComponent>(), rect, activeBlessings);
}

// ---- for a battle that is stuck: three fingers, held for half a minute, write how it stands to the log ----

void BattleActivity::OnFrame() {
    // An activity that isn't active leaves the timer as it is and doesn't watch for the gesture.
    if (Status != ActivityStatus::Active) return;
    // The counterpart of CheckTutorials, which holds the timer when a forced step begins. It is
    // asked every frame, so the timer runs again on the first one without forced input.
    if (!Manager().IsForcedInputActive()) _stateManager->HoldTimer(false);
    DebugBattle();
}

void BattleActivity::DebugBattle() {
    // The clock gives milliseconds and the delay is in ticks. With 10,000,000 ticks to the second,
    // one millisecond would be 10,000 of them.
    const int64_t now = Clock::Current().MonotonicMillis() * (Clock::TicksPerSecond / 1000);
    if (engine::Input::Current().Touches().size() == 3) {
        // Returns without touching the start time, so the wait goes on growing from frame to frame
        // while three fingers stay down.
        if (now - _timeDebugTouchStarted <= DebugStateDelayTicks) return;
        Logging::LogInfo("UI Battle State\n" + _view->GetDebugStatus() + GetRoutineQueueDebugState());
        Logging::LogInfo("Logic Battle State\n" + Logic().GetDebugStatus(nullptr, true));
        ZorAudio::PlaySound("ui_tap");
    }
    // Reached without three touches, which keeps the start at the present, and after a log has
    // been written. Fingers that stay down therefore write the next one only after the full delay
    // has passed again.
    _timeDebugTouchStarted = now;
}

}  // namespace morvik
