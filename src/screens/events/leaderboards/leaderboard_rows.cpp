/*
 * Turns loaded players and alliances into row configurations, then fills row widgets from them.
 * The Make functions settle rank, raid tier and click handler once for a whole list, in the order
 * the data arrives; nothing here sorts. The SetConfiguration methods later copy one configuration
 * into one widget. A widget can be filled again for another row, so optional parts are switched
 * both on and off each time.
 */
#include "screens/events/leaderboards/leaderboard_rows.h"

#include "client/content/localisation/language.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "engine/drawing/image.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/glh.h"
#include "rules/pvp/raids_configuration.h"
#include "screens/social/alliance/alliance_widgets.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "screens/social/alliance/banner/alliance_client_configuration.h"
#include "screens/social/profile/profile_avatar.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// Compares neighbours only, so the scores must already be sorted: 500, 500, 500, 200 gives 1, 1,
// 1, 4, but 900, 800, 900 would give 1, 2, 3. No scores give no ranks.
std::vector<int32_t> CompetitionRanks(std::span<const int32_t> scoresInOrder) {
    std::vector<int32_t> ranks;
    for (int32_t i = 0; i < std::ssize(scoresInOrder); i++) {
        // The test for i > 0 comes first because the first entry has neither a previous score nor
        // a rank in the list to repeat.
        ranks.push_back(i > 0 && scoresInOrder[i] == scoresInOrder[i - 1] ? ranks.back() : i + 1);
    }
    return ranks;
}

// The players must come in trophy order, since CompetitionRanks relies on it and the rows keep the
// order given.
LeaderboardRows MakeTrophyRows(const std::vector<LeaderboardPlayerData>& players, const RaidsConfiguration& raids,
                               const std::function<void(const std::string&)>& onClick) {
    std::vector<int32_t> scores;
    for (const auto& player : players) scores.push_back(player.Trophies);
    const std::vector<int32_t> ranks = CompetitionRanks(scores);
    LeaderboardRows rows;
    for (const LeaderboardPlayerData& player : players) {
        // One row is added per player, so rows.size() is still this player's index here. The
        // player is copied into the shared pointer, so the row does not depend on the lifetime of
        // the given list.
        LeaderboardItemConfig row{std::make_shared<LeaderboardPlayerData>(player), player.Alliance, ranks[rows.size()],
                                  onClick};
        // The last tier whose minimum is reached wins, so the tiers have to run from low to high.
        // With minimums 0, 1000 and 2000, a player with 1500 matches the first two and keeps the
        // second. If none matches, the id stays empty and the row hides its icon.
        for (const RaidTierConfiguration& tier : raids.RaidTiers.Values()) {
            if (tier.MinTrophies <= player.Trophies) row.RaidTierId = tier.Id;
        }
        rows.emplace_back(player.Id, std::move(row));
    }
    return rows;
}

AllianceLeaderboardRows MakeEventAllianceRows(const std::vector<EventLeaderboardAllianceData>& alliances,
                                              int32_t maxMembers, const std::function<void(int32_t)>& onClick) {
    AllianceLeaderboardRows rows;
    for (const EventLeaderboardAllianceData& alliance : alliances) {
        // Taken before the row is added, so the first alliance gets 0 + 1 = 1. Unlike the trophy
        // rows, equal scores do not share a rank: two leading alliances with 500 each get 1 and 2.
        const auto rank = static_cast<int32_t>(rows.size()) + 1;
        rows.emplace_back(std::to_string(alliance.Id), AllianceEntryConfig{.Data = alliance,
                                                                           .MaxMembers = maxMembers,
                                                                           .Rank = rank,
                                                                           .Score = alliance.CombinedScore,
                                                                           .IsEvent = true,
                                                                           .OnClick = onClick});
    }
    return rows;
}

COMPONENT_FIELDS(RankBadge) = {FIELD(_number), FIELD(_medals)};

void RankBadge::SetRank(int32_t rank) {
    // Rank 2 switches on _medals[1] and switches off the others, which also clears the medal of an
    // earlier rank. Rank 0 matches no medal.
    for (int32_t i = 0; i < std::ssize(_medals); i++) _medals[i]->SetActive(rank == i + 1);
    _number->SetText(rank < 1 ? "-" : std::to_string(rank));
}

// ---- players ----

COMPONENT_FIELDS(LeaderboardItemView) = {
    FIELD(_button), FIELD(_background),   FIELD(_tierIcon),     FIELD(_trophyCount),     FIELD(_trophiesText),
    FIELD(_rank),   FIELD(_name),         FIELD(_allianceName), FIELD(_level),           FIELD(_levelBadge),
    FIELD(_avatar), FIELD(_normalSprite), FIELD(_ownSprite),    INJECT(_serverConnector)};

void LeaderboardItemView::SetConfiguration(const LeaderboardItemConfig& config) {
    // Must precede the comparison with the own player id below, which reads the injected
    // _serverConnector.
    EnsureInjection();
    const PlayerData& player = Present(config.PlayerData);
    // Only a member row treats an empty name as someone who has left; in other rows the empty name
    // is shown as it is.
    const bool hasLeft = config.IsMember && player.Name.empty();
    // The handler and id are captured by value because the click comes after this call, when
    // config may be gone.
    _button->OnClick = [onClick = config.OnClick, id = player.Id] { Fire(onClick, id); };
    _background->SetSprite(player.Id == _serverConnector->PlayerId() ? _ownSprite : _normalSprite);
    _rank->SetRank(config.RankingPosition);
    if (_tierIcon) {
        _tierIcon->Owner().SetActive(!config.RaidTierId.empty());
        if (!config.RaidTierId.empty()) _tierIcon->SetSprite(CommonIcons::GetRaidTierIcon(config.RaidTierId));
    }
    _levelBadge->SetActive(!hasLeft);
    _level->SetText(std::to_string(player.XpLevel));
    _name->SetKey(hasLeft ? TextKey("alliance.exmember") : TextKey::Literal(DisableMarkup(player.Name)));
    _allianceName->Owner().SetActive(config.Alliance.has_value());
    if (config.Alliance) _allianceName->SetText(DisableMarkup(config.Alliance->Name));
    _avatar->Configure(player);
    _avatar->InScrollableList = true;
    // Tapping the avatar does the same as tapping the row. The handler is copied, so the button's
    // must be set before this.
    _avatar->OnClick = _button->OnClick;
    ShowScore(config);
}

// The first flag set decides, in the order event, member, tournament. The flag must match the real
// type behind PlayerData, because a dynamic_cast to a reference throws std::bad_cast on a
// mismatch. A row without flags needs no derived type and shows Trophies.
void LeaderboardItemView::ShowScore(const LeaderboardItemConfig& config) {
    const PlayerData& player = *config.PlayerData;
    const auto show = [this](ResourceType icon, std::string number) {
        SetTrophies(icon, TextKey::Literal(std::move(number)));
    };
    if (config.IsEvent) {
        show(ResourceType::Trophies,
             Language::FormattedBigNumber(dynamic_cast<const EventLeaderboardPlayerData&>(player).Score));
    } else if (config.IsMember) {
        show(ResourceType::Trophies,
             Language::FormattedBigNumber(dynamic_cast<const EventLeaderboardAllianceMember&>(player).Score));
    } else if (config.IsTournament) {
        show(ResourceType::PvpEventBounty,
             Language::ShortenedNumberLonger(dynamic_cast<const EventLeaderboardPlayerData&>(player).Score));
    } else {
        show(ResourceType::Trophies, Language::ShortenedNumber(player.Trophies));
    }
}

void LeaderboardItemView::SetTrophies(ResourceType resourceType, const TextKey& text) {
    // A template without a trophy counter shows the plain text, and the resource type is then not
    // used.
    _trophyCount ? _trophyCount->Configure(resourceType, text) : _trophiesText->SetKey(text);
}

// ---- alliances ----

COMPONENT_FIELDS(AlliancesLeaderboardEntry) = {FIELD(_banner), FIELD(_rank),       FIELD(_name),   FIELD(_leader),
                                               FIELD(_score),  FIELD(_viewButton), FIELD(_country)};

void AlliancesLeaderboardEntry::SetConfiguration(const AllianceEntryConfig& config) {
    const AllianceData& alliance = config.Data;
    _banner->Initialize(alliance);
    _name->SetText(DisableMarkup(alliance.Name));
    if (_rank) _rank->SetRank(config.Rank);
    _leader->SetFormatKey("alliance.leader_entry", L(DisableMarkup(alliance.LeaderName)));
    // Event scores go through the big number formatting, other scores are written as bare digits.
    _score->SetText(config.IsEvent ? Language::FormattedBigNumber(config.Score) : std::to_string(config.Score));
    _viewButton->OnClick = [onClick = config.OnClick, id = alliance.Id] { Fire(onClick, id); };
    _country->SetSprite(AllianceClientConfiguration::Get().GetAllianceCountryFlag(alliance.Language));
}

}  // namespace morvik
