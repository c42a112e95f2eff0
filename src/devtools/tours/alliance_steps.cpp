#include "client/alliance/alliance_manager.h"
#include "client/runtime/registry.h"
#include "core/support/integers.h"
#include "devtools/tours/screen_steps.h"
#include "devtools/tours/tour.h"
#include "rules/social/alliance/alliance_info_type.h"
#include "rules/social/profile/player_info.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace {

AllianceManager& AlliancesOfTour() { return Registry::GetOnlyIfNoOtherWay<AllianceManager>(); }

// What the member's page would offer: the dialog, and the request that it confirms.
void OfferToMember(const std::string& deed, const AllianceMember& member) {
    PlayerInfo player;
    static_cast<PlayerData&>(player) = member;
    player.AllianceMembership = {*AlliancesOfTour().CurrentAlliance, member.Rank, member.JoinedAt};
    ActivityManager& screens = ScreensOfTour();
    const auto refused = [](const std::string& error) {
        throw InvalidOperationException("The server has refused: " + error);
    };
    if (deed == "message") {
        return screens.ShowSendPrivateMessageDialog(
            player, [=](const std::string& key) { AlliancesOfTour().SendPrivateMessage(player.Id, key, {}, refused); });
    }
    if (deed == "promote") {
        return screens.ShowAllianceConfirmationDialog(
            AllianceInfoType::ConfirmPromote, AllianceRankHelper::Promote(member.Rank),
            [=] { AlliancesOfTour().PromoteMember(player, {}, refused); }, {L(member.Name)});
    }
    const AllianceRank rank = AllianceRankHelper::Demote(member.Rank);
    screens.ShowAllianceConfirmationDialog(
        rank == AllianceRank::None ? AllianceInfoType::ConfirmKick : AllianceInfoType::ConfirmDemote, rank,
        [=] { AlliancesOfTour().DemoteMember(player, {}, refused); }, {L(member.Name)});
}

}  // namespace

void AddAllianceSteps() {
    Tour::AddScreen("alliance", [](Tour&, Tour::Words tab) {  // [Members|Titans|War|Browse]
        ScreensOfTour().StartAllianceActivity(ParseEnum<TabType>("Alliance" + (tab.empty() ? "Members" : tab[0])));
    });
    Tour::AddScreen("alliance-member",
                    [](Tour&, Tour::Words words) {  // promote|demote|message PLACE, from 0 as they joined
                        if (words.size() != 2) throw ArgumentException("What is to be done, and to whom?");
                        AlliancesOfTour().GetMembersForCurrentAlliance(
                            [deed = words[0], place = std::stoul(words[1])](const auto& members) {
                                OfferToMember(deed, members.at(place));
                            });
                    });
    Tour::AddScreen("featured-message", [](Tour&, Tour::Words) {
        ScreensOfTour().ShowFeaturedMessageDialog(Present(AlliancesOfTour().CurrentAlliance));
    });
}

}  // namespace morvik
