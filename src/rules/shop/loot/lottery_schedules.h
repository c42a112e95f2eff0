#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/configuration/schedules.h"

namespace morvik {

class LogicConfiguration;

MORVIK_ENUM(ScheduledLotteryType, Normal, Mercenary, Masterwork, AllianceOps, Zombie, Season2, Legends, MonsterIsland,
            Music, Challenge, Costume)
inline constexpr std::array ScheduledLotteryTypes = {
    ScheduledLotteryType::Normal,      ScheduledLotteryType::Mercenary,     ScheduledLotteryType::Masterwork,
    ScheduledLotteryType::AllianceOps, ScheduledLotteryType::Zombie,        ScheduledLotteryType::Season2,
    ScheduledLotteryType::Legends,     ScheduledLotteryType::MonsterIsland, ScheduledLotteryType::Music,
    ScheduledLotteryType::Challenge,   ScheduledLotteryType::Costume};

MORVIK_ENUM(BonusSummonType, MonthlyHero, MonthlyWeapon)

// One period of a summon, with what it features.
class ScheduledLotteryEntry : public ScheduleEntry {
public:
    std::string Id;
    std::string ProductId;  // of the single summon
    std::optional<std::vector<std::string>> ScheduledHeroes;
    std::optional<std::vector<std::string>> ScheduledWeapons;
    std::optional<std::string> FeaturedHero;
    std::optional<std::string> FeaturedWeapon;
    int64_t StartDate = 0;
    int64_t EndDate = 0;  // the first second after it
    std::optional<std::string> QuestLine;

    std::string Identifier() const override { return Id; }
    int64_t StartTime() const override { return StartDate; }
    int64_t EndTime() const override { return EndDate; }
    bool IsActive(int64_t gameTime) const { return StartDate <= gameTime && gameTime < EndDate; }

    // Heroes that count as associated with the product whatever their origin.
    virtual std::vector<std::string> GetManuallyAssociatedHeroes() const { return {}; }

    POLYMORPHIC_MODEL(ScheduledLotteryEntry)
};

// Brings back the heroes of past months.
class LegendsLotteryEntry : public ScheduledLotteryEntry {
public:
    int64_t LatestIncludedHeroOfTheMonthDate = 0;

    std::vector<std::string> HotmScheduledHeroes;  // worked out by Init()

    void Init(const LogicConfiguration& logicConfiguration);
    std::vector<std::string> GetManuallyAssociatedHeroes() const override { return HotmScheduledHeroes; }

    POLYMORPHIC_MODEL(LegendsLotteryEntry, ScheduledLotteryEntry)
};

class ScheduledLotteriesConfig {
public:
    IndexedDictionary<std::string, std::shared_ptr<ScheduledLotteryEntry>> ScheduledLotteryEntries;

    const ScheduledLotteryEntry* GetActiveScheduledLottery(int64_t gameTime) const;  // the first listed, or none
    int64_t GetCurrentEndTime(int64_t serverTime) const;                             // 0 without an active period

    MODEL(ScheduledLotteriesConfig)
};

class LegendsLotteryConfig {
public:
    bool Enabled = false;
    IndexedDictionary<std::string, std::shared_ptr<LegendsLotteryEntry>> ScheduledLotteryEntries;

    void Init(const LogicConfiguration& logicConfiguration);
    const LegendsLotteryEntry* GetActiveLegendsLottery(int64_t gameTime) const;

    MODEL(LegendsLotteryConfig)
};

// The hero or weapon of a month, which a summon may give on top.
class MonthlyBonusSummonDefinition {
public:
    std::string Id;  // the origin of the heroes or weapons
    BonusSummonType Type = BonusSummonType::MonthlyHero;
    int64_t StartTime = 0;
    int64_t EndTime = 0;  // its last second
    int32_t BonusSummonChancePerMil = 0;

    MODEL(MonthlyBonusSummonDefinition)
};

class MonthlyBonusSummonConfig {
public:
    std::vector<MonthlyBonusSummonDefinition> BonusSummonDefinitions;

    const MonthlyBonusSummonDefinition* GetActiveBonusSummon(BonusSummonType bonusSummonType, int64_t gameTime) const;
    std::vector<const MonthlyBonusSummonDefinition*> GetOrderedMonthlyHeroSummons() const;  // by their start

    MODEL(MonthlyBonusSummonConfig)
};

}  // namespace morvik
