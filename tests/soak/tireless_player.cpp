/*
 * Plays at random from one seeded source and checks that different ways to the same state agree:
 * the live app, a copy that went through JSON and back, and the server's progress. Step draws what
 * to do, and operations go through Try, which applies them to the copy first, then to the app,
 * compares the two, then the app with the server, and at last takes what the server has pushed.
 * The copy is kept in _spare between tries, so code that changes the live state without a change
 * of its Time or Config has to reset it.
 */
#include "tests/soak/tireless_player.h"

#include "core/json/json_difference.h"
#include "core/json/json_text.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_state.h"
#include "rules/map/map_state.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/invites/virality_operations.h"
#include "rules/social/invites/virality_state.h"
#include "rules/state/root_operations.h"
#include "rules/state/root_pending_operations.h"
#include "tests/soak/guesser.h"

namespace morvik {

namespace {

// Of developers, of the server and of the session; and one that has no rule.
constexpr OperationType NotByPlayers[] = {
    OperationType::Donate,
    OperationType::SoftReset,
    OperationType::CustomerCare,
    OperationType::ConfigUpdated,
    OperationType::ApplyPendingOperations,
    OperationType::StartAutomaticTesting,
    OperationType::DebugRevealHexMap,
    OperationType::DebugDonateHexMapRelics,
    OperationType::CollectWatchtowerResources,
    // The server alone knows what is on the calendar, which an errand asks, and whom a war or the island leaves free.
    OperationType::StartQuestLine,
    OperationType::StartQuestBattle,
    OperationType::StartWarBattle,
    OperationType::StartHexMapBattle,
};

// Without a line nobody gets an answer, and some deeds need theirs.
constexpr OperationType WithAnswer[] = {OperationType::RequestOpponent, OperationType::RequestPvpEventOpponent,
                                        OperationType::ReserveWarOpponent, OperationType::ValidateInviteCode};

// Built once from the enum's own table, so a new type of operation is tried, and reported if never
// reached, unless NotByPlayers names it.
const std::vector<OperationType>& PlayersOperations() {
    static const std::vector<OperationType> types = [] {
        std::vector<OperationType> all;
        for (const auto& entry : EnumTableOf(OperationType()).Entries()) {
            const auto type = static_cast<OperationType>(entry.Value);
            if (std::ranges::count(NotByPlayers, type) == 0) all.push_back(type);
        }
        return all;
    }();
    return types;
}

// A new hero, weapon or item takes the place of the one that went last, which a reload forgets. The hash does not
// depend on the order of an object's keys, nor on the VIP's history, which a reload prunes.
JsonNode InOrder(const JsonNode& node) {
    JsonNode ordered = node.IsArray() ? JsonNode::Array() : node.IsObject() ? JsonNode::Object() : node;
    for (const JsonNode& item : node.Items()) ordered.Add(InOrder(item));
    std::vector<JsonNode::Field> fields(node.Fields().begin(), node.Fields().end());
    // Fields are sorted by key at each depth, while the items of an array keep their order, which
    // does count.
    std::ranges::sort(fields, {}, [](const JsonNode::Field& field) { return field.Key.Str(); });
    for (const auto& [key, value] : fields) {
        // The first letter is left out, so that the key matches in either case and behind a
        // prefix.
        if (!key.Str().ends_with("ackageHistory")) ordered.AddField(key, InOrder(value));
    }
    return ordered;
}

// Equal trees return at once, and the costly sorted copies are made only for unequal ones. If
// these show no difference, only the order or the pruned history differed, which is no failure.
// The text is cut to 2000 characters.
void ExpectSame(const JsonNode& first, const JsonNode& second, const std::string& what) {
    if (first == second) return;
    const JsonNode difference = Difference(InOrder(first), InOrder(second));
    if (difference.IsNull()) return;
    throw InvalidOperationException(what + ": " + ToJsonText(difference).substr(0, 2000));
}

}  // namespace

// One number below 100 decides, and each bound includes those before it: 12 is not below 11 but
// below 13, so the checks are asked. What is left from 24 on, 76 in 100, plays any operation.
void TirelessPlayer::Step() {
    const int32_t choice = _random.NextInt(100);
    if (choice < 8) return LetTimePass();
    if (choice < 11) return GetSupplies();
    if (choice < 13) return AskTheChecks();
    if (choice < 14) return RunErrand();
    if (choice < 19) return FightBattle();
    if (choice < 24) return MeetNewRules();
    PlayAnything();
}

// Counts only what Try has carried out; an operation that was refused each time is still listed.
std::vector<std::string> TirelessPlayer::NeverReached() const {
    std::vector<std::string> names;
    for (const OperationType type : PlayersOperations()) {
        if (!_reached.contains(type)) names.push_back(NameOf(type));
    }
    return names;
}

// Goes through real text, so whatever the JSON does not carry is lost as it is when the app
// restarts. The copy shares the live state's Config object, which lets Try tell by the pointer
// whether the rules are still the same.
std::shared_ptr<GameProgress> TirelessPlayer::Reloaded() const {
    const auto state =
        JsonHandler::Read<std::shared_ptr<GameProgress>>(ParseJson(ToJsonText(JsonHandler::Write(State()))));
    state->Init(State().Config, false);
    return state;
}

void TirelessPlayer::LetTimePass() {
    // Draws the longest wait first and then a moment within it, so short waits are common and the
    // one bound of more than 17 days is still met now and then.
    const int32_t longest =
        Guesser(State(), _random)
            .OneOf(std::array{60, 60, 600, 600, 3600, 3600, 3600, 36'000, 36'000, 86'400, 86'400, 1'500'000});
    WaitUntil(_clock + _random.NextInt(1, longest));
}

void TirelessPlayer::WaitUntil(int64_t until) {
    const std::shared_ptr<GameProgress> punctual = Reloaded(), late = Reloaded();
    // Each step takes an equal share of what remains, and the last, with left at 1, lands exactly
    // on the target whatever the division dropped. With 10 seconds to go, the first 20 steps stand
    // still, as 10 / 30 to 10 / 11 give 0, and the last ten take a second each.
    for (int32_t left = 30; left > 0; left--) punctual->CatchUp(punctual->Time + (until - punctual->Time) / left);
    late->CatchUp(until);
    ExpectSame(JsonHandler::Write(*late), JsonHandler::Write(*punctual), "Caught up at once and in steps");
    // The clock moves only now, after both copies have agreed; the live app then catches up by its
    // own frames.
    Pass(until - _clock);
    Settle();

    // The server sees only the times of operations, so each wait ends with one.
    Try(AcceptTermsOfServiceOperation());
}

void TirelessPlayer::GetSupplies() {
    DonateOperation gift;
    // Fills up to 20'000: with 15'000 he gets 5'000, and with more than 20'000 nothing.
    gift.Gems = std::max(0, 20'000 - State().Gold);
    gift.Food = gift.Iron = 2'000'000;
    gift.Recruits = 500;
    gift.PovPoints = 1500;
    gift.PveEnergy = gift.PvpEnergy = gift.AllianceEnergy = 50;
    gift.PiggyBankBag = _random.NextInt(2) == 0;
    gift.AllHeroes = gift.MaxPromote = State().Heroes->OwnedIdToHeroDefinitions.Count() < 30;
    gift.Research = _random.NextInt(40) == 0;
    gift.BuildingsMaxLevel = _random.NextInt(40) == 0;
    gift.WeaponParts = true;
    gift.AllWeapons = State().Weapons->OwnedIdToWeaponDefinitions.Count() < 30;
    gift.ItemCount = 10;
    const auto items = State().Config->Inventory->Items.Values().ToList();
    for (int32_t i = 0; i < 30; i++) {
        const auto item = Guesser(State(), _random).OneOf(items);
        // The bag comes only by its own flag above, never as one of the items.
        if (item->ItemType() != ItemType::PiggyBankBag) gift.ItemIds.push_back(item->Id);
    }
    Try(gift);
    // Three times out of four it ends here; otherwise the server gets two operations to push.
    if (_random.NextInt(4) != 0) return;
    const auto warChest = std::make_shared<WarChestCompletedPendingOperation>();
    warChest->PlayerPoints = warChest->AlliancePoints = 25;
    _server->World().Push(AtServer(), warChest);
    _server->World().Push(AtServer(), std::make_shared<InviteSenderSuccessfulInviteResultPendingOperation>());
    Try(AcceptTermsOfServiceOperation());  // the server answers with them
}

void TirelessPlayer::TakePushes() {
    while (_app->Progress.HasPendingOperations()) {
        const std::shared_ptr<GameProgress> reloaded = Reloaded();
        // A clone of the server's own queue goes to the reloaded copy, while the app applies what
        // it has received itself. If the two queues differed in effect, the comparison below would
        // show it.
        ApplyPendingOperationsOperation batch(Clone(AtServer().PendingOperations));
        reloaded->Apply(batch);
        _app->Progress.ApplyMatchingPendingOperations([](const auto&) { return true; });
        // A push can change the state without a change of Time or Config, and Try would take the
        // old copy for a current one.
        _spare.reset();
        ExpectSame(JsonHandler::Write(State()), JsonHandler::Write(*reloaded), "Live and reloaded after a push");
        CompareWithServer();
    }
}

// What was seldom reached is tried more often.
void TirelessPlayer::PlayAnything() {
    Guesser guesser(State(), _random);
    OperationType type = guesser.OneOf(PlayersOperations());
    const OperationType other = guesser.OneOf(PlayersOperations());
    // The second draw counts only if the first type has been reached and the second has not.
    if (_reached.contains(type) && !_reached.contains(other)) type = other;
    if (type == OperationType::PerformBattleAction) return FightBattle();
    JsonNode previous;
    for (int32_t attempt = 0; attempt < 25; attempt++) {
        const JsonNode guess = guesser.Operation(type);
        // The same guess twice in a row ends the attempts, since it was refused a moment ago and
        // nothing has changed since.
        if (guess == previous || Try(guess)) return;
        previous = guess;
    }
}

// Returns true only if the operation was carried out. A refused one never gets to the app, because
// the copy has to accept it first.
bool TirelessPlayer::Try(const JsonNode& json) {
    // A reload is costly, and refused guesses are many, so one copy serves until the rules, the
    // time or the state change.
    if (!_spare || _spare->Config != State().Config || _spare->Time != State().Time) _spare = Reloaded();
    // Moved out, so _spare stays empty unless a refusal below puts the copy back; after a success
    // the next try reloads.
    const std::shared_ptr<GameProgress> reloaded = std::move(_spare);
    std::shared_ptr<Operation> operation;
    OperationResult result = OperationResult::Ok;
    try {
        operation = JsonHandler::Read<std::shared_ptr<Operation>>(json);
        // Thrown as a broken rule, so that the guess counts as refused and the copy is kept.
        if (!_server &&
            (operation->RequiresRollback() || std::ranges::count(WithAnswer, operation->OperationType()) > 0))
            throw GameLogicException("Only the server can tell the rest");
        // The app and the reloaded copy each get an operation of their own, so what one leaves on
        // it cannot reach the other.
        const std::shared_ptr<Operation> copy = Clone(operation);
        AddWhatDoesNotTravel(*operation);
        AddWhatDoesNotTravel(*copy);
        result = reloaded->Apply(*copy);
    } catch (const JsonException&) {
        _spare = reloaded;
        return false;
    } catch (const GameLogicException&) {
        // A rule may break halfway, with part of the change already made. Only a copy that still
        // has the live state's hash is used again.
        if (JsonHandler::Hash(*reloaded) == JsonHandler::Hash(State())) _spare = reloaded;
        return false;
    } catch (const std::exception&) {
        Note(ToJsonText(json));
        throw;  // it is no broken rule
    }

    // Noted before the app applies it, so the story includes the deed that fails.
    Note(ToJsonText(json));
    _app->Progress.Apply(operation, [this, operation](const auto& response) {
        if (response) TakeAnswer(*operation, *response);
        _app->Progress.RefreshCurrentProgress();
    });
    ExpectSame(JsonHandler::Write(State()), JsonHandler::Write(*reloaded), "Live and reloaded");
    GLH::AssertWithContext(std::min({State().Gold, State().Food, State().Iron, State().Recruits}) >= 0, "in debt");
    CompareWithServer();
    TakePushes();
    using enum OperationResult;
    // Other results return false although both states have applied the operation. The copy is gone
    // by then, so a next attempt starts from a new one.
    const bool done = result == Ok || result == NeedRandom || result == BattleVictory || result == BattleDefeat;
    if (done) _reached[operation->OperationType()]++;
    return done;
}

// Keeps the last 60 lines of at most 500 characters each, which Story prints after a failure.
void TirelessPlayer::Note(std::string_view line) {
    _deeds.emplace_back(line.substr(0, 500));
    if (_deeds.size() > 60) _deeds.pop_front();
}

void TirelessPlayer::CompareWithServer() {
    if (!_server) return;
    // The app must have sent all its operations before the two can be compared; Settle throws if
    // it never gets there.
    Settle();
    if (AtServer().Time() != State().Time) {  // it sees only the times of operations
        _app->Progress.AcceptTermsOfService(0);
        // This operation did not go through Try, so the copy kept there is out of date.
        _spare.reset();
        Settle();
    }
    const JsonNode& atServer = AtServer().Progress;
    // How strong a tournament's next opponents are is the server's to say.
    State().PvpEvents->MatchmakingScore =
        static_cast<int32_t>(atServer.GetField("pvpEventState").GetField("matchmakingScore").Long());
    ExpectSame(JsonHandler::Write(State()), atServer, "Client and server");
}

// The answers do not matter here. Asking must neither throw nor change the state, so it is written
// out before and after.
void TirelessPlayer::AskTheChecks() {
    const GameProgress& state = State();
    const JsonNode before = JsonHandler::Write(state);
    for (const std::string& id : state.Heroes->OwnedIdToHeroDefinitions.Keys()) {
        state.Heroes->CanAscendHero(id, {});
        state.Heroes->CanLevelUpHeroSpecial(id, {});
        state.Heroes->CanUnlockNextTalentTreeNode(id);
        state.Heroes->CanResetTalentTree(id, false);
        state.Heroes->OwnedCostumesForHero(id);
    }
    for (const TeamDefinition& team : state.Heroes->GetMainTeams()) state.Heroes->CanUpdateTeam(team);
    for (const std::string& id : state.Weapons->OwnedIdToWeaponDefinitions.Keys()) state.Weapons->CanLevelUpWeapon(id);
    for (const std::string& slot : state.Config->Base->Slots.Keys()) {
        state.Base->CanCreateBuilding(BuildingType::Farm, slot);
        // A free slot has no building whose state could be asked for.
        if (state.Base->IsSlotFree(slot)) continue;
        state.Base->GetBuildingState(slot).CanBeUpgraded();
        state.Base->GetBuildingState(slot).IsReadyToCollect();
    }
    for (const std::string& id : state.Config->Shop->Products.Keys()) state.Shop->CanPurchaseProduct(id, true, false);
    for (const std::string& id : state.Config->Shop->Offers.Keys()) state.Shop->CanStartOffer(id, "");
    for (const std::string& id : state.Missions->MissionTracks.Keys()) state.Missions->CanCollectMissionRewards(id);
    state.Shop->CanPlayDailyFreeSummon();
    state.Missions->GetActiveMissions();
    state.Missions->GetWantedMissions();
    state.Events->GetChallengeEventsToStart();
    state.PvpEvents->CanRegister();
    state.RaidSeasonState->AllowedToParticipate();
    state.ChallengeSeason->UnclaimedMilestoneRewards();
    ExpectSame(before, JsonHandler::Write(state), "Before and after the checks");
    GLH::AssertWithContext(!state.HasPendingEvents(), "a check has recorded a change");
}

}  // namespace morvik
