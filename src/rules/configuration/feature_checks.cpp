/*
 * Compares entries of the rules with each other and fails at the first contradiction: waves that
 * cannot be filled, events without quest lines or rewards, gaps in what players grow by, summons
 * with nothing to give, an island that cannot be set up. Each public check has its own section,
 * and later sections reuse helpers of the first, such as CheckDraws(), CheckEnd() and
 * CheckProperties(). The configuration is read and never changed. Ids are looked up and used here
 * without a test, and some lists are taken to be filled, so the demands on single members have to
 * hold before these checks run.
 */
#include <algorithm>
#include <array>
#include <limits>
#include <numeric>
#include <ranges>
#include <set>

#include "rules/battle/board/records/wave_formation.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_configuration.h"
#include "rules/battle/skills/properties/choice/special_choice.h"
#include "rules/common/contradiction.h"
#include "rules/common/glh.h"
#include "rules/configuration/contradictions.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_persisted_state.h"
#include "rules/map/level_properties.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/minigames/casino_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_ascension_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/lottery_buckets.h"
#include "rules/social/invites/virality_configuration.h"

namespace morvik {

namespace {

// ---- levels ----

bool HasEnemyOfSize(const LevelConfiguration& level, const BattleConfiguration& battle, int32_t size) {
    // The width has to be equal, not merely small enough: an enemy of one column does not fill a
    // place of two.
    return GLH::Any(level.CommonEnemyIds,
                    [&](const std::string& id) { return battle.Enemies.Item(id)->SizeInColumns() == size; });
}

// Goes through the places of all common formations, since the waves that are not predetermined
// come from these. CheckLevel() calls it only if there is such a wave.
void CheckDrawnWaves(const LevelConfiguration& level, const BattleConfiguration& battle) {
    for (const std::string& id : level.CommonFormationIds) {
        for (const EnemyPositionInFormation& place : battle.WaveFormations.Item(id)->EnemyPositions) {
            // A place is filled in one of two ways. A random one needs some common enemy of
            // exactly its width; any other names a position in the list of common enemies, which
            // has to exist. With three common enemies, an index of 2 is filled and 3 is not.
            const bool isFilled = place.ChooseRandomEnemy() ? HasEnemyOfSize(level, battle, place.SizeInColumns)
                                                            : place.EnemyIndex < std::ssize(level.CommonEnemyIds);
            Require(isFilled, level.CommonEnemyIds,
                    "none fits a place of the formation \"" + id + "\" that is " + std::to_string(place.SizeInColumns) +
                        " columns wide");
        }
    }
}

// A predetermined wave brings its own enemies, so the places index into its EnemyDefinitions and
// not into the common enemies of the level. More enemies than places are accepted; with two
// enemies, a place with index 2 fails.
void CheckGivenWave(const WaveConfiguration& wave, const BattleConfiguration& battle) {
    for (const EnemyPositionInFormation& place : battle.WaveFormations.Item(wave.WaveFormationId)->EnemyPositions) {
        Require(place.EnemyIndex < std::ssize(wave.EnemyDefinitions), wave.EnemyDefinitions,
                "the formation \"" + wave.WaveFormationId + "\" has places for more");
    }
}

// A horde fights by the rules of the island and by those of its level. A battle has one special for everybody, which
// comes with either of two rules.
void CheckProperties(const std::vector<std::string>& ofLevel, const BattleConfiguration& battle,
                     const std::vector<std::string>& ofIsland = {}) {
    // One set for both lists, so that a rule of the island also counts against the same kind of
    // rule in the level.
    std::set<LevelPropertyType> kinds;
    // The island comes first, so if it clashes with a level, the id that is reported is the one in
    // the level.
    for (const auto* ids : {&ofIsland, &ofLevel}) {
        for (const std::string& id : *ids) {
            LevelPropertyType kind = battle.LevelProperties.Item(id)->PropertyType();
            // Both kinds are counted as one, so a level with one of each fails just like a level
            // with two of the same. The message then says EventSpecial, whichever of the two
            // stands second.
            if (kind == LevelPropertyType::CodeElements) kind = LevelPropertyType::EventSpecial;
            Require(kinds.insert(kind).second, id, "a battle takes only one rule of a kind, and has " + NameOf(kind));
        }
    }
}

// Looks at the first position alone: a rule of the right kind in second place fails as well. The
// list is tested for emptiness before its first element is read.
void CheckFirstProperty(const LevelConfiguration& level, LevelPropertyType kind, const BattleConfiguration& battle) {
    const std::vector<std::string>& ids = level.PropertyIds();
    Require(!ids.empty() && battle.LevelProperties.Item(ids[0])->PropertyType() == kind, ids,
            "in this event " + NameOf(kind) + " comes first");
}

// Each entry brings others of its table with it, and they theirs: that has to end.
template <class Table, class Entry, class Brings>
void CheckEnd(const Table& table, const Entry& entry, const Brings& brings, std::set<std::string> around = {}) {
    // `around` holds the ids on the way from the first entry down to this one. It is passed by
    // value, so each branch has its own copy: if A brings B and C, and both bring D, that passes,
    // while A bringing B and B bringing A fails at the second A.
    Require(around.insert(entry.Id).second, entry.Id, "it brings itself with it, without end");
    // Each step down adds an id that was not on the way yet, so the depth cannot exceed the number
    // of entries in the table, and the recursion ends even for rules that are wrong.
    for (const std::string& id : brings(entry)) CheckEnd(table, *table.Item(id), brings, around);
}

// Compares ids alone: two entries with the same id fail even if their other values, such as an
// amount, differ.
template <class Entries>
void CheckDistinct(const Entries& entries) {
    std::set<std::string> ids;
    for (const auto& entry : entries) Require(ids.insert(entry.Id).second, entry.Id, "it stands here twice");
}

// Its newcomers are those of a level.
bool IsHorde(const std::string& property, const BattleConfiguration& battle) {
    return battle.LevelProperties.Item(property)->PropertyType() == LevelPropertyType::Horde;
}

// A quest has a formation for each wave that is drawn, a level of the map one for all.
void CheckLevel(const LevelConfiguration& level, const BattleConfiguration& battle, bool isQuest) {
    CheckProperties(level.PropertyIds(), battle);
    // The rule may stand anywhere in the list here. For the levels of the island CheckIsland()
    // asks in addition that it comes first.
    const bool isHorde = GLH::Any(level.PropertyIds(), [&](const std::string& id) { return IsHorde(id, battle); });
    // Asked even if all waves are predetermined. Nothing is drawn then, and CheckDrawnWaves(),
    // which otherwise looks at the common enemies, is not called.
    Require(!isHorde || !level.CommonEnemyIds.empty(), level.CommonEnemyIds, "those who join the horde are missing");
    // The size is cast because it is unsigned: two waves minus three predetermined ones have to
    // give -1 for the next line to notice, and would otherwise wrap around to a huge number.
    const auto drawn = level.NumberOfWaves - static_cast<int32_t>(level.PredeterminedWaves.size());
    Require(drawn >= 0, level.NumberOfWaves, "there are more predetermined waves");
    // With 4 waves, 1 of them predetermined, 3 are drawn: a quest needs at least three formations
    // and a level of the map one. If none is drawn, both may have an empty list.
    Require(std::ssize(level.CommonFormationIds) >= (isQuest ? drawn : std::min(drawn, 1)), level.CommonFormationIds,
            std::to_string(drawn) + " waves are drawn from these");
    // Formations that no wave would use are not held against the level.
    if (drawn > 0) CheckDrawnWaves(level, battle);
    for (const WaveConfiguration& wave : level.PredeterminedWaves) CheckGivenWave(wave, battle);
}

// The first chance is the one for no reward. Chances of 10, 0, 0 add up to no more than the first,
// so the rewards may be empty; 10, 5, 0 add up to 15, and then some reward needs a weight above 0.
// This takes the chances to be not empty and none of them negative, which DrawnWeights demands for
// the provinces.
void CheckRewards(const std::vector<RewardItemConfiguration>& rewards, const std::vector<int32_t>& chances) {
    const bool areDrawn = std::accumulate(chances.begin(), chances.end(), 0) > chances.front();
    const bool canBe = GLH::Any(rewards, [](const RewardItemConfiguration& reward) { return reward.Weight > 0; });
    Require(!areDrawn || canBe, rewards, "there is nothing to draw");
}

// With a count of 0 the weights are not even read, so they may all be 0. Otherwise the list must
// not be empty, because std::ranges::max() has no result for an empty range; the table Counts
// demands five or six entries for the lists that are passed here.
void CheckDraws(int32_t count, const std::vector<int32_t>& weights) {
    Require(count < 1 || std::ranges::max(weights) > 0, weights, "no weight is above 0, but something is drawn");
}

void CheckQuestLine(const QuestLineConfiguration& line, const LogicConfiguration& rules) {
    using enum QuestLineDifficulty;
    // The kinds of lines that exist outside events. The rule works in one direction only: these
    // must not name an event, but a line of another kind without an event is not refused here.
    constexpr std::array ofNoEvent = {None,    RecurringCommon, RecurringUncommon, RecurringRare, RecurringWeapon,
                                      Special, ClassQuest};
    Require(line.EventOrigin.empty() || !GLH::ArrayContains(ofNoEvent, line.Difficulty), line.EventOrigin,
            "a line of the kind " + NameOf(line.Difficulty) + " is played in no event");
    for (const QuestConfiguration& quest : line.Quests) {
        // `true` asks for one formation for each drawn wave, as the quests need.
        CheckLevel(quest.Level, *rules.Battle, true);
        // The type comes from the event that the line names. Having the boost is not enough for
        // such a quest: it has to be the first rule of the level.
        if (rules.Events->GetEventType(line.EventOrigin) == EventType::RecurringMasterwork)
            CheckFirstProperty(quest.Level, LevelPropertyType::MasterworkBoost, *rules.Battle);
    }
}

// Called for both difficulties of both seasons. Checks the number of levels, then each level, then
// how the levels are spread over the provinces and what these give.
void CheckMap(const LogicConfiguration& rules, MapSeasons season, LevelDifficultyMode difficulty) {
    const auto& levels = rules.Map->Levels(season, difficulty);
    // For normal difficulty this is the same list as `levels`, and the comparison below holds by
    // itself. A hard mode may be left out altogether, but one that exists needs as many levels as
    // the normal one: 40 and 0 pass, 40 and 39 do not.
    const auto& whole = rules.Map->Levels(season, LevelDifficultyMode::Normal);
    Require(levels.empty() || levels.size() == whole.size(), levels,
            std::to_string(levels.size()) + " levels, but " + std::to_string(whole.size()) + " of normal difficulty");
    for (const auto& level : levels) CheckLevel(*level, *rules.Battle, false);
    for (const auto& [id, province] : rules.Map->Provinces(season, difficulty)) {
        // `id` is bound again in the capture because not every compiler lets a lambda capture a
        // structured binding directly.
        const auto isHere = [&, &id = id](const auto& level) { return level->ProvinceId == id; };
        const auto first = std::ranges::find_if(levels, isHere);
        Require(first != levels.end(), *province, "the province has no level");
        // The levels of a province have to form one run. In the order A, A, B, A the run of A ends
        // at B, and the last A, found behind it, makes the check fail.
        const auto end = std::find_if_not(first, levels.end(), isHere);
        Require(std::none_of(end, levels.end(), isHere), *province, "its levels do not stand together");
        CheckRewards(province->RewardHeroes, province->HeroRewardWeights);
        CheckRewards(province->RewardWeapons, province->WeaponRewardWeights);
        // A limit of 0 means that nothing of this sort is drawn, and its weights are not looked
        // at.
        CheckDraws(province->CraftingRewardLimit, province->CraftingRarityWeights);
        CheckDraws(province->AscensionRewardLimit, province->AscensionRarityWeights);
        CheckDraws(province->WeaponPartRewardLimit, province->WeaponPartRarityWeights);
    }
}

}  // namespace

// Begins with what battles share, the specials, the formation of players and the Titans, and then
// goes through the levels of the maps and of the quest lines.
void CheckLevels(const LogicConfiguration& rules) {
    // Collects the specials that a special can cast in its place through a random or a rotating
    // property. CheckEnd() follows these ids, so two specials that choose each other are found
    // here and not in the middle of a battle.
    const auto castInItsPlace = [&](const CharacterSpecialConfiguration& special) {
        std::vector<std::string> ids;
        // A special without properties counts as one with an empty list. value_or() returns a
        // copy, which lives as long as the loop over it.
        for (const std::string& id : special.PropertyIds.value_or(std::vector<std::string>())) {
            const auto* const property = rules.Battle->SpecialProperties.Item(id).get();
            // The cast gives null for a property of another class, which then adds nothing.
            if (const auto* random = dynamic_cast<const RandomSpecialPropertyConfiguration*>(property))
                ids.insert(ids.end(), random->SpecialActionIds.begin(), random->SpecialActionIds.end());
            if (const auto* rotating = dynamic_cast<const RotatingSpecialPropertyConfiguration*>(property))
                ids.insert(ids.end(), rotating->SpecialActionIds.begin(), rotating->SpecialActionIds.end());
        }
        return ids;
    };
    for (const auto& special : rules.Battle->CharacterSpecials.Values()) {
        if (special->StatusEffects) CheckDistinct(*special->StatusEffects);
        CheckEnd(rules.Battle->CharacterSpecials, *special, castInItsPlace);
    }
    const WaveFormation& ofPlayers = rules.Battle->PvpFormation();
    Require(ofPlayers.EnemyPositions.size() >= 5, ofPlayers, "a team of five fights in it");
    Require(!rules.Battle->GetEnemies(EnemyType::Titan, MapSeasons::Season1).empty(), rules.Battle->Enemies,
            "alliances need a Titan of the first season to hunt");
    for (const auto season : {MapSeasons::Season1, MapSeasons::Season2}) {
        for (const auto difficulty : {LevelDifficultyMode::Normal, LevelDifficultyMode::Hard}) {
            CheckMap(rules, season, difficulty);
        }
    }
    for (const auto* lines :
         {&rules.Quests->QuestLines, &rules.Quests->ClassQuestLines, &rules.Quests->LegendsQuestLines}) {
        for (const auto& line : lines->Values()) CheckQuestLine(*line, rules);
    }
}

// ---- calendars ----

std::vector<const QuestLineConfiguration*> LinesOf(const GenericEventDefinition& event,
                                                   const QuestsConfiguration& quests) {
    // The result points into the tables of `quests` and is valid only as long as they are.
    std::vector<const QuestLineConfiguration*> lines;
    for (const auto* table : {&quests.QuestLines, &quests.ClassQuestLines, &quests.LegendsQuestLines}) {
        for (const auto& line : table->Values()) {
            // Lines of the island are left out even if they name the event.
            if (line->EventOrigin == event.Id && !line->IsMonsterIsland()) lines.push_back(line.get());
        }
    }
    return lines;
}

// Without lines, an event's button on the base leads to a map without it. Without rewards of its own, it would pay
// those of another one. The island has neither, but hordes and chests.
void CheckEvent(const GenericEventDefinition& event, const LogicConfiguration& rules, const LogicConfiguration* inUse) {
    const EventsConfiguration& events = *rules.Events;
    if (event.Type == EventType::MonsterIsland) {
        // The check ends here for the island, so the demands below, for quest lines and for
        // rewards of ranks, are not made of it.
        return Require(events.HexMap->RewardsByEventId.ContainsKey(event.Id), event.Id,
                       "there are no rewards for it in events.hexMap.rewardsByEventId");
    }
    const auto lines = LinesOf(event, *rules.Quests);
    const auto isIt = [&](const auto& other) { return other.Id == event.Id; };
    // Without `inUse`, or if the rules in use do not have this event, this is false and the event
    // needs at least one quest line.
    const bool isPlayed = inUse && inUse->Events->GetFirstMatchingEvent(isIt, 0);
    Require(isPlayed || !lines.empty(), event.Id,
            "the event stands in the calendar, but no quest line has it as its eventOrigin");
    // An event that is being played is excused from having lines, but not from this: its ranks
    // still need both tables of rewards.
    if (event.Type == EventType::AllianceOps) {
        const bool hasBoth = events.AllianceEventPlayerRankRewards.ContainsKey(event.Id) &&
                             events.AllianceEventAllianceRankRewards.ContainsKey(event.Id);
        Require(hasBoth, event.Id, "its ranks have no rewards in events.allianceEvent...RankRewards");
    } else if (EventTypeUtils::IsChallengeEvent(event.Type)) {
        // These rewards are found by the id of the line and not by that of the event, so an event
        // with three lines needs three entries. One that has lost its lines while it is played
        // needs none.
        for (const auto* line : lines) {
            Require(events.EventQuestLineToFinalRewards.ContainsKey(line->Id), line->Id,
                    "its ranks have no rewards in events.eventQuestLineToFinalRewards");
        }
    }
}

void CheckCalendars(const LogicConfiguration& rules, const LogicConfiguration* inUse) {
    const EventsConfiguration& events = *rules.Events;
    for (const auto* entries : {&events.UniqueEvents, &events.RecurringEventEntries}) {
        for (const GenericEventDefinition& event : *entries) {
            // A disabled event may be incomplete: neither its rotation nor its lines and rewards
            // are looked at.
            if (events.IsDisabled(event)) continue;
            // GetEventType() is given the id alone, and other code relies on its answer, as
            // CheckQuestLine() does to recognise a masterwork event. If it disagreed with the
            // entry, the same event would be treated as two different types.
            Require(events.GetEventType(event.Id) == event.Type, event.Id,
                    "the event stands in the calendar, but not in the rotation of its type, " + NameOf(event.Type));
            CheckEvent(event, rules, inUse);
        }
    }
    const WarBundleConfiguration& warBundle = rules.Shop->WarBundle;
    // Equal values pass, since the sale then ends just as the next one begins.
    Require(warBundle.Duration <= warBundle.Timeout, warBundle.Duration, "it is sold again before that, each timeout");
    const int64_t registration = rules.PvpEvents->PvpEventSchedule.RegistrationDuration;
    for (const PvpEventDefinition& tournament : rules.PvpEvents->PvpEventEntries) {
        // A skipped tournament is excused from this, but not from the rule about hordes below. The
        // comparison is strict: with a start at 1000 and a registration of 100, an end at 1100
        // fails and 1101 passes.
        Require(tournament.Skipped || tournament.StartTime() + registration < tournament.EndTime(), tournament,
                "the tournament ends before its registration");
        Require(!IsHorde(tournament.SpecialRuleId, *rules.Battle), tournament.SpecialRuleId,
                "players fight each other in it, and there is no horde to come");
    }
    for (const MonthlyBonusSummonDefinition& month : rules.Shop->Lottery.MonthlyBonusSummon.BonusSummonDefinitions) {
        // Whatever is not a month of heroes is taken as one of weapons. The id of the month is
        // compared with the origin of the heroes or weapons, so a misspelt one shows as an empty
        // list.
        const auto gifts = month.Type == BonusSummonType::MonthlyHero
                               ? rules.Battle->GetEventAssociatedHeroes(month.Id)
                               : rules.Battle->GetEventAssociatedWeapons(month.Id);
        Require(!gifts.empty(), month.Id, "nobody and nothing has this origin");
    }
}

// ---- how players grow ----

// Of what is reached row by row.
template <class Rows, class Number>
void CheckRising(const Rows& rows, const Number& number) {
    // Starting from 0 also refuses a negative first row. Equal neighbours are accepted: 0, 5, 5, 8
    // passes, while 5, 3 fails at the 3.
    int32_t before = 0;
    for (const auto& row : rows) {
        // A reference, so that Require() is given the member itself and not a copy. std::invoke()
        // takes rows that are objects as well as pointers to them.
        const int32_t& needed = std::invoke(number, row);
        Require(needed >= before, needed, "the rows go up, and before this comes " + std::to_string(before));
        before = needed;
    }
}

// The onboarding has him build there when his stronghold has reached its second level.
void CheckFirstBuildings(const LogicConfiguration& rules) {
    constexpr int32_t Stronghold = 2;
    const BaseConfiguration& base = *rules.Base;
    // The first pair is spelled out because the type of the list is deduced from it; braces alone
    // have no type.
    for (const auto& [slot, type] :
         {std::pair("area2_a1", BuildingType::TrainingCamp), {"area1_a3", BuildingType::Mine}}) {
        const BuildingSlotConfiguration& place = base.Slots.Item(slot);
        const BuildingConfiguration& kind = base.Buildings.Item(type);
        const std::string lesson = "a new player builds his first " + NameOf(type) +
                                   " there, with a stronghold of level " + std::to_string(Stronghold);
        // The slot and the building each have their own demand on the stronghold, and the slot
        // must be meant for this kind of building. If one of the three fails, the lesson cannot be
        // played, so they share a message.
        Require(place.LevelRequirement <= Stronghold, place.LevelRequirement, lesson);
        Require(place.Type == kind.SlotType, place.Type, lesson);
        Require(kind.GetRequiredStrongholdLevel() <= Stronghold, kind, lesson);
    }
}

// Somebody can fight at each level.
void CheckTeamCosts(const LogicConfiguration& rules) {
    // Starts at the largest number, so that the first cost read replaces it. The table Counts
    // demands rows for the rarities, or no level of a player could pass below.
    int32_t cheapest = std::numeric_limits<int32_t>::max();
    for (const auto& rarity : rules.CharacterLevelUp->LevelUpParametersPerRarity) {
        for (const auto& hero : rarity.Parameters) cheapest = std::min(cheapest, hero.TeamCost);
    }
    for (const XpLevelConfiguration& level : rules.Progression->XpLevels) {
        // An equal cost is enough: if the cheapest hero costs 3, a level that allows 3 passes and
        // one that allows 2 fails.
        Require(level.MaximumTeamCost >= cheapest, level.MaximumTeamCost,
                "there is no team for this: the cheapest hero costs " + std::to_string(cheapest));
    }
}

void CheckGrowth(const LogicConfiguration& rules) {
    CheckRising(rules.Virality->MilestoneRewards, &ViralityRewardConfiguration::InvitesRequired);
    CheckRising(rules.Raids->RaidTiers.Values(), &RaidTierConfiguration::MinTrophies);
    const BaseConfiguration& base = *rules.Base;
    CheckFirstBuildings(rules);
    CheckTeamCosts(rules);
    Require(base.BuildingUpdateCurrentStrongholdLevelLimit <= base.TrueStrongholdMaxLevel(),
            base.BuildingUpdateCurrentStrongholdLevelLimit,
            "the stronghold has " + std::to_string(base.TrueStrongholdMaxLevel()) + " levels");
    // Runs over the names of the enum and not over the table, so a value that is added to
    // BuildingType fails here until the rules describe it.
    for (const EnumTable::Entry& type : EnumTableOf(BuildingType{}).Entries()) {
        Require(base.Buildings.ContainsKey(static_cast<BuildingType>(type.Value)), base.Buildings,
                "there is no " + type.Name);
    }
    for (const BuildingConfiguration& kind : base.Buildings.Values()) {
        const std::vector<int32_t>& limits = Present(kind.BuildingsPerStrongholdLevel);
        // A limit of 0 is fine for some levels of the stronghold, as long as a later or earlier
        // one allows the building.
        Require(GLH::Any(limits, [](int32_t limit) { return limit > 0; }), limits, "nobody could ever build it");
        const bool isSingle = kind.Type == BuildingType::Casino || kind.Type == BuildingType::Bank;
        Require(!isSingle || kind.IsUnique(), limits, "a base has only one");
    }
    for (const ClassGameCardsPerRewardAmount& deal : rules.Casino->ClassGameCardsPerRewardAmountPerLevel) {
        // The values of a deal are the numbers of cards, so their sum is the size of the deck.
        // Values of 2, 2 and 1 are enough for five draws, but not for six.
        Require(GLH::Sum(deal.Values, std::identity()) >= rules.Casino->ClassGameMaxDraws, deal.Values,
                "there are fewer cards than draws");
    }
    for (const auto& rarity : rules.WeaponLevelUp->LevelUpParametersPerRarity) {
        for (const auto& level : rarity.Parameters) CheckDraws(level.DisassemblyDraws, level.DisassemblyRarityWeights);
    }
    const HeroClassConfiguration& classes = *rules.HeroClass;
    for (const auto& hero : rules.Battle->Heroes.Values()) {
        // The id of the weapon is made from the element, so no member of the rules names it and
        // the table of references cannot find it missing.
        const std::string ownWeapon = BattleConfiguration::DefaultWeaponIdOf(hero->Element);
        // A pointer to the entry in the table, or null if there is none; hence the test before the
        // entry behind it is read.
        const auto* const weapon = rules.Battle->Weapons.TryGetValue(ownWeapon);
        Require(weapon && (*weapon)->Element == hero->Element, hero->Element,
                "battle.weapons has no " + ownWeapon + " of this element");
        Require(hero->ClassType == HeroClassType::None || classes.ClassTalents.ContainsKey(hero->ClassType),
                hero->ClassType, "there is no such class in heroClass.classTalents");
        const std::string costumeItem = CostumeItemConfiguration::GetCostumeItemIdFromCostumeId(hero->Id);
        // The id of the item is derived from that of the costume, so the two tables have to be
        // kept in step by hand: a new costume needs its item too.
        Require(!hero->IsCostume() || rules.Inventory->Items.ContainsKey(costumeItem), hero->Id,
                "a costume is given as its item, and inventory.items lacks " + costumeItem);
        // The parent is looked up only for a costume, as the test before it ends the expression
        // for all others.
        Require(!hero->IsCostume() || hero->Element == rules.Battle->GetHeroConfig(hero->ParentHeroId).Element,
                hero->Element, hero->ParentHeroId + " is of another element, and shares his weapon");
        // Costumes have recipes of their own, so those of the heroes do not help them.
        const auto& recipes = hero->IsCostume() ? rules.HeroAscension->CostumeRecipes : rules.HeroAscension->Recipes;
        // A recipe is known by the level it leads to, and none is needed for level 1. For a rarity
        // that ends at level 4 there have to be recipes to 2, 3 and 4; one that ends at 1 needs
        // none.
        for (int32_t level = 2; level <= rules.CharacterLevelUp->MaxAscensionLevel(hero->Rarity); level++) {
            const RarityAscensionPairId next{hero->Rarity, level};
            const auto leadsThere = [&](const auto& recipe) { return recipe->RarityAscensionPairId() == next; };
            Require(GLH::Any(recipes, leadsThere), recipes, "none leads to rarity/ascension level " + next.ToString());
        }
    }
    for (const auto& talent : classes.TalentBonusProperties.Values()) {
        Require(classes.TalentNodeCosts.ContainsKey(talent->NodeClass()), talent->Id,
                "heroClass.talentNodeCosts lacks " + NameOf(talent->NodeClass()));
    }
    for (int32_t place = 0; place < std::ssize(classes.TalentTree); place++) {
        const TalentTreeNodeConfiguration& node = classes.TalentTree[place];
        // The id of a node doubles as its position, counted from 0. Inserting a node in the middle
        // therefore means renumbering all that follow.
        Require(node.Id == place, node.Id,
                "the nodes are numbered in their order, so this is " + std::to_string(place));
        // All classes share one tree, so a new type of node needs a bonus in each of them.
        for (const auto& talents : classes.ClassTalents.Values()) {
            Require(talents->NodeTypeToTalentBonusId.ContainsKey(node.NodeType), node.NodeType,
                    NameOf(talents->ClassType) + " has no such node");
        }
    }
}

// ---- the shop ----

void CheckShop(const LogicConfiguration& rules) {
    for (const auto& offer : rules.Shop->Offers.Values()) CheckDistinct(offer->Products);
    // Finds the passes and boosts that a VIP package holds, which are products themselves.
    // CheckEnd() follows them, so a package that contains itself, directly or through another one,
    // is refused.
    const auto passesIn = [](const ProductDefinition& product) {
        std::vector<std::string> ids;
        const auto* const pass = product.TryAs<VipPackageOfferProductDefinition>();
        // For any other product the cast gives null, and the loop runs over an empty list.
        for (const EntityIdWithAmount& entity : pass ? pass->InstantContents : std::vector<EntityIdWithAmount>()) {
            // The id is optional, but EntityPlaces has a place for both of these types, so here it
            // is taken to be present.
            if (entity.Type == EntityType::VipPass || entity.Type == EntityType::VipBoost) ids.push_back(*entity.Id);
        }
        return ids;
    };
    for (const auto& product : rules.Shop->Products.Values()) {
        CheckEnd(rules.Shop->Products, *product, passesIn);
        // Null for products that are not summons, which the two demands below let pass.
        const auto* const summon = product->TryAs<LotteryProductDefinition>();
        Require(!summon || !summon->BonusChestEnabled || !IsNullOrEmpty(summon->BonusChest), product->Id,
                "it promises a bonusChest, and names none");
        Require(!summon || !summon->GivesWeapons() || summon->AssociatedEvent != "RecurringCostume", product->Id,
                "a summon of costumes has no weapons");
    }
    const LotteryConfiguration& lottery = rules.Shop->Lottery;
    const auto checkPage = [&](const LotteryProductDefinition& summon) {
        const std::string ten = summon.Bulk10ProductId();
        Require(rules.Shop->Products.ContainsKey(ten), summon.Id,
                "its page also offers ten, and shop.products lacks " + ten);
    };
    // Fills the buckets as they would be at `time` and asks whether something can be drawn. What
    // is available depends on the moment, so the same summon can pass for one period and fail for
    // another.
    const auto checkDraw = [&](const LotteryProductDefinition& summon, int64_t time, const std::string& id) {
        LotteryProductBucketManager buckets(summon);
        buckets.PopulateBuckets(rules, time);
        Require(buckets.CanBeDrawn(), id, "of some rarity that it gives there is nobody and nothing then");
    };
    // The full check of one summon: its page, a single draw, and draws from the larger packs.
    const auto checkSummon = [&](const std::string& id, int64_t time) {
        const auto& summon = rules.Shop->GetProduct(id).As<LotteryProductDefinition>();
        checkPage(summon);
        checkDraw(summon, time, id);
        // The packs are products of their own, so a good single summon says nothing about them.
        // One that does not exist is passed over.
        for (const BulkSize size : {BulkSize::Bulk10, BulkSize::Bulk30}) {
            const auto bulk = GLH::Lookup(rules.Shop->Products, ShopConfiguration::GetBulkProductId(id, size));
            if (bulk) checkDraw(bulk->As<LotteryProductDefinition>(), time, bulk->Id);
        }
    };
    // These stand without a period, so there is no start to test them at, and 0 is passed.
    for (const auto* id : {&lottery.EpicHeroSummonId, &lottery.EpicWeaponSummonId, &lottery.DailySummonId}) {
        checkSummon(*id, 0);
    }
    for (const RotationElement& featured : lottery.FeaturedRotation) checkSummon(featured.ProductId, 0);
    for (const auto& [event, summon] : rules.Shop->EventLotteryProducts) {
        // The summons of other events have periods, which are checked below.
        const auto isItsSeason = [&, &id = event](const GenericEventDefinition& other) {
            return other.Id == id && other.Type == EventType::Seasonal;
        };
        // Null unless the event is a seasonal one. If there is such an event, the summon is tested
        // as it will be when the event starts; otherwise only the page is checked at this point.
        const auto* const season = rules.Events->GetFirstMatchingEvent(isItsSeason, 0);
        season ? checkSummon(summon->Id, season->StartTime()) : checkPage(*summon);
    }
    std::set<std::string> begun, checked;  // most periods are alike
    const auto check = [&](const ScheduledLotteryEntry& period) {
        // One set serves for all the lists below, including the legends at the end, so ids must
        // differ between different lotteries too.
        Require(begun.insert(period.Id).second, period.Id, "another summon has a period with this id");
        // What makes two periods alike is the product and what it features: "a" with the heroes h1
        // and h2 becomes "a h1 h2". Dates are left out on purpose of sparing repeated draws.
        std::string kind = period.ProductId;
        for (const auto* featured : {&period.ScheduledHeroes, &period.ScheduledWeapons}) {
            for (const std::string& id : featured->value_or(std::vector<std::string>())) kind += " " + id;
        }
        // Only the first period of a kind is tested, at its own start; later ones of the same kind
        // rely on that result. The order in which periods are passed in therefore decides which
        // date is tried.
        if (checked.insert(kind).second) checkSummon(period.ProductId, period.StartDate);
    };
    for (const auto* periods :
         {&lottery.ScheduledLotteries, &lottery.MercenaryLottery, &lottery.MasterworkLottery,
          &lottery.AllianceOpsLottery, &lottery.ZombieLottery, &lottery.MonsterIslandLottery, &lottery.MusicLottery,
          &lottery.ChallengeLottery, &lottery.CostumeLottery, &lottery.Season2Lottery}) {
        for (const auto& period : periods->ScheduledLotteryEntries.Values()) check(*period);
    }
    for (const auto& item : rules.Inventory->Items.Values()) {
        const auto* const token = item->As<LotteryTokenItemConfiguration>();
        if (!token || !token->UseFromInventory) continue;
        // The product is derived from the id of the token by a function and not by a member of the
        // rules, so a token that is new in the rules may have none.
        const auto product =
            GLH::Lookup(rules.Shop->Products, InventoryConfiguration::GetProductAssociatedToToken(token->Id));
        Require(product != nullptr, item->Id, "the game knows no summon to use it for");
        const auto* const summon = product->TryAs<LotteryProductDefinition>();
        // The largest time lies behind the start of any period, so the summon must still have
        // something to give when its periods are over. A token may also belong to a product that
        // is no summon, and then nothing is drawn.
        if (summon) checkDraw(*summon, std::numeric_limits<int64_t>::max(), summon->Id);
    }
    for (const auto& chest : lottery.BonusChests.Values()) {
        CheckDraws(chest->CraftingRewardDraws, chest->CraftingRarityWeights);
    }
    // Leaves the whole function, so a check that does not concern the legends has to stand above
    // this line.
    if (!lottery.LegendsLottery.Enabled) return;
    // These give the heroes of all months before, and the calendar has forgotten those of its first periods.
    for (const auto& [id, period] : std::views::reverse(lottery.LegendsLottery.ScheduledLotteryEntries.Entries())) {
        // The periods arrive latest first. As check() tests only the first of each kind it meets,
        // this makes it the latest start of a kind that is tried, and the earliest only if it is
        // the sole one.
        check(*period);
    }
}

// ---- the island ----

void CheckIsland(const LogicConfiguration& rules) {
    constexpr int32_t Tries = 50, Difficulties = HexMapConfiguration::DifficultyCount;
    const HexMapConfiguration& island = *rules.Events->HexMap;
    // An island that is switched off may be unfinished; nothing about it is checked.
    if (!island.Enabled) return;
    // The limits are the borders between neighbouring difficulties: three difficulties would need
    // two of them.
    Require(std::ssize(island.DifficultyTitanLevelLimits) == Difficulties - 1, island.DifficultyTitanLevelLimits,
            "there are " + std::to_string(Difficulties) + " difficulties, so this needs one less");
    Require(std::ssize(island.CellTypes) == island.TotalCellCount(), island.CellTypes,
            "the island has " + std::to_string(island.TotalCellCount()) + " cells");
    for (const std::string& id : island.HordeLevelIds) {
        // The id of a horde is that of a quest line, whose quests are its levels. The result is
        // null if there is no such line, which is tested first below.
        const auto* const line = rules.Quests->GetQuestLineConfiguration(LevelId(id, 0));
        Require(line && std::ssize(line->Quests) >= Difficulties, id,
                "needs a quest line with a level for each difficulty");
        for (const QuestConfiguration& quest : line->Quests) {
            CheckFirstProperty(quest.Level, LevelPropertyType::Horde, *rules.Battle);
            // CheckLevel() compares the rules of a level among themselves. Here they are compared
            // once more together with those of the island, because both apply to the same battle.
            CheckProperties(quest.Level.PropertyIds(), *rules.Battle, island.LevelPropertyIds);
        }
    }
    for (const int32_t& start : island.StartCellIds) {
        // The order matters: whether a cell is walkable is asked only once it is known to be on
        // the map.
        Require(island.IsOnMap(start) && island.IsWalkable(start), start, "nobody can stand on this cell");
    }
    // The island is set up with chance, so a single success proves little. Trying the seeds 0 to
    // 49 finds rules that work for some seeds only, though not with certainty.
    for (int32_t seed = 0; seed < Tries; seed++) {
        // A new generator for each seed, so a failure does not depend on the rounds before and
        // comes back each time with the same rules.
        DeterministicRandom random = DeterministicRandom::WithSeed(seed);
        // The state is built and thrown away at once; what counts is whether building it fails.
        // This comes last because it works with the cells, levels and limits that were checked
        // above.
        CheckEntry(island, [&] { HexMapPersistedState(island, *rules.Battle, 0, 1, 0, random, seed, 0, ""); });
    }
}

}  // namespace morvik
