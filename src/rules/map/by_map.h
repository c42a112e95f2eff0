/*
 * Picks one of four caller-owned values by season first and difficulty second, and returns a
 * reference to it, so nothing is copied. A season outside the two throws before the difficulty is
 * looked at.
 */
#pragma once

#include "core/support/errors.h"
#include "rules/map/level_id.h"

namespace morvik {

// The one of four values that belongs to a map.
template <class T>
T& ByMap(MapSeasons season, LevelDifficultyMode difficulty, T& season1, T& season1Hard, T& season2, T& season2Hard) {
    if (season != MapSeasons::Season1 && season != MapSeasons::Season2) {
        throw GameLogicException("Unknown season " + NameOf(season));
    }
    const bool first = season == MapSeasons::Season1;
    switch (difficulty) {
        case LevelDifficultyMode::Normal: return first ? season1 : season2;
        case LevelDifficultyMode::Hard: return first ? season1Hard : season2Hard;
    }
    // Reached only by a difficulty that neither case names.
    throw GameLogicException("Unknown level difficulty mode " + NameOf(difficulty));
}

}  // namespace morvik
