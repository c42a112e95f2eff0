/*
 * Builds, selects and describes the specials that are cast in place of an owning special, and
 * checks the minion that some specials depend on. The random property creates new instances from
 * its ids whenever it is asked, while the rotating one creates all of its entries once and then
 * only moves an index over them. That index starts at -1 and also tells whether a battle is on, so
 * SetNextSpecial has to run before there is an active special. The texts follow from the same
 * state: outside a battle the whole rotation is listed, inside one the current entry is set apart.
 */
#include "rules/battle/skills/properties/choice/special_choice.h"

#include <algorithm>

#include "rules/battle/board/battle_logic.h"
#include "rules/battle/characters/character_instance.h"
#include "rules/battle/characters/minions/minion_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/special_texts.h"
#include "rules/common/glh.h"
#include "rules/common/text_key.h"

namespace morvik {

MODEL_MEMBERS(RandomSpecialPropertyConfiguration) = {MEMBER(SpecialActionIds)};
MODEL_MEMBERS(RotatingSpecialPropertyConfiguration) = {MEMBER(SpecialActionIds), MEMBER(LoopSpecials)};
MODEL_MEMBERS(MinionDependentPropertyConfiguration) = {MEMBER(MinionId)};

void AddSpecialChoiceKinds() {
    AddKind<RandomSpecialPropertyConfiguration, RandomSpecialPropertyInstance>(SpecialProperty::RandomSpecial);
    AddKind<RotatingSpecialPropertyConfiguration, RotatingSpecialPropertyInstance>(SpecialProperty::RotatingSpecial);
    AddKind<MinionDependentPropertyConfiguration, MinionDependentPropertyInstance>(
        SpecialProperty::MinionDependentProperty);
}

DescribedValue RandomSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "specials") {
        return DescribedValue::Prepared(SpecialTexts::Current().ListOfSpecials(
            RandomSpecialInstances(Special.BattleConfig, Special.Level, Special.CharacterAttack, Special.IsBoss)));
    }
    return {};
}

// Builds one new instance for each id, in the order of the list, without drawing. Each id must
// exist in CharacterSpecials, because the result of the lookup is dereferenced at once.
std::vector<std::shared_ptr<CharacterSpecialInstance>> RandomSpecialPropertyInstance::RandomSpecialInstances(
    const BattleConfiguration& battleConfiguration, int32_t specialLevel, int32_t baseAttack, bool isBoss) const {
    std::vector<std::shared_ptr<CharacterSpecialInstance>> specials;
    for (const std::string& id : Configured().SpecialActionIds) {
        specials.push_back(std::make_shared<CharacterSpecialInstance>(
            *battleConfiguration.CharacterSpecials.Item(id), battleConfiguration, specialLevel, baseAttack, isBoss));
    }
    return specials;
}

std::shared_ptr<CharacterSpecialInstance> RandomSpecialPropertyInstance::RandomSpecialInstance(
    BattleLogic& battleLogic, const BattleConfiguration& battleConfiguration, int32_t specialLevel, int32_t baseAttack,
    bool isBoss) const {
    const std::vector<std::string>& ids = Configured().SpecialActionIds;
    if (ids.empty()) return nullptr;
    // With three ids the bounds are 0 and 2, the first and last positions. An empty list would
    // give 0 and -1, hence the return above. An id that is listed twice holds two positions.
    const std::string& id = At(ids, battleLogic.Random.NextInt(0, static_cast<int32_t>(ids.size()) - 1));
    return std::make_shared<CharacterSpecialInstance>(*battleConfiguration.CharacterSpecials.Item(id),
                                                      battleConfiguration, specialLevel, baseAttack, isBoss);
}

// The entries take the level of the owning special but 0 as their attack, and they live as long as
// this property, so pointers from GetSpecial stay usable for that time.
RotatingSpecialPropertyInstance::RotatingSpecialPropertyInstance(const RotatingSpecialPropertyConfiguration& config,
                                                                 CharacterSpecialInstance& special)
    : SpecialPropertyOf(config, special) {
    for (const std::string& id : config.SpecialActionIds) {
        _specials.push_back(std::make_shared<CharacterSpecialInstance>(
            *GLH::Resolve(id, special.BattleConfig.CharacterSpecials), special.BattleConfig, special.Level, 0));
    }
}

// With three entries, init selects 0 and further calls give 1 and 2. The call after that gives 3 %
// 3 = 0 in a loop, or min(2, 3) = 2 without one. An empty list leaves the index at -1, which also
// keeps the modulo from dividing by zero.
void RotatingSpecialPropertyInstance::SetNextSpecial(bool init) {
    const auto count = static_cast<int32_t>(_specials.size());
    if (count == 0) return;
    const int32_t next = init ? 0 : _currentSpecialIndex + 1;
    _currentSpecialIndex = Configured().LoopSpecials ? next % count : std::min(count - 1, next);
}

CharacterSpecialInstance* RotatingSpecialPropertyInstance::GetSpecial(int32_t index) const {
    return index >= 0 && index < std::ssize(_specials) ? At(_specials, index).get() : nullptr;
}

DescribedValue RotatingSpecialPropertyInstance::GetParameterFormat(std::string_view name) const {
    if (name == "specials") return DescribedValue::Prepared(GetSpecialString(nullptr));
    return {};
}

std::string RotatingSpecialPropertyInstance::GetSpecialString(const CharacterSpecialInstance* comparison) const {
    if (IsInBattle() && !LoopSpecials()) return GetShortBattleSpecialString();
    // Entries are compared by position with the same property of the other special. If that
    // special has no such property, or fewer entries, the comparison is none and the entry is
    // described alone.
    const auto* compared =
        comparison ? comparison->GetSpecialProperty<RotatingSpecialPropertyInstance>(PropertyType()) : nullptr;
    std::string text;
    for (int32_t i = 0; i < SpecialCount(); i++) {
        // Each entry already ends its own last line, so this break leaves an empty line between
        // two entries.
        if (i > 0) text += '\n';
        text += DescribeEntry(i, compared ? compared->GetSpecial(i) : nullptr);
    }
    return text;
}

// In a battle the whole entry has a colour, otherwise only its title.
std::string RotatingSpecialPropertyInstance::DescribeEntry(int32_t index,
                                                           const CharacterSpecialInstance* comparison) const {
    const CharacterSpecialInstance& special = *At(_specials, index);
    // A looping rotation shows the name of each special, one that ends shows numbered titles:
    // index 0 uses the key special.title.rotation_entry_1.
    const std::string title =
        LoopSpecials() ? SpecialTexts::Current().NameOf(special)
                       : TextSource::Current().GetText("special.title.rotation_entry_" + std::to_string(index + 1));
    const std::string description = SpecialTexts::Current().DescriptionOf(special, comparison);
    if (!IsInBattle()) return (LoopSpecials() ? "[#BFE9FF]" : "[#!]") + title + "\n[#]" + description + "\n";
    // Only looping rotations come this far in a battle, since GetSpecialString gives the others
    // the short form.
    return (index == _currentSpecialIndex ? "[#!]" : "[#808080]") + title + "\n" + description + "\n[#]";
}

// Needs an index inside the list. GetSpecialString calls it only in a battle, and SetNextSpecial
// never leaves -1 for an empty list. On the last entry there is no next one, and the text ends
// after the current effect.
std::string RotatingSpecialPropertyInstance::GetShortBattleSpecialString() const {
    const auto entry = [this](const char* titleKey, int32_t index) {
        return TextSource::Current().GetText(titleKey) + "\n" +
               SpecialTexts::Current().DescriptionOf(*At(_specials, index), nullptr) + "\n[#]";
    };
    std::string text = "[#!]" + entry("specials.property.rotatingspecial.current_effect", _currentSpecialIndex) + "\n";
    if (HasNextSpecial())
        text += "[#808080]" + entry("specials.property.rotatingspecial.next_effect", _currentSpecialIndex + 1);
    return text;
}

// A minion with the right id that is dead does not count, and a character without minions fails
// the test.
bool MinionDependentPropertyInstance::CanApplyProperties(const CharacterInstance& character) const {
    return GLH::Any(character.Minions, [&](const MinionInstance* minion) {
        return minion->IsAlive() && minion->Id() == Configured().MinionId;
    });
}

}  // namespace morvik
