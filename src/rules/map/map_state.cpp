/*
 * Keeps the player's place on four maps, two seasons with a normal and a hard one each, and
 * derives from it what is done and what is open. A place is a level id, or an after-last marker
 * when all that was released is done. Init must run first, as it sets the progress through which
 * the rules, the time and the other states are reached. Winning, donations and new releases all
 * move the place through UpdateCurrentLevelId, which also empties the list of stories seen.
 * Queries compare the place with the order of levels and provinces in MapConfiguration.
 */
#include "rules/map/map_state.h"

#include "core/support/parse_number.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/by_map.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_operations.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"

namespace morvik {

// OwnedOutpostsCount is not listed, since Init counts it anew from the current level.
MODEL_MEMBERS(MapState) = {
    MEMBER(_currentLevelIdSeason1, Optional),         MEMBER(_currentLevelIdSeason1Hard, Optional),
    MEMBER(_currentLevelIdSeason2, Optional),         MEMBER(_currentLevelIdSeason2Hard, Optional),
    MEMBER(_completedCurrentLevelStoriesSeason1),     MEMBER(_completedCurrentLevelStoriesSeason2),
    MEMBER(_completedCurrentLevelStoriesSeason1Hard), MEMBER(_completedCurrentLevelStoriesSeason2Hard),
    MEMBER(_provinceIdToRewardsClaimed, Optional),
};

void MapState::Init(GameProgress& progress, bool firstTime) {
    // Comes before all else here, because Config() reads the rules through this pointer.
    _progress = &progress;
    if (firstTime) _provinceIdToRewardsClaimed.emplace();
    if (firstTime || progress.Config->HouseRules) {  // other servers leave the player where he stands
        BeginNewSeasons();
        LeaveLostProvinces();
    }
    // Needs the places that the steps above may have set or mended. The second season is left to
    // CatchUp, which also records an event for the move.
    ProgressToNextProvinces(MapSeasons::Season1);
    UpdateOwnedOutpostsCount();
}

// A season that the player has not met yet begins at its first level, on both of its maps.
void MapState::BeginNewSeasons() {
    for (const MapSeasons season : {MapSeasons::Season1, MapSeasons::Season2}) {
        // The normal list serves both maps, so a hard place is stored even while the hard map has
        // no levels. UpdateCurrentLevelId gives the id its difficulty.
        const MapConfiguration::LevelList& levels = Config().Levels(season, LevelDifficultyMode::Normal);
        for (const LevelDifficultyMode difficulty : {LevelDifficultyMode::Normal, LevelDifficultyMode::Hard}) {
            if (levels.empty() || StoredLevelId(season, difficulty)) continue;
            UpdateCurrentLevelId(season, difficulty, levels.front()->ProvinceId, 0);
        }
    }
}

namespace {

// "s2_province_7_hardmode" is the 7th.
int32_t NumberOf(std::string_view provinceId) {
    // The hard suffix goes first, so that the number stands behind the last underscore. An id
    // without a number there gives INT32_MAX: as the lost province it puts all numbered ones
    // before it, and as a configured one it never counts as done.
    const std::string normal = ProvinceConfiguration::GetIdForDifficulty(provinceId, LevelDifficultyMode::Normal);
    return ParseNumber<int32_t>(std::string_view(normal).substr(normal.rfind('_') + 1)).value_or(INT32_MAX);
}

}  // namespace

// Whoever stood in a province that has gone has done those before it, and goes on behind them.
void MapState::LeaveLostProvinces() {
    for (const MapSeasons season : {MapSeasons::Season1, MapSeasons::Season2}) {
        for (const LevelDifficultyMode difficulty : {LevelDifficultyMode::Normal, LevelDifficultyMode::Hard}) {
            const std::optional<LevelId>& current = StoredLevelId(season, difficulty);
            const MapConfiguration::ProvinceTable& provinces = Config().Provinces(season, difficulty);
            if (!current || provinces.Empty() || provinces.ContainsKey(current->ProvinceId)) continue;
            // The number is taken by value before the place is overwritten. Ids are compared by
            // number because the lost province has no position in the table any more.
            const auto done = GLH::Where(provinces.Keys(), [lost = NumberOf(current->ProvinceId)](const auto& id) {
                return NumberOf(id) < lost;
            });
            // With provinces 1 to 5 and 8 configured, a player lost in 7 has done 1 to 5 and gets
            // the after-last marker of 5, from which he can move to 8 once it is released. If none
            // lies before the lost one, he starts at the first level of the first province.
            const LevelId next = done.empty() ? LevelId(provinces.GetAt(0).Key, 0) : LevelId::AfterLast(done.back());
            UpdateCurrentLevelId(season, difficulty, next.ProvinceId, next.Index);
        }
    }
}

// Only the provinces of the second season are released by and by. Other servers look once for each deed, and go on by a
// province each time while the season is switched off.
void MapState::CatchUp() {
    if (_hasGoneOn || !ProgressToNextProvinces(MapSeasons::Season2)) return;
    // Under house rules the flag stays false and each call looks again. Otherwise the first move
    // makes later calls return at once.
    _hasGoneOn = !_progress->Config->HouseRules;
    // One event is recorded even if both the normal and the hard map have moved.
    _progress->RecordChange(ScheduledProvinceUnlockEvent());
}

// Whoever has done all that there was goes on when more has come. Other servers know that of one map in each season
// only, and would refuse all that a player does whom his client has moved on another.
bool MapState::ProgressToNextProvinces(MapSeasons season) {
    using enum LevelDifficultyMode;
    bool moved = false;
    for (const LevelDifficultyMode difficulty : {Normal, Hard}) {
        // This is the normal map in the first season and the hard map in the second. The other one
        // moves under house rules only.
        const bool goesOnEverywhere = difficulty == (season == MapSeasons::Season1 ? Normal : Hard);
        if (goesOnEverywhere || _progress->Config->HouseRules)
            moved |= ProgressToNextProvinceIfNeeded(season, difficulty);
    }
    return moved;
}

const MapConfiguration& MapState::Config() const { return *Present(_progress).Config->Map; }

// ---- the current levels ----

const std::optional<LevelId>& MapState::StoredLevelId(MapSeasons season, LevelDifficultyMode difficulty) const {
    // ByMap takes the four in this order: first season normal, first season hard, then the second
    // season likewise. The result refers to the stored member itself, so it changes when the
    // player moves on; an empty one means that the map has not been begun.
    return ByMap(season, difficulty, _currentLevelIdSeason1, _currentLevelIdSeason1Hard, _currentLevelIdSeason2,
                 _currentLevelIdSeason2Hard);
}

// Other servers may have left out a map that came after the player did: he stands before its first level. Their rules
// may lack the map, too.
const LevelId& MapState::GetCurrentLevelId(MapSeasons season, LevelDifficultyMode difficulty) const {
    // Static, because the method returns a reference that must outlive the call.
    static const LevelId nowhere{};
    if (const std::optional<LevelId>& stored = StoredLevelId(season, difficulty)) return *stored;
    const MapConfiguration::LevelList& levels = Config().Levels(season, difficulty);
    return levels.empty() ? nowhere : levels.front()->Id;
}

bool MapState::IsCurrent(const LevelId& levelId) const {
    // An empty optional equals no level, so a map that has not been begun has no current level
    // here, although GetCurrentLevelId names its first one.
    return StoredLevelId(Config().GetSeasonFromLevelId(levelId), levelId.GetDifficulty()) == levelId;
}

void MapState::UpdateCurrentLevelId(MapSeasons season, LevelDifficultyMode difficulty, std::string_view provinceId,
                                    int32_t index) {
    ByMap(season, difficulty, _currentLevelIdSeason1, _currentLevelIdSeason1Hard, _currentLevelIdSeason2,
          _currentLevelIdSeason2Hard) = LevelId::WithDifficulty(provinceId, index, difficulty);
    // The triggers belong to the level just left. If they stayed, the new level's stories would
    // count as seen, and completing one would fail the assertion in CompleteCurrentLevelStory.
    ClearCurrentLevelStory(season, difficulty);
}

// A level that has left the configuration counts like the after-last marker of its province.
bool MapState::ProgressToNextProvinceIfNeeded(MapSeasons season, LevelDifficultyMode difficulty) {
    const std::optional<LevelId>& current = StoredLevelId(season, difficulty);
    // A current level that is still configured has yet to be won, so there is nothing to go on
    // from.
    if (!current || Config().AllLevels.ContainsKey(*current)) return false;

    const MapConfiguration::ProvinceTable& provinces = Config().Provinces(season, difficulty);
    const int32_t released = Config().AmountOfUnlockableProvinces(season, _progress->Time, difficulty);
    const int32_t position = provinces.GetIndex(current->ProvinceId);
    // The position counts from 0. With 5 provinces configured and 3 released, a player behind the
    // third is at position 2 and stays, as 2 + 1 reaches 3. Once a fourth is released, he moves to
    // the first level at position 3.
    if (position < 0 || position + 1 >= std::min(released, provinces.Count())) return false;
    // A map that is switched off has no levels, yet none of its provinces is done.
    const std::string& next = provinces.GetAt(position + 1).Key;
    // Without this check the level moved to would be missing from AllLevels as well, and each
    // further call would skip another province.
    if (_progress->Config->HouseRules && !Config().AllProvinces.ContainsKey(next)) return false;
    UpdateCurrentLevelId(season, difficulty, next, 0);
    return true;
}

void MapState::CompleteLevel(const LevelId& levelId, bool donated) {
    // Calls for levels already done, not yet reached or already left behind change nothing, so
    // repeating a call does no harm to the player's place.
    if (levelId.IsAfterLast() || !IsCurrent(levelId)) return;
    const LevelConfiguration& level = Config().GetLevelConfiguration(levelId);  // `levelId` may be the stored one
    const MapSeasons season = Config().GetSeasonFromLevelId(level.Id);
    const LevelDifficultyMode difficulty = level.Id.GetDifficulty();

    // SeasonIndex counts from 0 over the whole season. With 40 levels released, the one at index
    // 39 leads to the after-last marker of its province; the one at 38 leads to index 39, even if
    // that lies in the next province.
    const bool isLast = level.SeasonIndex + 1 >= Config().AmountOfUnlockableLevels(season, difficulty, _progress->Time);
    const LevelId next = isLast ? LevelId::AfterLast(level.Id.ProvinceId)
                                : At(Config().Levels(season, difficulty), level.SeasonIndex + 1)->Id;
    UpdateCurrentLevelId(season, difficulty, next.ProvinceId, next.Index);
    // A donated level moves the player on without the event, so it is not reported as won.
    if (!donated) _progress->RecordChange(LevelCompletedEvent(level.Id));
    // Must follow the move, since the count asks IsLevelCompleted, which reads the new current
    // level.
    if (level.IsOutpost()) UpdateOwnedOutpostsCount();
}

void MapState::ConquerOutpost(const LevelId& levelId) { CompleteLevel(levelId, false); }

void GameProgress::CompleteLevel(const LevelId& levelId) { Map->CompleteLevel(levelId, false); }

void GameProgress::ConquerOutpost(const LevelId& levelId) {
    Map->ConquerOutpost(levelId);
    // The tower is told after the map has renewed its count. A base may have no tower yet.
    if (WatchtowerState* const tower = Base->GetWatchtower()) tower->OnOutpostsOwnedChanged();
}

void MapState::UpdateOwnedOutpostsCount() {
    // Counted afresh instead of added to, so it can be called at any time. Outposts on the other
    // three maps do not count.
    OwnedOutpostsCount =
        GLH::Count(Config().Levels(MapSeasons::Season1, LevelDifficultyMode::Normal),
                   [&](const auto& level) { return level->IsOutpost() && IsLevelCompleted(level->Id); });
}

// ---- what is done and what is open ----

// Of a level that has left the configuration, but that tutorials still name, its province tells.
bool MapState::IsLevelCompleted(const LevelId& levelId) const {
    if (levelId.IsAfterLast()) return false;
    const MapConfiguration& map = Config();
    const std::optional<LevelId>& current = StoredLevelId(map.GetSeasonFromLevelId(levelId), levelId.GetDifficulty());
    if (!current) return false;
    const auto* const level = map.AllLevels.TryGetValue(levelId);
    const auto* const next = map.AllLevels.TryGetValue(*current);  // none when all of its province is done
    // Both are configured, so their places in the season decide; the current level itself is not
    // done.
    if (level && next) return (*level)->SeasonIndex < (*next)->SeasonIndex;
    // Here whole provinces are compared. Behind the last level of the province at index 4,
    // provinces 0 to 4 are done; at a level within it, the 1 is taken off and only 0 to 3 are.
    return map.GetProvinceIndex(current->ProvinceId) - (next ? 1 : 0) >= map.GetProvinceIndex(levelId.ProvinceId);
}

bool MapState::IsLevelUnlocked(const LevelId& levelId) const {
    const bool hard = levelId.GetDifficulty() == LevelDifficultyMode::Hard;
    // Asks for progress only, not whether hard mode is switched on or released; IsProvinceUnlocked
    // is stricter and uses IsHardModeOpen.
    if (hard && !Config().IsProgressEnoughToAccessHardMode(*this, Config().GetSeasonFromLevelId(levelId))) return false;
    return IsCurrent(levelId) || IsLevelCompleted(levelId);
}

bool MapState::IsProvinceUnlocked(std::string_view provinceId) const {
    const MapConfiguration& map = Config();
    const MapSeasons season = map.GetSeasonFromProvinceId(provinceId);
    const LevelDifficultyMode difficulty = ProvinceConfiguration::GetDifficulty(provinceId);
    if (season == MapSeasons::Season2 && !Season2Started()) return false;
    if (difficulty == LevelDifficultyMode::Hard && !map.IsHardModeOpen(*this, season)) return false;
    const std::string& currentProvinceId = GetCurrentLevelId(season, difficulty).ProvinceId;
    // Walks in the order of play up to the current province. The id is compared before the break,
    // so that the current province itself counts as open: standing in the third, the third is open
    // and the fourth is not.
    for (const std::string& id : map.Provinces(season, difficulty).Keys()) {
        if (id == provinceId) return true;
        if (id == currentProvinceId) break;
    }
    return false;
}

bool MapState::StaysOpenOnceBegun() const { return _progress->Config->HouseRules; }

bool MapState::Season2Started() const {
    // An open season has not started for the player until he has also finished its tutorial.
    return Config().IsSeason2Open(*this, _progress->Time) &&
           _progress->Tutorials->IsTutorialCompleted(TutorialType::Season2Available);
}

int32_t MapState::GetNumberOfLevelsInProvince(std::string_view provinceId, bool countOnlyCompleted,
                                              LevelDifficultyMode difficulty) const {
    // Counts up from index 0 to the first level that is not configured or, if asked, not done, so
    // the indexes of a province must have no gaps. Levels 0 to 7 give 8; an unknown province gives
    // 0.
    LevelId level = LevelId::WithDifficulty(provinceId, 0, difficulty);
    while (Config().AllLevels.ContainsKey(level) && (!countOnlyCompleted || IsLevelCompleted(level))) level.Index++;
    return level.Index;
}

// ---- stories ----

const OrderedSet<SeasonStoryTrigger>& MapState::GetCompletedCurrentLevelStories(MapSeasons season,
                                                                                LevelDifficultyMode difficulty) const {
    return ByMap(season, difficulty, _completedCurrentLevelStoriesSeason1, _completedCurrentLevelStoriesSeason1Hard,
                 _completedCurrentLevelStoriesSeason2, _completedCurrentLevelStoriesSeason2Hard);
}

OrderedSet<SeasonStoryTrigger>& MapState::Stories(MapSeasons season, LevelDifficultyMode difficulty) {
    // The cast only takes off the const that the getter adds: this method is not const, so the
    // sets may be changed. It keeps the choice among the four in one place.
    return const_cast<OrderedSet<SeasonStoryTrigger>&>(GetCompletedCurrentLevelStories(season, difficulty));
}

void MapState::ClearCurrentLevelStory(MapSeasons season, LevelDifficultyMode difficulty) {
    Stories(season, difficulty).Clear();
}

bool MapState::IsCurrentLevelStoryCompleted(const LevelId& levelId, SeasonStoryTrigger trigger) const {
    // Stories belong to the current level alone; for another one nothing is left to show.
    if (!IsCurrent(levelId)) return true;
    const MapSeasons season = Config().GetSeasonFromLevelId(levelId);
    return GetCompletedCurrentLevelStories(season, levelId.GetDifficulty()).Contains(trigger);
}

void MapState::CompleteCurrentLevelStory(const CompleteCurrentLevelStoryOperation& operation) {
    const LevelId& levelId = operation.LevelId;
    // Without this, a trigger for another level would land in the set of the current one.
    GLH::Assert(IsCurrent(levelId));
    const bool isNew = Stories(Config().GetSeasonFromLevelId(levelId), levelId.GetDifficulty()).Add(operation.Trigger);
    // Add tells whether the trigger was new, so the same story cannot be completed twice for one
    // level.
    GLH::Assert(isNew);
}

// ---- the rewards for a whole province ----

bool MapState::ProvinceCompletionRewardsClaimed(std::string_view provinceId) const {
    return _provinceIdToRewardsClaimed && GLH::Lookup(*_provinceIdToRewardsClaimed, provinceId);
}

bool MapState::CanClaimProvinceCompletionRewards(std::string_view provinceId) const {
    const int32_t levels = GetNumberOfLevelsInProvince(provinceId, false, LevelDifficultyMode::Normal);
    // Levels are done in order, so the last one speaks for the whole province: with 8 levels that
    // is index 7.
    return IsLevelCompleted(LevelId(std::string(provinceId), levels - 1)) &&
           !ProvinceCompletionRewardsClaimed(provinceId);
}

void MapState::CollectProvinceCompletionRewards(const CollectProvinceCompletionRewardsOperation& operation) {
    // Checked before anything is given, so a second claim fails without a donation.
    GLH::Assert(CanClaimProvinceCompletionRewards(operation.ProvinceId));
    _progress->Shop->DonateEntities(Config().GetProvinceConfiguration(operation.ProvinceId).ProvinceCompletionRewards);
    // A state may come without this table, which counts as nothing claimed; it is made at the
    // first claim.
    if (!_provinceIdToRewardsClaimed) _provinceIdToRewardsClaimed.emplace();
    _provinceIdToRewardsClaimed->SetItem(operation.ProvinceId, true);
}

// ---- donations ----

void MapState::UnlockAllLevels() {
    UnlockSeason(MapSeasons::Season1);
    if (Config().IsSeason2EnabledAndProvincesUnlockable(_progress->Time, LevelDifficultyMode::Normal)) {
        UnlockSeason(MapSeasons::Season2);
    }
}

// Levels that are not the current one are passed over: those that are done, and those that are not released.
void MapState::UnlockSeason(MapSeasons season) {
    // One pass is enough, because the list is in the order of play and each level completed makes
    // the next one current. At the end of what is released the place becomes an after-last marker,
    // which matches none of the remaining levels.
    for (const auto& level : Config().Levels(season, LevelDifficultyMode::Normal)) CompleteLevel(level->Id, true);
    if (!Config().HardModeEnabled) return;
    for (const auto& level : Config().Levels(season, LevelDifficultyMode::Hard)) CompleteLevel(level->Id, true);
}

void MapState::CompleteNextLevel(MapSeasons season, LevelDifficultyMode difficulty) {
    // Fails behind the last level, as an after-last marker has no configuration. The reference is
    // to the configured level, so it still names the level just done when the missions hear of it
    // below.
    const LevelConfiguration& level = Config().GetLevelConfiguration(GetCurrentLevelId(season, difficulty));
    CompleteLevel(level.Id, false);
    _progress->Missions->ProcessEvent(PveBattleFinishedMissionEvent(true, {}, 0, level.PropertyIds(), {}, 0));
}

void MapState::CompleteNextProvince(MapSeasons season, LevelDifficultyMode difficulty) {
    const LevelId& current = Present(StoredLevelId(season, difficulty));  // moves on
    // A copy, because the reference above follows the player: compared with itself it would never
    // differ, and the loop would run on through the following provinces. It stops at the first
    // level of another province or at an after-last marker, whichever comes first.
    const std::string provinceId = current.ProvinceId;
    while (!current.IsAfterLast() && current.ProvinceId == provinceId) CompleteNextLevel(season, difficulty);
}

}  // namespace morvik
