/*
 * Guides a new player through the first session by keeping the progress in step with a scripted
 * story. StartTutorial hands out recipes, their costs and heroes; after that PostApply reacts to
 * the operations the player makes, and OnStep to the steps of the flow. Both complete map levels,
 * add heroes or report kills that the script stands in for. The completed flags are saved with the
 * state; they keep gifts from being given twice and decide which free actions IsModifierEnabled
 * still grants.
 */
#include "rules/battle/board/records/element_type.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/forge_state.h"
#include "rules/model/base/production/recipes.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/heroes/configuration/hero_ascension_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorial_records.h"

namespace morvik {

MODEL_MEMBERS(OnboardingTutorialState) = {
    MEMBER(SkipTimersCompleted),     MEMBER(HeroDailySummonCompleted), MEMBER(WeaponDailySummonCompleted),
    MEMBER(EpicHeroSummonCompleted), MEMBER(CollectIronCompleted),     MEMBER(PrepareForAscensionCompleted),
    MEMBER(SkippedTimers),
};

void OnboardingTutorialState::StartTutorial() {
    ResumableTutorialState::StartTutorial();
    TeachFirstRecipes();
    GiveAscensionCost();
    for (const char* heroId : {"drone_operator", "communications_operator", "shotgun_guy"}) {
        _progress->Heroes->AddTutorialHero(heroId, 1);
    }
}

// With what one unit of each costs.
void OnboardingTutorialState::TeachFirstRecipes() {
    // The first entry of each table is the one taught, so reordering the recipes changes the
    // tutorial. Unapply below is the cost in reverse: the player receives what the first training
    // and the first crafting will take.
    const TrainingCampRecipe& training = *_progress->Config->TrainingCamp->Recipes.GetAt(0).Value;
    const ForgeRecipe& crafting = *At(_progress->Config->Forge->Recipes, 0);
    _progress->TrainingCampRecipes->Learn(training.Id);
    _progress->ForgeRecipes->Learn(crafting.ItemId);
    training.TrainingCost.Unapply(*_progress);
    crafting.CraftingCost.Unapply(*_progress);
}

void OnboardingTutorialState::GiveAscensionCost() {
    const LogicConfiguration& config = *_progress->Config;
    const HeroConfiguration& hero = config.Battle->GetHeroConfig(NewHeroId);
    const HeroAscensionRecipe& recipe =
        config.HeroAscension->GetHeroAscensionRecipe(hero, HeroDefinition::BasicHeroWithId(NewHeroId));
    CompositeCost cost;
    // Only the items are taken from the recipe, for the element of this hero. The food is the
    // tutorial's own sum, to go with the CheapFoodCostAscension that IsModifierEnabled grants.
    cost.ItemToCount = recipe.CostByElement(hero.Element).ItemToCount;
    cost.Food = HeroAscensionRecipe::TutorialFoodCost;
    cost.Unapply(*_progress);
}

void OnboardingTutorialState::CompleteTutorial() {
    // The base is named on purpose: the StartTutorial of this class would hand out recipes, costs
    // and heroes to a player who is already done.
    ResumableTutorialState::StartTutorial();  // one that was skipped cannot begin later
    ResumableTutorialState::CompleteTutorial();
    // With the flags set, the free daily hero summon and the free timers end, and OnSummon no
    // longer takes a daily summon for a step of the tutorial.
    SkipTimersCompleted = true;
    HeroDailySummonCompleted = true;
    WeaponDailySummonCompleted = true;
    EpicHeroSummonCompleted = true;
    CollectIronCompleted = true;
}

bool OnboardingTutorialState::IsModifierEnabled(GameLogicModifier modifier) const {
    using enum GameLogicModifier;
    // Only the first two run out, each with its flag. The others hold whenever this is asked, and
    // a modifier not named here is off.
    switch (modifier) {
        case FreeDailyHeroSummon: return !HeroDailySummonCompleted;
        case FreeSkipTimers: return !SkipTimersCompleted;
        case FreeDailyWeaponSummon:
        case FreeEpicHeroSummon:
        case FreeBattle:
        case FreeBattleContinue:
        case FreeTraining:
        case FreeCrafting:
        case CheapFoodCostAscension: return true;
        default: return false;
    }
}

// ---- the player's own operations ----

void OnboardingTutorialState::PostApply(const Operation& operation) {
    constexpr int32_t freeSkips = 8;
    // True means that the operation is dealt with. On false the switch below goes on, so summons,
    // level-ups, battles and timers are treated alike on all servers.
    if (!_progress->Config->HouseRules && PostApplyElsewhere(operation)) return;
    switch (operation.OperationType()) {
        case OperationType::PurchaseProduct:
            // The casts in this switch are unchecked and rely on the type: each case must name the
            // class that belongs to it.
            return OnSummon(static_cast<const PurchaseProductOperation&>(operation).ProductId);
        // While he is guided the clock stands still: what takes no time is there at once.
        case OperationType::CreateBuilding: return _progress->Base->CatchUp();
        case OperationType::UpgradeBuilding:
            // Runs for every slot, while only the stronghold completes a level.
            _progress->Base->CatchUp();
            if (static_cast<const UpgradeBuildingOperation&>(operation).Slot == "stronghold") CompleteLevelIfCurrent(1);
            return;
        case OperationType::LevelUpHero: return CompleteLevelIfCurrent(2);
        case OperationType::StartPveBattle: {
            const auto& start = static_cast<const StartPveBattleOperation&>(operation);
            // The battle must exist by now, because its team is replaced.
            if (start.LevelId.Index == 3) PrepareForAscension(start.MainTeamIndex);
            return;
        }
        case OperationType::SkipBuildingTimer:
            // Counted before it is compared: the eighth skip sets the flag, and the ninth is no
            // longer free.
            if (++SkippedTimers >= freeSkips) SkipTimersCompleted = true;
            return;
        case OperationType::CollectResources: {
            // The first hero is collected before: he must not spend what the mine is to give.
            const std::string& slot = static_cast<const CollectResourcesOperation&>(operation).Slot;
            const BuildingState* building = _progress->Base->TryGetBuildingState(slot);
            // A slot where no building is found counts as the mine, too, so the step cannot get
            // stuck on it.
            if (!building || building->Config->ProductionType == ResourceType::Iron) CollectIronCompleted = true;
            return;
        }
        default: return;
    }
}

// Other servers leave what takes no time to their next look, and take any collection for that of the mine.
bool OnboardingTutorialState::PostApplyElsewhere(const Operation& operation) {
    switch (operation.OperationType()) {
        // Nothing to do, but it must answer true: otherwise PostApply would go on to its CatchUp.
        case OperationType::CreateBuilding: return true;
        case OperationType::UpgradeBuilding:
            if (static_cast<const UpgradeBuildingOperation&>(operation).Slot == "stronghold") CompleteLevelIfCurrent(1);
            return true;
        case OperationType::CollectResources: CollectIronCompleted = true; return true;
        default: return false;
    }
}

// The daily summon gives a hero first, then a weapon.
void OnboardingTutorialState::OnSummon(const std::string& productId) {
    const LotteryConfiguration& lottery = _progress->Config->Shop->Lottery;
    // The first daily summon sets the hero's flag, the second the weapon's and completes level 0.
    // A third one matches neither and changes nothing.
    if (productId == lottery.DailySummonId && !HeroDailySummonCompleted) {
        HeroDailySummonCompleted = true;
    } else if (productId == lottery.DailySummonId && !WeaponDailySummonCompleted) {
        WeaponDailySummonCompleted = true;
        CompleteLevelIfCurrent(0);
    } else if (productId == lottery.EpicHeroSummonId) {
        EpicHeroSummonCompleted = true;
    }
}

// Makes up for the levels that the story has won: their loot, and a hero who is ready to ascend. She fights as such in
// the battle that has just begun. Only her ascension tells the power of the defence team.
void OnboardingTutorialState::PrepareForAscension(int32_t mainTeamIndex) {
    // The battle can be started again, but the loot below is given once.
    if (PrepareForAscensionCompleted) return;
    const Heroes& heroes = *_progress->Heroes;
    for (const auto& [ownedId, hero] : heroes.OwnedIdToHeroDefinitions) {
        // The same hero may be owned more than once. Only one who stands in a main team is raised,
        // and the loop ends with the first.
        if (hero->HeroDefinition.Id != NewHeroId || !heroes.IsInMainTeam(ownedId)) continue;
        hero->HeroDefinition.Level = NewHeroLevelForAscension;
        break;
    }
    // Has to follow the new level: the team was put together when the battle began, with the hero
    // as she was then.
    _progress->Battling->BattleData->OwnTeam = heroes.GetTeamData(heroes.GetMainTeam(mainTeamIndex));
    _progress->AddFood(2077, false);
    _progress->AddIron(1684, false);
    _progress->AddXp(116);
    _progress->AddRecruits(2, false);
    _progress->AddItem(InventoryConfiguration::MilitaryBootsItemId, 2);
    PrepareForAscensionCompleted = true;
}

// The index counts from 0 within the normal levels of the first season. The weapon summon
// completes 0, the stronghold's upgrade 1 and the hero's level-up 2.
void OnboardingTutorialState::CompleteLevelIfCurrent(int32_t seasonIndex) {
    const auto& levels = _progress->Config->Map->Levels(MapSeasons::Season1, LevelDifficultyMode::Normal);
    _progress->Map->CompleteLevel(At(levels, seasonIndex)->Id, false);
}

// ---- the steps of the flow ----

void OnboardingTutorialState::OnStep(const std::string& completedStepId, const std::string& nextStepId) {
    // Steps are told apart by their text alone, so an id renamed in the flow must be renamed here,
    // too.
    if (nextStepId == "newhero_start_team_edit" || nextStepId == "open_roster") AddHeroIfMissing(1);
    if (nextStepId == "open_roster_upgrade") AddHeroIfMissing(NewHeroLevelForAscension);
    // Six, six and four: sixteen kills when each of the three battles is completed once.
    if (completedStepId == "battle_1_1" || completedStepId == "battle_1_2") ReportBeatenThugs(6);
    if (completedStepId == "battle_1_3") ReportBeatenThugs(4);
}

void OnboardingTutorialState::AddHeroIfMissing(int32_t level) {
    const bool isThere = GLH::Any(_progress->Heroes->OwnedIdToHeroDefinitions.Values(), [&](const auto& owned) {
        const HeroDefinition& hero = owned->HeroDefinition;
        // The match is exact. A hero at level 1 does not count when the level for the ascension is
        // asked for, nor does one who has already ascended, and another is added. Repeating a step
        // with the hero unchanged adds none.
        return hero.Id == NewHeroId && hero.Level == level && hero.AscensionLevel == 1;
    });
    if (!isThere) _progress->Heroes->AddTutorialHero(NewHeroId, level);
}

// The scripted battles are not played by the rules, yet count for the missions.
void OnboardingTutorialState::ReportBeatenThugs(int32_t count) {
    EnemiesByElement kills;
    // One entry per enemy, the same id `count` times, as the kills are counted by the length of
    // the list.
    kills.Add(ElementType::Red, std::vector<std::string>(static_cast<size_t>(count), "brutish_thug_pistol_red"));
    _progress->Missions->ProcessEvent(PveBattleFinishedMissionEvent(true, {}, 0, {}, std::move(kills), 0));
}

}  // namespace morvik
