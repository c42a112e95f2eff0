/*
 * Three dialogs take a player from looking at an alliance to asking for a place in it or entering
 * it. Data comes in through a public configuring or updating call and goes into widgets that are
 * held by handle, while the joining calls stay private to the dialogs that offer them. The
 * inspecting dialog keeps a subscription that lasts no longer than it is enabled. The advertising
 * dialog stores a list with an index into it, so the list can arrive later than the rest of its
 * content.
 */
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "rules/social/alliance/alliance_data.h"
#include "rules/social/alliance/alliance_member.h"
#include "ui/stack/dialogs/abstract_dialog.h"

// The dialogs that lead a player into an alliance.

namespace morvik {

class ActivityManager;
class AllianceBanner;
class AllianceHeader;
class AllianceManager;
class AllianceMembersList;
class CustomButton;
class StyledText;
class TextKey;
class ZorInputField;

// Any alliance with its members, and the way in.
class InspectAllianceDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "InspectAlliance"; }

    void ShowSearchingPlayerView(bool show);
    void ConfigureContent(const AllianceData& alliance, const std::vector<AllianceMember>& members,
                          std::function<void(const AllianceMember&)> onClickMember, bool showWarEnergies, bool isAlly);

protected:
    void OnEnabled() override;
    // Ends the subscription with the dialog's visible life, so a later change of alliance does not
    // call into a disabled dialog.
    void OnDisabled() override { _allianceChanges.Cancel(); }

private:
    void ShowAlliance(const AllianceData& alliance);
    void LookAgain();
    void ShowWarEnergies(bool isAlly);
    void ConfigureJoinButtons();
    void ShowJoining(bool joining);
    // An empty result means that nothing stands in the way; otherwise it holds the text for the
    // reason.
    std::optional<TextKey> Obstacle() const;  // why the player cannot join
    void Join();
    void RequestJoin();

    engine::Handle<AllianceHeader> _header;
    engine::Handle<AllianceMembersList> _membersList;
    engine::Handle<GenericButton> _joinButton, _requestJoinButton, _okButton;
    engine::Handle<StyledText> _warEnergies;
    engine::Handle<engine::Object> _joinButtons, _loadingObjects, _foundObjects, _joiningIndicator;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<AllianceManager> _allianceManager;
    // Held by value, so the dialog does not depend on how long the caller's alliance lives.
    AllianceData _alliance;
    Subscription _allianceChanges;

    COMPONENT(InspectAllianceDialog, AbstractDialog)
};

class AllianceRequestJoinDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "AllianceRequestJoin"; }

    void ConfigureContent(const AllianceData& alliance);
    std::string RequestMessage() const;  // the placeholder when nothing was typed

private:
    engine::Handle<AllianceBanner> _banner;
    engine::Handle<StyledText> _allianceName;
    engine::Handle<ZorInputField> _message;

    COMPONENT(AllianceRequestJoinDialog, AbstractDialog)
};

// One recommended alliance, and the rewards for joining a first one. It waits until its opener hands it the list.
class JoinAllianceAdvertDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "JoinAllianceAdvertDialog"; }
    void Resume() override;

    void Configure();
    // The list comes by value, so an opener that is done with its own can move it in.
    void UpdateAlliances(std::vector<AllianceData> alliances);
    void UpdateRecommendedAlliancesList(std::vector<AllianceData> alliances);  // without showing one

private:
    void ShowRewards();
    // A pointer leaves room for null when there is nothing to show. One into the stored list would
    // dangle once that list is replaced, so use it before the next update.
    const AllianceData* NextAlliance();
    void UpdateAlliance();
    Routine FetchAlliancesWithDelay();
    void Join(const AllianceData& alliance);

    engine::Handle<CustomButton> _allianceViewButton, _rewardsInfoButton;
    engine::Handle<GenericButton> _joinAllianceButton, _findNewAllianceButton;
    engine::Handle<engine::Object> _allianceInfoContainer, _fetchingAllianceIndicator, _joiningAllianceIndicator,
        _rewardsParent;
    engine::Handle<AllianceBanner> _banner;
    engine::Handle<StyledText> _allianceName, _description;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<AllianceManager> _allianceManager;
    // The optional tells a list that has not come yet from one that came empty.
    std::optional<std::vector<AllianceData>> _recommendedAlliances;
    size_t _currentAllianceIndex = 0;  // the next to show
    bool _requestAnswered = false;

    COMPONENT(JoinAllianceAdvertDialog, AbstractDialog)
};

}  // namespace morvik
