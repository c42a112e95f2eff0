/*
 * Checks two sort orders of the alliance screens on plain data, without starting a game. Ties and
 * mixed names are chosen so that a simpler comparison would give another result.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "screens/social/alliance/alliance_widgets.h"
#include "screens/social/alliance/banner/alliance_banner_creator.h"

namespace morvik {
namespace {

TEST(AllianceLists, MembersAreOrderedByTrophiesThenRankThenSeniority) {
    using enum AllianceRank;
    std::vector<AllianceMember> members;
    for (const auto& [name, trophies, rank, joinedAt] : {std::tuple{"e", -5, Leader, 1},
                                                         {"d", 0, Member, 2},
                                                         {"c", 9, Member, 4},
                                                         {"b", 9, Member, 3},
                                                         {"a", 9, Elder, 5}}) {
        PlayerData player;
        player.Name = name;
        player.Trophies = trophies;
        members.emplace_back(player, rank, joinedAt, false);
    }
    // Sorts the shared list in place, so the second order starts from the result of the first. By
    // rank, d comes before b and c in spite of fewer trophies, because it joined earlier.
    const auto order = [&](AllianceMembersSorting sorting) {
        AllianceMembersList::Sort(members, sorting);
        std::string names;
        for (const AllianceMember& member : members) names += member.Name;
        return names;
    };
    EXPECT_EQ(order(AllianceMembersSorting::ByTrophies), "abcde");
    EXPECT_EQ(order(AllianceMembersSorting::ByRank), "eadbc");
}

// Compared as mere text, symbol10 would come before symbol2. A name without a number still takes
// its place by its letters.
TEST(AllianceLists, BannerArtIsOrderedByItsNumbers) {
    std::vector<std::string> ids = {"symbol10", "plain", "symbol2", "flag3", "symbol0", "symbol1x1"};
    std::ranges::sort(ids, AllianceBannerCreator::NameCountLess);
    EXPECT_EQ(ids, (std::vector<std::string>{"flag3", "plain", "symbol0", "symbol1x1", "symbol2", "symbol10"}));
}

}  // namespace
}  // namespace morvik
