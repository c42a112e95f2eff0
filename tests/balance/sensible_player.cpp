/*
 * Plays the game as one simulated person in a server's world, on a clock that moves only when the
 * code adds to _now, and notes the course of it in _life. Live goes from visit to visit; each one
 * collects, builds, grows the team, spends energy and meets other players. Changes to the game go
 * through Do or Try as operations, and the decisions between them are read from State(). An
 * operation starts a battle, which is then played out on the state's own data and settled by
 * another operation. Sample battles for the statistics run beside all this and cost neither energy
 * nor time.
 */
#include "tests/balance/sensible_player.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battle_result.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/sample_battles.h"
#include "rules/battle/modes/sample_teams.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_operations.h"
#include "rules/map/map_state.h"
#include "rules/map/province_configuration.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/production_operations.h"
#include "rules/model/base/production/training_camp_state.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/hero_operations.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/teams/team_operations.h"
#include "rules/model/weapons/weapon_operations.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/raid_season_operations.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/social/alliance/titan_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_operations.h"
#include "server/alliance/alliances.h"
#include "server/alliance/titans/titans.h"
#include "server/alliance/war/wars.h"
#include "server/population/careers.h"
#include "server/pvp/raids.h"
#include "server/quests/quest_calendar.h"

namespace morvik {

namespace {

constexpr int64_t Hour = 3600;
// The four pauses add up to 24 hours, 4 + 5 + 3 + 12; the time spent in battles comes on top of
// that.
constexpr int64_t HoursBetweenVisits[] = {4, 5, 3, 12};
constexpr int32_t DefeatsBeforeFarming = 2;  // in a row
constexpr int32_t BattlesOfFarming = 5;
constexpr ptrdiff_t LevelsBackWhenFarming = 6;
constexpr int32_t TriesOfALevel = 5, TriesOfAnEvent = 20;
constexpr int32_t TitanSeconds = 100, TurnsAgainstTitan = 24, ActionsAgainstTitan = 26;  // of ninety seconds

// Measured in the running game: 2.9 seconds for a move and 1.2 for a special. A person thinks two, and one.
int64_t SecondsOf(const BattleData& battle) {
    // The list of actions holds moves and specials together, so whatever exceeds the number of
    // turns is counted as specials.
    const int64_t turns = battle.Logic->CurrentTurn, casts = std::ssize(battle.BattleActions) - turns;
    // In tenths of a second to stay with whole numbers: 2.9 + 2 makes 49 and 1.2 + 1 makes 22.
    // Twenty turns with ten specials give (980 + 220) / 10 = 120, and with the fixed 25 that is
    // 145 seconds.
    return 25 + (turns * 49 + casts * 22) / 10;
}

// Builds an operation with one field set. The type comes from the member pointer alone, because
// type_identity_t keeps the value out of the deduction; so a value that merely converts to the
// field's type will do. T is the class that declares the member, which matters if a field is ever
// moved to a base class.
template <class T, class Value>
T With(Value T::*member, std::type_identity_t<Value> value) {
    T operation;
    operation.*member = std::move(value);
    return operation;
}

}  // namespace

// The server asks this object for the time, so adding to _now is all it takes to let hours pass in
// its world.
SensiblePlayer::SensiblePlayer(int32_t seed, Hand hand)
    : _hand(hand),
      _server({.PlayersFolder = _folder.Path,
               .ConfigurationFolder = "assets/rules",
               .Now = [this] { return _now; },
               .Seed = seed}) {
    // The tutorials are completed on the bare state, before the world takes it over as a player's.
    const std::shared_ptr<GameProgress> state = _server.World().NewState();
    CompleteAllTutorials(*state);
    _player = &_server.World().AddPlayer(state);
}

// Gives back the operation's result and lets its exceptions through. It suits steps that have to
// succeed, and those whose result is more than Ok or not.
template <class T>
OperationResult SensiblePlayer::Do(T operation) {
    return _server.World().Play(*_player, std::make_shared<T>(std::move(operation)));
}

// False for a GameLogicException and also for any result but Ok; other exceptions still end the
// run. Loops of the form while (Try(...)) depend on this, as they repeat an operation until the
// rules refuse it. A won battle yields BattleVictory instead of Ok, which is why FinishBattle goes
// through Do.
template <class T>
bool SensiblePlayer::Try(T operation) {
    try {
        return Do(std::move(operation)) == OperationResult::Ok;
    } catch (const GameLogicException&) {
        return false;
    }
}

// ---- at the base ----

void SensiblePlayer::CollectEverything() {
    // The keys are copied into a list first, because the operations change the very state that is
    // being walked through. The same holds for the tracks and the wanted missions below.
    for (const std::string& slot : State().Base->Buildings.Keys().ToList()) {
        if (State().Base->GetBuildingState(slot).TypeOfBuilding() == BuildingType::TrainingCamp) {
            Try(With(&CollectTrainedHeroesOperation::Slot, slot));
        } else {
            Try(With(&CollectResourcesOperation::Slot, slot));
        }
    }
    for (const std::string& track : State().Missions->MissionTracks.Keys().ToList()) {
        // One track can have several rewards waiting. Try stands in the condition so that a
        // refusal ends the loop instead of repeating the same request for ever.
        while (State().Missions->CanCollectMissionRewards(track) == OperationResult::Ok &&
               Try(With(&CollectMissionRewardsOperation::TrackId, track))) {
        }
    }
    // Each mission is looked up again by its id, since collecting an earlier one may have changed
    // the collection.
    for (const std::string& id : State().Missions->WantedMissions.Keys().ToList()) {
        const auto* mission = State().Missions->WantedMissions.TryGetValue(id);
        if (mission && (*mission)->CanCollectRewards)
            Try(With(&CollectWantedMissionRewardsOperation::Id, (*mission)->Id));
    }
    for (const Province& province : _life.Provinces) {
        if (province.Day > 0 && State().Map->CanClaimProvinceCompletionRewards(province.Id))
            Try(With(&CollectProvinceCompletionRewardsOperation::ProvinceId, province.Id));
    }
}

// Upgrades what stands on the slot, or, if it is free, goes through the kinds of building that the
// slot admits. A refusal is no error here: the slot simply waits for a later call.
void SensiblePlayer::BuildOn(const std::string& slot) {
    if (!State().Base->IsSlotFree(slot)) {
        if (State().Base->GetBuildingState(slot).CanBeUpgraded() == OperationResult::Ok)
            Try(With(&UpgradeBuildingOperation::Slot, slot));
        return;
    }
    for (const BuildingConfiguration* kind : State().Config->Base->GetAvailableBuildingConfigurationsForSlot(slot)) {
        // Asked anew for each kind, so that the answer takes into account what the previous round
        // has built.
        if (State().Base->CanCreateBuilding(kind->Type, slot) != OperationResult::Ok) continue;
        CreateBuildingOperation create = With(&CreateBuildingOperation::Slot, slot);
        create.Type = kind->Type;
        Try(create);
    }
}

// The watchtower, which opens the outposts; the headquarters; else what is new or lowest.
void SensiblePlayer::Build() {
    // Whatever is asked for first has first claim on the resources, so this order is the player's
    // order of priorities.
    if (!State().Base->GetWatchtower()) BuildOn("watchtower");
    BuildOn(BaseConfiguration::StrongholdSlot);
    std::vector<std::string> slots = State().Config->Base->Slots.Keys().ToList();
    // A free slot counts as level 0 and comes before all that is built: levels 3, none and 1 are
    // visited as none, 1, 3. Equal levels keep the order of the configuration.
    std::ranges::stable_sort(slots, {}, [&](const std::string& slot) {
        const BuildingState* building = State().Base->TryGetBuildingState(slot);
        return building ? building->Level : 0;
    });
    for (const std::string& slot : slots) BuildOn(slot);
}

void SensiblePlayer::Train() {
    for (const std::string& slot : State().Base->Buildings.Keys().ToList()) {
        // A refused operation has the state read anew.
        const auto camp = [&] { return dynamic_cast<const TrainingCampState*>(&State().Base->GetBuildingState(slot)); };
        // The cast gives null for every building that is not a training camp.
        if (!camp()) continue;
        // Finished research is taken out first, so that the camp can be given new work in the same
        // call.
        if (camp()->CanFinishResearchRecipe() == OperationResult::Ok)
            Try(With(&FinishTrainingCampResearchOperation::SlotId, slot));
        // Both loops pass over a busy camp, so research, which comes first, has precedence over
        // training. It goes from the common recipe upwards, while training below begins with the
        // elite one.
        for (const std::string recipe : {"training_common", "training_uncommon", "training_rare", "training_elite"}) {
            if (camp()->IsBusy() || camp()->CanResearch(recipe) != OperationResult::Ok) continue;
            StartTrainingCampResearchOperation research;
            research.SlotId = slot;
            research.RecipeId = recipe;
            Try(research);
        }
        for (const std::string recipe : {"training_elite", "training_uncommon", "training_common"}) {
            if (camp()->IsBusy() || camp()->CanTrain(recipe) != OperationResult::Ok) continue;
            StartTrainingCampTrainingOperation train;
            train.SlotId = slot;
            train.RecipeId = recipe;
            if (!Try(train)) continue;
            ChangeTrainingCampTrainingAmountOperation more;
            more.SlotId = slot;
            more.Change = TrainingAmountChange::Increment;
            // Raises the amount of the training just started one step at a time, until the rules
            // refuse or twenty steps are done.
            for (int32_t i = 0; i < 20 && Try(more); i++) {
            }
        }
    }
}

// Gems go into heroes only; every token is used.
void SensiblePlayer::Summon() {
    if (State().Shop->CanPlayDailyFreeSummon()) Try(PlayFreeLotteryOperation());
    for (const std::string product :
         {"lottery_season_2", "lottery_token_zombies_badges", "lottery_token_event_badges",
          "lottery_token_mercenary_badges", "lottery_token_allops_badges", "lottery_token_masterwork_badges",
          "lottery_token_assassin_badges", "lottery_legends_default", "lottery_featured_musicevent_1",
          "lottery_featured_monsterisland_1", "lottery_featured_zombie_1", "lottery_costume_1", "lottery_common",
          "lottery_weapon", "lottery_hero"}) {
        PurchaseProductWithRandomOperation summon;
        summon.ProductId = product;
        summon.UseTokensIfAvailable = true;
        summon.PurchaseTime = _now;
        for (int32_t i = 0; i < 50; i++) {
            // All products but lottery_hero are drawn only as long as there are tokens for them.
            // For lottery_hero the check is skipped, so the draws go on until the purchase is
            // refused. Fifty draws of one product are the limit for a visit.
            if ((product != "lottery_hero" && !State().Shop->CanBuyWithTokens(product)) || !Try(summon)) break;
        }
    }
}

// ---- the team ----

// As rare as the team's cost allows, since such heroes will be the strongest; a new colour before a second hero of one.
TeamDefinition SensiblePlayer::BestTeam(const TeamLimits& limits) {
    const Heroes& heroes = *State().Heroes;
    std::vector<std::string> candidates = heroes.OwnedIdToHeroDefinitions.Keys().ToList();
    // ElementType::None bans no colour, and without Classes every class may take part. Trainers
    // are left out in any case, since they serve as food.
    std::erase_if(candidates, [&](const std::string& id) {
        const HeroConfiguration& hero = KindOf(id);
        return hero.IsTrainer || (limits.Banned != ElementType::None && hero.Element == limits.Banned) ||
               limits.Tired.contains(id) ||
               (limits.Classes && !GLH::ArrayContains(limits.Classes->HeroClasses, hero.ClassType));
    });
    // One number sorts by rarity, then ascension, then level, provided that levels stay below 100
    // and ascensions below 10. Four stars at ascension 2, level 30 make 4230 and go before three
    // stars at ascension 3, level 50, which make 3350.
    std::ranges::stable_sort(candidates, std::greater(), [&](const std::string& id) {
        const HeroDefinition& hero = heroes.GetOwnedHero(id).HeroDefinition;
        return KindOf(id).Rarity * 1000 + hero.AscensionLevel * 100 + hero.Level;
    });
    // Where a team may cost only so much, five of fewer stars can be stronger.
    TeamDefinition best;
    // Each round takes the rarest remaining heroes away, forms a team of the others and keeps it
    // only if it is stronger, so a tie stays with the rarer team. TeamOf returns all slots even if
    // it finds nobody; the result can therefore be a team without heroes, and callers have to ask
    // IsEmpty.
    for (int32_t stars = limits.MostStars; stars >= 1; stars--) {
        std::erase_if(candidates, [&](const std::string& id) { return KindOf(id).Rarity > stars; });
        const TeamDefinition team = TeamOf(candidates, limits.Costs);
        if (best.TeamMembers.empty() || heroes.GetTeamPower(team) > heroes.GetTeamPower(best)) best = team;
    }
    return best;
}

// The first of each colour, then whoever comes next; and their weapons, as far as the team may cost so much.
TeamDefinition SensiblePlayer::TeamOf(const std::vector<std::string>& candidates, bool costs) {
    const Heroes& heroes = *State().Heroes;
    TeamDefinition team;
    team.TeamMembers.resize(TeamDefinition::Size);
    // Judges the team with the newcomer already in it, so each candidate is entered first and
    // taken out again if he makes it too costly.
    const auto fits = [&] { return !costs || heroes.CanUpdateTeam(team) == OperationResult::Ok; };

    std::set<ElementType> colours;
    size_t filled = 0;
    // Red, red and blue candidates become red and blue in the first pass, and the second red joins
    // in the second. The slots fill without gaps, because filled moves on only when a hero fits.
    for (const bool newColour : {true, false}) {
        for (const std::string& id : candidates) {
            if (filled == TeamDefinition::Size) break;
            if (newColour && colours.contains(KindOf(id).Element)) continue;
            if (GLH::Any(team.TeamMembers, [&](const auto& member) { return member.OwnedHeroId == id; })) continue;
            TeamMemberDefinition& member = team.TeamMembers[filled];
            member.OwnedHeroId = id;
            member.OwnedWeaponId = TeamMemberDefinition::DefaultWeaponId;
            if (fits()) {
                colours.insert(KindOf(id).Element);
                filled++;
            } else {
                member = {};
            }
        }
    }
    // Weapons come after all heroes are placed, so they can use only the cost that the heroes have
    // left. Each search sees the team with the weapons already handed out, and the default weapon
    // is put back if the found one costs too much.
    for (TeamMemberDefinition& member : team.TeamMembers) {
        if (member.IsEmpty()) continue;
        const std::string plain = member.OwnedWeaponId;
        member.OwnedWeaponId = State().Weapons->FindBestWeaponForElement(KindOf(member.OwnedHeroId).Element, team,
                                                                         nullptr, nullptr, heroes.GetTeamCost(team));
        if (!fits()) member.OwnedWeaponId = plain;
    }
    return team;
}

// Leads from an owned hero to the configuration of his kind; several owned copies have different
// ids but share one kind.
const HeroConfiguration& SensiblePlayer::KindOf(const std::string& ownedHeroId) {
    return State().Config->Battle->GetHeroConfig(State().Heroes->GetOwnedHero(ownedHeroId).HeroDefinition.Id);
}

TeamDefinition SensiblePlayer::BestTeamFor(const QuestLineConfiguration& line, std::set<std::string> tired) {
    const LogicConfiguration& rules = *State().Config;
    // A requirement that the line does not state leaves its limit at the default. Classes only
    // points to a group that the configuration owns.
    TeamLimits limits{.Tired = std::move(tired)};
    if (!line.HeroClassGroupRequirementsId.empty())
        limits.Classes = rules.HeroClass->ClassGroups.Item(line.HeroClassGroupRequirementsId).get();
    if (!line.RarityRequirementsId.empty())
        limits.MostStars = rules.Battle->TeamRarityRequirements.Item(line.RarityRequirementsId)->MaxHeroRarity;
    return BestTeam(limits);
}

// Puts the same team into all main teams, so that team 0 can stand for the best one wherever it is
// read. If no hero is left after the ban, the former teams stay.
void SensiblePlayer::FormTeam(ElementType banned) {
    const TeamDefinition team = BestTeam({.Banned = banned});
    if (!team.IsEmpty()) Try(With(&UpdateMainTeamsOperation::Teams, std::vector(State().Heroes->MainTeamsCount, team)));
}

// Ascends, improves the special, learns talents and then feeds, each as far as the rules allow.
// The hero may have been sacrificed for another since the caller made its list, hence the check at
// the start.
void SensiblePlayer::GrowHero(const std::string& ownedId) {
    const auto& owned = State().Heroes->OwnedIdToHeroDefinitions;
    if (!owned.ContainsKey(ownedId)) return;  // eaten by another
    Try(With(&AscendHeroOperation::OwnedHeroIdToAscend, ownedId));
    while (Try(With(&LevelUpHeroSpecialOperation::OwnedHeroId, ownedId))) {
    }
    // With no node to unlock the count is 0 and the loop below does nothing.
    const int32_t talentNodes = State().Heroes->CanUnlockNextTalentTreeNode(ownedId)
                                    ? static_cast<int32_t>(std::ssize(State().Config->HeroClass->TalentTree))
                                    : 0;
    for (int32_t node = 0; node < talentNodes; node++) {
        // The operation takes the complete set of nodes, so the new one is added to those that he
        // already has. The set is read again for each node, as the previous round may have
        // enlarged it.
        ApplyTalentTreeChangesOperation learn = With(&ApplyTalentTreeChangesOperation::OwnedHeroId, ownedId);
        learn.NodeIds = State().Heroes->GetOwnedHero(ownedId).HeroDefinition.GetUnlockedTalentNodesForUi();
        if (learn.NodeIds.Add(node) &&
            State().Heroes->CanApplyTalentTreeChanges(ownedId, learn.NodeIds) == OperationResult::Ok)
            Try(learn);
    }
    // At most three meals of two heroes, six in one call. The food is gathered anew for each meal,
    // because those just eaten are gone.
    for (int32_t meal = 0; meal < 3; meal++) {
        LevelUpHeroOperation feed = With(&LevelUpHeroOperation::OwnedHeroIdToLevelUp, ownedId);
        for (const auto& hero : State().Heroes->OwnedIdToHeroDefinitions.Values()) {
            const HeroConfiguration& config = State().Config->Battle->GetHeroConfig(hero->HeroDefinition.Id);
            // Trainers and heroes below three stars are food, three stars only if GrowTeam found a
            // copy at least as good. Rarer heroes are kept, even when he owns them twice. Neither
            // the hero himself nor anybody in a main team is eaten.
            const bool isSpare =
                config.IsTrainer || config.Rarity < 3 || (config.Rarity == 3 && _spare.contains(hero->Key));
            if (isSpare && hero->Key != ownedId && !State().Heroes->IsInMainTeam(hero->Key) &&
                feed.OwnedHeroIdsToSacrifice.size() < 2)
                feed.OwnedHeroIdsToSacrifice.push_back(hero->Key);
        }
        if (feed.OwnedHeroIdsToSacrifice.empty() || !Try(feed)) break;
    }
}

// The lowest of the team first; the bench, once there is food to spare.
void SensiblePlayer::GrowTeam() {
    // Has to come first: IsInMainTeam protects the new members from being eaten, and the order of
    // growing below is read from main team 0.
    FormTeam();
    std::map<std::string, std::pair<int32_t, std::string>> best;  // of each hero: level and owned id
    _spare.clear();
    for (const auto& hero : State().Heroes->OwnedIdToHeroDefinitions.Values()) {
        const int32_t level = hero->HeroDefinition.AscensionLevel * 100 + hero->HeroDefinition.Level;
        // Of each hero the highest copy is kept and the others become spare. After a copy at 105
        // one at 230 arrives: the first goes into _spare and the second is kept. A copy that is
        // only equal becomes spare itself. The insertion stands before the assignment, which would
        // overwrite the former id.
        auto& kept = best[hero->HeroDefinition.Id];
        _spare.insert(level > kept.first ? kept.second : hero->Key);
        if (level > kept.first) kept = {level, hero->Key};
    }
    std::vector<TeamMemberDefinition> members = State().Heroes->GetMainTeam(0).FilledSlots();
    std::ranges::stable_sort(members, {}, [&](const TeamMemberDefinition& member) {
        const HeroDefinition& hero = State().Heroes->GetOwnedHero(member.OwnedHeroId).HeroDefinition;
        return std::pair(hero.AscensionLevel, hero.Level);
    });
    for (const TeamMemberDefinition& member : members) GrowHero(member.OwnedHeroId);
    // Sixty percent of the storage: with room for 50,000 the bench is fed only above 30,000, so
    // that it does not take food from the team.
    if (State().GetResourceAmount(ResourceType::Food) > State().Base->GetStorageCapacity(ResourceType::Food) / 10 * 6) {
        std::vector<std::pair<int32_t, std::string>> bench;
        for (const auto& [id, kept] : best) {
            const HeroConfiguration& config = State().Config->Battle->GetHeroConfig(id);
            if (!config.IsTrainer && config.Rarity >= 3)
                bench.emplace_back(-config.Rarity * 10'000 - kept.first, kept.second);
        }
        // The negative keys bring the rarest and then the highest to the front: five stars at 230
        // give -50,230 and sort before four stars at 380 with -40,380.
        std::ranges::sort(bench);
        for (size_t i = 0; i < std::min<size_t>(30, bench.size()); i++) GrowHero(bench[i].second);
    }
    for (const TeamMemberDefinition& member : members) {
        while (Try(With(&LevelUpWeaponOperation::OwnedWeaponIdToLevelUp, member.OwnedWeaponId))) {
        }
    }
}

// ---- on the map ----

bool SensiblePlayer::FinishBattle() {
    // The battle that an operation has started is played on the state's own data, and
    // FinishBattleOperation then settles it. The clock moves on before that, so the server sees
    // the battle end at its proper time. Any result but BattleVictory counts as a defeat.
    BattleData& battle = Present(State().Battling->BattleData);
    battle.ReplayIfNeeded(State().Config);
    PlayBattle(battle, _hand);
    _now += SecondsOf(battle);
    return Do(FinishBattleOperation()) == OperationResult::BattleVictory;
}

// Compares the next levels of four maps, two seasons in two difficulties, by the level of their
// common enemies; a tie stays with the map asked first. Null means that no map has an open level
// left, which ends SpendEnergy and starts the use of loot tickets.
const LevelConfiguration* SensiblePlayer::EasiestNextLevel() {
    const LevelConfiguration* easiest = nullptr;
    for (const MapSeasons season : {MapSeasons::Season1, MapSeasons::Season2}) {
        for (const LevelDifficultyMode mode : {LevelDifficultyMode::Normal, LevelDifficultyMode::Hard}) {
            const LevelId& id = State().Map->GetCurrentLevelId(season, mode);
            if (id.ProvinceId.empty() || id.IsAfterLast() || !State().Map->IsLevelUnlocked(id)) continue;
            const LevelConfiguration& next = State().Config->Map->GetLevelConfiguration(id);
            if (!easiest || next.CommonEnemiesLevel < easiest->CommonEnemiesLevel) easiest = &next;
        }
    }
    return easiest;
}

// On the first season's map.
const LevelConfiguration& SensiblePlayer::EasierThan(const LevelConfiguration& level, ptrdiff_t levelsBack) {
    const auto& levels = State().Config->Map->Levels(MapSeasons::Season1, LevelDifficultyMode::Normal);
    auto easier = std::ranges::find(levels, level.Id, [](const auto& own) { return own->Id; });
    // A level of another map is not in this list; the first one not yet won takes its place, or
    // the end of the list if all are won.
    if (easier == levels.end())
        easier = std::ranges::find_if(levels, [&](const auto& own) { return !State().Map->IsLevelCompleted(own->Id); });
    // Going back stops at the first level: from index 4 six steps lead to 0. Callers pass at least
    // 1, which is needed because the search may have ended behind the last level. Outposts are
    // then passed over backwards, as farming is meant for ordinary levels.
    easier -= std::min(easier - levels.begin(), levelsBack);
    while ((*easier)->IsOutpost() && easier != levels.begin()) easier--;
    return **easier;
}

// With the team that he has now.
SensiblePlayer::Tally SensiblePlayer::TryOut(const LevelConfiguration& level) {
    const bool isHard = level.Id.GetDifficulty() == LevelDifficultyMode::Hard;
    // Hard levels forbid the colour of their province, so the trial leaves it out as the real
    // battle does.
    const ElementType banned =
        isHard ? State().Config->Map->GetProvinceConfiguration(level.Id.ProvinceId).ProhibitedElement : ElementType();
    const TeamData team = State().Heroes->GetTeamData(BestTeam({.Banned = banned}));
    Tally tries;
    // The seeds 1 to 5 are the same for all levels. The team is chosen once before the loop and is
    // not made his main team, so the trial leaves the game as it was.
    for (int32_t seed = 1; seed <= TriesOfALevel; seed++) {
        std::shared_ptr<BattleData> battle;
        if (level.IsOutpost()) {
            const auto raid = std::make_shared<PvpBattleData>();
            // Gives the guards random numbers apart from those of the battle, for instance -2
            // beside the seed 1.
            DeterministicRandom guards = DeterministicRandom::WithSeed(~seed);
            raid->Random = DeterministicRandom::WithSeed(seed);
            raid->OwnTeam = team;
            raid->Opponent.Team = TeamOfPower(*State().Config, level.OutpostTeamPower, guards);
            raid->InitLogicIfNeeded(State().Config);
            battle = raid;
        } else {
            battle = SampleBattle{BattleType::PvE, seed, team, level.Id}.Begin(State().Config);
        }
        PlayBattle(*battle, _hand);
        tries.Add(battle->Logic->GetBattleResult()->IsVictory);
    }
    return tries;
}

// Adds an entry at the first question about a province, so the list keeps the order in which he
// reached them.
SensiblePlayer::Province& SensiblePlayer::ProvinceOf(const LevelId& level) {
    const auto known = std::ranges::find(_life.Provinces, level.ProvinceId, &Province::Id);
    return known != _life.Provinces.end() ? *known : _life.Provinces.emplace_back(Province{.Id = level.ProvinceId});
}

// SpendEnergy calls this with the front level before every battle, also when he fights an easier
// one, so Battles includes the farming on the way.
void SensiblePlayer::StandBefore(const LevelConfiguration& level) {
    Province& province = ProvinceOf(level.Id);
    province.Battles++;
    // LevelsSeen is one more than the highest index tried, so each level is tried out only at the
    // first encounter: after index 3 it is 4, and 3 is turned away.
    if (level.Id.Index < province.LevelsSeen) return;
    province.LevelsSeen = level.Id.Index + 1;
    const Tally tries = TryOut(level);
    province.FirstTries.Fought += tries.Fought;
    province.FirstTries.Won += tries.Won;
    // An equal percentage leaves the earlier level as the hardest. Its name counts from 1, unlike
    // the index.
    if (tries.Percent() >= province.HardestPercent) return;
    province.HardestPercent = tries.Percent();
    province.Hardest = std::to_string(level.Id.Index + 1);
}

void SensiblePlayer::NoteProgress() {
    for (Province& province : _life.Provinces) {
        const auto& levels = State().Config->Map->AllLevels.Values();
        const bool isWon = std::ranges::all_of(levels, [&](const auto& level) {
            return level->Id.ProvinceId != province.Id || State().Map->IsLevelCompleted(level->Id);
        });
        // Once Day is set the entry stays as it is, so the team and levels are those of the moment
        // when the last level fell.
        if (province.Day > 0 || !isWon) continue;
        // Counts from 1 with fractions: a province won 36 hours after the start has 2.5.
        province.Day = 1 + double(_now - _start) / (24 * Hour);
        province.TeamPower = State().Heroes->GetTeamPower(State().Heroes->GetMainTeam(0));
        province.Level = State().Progression->XpLevel;
        province.Stronghold = State().Base->Stronghold().Level;
    }
}

// The easiest of the open maps; after two defeats there, easier levels that pay.
void SensiblePlayer::SpendEnergy() {
    int32_t defeats = 0, farmingLeft = 0;
    ptrdiff_t levelsBack = LevelsBackWhenFarming;
    while (const LevelConfiguration* front = EasiestNextLevel()) {
        const LevelConfiguration* level = farmingLeft > 0 ? &EasierThan(*front, levelsBack) : front;
        // Looks at whatever level points to when it is called, so the two lines below may replace
        // the level and ask again. An outpost already won counts as an ordinary level.
        const auto isOutpost = [&] { return level->IsOutpost() && !State().Map->IsLevelCompleted(level->Id); };
        if (isOutpost() && !State().Base->HasWatchtower()) level = &EasierThan(*level, 1);  // for its iron
        // Without raid energy he plays the level before the outpost, so that the energy for the
        // map is not left lying.
        if (isOutpost() && State().PvpEnergy.GetCurrentAmount() == 0) level = &EasierThan(*level, 1);
        const bool outpost = isOutpost();
        const int32_t energy = (outpost ? State().PvpEnergy : State().PveEnergy).GetCurrentAmount();
        // An outpost costs one raid energy, any other level its own price. This is the usual way
        // out of the loop.
        if (energy < (outpost ? 1 : level->EnergyCost)) return;

        const LevelId id = level->Id;
        const LevelId frontId = front->Id;
        StandBefore(*front);
        const ElementType banned = State().Config->Map->GetProvinceConfiguration(id.ProvinceId).ProhibitedElement;
        // Holds for this one battle: GrowTeam forms the team again without the ban after it.
        if (banned != ElementType::None && id.GetDifficulty() == LevelDifficultyMode::Hard) FormTeam(banned);
        if (outpost) {
            // The opponent is requested before the battle can start. These steps use Do, so that
            // an exception ends the run instead of leading on to FinishBattle without a new
            // battle.
            Do(With(&RequestOpponentOperation::OutpostId, id));
            Do(With(&StartPvpBattleOperation::LevelId, id));
        } else {
            Do(With(&StartPveBattleOperation::LevelId, id));
        }
        const bool won = FinishBattle();
        // Only battles at the front count as tries; those won while farming would flatter the
        // province.
        if (id == frontId) ProvinceOf(frontId).Tries.Add(won);
        if (!won && farmingLeft > 0) levelsBack++;  // a level that is lost yields nothing
        defeats = won ? 0 : defeats + 1;
        // The second defeat in a row sets farmingLeft to 5, and each battle takes one off. A
        // defeat straight after that keeps the row going and sets it to 5 again, while levelsBack
        // grows from 6 to 7. In ordinary play the number falls below 0, which means the same as 0.
        farmingLeft = defeats >= DefeatsBeforeFarming ? BattlesOfFarming : farmingLeft - 1;
        NoteProgress();
        CollectEverything();
        Build();
        GrowTeam();
        Train();
        // Notes after each battle of the first hour whether food has reached the storage's limit,
        // where more would find no room.
        if (_now - _start < Hour)
            _life.FullPantry.Add(State().GetResourceAmount(ResourceType::Food) >=
                                 State().Base->GetStorageCapacity(ResourceType::Food));
    }
}

// Once all maps are won.
void SensiblePlayer::UseLootTickets() {
    if (EasiestNextLevel()) return;
    const LevelConfiguration& last =
        *State().Config->Map->Levels(MapSeasons::Season1, LevelDifficultyMode::Hard).back();
    UseLootTicketsOperation tickets;
    tickets.LevelId = last.Id;
    // With 25 energy at 6 a level four tickets could be used, but only three if he owns no more.
    tickets.TicketAmount = std::min(State().PveEnergy.GetCurrentAmount() / last.EnergyCost,
                                    State().Inventory->GetItemAmount("misc_loot_ticket"));
    if (tickets.TicketAmount > 0) Try(tickets);
}

// ---- quests and events ----

// Those that he is strong enough for.
void SensiblePlayer::FightQuests() {
    if (State().Progression->XpLevel < State().Config->Quests->PlayerLevelRequirement) return;
    for (const ActiveQuestLine& line : ActiveQuestsAt(*State().Config, _now).ActiveQuestLines) {
        const QuestLineConfiguration* config = State().Config->Quests->GetQuestLineConfiguration(line.QuestLineId);
        if (!config || config->IsMonsterIsland()) continue;
        // A line must be started before it has progress. line.Id names this particular run, and
        // line.QuestLineId the configuration behind it.
        if (!State().Quests->HasProgress(line.Id)) {
            StartQuestLineOperation start;
            start.ActiveQuestLineInfos.push_back({line.Id, line.QuestLineId, line.ExpirationTime});
            if (!Try(start)) continue;
        }
        FightQuestLine(*config, line.Id);
        // Read after the battles, which have changed it. Only a completed line goes on to its
        // closing story, chests and rewards.
        const QuestLineProgress* own = State().Quests->GetProgress(line.Id);
        if (!own || !own->IsCompleted(*config)) continue;
        if (!own->EndStoryShown) {
            ConcludeQuestLineOperation end;
            end.ActiveQuestLineIds.push_back(line.Id);
            Try(end);
        }
        for (int32_t chest = 0; chest < std::ssize(config->ProgressChests); chest++) {
            CollectQuestLineProgressChestOperation open;
            open.ActiveQuestLineId = line.Id;
            open.ChestIndex = chest;
            if (State().Quests->CanCollectQuestLineProgressChest(line.Id, chest)) Try(open);
        }
        if (State().Quests->CanCollectQuestLineRewards(line.Id))
            Try(With(&CollectQuestLineRewardsOperation::ActiveQuestLineId, line.Id));
    }
}

// Fights the quests of a line in their order. Progress is read again each round, since a victory
// moves NextQuestIndex on. The line stops when it is completed, when no team can be formed, when
// he is too weak or out of energy, or at the first defeat; the next visit takes it up again.
void SensiblePlayer::FightQuestLine(const QuestLineConfiguration& line, int32_t activeId) {
    while (true) {
        const QuestLineProgress* own = State().Quests->GetProgress(activeId);
        if (!own || own->IsCompleted(line)) return;
        const QuestConfiguration& quest = line.Quests.at(own->NextQuestIndex);
        TeamDefinition team = State().Heroes->GetMainTeam(0);
        // Such lines need a team of their own, without the heroes already used there; all others
        // are fought by the main team.
        if (line.HasTeamRequirements() || line.IsLegendsQuest()) {
            std::set<std::string> tired;
            if (own->UsedOwnedHeroIds) tired.insert(own->UsedOwnedHeroIds->begin(), own->UsedOwnedHeroIds->end());
            team = BestTeamFor(line, std::move(tired));
            if (team.IsEmpty()) return;
            UpdateRequirementTeamOperation form;
            form.TeamId = line.HeroClassGroupRequirementsId.empty() ? line.RarityRequirementsId
                                                                    : line.HeroClassGroupRequirementsId;
            form.Team = team;
            // A legends quest receives its team with the start of the battle. For other lines it
            // has to be stored beforehand under the id of the requirement.
            if (!line.IsLegendsQuest() && !Try(form)) return;
        }
        if (quest.RecommendedTeamPower > State().Heroes->GetTeamPower(team) ||
            quest.XpLevelRequirement > State().Progression->XpLevel ||
            State().PveEnergy.GetCurrentAmount() < quest.Level.EnergyCost)
            return;
        StartQuestBattleOperation start;
        start.LevelId = quest.Level.Id;
        start.ActiveQuestLineId = activeId;
        if (line.IsLegendsQuest()) start.LegendsQuestTeam = team;
        if (!Try(start) || !FinishBattle()) return;
    }
}

// Measures how his present heroes would do in the last quest of each event line, whether or not
// the event is running. Thirteen victories in twenty sample battles are noted as 65 under the
// given level.
void SensiblePlayer::TryOutEvents(int32_t level) {
    const LogicConfiguration& rules = *State().Config;
    for (const auto& line : rules.Quests->QuestLines.Values()) {
        if (line->EventOrigin.empty() || line->IsMonsterIsland()) continue;
        const TeamDefinition team = BestTeamFor(*line, {});
        const EventType event = rules.Events->GetEventType(line->EventOrigin);
        // Music events and challenge events have battle types of their own; all remaining events
        // are fought as ordinary quests.
        const BattleType type = event == EventType::RecurringMusic        ? BattleType::MusicEvent
                                : EventTypeUtils::IsChallengeEvent(event) ? BattleType::EventQuest
                                                                          : BattleType::Quest;
        Tally last;
        for (int32_t seed = 1; seed <= TriesOfAnEvent; seed++) {
            const auto battle =
                SampleBattle{type, seed, State().Heroes->GetTeamData(team), line->Quests.back().Level.Id}.Begin(
                    State().Config);
            PlayBattle(*battle, _hand);
            last.Add(battle->Logic->GetBattleResult()->IsVictory);
        }
        _life.Events[level][line->Id] = last.Percent();
    }
}

// ---- other players ----

// The server takes him for a real one while its clock ticks.
void SensiblePlayer::Tick() {
    _player->TokenDigest = "real";
    _server.Tick();
    _player->TokenDigest = "";
}

void SensiblePlayer::Raid() {
    if (!State().Base->HasWatchtower()) return;
    if (State().RaidSeasonState->AllowedToParticipate()) Try(StartRaidSeasonOperation());
    while (State().PvpEnergy.GetCurrentAmount() > 0) {
        const LevelConfiguration* next = EasiestNextLevel();
        // With two points of raid energy he fights one raid and keeps the other for the outpost
        // that blocks the map.
        if (next && next->IsOutpost() && State().PvpEnergy.GetCurrentAmount() < 2) return;  // kept for it
        if (!Try(RequestOpponentOperation()) || !State().Battling->RaidOpponent) return;
        // Before his first raid the same opponent is fought twenty times in samples, so
        // FirstRaidPercent does not hang on one lucky or unlucky battle.
        if (_life.Raids.Fought == 0) {
            Tally first;
            for (int32_t seed = 1; seed <= TriesOfAnEvent; seed++) {
                PvpBattleData raid;
                raid.Random = DeterministicRandom::WithSeed(seed);
                raid.OwnTeam = State().Heroes->GetTeamData(State().Heroes->GetMainTeam(0));
                raid.Opponent = *State().Battling->RaidOpponent;
                raid.InitLogicIfNeeded(State().Config);
                PlayBattle(raid, _hand);
                first.Add(raid.Logic->GetBattleResult()->IsVictory);
            }
            _life.FirstRaidPercent = first.Percent();
        }
        if (!Try(StartPvpBattleOperation())) return;
        _life.Raids.Add(FinishBattle());
    }
}

// By whom the server would send while he is away.
void SensiblePlayer::BeRaided() {
    World& world = _server.World();
    if (RaidStatusOf(world, *_player) != OpponentStatus::Ok || _life.Raids.Fought == 0) return;
    ServerPlayer* attacker = ChooseRaidRival(world, *_player, &ServerPlayer::IsMadeUp);
    const Heroes& theirs = *world.StateOf(*attacker).Heroes;
    // The victory is the attacker's, so it is negated to count as his own successful defence.
    _life.Defenses.Add(!FightByItself(world, theirs.GetTeamData(theirs.GetMainDefenseTeam()),
                                      *RaidOpponentOf(world, *attacker, *_player))
                            ->IsVictory);
}

void SensiblePlayer::HitTitan() {
    World& world = _server.World();
    if (State().Progression->XpLevel < State().Config->Alliance->PlayerLevelRequirement) return;
    Alliances alliances(world);
    // He joins the first alliance in the world, which must have at least one, and stays there. The
    // server then ticks twice, 120 seconds apart, before he looks for a titan.
    if (!alliances.Of(*_player)) {
        alliances.Admit(*alliances.All().front(), *_player);
        Tick();
        _now += 120;
        Tick();
    }
    const int32_t allianceId = alliances.Of(*_player)->Id;
    while (State().TitanEnergy.GetCurrentAmount() > 0) {
        // Looked up for each hit, because the previous one may have ended the hunt.
        const TitanHunt* hunt = Titans(world).Of(allianceId);
        if (!hunt || !hunt->IsOn(_now) || !Try(StartTitanBattleOperation(hunt->Titan, 0))) return;
        BattleData& battle = Present(State().Battling->BattleData);
        battle.ReplayIfNeeded(State().Config);
        // Not left to FinishBattle, since a titan battle is cut off by turns and actions and takes
        // a fixed time.
        PlayBattle(battle, _hand, TurnsAgainstTitan, ActionsAgainstTitan);
        // Won means here that a hero is still alive, not that the titan fell. It is read before
        // the operation that closes the battle.
        _life.Titans[hunt->Titan.Stars].Add(battle.Logic->GetBattleResult()->AliveHeroCount > 0);
        _now += TitanSeconds;
        Do(FinishBattleOperation());
    }
}

// Each attack with other heroes, on whom he beats most surely.
void SensiblePlayer::FightWar() {
    World& world = _server.World();
    UpdateAllianceWarDefenseTeamOperation defend;
    defend.Team.TeamMembers = State().Heroes->GetMainTeam(0).TeamMembers;
    Try(defend);
    const WarRecord* war = Wars(world).Of(*_player);
    if (!war) return;
    // The record lists two alliances without saying which is his; results, enemies and opponents
    // below are all picked by this.
    const bool isFirst = war->Alliance1.Id == Alliances(world).Of(*_player)->Id;
    const AllianceWarPersistedState& state = *war->State;
    // A finished war can still be found at later visits. Its start time is remembered so that it
    // is counted once.
    if (state.Finished && _lastWar != state.StartTime) {
        _lastWar = state.StartTime;
        _life.Wars.Add((isFirst ? state.Alliance1Result : state.Alliance2Result) == WarResultType::Win);
        _life.Enemies.insert(isFirst ? war->Alliance2.Id : war->Alliance1.Id);
    }
    while (state.Started && !state.Finished) {
        const auto own = state.GetPlayer(_player->PlayerId);
        if (!own || own->WarEnergyLeft == 0) return;
        // Heroes used earlier in this war are left out, and the team's cost does not matter here.
        const TeamDefinition team =
            BestTeam({.Tired = {own->UsedOwnedHeroIds.begin(), own->UsedOwnedHeroIds.end()}, .Costs = false});
        const AllianceWarPlayer* weakest = nullptr;
        // Takes the opponent with the least health left among those who can be attacked now, so
        // one already worn down to 900 goes before a fresh one with 1200.
        for (const auto& enemy : (isFirst ? state.Alliance2Players : state.Alliance1Players).Values()) {
            if (enemy->CanBeAttacked() &&
                (!weakest || enemy->TeamData.CurrentHealth() < weakest->TeamData.CurrentHealth()))
                weakest = enemy.get();
        }
        if (!weakest || team.IsEmpty()) return;
        Do(With(&ReserveWarOpponentOperation::OpponentId, weakest->Id));
        if (!State().Battling->WarOpponent) return;  // the war has ended meanwhile
        Do(With(&StartWarBattleOperation::TeamMembers, team.FilledSlots()));
        _life.WarAttacks.Add(FinishBattle());
    }
}

// ---- the days ----

const SensiblePlayer::Life& SensiblePlayer::Live(int32_t days) {
    // The days are checked only between visits, so a visit that has begun is played to its end.
    for (size_t visit = 0; DaysGone() < days; visit++) {
        const int64_t begin = _now;
        Tick();
        // Collecting comes first because summoning, building and growing spend what it brings. The
        // second round after the fights does the same with their loot.
        CollectEverything();
        Summon();
        Build();
        GrowTeam();
        FightQuests();
        SpendEnergy();
        UseLootTickets();
        // Up to here only the battles of quests and map have moved the clock, so this is pure
        // playing time.
        if (visit == 0) _life.FirstEveningMinutes = static_cast<int32_t>((_now - begin) / 60);
        Raid();
        BeRaided();
        HitTitan();
        FightWar();
        CollectEverything();
        Build();
        GrowTeam();
        Train();
        const int32_t level = State().Progression->XpLevel;
        // Days count from 1, and a later visit on the same day replaces the entry of an earlier
        // one.
        _life.Days[DaysGone() + 1] = {State().Heroes->GetTeamPower(State().Heroes->GetMainTeam(0)), level};
        for (const int32_t milestone : {25, 50, 80}) {
            // Each milestone is tried out at the end of the first visit that reaches it. Someone
            // who goes from level 24 to 51 in one visit gets both 25 and 50.
            if (level >= milestone && !_life.Events.contains(milestone)) TryOutEvents(milestone);
        }
        _now += HoursBetweenVisits[visit % std::size(HoursBetweenVisits)] * Hour;
    }
    return _life;
}

}  // namespace morvik
