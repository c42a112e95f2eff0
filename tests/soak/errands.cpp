/*
 * Runs errands, chains of operations in which later steps build on earlier ones. RunErrand gets
 * supplies, then draws one errand, which sends its operations through Try with their members
 * written as JSON text and mostly carries on after a refusal. The steps share State() and _clock,
 * so their order within an errand matters. The quest errand also uses StartQuest and FightBattle
 * for its battles.
 */
#include "core/json/json_text.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/missions/missions_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/state/root_operations.h"
#include "server/quests/quest_calendar.h"
#include "tests/soak/guesser.h"
#include "tests/soak/tireless_player.h"

// What takes several operations in a row, and so would hardly ever be guessed.

namespace morvik {

// The members are pasted in as they stand, so they must be finished JSON fields without outer
// braces or a leading comma, and nothing in them is escaped.
bool TirelessPlayer::Try(OperationType type, const std::string& members) {
    return Try(ParseJson(R"({"hash": 0, "time": 0, "operationType": ")" + NameOf(type) + "\"" +
                         (members.empty() ? "" : ", ") + members + "}"));
}

// The plain purchase is tried only if the one with random contents is refused, and true means that
// either went through. The receipt is drawn in any case but sent only for ids that begin with
// "com.".
bool TirelessPlayer::Buy(const std::string& productId) {
    const std::string now = std::to_string(_clock), product = R"("productId": ")" + productId + "\"";
    const std::string receipt = R"(, "transactionId": ")" + std::to_string(_random.NextInt()) + "\"";
    return Try(OperationType::PurchaseProductWithRandom, product + R"(, "purchaseTime": )" + now) ||
           Try(OperationType::PurchaseProduct, product + (productId.starts_with("com.") ? receipt : ""));
}

void TirelessPlayer::RunErrand() {
    GetSupplies();
    switch (_random.NextInt(6)) {
        case 0:
            Buy("pvp_shield_short");
            Try(OperationType::DisablePvpShield);
            return;
        case 1:
            // Walks a list of the keys taken beforehand, so the operations may change the table
            // meanwhile.
            for (const std::string& track : State().Missions->ChallengeSeasonFixedMissions.Keys().ToList()) {
                Try(OperationType::CollectChallengeSeasonMissionPoints,
                    R"("trackId": ")" + track + R"(", "type": "Fixed", "invokedByPlayer": false)");
            }
            // Comes after the loop, so that the points of every track have been asked for by then.
            Try(OperationType::ClaimChallengeSeasonPendingPoints);
            return;
        case 2: return AscendAWeapon();
        case 3: return PlayAQuestLine();
        case 4: return EarnASummonsChest();
        default: return EarnTheDailyChest();
    }
}

void TirelessPlayer::AscendAWeapon() {
    const std::vector<std::string> owned = State().Weapons->OwnedIdToWeaponDefinitions.Keys().ToList();
    Guesser guesser(State(), _random);
    const std::string weapon = guesser.OneOf(owned);
    // Levels up until the first refusal, which is what ends the loop.
    while (Try(OperationType::LevelUpWeapon, R"("ownedWeaponIdToLevelUp": ")" + weapon + "\"")) {
    }
    // Offers each owned weapon in turn until one is accepted. The list was made before and still
    // holds the chosen weapon itself.
    for (const std::string& other : owned) {
        const std::string members =
            R"("ownedWeaponIdToAscend": ")" + weapon + R"(", "ownedWeaponIdsToSacrifice": [")" + other + "\"]";
        if (Try(OperationType::AscendWeapon, members)) return;
    }
}

void TirelessPlayer::PlayAQuestLine() {
    DonateOperation champions;
    // The three switches go together: on with 99 heroes, off with 100.
    champions.AllHeroes = champions.MaxPromote = champions.AllMaxedWeapons =
        State().Heroes->OwnedIdToHeroDefinitions.Count() < 100;
    Try(champions);
    UpdateMainTeamsOperation teams;
    // Every main team becomes a copy of the same best team, chosen without a rarity or element.
    teams.Teams.assign(State().Heroes->MainTeamsCount, State().Heroes->GetBestPvpEventDefenseTeam("", ""));
    Try(teams);

    const std::vector<ActiveQuestLine> lines =
        ActiveQuestsOf(*State().Quests, *_server->World().Rules(), _clock).ActiveQuestLines;
    if (lines.empty()) return;
    const ActiveQuestLine& line = lines[static_cast<size_t>(_random.NextInt(static_cast<int32_t>(lines.size())))];
    const std::string id = std::to_string(line.Id);
    Try(OperationType::StartQuestLine, R"("activeQuestLineInfos": [{"id": )" + id + R"(, "configId": ")" +
                                           line.QuestLineId + R"(", "expirationTime": )" +
                                           std::to_string(line.ExpirationTime) + "}]");
    // Ten rounds are not ten quests: FightBattle may leave a battle unfinished, and the next round
    // then goes on with it instead of starting another. With no battle current, a refused
    // StartQuest ends the rounds.
    for (int32_t battle = 0; battle < 10; battle++) {
        if (!State().Battling->CurrentBattle() && !StartQuest(std::stoi(id))) break;
        FightBattle();
    }
    // The line is concluded before its rewards are collected. The first two operations name it by
    // its active number, the last by its id in the configuration.
    Try(OperationType::ConcludeQuestLine, R"("activeQuestLineIds": [)" + id + "]");
    Try(OperationType::CollectQuestLineRewards, R"("activeQuestLineId": )" + id);
    Try(OperationType::CollectQuestMissionRewards, R"("id": ")" + line.QuestLineId + "\"");
}

void TirelessPlayer::EarnASummonsChest() {
    for (int32_t i = 0; i < 10; i++) Try(Guesser(State(), _random).Operation(OperationType::StartScheduledLottery));
    for (const std::string& id : State().Config->Shop->Products.Keys()) {
        const auto* summon =
            dynamic_cast<const LotteryProductDefinition*>(State().Config->Shop->Products.Item(id).get());
        // The purchase is the last test, so it happens only for a summon with a bonus chest, and
        // the chest is asked for only if the purchase went through.
        if (!summon || !summon->BonusChestEnabled || !Buy(id + "_bulk")) continue;
        Try(OperationType::CollectBonusLotteryChestRewards,
            R"("lotteryId": ")" + id + R"(", "chestId": "summon_bonus_chest")");
    }
}

void TirelessPlayer::EarnTheDailyChest() {
    // Tries to collect first, at most eight times; each refusal leads to buying the daily gold and
    // waiting 86'400 seconds, one day, before the next attempt.
    for (int32_t day = 0; day < 8 && !Try(OperationType::CollectDailyGoldChestRewards); day++) {
        for (const std::string& id : State().Config->Shop->Products.Keys()) {
            if (id.find("daily_gold") != std::string::npos) Buy(id);
        }
        WaitUntil(_clock + 86'400);
    }
}

}  // namespace morvik
