#pragma once

#include <memory>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "screens/summons/summon_screen.h"

namespace morvik {

enum class AdNetworkId : int32_t;
class SummonViewController;
struct SummonAnimationClientData;

// The advert that was watched for a summon.
struct ViewAdInfo {
    AdNetworkId NetworkId{};
};

enum class SummonType { Tutorial, Free, Paid, Ad };

// Draws a summon and reveals what it gave; the claim screen follows. Whoever opens it has checked that it can be paid.
// Left before the server's seed has come, the draw still arrives, as a pending operation.
class SummonActivity : public SummonScreen {
public:
    std::string Name() const override { return "Summon"; }
    bool IsFullScreen() const override { return true; }
    morvik::PlaylistType Playlist() const override { return morvik::PlaylistType::None; }

    void Prepare(std::string lotteryProductId, bool useTokensIfAvailable, std::shared_ptr<const ViewAdInfo> viewedAd);
    void Enter() override;
    void Resume() override;
    bool HandleBackAction() override;

    const SummonAnimationClientData& AnimationClientData();
    bool IsRevealing() const { return Status != ActivityStatus::Inactive && !_animationFinished; }
    bool IsClaimedHere() const;  // a single draw, unless a tutorial waits for the claim screen
    void OnAnimationFinished();

private:
    SummonType GetSummonType();
    void Draw();
    void DrawForTutorial();
    void BeginSummon(std::vector<EntityIdWithAmount> entities);

    engine::Handle<SummonViewController> _view;
    std::string _lotteryProductId;
    bool _useTokensIfAvailable = false;
    std::shared_ptr<const ViewAdInfo> _viewedAd;
    std::vector<EntityIdWithAmount> _entities;
    bool _animationFinished = false;
    double _activityStartTime = 0;

    COMPONENT(SummonActivity, SummonScreen)
};

}  // namespace morvik
