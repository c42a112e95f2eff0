#pragma once

#include "screens/social/alliance/alliance_panels.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class AllianceManager;
class AllianceWarScoreSlider;
class WarChestProgressBar;

// The war tab of the alliance screen: the war that is on, or when the next one comes, and the war chest.
class AllianceWarPanel : public CompositeView, public IAllianceWarPanel {
public:
    void Prepare(AllianceActivity& activity) override;
    void UpdateWarTab() override;
    void UpdateWarInfo() override;
    void UpdateWarChest() override;
    void OnTickUpdate(bool canCollectChest) override;
    engine::Transform& WarButton() override { return Part("Current/Battlefield").Transform(); }
    engine::Transform& WarRuleInfoButton() override { return Part("Current/Rule").Transform(); }

private:
    AllianceManager& Alliances() const;
    bool IsPrepared() const;  // the player has been shown how a defense is set up
    void UpdateNextWar();
    void UpdateWarAlliancesPoints();
    void UpdateWarTimer();
    void UpdateWarMessage();
    void OnWarChestClicked();
    void ExplainWarChest();
    void OnParticipationClicked();

    engine::Handle<AllianceWarScoreSlider> _scoreSlider;
    engine::Handle<WarChestProgressBar> _warChest;
    engine::Handle<AllianceActivity> _activity;
    float _timeLeftDefaultX = 0;

    COMPONENT(AllianceWarPanel, CompositeView)
};

}  // namespace morvik
