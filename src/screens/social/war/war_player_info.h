/*
 * Declares the two halves of the pop-up about a war participant: a view that lays out the data and
 * an activity that handles navigation. The activity creates the view in its Prepare and passes
 * itself along, and the view keeps it as a handle for its taps. Prepare has to come before Enter,
 * which already uses the view.
 */
#pragma once

#include <string>

#include "client/alliance/alliance_manager.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class AllianceMembershipSummary;
class AllianceWarPlayer;
class AllianceWarPlayerInfoActivity;
class AllianceWarTeamMember;
class HeroDefinition;
class WeaponDefinition;

class AllianceWarPlayerInfoViewController : public CompositeView {
public:
    void Prepare(AllianceWarPlayerInfoActivity& activity, const AllianceWarPlayer& player,
                 const AllianceMembershipSummary& membership, bool isAlly);
    void Reveal();

protected:
    // Part names are looked up below the content object, so a path such as Profile/Name starts
    // there and not at the view itself.
    engine::Object& PartsRoot() override { return *_content; }

private:
    void ShowProfile(const AllianceWarPlayer& player, const AllianceMembershipSummary& membership, bool isAlly);
    void ShowTeam(const AllianceWarPlayer& player);
    void ShowMember(engine::Object& place, const AllianceWarTeamMember& member);

    // The class keyword declares DialogFrame on the spot, so this header needs no include for it.
    engine::Handle<class DialogFrame> _dialogFrame;
    engine::Handle<engine::Object> _content;
    Color _allyColor, _enemyColor;
    engine::Handle<AllianceWarPlayerInfoActivity> _activity;

    COMPONENT(AllianceWarPlayerInfoViewController, CompositeView)
};

// A player of the war: who he is, what beating him is worth, and his defense as it stands.
class AllianceWarPlayerInfoActivity : public Activity {
public:
    std::string Name() const override { return "AllianceWarPlayerInfo"; }
    bool IsFullScreen() const override { return false; }

    void Prepare(const AllianceWarPlayer& player, const AllianceMembershipSummary& membership, bool isAlly);
    void Enter() override;
    void GoBack();
    void ShowHeroInformation(const HeroDefinition& hero);
    void ShowWeaponInformation(const WeaponDefinition& weapon);
    // Read-only access for the view, which takes the battle points and the victory bonus from
    // here.
    const AllianceManager& Alliances() const { return *_allianceManager; }

private:
    engine::Handle<AllianceManager> _allianceManager;
    engine::Handle<AllianceWarPlayerInfoViewController> _view;

    COMPONENT(AllianceWarPlayerInfoActivity, Activity)
};

}  // namespace morvik
