/*
 * Builds a battle of a chosen type from a seed, a team and sometimes a level. Begin passes the
 * sample to SampleMaker, whose Record picks the builder for the type, and then sees to it that the
 * battle has its logic. Most builders start from New, which fills the shared fields, and add what
 * their mode needs, such as rivals or a titan. The seed feeds two generators: one travels with the
 * battle, the other makes the choices during setup.
 */
#include "rules/battle/modes/sample_battles.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/hex_map_battle.h"
#include "rules/battle/modes/pve_battle.h"
#include "rules/battle/modes/pvp_battle.h"
#include "rules/battle/modes/quest_battle.h"
#include "rules/battle/modes/sample_teams.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/battle/modes/tutorial_battle.h"
#include "rules/battle/modes/war_battle.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/social/alliance/titan_state.h"

namespace morvik {

namespace {

constexpr int32_t SampleFreeSlots = 10;
constexpr int32_t SampleTitanHealth = 20'000;
constexpr int32_t SampleHordeSize = 12;

// Holds references to the sample and the configuration, so it must not outlive them. Begin uses it
// as a temporary within one statement.
class SampleMaker {
public:
    // The seed's bits are flipped for the setup choices, so they do not run through the same
    // sequence as the battle's generator, which gets the plain seed in New.
    SampleMaker(const SampleBattle& sample, const std::shared_ptr<const LogicConfiguration>& config)
        : _sample(sample), _config(config), _random(DeterministicRandom::WithSeed(~sample.Seed)) {}

    std::shared_ptr<BattleData> Record() {
        switch (_sample.Type) {
            case BattleType::PvE: return Campaign();
            case BattleType::OnBoardingTutorial: return Tutorial();
            case BattleType::Quest: return Quest<QuestBattleData>({});
            case BattleType::EventQuest: return Quest<EventQuestBattleData>(EventType::RecurringChallenge);
            case BattleType::MusicEvent: return Quest<MusicEventBattleData>(EventType::RecurringMusic);
            case BattleType::PvP: return Raid<PvpBattleData>();
            case BattleType::PvpEvent: return Tournament();
            case BattleType::Titan: return Titan();
            case BattleType::AllianceWar: return War();
            case BattleType::HexMap: return HexMap();
        }
        throw GameLogicException("Unknown battle type" + NameOf(_sample.Type));
    }

private:
    // Without a level, the level properties and their effect level stay at their defaults.
    // Tournament relies on this when it puts in its own rule.
    template <class Data>
    std::shared_ptr<Data> New(const LevelConfiguration* level = nullptr) const {
        auto data = std::make_shared<Data>();
        data->Random = DeterministicRandom::WithSeed(_sample.Seed);
        data->OwnTeam = _sample.Team;
        data->FreeHeroSlots = data->FreeWeaponSlots = SampleFreeSlots;
        if (level) {
            data->LevelProperties = level->LevelPropertyIds;
            data->LevelPropertyEffectLevel = level->LevelPropertyEffectLevel;
        }
        return data;
    }
    // The list needs at least one entry, as there is nothing to pick from an empty one.
    template <class List>
    auto OneOf(const List& list) {
        return At(list, _random.NextInt(static_cast<int32_t>(list.size())));
    }
    // The argument of value_or is evaluated even when the sample names a level, so the first
    // season's normal map must have at least one level in either case.
    LevelId CampaignLevel() const {
        return _sample.Level.value_or(
            At(_config->Map->Levels(MapSeasons::Season1, LevelDifficultyMode::Normal), 0)->Id);
    }
    // Matched to the power of the sample's own team. It draws from _random, so a call added or
    // moved changes the picks that follow it.
    TeamData Rivals() { return TeamOfPower(*_config, Heroes::GetTeamPower(_sample.Team, *_config), _random); }
    const std::string& TitanId() {
        return OneOf(_config->Battle->GetEnemies(EnemyType::Titan, MapSeasons::Season1))->Id;
    }

    std::shared_ptr<BattleData> Campaign() const {
        const auto data = New<PveBattleData>(&_config->Map->GetLevelConfiguration(CampaignLevel()));
        data->LevelId = CampaignLevel();
        return data;
    }

    // A level of the campaign by the tutorial's rules, without scripted tiles.
    std::shared_ptr<BattleData> Tutorial() const {
        // Static because Create takes the listener by reference and the battle lives on after this
        // function returns. It has no state, so all tutorial samples can share it.
        static struct : ITutorialBattleListener {
            void DarkLordKilledParty() override {}
        } nobody;
        TutorialLevelParameters parameters;
        parameters.Seed = _sample.Seed;
        for (size_t i = 0; i < _sample.Team.HeroDefinitions.size(); i++) {
            const HeroDefinition& hero = _sample.Team.HeroDefinitions[i];
            // Heroes and weapons are paired by index, so a team needs a weapon for each hero.
            const WeaponDefinition& weapon = _sample.Team.WeaponDefinitions.at(i);
            parameters.TeamMembers.push_back(
                {hero.Id, hero.Level, hero.AscensionLevel, weapon.Id, weapon.Level, weapon.AscensionLevel});
        }
        return TutorialBattleData::Create(CampaignLevel(), parameters, _config, nobody, 0, 0);
    }

    template <class Data>
    std::shared_ptr<BattleData> Quest(std::optional<EventType> event) const {
        // With an event type, a line whose event is of that type is wanted; with none, a line
        // outside events. The search runs even if the sample names a level, but a missing line
        // matters only when the level has to come from its first quest.
        const auto line = GLH::RandomFirst(_config->Quests->QuestLines.Values(), [&](const auto& candidate) {
            return event ? _config->Events->GetEventType(candidate->EventOrigin) == event
                         : !candidate->EventQuestLine();
        });
        const LevelId levelId = _sample.Level ? *_sample.Level : At(Present(line).Quests, 0).Level.Id;
        const auto data = New<Data>(&_config->Quests->GetQuestConfiguration(levelId).Level);
        data->LevelId = levelId;
        return data;
    }

    template <class Data>
    std::shared_ptr<BattleData> Raid() {
        const auto data = New<Data>();
        // Only the team is filled in. Trophies and loot keep the defaults of OpponentData.
        data->Opponent.Team = Rivals();
        return data;
    }

    std::shared_ptr<BattleData> Tournament() {
        const auto data = Raid<PvpEventBattleData>();
        // Raid has already drawn the rivals at this point. Drawing the rule first would give other
        // battles for the same seed.
        data->LevelProperties.emplace().push_back(OneOf(_config->PvpEvents->SpecialRuleIds.Items()));
        return data;
    }

    std::shared_ptr<BattleData> Titan() {
        TitanState titan;
        titan.EnemyConfigId = TitanId();
        titan.Level = titan.Stars = 1;
        titan.MaxHealth = SampleTitanHealth;
        // A tenth of the health: 20,000 gives 2,000 armor.
        titan.MaxArmor = SampleTitanHealth / 10;
        const auto data = New<TitanBattleData>();
        data->SetTitan(titan);
        return data;
    }

    std::shared_ptr<BattleData> War() {
        const auto data = New<AllianceWarBattleData>();
        data->WarConfigId = OneOf(_config->Alliance->WarRules.Keys().ToList());
        const TeamData rivals = Rivals();
        // Each rival becomes one member at full health, with its index as the owned hero's id.
        for (size_t i = 0; i < rivals.HeroDefinitions.size(); i++) {
            data->OpponentTeamData.TeamMembers.push_back(AllianceWarTeamMember::AtFullHealth(
                *_config, SlotOf(i), rivals.HeroDefinitions[i], rivals.WeaponDefinitions[i]));
        }
        return data;
    }

    std::shared_ptr<BattleData> HexMap() {
        const auto& levelId = _sample.Level;
        // Here the level is optional, and it is looked up among the quests, so a campaign level
        // does not fit.
        const auto data =
            New<HexMapBattleData>(levelId ? &_config->Quests->GetQuestConfiguration(*levelId).Level : nullptr);
        data->LevelId = levelId;
        data->HordeEnemiesLeft = SampleHordeSize;
        data->TitanEnemyConfigId = TitanId();
        data->TitanLevel = 1;
        data->TitanMaxHealth = SampleTitanHealth;
        for (size_t i = 0; i < _sample.Team.HeroDefinitions.size(); i++) {
            // One slot per hero of the sample's team, in the same order, so that slot i belongs to
            // hero i.
            data->TeamMemberDefinitions.push_back({SlotOf(i), {}});
        }
        return data;
    }

    // The index stands in for the id of an owned hero, which a sample does not have. Three heroes
    // get "0", "1" and "2", so ids differ within a team.
    static TeamMemberDefinition SlotOf(size_t index) {
        TeamMemberDefinition slot;
        slot.OwnedHeroId = std::to_string(index);
        return slot;
    }

    const SampleBattle& _sample;
    const std::shared_ptr<const LogicConfiguration>& _config;
    DeterministicRandom _random;
};

}  // namespace

std::shared_ptr<BattleData> SampleBattle::Begin(const std::shared_ptr<const LogicConfiguration>& config) const {
    const std::shared_ptr<BattleData> battle = SampleMaker(*this, config).Record();
    // This must be the configuration that the record was made from, because the ids chosen for it
    // were taken from there.
    battle->InitLogicIfNeeded(config);
    return battle;
}

}  // namespace morvik
