/*
 * Keeps a bounded run of raid results in order of arrival and answers questions by walking it from
 * the newest end. AddResult() appends and moves the count of unseen results along with the queue,
 * and the lookups work on a fresh list of shared pointers to the stored results. Init() has to set
 * the limit before results are added.
 */
#include "rules/pvp/raids_history.h"

#include <algorithm>
#include <utility>

namespace morvik {

MODEL_MEMBERS(RaidResult) = {
    MEMBER(ServerTime),
    MEMBER(Opponent, JsonKey("attacker")),
    MEMBER(Victory),
    MEMBER(TrophyDelta),
    MEMBER(IsDuringCooldown, Optional),
    MEMBER(FoodDelta),
    MEMBER(IronDelta),
    MEMBER(RecruitsReward, Optional),
    MEMBER(Revenged),
    MEMBER(IsDefense),
    MEMBER(RetriesLeft, Optional),
    MEMBER(IsRevengeAttempt, JsonKey("opponentRevenge"), Optional),
    MEMBER(AttackerTeamPower, Optional),
};
MODEL_MEMBERS(PvpEventRaidResult) = {MEMBER(Victory), MEMBER(Score), MEMBER(Opponent), MEMBER(Time),
                                     MEMBER(IsDefense, Optional)};
MODEL_MEMBERS(RaidsHistory) = {MEMBER(_results)};

void RaidsHistory::Init(bool firstTime, int32_t maximumResults) {
    if (firstTime) _results = {};
    _results.UpdateLimit(maximumResults);
}

void RaidsHistory::AddResult(const RaidResult& result) {
    _results.Add(std::make_shared<RaidResult>(result));
    // Capped because a full queue drops a result for each one added: with 3 held and all 3 unseen,
    // another add leaves the count at 3.
    _unseenCount = std::min(_unseenCount + 1, _results.Count());
}

std::vector<std::shared_ptr<const RaidResult>> RaidsHistory::GetAllResults() const {
    const auto results = _results.VisibleItems();
    return {results.begin(), results.end()};
}

IndexedDictionary<int32_t, std::shared_ptr<const RaidResult>> RaidsHistory::GetUnseenDefenseResults() const {
    const auto results = GetAllResults();
    IndexedDictionary<int32_t, std::shared_ptr<const RaidResult>> unseen;
    // The unseen results are the tail of the list: with 5 held and 2 unseen, i runs over 4 and 3.
    // Attacks in that tail use up places but are skipped.
    for (int32_t i = _results.Count() - 1; i >= std::max(0, _results.Count() - _unseenCount); i--) {
        if (results[i]->IsDefense) unseen.Add(i, results[i]);
    }
    return unseen;
}

const RaidResult* RaidsHistory::FindRaidToRevenge(std::string_view opponentId) const {
    const auto results = GetAllResults();
    const auto found = std::find_if(results.rbegin(), results.rend(), [&](const auto& result) {
        return result->Opponent.Id == opponentId && result->CanRevenge() && !result->Revenged;
    });
    return found == results.rend() ? nullptr : found->get();
}

RaidResult* RaidsHistory::FindRaidToRevenge(std::string_view opponentId) {
    // as_const picks the const overload, as a plain call would recurse for ever. Casting const
    // away is allowed because AddResult() creates the results as non-const objects.
    return const_cast<RaidResult*>(std::as_const(*this).FindRaidToRevenge(opponentId));
}

// Skips anything newer than the last attack on this opponent, then counts back to the first result
// that is not one. For attack A, attack B, attack A, attack A, defence, asking for A gives 2. With
// no attack both iterators are at the end, which gives 0.
int32_t RaidsHistory::GetOpponentRetryCount(std::string_view opponentId) const {
    const auto results = GetAllResults();
    const auto isAttack = [&](const auto& result) { return !result->IsDefense && result->Opponent.Id == opponentId; };
    const auto latest = std::find_if(results.rbegin(), results.rend(), isAttack);
    return static_cast<int32_t>(std::find_if_not(latest, results.rend(), isAttack) - latest);
}

}  // namespace morvik
