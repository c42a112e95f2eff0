#include "tests/balance/sensible_player.h"

#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/auto_player.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_operations.h"
#include "rules/map/map_state.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/missions_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/hero_operations.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/teams/team_operations.h"
#include "rules/model/weapons/weapon_operations.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"
#include "server/population/careers.h"

namespace morvik {

namespace {

constexpr int64_t Hour = 3600;
constexpr int64_t HoursBetweenVisits[] = {4, 5, 3, 12};
constexpr int64_t SecondsOfABattle = 150;
constexpr int32_t DefeatsBeforeFarming = 2;  // in a row
constexpr int32_t BattlesOfFarming = 5;
constexpr ptrdiff_t LevelsBackWhenFarming = 6;
constexpr int32_t RarityWorthKeeping = 3;

template <class T, class Value>
T With(Value T::*member, std::type_identity_t<Value> value) {
    T operation;
    operation.*member = std::move(value);
    return operation;
}

}  // namespace

SensiblePlayer::SensiblePlayer(int32_t seed)
    : _server({.PlayersFolder = _folder.Path,
               .ConfigurationFolder = "assets/rules",
               .Now = [this] { return _now; },
               .Seed = seed,
               .HasMadeUpPlayers = false}) {
    const std::shared_ptr<GameProgress> state = _server.World().NewState();
    CompleteAllTutorials(*state);
    _player = &_server.World().AddPlayer(state);
}

template <class T>
OperationResult SensiblePlayer::Do(T operation) {
    return _server.World().Play(*_player, std::make_shared<T>(std::move(operation)));
}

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
    for (const std::string& slot : State().Base->Buildings.Keys().ToList())
        Try(With(&CollectResourcesOperation::Slot, slot));
    for (const std::string& track : State().Missions->MissionTracks.Keys().ToList()) {
        while (State().Missions->CanCollectMissionRewards(track) == OperationResult::Ok)
            Do(With(&CollectMissionRewardsOperation::TrackId, track));
    }
    for (const Province& province : _won) {
        if (State().Map->CanClaimProvinceCompletionRewards(province.Id))
            Do(With(&CollectProvinceCompletionRewardsOperation::ProvinceId, province.Id));
    }
}

void SensiblePlayer::BuildOn(const std::string& slot) {
    if (!State().Base->IsSlotFree(slot)) {
        if (State().Base->GetBuildingState(slot).CanBeUpgraded() == OperationResult::Ok)
            Try(With(&UpgradeBuildingOperation::Slot, slot));
        return;
    }
    for (const BuildingConfiguration* kind : State().Config->Base->GetAvailableBuildingConfigurationsForSlot(slot)) {
        if (State().Base->CanCreateBuilding(kind->Type, slot) != OperationResult::Ok) continue;
        CreateBuildingOperation create = With(&CreateBuildingOperation::Slot, slot);
        create.Type = kind->Type;
        Do(create);
    }
}

// The watchtower, which opens the outposts; the headquarters; else what is new or lowest.
void SensiblePlayer::Build() {
    if (!State().Base->GetWatchtower()) BuildOn("watchtower");
    BuildOn(BaseConfiguration::StrongholdSlot);
    std::vector<std::string> slots = State().Config->Base->Slots.Keys().ToList();
    std::ranges::stable_sort(slots, {}, [&](const std::string& slot) {
        const BuildingState* building = State().Base->TryGetBuildingState(slot);
        return building ? building->Level : 0;
    });
    for (const std::string& slot : slots) BuildOn(slot);
}

// Gems go into heroes only.
void SensiblePlayer::Summon() {
    if (State().Shop->CanPlayDailyFreeSummon()) Try(PlayFreeLotteryOperation());
    for (const std::string product : {"lottery_common", "lottery_weapon", "lottery_hero"}) {
        PurchaseProductWithRandomOperation summon;
        summon.ProductId = product;
        summon.UseTokensIfAvailable = true;
        summon.PurchaseTime = _now;
        while ((product == "lottery_hero" || State().Shop->CanBuyWithTokens(product)) && Try(summon)) {
        }
    }
}

// ---- the team ----

// The rarest hero of each colour, since he will be the strongest, as far as the team's cost allows.
void SensiblePlayer::FormTeam() {
    const Heroes& heroes = *State().Heroes;
    const BattleConfiguration& battle = *State().Config->Battle;
    const auto configOf = [&](const std::string& ownedId) -> const HeroConfiguration& {
        return battle.GetHeroConfig(heroes.GetOwnedHero(ownedId).HeroDefinition.Id);
    };
    std::vector<std::string> candidates = heroes.OwnedIdToHeroDefinitions.Keys().ToList();
    std::erase_if(candidates, [&](const std::string& id) { return configOf(id).IsTrainer; });
    std::ranges::stable_sort(candidates, {}, [&](const std::string& id) { return -configOf(id).Rarity; });

    TeamDefinition team = heroes.GetBestPvpEventDefenseTeam("", "");
    const auto rarityOf = [&](const TeamMemberDefinition& member) {
        return member.OwnedHeroId.empty() ? 0 : configOf(member.OwnedHeroId).Rarity;
    };
    for (const std::string& id : candidates) {
        if (GLH::Any(team.TeamMembers, [&](const auto& member) { return member.OwnedHeroId == id; })) continue;
        TeamDefinition better = team;
        TeamMemberDefinition& weakest = *std::ranges::min_element(better.TeamMembers, {}, rarityOf);
        if (configOf(id).Rarity <= rarityOf(weakest)) break;
        weakest.OwnedHeroId = id;
        weakest.OwnedWeaponId = TeamMemberDefinition::DefaultWeaponId;
        weakest.OwnedWeaponId = State().Weapons->FindBestWeaponForElement(configOf(id).Element, better, nullptr,
                                                                          nullptr, heroes.GetTeamCost(better));
        if (heroes.CanUpdateTeam(better) == OperationResult::Ok) team = better;
    }
    Do(With(&UpdateMainTeamsOperation::Teams, std::vector(heroes.MainTeamsCount, team)));
}

void SensiblePlayer::GrowHero(const std::string& ownedId) {
    Try(With(&AscendHeroOperation::OwnedHeroIdToAscend, ownedId));
    while (Try(With(&LevelUpHeroSpecialOperation::OwnedHeroId, ownedId))) {
    }
    LevelUpHeroOperation feed = With(&LevelUpHeroOperation::OwnedHeroIdToLevelUp, ownedId);
    for (const auto& hero : State().Heroes->OwnedIdToHeroDefinitions.Values()) {
        const HeroConfiguration& config = State().Config->Battle->GetHeroConfig(hero->HeroDefinition.Id);
        const bool isSpare = config.IsTrainer || config.Rarity < RarityWorthKeeping;
        if (isSpare && !State().Heroes->IsInMainTeam(hero->Key) && feed.OwnedHeroIdsToSacrifice.size() < 2)
            feed.OwnedHeroIdsToSacrifice.push_back(hero->Key);
    }
    if (!feed.OwnedHeroIdsToSacrifice.empty()) Try(feed);
}

// The lowest hero first.
void SensiblePlayer::GrowTeam() {
    FormTeam();
    std::vector<TeamMemberDefinition> members = State().Heroes->GetMainTeam(0).FilledSlots();
    std::ranges::stable_sort(members, {}, [&](const TeamMemberDefinition& member) {
        const HeroDefinition& hero = State().Heroes->GetOwnedHero(member.OwnedHeroId).HeroDefinition;
        return std::pair(hero.AscensionLevel, hero.Level);
    });
    for (const TeamMemberDefinition& member : members) GrowHero(member.OwnedHeroId);
    for (const TeamMemberDefinition& member : members) {
        while (Try(With(&LevelUpWeaponOperation::OwnedWeaponIdToLevelUp, member.OwnedWeaponId))) {
        }
    }
}

// ---- on the map ----

bool SensiblePlayer::Fight(const LevelId& level) {
    if (State().Config->Map->GetLevelConfiguration(level).IsOutpost()) {
        Do(With(&RequestOpponentOperation::OutpostId, level));
        Do(With(&StartPvpBattleOperation::LevelId, level));
    } else {
        Do(With(&StartPveBattleOperation::LevelId, level));
    }
    BattleData& battle = Present(State().Battling->BattleData);
    battle.ReplayIfNeeded(State().Config);
    AutoPlayer::PlayToTheEnd(battle);
    _now += SecondsOfABattle;
    const bool won = Do(FinishBattleOperation()) == OperationResult::BattleVictory;
    _current.Battles++;
    _current.Defeats += !won;
    return won;
}

void SensiblePlayer::NoteProgress() {
    const LevelId& next = State().Map->GetCurrentLevelId(MapSeasons::Season1, LevelDifficultyMode::Normal);
    if (next.ProvinceId == _current.Id && !next.IsAfterLast()) return;
    _current.Day = static_cast<int32_t>((_now - _start) / (24 * Hour)) + 1;
    _current.TeamPower = State().Heroes->GetTeamPower(State().Heroes->GetMainTeam(0));
    _current.Level = State().Progression->XpLevel;
    _current.Stronghold = State().Base->Stronghold().Level;
    _won.push_back(std::exchange(_current, {next.IsAfterLast() ? "" : next.ProvinceId}));
}

void SensiblePlayer::SpendEnergy() {
    const auto& levels = State().Config->Map->Levels(MapSeasons::Season1, LevelDifficultyMode::Normal);
    int32_t defeats = 0, farmingLeft = 0;
    ptrdiff_t levelsBack = LevelsBackWhenFarming;
    while (!_current.Id.empty()) {
        auto level =
            std::ranges::find_if(levels, [&](const auto& own) { return !State().Map->IsLevelCompleted(own->Id); });
        if (farmingLeft > 0) {
            level -= std::min(level - levels.begin(), levelsBack);
            if ((*level)->IsOutpost()) level--;
        }
        if ((*level)->IsOutpost() && !State().Base->HasWatchtower()) level--;
        const TimedResourceState& energy = (*level)->IsOutpost() ? State().PvpEnergy : State().PveEnergy;
        if (energy.GetCurrentAmount() < ((*level)->IsOutpost() ? 1 : (*level)->EnergyCost)) return;
        const bool won = Fight((*level)->Id);
        if (!won && farmingLeft > 0) levelsBack++;  // a level that is lost yields nothing
        defeats = won ? 0 : defeats + 1;
        farmingLeft = defeats >= DefeatsBeforeFarming ? BattlesOfFarming : farmingLeft - 1;
        NoteProgress();
        Build();
        GrowTeam();
    }
}

std::vector<SensiblePlayer::Province> SensiblePlayer::PlayFirstSeason(int32_t days) {
    _current.Id = State().Map->GetCurrentLevelId(MapSeasons::Season1, LevelDifficultyMode::Normal).ProvinceId;
    for (size_t visit = 0; !_current.Id.empty() && _now < _start + days * 24 * Hour; visit++) {
        FormTeam();  // and time catches up
        CollectEverything();
        Summon();
        Build();
        GrowTeam();
        SpendEnergy();
        _now += HoursBetweenVisits[visit % std::size(HoursBetweenVisits)] * Hour;
    }
    return _won;
}

}  // namespace morvik
