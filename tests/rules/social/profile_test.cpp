/*
 * Checks what a player can do to his profile, whom he blocks, how his mail lives and expires, and
 * how battles enter his statistics. Most steps are operations read from JSON members through Do,
 * while mail arrives through Push as a pending operation. Several tests call Begin with changed
 * rules first, so that prices, limits and times are small numbers that can be reckoned by hand.
 * Reload shows that a result outlasts saving.
 */
#include "rules/battle/modes/battle_operations.h"
#include "rules/battle/modes/battle_result.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/social/profile/player_statistics_state.h"
#include "rules/social/profile/profile_operations.h"
#include "rules/social/profile/profile_state.h"
#include "tests/rules/player_test.h"

namespace morvik {
namespace {

class ProfileTest : public PlayerTest {
protected:
    ProfileState& Profile() { return *State().Profile; }
    // The name is put into the JSON as it is, without escaping, so it must hold no quotes or
    // backslashes.
    void Rename(const std::string& name) {
        Do<UpdateProfileNameOperation>(R"("languageCode": "en", "name": ")" + name + '"');
    }
    // Each call also asks for the red background and the default pin, so their prices and
    // ownership come into play with any avatar.
    void Wear(const std::string& avatar) {
        Do<UpdateProfileAvatarOperation>(R"("avatarBackgroundId": "red", "avatarPinId": "default",
                                            "avatarValorFrameShown": false, "avatarId": ")" +
                                         avatar + '"');
    }
    // The mail is taken by value, so a test can send the same one again. The id "mail" belongs to
    // the operation; the mail inside has its own.
    template <class T>
    void Receive(T mail) {
        Push(std::make_shared<IncomingMailPendingOperation>("mail", std::make_shared<T>(std::move(mail))));
    }
};

TEST_F(ProfileTest, RenamingGetsDearerOutsideTheOnboarding) {
    Begin(R"({"profile": {"renameCosts": [[{"gold": 0}, {"gold": 100}]]}, "initialGemAmount": [250]})");
    Do<StartTutorialFlowOperation>(R"("firstStepId": "a", "tutorial": "Onboarding")");
    // The hard space, the colour tag and the blanks at both ends are all stripped from the name.
    Rename("\u00A0 [#ff0000]Rosa ");
    EXPECT_EQ(Profile().Name, "Rosa");
    Do<AbortTutorialFlowOperation>(R"("tutorial": "Onboarding")");
    // The three cost 0, 100 and 100: the last price is repeated, and the renaming during the
    // onboarding has not used up the free one. That leaves 50 of 250, too little for a fourth,
    // which must leave the name alone.
    for (const char* name : {"A", "B", "C"}) Rename(name);
    EXPECT_EQ(State().Gold, 50);
    EXPECT_THROW(Rename("D"), GameLogicException);
    EXPECT_EQ(Profile().Name, "C");
}

TEST_F(ProfileTest, APricedAvatarMustBeOwned) {
    Wear("profile_icon_character_2");
    EXPECT_THROW(Wear("avatar_test_bunny"), GameLogicException);
    // Only the failure matters for an unknown avatar, not the type of the exception.
    EXPECT_ANY_THROW(Wear("nobody"));
    Profile().AddAvatar("avatar_test_bunny");
    // Adding it a second time is harmless and records no second event.
    Profile().AddAvatar("avatar_test_bunny");
    EXPECT_EQ(Recorded(GameProgressEventType::AvatarAdded), 1);
    Wear("avatar_test_bunny");
    // Taking away the avatar that is worn puts back the default one, and the red background goes
    // with it.
    Profile().RemoveAvatar("avatar_test_bunny");
    EXPECT_EQ(Profile().AvatarId + " " + Profile().AvatarBackgroundId, "profile_icon_character_1 default");
}

TEST_F(ProfileTest, ANewPlayerTellsWhoHeIsWhateverItCosts) {
    // The name costs one more than the player has, so renaming can only succeed if the onboarding
    // ignores the price.
    Begin(R"({"initialGemAmount": [300], "profile": {"renameCosts": [[{"gold": 301}]],
              "avatarPins": {"0": {"goldValue": [50]}}, "avatarBackgrounds": {"1": {"goldValue": [50]}}}})");
    Do<StartTutorialFlowOperation>(R"("firstStepId": "a", "tutorial": "Onboarding")");
    Rename("Rosa");
    Wear("profile_icon_character_4");
    Do<AbortTutorialFlowOperation>(R"("tutorial": "Onboarding")");
    Wear("profile_icon_character_5");  // and keeps the rest
    EXPECT_EQ(Profile().Name + " " + Profile().AvatarId + " " + Profile().AvatarBackgroundId,
              "Rosa profile_icon_character_5 red");
}

TEST_F(ProfileTest, TheOldestBlockGivesWay) {
    Begin(R"({"profile": {"maxBlockedPlayers": [3]}})");
    // The second C must not take a place. A, B and C fill the three, and D pushes out A alone; had
    // C counted twice, B would be gone as well.
    for (const std::string id : {"A", "B", "C", "C", "D"}) {
        Do<BlockPlayerOperation>(R"("playerName": "x", "messageTime": 1, "playerId": ")" + id + '"');
    }
    Do<UnblockPlayerOperation>(R"("playerId": "C")");
    Reload();
    std::string blocked;
    // An empty id is asked for too and must not count as blocked.
    for (const char* id : {"", "A", "B", "C", "D"}) blocked += Profile().IsBlocked(id) ? id : "-";
    EXPECT_EQ(blocked, "--B-D");
}

TEST_F(ProfileTest, AGiftIsClaimedOnceHoweverOftenItArrives) {
    const AllianceGiftMail gift("1", State().Time, "title", "body", {{EntityType::Gold, {}, 5}}, "Rosa");
    const int32_t gems = State().Gold;
    Receive(gift);
    Do<ApplyMailOperation>(R"("mailId": "1")");
    // Both the same gift and another mail under its id arrive after the claim. Neither may make
    // the id claimable again, even after a reload.
    Receive(gift);
    Receive(TextMail("1", State().Time, "another", "body"));
    Reload();
    EXPECT_THROW(Do<ApplyMailOperation>(R"("mailId": "1")"), GameLogicException);
    // Applying a mail that does not exist is passed over without an exception.
    Do<ApplyMailOperation>(R"("mailId": "gone")");
    EXPECT_EQ(State().Gold, gems + 5);
    EXPECT_EQ(State().Inbox->UnreadMails(), 1);
    Do<ReadMailOperation>(R"("mailId": "1")");
    EXPECT_EQ(State().Inbox->UnreadMails(), 0);
}

TEST_F(ProfileTest, MailExpiresByItsKind) {
    Begin(R"({"mailExpirationTime": [100], "alliance": {"privateTemplateMessageExpirationTime": [50]}})");
    Receive(TextMail("1", State().Time, "", ""));
    Receive(AlliancePrivateTemplateMessage("2", State().Time, "", "", "Rosa", "Roses"));
    // The template message goes after 50 seconds and the text after 100. The waits stop one second
    // before each and then reach it. Each count covers only the latest wait, so the third is 0
    // again.
    for (const auto& [seconds, expired] : {std::pair(49, 0), {1, 1}, {49, 0}, {1, 1}}) {
        Wait(seconds);
        EXPECT_EQ(Recorded(GameProgressEventType::InboxMailExpired), expired);
    }
    EXPECT_TRUE(State().Inbox->GetMails().empty());
}

TEST_F(ProfileTest, StatisticsKeepStreaksAndRecords) {
    // Only the type of battle is needed for the statistics, so no battle is fought.
    struct Raid : BattleResult {
        BattleType TypeOfBattle() const override { return BattleType::PvP; }
    };
    PlayerStatisticsState& statistics = *State().PlayerStatistics;
    // Two wins, a loss and a win: the longest streak stays 2 while the current one begins again at
    // 1. The 9 is kept though lower combos follow.
    for (const auto& [victory, combo] : {std::pair(true, 3), {true, 9}, {false, 4}, {true, 1}}) {
        FinishBattleOperation finish;
        finish.BattleResult = std::make_shared<Raid>();
        finish.BattleResult->IsVictory = victory;
        finish.BattleResult->HighestCombo = combo;
        statistics.PostApply(finish, {});
    }
    EXPECT_THAT((std::array{statistics.PvpWins, statistics.PvpLosses, statistics.CurrentPvpWinStreak,
                            statistics.LongestPvpWinStreak, statistics.HighestCombo}),
                testing::ElementsAre(3, 1, 1, 2, 9));
    // A lower number is a better rank, and 0 is not taken for one, so 45 stays the record.
    for (const int32_t rank : {120, 45, 0, 80}) statistics.UpdateSeasonStatistics(rank, 10);
    EXPECT_EQ(statistics.HighestSeasonRank, 45);
}

}  // namespace
}  // namespace morvik
