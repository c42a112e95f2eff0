/*
 * Provides the common ground for tests of heroes, weapons and teams: short ways to edit the
 * configuration, to add owned heroes and weapons, to apply operations and to collect events.
 * Configuration and state are tied together, so a number changed through Config counts at the next
 * check without a reload. Operations and reloaded states pass through JSON, which puts their
 * serialisation under test as well.
 */
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "core/json/json_handler.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/teams/team_operations.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "tests/rules/sample_state.h"

namespace morvik {

// A new player with all features open, and a configuration of his own into which a test writes the numbers that it
// counts on.
class RosterTest : public testing::Test {
protected:
    RosterTest() {
        Config.Map->HeroSpecialLevelUpUnlockAtProvince.clear();
        Config.Map->WeaponsUnlockAtProvince.clear();
        Config.HeroClass->TalentTreeXpLevelRequirement = 1;
        State.Food = 5000;
        State.Iron = 5000;
        // Drops the events raised while the player was built, so that they do not mix with those a
        // test causes.
        State.PollPendingEvents();
    }

    HeroConfiguration& HeroConfig(const std::string& id) { return *Config.Battle->Heroes.Item(id); }
    WeaponConfiguration& WeaponConfig(const std::string& id) { return *Config.Battle->Weapons.Item(id); }
    // Rarity and ascension level count from 1, while the vectors count from 0: HeroLevels(1, 1) is
    // entry 0 of entry 0. A 0 would wrap round to a huge index and make at() throw.
    CharacterLevelUpParameters& HeroLevels(size_t rarity, size_t ascensionLevel) {
        return Config.CharacterLevelUp->LevelUpParametersPerRarity.at(rarity - 1).Parameters.at(ascensionLevel - 1);
    }
    WeaponLevelUpParameters& WeaponLevels(size_t rarity, size_t ascensionLevel) {
        return Config.WeaponLevelUp->LevelUpParametersPerRarity.at(rarity - 1).Parameters.at(ascensionLevel - 1);
    }
    // Changes the first level only, which is the one that a new player is on.
    void SetMaxTeamCost(int32_t cost) { Config.Progression->XpLevels.front().MaximumTeamCost = cost; }

    std::string AddHero(const std::string& id, bool fullyUpgraded = false) {
        return Roster.AddHero(id, std::nullopt, false, fullyUpgraded);
    }
    std::string AddWeapon(const std::string& id) { return Weapons.AddWeapon(id, std::nullopt, false); }
    HeroDefinition& Hero(const std::string& ownedId) {
        return Roster.OwnedIdToHeroDefinitions.Item(ownedId)->HeroDefinition;
    }
    WeaponDefinition& Weapon(const std::string& ownedId) {
        return Weapons.OwnedIdToWeaponDefinitions.Item(ownedId)->WeaponDefinition;
    }
    int32_t Owned(const std::string& itemId) const { return State.Inventory->GetItemAmount(itemId); }

    static TeamDefinition TeamOf(std::vector<TeamMemberDefinition> members) {
        // Fills missing places with empty members, and would cut off members beyond the team size.
        members.resize(TeamDefinition::Size);
        return {members, {}, ""};
    }
    static TeamMemberDefinition Member(std::string hero, std::string weapon = "default") { return {hero, weapon, {}}; }
    void Defend(const TeamDefinition& team) {
        // Starts from the current teams, so that the others are handed in unchanged and only the
        // first is replaced.
        UpdateMainTeamsOperation update;
        update.Teams = Roster.GetMainTeams();
        update.Teams[0] = team;
        Apply(update);
    }

    // As the server does it: the operation has travelled.
    template <class T>
    OperationResult Apply(const T& operation) {
        return State.Apply(*JsonHandler::Read<std::shared_ptr<Operation>>(JsonHandler::Write(operation)));
    }
    template <class T>
    void ExpectRefusedWithoutTrace(const T& operation) {
        // Comparing hashes of the whole state also catches a change made before the exception was
        // thrown.
        const uint32_t before = JsonHandler::Hash(State);
        EXPECT_THROW(Apply(operation), GameLogicException);
        EXPECT_EQ(JsonHandler::Hash(State), before);
    }
    // Returns a separate copy. Roster, Weapons and the other helpers still work on State, so the
    // loaded game must be examined through the returned pointer. Init gets the same configuration,
    // edits included.
    std::shared_ptr<GameProgress> Restarted() const {
        const auto loaded = JsonHandler::Read<std::shared_ptr<GameProgress>>(JsonHandler::Write(State));
        loaded->Init(State.Config, false);
        return loaded;
    }
    template <class Event>
    std::vector<Event> Poll() {
        std::vector<Event> events;
        for (const auto& event : State.PollPendingEvents()) {
            // Events of other types are dropped here, so a test that needs two kinds should not
            // fetch them with two calls.
            if (const auto* wanted = dynamic_cast<const Event*>(event.get())) events.push_back(*wanted);
        }
        return events;
    }

    // The order of these members matters, as they are initialised from top to bottom: State needs
    // the configuration, and Roster and Weapons refer into State. The constructor's edits
    // therefore come after the player has been built.
    std::shared_ptr<const LogicConfiguration> OwnConfiguration = ConfigurationWith("{}");
    LogicConfiguration& Config = const_cast<LogicConfiguration&>(*OwnConfiguration);
    GameProgress State{OwnConfiguration, 800'000'000, DeterministicRandom::WithSeed(1)};
    Heroes& Roster = *State.Heroes;
    WeaponsState& Weapons = *State.Weapons;
};

}  // namespace morvik
