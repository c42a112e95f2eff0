#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "rules/battle/skills/character_special_property_instance.h"

namespace morvik {

// Properties that decide what is cast.

// One of these specials is cast in place of the owning one.
class RandomSpecialPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    std::vector<std::string> SpecialActionIds;

    POLYMORPHIC_MODEL(RandomSpecialPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class RandomSpecialPropertyInstance : public SpecialPropertyOf<RandomSpecialPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    std::vector<std::shared_ptr<CharacterSpecialInstance>> RandomSpecialInstances(
        const BattleConfiguration& battleConfiguration, int32_t specialLevel, int32_t baseAttack, bool isBoss) const;
    // One draw; none, and no draw, for an empty list.
    std::shared_ptr<CharacterSpecialInstance> RandomSpecialInstance(BattleLogic& battleLogic,
                                                                    const BattleConfiguration& battleConfiguration,
                                                                    int32_t specialLevel, int32_t baseAttack,
                                                                    bool isBoss) const;
    DescribedValue GetParameterFormat(std::string_view name) const override;
};

// These specials are cast one after the other in place of the owning one.
class RotatingSpecialPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    std::vector<std::string> SpecialActionIds;
    bool LoopSpecials = false;  // otherwise the last one repeats

    bool IsDelayedProperty() const override { return true; }

    POLYMORPHIC_MODEL(RotatingSpecialPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class RotatingSpecialPropertyInstance : public SpecialPropertyOf<RotatingSpecialPropertyConfiguration> {
public:
    RotatingSpecialPropertyInstance(const RotatingSpecialPropertyConfiguration& config,
                                    CharacterSpecialInstance& special);

    void SetNextSpecial(bool init);
    // None outside the list.
    CharacterSpecialInstance* GetSpecial(int32_t index) const;
    CharacterSpecialInstance* GetActiveSpecial() const { return GetSpecial(_currentSpecialIndex); }
    int32_t SpecialCount() const { return static_cast<int32_t>(_specials.size()); }
    bool LoopSpecials() const { return Configured().LoopSpecials; }
    bool IsInBattle() const { return _currentSpecialIndex >= 0; }
    bool HasNextSpecial() const { return _currentSpecialIndex < SpecialCount() - 1; }

    // Every entry with its title; in a battle, of a rotation that ends, only the current one and the next. The
    // comparison may be none.
    std::string GetSpecialString(const CharacterSpecialInstance* comparison) const;
    DescribedValue GetParameterFormat(std::string_view name) const override;

private:
    std::string GetShortBattleSpecialString() const;
    std::string DescribeEntry(int32_t index, const CharacterSpecialInstance* comparison) const;

    std::vector<std::shared_ptr<CharacterSpecialInstance>> _specials;
    int32_t _currentSpecialIndex = -1;
};

// No property of the special applies unless this minion lives on the caster.
class MinionDependentPropertyConfiguration : public CharacterSpecialPropertyConfiguration {
public:
    std::string MinionId;

    POLYMORPHIC_MODEL(MinionDependentPropertyConfiguration, CharacterSpecialPropertyConfiguration)
};

class MinionDependentPropertyInstance : public SpecialPropertyOf<MinionDependentPropertyConfiguration> {
public:
    using SpecialPropertyOf::SpecialPropertyOf;
    bool CanApplyProperties(const CharacterInstance& character) const;
};

void AddSpecialChoiceKinds();

}  // namespace morvik
