/*
 * Declares the activity behind the talent tree, which holds the rules for viewing, learning and
 * resetting nodes and leaves the drawing to its view, along with the node states both work with.
 */
#pragma once

#include "core/support/event.h"
#include "rules/model/heroes/owned_hero.h"
#include "screens/heroes/upgrade/owned_hero_activity.h"

namespace morvik {

class HeroTalentViewController;
class TalentTreeNodeConfiguration;

// SiblingOwned means that the other branch was taken, which blocks the node even if a parent is
// owned.
enum class TalentNodeState : int32_t { Owned, Reachable, SiblingOwned, Unreachable };

TalentNodeState GetTalentNodeState(const TalentTreeNodeConfiguration& node, const TalentNodeIds& unlocked);

// The talent tree of a hero. Each node is paid for as it is learned; a costume can only look.
class HeroTalentActivity : public OwnedHeroActivity {
public:
    std::string Name() const override { return "HeroTalent"; }

    void Prepare(std::string ownedHeroId, OptionalCostumeId costumeId);
    void Leave() override;

    // Computed afresh on each call, so do not keep the result across a change of progress.
    TalentNodeState NodeState(int32_t nodeId) const;

    void OnTalentNodeClicked(int32_t nodeId, engine::Transform& rect);
    void ShowTalentResetDialog();
    void ShowEmblemsInfo(engine::Transform& anchor);
    void OpenHeroInfo();

protected:
    void ShowTutorialStep(const std::string& stepId) override;

private:
    void ShowNodeInfo(int32_t nodeId, engine::Transform& rect);
    engine::Object& MakeNodeTooltip(int32_t nodeId);
    void OnTooltipButtonClicked(int32_t nodeId);
    void AddNode(int32_t newNode);
    void OnTreeChangeApplied(bool increase);

    engine::Handle<HeroTalentViewController> _view;
    // Its callback uses this activity and _view, so Leave() releases it.
    Subscription _costumeChanges;

    COMPONENT(HeroTalentActivity, OwnedHeroActivity)
};

}  // namespace morvik
