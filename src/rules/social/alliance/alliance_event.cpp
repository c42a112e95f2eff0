/*
 * Tells which feed entries change the members or their ranks, and builds the numbered text of a
 * ranking.
 */
#include "rules/social/alliance/alliance_event.h"
#include "rules/common/formatting_tags.h"

#include <algorithm>

namespace morvik {

MODEL_MEMBERS(AllianceEvent) = {
    MEMBER(Timestamp),        MEMBER(Type), MEMBER(SourcePlayer, Optional), MEMBER(TargetPlayer, Optional),
    MEMBER(Params, Optional),
};

bool AllianceEvent::ChangesMembers() const {
    return Type == AllianceEventType::JoinedAlliance || Type == AllianceEventType::LeftAlliance ||
           Type == AllianceEventType::KickedFromAlliance || Type == AllianceEventType::PromotedMember ||
           Type == AllianceEventType::DemotedMember;
}

std::string AllianceRankingText(std::vector<RankedName> players) {
    // The list is a copy, so the caller's own is not reordered. Players with equal points stay in
    // the order given and still get different places: A 5, B 9, C 9 become B 1, C 2, A 3.
    std::stable_sort(players.begin(), players.end(), [](const auto& a, const auto& b) { return a.Points > b.Points; });
    std::string text;
    int32_t place = 0;
    for (const RankedName& player : players) {
        text += "\n[" + std::to_string(++place) + "] [%%][#!]" + DisableMarkup(player.Name) + "[#][%%] " +
                std::to_string(player.Points);
    }
    return text;
}

}  // namespace morvik
