/*
 * Answers requests for a player's page and keeps a short account of what each real player has
 * gained and spent. Both page requests go through AnswerWithPage and differ only in how they name
 * the team to show. The account is written by RecordActivity, which runs after each operation,
 * turns its changes into one entry and stores it in the player's RecentActivityNote.
 * AnswerRecentActivity reads the same note page by page, and relies on the order and the distinct
 * stamps that RecordActivity gives the entries.
 */
#include <algorithm>

#include "core/time/game_time.h"
#include "net/messages/player_messages.h"
#include "rules/common/entity.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/quest_line_difficulty.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/teams/team_definition.h"
#include "rules/model/weapons/weapon_events.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_operations.h"
#include "rules/social/profile/player_info.h"
#include "rules/social/profile/recent_activity_entry.h"
#include "rules/state/game_progress.h"
#include "rules/state/game_progress_event.h"
#include "rules/state/operation.h"
#include "rules/state/operation_type.h"
#include "rules/state/root_pending_operations.h"
#include "server/alliance/alliances.h"
#include "server/events/made_up_contestants.h"
#include "server/player_store.h"
#include "server/public_data.h"
#include "server/pvp/raids.h"
#include "server/server_tables.h"
#include "server/world.h"

// Players' pages, and the account of what each has gained and spent.

namespace morvik {

// Stored with each player as a note. RecordActivity is what fills it: it puts new entries in front
// and drops the last one beyond KeptActivities.
class RecentActivityNote {
public:
    std::vector<RecentActivityEntry> Entries;  // the newest first

    MODEL(RecentActivityNote)
};
MODEL_MEMBERS(RecentActivityNote) = {MEMBER(Entries)};

namespace {

// A full account of 60 entries is thus read in three pages of 20.
constexpr size_t KeptActivities = 60, ActivitiesOnPage = 20;

// ---- a player's page ----

int32_t PlaceAmongRaiders(World& world, int32_t trophies) {
    // Without trophies there is no place, and 0 says so. Otherwise the place is one more than the
    // number of players with strictly more trophies, so equals share a place: 500, 400, 400 and
    // 300 trophies give places 1, 2, 2 and 4. All players are gone through for each page that is
    // asked for.
    if (trophies < 1) return 0;
    const auto isAhead = [&](const auto& other) { return TrophiesOf(world, *other) > trophies; };
    return 1 + static_cast<int32_t>(std::ranges::count_if(world.Players(), isAhead));
}

// The rarity ids are indexed from the hardest event down, so a change in the order of
// EventRarityIds would show the wrong team here.
std::string EventTeamIdOf(QuestLineDifficulty difficulty) {
    using enum QuestLineDifficulty;
    switch (difficulty) {
        case EventHard: return TeamMemberDefinition::EventRarityIds[0];
        case EventMedium: return TeamMemberDefinition::EventRarityIds[1];
        case EventEasy: return TeamMemberDefinition::EventRarityIds[2];
        case EventMercenary: return TeamMemberDefinition::MercenaryEventId;
        case EventMasterwork: return TeamMemberDefinition::MasterworkEventId;
        case EventZombie: return TeamMemberDefinition::ZombieEventId;
        default: return "";
    }
}

// A made-up player's state stands still while he hunts titans or talks.
int64_t LastActiveTimeOf(const ServerPlayer& player, int64_t now) {
    // A real player is active now while online, and otherwise was last active at his own time. For
    // a made-up one the clock goes back in steps of 3600 until SeemsOnline agrees: if that first
    // happens at the third step, the result is now - 10800. The loop has no other end, so
    // SeemsOnline must hold at one of these steps.
    if (!player.IsMadeUp()) return player.Online ? now : player.Time();
    while (!SeemsOnline(player, now)) now -= 3600;
    return now;
}

// Who has not saved the team that is asked for is shown with the one that defends his base.
void AnswerWithPage(RequestCall& call, const std::string& playerId,
                    const std::function<std::string(const GameProgress&)>& teamIdOf,
                    QuestLineDifficulty event = QuestLineDifficulty::None) {
    ServerPlayer* const player = FindCommander(call.World, playerId);
    if (!player) return call.Refuse("player_not_found");
    GetPlayerInfoResponse response;
    response.SameVersion = true;
    PlayerInfo& info = response.PlayerInfo;
    // This has to come before the lines below: the id is then replaced by the one asked for, and
    // the place is worked out from info.Trophies.
    DescribePlayer(info, call.World, *player);
    info.Id = playerId;  // what the client waits for
    info.RankingPosition = PlaceAmongRaiders(call.World, info.Trophies);
    info.LastActiveTime = LastActiveTimeOf(*player, call.World.Now());
    info.AllianceMembership = Alliances(call.World).MembershipOf(*player);
    const GameProgress& state = call.World.StateOf(*player);
    // HasTeam gives a pointer to the team, or null if the player has none by that id.
    const TeamDefinition* const team = state.Heroes->HasTeam(teamIdOf(state));
    // A made-up player asked about for an event gets a line-up made for that event, whatever teams
    // his state holds. Without an event he is treated like anybody else.
    const bool isContestant = player->IsMadeUp() && event != QuestLineDifficulty::None;
    info.Team = state.Heroes->GetTeamData(isContestant ? EventLineUp(state, event)
                                          : team       ? *team
                                                       : state.Heroes->GetMainDefenseTeam());
    info.RaidSeasonStartTime = state.RaidSeasonState->SeasonStartTime;
    call.Answer(response);
}

// ---- recent activity ----

// The word that the client has a text for, by a part of the operation's name. The first that fits counts.
std::string SourceOfActivity(OperationType type) {
    // The order matters, as several parts can fit one name. "Weaponsmith" must stand before
    // "Weapon", which it contains, or crafting would be listed as "weapon". Broad words such as
    // "Collect", "Claim" and "Complete" stand near the end, so that they catch only what no
    // earlier part has: a name with both "Mission" and "Claim" gives "mission". Put a new part
    // before any more general one.
    static constexpr std::pair<std::string_view, const char*> Sources[] = {
        {"PurchaseProduct", "purchase"},
        {"BuyResource", "exchange"},
        {"Lottery", "summon"},
        {"ApplyMail", "mail"},
        {"ApplyPending", "delivery"},
        {"LootTickets", "battle"},
        {"Battle", "battle"},
        {"Opponent", "battle"},
        {"Mission", "mission"},
        {"ChallengeSeason", "mission"},
        {"Quest", "quest"},
        {"Forge", "crafting"},
        {"Weaponsmith", "crafting"},
        {"Train", "training"},
        {"Building", "building"},
        {"Resources", "harvest"},
        {"Hero", "hero"},
        {"Talent", "hero"},
        {"Costume", "hero"},
        {"Weapon", "weapon"},
        {"VideoAd", "advert"},
        {"RefillItem", "item"},
        {"PvpEvent", "tournament"},
        {"HexMap", "island"},
        {"MiniGame", "minigame"},
        {"Profile", "profile"},
        {"Donate", "delivery"},
        {"CustomerCare", "delivery"},
        {"Casino", "cards"},
        {"Bank", "bank"},
        {"Collect", "reward"},
        {"Claim", "reward"},
        {"Complete", "reward"},
        {"Invite", "reward"},
        {"ChoosePiggyBank", "reward"},
    };
    const std::string name = NameOf(type);
    // The search heeds upper and lower case, and a part may stand anywhere in the name.
    for (const auto& [part, source] : Sources) {
        if (name.find(part) != std::string::npos) return source;
    }
    return "other";
}

// Turns one change into a signed amount, above zero for a gain and below for a loss. Heroes and
// weapons come one to an event, hence 1 or -1. Changes of other kinds give nothing and stay out of
// the account.
std::optional<EntityIdWithAmount> GainOf(const GameProgressEvent& change) {
    using Gain = EntityIdWithAmount;
    if (const auto* gems = dynamic_cast<const GoldChangedEvent*>(&change))
        return Gain{EntityType::Gold, {}, gems->Delta};
    if (const auto* food = dynamic_cast<const FoodChangedEvent*>(&change))
        return Gain{EntityType::Food, {}, food->Delta};
    if (const auto* iron = dynamic_cast<const IronChangedEvent*>(&change))
        return Gain{EntityType::Iron, {}, iron->Delta};
    if (const auto* recruits = dynamic_cast<const RecruitsChangedEvent*>(&change))
        return Gain{EntityType::Recruits, {}, recruits->Delta};
    if (const auto* item = dynamic_cast<const ItemCountChangedEvent*>(&change))
        return Gain{EntityType::Item, item->ChangedItemData->Id, item->Change};
    if (const auto* hero = dynamic_cast<const HeroAddedEvent*>(&change))
        return Gain{EntityType::Hero, hero->HeroDefinition.Id, 1};
    if (const auto* hero = dynamic_cast<const HeroRemovedEvent*>(&change))
        return Gain{EntityType::Hero, hero->HeroDefinition.Id, -1};
    if (const auto* weapon = dynamic_cast<const WeaponAddedEvent*>(&change))
        return Gain{EntityType::Weapon, weapon->WeaponDefinition.Id, 1};
    if (const auto* weapon = dynamic_cast<const WeaponRemovedEvent*>(&change))
        return Gain{EntityType::Weapon, weapon->WeaponDefinition.Id, -1};
    return std::nullopt;
}

// The client finds the names of most products by itself.
void DescribePurchase(RecentActivityEntry& entry, const GameProgress& state, const std::string& productId) {
    // Set before the lookup, so that a product the configuration does not have is still listed by
    // its id.
    entry.Target = productId;
    const auto* product = state.Config->Shop->Products.TryGetValue(productId);
    if (!product) return;
    // The avatar kinds get a text key made of a prefix and the id: an avatar "fox" becomes
    // "avatars.avatar.name.fox". A lottery also replaces the source, so the caller must have set
    // Source before.
    switch ((*product)->ProductType()) {
        case ProductType::Avatar: entry.Target = "avatars.avatar.name." + productId; break;
        case ProductType::AvatarBackground: entry.Target = "avatars.background.name." + productId; break;
        case ProductType::AvatarPin: entry.Target = "avatars.pin.name." + productId; break;
        case ProductType::Lottery:  // one of dozens, known by its portal alone
            entry.Source = "summon";
            entry.Target.clear();
            break;
        default: break;
    }
}

void RecordActivity(OperationCall& call, const Operation& operation) {
    if (call.Player.IsMadeUp()) return;
    RecentActivityEntry entry;
    for (const auto& change : call.Changes) {
        // Amounts are not summed up: gold changes of -50 and +20 in one operation make two
        // resources in the entry. Changes of zero are dropped.
        if (const auto gain = GainOf(*change); gain && gain->Amount != 0) entry.Resources.push_back(*gain);
    }
    // An operation that moved nothing leaves no entry, and the note is not touched.
    if (entry.Resources.empty()) return;
    entry.Time = operation.Time;
    entry.Source = SourceOfActivity(operation.OperationType());
    // A single ApplyCost among the pending operations is enough to replace the source found by
    // name, for the whole entry.
    const auto* pending = dynamic_cast<const ApplyPendingOperationsOperation*>(&operation);
    if (pending && std::ranges::any_of(pending->Operations, [](const auto& part) {
            return part->OperationType() == PendingOperationType::ApplyCost;  // nothing else is paid this way
        }))
        entry.Source = "alliance";
    // Comes last of the steps that set the source, because it may turn it into "summon".
    if (const auto* purchase = dynamic_cast<const PurchaseProductOperation*>(&operation))
        DescribePurchase(entry, call.State, purchase->ProductId);

    // This is a copy, so nothing is kept until SetNote at the end.
    auto note = call.World.NoteOf<RecentActivityNote>(call.Player);
    const auto sinceEpoch = GameTime::GameTimeToDateTime(entry.Time).time_since_epoch();
    // The stamp is raised if need be to one more than that of the newest entry: after 5000, an
    // operation at 5000 or at 4800 gets 5001. Stamps therefore fall strictly from the front of the
    // list to its back.
    entry.EpochTimeMs = std::chrono::duration_cast<std::chrono::milliseconds>(sinceEpoch).count();
    // No two share a stamp, or a page could end between them.
    if (!note.Entries.empty()) entry.EpochTimeMs = std::max(entry.EpochTimeMs, note.Entries.front().EpochTimeMs + 1);
    note.Entries.insert(note.Entries.begin(), std::move(entry));
    // One entry goes in at a time, so taking out one is enough to hold the limit.
    if (note.Entries.size() > KeptActivities) note.Entries.pop_back();
    call.World.SetNote(call.Player, note);
}

void AnswerRecentActivity(RequestCall& call, const RecentActivityRequest& request) {
    // Zero asks for the first page. Any other value is the stamp of the oldest entry the client
    // already has.
    const int64_t before = request.OldestReceivedEntryEpochTs;
    RecentActivityResponse response;
    response.PreviousOldestReceivedEntryEpochTs = before;
    const auto note = call.World.NoteOf<RecentActivityNote>(call.Player);
    for (const RecentActivityEntry& entry : note.Entries) {
        // As the newest come first, the first 20 that are strictly older than the given stamp are
        // the next page. With 45 entries the pages hold 20, 20 and 5, and a further request gets
        // an empty one.
        if ((before == 0 || entry.EpochTimeMs < before) && response.Entries.size() < ActivitiesOnPage)
            response.Entries.push_back(entry);
    }
    call.Answer(response);
}

}  // namespace

void AddProfileAnswers(ServerTables& tables) {
    tables.OnRequest<GetPlayerInfoRequest>([](RequestCall& call, const GetPlayerInfoRequest& request) {
        AnswerWithPage(
            call, request.PlayerId, [&](const GameProgress&) { return EventTeamIdOf(request.EventDifficulty); },
            request.EventDifficulty);
    });
    // The board may be that of the last tournament, when another one with other limits is open by now.
    tables.OnRequest<GetPlayerInfoPvpEventRequest>([](RequestCall& call, const GetPlayerInfoPvpEventRequest& request) {
        const PvpEventDefinition* const event =
            call.World.Rules()->PvpEvents->GetEventBegunAt(request.PvpEventStartTime);
        // The team is found by the event's limits on rarity and element. No difficulty is passed
        // on, so made-up players too are shown with a team from their state. If no event began at
        // the given time, event is null and must not be read.
        AnswerWithPage(call, request.PlayerId, [event](const GameProgress&) {
            return event ? Heroes::GetPvpEventDefenseTeamId(event->RarityRequirementsId, event->ElementRequirementsId)
                         : "";
        });
    });
    tables.AfterOperation.push_back(RecordActivity);
    tables.OnRequest<RecentActivityRequest>(AnswerRecentActivity);
}

}  // namespace morvik
