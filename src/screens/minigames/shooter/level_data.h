#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/json/enum_names.h"
#include "core/support/vectors.h"
#include "engine/assets/data_file.h"

namespace morvik::engine {
class Template;
}

namespace morvik::MathShooter {

MORVIK_ENUM(ItemType, None, GateGroup, EnemyUnits, Boss, BarbedWire, SandBags, Saw)
MORVIK_ENUM(Equation, None, Add, Subtract, Multiply, Divide)
MORVIK_ENUM(Formation, Group, Rows, ScatteredRows, LTRLines, RTLLines, LTRPairLines, RTLPairLines, LTRGroups, RTLGroups,
            V, PairLineAndRow, LTRRows, RTLRows, Lines, VGroups, InverseV, Special)

// One level: what stands on the track, slot by slot. The files lie in "Configuration/Shooter/".
class LevelData : public engine::DataFile {
public:
    struct Gate {
        MathShooter::Equation Equation = MathShooter::Equation::None;
        int32_t Amount = 0;

        std::string ToString() const;
        int32_t Apply(int32_t strength) const;  // the squad's total behind the gate; it may be below 0

        FIELD_STRUCT(Gate)
    };

    struct GateGroup {
        Gate LeftGate, RightGate;

        FIELD_STRUCT(GateGroup)
    };

    struct Saw {
        float Size = 1;
        float Speed = 0;
        std::vector<Vector2> Path;  // to the right and ahead of its slot; a closed loop

        FIELD_STRUCT(Saw)
    };

    struct EnemyUnits {
        int32_t Amount = 0;
        MathShooter::Formation Formation = MathShooter::Formation::Group;
        Vector2 Position;  // to the right and ahead of its slot

        FIELD_STRUCT(EnemyUnits)
    };

    struct Boss {
        int32_t Health = 1;

        FIELD_STRUCT(Boss)
    };

    // Only the part that its type names is read.
    struct LevelItem {
        ItemType Type = ItemType::None;
        LevelData::GateGroup GateGroup;
        LevelData::Saw Saw;
        LevelData::EnemyUnits EnemyUnits;
        LevelData::Boss Boss;

        FIELD_STRUCT(LevelItem)
    };

    std::vector<LevelItem> Items;
    std::shared_ptr<engine::Template> Scenery;  // with a Roadside; may be none

    DATA_FILE(LevelData)
};

}  // namespace morvik::MathShooter
