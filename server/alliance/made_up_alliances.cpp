/*
 * Gives the world alliances of made-up players and some life of their own. All founds them once,
 * from two tables: one picks its members from the made-up players by place, the other has members
 * made for it by name and strength. Both go through FoundMadeUpAlliance, which uses the ordinary
 * Found and Admit and then dates the memberships back. At each tick, made-up leaders answer
 * requests to join, and alliances with a visit due receive a made-up player, who joins or asks to.
 * Overdue answers and visits are carried out as of the time when they were due.
 */
#include <algorithm>

#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "server/alliance/alliance_life.h"
#include "server/alliance/alliances.h"
#include "server/each_apart.h"
#include "server/population/careers.h"
#include "server/public_data.h"
#include "server/server_tables.h"

namespace morvik {

namespace {

// Counted from the time in the request, which moves on when a full feed brings the request up
// anew.
constexpr int64_t SecondsToAnswerARequest = 20;
// From one successful visit to the next; a visit for which nobody is found ends the series.
constexpr int64_t SecondsBetweenVisits = 240;

// The table below fills this by position, so the order of the fields must match its rows.
struct MadeUpAlliance {
    const char* Name;
    const char* Description;
    const char* FeaturedMessage;
    const char* SymbolId;
    const char* FlagId;
    int32_t LeftColor, RightColor;
    LanguageType Language;
    AllianceType Type;
    int32_t TrophyRequirement;
    int32_t TitanScore, WarScore;
    std::vector<size_t> Members;  // places among the made-up players; the leader first, then the officers
};

// Five players are left for an alliance that somebody founds.
const std::vector<MadeUpAlliance>& MadeUpAlliances() {
    using enum LanguageType;
    using enum AllianceType;
    // The places run up to 35, so at least 36 made-up players are needed. No place may appear
    // twice, or a player would belong to two alliances. Free are 5, 9, 15, 23 and 30.
    static const std::vector<MadeUpAlliance> all = {
        {"Biscuit Brigade",
         "New here? So were we. Hit the titan, say hello, have a biscuit.",
         "Titan first, tea second. Welcome, everybody!",
         "symbol8",
         "flag7",
         3,
         24,
         English,
         Open,
         0,
         420,
         180,
         {19, 16, 13, 10, 7, 3, 0}},
        {"Rubber Duck Navy",
         "We float. Wars twice a week, no shouting.",
         "Set your war defence before Friday, please.",
         "symbol4",
         "flag1",
         15,
         15,
         EnglishUnitedKingdom,
         Open,
         0,
         380,
         240,
         {20, 17, 14, 11, 6, 1}},
        {"Night Owls",
         "Awake when nobody else is. Ask nicely and you are in.",
         "Quiet please: the titan is asleep.",
         "symbol7",
         "flag3",
         37,
         19,
         EnglishInternational,
         InviteOnly,
         0,
         650,
         300,
         {25, 22, 18, 8, 2}},
        {"Los Relámpagos",
         "Rápidos, ruidosos y siempre a tiempo. Everybody is welcome.",
         "¡Vamos! Use all six attacks.",
         "symbol3",
         "flag4",
         33,
         34,
         Spanish,
         Open,
         200,
         700,
         410,
         {27, 24, 21, 12, 4}},
        {"Iron Kettles",
         "Slow to boil, hard to stop. Daily titan hits, please.",
         "Save your strongest team for the second half.",
         "symbol9",
         "flag5",
         40,
         9,
         German,
         Open,
         600,
         1100,
         620,
         {31, 29, 28, 26}},
        {"Summit Club",
         "The view is better from up here. Veterans only.",
         "Nobody misses a war.",
         "symbol2",
         "flag6",
         12,
         18,
         Finnish,
         InviteOnly,
         1600,
         1900,
         1150,
         {35, 34, 33, 32}},
    };
    return all;
}

// Those whom one meets in wars and on the boards, with members of their own.
struct DistantAlliance {
    const char* Name;
    const char* Description;
    LanguageType Language;
    // The sum over the table is 121, and NameOfDistantMember has 144 different names: longer lists
    // must stay within that.
    int32_t Members;
    double Rank;  // of its members among the made-up players: 0 for the weakest, 1 for the strongest
};

const std::vector<DistantAlliance>& DistantAlliances() {
    using enum LanguageType;
    static const std::vector<DistantAlliance> all = {
        {"Wobbly Ladders", "One step at a time. Mind the third one.", English, 8, 0.05},
        {"Les Croissants", "Buttery, flaky, surprisingly tough.", French, 7, 0.1},
        {"Picnic Patrol", "We guard sandwiches. Nobody has got past us yet.", English, 8, 0.15},
        {"Gli Spaghetti", "Always al dente.", Italian, 7, 0.2},
        {"Sock Collectors", "Half a pair is half a victory.", EnglishInternational, 8, 0.25},
        {"Die Gartenzwerge", "Small, grim, and well watered.", German, 7, 0.3},
        {"Umbrella Guard", "It rains loot here.", EnglishUnitedKingdom, 8, 0.35},
        {"Os Papagaios", "We talk a lot. We hit harder.", Portuguese, 7, 0.4},
        {"Paper Planes", "Folded in seconds, feared for miles.", English, 8, 0.45},
        {"De Klompen", "You will hear us coming.", Dutch, 7, 0.5},
        {"Tin Can Choir", "Loud, out of tune, undefeated on Tuesdays.", EnglishInternational, 6, 0.55},
        {"Los Cactus", "Come closer for a hug.", Spanish, 7, 0.6},
        {"Midnight Bakers", "We rise when others sleep.", English, 6, 0.66},
        {"Köttbullarna", "Rolling since day one.", Swedish, 6, 0.72},
        {"Velvet Hammers", "Softly spoken, heavily armed.", EnglishUnitedKingdom, 6, 0.78},
        {"Thunder Picklers", "A jar full of lightning.", English, 5, 0.84},
        {"Northern Kettles", "Cousins of the Iron ones. Do not ask.", Norwegian, 5, 0.92},
        {"The Last Cookie", "Many came for it. It is still ours.", EnglishInternational, 5, 1.0},
    };
    return all;
}

// Everybody has a name of his own.
std::string NameOfDistantMember(int32_t number) {
    constexpr const char* Given[] = {"Brave", "Sleepy", "Copper", "Lucky", "Salty", "Grumpy",
                                     "Dizzy", "Polite", "Rusty",  "Tiny",  "Jolly", "Foggy"};
    constexpr const char* Family[] = {"Otter",  "Wrench", "Pickle", "Comet",  "Badger", "Ladle",
                                      "Falcon", "Cactus", "Muffin", "Anchor", "Walnut", "Rocket"};
    // The second index moves one further after every twelve, so pairs do not repeat before 144.
    // Number 0 is Brave Otter, 12 is Brave Wrench and 13 is Sleepy Pickle.
    return std::string(Given[number % 12]) + " " + Family[(number + number / 12) % 12];
}

// Null when the leader is a real player, cannot be found or does not exist. Such alliances get no
// automatic answers.
ServerPlayer* MadeUpLeaderOf(World& world, const AllianceRecord& alliance) {
    const auto leader = std::ranges::find(alliance.Members, AllianceRank::Leader, &MemberRecord::Rank);
    ServerPlayer* player = leader == alliance.Members.end() ? nullptr : world.FindPlayer(leader->PlayerId);
    return player && player->IsMadeUp() ? player : nullptr;
}

bool HasRoomForOneMore(World& world, const AllianceRecord& alliance) {
    // Counts the member records, including those of players whom the world no longer finds.
    return std::ssize(alliance.Members) < world.Rules()->Alliance->MaxMembers;
}

void AnswerOldestRequest(World& world, AllianceRecord& alliance) {
    // Handles one request per call, the first in the list; the others wait for later ticks.
    if (alliance.JoinRequests.empty()) return;
    const int64_t time = alliance.JoinRequests.front().Time + SecondsToAnswerARequest;
    if (world.Now() < time) return;
    // A request made at 1000 and first seen by a tick at 5000 is answered as of 1020, which also
    // becomes the time of joining.
    const EarlierTime then(world, time);  // whoever has asked and gone comes back as a member
    ServerPlayer* leader = MadeUpLeaderOf(world, alliance);
    ServerPlayer* applicant = world.FindPlayer(alliance.JoinRequests.front().PlayerId);
    // A request from somebody who no longer exists is dropped without an event, whoever leads the
    // alliance.
    if (!applicant) alliance.JoinRequests.erase(alliance.JoinRequests.begin());
    // Under a real leader the request stays for him to answer. A full alliance turns the applicant
    // down.
    if (leader && applicant)
        Alliances(world).AnswerJoinRequest(alliance, *applicant, *leader, HasRoomForOneMore(world, alliance));
}

}  // namespace

void Alliances::FoundMadeUpAlliance(AllianceRecord draft, const std::vector<ServerPlayer*>& members) {
    // By place in the list: the second is co-leader, the third elder, and everybody from the
    // fourth on a plain member.
    constexpr AllianceRank Ranks[] = {AllianceRank::Leader, AllianceRank::Coleader, AllianceRank::Elder};
    constexpr int64_t Week = 7 * 86400;
    // The list must name at least the leader; at throws if it is empty.
    AllianceRecord& alliance = Found(std::move(draft), *members.at(0));
    for (size_t i = 1; i < members.size(); i++)
        Admit(alliance, *members[i], i < std::size(Ranks) ? Ranks[i] : AllianceRank::Member);

    // They have been together for a while.
    int64_t weeks = std::ssize(alliance.Members) + 4;
    // The leader goes back furthest and the last member five weeks: with seven members it is 11,
    // 10 and so on down to 5. That keeps Members in the order of joining.
    for (MemberRecord& member : alliance.Members) member.JoinedAt -= Week * weeks--;
    // Admit has announced everybody as joining just now, which would not fit the earlier dates.
    alliance.Feed.clear();
}

void Alliances::FoundMadeUpAlliances() {
    const std::vector<ServerPlayer*> players = _world.MadeUpPlayers();
    // All does not try again after this, since its flag is already set.
    if (players.empty()) return;
    for (const MadeUpAlliance& madeUp : MadeUpAlliances()) {
        AllianceRecord draft;
        // The id 0 only fills the place; Found gives the real one.
        static_cast<AllianceSummary&>(draft) = {
            0, madeUp.Name, madeUp.SymbolId, madeUp.FlagId, madeUp.LeftColor, madeUp.RightColor};
        draft.Description = madeUp.Description;
        draft.FeaturedMessage = madeUp.FeaturedMessage;
        draft.Language = madeUp.Language;
        draft.Type = madeUp.Type;
        draft.TrophyRequirement = madeUp.TrophyRequirement;
        draft.TitanScore = madeUp.TitanScore;
        draft.WarScore = madeUp.WarScore;
        std::vector<ServerPlayer*> members;
        // A place beyond the end of the players throws instead of founding a smaller alliance.
        for (const size_t place : madeUp.Members) members.push_back(players.at(place));
        FoundMadeUpAlliance(std::move(draft), members);
    }
    // Both run on across the whole table: banner so that the banners differ, newcomers so that no
    // name is used twice.
    int32_t banner = 0, newcomers = 0;
    for (const DistantAlliance& distant : DistantAlliances()) {
        AllianceRecord draft;
        banner++;
        // Multiplication and remainder come before the addition, which keeps symbols within 1 to
        // 16, flags within 1 to 8 and colors within 0 to 39. The first alliance gets symbol6,
        // flag4 and the colors 7 and 11.
        static_cast<AllianceSummary&>(draft) = {0,
                                                distant.Name,
                                                "symbol" + std::to_string(1 + banner * 5 % 16),
                                                "flag" + std::to_string(1 + banner * 3 % 8),
                                                banner * 7 % 40,
                                                banner * 11 % 40};
        draft.Description = distant.Description;
        draft.Language = distant.Language;
        draft.Type = AllianceType::InviteOnly;
        // The scores grow with the strength of the members: a rank of 0.5 gives 1100 for titans
        // and 700 for wars.
        draft.TitanScore = 300 + static_cast<int32_t>(1600 * distant.Rank);
        draft.WarScore = 200 + static_cast<int32_t>(1000 * distant.Rank);
        std::vector<ServerPlayer*> members;
        for (int32_t i = 0; i < distant.Members; i++)
            members.push_back(&MadeUpPlayer(_world, NameOfDistantMember(newcomers++), distant.Rank));
        FoundMadeUpAlliance(std::move(draft), members);
    }
}

// Lets one made-up player join or ask to. False means that the alliance is full or nobody suitable
// is free, and the tick then plans no further visit.
bool SendMadeUpVisitor(World& world, AllianceRecord& alliance) {
    if (!HasRoomForOneMore(world, alliance)) return false;
    Alliances alliances(world);
    // Founds the made-up alliances if that has not happened yet. Otherwise their future members
    // would look free and could be taken from them.
    alliances.All();
    std::vector<ServerPlayer*> visitors = world.MadeUpPlayers();
    // Those who seem online come first, with the order otherwise kept; the rest still serve if
    // none of the first will do.
    std::ranges::stable_partition(visitors, [&](auto* player) { return SeemsOnline(*player, world.Now()); });
    for (ServerPlayer* player : visitors) {
        // Passes over whoever has an alliance, has already asked here or lacks the trophies.
        if (alliances.Of(*player) || alliance.HasRequestOf(player->PlayerId) ||
            TrophiesOf(world, *player) < alliance.TrophyRequirement)
            continue;
        if (alliance.Type == AllianceType::Open) {
            alliances.Admit(alliance, *player);
        } else {
            alliances.AddJoinRequest(alliance, *player, "Hello! I hit titans and I bring my own sandwiches.");
        }
        return true;
    }
    return false;
}

void AddMadeUpAllianceLife(ServerTables& tables) {
    tables.OnTick.push_back([](World& world) {
        // Works on a copy of the list, whose pointers keep the records alive while a visit founds
        // alliances and so adds to the directory. Existing is used so that a tick alone founds
        // nothing.
        EachApart(Alliances::Records(Alliances(world).Existing()), [&](const auto& alliance) {
            AnswerOldestRequest(world, *alliance);
            // Catches up on missed visits one by one. With a visit due at 1000 and the clock at
            // 1500, they take place at 1000, 1240 and 1480, and the next is due at 1720.
            while (alliance->NextVisitTime != 0 && alliance->NextVisitTime <= world.Now()) {
                const EarlierTime then(world, alliance->NextVisitTime);
                // Now is still the time of this visit here, so the next one follows from it and
                // not from the tick. Zero ends the loop and the visits.
                alliance->NextVisitTime = SendMadeUpVisitor(world, *alliance) ? world.Now() + SecondsBetweenVisits : 0;
            }
        });
    });
}

}  // namespace morvik
