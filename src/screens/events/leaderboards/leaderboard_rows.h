#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "rules/events/leaderboard_alliance_data.h"
#include "rules/events/leaderboard_player_data.h"
#include "rules/state/resource_type.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

namespace engine {
class Image;
}
class AllianceBanner;
class CustomButton;
class ProfileAvatar;
class RaidsConfiguration;
class ResourceCount;
class ServerConnector;
class StyledText;
class TextKey;
struct AllianceEntryConfig;

struct LeaderboardItemConfig {
    // Of a row with a score an EventLeaderboardPlayerData; of a member's an EventLeaderboardAllianceMember.
    std::shared_ptr<const morvik::PlayerData> PlayerData;
    std::optional<AllianceSummary> Alliance;
    int32_t RankingPosition = 0;  // below 1: "-"
    std::function<void(const std::string& playerId)> OnClick;
    bool IsEvent = false;
    bool IsMember = false;  // without a name he has left
    bool IsTournament = false;
    std::string RaidTierId;  // may be empty
};

using LeaderboardRows = std::vector<std::pair<std::string, LeaderboardItemConfig>>;
using AllianceLeaderboardRows = std::vector<std::pair<std::string, AllianceEntryConfig>>;

// Equal scores share a rank: 900, 800, 800, 700 give 1, 2, 2, 4.
std::vector<int32_t> CompetitionRanks(std::span<const int32_t> scoresInOrder);

// With shared ranks and raid tiers.
LeaderboardRows MakeTrophyRows(const std::vector<LeaderboardPlayerData>& players, const RaidsConfiguration& raids,
                               const std::function<void(const std::string& playerId)>& onClick);
// Of an alliance event or the hex map, ranked as they come.
AllianceLeaderboardRows MakeEventAllianceRows(const std::vector<EventLeaderboardAllianceData>& alliances,
                                              int32_t maxMembers,
                                              const std::function<void(int32_t allianceId)>& onClick);

// A medal for the first three, else the number: "templates/events/rank".
class RankBadge : public engine::Component {
public:
    void SetRank(int32_t rank);

private:
    engine::Handle<StyledText> _number;
    std::vector<engine::Handle<engine::Object>> _medals;

    COMPONENT(RankBadge, engine::Component)
};

// One player of a board: "templates/events/leaderboard_row". The own row has another colour.
class LeaderboardItemView : public ZorBehaviour, public IScrollListItem<LeaderboardItemConfig> {
public:
    int32_t Spacing() const override { return 20; }
    int32_t Height(const LeaderboardItemConfig&) override { return 130; }
    void SetConfiguration(const LeaderboardItemConfig& config) override;

protected:
    virtual void SetTrophies(ResourceType resourceType, const TextKey& text);

private:
    void ShowScore(const LeaderboardItemConfig& config);

    engine::Handle<CustomButton> _button;
    engine::Handle<engine::Image> _background, _tierIcon;  // a template may lack the tier ...
    engine::Handle<ResourceCount> _trophyCount;            // ... and has one of these two
    engine::Handle<StyledText> _trophiesText;
    engine::Handle<RankBadge> _rank;
    engine::Handle<StyledText> _name, _allianceName, _level;
    engine::Handle<engine::Object> _levelBadge;
    engine::Handle<ProfileAvatar> _avatar;
    SpriteRef _normalSprite, _ownSprite;
    engine::Handle<ServerConnector> _serverConnector;

    COMPONENT(LeaderboardItemView, ZorBehaviour)
};

// One alliance of a board: "templates/events/alliance_row".
class AlliancesLeaderboardEntry : public engine::Component, public IScrollListItem<AllianceEntryConfig> {
public:
    int32_t Spacing() const override { return 30; }
    int32_t Height(const AllianceEntryConfig&) override { return 120; }
    void SetConfiguration(const AllianceEntryConfig& config) override;

private:
    engine::Handle<AllianceBanner> _banner;
    engine::Handle<RankBadge> _rank;  // may be none
    engine::Handle<StyledText> _name, _leader, _score;
    engine::Handle<CustomButton> _viewButton;
    engine::Handle<engine::Image> _country;

    COMPONENT(AlliancesLeaderboardEntry, engine::Component)
};

}  // namespace morvik
