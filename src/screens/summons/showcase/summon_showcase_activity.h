#pragma once

#include <functional>
#include <memory>
#include <string>

#include "screens/summons/summon_screen.h"

namespace morvik {

class SummonShowcaseViewController;
class VideoAdsManager;
struct ViewAdInfo;

// One summon before the player draws from it: what it can give, what it costs, and the way to its bonus chest.
class SummonShowcaseActivity : public SummonScreen, public ITutorialHandler {
public:
    std::string Name() const override { return "SummonShowcase"; }
    bool IsFullScreen() const override { return true; }
    morvik::PlaylistType Playlist() const override { return morvik::PlaylistType::Menu; }

    void Prepare(const LotteryProductDefinition& productDefinition);
    void Enter() override;
    void Suspend(bool isVisible) override;
    void Resume() override;
    void Leave() override;
    void TakeNewRules() override;
    void CheckTutorials() override;

    const LotteryProductDefinition& Product() { return GetShopLotteryProduct(_productId); }
    bool WatchingAd() const;

    void TryDrawLottery(const std::string& lotteryProductId, bool useTokensIfAvailable,
                        std::shared_ptr<const ViewAdInfo> viewedAd = {});
    void TryShowAdAndDrawLottery(const std::string& lotteryProductId);
    void ShowOddsInfo(engine::Transform& anchor);
    void OnChestClicked(engine::Transform& target, std::function<void()> onClickResultShown);

private:
    bool CheckDraw(const std::string& lotteryProductId, bool useTokensIfAvailable,
                   bool viewedAd);  // tells of missing gems
    TextKey MonthlyBonusOdds();     // empty without such a draw

    engine::Handle<VideoAdsManager> _videoAdsManager;
    engine::Handle<SummonShowcaseViewController> _view;
    std::string _productId;

    COMPONENT(SummonShowcaseActivity, SummonScreen)
};

}  // namespace morvik
