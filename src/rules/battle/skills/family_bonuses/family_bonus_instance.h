#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "rules/battle/board/records/step_records.h"
#include "rules/battle/skills/family_bonuses/family_bonus_configuration.h"

namespace morvik {

struct UseSpecialInfo;

// One bonus of one family on one character. Values take a number of members with which descriptions ask for another
// count than the real one; 0 means the real one.
class FamilyBonusInstance {
public:
    FamilyBonusInstance(const FamilyBonusConfiguration& configuration, const FamilyBonusArguments& arguments)
        : Configuration(configuration), Family(arguments.Family), FamilyMembers(arguments.FamilyMembers) {}
    virtual ~FamilyBonusInstance() = default;

    const FamilyBonusConfiguration& Configuration;
    const std::string Family;
    int32_t FamilyMembers;

    const std::string& Id() const { return Configuration.Id; }
    FamilyBonusType BonusType() const { return Configuration.BonusType(); }
    bool NoMinimumMemberCount() const { return Configuration.NoMinimumMemberCount; }

    bool CanApplyBonus(int32_t familyMembersOverride = 0) const {
        return NoMinimumMemberCount() || FamilyMembers > 1 || familyMembersOverride > 1;
    }
    // The sum of the increments up to that count.
    virtual int32_t Increments(int32_t familyMembers) const { return SumOfIncrements(Configuration, familyMembers); }

    // After each turn of the enemies.
    virtual void OnTurnUpdate() {}
    // The cast then ends with ApplyAfterSpecial.
    void MarkFamilyBonusAsActiveForSpecial(UseSpecialInfo& useSpecialInfo, CharacterInstance& character);
    virtual void ApplyAfterSpecial(CharacterInstance&, BattleLogic&, const SpecialActions&) {}

    virtual std::string GetTextParameter(std::string_view name) const;

protected:
    template <class Record>
    static int32_t SumOfIncrements(const Record& record, int32_t members) {
        return (members >= 2 ? record.IncrementFor2Members : 0) + (members >= 3 ? record.IncrementFor3Members : 0) +
               (members >= 4 ? record.IncrementFor4Members : 0) + (members >= 5 ? record.IncrementFor5Members : 0);
    }
    // `neutral` while the family has too few members.
    int32_t Value(int32_t base, int32_t neutral, int32_t familyMembersOverride) const;
};

template <class ItsConfiguration>
class FamilyBonusOf : public FamilyBonusInstance {
public:
    FamilyBonusOf(const ItsConfiguration& configuration, const FamilyBonusArguments& arguments)
        : FamilyBonusInstance(configuration, arguments) {}

    const ItsConfiguration& Config() const { return static_cast<const ItsConfiguration&>(Configuration); }
};

}  // namespace morvik
