/*
 * Turns a request to start a battle into the stored battle record, with one start method per mode.
 * A start first asserts its conditions against the player's progress, asking the helpers above it
 * about teams, turns and items. Only then does it change the progress: energy or attacks are
 * spent, the last team is remembered, and heroes or weapons of a quest line are marked as used.
 * Begin makes the record, fills the fields the modes share and puts it in BattleData, and the
 * start adds its mode's own fields through the returned reference. Some starts finish a pending
 * battle first, while the event and hex map starts demand that there is none.
 */
#include <algorithm>

#include "core/support/integers.h"
#include "rules/battle/checked_cast.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/hex_map_battle.h"
#include "rules/battle/modes/pve_battle.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/map/province_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

// A start checks, pays, tells the missions and stores the record, in this order.

namespace morvik {

namespace {

// Only levels of this province can be skipped to by SkipOnboardingLevelsUpTo.
constexpr std::string_view OnboardingProvinceId = "province_1";

// None for the default weapon, which no limit applies to.
const WeaponConfiguration* OwnWeaponOf(const TeamMemberDefinition& member, const GameProgress& progress) {
    // Callers have to test the result for null before they read a rarity or an element from it.
    if (member.HasDefaultWeapon()) return nullptr;
    // The member holds the id of the player's own weapon, so the lookup takes two steps: from the
    // owned weapon to its definition, and from the definition's id to the configuration that knows
    // rarity and element.
    return &progress.Config->Battle->GetWeaponConfig(
        progress.Weapons->GetOwnedWeaponDefinition(member.OwnedWeaponId).Id);
}

// The levels of a line come one after the other; only those of events that score them are played again.
bool IsQuestsTurn(const LevelId& levelId, const QuestLineProgress& progress, const QuestLineConfiguration& line,
                  const EventsConfiguration& events) {
    // With a next index of 3, an ordinary line accepts level 3 alone, while a scored one accepts 0
    // to 3. An ordinary line whose next index has reached its size accepts nothing, because the
    // index also has to lie inside the line.
    const int32_t next = progress.NextQuestIndex;
    const bool isScored = EventTypeUtils::IsChallengeEvent(events.GetEventType(line.EventOrigin));
    // The bounds are tested before the index is used on the list. Comparing the ids then turns
    // away a level whose index fits but which belongs to another line.
    return levelId.Index >= 0 && levelId.Index < std::ssize(line.Quests) &&
           line.Quests[levelId.Index].Level.Id == levelId && (isScored ? levelId.Index <= next : levelId.Index == next);
}

// The limits are inclusive: a hero, weapon or item exactly at the maximum still fits, and the
// first one above it rejects the team.
bool FitsRarities(const TeamDefinition& team, const TeamRarityRequirements& limits, const GameProgress& progress) {
    for (const TeamMemberDefinition& member : team.FilledSlots()) {
        const auto* hero = progress.Heroes->GetOwnedHeroDefinition(member.OwnedHeroId, member.ActiveHeroDefinitionId);
        if (progress.Config->Battle->GetHeroConfig(Present(hero).Id).GetRarity() > limits.MaxHeroRarity) return false;
        // Null means the default weapon, so that member is judged by the hero alone.
        const WeaponConfiguration* weapon = OwnWeaponOf(member, progress);
        if (weapon && weapon->Rarity > limits.MaxWeaponRarity) return false;
    }
    // Battle items belong to the team and not to a member, so they are checked once, after the
    // loop.
    return !GLH::Any(team.BattleItemIds, [&](const std::string& itemId) {
        return progress.Config->Inventory->GetItem(itemId).Rarity > limits.MaxItemRarity;
    });
}

// A single hero outside the group is enough to fail. Without heroes there is nothing to reject and
// the result is true, so IsQuestTeamValid turns an empty team away before it asks.
bool FitsClasses(const TeamDefinition& team, const HeroClassGroup& group, const GameProgress& progress) {
    return !GLH::Any(progress.Heroes->GetTeamData(team).HeroDefinitions, [&](const HeroDefinition& hero) {
        return !GLH::ArrayContains(group.HeroClasses, progress.Config->Battle->GetHeroConfig(hero.Id).ClassType);
    });
}

// For the battles against a level's waves.
void SetLevel(BattleData& battle, const LevelConfiguration& level, const ProgressionState& progression) {
    // This writes into the record and so has to follow Begin. The starts for the player event and
    // the hex map fill LevelProperties themselves instead.
    battle.FreeHeroSlots = progression.FreeHeroSlots();
    battle.FreeWeaponSlots = progression.FreeWeaponSlots();
    battle.LevelProperties = level.LevelPropertyIds;
    battle.LevelPropertyEffectLevel = level.LevelPropertyEffectLevel;
}

// Gives at most one modifier. The assassin on a hard level takes precedence over the guaranteed
// hit, and once its tutorial is completed a hard level falls through to the second test like the
// others.
std::optional<TutorialBattleModifiers> ModifiersFor(const LevelId& levelId, const TutorialsState& tutorials) {
    TutorialBattleModifiers modifiers;
    if (levelId.GetDifficulty() == LevelDifficultyMode::Hard &&
        !tutorials.IsTutorialCompleted(SimpleTutorialType::HardModeAssassinEnemy)) {
        modifiers.ActiveModifiers.Add(GameLogicModifier::GuaranteedSpawnAssassinEnemy);
    } else if (tutorials.IsModifierEnabled(GameLogicModifier::BattleGuaranteedHit)) {
        modifiers.ActiveModifiers.Add(GameLogicModifier::BattleGuaranteedHit);
    } else {
        // No value at all, rather than modifiers with an empty set.
        return {};
    }
    return modifiers;
}

// Each weapon is boosted in its first battles of the line, and cools down in the later ones.
std::vector<std::string> UseMasterworkWeapons(const TeamDefinition& team, const LevelConfiguration& level,
                                              QuestLineProgress& line, const GameProgress& progress) {
    // The boost is read from the first property id of the level, so the order of the ids in the
    // configuration matters here.
    const auto& property = GLH::Resolve(At(level.PropertyIds(), 0), progress.Config->Battle->LevelProperties);
    const auto& boost = *CheckedCast<MasterworkBoostPropertyConfiguration>(property.get());
    // The effects are worked out before the weapons are marked below. In the other order this
    // battle would already count among the earlier uses.
    std::vector<std::string> effects = line.GetMasterworkStatusEffects(team.TeamMembers, boost, progress);
    // One weapon on cooldown is enough to set the flag, and nothing here takes it back.
    if (GLH::ArrayContains(effects, boost.WeaponStatsCooldownStatusEffectId))
        line.MasterworkCooldownWarningShown = true;
    line.MarkWeaponsAsUsed(team.TeamMembers);
    return effects;
}

// Limits the wanted items to what the player may bring. Nothing is taken from the inventory at
// this point.
BattleItems HexMapItems(const IndexedDictionary<std::string, int32_t>& wanted, const GameProgress& progress) {
    BattleItems items;
    for (const auto& [id, amount] : wanted) {
        const auto& config = GLH::Resolve(id, progress.Config->Inventory->Items);
        // Has to hold before the cast below, since the limit per battle is read from the battle
        // item configuration.
        GLH::Assert(config->IsBattleItem());
        const int32_t limit = config->As<BattleItemConfiguration>()->AmountLimitPerBattle;
        // The smallest of three numbers wins: with 5 wanted, 4 owned and a limit of 3, the battle
        // gets 3. An item of which the player holds 0 is still listed, with amount 0.
        items.Add(id,
                  std::make_shared<ItemData>(config, std::min({progress.Inventory->GetItemAmount(id), limit, amount})));
    }
    return items;
}

}  // namespace

// ---- teams ----

bool BattlingState::IsTeamValidWithColorLimitations(const LevelId& levelId, int32_t mainTeamIndex) const {
    // The prohibited element belongs to the province, so it is the same for its levels. Without
    // one, the team is not looked at.
    const ElementType prohibited = Config().Map->GetProvinceConfiguration(levelId.ProvinceId).ProhibitedElement;
    if (prohibited == ElementType::None) return true;
    const Heroes& heroes = *_progress->Heroes;
    return !GLH::Any(heroes.GetMainTeam(mainTeamIndex).FilledSlots(), [&](const TeamMemberDefinition& member) {
        // A default weapon needs no test of its own: it is chosen by the hero's element, which is
        // compared anyway.
        const WeaponConfiguration* weapon = OwnWeaponOf(member, *_progress);
        return Config().Battle->GetHeroElement(Present(heroes.GetOwnedHeroDefinition(member.OwnedHeroId))) ==
                   prohibited ||
               (weapon && weapon->Element == prohibited);
    });
}

// Picks the team by the kind of line, in a fixed order: the legends team handed in, the team
// stored under the rarity requirement, the one under the class requirement, and last the main
// team. The index matters only in that last case. A line with both requirements plays with the
// rarity team, and IsQuestTeamValid tests that team against both.
TeamDefinition BattlingState::GetQuestTeam(int32_t mainTeamIndex, const QuestLineConfiguration& questLine,
                                           const TeamDefinition* legendsQuestTeam) const {
    if (questLine.IsLegendsQuest()) {
        // A missing legends team is an error of the caller, so it throws instead of counting as an
        // invalid team.
        if (!legendsQuestTeam) throw GameLogicException("Unsupported quest line type Legends with empty team");
        return *legendsQuestTeam;
    }
    const Heroes& heroes = *_progress->Heroes;
    if (!questLine.RarityRequirementsId.empty()) return heroes.GetTeam(questLine.RarityRequirementsId);
    if (!questLine.HeroClassGroupRequirementsId.empty()) return heroes.GetTeam(questLine.HeroClassGroupRequirementsId);
    return heroes.GetMainTeam(mainTeamIndex);
}

// Judges the same team that GetQuestTeam picks for the battle, so both have to be given the same
// index and legends team. A line without requirements accepts any team that is not empty.
bool BattlingState::IsQuestTeamValid(const LevelId& levelId, int32_t mainTeamIndex,
                                     const TeamDefinition* legendsQuestTeam) const {
    const QuestLineConfiguration& questLine = Present(Config().Quests->GetQuestLineConfiguration(levelId));
    const TeamDefinition team = GetQuestTeam(mainTeamIndex, questLine, legendsQuestTeam);
    if (team.IsEmpty()) return false;
    const std::string& classes = questLine.HeroClassGroupRequirementsId;
    if (!classes.empty() && !FitsClasses(team, *GLH::Resolve(classes, Config().HeroClass->ClassGroups), *_progress))
        return false;
    // Both requirements have to hold when both are set. The class test has already passed here,
    // and an empty id means no limit.
    const std::string& rarities = questLine.RarityRequirementsId;
    return rarities.empty() ||
           FitsRarities(team, *GLH::Resolve(rarities, Config().Battle->TeamRarityRequirements), *_progress);
}

// The starts that use this call it before they spend anything, so a refused empty team costs the
// player nothing.
TeamData BattlingState::FieldTeam(const TeamDefinition& team) const {
    GLH::AssertWithContext(!team.IsEmpty(), "The team cannot be empty!");
    return _progress->Heroes->GetTeamData(team);
}

// ---- what all starts share ----

template <class Record>
Record& BattlingState::Begin(const StartBattleOperation& operation, TeamData team) {
    // Replaces whatever BattleData holds without asking, so each start has to finish or rule out
    // an earlier battle before it gets here.
    const auto record = std::make_shared<Record>();
    // One number drawn from the operation's generator seeds a new one for the battle. However many
    // numbers the battle draws, the operation's generator moves on by this one draw.
    record->Random = DeterministicRandom::WithSeed(Present(operation.UnsafeRandom).NextInt());
    record->OwnTeam = std::move(team);
    record->StartTimeSeconds = _progress->Time;
    record->BuildVersion = operation.BuildVersion;
    record->BattleConfigId = operation.BattleConfigId;
    // From here on the battle counts as running. BattleData keeps the record alive, and the
    // returned reference is good only until it is replaced.
    BattleData = record;
    return *record;
}

// Asserting first keeps the amount from falling below zero: a cost of 6 with 5 left fails and
// takes nothing. A cost of 0 passes.
void BattlingState::PayPveEnergy(int32_t amount) {
    GLH::Assert(_progress->PveEnergy.GetCurrentAmount() >= amount);
    _progress->AddPveEnergy(-amount);
}

// ---- the campaign and quests ----

// The onboarding may begin with a later level. One that does not exist stays locked.
void BattlingState::SkipOnboardingLevelsUpTo(const LevelId& levelId) {
    // Without the test for existence, a made-up index in this province would make the loop below
    // complete real levels.
    if (levelId.ProvinceId != OnboardingProvinceId || !Config().Map->AllLevels.ContainsKey(levelId)) return;
    if (_progress->Tutorials->IsTutorialCompleted(TutorialType::Onboarding)) return;
    const MapState& map = *_progress->Map;
    // The target's own index bounds the number of completed levels, so index 3 completes three at
    // most. The loop ends earlier once the target is unlocked, and does nothing if it already was.
    for (int32_t skipped = 0; skipped < levelId.Index && !map.IsLevelUnlocked(levelId); skipped++) {
        // The current level is asked for anew in each round, because completing one moves it on.
        // It is put into an id of its own before CompleteLevel changes the progress.
        _progress->CompleteLevel(LevelId(map.GetCurrentLevelId(MapSeasons::Season1, LevelDifficultyMode::Normal)));
    }
}

void BattlingState::StartPveBattle(StartPveBattleOperation& operation) {
    FinishPendingBattleAndLogErrorIfNeeded();
    const LevelId& levelId = operation.LevelId;
    // Has to come before the assertion below, which would otherwise refuse a later onboarding
    // level.
    SkipOnboardingLevelsUpTo(levelId);
    GLH::Assert(_progress->Map->IsLevelUnlocked(levelId));
    // The prohibited element of a province counts only on hard levels.
    if (levelId.GetDifficulty() == LevelDifficultyMode::Hard) {
        GLH::Assert(IsTeamValidWithColorLimitations(levelId, operation.MainTeamIndex));
    }
    const LevelConfiguration& level = Config().Map->GetLevelConfiguration(levelId);
    // Written back into the operation, which is why it is not const here: the caller can tell
    // afterwards whether energy was spent.
    operation.IsFree = _progress->Tutorials->IsModifierEnabled(GameLogicModifier::FreeBattle);
    if (!operation.IsFree) PayPveEnergy(level.EnergyCost);
    _progress->Missions->ProcessEvent(PveBattleEnteredMissionEvent());
    LastPveTeamUsed = operation.MainTeamIndex;

    // The definition is kept beside the team data because the battle items are read from it
    // further down.
    const TeamDefinition team = _progress->Heroes->GetMainTeam(operation.MainTeamIndex);
    auto& battle = Begin<PveBattleData>(operation, _progress->Heroes->GetTeamData(team));
    SetLevel(battle, level, *_progress->Progression);
    battle.LevelId = levelId;
    battle.Items = _progress->Heroes->GetBattleItems(team);
    // Until the level is completed, given first elements also bring a fixed seed, so a retry after
    // a defeat meets the same chances. A completed level keeps the seed drawn in Begin.
    battle.IsLevelCompleted = _progress->Map->IsLevelCompleted(levelId);
    // Where a cascade leaves its special tile is chance too: a level with given tiles is the same for everybody.
    if (!battle.IsLevelCompleted && !level.FirstVisitElements.empty())
        battle.Random = DeterministicRandom::WithSeed(level.SeasonIndex);
    // Tutorials are asked at the start, and the answer is stored with the battle.
    battle.TutorialBattleModifiers = ModifiersFor(levelId, *_progress->Tutorials);
}

void BattlingState::StartQuestBattle(const StartQuestBattleOperation& operation) {
    FinishPendingBattleAndLogErrorIfNeeded();
    const QuestConfiguration& quest = Config().Quests->GetQuestConfiguration(operation.LevelId);
    // Points into the operation and is null if no legends team was sent. It is not kept beyond
    // this call.
    const TeamDefinition* legendsTeam = operation.LegendsQuestTeam ? &*operation.LegendsQuestTeam : nullptr;
    GLH::Assert(IsQuestTeamValid(operation.LevelId, operation.MainTeamIndex, legendsTeam));
    GLH::Assert(_progress->Progression->XpLevel >= quest.XpLevelRequirement);
    // A reference to the player's own progress, so the marks set on heroes and weapons below stay
    // in it.
    QuestLineProgress& progress = *GLH::Resolve(operation.ActiveQuestLineId, _progress->Quests->QuestProgresses);
    const QuestLineConfiguration* questLine = Config().Quests->LineOf(progress);
    GLH::AssertNotNull(questLine);
    // Also ties the two ids of the operation together: a level that is not part of the active line
    // is refused here.
    GLH::Assert(IsQuestsTurn(operation.LevelId, progress, *questLine, *Config().Events));
    if (questLine->IsSeasonal()) GLH::Assert(Config().Events->SeasonalEventsEnabled);
    // The last condition that can refuse the player for a lack of energy, placed after the other
    // checks so that a refused quest costs nothing.
    PayPveEnergy(quest.Level.EnergyCost);
    _progress->Missions->ProcessEvent(QuestBattleEnteredMissionEvent());

    const TeamDefinition team = GetQuestTeam(operation.MainTeamIndex, *questLine, legendsTeam);
    TeamData teamData = _progress->Heroes->GetTeamData(team);
    // Heroes of a legends quest are marked when the battle starts, so its outcome makes no
    // difference to the mark.
    if (questLine->IsLegendsQuest()) progress.MarkHeroesAsUsed(team.TeamMembers);
    const EventType event = Config().Events->GetEventType(questLine->EventOrigin);
    // The effects have to be in the team data before it is moved into the record below.
    if (event == EventType::RecurringMasterwork) {
        teamData.MasterworkStatusEffects = UseMasterworkWeapons(team, quest.Level, progress, *_progress);
    }

    // The event decides the type of the record. Music is asked about first and so gets its own
    // type whatever IsChallengeEvent says of it. The pointer to the common base lets the shared
    // fields be filled once, after the branches.
    QuestBattleData* battle = nullptr;
    if (event == EventType::RecurringMusic) {
        battle = &Begin<MusicEventBattleData>(operation, std::move(teamData));
    } else if (EventTypeUtils::IsChallengeEvent(event)) {
        battle = &Begin<EventQuestBattleData>(operation, std::move(teamData));
    } else {
        // A legends quest plays with a team of its own, so the index would say nothing about the
        // main team last used.
        if (!questLine->IsClassQuest() && !questLine->IsLegendsQuest()) LastPveTeamUsed = operation.MainTeamIndex;
        battle = &Begin<QuestBattleData>(operation, std::move(teamData));
        battle->IsSeasonalEventBattle = questLine->EventQuestLine() && event == EventType::Seasonal;
    }
    // Needs the record that one of the branches has made.
    SetLevel(*battle, quest.Level, *_progress->Progression);
    battle->LevelId = operation.LevelId;
    battle->ActiveQuestLineId = operation.ActiveQuestLineId;
    battle->Items = _progress->Heroes->GetBattleItems(team);
}

// ---- against other players ----

void BattlingState::StartPvpBattle(const StartPvpBattleOperation& operation) {
    FinishPendingBattleAndLogErrorIfNeeded();
    // A player under a shield cannot attack.
    GLH::Assert(!_pvpShield.ShieldEnabled());
    // With a level this is an attack on an outpost, which has to be unlocked. Without one it is a
    // raid.
    if (operation.LevelId) {
        GLH::Assert(_progress->Map->IsLevelUnlocked(*operation.LevelId));
        GLH::Assert(Config().Map->GetLevelConfiguration(*operation.LevelId).IsOutpost());
    }
    // An outpost looks its opponent up by level. A raid takes the one already in RaidOpponent,
    // which has to be there before the start.
    const OpponentData* opponent = operation.LevelId ? &GetOpponentForOutpost(*operation.LevelId) : RaidOpponent.get();
    GLH::AssertNotNull(opponent);
    GLH::Assert(_progress->PvpEnergy.GetCurrentAmount() > 0);
    // The team is built before the energy is spent, so an empty one fails without a cost.
    TeamData team = FieldTeam(_progress->Heroes->GetMainTeam(operation.MainTeamIndex));
    LastPvpTeamUsed = operation.MainTeamIndex;
    _progress->AddPvpEnergy(-1);
    _progress->Missions->ProcessEvent(PvpBattleEnteredMissionEvent());

    auto& battle = Begin<PvpBattleData>(operation, std::move(team));
    battle.Opponent = *opponent;
    // Stays empty for a raid, which is how the two kinds can be told apart later.
    battle.LevelId = operation.LevelId;
}

void BattlingState::StartPvpEventBattle(const StartPvpEventBattleOperation& operation) {
    PvpEventState& tournament = *_progress->PvpEvents;
    // A running battle is refused here and not finished on the player's behalf.
    GLH::Assert(!BattleData);
    GLH::Assert(tournament.CanBattle());
    GLH::Assert(tournament.LivesLeft > 0);
    GLH::AssertNotNull(RaidEventOpponent);
    // The event keeps its attack team by its rarity and element requirements, so the operation
    // names no team index.
    TeamData team = FieldTeam(_progress->Heroes->GetPvpEventAttackTeam(tournament.RarityRequirementsId(),
                                                                       tournament.ElementRequirementsId()));
    GLH::Assert(tournament.AvailableAttacks > 0);
    tournament.AddAvailableAttacks(-1);
    // The opponent is noted at the start and not at the end, so a battle that is fled counts as
    // well.
    tournament.PreviousOpponentIds.push_back(RaidEventOpponent->Id);
    _progress->Missions->ProcessEvent(PvpEventBattleEnteredMissionEvent());

    auto& battle = Begin<PvpEventBattleData>(operation, std::move(team));
    battle.Opponent = *RaidEventOpponent;
    // The list is created even if the event has no special rule. It then holds no entries, which
    // differs from having no list.
    battle.LevelProperties.emplace();
    if (const std::string rule = tournament.ActiveEventSpecialRuleId(); !rule.empty()) {
        battle.LevelProperties->push_back(rule);
    }
}

// ---- with the alliance ----

void BattlingState::StartTitanBattle(const StartTitanBattleOperation& operation) {
    FinishPendingBattleAndLogErrorIfNeeded();
    // The titan is handed in by the operation and may be null. The id goes into the message
    // because there is nothing else to name it by.
    GLH::AssertWithContext(operation.Titan != nullptr, "There is no titan " + operation.TitanId);
    GLH::Assert(_progress->TitanEnergy.GetCurrentAmount() > 0);
    const TeamDefinition team = _progress->Heroes->GetMainTeam(operation.MainTeamIndex);
    // The definition stays usable for the items below, while this data is moved into the record.
    TeamData teamData = FieldTeam(team);
    LastTitanTeamUsed = operation.MainTeamIndex;
    _progress->AddAllianceEnergy(-1);
    _progress->Missions->ProcessEvent(TitanBattleEnteredMissionEvent());

    auto& battle = Begin<TitanBattleData>(operation, std::move(teamData));
    battle.Items = _progress->Heroes->GetBattleItems(team);
    // Copies what the titan is but not its damage, so the two lines below are needed as well.
    battle.SetTitan(*operation.Titan);
    // Damage dealt to the titan before this battle. TitanBattleLogic subtracts it from the maximum
    // to get the starting values.
    battle.TitanHealthDamageReceived = operation.InitialHealthDamage;
    battle.TitanArmorDamageReceived = operation.InitialArmorDamage;
}

void BattlingState::StartWarBattle(const StartWarBattleOperation& operation) {
    FinishPendingBattleAndLogErrorIfNeeded();
    // The opponent has to be chosen before the start, and its team is taken from it below.
    GLH::AssertNotNull(WarOpponent);
    // The members come with the operation and not from a stored team. Empty slots are dropped on
    // the way, so the assertion below looks at the result and not at the number of members sent.
    TeamData team = TeamData::ExtractFromProgress(*_progress, Config(), operation.TeamMembers);
    GLH::AssertWithContext(!team.IsEmpty(), "The team cannot be empty!");
    _progress->Missions->ProcessEvent(AllianceWarBattleEnteredMissionEvent());

    auto& battle = Begin<AllianceWarBattleData>(operation, std::move(team));
    // The opponent's team goes into the record as well, so the battle has both sides.
    battle.OpponentId = WarOpponent->Id;
    battle.OpponentTeamData = WarOpponent->TeamData;
    battle.WarConfigId = WarOpponent->WarConfigId;
}

void BattlingState::StartHexMapBattle(const StartHexMapBattleOperation& operation) {
    // As in the event start, a pending battle blocks this one.
    GLH::Assert(!BattleData);
    std::vector<TeamMemberDefinition> members;
    // Only the owned ids are needed to build the team. The whole members are stored in the record
    // further down.
    for (const HexMapTeamMember& member : operation.TeamMembers) members.push_back(member.OwnedIds);
    TeamData team = TeamData::ExtractFromProgress(*_progress, Config(), members);
    BattleItems items = HexMapItems(operation.BattleItemIds, *_progress);
    // A copy, so that appending the level's properties leaves the shared configuration alone.
    // Those of the map come first, and an id found in both appears twice.
    std::vector<std::string> properties = Config().Events->HexMap->LevelPropertyIds;
    if (operation.LevelId) {
        const auto& ofLevel = Config().Quests->GetQuestConfiguration(*operation.LevelId).Level.PropertyIds();
        properties.insert(properties.end(), ofLevel.begin(), ofLevel.end());
    }

    // Neither energy nor a mission event is involved in this mode, so the record follows directly
    // on the checks.
    auto& battle = Begin<HexMapBattleData>(operation, std::move(team));
    battle.Items = std::move(items);
    battle.LevelProperties = std::move(properties);
    battle.LevelId = operation.LevelId;
    battle.TitanEnemyConfigId = operation.EnemyId;
    battle.TitanLevel = operation.TitanLevel;
    battle.TitanMaxHealth = operation.TitanMaxHealth;
    battle.TitanDamageReceived = operation.TitanDamageReceived;
    battle.HordeEnemiesLeft = operation.HordeEnemiesLeft;
    // Kept beside OwnTeam, which holds just the hero and weapon definitions and no longer the
    // slots they came from.
    battle.TeamMemberDefinitions = operation.TeamMembers;
    battle.BlessingsToAmounts = operation.BlessingsToAmounts;
}

}  // namespace morvik
