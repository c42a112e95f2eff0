/*
 * Raises a new GameProgress to the middle of the game through the game's own operations and state
 * methods, and later lets a rival keep up. Both MakeVeteran and MakeRival begin with tutorials,
 * name, level and base, then collect heroes and weapons, stock up, win provinces and form teams.
 * The order matters: rosters are widened for what has been collected, and a team can only be
 * picked from heroes that are owned. Random choices draw on the caller's IRandom, so the order of
 * the draws is part of the result.
 */
#include "server/population/careers.h"

#include <algorithm>
#include <span>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/sample_teams.h"
#include "rules/configuration/legal_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/teams/team_operations.h"
#include "rules/model/weapons/weapon_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "rules/tutorial/tutorial_operations.h"
#include "rules/tutorial/tutorial_records.h"
#include "rules/tutorial/tutorials_state.h"
#include "server/population/line_ups.h"

namespace morvik {

namespace {

// Handed out before the base grows. StockUp settles the balance afterwards, so it doesn't add to
// Career::Gems.
constexpr int32_t GemsForBuilding = 5000;
constexpr int32_t RivalTeams = 6;
constexpr int32_t WeakerByPercent = 8;  // each of a rival's teams than the one before
constexpr int32_t LevelsApart = 5;

// Goes through the enum's own table, so a new entry is completed without a change here. Complete
// must have a field Tutorial of type Lesson.
template <class Lesson, class Complete>
void CompleteAll(GameProgress& player) {
    for (const auto& entry : EnumTableOf(Lesson()).Entries()) {
        Complete operation;
        operation.Tutorial = static_cast<Lesson>(entry.Value);
        if (operation.Tutorial != Lesson::None) player.Apply(operation);
    }
}

// Adds the difference to the wanted amount, which is negative if more is in store. It divides
// before it multiplies: a capacity of 1250 at 70 percent gives 12 * 70 = 840.
void FillStores(GameProgress& player, int32_t percent) {
    for (const ResourceType type : {ResourceType::Food, ResourceType::Iron, ResourceType::Recruits}) {
        player.AddResource(type,
                           player.Base->GetStorageCapacity(type) / 100 * percent - player.GetResourceAmount(type));
    }
}

// On each free slot the kind of which the base has the fewest.
void BuildOnFreeSlots(GameProgress& player) {
    const BaseConfiguration& base = *player.Config->Base;
    for (const std::string& slot : base.Slots.Keys()) {
        if (!player.Base->IsSlotFree(slot) || !player.Base->IsSlotUnlocked(slot)) continue;
        // Filled anew for each slot, because the building before may have used up the stores, and
        // CanCreateBuilding is asked right after.
        FillStores(player, 100);
        auto kinds = base.GetAvailableBuildingConfigurationsForSlot(slot);
        std::erase_if(
            kinds, [&](auto* kind) { return player.Base->CanCreateBuilding(kind->Type, slot) != OperationResult::Ok; });
        if (kinds.empty()) continue;
        const auto count = [&](auto* kind) { return player.Base->GetBuildings(kind->Type, true).size(); };
        CreateBuildingOperation create;
        // Of equal counts the first kind wins. The count is taken afresh for each slot, so what
        // was just built weighs in and the kinds even out.
        create.Type = (*std::ranges::min_element(kinds, {}, count))->Type;
        create.Slot = slot;
        player.Apply(create);
        SkipBuildingTimerOperation skip;
        skip.Slot = slot;
        if (player.Base->GetBuildingState(slot).BuildingTimer().CanSkip()) player.Apply(skip);
        player.Base->CatchUp();  // for what is built in no time
    }
}

// The stronghold grows first, and what the rules then allow is built and raised in two rounds.
// Levels stop at the building's own maximum and never go down, so the second round only lifts what
// is still below its target.
void GrowBase(GameProgress& player, int32_t stronghold) {
    const auto grow = [&](const std::string& slot, int32_t level) {
        const BuildingState& building = player.Base->GetBuildingState(slot);
        level = std::min(level, player.Config->Base->Buildings.Item(building.TypeOfBuilding()).MaxLevel);
        for (int32_t left = level - building.Level; left > 0; left--) player.Base->IncreaseBuildingLevel(slot);
    };
    grow(BaseConfiguration::StrongholdSlot, stronghold);
    for (int32_t round = 0; round < 2; round++) {  // new rules may make something too dear for small stores
        BuildOnFreeSlots(player);
        int32_t built = 0;
        // Targets take turns, one to three below the stronghold: for 10 they are 9, 8, 7, 9 and so
        // on. The keys are copied into a list before the buildings are changed.
        for (const std::string& slot : player.Base->Buildings.Keys().ToList()) grow(slot, stronghold - 1 - built++ % 3);
    }
    FillStores(player, 70);
}

// Up to four stars every other one is fully grown; the rest are there to be worked on.
void CollectHeroesAndWeapons(GameProgress& player) {
    // The counter moves only for heroes of up to four stars that are no costumes, as the
    // conditions before it cut the expression short. So the first of them is fully grown, the
    // second not, and rarer ones in between don't upset the turns.
    const BattleConfiguration& battle = *player.Config->Battle;
    int32_t count = 0;
    for (const auto& hero : battle.Heroes.Values()) {
        if (!hero->IsCostume())
            player.Heroes->AddHero(hero->Id, std::nullopt, false, hero->Rarity <= 4 && count++ % 2 == 0);
    }
    for (const auto& weapon : battle.Weapons.Values()) {
        if (weapon->Id != TeamMemberDefinition::DefaultWeaponId)
            player.Weapons->AddWeapon(weapon->Id, std::nullopt, false);
    }
}

// Nobody levels all heroes alike.
void CollectRivalHeroes(GameProgress& player, int32_t teamPower, IRandom& random) {
    for (int32_t i = 0; i < RivalTeams; i++) {
        // For a team power of 4000 the six teams aim at 4000, 3680, 3360, 3040, 2720 and 2400.
        const int32_t power = teamPower * (100 - i * WeakerByPercent) / 100;
        for (HeroDefinition hero : TeamOfPower(*player.Config, power, random).HeroDefinitions) {
            const int32_t levels = random.NextInt(LevelsApart);
            // Shifts the level by 0 to 4, upwards only below level 5. So level 5 can drop to 1 but
            // no further, and level 4 can rise to 8.
            hero.Level += hero.Level < LevelsApart ? levels : -levels;
            const std::string ownedId = player.Heroes->AddHero(hero.Id, std::nullopt, false, false);
            // AddHero makes a hero of its own reckoning; the whole definition is replaced by the
            // one chosen for this power.
            player.Heroes->OwnedIdToHeroDefinitions.Item(ownedId)->HeroDefinition = hero;
        }
    }
}

// One of the common catalogue, half grown or less.
void AddRivalWeapon(GameProgress& player, ElementType element, int32_t rarity, IRandom& random) {
    std::vector<std::string> fitting;
    for (const auto& weapon : player.Config->Battle->Weapons.Values()) {
        const bool common = !weapon->IsTrainer && weapon->Origin.empty() && !weapon->Stats.Empty();
        if (common && weapon->Element == element && weapon->Rarity == rarity) fitting.push_back(weapon->Id);
    }
    // A configuration without a fitting weapon is no error: the rival just gets none for this
    // call.
    if (fitting.empty()) return;
    const std::string& id = fitting[random.NextInt(static_cast<int32_t>(fitting.size()))];
    const std::string ownedId = player.Weapons->AddWeapon(id, std::nullopt, false);
    const WeaponLevelUpConfiguration& levelUp = *player.Config->WeaponLevelUp;
    WeaponDefinition& weapon = player.Weapons->OwnedIdToWeaponDefinitions.Item(ownedId)->WeaponDefinition;
    // Ascends once at most: a maximum of 4 is clamped to 2, which draws 0 or 1, and a maximum of 1
    // always draws 0. This has to come before the level, whose limit depends on the ascension;
    // with a MaxLevel of 20 the next line adds 0 to 19.
    weapon.AscensionLevel += random.NextInt(std::clamp(levelUp.MaxAscensionLevel(rarity) - 1, 1, 2));
    weapon.Level += random.NextInt(levelUp.GetConfig(rarity, weapon.AscensionLevel).MaxLevel);
}

// For each hero of the first team one as rare as the hero, or nearly; and plain ones for whoever steps in.
void CollectRivalWeapons(GameProgress& player, IRandom& random) {
    for (const HeroDefinition& hero : player.Heroes->GetTeamData(BestLineUp(player)).HeroDefinitions) {
        const HeroConfiguration& bearer = player.Config->Battle->GetHeroConfig(hero.Id);
        // A hero of three stars gets a weapon of three or two, one of a single star always one of
        // one.
        const int32_t rarity = std::max(1, bearer.Rarity - random.NextInt(2));
        AddRivalWeapon(player, bearer.Element, rarity, random);
    }
    using enum ElementType;
    for (const ElementType element : {Red, Green, Blue, Yellow, Purple}) {
        for (const int32_t rarity : {1, 1, 2}) AddRivalWeapon(player, element, rarity, random);
    }
    // Levels were written straight into the definitions, so the score is brought up to date after
    // the last of them.
    player.Heroes->UpdateWarScore();
}

// Leaves at least 30 places free: 120 owned with a cap of 100 add 50, and with a cap of 200
// nothing. An expansion is never lowered.
void MakeRoomInRosters(GameProgress& player) {
    const auto room = [](int32_t owned, int32_t cap) { return std::max(0, owned + 30 - cap); };
    ProgressionState& progression = *player.Progression;
    progression.HeroRosterCapExpansion +=
        room(player.Heroes->OwnedIdToHeroDefinitions.Count(), progression.HeroRosterCap());
    progression.WeaponRosterCapExpansion +=
        room(player.Weapons->OwnedIdToWeaponDefinitions.Count(), progression.WeaponRosterCap());
}

// Puts the same team on every main slot, with battle items filled up to four in the order of the
// configuration. For a new player it runs after StockUp, which hands out items of that type.
void FormTeams(GameProgress& player, TeamDefinition team) {
    for (const auto& item : player.Config->Inventory->Items.Values()) {
        if (item->ItemType() == ItemType::Battle && team.BattleItemIds.size() < 4)
            team.BattleItemIds.push_back(item->Id);
    }
    UpdateMainTeamsOperation update;
    update.Teams.assign(player.Heroes->MainTeamsCount, team);
    player.Apply(update);
}

// Tutorials are completed before anything else is applied. The level is capped because the loop
// could never reach one above the maximum; each turn adds what the next level requires.
void BeginCareer(GameProgress& player, const Career& career) {
    CompleteAllTutorials(player);
    player.AcceptedTermsLastVersion = player.Config->Legal->TermsOfServiceCurrentVersion;
    player.Profile->UpdateName(career.Name);
    const int32_t level = std::min(career.Level, player.Progression->MaxXpLevel());
    while (player.Progression->XpLevel < level) player.AddXp(player.Progression->NextXpLevelConfiguration().RequiredXp);
    player.AddGold(GemsForBuilding);
    GrowBase(player, career.Stronghold);
}

void StockUp(GameProgress& player, const Career& career, int32_t itemsOfEachKind) {
    MakeRoomInRosters(player);
    DonateOperation supplies;
    // Only the difference is asked for: with 4200 left and 5000 wanted that is 800, with 500
    // wanted it is -3700.
    supplies.Gems = career.Gems - player.Gold;
    supplies.ItemCount = itemsOfEachKind;
    for (const auto& item : player.Config->Inventory->Items.Values()) {
        const bool special = item->ItemType() == ItemType::PiggyBankBag || item->ItemType() == ItemType::EventBattle;
        if (!special) supplies.ItemIds.push_back(item->Id);
    }
    player.Apply(supplies);
}

// Each application of the one conquest operation takes the next province, so zero provinces leave
// the map as it is. The teams come after that, and the state is then caught up to its own time.
void FinishCareer(GameProgress& player, const Career& career, TeamDefinition team) {
    DonateOperation conquest;
    conquest.NextProvince = true;
    for (int32_t i = 0; i < career.Provinces; i++) player.Apply(conquest);

    FormTeams(player, std::move(team));
    player.CatchUp(player.Time);
    player.PollPendingEvents();
}

// Uses the main defense team without its battle items. Both callers form the main teams first.
void DefendInWars(GameProgress& player) {
    UpdateAllianceWarDefenseTeamOperation defend;
    defend.Team = player.Heroes->GetMainDefenseTeam();
    defend.Team.BattleItemIds.clear();
    player.Apply(defend);
}

// Two of the five carry a weapon, and one of them a simple one: there is still something to improve.
void ArmLightly(const GameProgress& player, TeamDefinition& team) {
    // Only the first member keeps the weapon it came with. The team needs two members at least, as
    // at(1) throws otherwise.
    constexpr int32_t SimpleWeaponCost = 2;
    for (TeamMemberDefinition& member : std::span(team.TeamMembers).subspan(1))
        member.OwnedWeaponId = TeamMemberDefinition::DefaultWeaponId;
    TeamMemberDefinition& second = team.TeamMembers.at(1);
    const ElementType element =
        player.Config->Battle->GetHeroElement(*player.Heroes->GetOwnedHeroDefinition(second.OwnedHeroId));
    // With a maximum of 60 the limit is 58, but never less than the team costs already: at 59 it
    // stays 59. The others must have been disarmed by now, or their weapons would count too.
    const int32_t allButSimple = player.Progression->MaxTeamCost() - SimpleWeaponCost;
    second.OwnedWeaponId = player.Weapons->FindBestWeaponForElement(
        element, team, nullptr, nullptr, std::max(allButSimple, player.Heroes->GetTeamCost(team)));
}

}  // namespace

void CompleteAllTutorials(GameProgress& player) {
    CompleteAll<TutorialType, CompleteTutorialOperation>(player);
    CompleteAll<SimpleTutorialType, CompleteSimpleTutorialOperation>(player);
    // A flow that was never begun can begin, completed or not.
    for (const auto& entry : EnumTableOf(TutorialType()).Entries()) {
        const auto flow = static_cast<TutorialType>(entry.Value);
        if (flow == TutorialType::None) continue;
        // Flows whose state is not resumable are passed over. The qualified call runs the base
        // class's own StartTutorial, even where a flow overrides it.
        if (auto* record = dynamic_cast<ResumableTutorialState*>(&player.Tutorials->GetTutorialState(flow)))
            record->ResumableTutorialState::StartTutorial();
    }
}

// Assigns into the existing object, so pointers to it stay good, but its contents start from
// nothing. Init must follow before the two operations are applied, since they work on the
// tutorials of this player.
void ForgetLaterTutorials(GameProgress& player) {
    *player.Tutorials = TutorialsState();
    player.Tutorials->Init(player, true);
    for (const TutorialType flow : {TutorialType::Onboarding, TutorialType::MiniGamesTutorial}) {
        CompleteTutorialOperation operation;
        operation.Tutorial = flow;
        player.Apply(operation);
    }
}

void MakeVeteran(GameProgress& player) {
    const Career career{.Name = "Old Hand", .Level = 25, .Stronghold = 10, .Provinces = 6, .Gems = 5000};
    BeginCareer(player, career);
    CollectHeroesAndWeapons(player);
    StockUp(player, career, 20);
    TeamDefinition team = player.Heroes->GetBestPvpEventDefenseTeam("", "");
    // Has to happen before FinishCareer, which copies this team to all main slots.
    ArmLightly(player, team);
    FinishCareer(player, career, std::move(team));
}

// The heroes come before the weapons, because CollectRivalWeapons looks at the first team to
// choose elements and rarities. BestLineUp is asked again at the end, when those weapons can be
// carried.
void MakeRival(GameProgress& player, const Career& career, int32_t teamPower, IRandom& random) {
    BeginCareer(player, career);
    CollectRivalHeroes(player, teamPower, random);
    CollectRivalWeapons(player, random);
    StockUp(player, career, 3);
    FinishCareer(player, career, BestLineUp(player));
    DefendInWars(player);
}

// Each round gives every hero one GrowHero step, then picks and measures the best team afresh, so
// the power may end somewhat above the target. The loop also stops when a round has grown nobody;
// only then can the rival still be behind and get new heroes. Each call adds experience for one
// level at most.
void GrowRival(GameProgress& player, int32_t teamPower, IRandom& random) {
    const auto isBehind = [&] { return player.Heroes->GetTeamPower(BestLineUp(player)) < teamPower; };
    for (bool grown = true; grown && isBehind();) {
        grown = false;
        for (const auto& owned : player.Heroes->OwnedIdToHeroDefinitions.Values())
            grown |= GrowHero(*player.Config, owned->HeroDefinition);
    }
    if (isBehind()) {
        CollectRivalHeroes(player, teamPower, random);
        CollectRivalWeapons(player, random);
        MakeRoomInRosters(player);
    }
    if (player.Progression->XpLevel < player.Progression->MaxXpLevel())
        player.AddXp(player.Progression->NextXpLevelConfiguration().RequiredXp);
    FormTeams(player, BestLineUp(player));
    DefendInWars(player);
    player.PollPendingEvents();
}

}  // namespace morvik
