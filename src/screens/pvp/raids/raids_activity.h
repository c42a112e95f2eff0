#pragma once

#include "ui/stack/activity.h"

namespace morvik {

enum class TabType : int32_t;
class GameProgress;
class RaidsViewController;
class TeamDefinition;

// The way into raids and into the tournament, a tab for each.
class RaidsActivity : public Activity {
public:
    std::string Name() const override { return "Raids"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(TabType initialTab);
    void Enter() override;
    void Resume() override;
    void Leave() override;

    void FindOpponent();
    void ConfirmDisablePvpShield();
    void EditTeam(int32_t initialMemberIndex);

    void FindPvpEventOpponent();
    void EditTeamTournament(int32_t initialMemberIndex);
    void RegisterToRaidTournament();
    void ContinueRaidTournament();
    int64_t SecondsToNextPvpEventPhase();
    int64_t SecondsToNextPvpEventRegistrationPhase();  // -1 when none is scheduled

    // Not before the last season's rewards and all raids have been taken over.
    static bool CanStartRaidSeason(ActivityManager& manager);

private:
    const GameProgress& Progress();
    void FollowSeasons();
    bool RefusesRegistration();  // and tells why
    void SendRaidTournamentRegistration(const TeamDefinition& bestTeam);

    engine::Handle<RaidsViewController> _view;
    Subscription _tick;
    COMPONENT(RaidsActivity, Activity)
};

}  // namespace morvik
