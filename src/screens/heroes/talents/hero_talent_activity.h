#pragma once

#include "rules/model/heroes/owned_hero.h"
#include "ui/stack/activity.h"

namespace morvik {

class GameProgress;
class HeroTalentViewController;
class TalentTreeNodeConfiguration;

enum class TalentNodeState : int32_t { Owned, Reachable, SiblingOwned, Unreachable };

TalentNodeState GetTalentNodeState(const TalentTreeNodeConfiguration& node, const TalentNodeIds& unlocked);

// The talent tree of a hero. Each node is paid for as it is learned; a costume can only look.
class HeroTalentActivity : public Activity, public ITutorialHandler {
public:
    std::string Name() const override { return "HeroTalent"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(std::string ownedHeroId, OptionalCostumeId costumeId);
    void Leave() override;
    void CheckTutorials() override;

    const GameProgress& Progress() const;
    const HeroDefinition& Hero() const;  // valid until the next operation
    const HeroConfiguration& HeroConfig() const;
    TalentNodeState NodeState(int32_t nodeId) const;

    void OnTalentNodeClicked(int32_t nodeId, engine::Transform& rect);
    void ShowTalentResetDialog();
    void ShowEmblemsInfo(engine::Transform& anchor);
    void OpenHeroInfo();

private:
    void ShowNodeInfo(int32_t nodeId, engine::Transform& rect);
    engine::Object& MakeNodeTooltip(int32_t nodeId);
    void OnTooltipButtonClicked(int32_t nodeId);
    void AddNode(int32_t newNode);
    void OnTreeChangeApplied(bool increase);

    engine::Handle<HeroTalentViewController> _view;
    std::string _ownedHeroId;
    OptionalCostumeId _costumeId;

    COMPONENT(HeroTalentActivity, Activity)
};

}  // namespace morvik
