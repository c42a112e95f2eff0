/*
 * Puts an alliance and its members on screen. Data comes in as AllianceData and AllianceMember
 * values through the Show, Populate and SetConfiguration calls and is spread over handles to child
 * widgets. Clicks go back out through the std::function callbacks that come with the data. The two
 * kinds of row are items of scrolling lists and take one config struct each, while the choices
 * form also writes data back into an alliance.
 */
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "rules/social/alliance/alliance_data.h"
#include "rules/social/alliance/alliance_member.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/pooled_scroll.h"

// The parts that the alliance screen shares with its dialogs and with other screens.

namespace morvik {

namespace engine {
class Image;
}
class ActivityManager;
class AllianceBanner;
class AllianceBannerCreator;
class AllianceManager;
class CustomButton;
class ProfileAvatar;
class StyledText;
class TextArrowSelector;

// Given with their underlying type, the enums can be taken by value here without their headers.
// The type has to match the full definitions, or code that sees both doesn't compile.
enum class AllianceRank : int32_t;
enum class TextColor : int32_t;

TextColor ColorOfRank(AllianceRank rank);  // a member's is dark, and wants a light ground

// An alliance's description, as it was typed and in its own direction.
void ShowAllianceDescription(StyledText& label, const AllianceData& alliance);

// Banner, country, name, description and numbers: "templates/alliance/header".
class AllianceHeader : public ZorBehaviour {
public:
    void Show(const AllianceData& alliance);

private:
    engine::Handle<AllianceBanner> _banner;
    engine::Handle<engine::Image> _country;
    engine::Handle<StyledText> _name, _description, _leader, _members, _type, _trophiesRequirement, _score;
    engine::Handle<CustomButton> _countryButton, _scoreInfoButton;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<AllianceManager> _allianceManager;

    COMPONENT(AllianceHeader, ZorBehaviour)
};

// What is chosen and not typed when an alliance is founded or changed: type, trophies, country and banner.
class AllianceChoicesForm : public engine::Component {
public:
    // Counted from 0, the 21 steps of 200 run from 0 to 20 * 200 = 4000 trophies.
    static constexpr int32_t RequiredTrophiesSteps = 21, RequiredTrophiesStepSize = 200;

    void Show(const AllianceData& alliance);
    // Writes into an alliance that the caller already has, where Show only reads one.
    void CopyInto(AllianceData& alliance) const;

private:
    engine::Handle<TextArrowSelector> _typeSelector, _requiredTrophiesSelector, _countrySelector;
    engine::Handle<AllianceBannerCreator> _bannerCreator;

    COMPONENT(AllianceChoicesForm, engine::Component)
};

// ---- lists of alliances ----

struct AllianceEntryConfig {
    AllianceData Data;  // its banner and country follow from it
    int32_t MaxMembers = 0;
    bool ShowJoinButton = false;

    // Of rankings.
    int32_t Rank = 0;
    int32_t Score = 0;
    bool IsEvent = false;
    // Gets only the id, so whoever handles the click has to find the rest of the alliance by it.
    std::function<void(int32_t allianceId)> OnClick;
};

// "templates/alliance/alliance_entry"
class AlliancesListEntry : public engine::Component, public IScrollListItem<AllianceEntryConfig> {
public:
    int32_t Spacing() const override { return 24; }
    // The same for each configuration, so nothing in an alliance, such as a long name, makes its
    // row higher.
    int32_t Height(const AllianceEntryConfig&) override { return 235; }
    // The entry has no field that keeps the configuration, so what a later click needs has to be
    // captured here.
    void SetConfiguration(const AllianceEntryConfig& config) override;

    void SetViewButtonAction(std::function<void()> action);  // of the join button too
    CustomButton& ScoreInfoButton() const;

private:
    engine::Handle<AllianceBanner> _banner;
    engine::Handle<engine::Image> _country;
    engine::Handle<StyledText> _name, _leader, _members, _type, _score, _trophies;
    engine::Handle<CustomButton> _viewButton, _joinButton, _scoreInfoButton;

    COMPONENT(AlliancesListEntry, engine::Component)
};

// ---- lists of members ----

enum class AllianceMembersSorting { ByTrophies, ByRank };

// Holds the member by value, so a configuration stays whole when the vector its member came from
// is sorted or replaced.
struct AllianceMemberConfig {
    AllianceMember Data;
    int32_t Position = 0;  // from 1
    bool ShowOnlineStatus = false;
    std::function<void(const AllianceMember&)> OnClick;
};

class AllianceMemberEntry : public engine::Component, public IScrollListItem<AllianceMemberConfig> {
public:
    int32_t Spacing() const override { return 10; }
    int32_t Height(const AllianceMemberConfig&) override { return 105; }
    void SetConfiguration(const AllianceMemberConfig& config) override;

private:
    engine::Handle<CustomButton> _button;
    engine::Handle<ProfileAvatar> _avatar;
    engine::Handle<StyledText> _position, _name, _rank, _score, _xpLevel;
    engine::Handle<engine::Image> _playerActive;

    COMPONENT(AllianceMemberEntry, engine::Component)
};

// "templates/alliance/members_list"
class AllianceMembersList : public engine::Component {
public:
    using OnClickMember = std::function<void(const AllianceMember&)>;

    void ShowWaitingIndicator();
    void Populate(std::vector<AllianceMember> members, OnClickMember onClickMember, bool ownAlliance);  // by trophies
    // Takes neither members nor a callback: it relies on those kept from the other Populate, so
    // that one has to come first.
    void Populate(AllianceMembersSorting sorting, bool ownAlliance);
    void RefreshOnlineStatus(const std::string& playerId, bool online);
    void OnFrame() override;

    // Sorts the caller's vector in place and, being static, touches no list that is on screen.
    static void Sort(std::vector<AllianceMember>& members, AllianceMembersSorting sorting);

private:
    using Rows = PooledScroll<AllianceMemberConfig, AllianceMemberEntry>;
    Rows::Configurations MakeRows() const;

    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<engine::Object> _waitingIndicator;
    TemplateRef _rowTemplate;
    // Null until it is first made, so code that runs each frame has to reckon with that.
    std::unique_ptr<Rows> _pooledScroll;
    std::vector<AllianceMember> _members;
    OnClickMember _onClickMember;
    bool _ownAlliance = false;

    COMPONENT(AllianceMembersList, engine::Component)
};

}  // namespace morvik
