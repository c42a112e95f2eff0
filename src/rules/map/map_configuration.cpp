/*
 * Holds the four maps, one for each season and difficulty, and tells which level or province an id
 * means, what a player's progress has opened and what the calendar has released. Init comes first:
 * it gives the levels of every enabled map their ids and fills AllLevels and AllProvinces, on
 * which the look-ups by level id depend. Progress is compared by the position of provinces, and
 * hard ids count as their normal form. Opening the second season takes both progress and calendar,
 * and a map once begun can stay open although its gate has moved.
 */
#include "rules/map/map_configuration.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/contradiction.h"
#include "rules/common/glh.h"
#include "rules/map/by_map.h"
#include "rules/map/map_state.h"
#include "rules/model/enemies/enemy_configuration.h"

namespace morvik {

MODEL_MEMBERS(ProvincesUnlockScheduleEntry) = {MEMBER(Provinces), MEMBER(StartTime)};

MODEL_MEMBERS(ScheduledSeasonUnlocksConfig) = {
    MEMBER(ScheduledUnlocksEntries),
};

// The normal map of the first season is the only one whose provinces and levels are not marked
// OrEmpty. IsEnabled takes empty level lists as the sign that a map is absent.
MODEL_MEMBERS(MapConfiguration) = {
    MEMBER(Season2Enabled, Optional),
    MEMBER(HardModeEnabled, Optional),
    MEMBER(Season2UnlockAtProvince, OrEmpty),
    MEMBER(HardModeUnlockAtProvince, OrEmpty),
    MEMBER(Season2HardModeUnlockAtProvince, OrEmpty),
    MEMBER(Season2VisibilityStages, OrEmpty),
    MEMBER(Season2FirstHiddenProvince, OrEmpty),
    MEMBER(Season2ButtonVisibleAt, OrEmpty),
    MEMBER(HardModeButtonVisibleAt, OrEmpty),
    MEMBER(HardLootStartingProvinceIndex, Optional),
    MEMBER(ProvinceCompletionRewardsEnabled, Optional),
    MEMBER(ScheduledUnlocksSeason, OrEmpty),
    MEMBER(ScheduledUnlocksSeasonHardMode, OrEmpty),
    MEMBER(WeaponsUnlockAtProvince, OrEmpty),
    MEMBER(HeroSpecialLevelUpUnlockAtProvince, OrEmpty),
    MEMBER(_provincesSeason1, MappedBy("id")),
    MEMBER(_provincesSeason1HardMode, MappedBy("id"), OrEmpty),
    MEMBER(_provincesSeason2, MappedBy("id"), OrEmpty),
    MEMBER(_provincesSeason2HardMode, MappedBy("id"), OrEmpty),
    MEMBER(_levelsSeason1),
    MEMBER(_levelsSeason1HardMode, OrEmpty),
    MEMBER(_levelsSeason2, OrEmpty),
    MEMBER(_levelsSeason2HardMode, OrEmpty),
};

namespace {

constexpr std::pair<MapSeasons, LevelDifficultyMode> AllMaps[] = {
    {MapSeasons::Season1, LevelDifficultyMode::Normal},
    {MapSeasons::Season1, LevelDifficultyMode::Hard},
    {MapSeasons::Season2, LevelDifficultyMode::Normal},
    {MapSeasons::Season2, LevelDifficultyMode::Hard},
};

// Throws for an unknown value, which would otherwise pass silently as the second season.
bool IsFirstSeason(MapSeasons season) {
    if (season != MapSeasons::Season1 && season != MapSeasons::Season2) {
        throw GameLogicException("Unknown season " + NameOf(season));
    }
    return season == MapSeasons::Season1;
}

// Ids without the suffix come back unchanged. The result is a view into the caller's string and
// must not outlive it.
std::string_view NormalFormOf(std::string_view provinceId) {
    constexpr std::string_view suffix = ProvinceConfiguration::HardModeSuffix;
    if (provinceId.ends_with(suffix)) provinceId.remove_suffix(suffix.size());
    return provinceId;
}

}  // namespace

void MapConfiguration::Init(const LogicConfiguration* root) {
    // Emptied first, so that a second Init leaves no entries of maps that have been switched off
    // since.
    AllLevels.Clear();
    AllProvinces.Clear();
    for (const auto& [season, difficulty] : AllMaps) {
        if (IsEnabled(season, difficulty)) {
            // Has to come before the levels are stored, because it sets the Id that serves as
            // their key.
            CalculateLevelIds(Levels(season, difficulty), difficulty);
            for (const auto& level : Levels(season, difficulty)) AllLevels.SetItem(level->Id, level);
            for (const auto& [id, province] : Provinces(season, difficulty)) {
                // Stored under the id for this difficulty, so that the normal and the hard form of
                // a province do not overwrite each other in the common table.
                AllProvinces.SetItem(ProvinceConfiguration::GetIdForDifficulty(id, difficulty), province);
            }
        }
        // Done for disabled maps too, since GetProvinceConfiguration can hand out a province of
        // the second season while that is switched off. Without a root this step is left out.
        if (root) SetProbableItemsToProvinces(*root, season, difficulty);
    }
}

// The second season's hard levels exist whenever the season does; the map state keeps them locked.
bool MapConfiguration::IsEnabled(MapSeasons season, LevelDifficultyMode difficulty) const {
    // The difficulty plays no part here: neither HardModeEnabled nor the list of hard levels is
    // asked.
    if (!IsFirstSeason(season)) return Season2Enabled && !_levelsSeason2.empty();
    return difficulty == LevelDifficultyMode::Normal || (HardModeEnabled && !_levelsSeason1HardMode.empty());
}

// Numbers the levels by their order in the list, which must keep the levels of a province
// together, as the index starts again whenever the province changes. For the provinces A, A, B the
// indexes are 0, 1, 0 and the season indexes 0, 1, 2.
void MapConfiguration::CalculateLevelIds(const LevelList& levels, LevelDifficultyMode difficulty) {
    const LevelConfiguration* previous = nullptr;
    for (const auto& level : levels) {
        const bool sameProvince = previous && previous->ProvinceId == Present(level).ProvinceId;
        level->SeasonIndex = previous ? previous->SeasonIndex + 1 : 0;
        // Builds on the id that the previous round has just set, so the levels cannot be numbered
        // out of order.
        level->Id = LevelId::WithDifficulty(level->ProvinceId, sameProvince ? previous->Id.Index + 1 : 0, difficulty);
        previous = level.get();
    }
}

void MapConfiguration::SetProbableItemsToProvinces(const LogicConfiguration& root, MapSeasons season,
                                                   LevelDifficultyMode difficulty) {
    const bool season2 = season == MapSeasons::Season2;
    const bool hard = difficulty == LevelDifficultyMode::Hard;
    ProbableItemProvinces& probableItems = _probableItemsToProvinceIndices[season2][hard];
    // The provinces fill this table in their Init, so leftovers of an earlier run have to go
    // first.
    probableItems.Clear();
    // Positions are counted from 1 in the order of the table, unlike the indexes of
    // GetProvinceIndex, which start at 0.
    int32_t position = 1;
    for (const auto& province : Provinces(season, difficulty).Values()) {
        CheckEntry(*province, [&] {
            // Normal maps pass 0, as the starting province for hard loot concerns the hard ones
            // only.
            province->Init(position++, root, probableItems, season2, hard ? HardLootStartingProvinceIndex : 0);
        });
    }
}

void MapConfiguration::Validate() const {
    for (const auto& [season, difficulty] : AllMaps) {
        if (!IsEnabled(season, difficulty)) continue;
        for (const auto& province : Provinces(season, difficulty).Values()) province->Validate();
        // Each hard map needs as many levels as its normal one. AmountOfUnlockableLevels relies on
        // it when it counts normal levels for both difficulties.
        GLH::Assert(Levels(season, difficulty).size() == Levels(season, LevelDifficultyMode::Normal).size());
    }
}

// ---- look-ups ----

const MapConfiguration::ProvinceTable& MapConfiguration::Provinces(MapSeasons season,
                                                                   LevelDifficultyMode difficulty) const {
    // An unknown season or difficulty throws in ByMap.
    return ByMap(season, difficulty, _provincesSeason1, _provincesSeason1HardMode, _provincesSeason2,
                 _provincesSeason2HardMode);
}

const MapConfiguration::LevelList& MapConfiguration::Levels(MapSeasons season, LevelDifficultyMode difficulty) const {
    return ByMap(season, difficulty, _levelsSeason1, _levelsSeason1HardMode, _levelsSeason2, _levelsSeason2HardMode);
}

// Quests give the prizes of a province also while its season is switched off.
const ProvinceConfiguration& MapConfiguration::GetProvinceConfiguration(std::string_view provinceId) const {
    // AllProvinces knows enabled maps only. The fallback holds the normal provinces of the second
    // season, not its hard ones.
    return *GLH::Resolve(provinceId, AllProvinces.ContainsKey(provinceId) ? AllProvinces : _provincesSeason2);
}

// Finds levels of enabled maps only, and only after Init.
const LevelConfiguration& MapConfiguration::GetLevelConfiguration(const LevelId& levelId) const {
    return *GLH::Resolve(levelId, AllLevels);
}

// Asks the normal tables and not the form of the id, so it works before Init and for disabled
// seasons. An id from outside the campaign throws.
MapSeasons MapConfiguration::GetSeasonFromProvinceId(std::string_view provinceId) const {
    if (_provincesSeason1.ContainsKey(NormalFormOf(provinceId))) return MapSeasons::Season1;
    if (_provincesSeason2.ContainsKey(NormalFormOf(provinceId))) return MapSeasons::Season2;
    throw GameLogicException("Province " + std::string(provinceId) + " does not belong to any season");
}

MapSeasons MapConfiguration::GetSeasonFromLevelId(const LevelId& levelId) const {
    const bool isKnown = GetProvinceIndex(levelId.ProvinceId) >= 0;  // else new rules may have taken it out
    // A province that is no longer in the tables is judged by its prefix, which cannot throw, so
    // old progress stays readable.
    return isKnown ? GetSeasonFromProvinceId(levelId.ProvinceId) : levelId.GetSeason();
}

// The position within the province's own season, from 0, or a negative number if neither season
// has it. Both seasons start at 0, so positions say something only when compared within one
// season.
int32_t MapConfiguration::GetProvinceIndex(std::string_view provinceId) const {
    const int32_t index = _provincesSeason1.GetIndex(NormalFormOf(provinceId));
    return index >= 0 ? index : _provincesSeason2.GetIndex(NormalFormOf(provinceId));
}

const OrderedSet<int32_t>* MapConfiguration::GetProbableItemProvinceIndexes(std::string_view itemId, MapSeasons season,
                                                                            LevelDifficultyMode difficulty) const {
    // The check is needed because the index below would treat an unknown season as the first one.
    // The caller gets null for it.
    if (season != MapSeasons::Season1 && season != MapSeasons::Season2) return nullptr;
    return _probableItemsToProvinceIndices[season == MapSeasons::Season2][difficulty == LevelDifficultyMode::Hard]
        .TryGetValue(itemId);
}

// True only if the hard map is enabled and has a level at the same index of the province.
bool MapConfiguration::HasHardMode(const LevelId& levelId) const {
    return AllLevels.ContainsKey(levelId.WithDifficulty(LevelDifficultyMode::Hard));
}

// One hero in any predetermined wave is enough. The level has to belong to an enabled map.
bool MapConfiguration::HasHeroBoss(const LevelId& levelId, const BattleConfiguration& battleConfiguration) const {
    return GLH::Any(GetLevelConfiguration(levelId).BossEnemyDefinitions(),
                    [&](const auto& enemy) { return battleConfiguration.IsHero(enemy->Id); });
}

// ---- what the player's progress has opened ----

bool MapConfiguration::HasReached(const MapState& state, MapSeasons season, std::string_view provinceId) const {
    // Gates are measured by the normal map, also those of the hard mode.
    const LevelId& current = state.GetCurrentLevelId(season, LevelDifficultyMode::Normal);
    // Being in the gate's province is enough, at whichever level. A gate that neither season knows
    // has a negative position and so counts as reached by anyone in a known province.
    return GetProvinceIndex(current.ProvinceId) >= GetProvinceIndex(provinceId);
}

// Whoever has begun a map goes on there, wherever its gate stands by now.
bool MapConfiguration::HasBegun(const MapState& state, MapSeasons season, LevelDifficultyMode difficulty) const {
    const auto& levels = Levels(season, difficulty);
    // The order matters: only enabled maps have their level ids set by Init, and front() needs a
    // list that is not empty. Begun means that the very first level is won.
    return state.StaysOpenOnceBegun() && IsEnabled(season, difficulty) && !levels.empty() &&
           state.IsLevelCompleted(levels.front()->Id);
}

// It is reached, or all before it is done.
bool MapConfiguration::StandsAtTheGateOf(const MapState& state, std::string_view season2ProvinceId) const {
    const LevelId& current = state.GetCurrentLevelId(MapSeasons::Season2, LevelDifficultyMode::Normal);
    // A player who has finished the province at position 4 while the next is still closed stays at
    // 4 with an index of -1. The extra 1 lets him count as standing at the gate of position 5.
    const int32_t reached = GetProvinceIndex(current.ProvinceId) + (current.IsAfterLast() ? 1 : 0);
    return reached >= GetProvinceIndex(season2ProvinceId);
}

// Both have to agree: the calendar must have released a province, and the player must have come
// far enough or have begun already.
bool MapConfiguration::IsSeason2Open(const MapState& state, int64_t gameTime) const {
    return IsSeason2EnabledAndProvincesUnlockable(gameTime, LevelDifficultyMode::Normal) &&
           IsProgressEnoughToAccessSeason2(state);
}

// Does not ask the calendar; for the second season that is a separate question to
// IsSeason2EnabledAndProvincesUnlockable.
bool MapConfiguration::IsHardModeOpen(const MapState& state, MapSeasons season) const {
    return HardModeEnabled && IsProgressEnoughToAccessHardMode(state, season);
}

bool MapConfiguration::IsProgressEnoughToAccessSeason2(const MapState& state) const {
    return HasReached(state, MapSeasons::Season1, Season2UnlockAtProvince) ||
           HasBegun(state, MapSeasons::Season2, LevelDifficultyMode::Normal);
}

// Each season has its own gate, measured by progress in that same season.
bool MapConfiguration::IsProgressEnoughToAccessHardMode(const MapState& state, MapSeasons season) const {
    return HasReached(state, season,
                      IsFirstSeason(season) ? HardModeUnlockAtProvince : Season2HardModeUnlockAtProvince) ||
           HasBegun(state, season, LevelDifficultyMode::Hard);
}

// The button has its own gate, apart from the one that opens the season, so it can be shown before
// the season can be entered.
bool MapConfiguration::IsProgressEnoughToShowSeason2Button(const MapState& state) const {
    return HasReached(state, MapSeasons::Season1, Season2ButtonVisibleAt) ||
           HasBegun(state, MapSeasons::Season2, LevelDifficultyMode::Normal);
}

// Both seasons share one setting here, unlike the gates that open the hard mode.
bool MapConfiguration::IsProgressEnoughToShowHardModeButton(const MapState& state, MapSeasons season) const {
    return HasReached(state, season, HardModeButtonVisibleAt) || HasBegun(state, season, LevelDifficultyMode::Hard);
}

// The first season hides nothing, whatever the progress.
bool MapConfiguration::IsProgressEnoughToShowHiddenProvinces(const MapState& state, MapSeasons season) const {
    return IsFirstSeason(season) || StandsAtTheGateOf(state, Season2FirstHiddenProvince);
}

int32_t MapConfiguration::GetHiddenMapFeaturesStage(const MapState& state, MapSeasons season) const {
    if (IsFirstSeason(season)) return 0;
    // Searches from the last stage down and stops at the first gate that is reached. With three
    // stages, a player at the second gate but not the third gets 2; 0 means that none is reached.
    auto stage = static_cast<int32_t>(Season2VisibilityStages.size());
    while (stage > 0 && !StandsAtTheGateOf(state, At(Season2VisibilityStages, stage - 1))) stage--;
    return stage;
}

int32_t MapConfiguration::GetCurrentlyVisibleProvinces(const MapState& state, MapSeasons season,
                                                       LevelDifficultyMode difficulty) const {
    if (IsProgressEnoughToShowHiddenProvinces(state, season)) return Provinces(season, difficulty).Count();
    // The position of the first hidden province equals the number of those before it: at position
    // 6, the provinces 0 to 5 are visible.
    return GetProvinceIndex(Season2FirstHiddenProvince);
}

// ---- what the calendar has released ----

const std::vector<ProvincesUnlockScheduleEntry>& MapConfiguration::Schedule(LevelDifficultyMode difficulty) const {
    const bool hard = difficulty == LevelDifficultyMode::Hard;
    return (hard ? ScheduledUnlocksSeasonHardMode : ScheduledUnlocksSeason).ScheduledUnlocksEntries;
}

int32_t MapConfiguration::AmountOfUnlockableProvinces(MapSeasons season, int64_t gameTime,
                                                      LevelDifficultyMode difficulty) const {
    // The first season is not tied to the calendar, so all its provinces count.
    if (IsFirstSeason(season)) return _provincesSeason1.Count();
    return GLH::Sum(Schedule(difficulty), [&](const ProvincesUnlockScheduleEntry& entry) {
        // Entries that are not active yet add nothing; the active ones add up, so each should list
        // only the provinces that it newly releases.
        return entry.IsActive(gameTime) ? static_cast<int32_t>(entry.Provinces.size()) : 0;
    });
}

// Turns released provinces into a number of levels from the start of the season. With two
// provinces released and levels in A, A, B, B, B, C the result is 5.
int32_t MapConfiguration::AmountOfUnlockableLevels(MapSeasons season, LevelDifficultyMode difficulty,
                                                   int64_t gameTime) const {
    int32_t provincesLeft = AmountOfUnlockableProvinces(season, gameTime, difficulty);
    int32_t count = 0;
    const std::string* provinceId = nullptr;
    for (const auto& level : Levels(season, LevelDifficultyMode::Normal)) {
        const bool beginsProvince = !provinceId || *provinceId != level->ProvinceId;
        // The allowance is used up only where a province begins, because && skips the decrement
        // for its further levels. The first province beyond the allowance ends the count.
        if (beginsProvince && provincesLeft-- <= 0) break;
        provinceId = &level->ProvinceId;
        count++;
    }
    return count;
}

// The difficulty chooses the schedule, so the hard map can be released later than the normal one.
bool MapConfiguration::IsSeason2EnabledAndProvincesUnlockable(int64_t gameTime, LevelDifficultyMode difficulty) const {
    return Season2Enabled && AmountOfUnlockableProvinces(MapSeasons::Season2, gameTime, difficulty) > 0;
}

const ProvincesUnlockScheduleEntry* MapConfiguration::GetNextScheduledUnlockEntry(
    int64_t gameTime, LevelDifficultyMode difficulty) const {
    // Takes the first inactive entry in list order, so the schedule has to be sorted by time for
    // it to be the next one. Null means that everything has been released.
    for (const ProvincesUnlockScheduleEntry& entry : Schedule(difficulty)) {
        if (!entry.IsActive(gameTime)) return &entry;
    }
    return nullptr;
}

// Measured to the first entry of the schedule, which must therefore have one. The result is 0 or
// negative once that time has come.
int64_t MapConfiguration::TimeUntilSeason2Starts(int64_t gameTime) const {
    return At(Schedule(LevelDifficultyMode::Normal), 0).StartTime - gameTime;
}

// The same for the schedule of the hard mode, which also needs an entry.
int64_t MapConfiguration::TimeUntilSeason2HardModeStarts(int64_t gameTime) const {
    return At(Schedule(LevelDifficultyMode::Hard), 0).StartTime - gameTime;
}

}  // namespace morvik
