/*
 * Fills and animates the results panel. Prepare ties the buttons to the activity, then builds a
 * header and either the victory or the defeat half from the result. After a victory,
 * AnimateRewards counts the gauges from the stored earlier resources to the current ones, and
 * RevealRewards shows the tiles; these tasks share one tag, so FinalizeAnimations can end them
 * together. After a defeat, UpdateGold keeps the revive offer current, and
 * SetProgressIndicatorActive freezes the other buttons while a revive runs.
 */
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/scene/field_types.h"
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/state/game_progress.h"
#include "screens/battle/activity/continue_with_gems_dialog.h"
#include "screens/battle/results/battle_results.h"
#include "screens/battle/results/resource_gauge.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/presentation/tiles/animated_rewards_list.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace {

// Adds up the rewards of one type, which may occur more than once: Food 100, Iron 40 and Food 50
// give 150 for Food. A type that is absent gives 0.
int32_t TotalOf(const BattleResult& result, EntityType type) {
    int32_t total = 0;
    for (const EntityIdWithAmount& reward : result.Rewards) total += reward.Type == type ? reward.Amount : 0;
    return total;
}

}  // namespace

COMPONENT_FIELDS(BattleResultsViewController) = {
    FIELD(_titleTextVictory),
    FIELD(_hardModeTitle),
    FIELD(_pveVictoryObjects),
    FIELD(_pveDefeatedObjects),
    FIELD(_titleTextDefeat),
    FIELD(_provinceText),
    FIELD(_stageText),
    FIELD(_healText),
    FIELD(_additionalTurnsText),
    FIELD(_pveContinueButton),
    FIELD(_pveReplayButton),
    FIELD(_giveUpButton),
    FIELD(_skipAnimationsButton),
    FIELD(_fightButton),
    FIELD(_xp),
    FIELD(_food),
    FIELD(_iron),
    FIELD(_recruits),
    FIELD(_itemsCollectedList),
    FIELD(_heroesCollectedList),
    FIELD(_noItemsFoundPanel),
    FIELD(_noHeroesFoundPanel),
    FIELD(_foodLost),
    FIELD(_ironLost),
    FIELD(_recruitsLost),
    FIELD(_itemsLost),
    FIELD(_progressIndicator),
    FIELD(_xpCounterSound),
    FIELD(_coinCounterSound),
};

CustomButton& BattleResultsViewController::PveContinueButton() const { return *_pveContinueButton; }

void BattleResultsViewController::Prepare(BattleResultsActivity& activity,
                                          const ResourceValues& previousResourceValues) {
    // Set first, because the header, victory and defeat methods called below read the result, the
    // progress and the old resources through these two fields.
    _activity = activity;
    _previousResourceValues = previousResourceValues;
    _pveContinueButton->OnClick = _giveUpButton->OnClick = [this] { _activity->Continue(); };
    _pveReplayButton->OnClick = [this] { _activity->Replay(); };
    _fightButton->OnClick = [this] { _activity->RecoverAndFight(); };
    _skipAnimationsButton->OnClick = [this] { FinalizeAnimations(); };

    const BattleResult& result = activity.Result();
    const auto* quest = dynamic_cast<const QuestBattleResult*>(&result);
    _titleTextVictory->SetActive(result.IsVictory);
    _pveVictoryObjects->SetActive(result.IsVictory);
    _pveDefeatedObjects->SetActive(!result.IsVictory);
    _skipAnimationsButton->Owner().SetActive(result.IsVictory);
    _pveContinueButton->Owner().SetActive(result.IsVictory);
    _giveUpButton->Owner().SetActive(!result.IsVictory && !activity.IsReviveFree());
    // A campaign level can be replayed after either outcome, a quest only after a defeat.
    _pveReplayButton->Owner().SetActive(!quest || !result.IsVictory);
    _hardModeTitle->SetActive(!quest && result.LevelId->GetDifficulty() == LevelDifficultyMode::Hard);

    quest ? ShowQuestHeader(*quest) : ShowPveHeader();
    // The static_cast is unchecked: a result that is not a quest's is taken to be a campaign's, so
    // a third kind of result would need its own branch here.
    result.IsVictory
        ? ShowVictory()
        : ShowDefeat(quest ? quest->ChestsReward : static_cast<const PveBattleResult&>(result).ChestsReward);
    // Also makes the first UpdateGold call, which fills the fight button and decides whether the
    // revive is offered.
    SetProgressIndicatorActive(false);
}

void BattleResultsViewController::ShowPveHeader() {
    const LevelId& level = _activity->Result().LevelId.value();
    _provinceText->SetFormatKey("battleresults.pvevictory.province",
                                _activity->Progress().Config->Map->GetProvinceIndex(level.ProvinceId) + 1);
    // Indexes count from 0 and are shown from 1, so `level.Index` 4 reads as stage 5.
    _stageText->SetFormatKey("battleresults.pvevictory.stage", level.Index + 1);
}

void BattleResultsViewController::ShowQuestHeader(const QuestBattleResult& result) {
    const LevelId& level = result.LevelId.value();
    const QuestLineConfiguration& line =
        Present(_activity->Progress().Config->Quests->GetQuestLineConfiguration(level));
    const int32_t difficulty = line.GetDifficultyIndex(level.Index);
    _provinceText->SetKey(Language::GetQuestNameKey(line.Id));
    if (line.IsLegendsQuest() || line.IsCostume()) {
        _stageText->SetKey("levelname", difficulty);
    } else {
        // An event line is keyed by its difficulty's lower-case name, an ordinary one by number: 2
        // gives "quests.difficulty.2".
        _stageText->SetKey("quests.difficulty." +
                           (line.EventQuestLine() ? Language::Lower(line.Difficulty) : std::to_string(difficulty)));
    }
}

void BattleResultsViewController::ShowResource(ItemCountUi& widget, ResourceType resource, int32_t amount) {
    widget.InitResource(resource, amount);
    widget.SetMaxExplosion(false);
    // The handler captures the widget by reference, which holds as long as it is stored on that
    // same widget.
    widget.OnClick = [this, &widget, resource] {
        _activity->Manager().ShowInformationBox(Language::GetResourceNameKey(resource),
                                                Language::GetResourceDescriptionKey(resource), widget.Transform());
    };
}

// ---- defeat ----

void BattleResultsViewController::ShowDefeat(int32_t chests) {
    const BattleResult& result = _activity->Result();
    ShowResource(*_foodLost, ResourceType::Food, TotalOf(result, EntityType::Food));
    ShowResource(*_ironLost, ResourceType::Iron, TotalOf(result, EntityType::Iron));
    ShowResource(*_recruitsLost, ResourceType::Recruits, TotalOf(result, EntityType::Recruits));
    ShowResource(*_itemsLost, ResourceType::BattleChests, chests);
    _healText->SetKey(_activity->IsReviveFree() ? "battleresults.defeat.freeheal" : "battleresults.defeat.heal");

    // A revive brings turns, too. Who has run out of them would not pay for health alone.
    const BattleLogic* battle = OpenBattle();
    const auto* quest = dynamic_cast<const QuestBattleResult*>(&result);
    // A campaign battle counts as limited in turns by itself, a quest just with the LimitedTurns
    // property. With no open battle this is false, which also keeps the two uses of `battle` below
    // from a null pointer.
    const bool limited = battle && (!quest || quest->LevelProperties.ContainsKey(LevelPropertyType::LimitedTurns));
    _titleTextDefeat->SetKey(limited && battle->OutOfTurns() ? "level.out_of_turns" : "battleresults.defeat.title");
    // Zero hides the line about extra turns, so a quest without a turn limit does not promise any.
    const int32_t turns = limited ? battle->TurnsOfRevive() : 0;
    _additionalTurnsText->Owner().SetActive(turns > 0);
    _additionalTurnsText->SetKey("battle.quest.additionalturns", turns);
}

// None once it has ended.
const BattleLogic* BattleResultsViewController::OpenBattle() const {
    const BattleData* battle = _activity->Progress().Battling->CurrentBattle();
    // Null both when no battle is current and when the current one has no logic.
    return battle ? battle->Logic.get() : nullptr;
}

void BattleResultsViewController::UpdateGold() {
    // During a revive the fight button has other contents, which an update of the gold must not
    // overwrite.
    if (ProgressIndicatorActive()) return;
    // Where nothing heals, the rules refuse a revive; and a battle that has ended has no way back.
    const BattleLogic* battle = OpenBattle();
    const bool offered = battle && battle->CanPerformAction(ReviveHeroesAction()) == BattleActionResultCode::Ok;
    // Switches the object around the heal text, not just the text.
    _healText->Owner().Parent()->SetActive(offered);
    _activity->IsReviveFree() ? _fightButton->SetContents({"battleresults.defeat.fight"})
                              : ShowRevivePrice(*_fightButton, _activity->RevivePrice(), _activity->Progress().Gold);
}

void BattleResultsViewController::SetProgressIndicatorActive(bool active) {
    _progressIndicator->SetActive(active);
    _giveUpButton->SetFrozen(active);
    _pveReplayButton->SetFrozen(active);
    // The indicator has to be switched off before this, since UpdateGold returns early while it is
    // active.
    active ? _fightButton->SetContents({L("")}) : UpdateGold();
}

// ---- victory ----

void BattleResultsViewController::ShowVictory() {
    const BaseState& base = *_activity->Progress().Base;
    const ResourceValues& before = _previousResourceValues;
    // The gauges start at the old level with an amount of 0, ready for AnimateRewards. Xp takes
    // the old maximum, because a new level may have changed it; storage capacity is read from the
    // current base.
    const auto show = [&](ResourceGauge& gauge, ResourceType resource, int32_t value) {
        ShowResource(gauge.Item(), resource, 0);
        gauge.ShowLevel({value, resource == ResourceType::Xp ? before.XpMax : base.GetStorageCapacity(resource)});
    };
    show(*_xp, ResourceType::Xp, before.Xp);
    show(*_food, ResourceType::Food, before.Food);
    show(*_iron, ResourceType::Iron, before.Iron);
    show(*_recruits, ResourceType::Recruits, before.Recruits);

    std::vector<EntityIdWithAmount> items, heroes;
    for (const EntityIdWithAmount& reward : _activity->Result().Rewards) {
        const EntityType type = reward.Type;
        // Gold and avatars go with the items, weapons with the heroes. A type in neither list,
        // such as Food or Xp, gets no tile; those two have gauges.
        if (type == EntityType::Item || type == EntityType::Gold || type == EntityType::Avatar) items.push_back(reward);
        if (type == EntityType::Hero || type == EntityType::Weapon) heroes.push_back(reward);
    }
    _itemsCollectedList->InitRewards(items);
    _heroesCollectedList->InitRewards(heroes);
    _noItemsFoundPanel->SetActive(items.empty());
    _noHeroesFoundPanel->SetActive(heroes.empty());
}

void BattleResultsViewController::AnimateRewards() {
    const BaseState& base = *_activity->Progress().Base;
    // The & belongs to `before` alone; `after` is an object of its own with the current values.
    const ResourceValues &before = _previousResourceValues,
                         after = _activity->Manager().ProgressManager().GetCurrentResourceValues();
    const auto count = [&](ResourceGauge& gauge, float delay, EntityType won, const std::string& sound,
                           ResourceGauge::Level from, ResourceGauge::Level to) {
        // The total won and the end level are passed apart, as one need not follow from the other:
        // with 900 Food before, 200 won and 1000 after, the gauge gets 200 and 1000.
        BehaviourExtension::StartTask(*this, gauge.CountUp(delay, TotalOf(_activity->Result(), won), sound, from, to),
                                      {_animationTag});
    };
    const int32_t food = base.GetStorageCapacity(ResourceType::Food),
                  iron = base.GetStorageCapacity(ResourceType::Iron),
                  recruits = base.GetStorageCapacity(ResourceType::Recruits);
    // Xp passes a maximum for each end, since a new level can change it; the storages pass one
    // capacity twice. The delays stagger the gauges by 0.4.
    count(*_xp, 0, EntityType::Xp, _xpCounterSound, {before.Xp, before.XpMax}, {after.Xp, after.XpMax});
    count(*_food, 0.4f, EntityType::Food, _coinCounterSound, {before.Food, food}, {after.Food, food});
    count(*_iron, 0.8f, EntityType::Iron, _coinCounterSound, {before.Iron, iron}, {after.Iron, iron});
    count(*_recruits, 1.2f, EntityType::Recruits, "", {before.Recruits, recruits}, {after.Recruits, recruits});
    BehaviourExtension::StartTask(*this, RevealRewards(), {_animationTag});
}

Routine BattleResultsViewController::RevealRewards() {
    const engine::Handle<AnimatedRewardsList> lists[] = {_itemsCollectedList, _heroesCollectedList};
    // Registered before the first wait, so that a skip during it still ends with the tiles shown.
    // The handles are copied in and tested, so the finalizer needs neither the view nor live
    // widgets.
    Task::Current().AddFinalizer([lists, skip = _skipAnimationsButton] {
        for (const auto& list : lists) {
            if (!list) continue;
            list->FinalizeAnimations();
            list->RevealAllItemsInstantly(true, false);
        }
        if (skip) skip->Owner().SetActive(false);
    });
    // Equal to the delay of the last gauge, so the tiles do not start ahead of it.
    co_yield WaitForUnscaledSeconds(1.2f);
    // One list after the other: the heroes start when the items are done.
    for (const auto& list : lists) {
        list->AnimateRewards();
        while (list->AnimatingRewards()) co_yield NextFrame{};
    }
    co_yield WaitForUnscaledSeconds(0.5f);  // for the last tile's pop
}

// Killing is enough, because the finalizer of RevealRewards shows the remaining tiles and hides
// the skip button.
void BattleResultsViewController::FinalizeAnimations() { TaskManager::KillAllWithTag(_animationTag); }

}  // namespace morvik
