#pragma once

#include <string>
#include <vector>

#include "screens/summons/summon_screen.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

namespace engine {
class ScrollView;
}
enum class ScheduledLotteryType : int32_t;
class ActivityLayout;
class SummonSelectionActivity;
class SummonSelectionItemView;

// The list is made anew each time it is shown, and when one of its countdowns has run out.
class SummonSelectionViewController : public engine::Component {
public:
    void Prepare(SummonSelectionActivity& activity);
    engine::Transform& GetLotteryButton(const std::string& lotteryId) const;
    void ScrollToTop() { ScrollTo(1); }
    void ScrollToBottom() { ScrollTo(0); }
    void ScrollToFreeSummon();  // to the top without one
    void Rebuild();
    void OnFrame() override;

protected:
    void OnEnabled() override { Rebuild(); }
    void OnDisabled() override { _content->DestroyChildren(); }

private:
    void InstantiateBanner();
    void ScrollTo(float position);

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<engine::ScrollView> _scroll;
    engine::Handle<engine::Object> _content;
    TemplateRef _entryTemplate, _heroAndWeaponBannerTemplate, _heroBannerTemplate;

    engine::Handle<SummonSelectionActivity> _activity;
    ClientDataTable<engine::Handle<SummonSelectionItemView>> _lotteryIdToSelectionItem;

    COMPONENT(SummonSelectionViewController, engine::Component)
};

// All summons that are on. Listing them starts the periods that are due; chests that ended ones have left are paid out.
class SummonSelectionActivity : public SummonScreen, public ITutorialHandler {
public:
    std::string Name() const override { return "SummonSelection"; }
    bool IsFullScreen() const override { return true; }

    void Enter() override;
    void Resume() override { CollectChestsSoon(); }
    void Leave() override;
    void TakeNewRules() override {
        if (_view->IsActive()) _view->Rebuild();
    }
    void CheckTutorials() override;

    std::vector<std::string> GetLotteryProducts();  // their ids, from the top
    void OpenLotteryViewIfPossible(const std::string& productId);

private:
    const LotteryProductDefinition& GetActiveHeroLotteryProduct();
    std::vector<std::string> GetRotatingLotteryProducts();
    void StartIfDue(ScheduledLotteryType type);
    void CollectChestsSoon();
    void CollectUnclaimedLotteryChestsIfNeeded();

    engine::Handle<SummonSelectionViewController> _view;
    Subscription _chestExpired;

    COMPONENT(SummonSelectionActivity, SummonScreen)
};

}  // namespace morvik
