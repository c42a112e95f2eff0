#pragma once

#include <cstdint>
#include <vector>

#include "core/collections/grid.h"

// The moves with which the onboarding's script wins its nine fights. The first ones of a fight are those that the
// battle screen forces. tools/onboarding_boards checks that the shipped boards fit them, and finds boards that do.

namespace morvik::OnboardingFights {

struct Move {
    enum class Kind { Match, Shield, Special, Dismiss, ShowElements } Is;
    Position First, Second;
    int32_t Hero = 0;
};
using Moves = std::vector<Move>;

inline Move Match(Position first, Position second) { return {Move::Kind::Match, first, second}; }
inline Move Shield(int32_t x, int32_t y) { return {Move::Kind::Shield, {x, y}}; }  // a tap on a special tile
inline Move Special(int32_t hero) { return {.Is = Move::Kind::Special, .Hero = hero}; }
inline const Move Dismiss{Move::Kind::Dismiss};
inline const Move ShowElements{Move::Kind::ShowElements};

// clang-format off
inline const Moves First = {Match({2, 1}, {1, 1}), Match({3, 4}, {3, 3}), Special(1)};

inline const Moves Second = {Match({6, 3}, {6, 2}), Match({1, 2}, {2, 2}), Match({5, 0}, {5, 1}), Match({3, 3}, {3, 2})};

inline const Moves Third = {
    Match({2, 2}, {3, 2}), Shield(3, 3), Match({2, 2}, {3, 2}), Shield(3, 2), Match({3, 2}, {3, 3}), Shield(3, 3)};

inline const Moves Fourth = {
    Dismiss, Dismiss, Match({3, 3}, {3, 4}), Special(3), Match({3, 2}, {3, 3}), Match({2, 1}, {3, 1})};

inline const Moves Level0 = {
    Dismiss, Match({6, 1}, {5, 1}), Match({2, 2}, {1, 2}), ShowElements, Dismiss, Dismiss, Match({4, 3}, {4, 4}),
    Match({3, 0}, {4, 0}), Match({1, 1}, {2, 1})};

inline const Moves Level1 = {
    Match({4, 3}, {4, 4}), Special(2), Match({1, 3}, {0, 3}), Match({5, 2}, {6, 2}), Special(4)};

inline const Moves Level2 = {
    Match({0, 3}, {0, 2}), Match({3, 4}, {4, 4}), Dismiss, Match({3, 0}, {4, 0}), Dismiss, Special(1), Dismiss,
    Match({4, 3}, {4, 4})};

inline const Moves Level3 = {
    Match({2, 2}, {2, 3}), Match({5, 2}, {6, 2}), Special(1), Match({1, 3}, {0, 3}), Match({4, 1}, {4, 2})};

inline const Moves Level4 = {
    Dismiss, Match({5, 0}, {5, 1}), Match({1, 0}, {1, 1}), Match({4, 1}, {4, 2}), Special(1), Match({2, 3}, {2, 4}),
    Special(3), Match({5, 2}, {5, 3}), Special(4)};
// clang-format on

}  // namespace morvik::OnboardingFights
