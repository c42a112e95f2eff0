/*
 * Names the fields through which a level file is read, and holds the arithmetic of gates: ToString
 * writes what a gate shows, Apply works out what it does to the squad's strength.
 */
#include "screens/minigames/shooter/level_data.h"

#include <algorithm>

#include "engine/scene/field_types.h"
#include "engine/scene/template.h"

namespace morvik::MathShooter {

FIELD_STRUCT_FIELDS(LevelData::Gate) = {FIELD(Equation), FIELD(Amount)};
FIELD_STRUCT_FIELDS(LevelData::GateGroup) = {FIELD(LeftGate), FIELD(RightGate)};
FIELD_STRUCT_FIELDS(LevelData::Saw) = {FIELD(Size), FIELD(Speed), FIELD(Path)};
FIELD_STRUCT_FIELDS(LevelData::EnemyUnits) = {FIELD(Amount), FIELD(Formation), FIELD(Position)};
FIELD_STRUCT_FIELDS(LevelData::Boss) = {FIELD(Health)};
FIELD_STRUCT_FIELDS(LevelData::LevelItem) = {FIELD(Type), FIELD(GateGroup), FIELD(Saw), FIELD(EnemyUnits), FIELD(Boss)};
DATA_FILE_FIELDS(LevelData) = {FIELD(Items), FIELD(Scenery)};

std::string LevelData::Gate::ToString() const {
    // Indexed by the value of Equation, so both must keep the same order.
    constexpr const char* Signs[] = {"", "+", "-", "×", "÷"};
    return Equation == Equation::None ? "" : Signs[static_cast<int32_t>(Equation)] + std::to_string(Amount);
}

int32_t LevelData::Gate::Apply(int32_t strength) const {
    // 64 bits hold any product of two 32-bit numbers, so nothing overflows before the clamp at the
    // end. Division drops the remainder, 7 ÷ 2 being 3, and dividing by 0 yields 0.
    int64_t total = strength;
    switch (Equation) {
        case Equation::Add: total += Amount; break;
        case Equation::Subtract: total -= Amount; break;
        case Equation::Multiply: total *= Amount; break;
        case Equation::Divide: total = Amount == 0 ? 0 : total / Amount; break;
        case Equation::None: break;
    }
    return static_cast<int32_t>(std::clamp<int64_t>(total, INT32_MIN, INT32_MAX));
}

}  // namespace morvik::MathShooter
