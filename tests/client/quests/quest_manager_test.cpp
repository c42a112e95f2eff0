/*
 * Quest lines are put into the quest manager of a running game, and the tests check which count as
 * new, which reach the map and when expired ones are replaced. Offer swaps in a whole list at
 * once, while Play lets game time pass so that the manager can send its own requests.
 */
#include "client/quests/quest_manager.h"

#include <gtest/gtest.h>

#include "engine/scene/world.h"
#include "tests/played_game.h"

namespace morvik {
namespace {

class QuestManagerTest : public PlayedGameTest {
protected:
    QuestManagerTest() {
        StartAsVeteran();
        Play("wait 2");
    }
    static QuestManager& Quests() { return *engine::World::Current().FindFirst<QuestManager>(); }

    // Their ids count from 1.
    static void Offer(const std::vector<std::string>& questLineIds, int64_t secondsLeft = 1000) {
        std::vector<ActiveQuestLine> lines;
        for (const std::string& id : questLineIds)
            lines.push_back(
                {static_cast<int32_t>(lines.size()) + 1, id, GameTime::ServerTimeSeconds() + secondsLeft, 0});
        Quests().ReplaceActiveQuests(lines, {});
    }
};

TEST_F(QuestManagerTest, ChallengesAndSeasonsCountOnceEachUntilTheyAreSeen) {
    Offer({"heist_easy", "heist_hard", "zombie_outbreak", "summer_easy", "summer_normal", "gather_food", "unheard_of"});
    // Seven lines give only 3, because several challenge or season lines do not add one each.
    EXPECT_EQ(Quests().NewQuestsCount(), 3);
    Quests().MarkActiveQuestsAsSeen();
    EXPECT_EQ(Quests().NewQuestsCount(), 0);

    Offer({"gather_food"});
    Quests().MarkActiveQuestsAsSeen();
    Offer({"gather_food", "gather_iron"});
    // Being seen outlasts the replacement of the list, so gather_food stays seen and gather_iron
    // alone is new.
    EXPECT_EQ(Quests().NewQuestsCount(), 1);
}

TEST_F(QuestManagerTest, TheMapGetsNeitherClassNorUnknownLines) {
    Offer({"trial_of_courage", "unheard_of", "gather_iron"});
    // Ids follow the position in the offer: the class line, 1, has its own getter, the unknown
    // line, 2, is dropped and reads as expired, and 3 is left.
    ASSERT_EQ(Quests().GetActiveQuestLines().size(), 1u);
    EXPECT_EQ(Quests().GetActiveQuestLines()[0].Id, 3);
    ASSERT_TRUE(Quests().GetActiveClassQuestLine());
    EXPECT_EQ(Quests().GetActiveClassQuestLine()->Id, 1);
    EXPECT_TRUE(Quests().IsQuestlineExpired(2));
}

TEST_F(QuestManagerTest, AnExpiredLineIsReplacedOnceTheCooldownIsOver) {
    // Requested before the offer, so that the cooldown is already running when the offered lines
    // run out.
    Quests().RequestActiveQuests(true);
    Play("wait 1");
    Offer({"gather_food", "gather_iron"}, 0);
    EXPECT_FALSE(Quests().IsQuestlineExpired(1));
    int updates = 0;
    const Subscription counting = Quests().QuestsUpdated.Subscribe([&] { updates++; });

    Play("wait 20");
    EXPECT_TRUE(Quests().IsQuestlineExpired(1));
    // An expired line stays available until an answer replaces it. Nothing is requested within the
    // first 20 of waiting, but the next 60 go past the cooldown.
    EXPECT_TRUE(Quests().GetActiveQuestLine(1));
    EXPECT_EQ(updates, 0);

    Play("wait 60");
    EXPECT_FALSE(Quests().GetActiveQuestLine(1));
    EXPECT_EQ(updates, 2);  // one request and its answer
}

}  // namespace
}  // namespace morvik
