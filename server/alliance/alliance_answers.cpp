/*
 * Answers what players ask about alliances: finding, founding, joining, changing and leading them.
 * Each request gets an AllianceDesk of its own, whose Handle overload first runs its checks and
 * then lets Alliances change the records. A failed check throws an AllianceRefusal, which
 * SendToAllianceDesk catches and turns into a refusal with its code. This works without any
 * undoing because the checks come before the changes, an order that new handlers have to keep.
 * Records and ranks are read from the world at the time of the request, and what the client
 * believes is merely compared with them.
 */
#include <algorithm>

#include "core/support/string_utils.h"
#include "core/support/text.h"
#include "core/support/white_space.h"
#include "net/messages/alliance_messages.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/state/game_progress.h"
#include "rules/state/root_pending_operations.h"
#include "server/alliance/alliance_life.h"
#include "server/alliance/alliances.h"
#include "server/public_data.h"
#include "server/server_tables.h"
#include "server/social/names.h"

// The requests about alliances, and who may make them.

namespace morvik {

namespace {

constexpr size_t ShortestName = 3, LongestName = 24;
constexpr size_t LongestText = 200;  // description, featured message, note of a request
// Counted in bytes, whereas the limits for names and texts above count UTF-16 units.
constexpr size_t LongestArtId = 32;
constexpr size_t LongestList = 50;
constexpr int32_t HighestTrophyRequirement = 4000;
constexpr int64_t SecondsToFirstVisit = 45;

// Ends a request before it has changed anything.
struct AllianceRefusal {
    // Just a pointer, so the text must outlive the throw, as a string literal does.
    const char* Code;
};

void Require(bool condition, const char* code) {
    if (!condition) throw AllianceRefusal{code};
}

// On one line, without tags and the marks that turn the direction of what follows.
std::string TidyName(std::string_view name) {
    std::string tidy;
    // NextCharacter moves the position on, so the loop has no step of its own. Unwanted characters
    // vanish without a space in their place: a line break between "Red" and "Fox" leaves "RedFox".
    // They go before the tags do, so that none can split a tag and hide it, and the outer spaces
    // go last, as a removed tag may lay some bare.
    for (size_t position = 0; position < name.size();) {
        const char32_t c = NextCharacter(name, position);
        if (c >= ' ' && !TurnsDirection(c)) AppendCharacter(tidy, c);
    }
    return std::string(WithoutOuterWhiteSpace(RemoveFormattingTags(tidy)));
}

// One request of one player.
class AllianceDesk {
public:
    explicit AllianceDesk(RequestCall& call)
        : _call(call),
          _world(call.World),
          _player(call.Player),
          _rules(*call.World.Rules()->Alliance),
          _alliances(call.World) {}

    void Handle(const GetRecommendedAlliancesRequest& request) { Recommend(request.Language, false); }
    void Handle(const GetRecommendedAlliancesForAdvertRequest& request) { Recommend(request.Language, true); }
    void Handle(const SearchAlliancesRequest& request);
    void Handle(const GetAllianceMembersRequest& request);
    void Handle(const CreateAllianceRequest& request);
    void Handle(const UpdateAllianceRequest& request);
    void Handle(const JoinAllianceRequest& request);
    void Handle(const RequestJoinAllianceRequest& request);
    void Handle(const AcceptJoinAllianceRequest& request);
    void Handle(const RejectJoinAllianceRequest& request);
    void Handle(const PromoteAllianceMemberRequest& request);
    void Handle(const DemoteAllianceMemberRequest& request);
    void Handle(const SendPrivateMessageRequest& request);
    void Handle(const LeaveAllianceRequest& request);

private:
    AllianceRecord& Own() const;
    // Refuses with "not_in_alliance" through Own when the player has none. The dereference relies
    // on an alliance that Alliances::Of returns having him among its members.
    AllianceRank OwnRank() const { return Own().FindMember(_player.PlayerId)->Rank; }
    ServerPlayer& Fellow(const std::string& playerId) const;
    ServerPlayer& Fellow(const std::string& playerId, AllianceRank seenRank) const;
    ServerPlayer& Applicant(const std::string& playerId) const;
    AllianceRecord& Joinable(int32_t allianceId, AllianceType type);
    void RequireNewcomer() const;
    // With MaxMembers at 30, an alliance of 29 has room and one of 30 has not.
    bool HasRoom(const AllianceRecord& alliance) const { return std::ssize(alliance.Members) < _rules.MaxMembers; }
    // A negative trophy count is taken as 0, so a requirement of 0 keeps nobody out.
    bool HasTrophiesFor(const AllianceRecord& alliance) const {
        return std::max(0, TrophiesOf(_world, _player)) >= alliance.TrophyRequirement;
    }
    int32_t GoldLeft() const;
    AllianceRecord WithSettings(AllianceRecord alliance, const UpdateAllianceRequest& request);
    void AnnounceSettings(const AllianceRecord& before, AllianceRecord& after);
    void Recommend(LanguageType language, bool onlyOpenDoors);
    void AnswerWithList(std::vector<AllianceData> list, std::optional<LanguageType> preferred) const;

    // Looks the alliance up again through the player, so it has to be called after the change, and
    // after a founding or an admission only once he is a member.
    template <class Response = UpdateAllianceResponse>
    void AnswerWithOwn() const {
        Response response;
        response.Alliance = _alliances.DataOf(Own(), &_player);
        _call.Answer(response);
    }

    RequestCall& _call;
    World& _world;
    ServerPlayer& _player;
    const AllianceConfiguration& _rules;
    Alliances _alliances;
};

// ---- checks ----

AllianceRecord& AllianceDesk::Own() const {
    // The handlers for members go through here, so a player without an alliance is refused before
    // anything else about his request is looked at.
    AllianceRecord* alliance = _alliances.Of(_player);
    Require(alliance, "not_in_alliance");
    return *alliance;
}

// The player himself does not count as a fellow, so nobody can promote, demote or write to
// himself. The id comes from the client and may belong to nobody, hence the test for null before
// the reference is made.
ServerPlayer& AllianceDesk::Fellow(const std::string& playerId) const {
    ServerPlayer* player = _world.FindPlayer(playerId);
    Require(Own().FindMember(playerId) && player && player != &_player, "not_a_member");
    return *player;
}

// Two officers who act on the same member at once must not move him two steps.
ServerPlayer& AllianceDesk::Fellow(const std::string& playerId, AllianceRank seenRank) const {
    ServerPlayer& player = Fellow(playerId);
    // Say that two officers both saw a Member and both ask for a promotion. The first request
    // changes the rank; the second still carries Member, no longer matches and is refused.
    Require(Own().FindMember(playerId)->Rank == seenRank, "rank_changed");
    return player;
}

// The officer's rank is checked first, so that others learn nothing about the applicant. An
// unknown id passes the second test on purpose and ends as "no_request". Somebody who has joined
// an alliance since he asked gets an error of his own, whether or not his request is still there.
ServerPlayer& AllianceDesk::Applicant(const std::string& playerId) const {
    Require(AllianceRankHelper::CanReplyJoinRequests(OwnRank()), "rank_too_low");
    ServerPlayer* player = _world.FindPlayer(playerId);
    Require(!player || !_alliances.Of(*player), AcceptJoinAllianceRequest::AlreadyInAllianceError);
    Require(player && Own().HasRequestOf(playerId), "no_request");
    return *player;
}

// What founding and joining have in common. Accepting a request does not come through here, so the
// level is checked when the applicant asks, not when he is let in.
void AllianceDesk::RequireNewcomer() const {
    Require(_rules.Enabled, "disabled");
    Require(!_alliances.Of(_player), "already_in_alliance");
    Require(_world.StateOf(_player).Progression->XpLevel >= _rules.PlayerLevelRequirement, "level_too_low");
}

// The caller names the type that its request is meant for: Open for joining, InviteOnly for
// asking. If the leaders have switched it since the player saw the list, he gets "type_changed"
// and does not slip in by the wrong way.
AllianceRecord& AllianceDesk::Joinable(int32_t allianceId, AllianceType type) {
    RequireNewcomer();
    AllianceRecord* alliance = _alliances.Find(allianceId);
    Require(alliance, "not_found");
    Require(alliance->Type == type, "type_changed");
    Require(HasRoom(*alliance), "full");
    Require(HasTrophiesFor(*alliance), "not_enough_trophies");
    return *alliance;
}

// Costs are pushed as pending operations and leave the gold in the state untouched until they are
// applied. With 500 gold and an open bill of 300, 200 are left. Without this, a player could
// found, leave and found again on the same gold.
int32_t AllianceDesk::GoldLeft() const {
    int32_t gold = _world.StateOf(_player).Gold;
    for (const auto& pending : _player.PendingOperations) {
        const auto* bill = dynamic_cast<const ApplyCostPendingOperation*>(pending.get());
        if (bill && bill->Cost.Resource == ResourceType::Gold) gold -= bill->Cost.Amount;
    }
    return gold;
}

// ---- looking around ----

// Those that the player can join come first, and open ones before those that must be asked; among them those of his
// language, then the strongest.
void AllianceDesk::AnswerWithList(std::vector<AllianceData> list, std::optional<LanguageType> preferred) const {
    const int32_t trophies = std::max(0, TrophiesOf(_world, _player));
    // False sorts before true, so each flag names a drawback, and the score is negated to put high
    // ones first. For a player with 300 trophies, an alliance that asks for 400 comes after all
    // those that ask for 300 or less, whatever its score. A search has no preferred language, so
    // none is favoured there. The cut to LongestList must follow the sorting, or it would drop
    // good matches.
    std::ranges::stable_sort(list, {}, [&](const AllianceData& data) {
        return std::tuple(trophies < data.TrophyRequirement, data.Type != AllianceType::Open,
                          data.Language != preferred, -data.Score);
    });
    if (list.size() > LongestList) list.resize(LongestList);
    GetAlliancesResponse response;
    response.Alliances = std::move(list);
    _call.Answer(response);
}

void AllianceDesk::Recommend(LanguageType language, bool onlyOpenDoors) {
    std::vector<AllianceData> list;
    for (const auto& alliance : _alliances.All()) {
        if (!HasRoom(*alliance) || alliance->FindMember(_player.PlayerId)) continue;
        // The advert shows just what he could join right now. The ordinary list also keeps
        // alliances that want more trophies than he has, and the sorting moves them to the end.
        if (!onlyOpenDoors || (alliance->Type == AllianceType::Open && HasTrophiesFor(*alliance)))
            list.push_back(_alliances.DataOf(*alliance));
    }
    AnswerWithList(std::move(list), language);
}

void AllianceDesk::Handle(const SearchAlliancesRequest& request) {
    const auto letters = [](const std::string& name) {
        std::string text = StringUtils::ForSearching(name);
        std::erase(text, ' ');
        return text;
    };
    // The search text goes through the same steps as a name does when it is saved, and both sides
    // then lose their spaces, so "RedFox" finds "Red Fox". Text of which nothing remains is found
    // in any name, and the answer is then simply the top of the whole list. Full alliances are
    // listed, too.
    const std::string wanted = letters(DisableEmoji(TidyName(request.SearchString)));
    std::vector<AllianceData> list;
    for (const auto& alliance : _alliances.All()) {
        if (letters(alliance->Name).find(wanted) != std::string::npos) list.push_back(_alliances.DataOf(*alliance));
    }
    AnswerWithList(std::move(list), std::nullopt);
}

void AllianceDesk::Handle(const GetAllianceMembersRequest& request) {
    const AllianceRecord* alliance = _alliances.Find(request.AllianceId);
    Require(alliance, "not_found");
    GetAllianceMembersResponse response;
    response.AllianceData = _alliances.DataOf(*alliance, &_player);
    response.Members = _alliances.MembersOf(*alliance);
    // Strangers may look at the members as well, but war chest points are given to a member alone,
    // and only his own.
    if (const MemberRecord* own = alliance->FindMember(_player.PlayerId)) {
        response.WarChestPoints = own->WarChestPoints;
    } else {
        for (AllianceMember& member : response.Members) member.IsOnline = false;  // not a stranger's business
    }
    _call.Answer(response);
}

// ---- settings ----

AllianceRecord AllianceDesk::WithSettings(AllianceRecord alliance, const UpdateAllianceRequest& request) {
    // Works on a copy that is handed back at the end, so a refusal halfway leaves the stored
    // alliance as it was. Lengths are in UTF-16 units, where a character beyond U+FFFF counts as
    // two: such a character and one letter make 3 and are long enough.
    const std::string name = TidyName(request.Name);
    Require(Utf16Length(name) >= ShortestName && ShowsAnything(name), "name_too_short");
    Require(Utf16Length(name) <= LongestName, "name_too_long");
    alliance.Name = DisableEmoji(name);
    // The alliance itself is skipped, or saving other settings under an unchanged name would be
    // refused. Case makes no difference: "Wolves" blocks "wolves". The comparison takes the name
    // after DisableEmoji, the form in which the others are stored.
    for (const auto& other : _alliances.All()) {
        Require(other->Id == alliance.Id ||
                    StringUtils::ToLowerInvariant(other->Name) != StringUtils::ToLowerInvariant(alliance.Name),
                "name_taken");
    }
    // The featured message is checked here but not copied. The update handler stores it, as that
    // depends on a switch in the rules, and so does the choice about wars.
    Require(Utf16Length(request.Description) <= LongestText &&
                Utf16Length(request.FeaturedMessage.value_or("")) <= LongestText,
            "text_too_long");
    Require(request.SymbolId.size() <= LongestArtId && request.FlagId.size() <= LongestArtId &&
                request.RequiredTrophiesToJoin >= 0 && request.RequiredTrophiesToJoin <= HighestTrophyRequirement,
            "invalid_settings");
    alliance.Description = request.Description;
    alliance.SymbolId = request.SymbolId;
    alliance.FlagId = request.FlagId;
    alliance.ColorPrimaryIndex = request.ColorPrimaryIndex;
    alliance.ColorSecondaryIndex = request.ColorSecondaryIndex;
    alliance.TrophyRequirement = request.RequiredTrophiesToJoin;
    alliance.Type = request.Type;
    alliance.Language = request.Language;
    return alliance;
}

void AllianceDesk::Handle(const CreateAllianceRequest& request) {
    RequireNewcomer();
    AllianceRecord draft = WithSettings({}, request);
    // The last check; from here on the request changes things. The bill is pushed and not deducted
    // here, which is why GoldLeft counts open bills.
    Require(GoldLeft() >= _rules.CreateCostGold, "not_enough_gold");
    if (_rules.CreateCostGold > 0) {
        _world.Push(_player, std::make_shared<ApplyCostPendingOperation>(
                                 "", SimpleCost(_rules.CreateCostGold, ResourceType::Gold)));
    }
    // Has to be set before Found, which takes the draft over.
    draft.NextVisitTime = _world.Now() + SecondsToFirstVisit;
    _alliances.Found(std::move(draft), _player);
    AnswerWithOwn<CreateAllianceResponse>();
}

void AllianceDesk::Handle(const UpdateAllianceRequest& request) {
    Require(AllianceRankHelper::CanEditSettings(OwnRank()), "rank_too_low");
    AllianceRecord& alliance = Own();
    // A real copy, as the record is overwritten in place on the next line and AnnounceSettings
    // needs the old values. If WithSettings refuses, the assignment does not happen.
    const AllianceRecord before = alliance;
    alliance = WithSettings(before, request);
    // While a feature is switched off in the rules, what the client sends for it is ignored and
    // the stored value stays.
    if (_rules.WarsOptOutEnabled) alliance.WarsEnabled = request.WarsEnabled;
    if (_rules.FeaturedAllianceMessageEnabled)
        alliance.FeaturedMessage = request.FeaturedMessage == "" ? std::nullopt : request.FeaturedMessage;
    _alliances.PushData(alliance);
    AnnounceSettings(before, alliance);
    _alliances.Tell({AllianceChange::Kind::SettingsChanged, alliance});
    AnswerWithOwn();
}

// Makes one feed event per kind of change: a new name and a new type give two, and saving without
// a change gives none. For the description only the fact is told, and for the featured message
// only whether there is one now.
void AllianceDesk::AnnounceSettings(const AllianceRecord& before, AllianceRecord& after) {
    using Type = AllianceEventType;
    const auto announceIf = [&](bool changed, const char* type, std::vector<std::string> params = {}) {
        if (changed) _alliances.Announce(after, type, &_player, nullptr, std::move(params));
    };
    // Ties the four parts of the banner together, so that a new symbol in new colours is announced
    // once and not three times.
    const auto banner = [](const AllianceSummary& a) {
        return std::tie(a.SymbolId, a.FlagId, a.ColorPrimaryIndex, a.ColorSecondaryIndex);
    };
    announceIf(before.Name != after.Name, Type::ChangedAllianceName, {after.Name});
    announceIf(before.Description != after.Description, Type::ChangedAllianceDescription);
    announceIf(banner(before) != banner(after), Type::ChangedAllianceSymbol);
    announceIf(before.Language != after.Language, Type::ChangedAllianceLanguage);
    announceIf(before.TrophyRequirement != after.TrophyRequirement, Type::ChangedAllianceRequiredTrophiesToJoin,
               {std::to_string(after.TrophyRequirement)});
    announceIf(before.Type != after.Type, Type::ChangedAllianceType, {NameOf(after.Type)});
    announceIf(before.WarsEnabled != after.WarsEnabled, Type::ChangedWarParticipation,
               {after.WarsEnabled ? "true" : "false"});
    announceIf(before.FeaturedMessage != after.FeaturedMessage, Type::ChangedFeaturedMessage,
               {after.FeaturedMessage ? "true" : "false"});
}

// ---- coming and going ----

void AllianceDesk::Handle(const JoinAllianceRequest& request) {
    _alliances.Admit(Joinable(request.AllianceId, AllianceType::Open), _player);
    AnswerWithOwn();
}

void AllianceDesk::Handle(const RequestJoinAllianceRequest& request) {
    AllianceRecord& alliance = Joinable(request.AllianceId, AllianceType::InviteOnly);
    // Concerns this alliance alone. A player may have requests open at several, which is why
    // Applicant has to check whether another has taken him already.
    Require(!alliance.HasRequestOf(_player.PlayerId), "already_requested");
    Require(Utf16Length(request.Message) <= LongestText, "text_too_long");
    _alliances.AddJoinRequest(alliance, _player, request.Message);
    _call.Answer(AllianceAckResponse());
}

void AllianceDesk::Handle(const AcceptJoinAllianceRequest& request) {
    ServerPlayer& applicant = Applicant(request.PlayerId);
    // Checked again, as the alliance may have filled up since the player asked.
    Require(HasRoom(Own()), "full");
    _alliances.AnswerJoinRequest(Own(), applicant, _player, true);
    AnswerWithOwn();
}

void AllianceDesk::Handle(const RejectJoinAllianceRequest& request) {
    _alliances.AnswerJoinRequest(Own(), Applicant(request.PlayerId), _player, false);
    _call.Answer(AllianceAckResponse());
}

// Nothing answers it, so nothing can refuse it.
void AllianceDesk::Handle(const LeaveAllianceRequest&) {
    // Uses Of and not Own, which would throw a refusal. A player without an alliance is passed
    // over silently.
    if (AllianceRecord* alliance = _alliances.Of(_player)) _alliances.Dismiss(*alliance, _player);
}

// ---- officers ----

void AllianceDesk::Handle(const PromoteAllianceMemberRequest& request) {
    // Fellow has made sure that the rank in the request is the real one, so the lines below can
    // work with it.
    ServerPlayer& member = Fellow(request.MemberId, request.CurrentRank);
    Require(AllianceRankHelper::CanPromotePlayer(OwnRank(), request.CurrentRank), "rank_too_low");
    _alliances.SetRank(Own(), member, AllianceRankHelper::Promote(request.CurrentRank), _player);
    _call.Answer(AllianceAckResponse());
}

void AllianceDesk::Handle(const DemoteAllianceMemberRequest& request) {
    ServerPlayer& member = Fellow(request.MemberId, request.CurrentRank);
    Require(AllianceRankHelper::CanDemotePlayer(OwnRank(), request.CurrentRank), "rank_too_low");
    // There is no rank below Member, so demoting a Member removes him. The officer is passed
    // along, unlike when somebody leaves by himself.
    if (request.CurrentRank == AllianceRank::Member) {
        _alliances.Dismiss(Own(), member, &_player);
    } else {
        _alliances.SetRank(Own(), member, AllianceRankHelper::Demote(request.CurrentRank), _player);
    }
    _call.Answer(AllianceAckResponse());
}

void AllianceDesk::Handle(const SendPrivateMessageRequest& request) {
    ServerPlayer& member = Fellow(request.PlayerId);
    Require(_rules.PrivateTemplateMessagesEnabled, "disabled");
    Require(AllianceRankHelper::CanSendPrivateMessage(OwnRank()), "rank_too_low");
    // The client sends a key and no text, and it must be one of those in the rules, so players
    // cannot write freely here.
    Require(std::ranges::count(_rules.PrivateTemplateMessageTextKeys, request.TemplateMessageId) > 0,
            "unknown_message");
    const PlayerData sender = PlayerDataOf(_world, _player);
    const auto mail = std::make_shared<AlliancePrivateTemplateMessage>(
        "", _world.Now(), "alliance.private_message.title", request.TemplateMessageId, sender.Name, Own().Name);
    // Comes before the receipt, so a mail that found no room in the inbox leaves no receipt
    // either.
    Require(SendAllianceMail(_world, member, mail), "unknown_message");

    UpdateAllianceEventsNotification receipt;  // private: not for the feed
    receipt.Events = {{_world.Now(), AllianceEventType::PrivateMessageSent, sender, PlayerDataOf(_world, member)}};
    _world.Notify(_player, receipt);
    _call.Answer(AllianceAckResponse());
}

// Registers one handler per request type, and overload resolution picks the matching Handle. The
// desk lives for that one call, so it may hold references to it. Exceptions other than
// AllianceRefusal pass through.
template <class... Requests>
void SendToAllianceDesk(ServerTables& tables) {
    const auto handle = [](RequestCall& call, const auto& request) {
        try {
            AllianceDesk(call).Handle(request);
        } catch (const AllianceRefusal& refusal) {
            call.Refuse(refusal.Code);
        }
    };
    (tables.OnRequest<Requests>(handle), ...);
}

}  // namespace

// A new Handle overload is not reached until its request type is added to this list.
void AddAllianceAnswers(ServerTables& tables) {
    SendToAllianceDesk<GetRecommendedAlliancesRequest, GetRecommendedAlliancesForAdvertRequest, SearchAlliancesRequest,
                       GetAllianceMembersRequest, CreateAllianceRequest, UpdateAllianceRequest, JoinAllianceRequest,
                       RequestJoinAllianceRequest, AcceptJoinAllianceRequest, RejectJoinAllianceRequest,
                       PromoteAllianceMemberRequest, DemoteAllianceMemberRequest, SendPrivateMessageRequest,
                       LeaveAllianceRequest>(tables);
    AddAllianceNews(tables);
    AddMadeUpAllianceLife(tables);
    AddAllianceCommands(tables);
}

}  // namespace morvik
