#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/board/records/step_records.h"
#include "rules/battle/characters/blessings/blessing_configuration.h"

namespace morvik {

// A blessing on one hero. Nothing removes or resists it.
class BlessingInstance {
public:
    BlessingInstance(const BlessingConfiguration& configuration, const BlessingArguments& arguments)
        : Configuration(configuration),
          Owner(arguments.Owner),
          Amount(arguments.Amount),
          Battle(arguments.Battle),
          BattleConfig(arguments.BattleConfig) {}
    virtual ~BlessingInstance() = default;

    const BlessingConfiguration& Configuration;
    CharacterInstance* const Owner;
    const int32_t Amount;
    BattleLogic* const Battle;
    const BattleConfiguration& BattleConfig;

    const std::string& Id() const { return Configuration.Id; }

    // Once in each player turn; true when it acted.
    virtual bool Apply(const SpecialActions&) { return false; }
    virtual std::string GetTextParameter(std::string_view name) const = 0;
};

}  // namespace morvik
