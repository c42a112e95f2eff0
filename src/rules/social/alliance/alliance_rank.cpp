/*
 * Decides what one rank may do to another, and moves a rank one step along the ladder Leader,
 * Coleader, Elder, Member, None. Promote and Demote know nothing of the actor, so a caller has to
 * ask the matching permission check first.
 */
#include "rules/social/alliance/alliance_rank.h"

#include "core/support/errors.h"

namespace morvik {

namespace {

// It never returns, which lets the default cases below end without a value.
[[noreturn]] void FailRank(AllianceRank rank) { throw GameLogicException("Unknown alliance rank " + NameOf(rank)); }

}  // namespace

bool AllianceRankHelper::CanPromotePlayer(AllianceRank actor, AllianceRank target) {
    using enum AllianceRank;
    return actor == Leader ? target != Leader : actor == Coleader && target == Member;
}

bool AllianceRankHelper::CanDemotePlayer(AllianceRank actor, AllianceRank target) {
    using enum AllianceRank;
    switch (actor) {
        case Leader: return target != Leader;
        case Coleader: return target == Elder || target == Member;
        // Demoting a member gives None, so this is also what lets an elder kick.
        case Elder: return target == Member;
        default: return false;
    }
}

bool AllianceRankHelper::CanEditSettings(AllianceRank actor) {
    return actor == AllianceRank::Leader || actor == AllianceRank::Coleader;
}

AllianceRank AllianceRankHelper::Promote(AllianceRank rank) {
    using enum AllianceRank;
    // The steps are spelled out because the rank numbers 0, 2, 6, 10 and 50 are unevenly spaced.
    switch (rank) {
        case Coleader: return Leader;
        case Elder: return Coleader;
        case Member: return Elder;
        default: FailRank(rank);
    }
}

AllianceRank AllianceRankHelper::Demote(AllianceRank rank) {
    using enum AllianceRank;
    switch (rank) {
        case Leader: return Coleader;
        case Coleader: return Elder;
        case Elder: return Member;
        case Member: return None;
        default: FailRank(rank);
    }
}

}  // namespace morvik
