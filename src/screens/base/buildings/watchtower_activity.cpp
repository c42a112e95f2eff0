/*
 * Fills and refreshes the full-screen view of the base's watchtower. Enter creates the view,
 * writes what stays fixed during a visit (outposts, bonus, picture, raid log) and calls
 * UpdateStock, which runs again on each progress tick and after a collection to renew level, bars,
 * button and countdown. No member holds the tower's state: Tower looks it up in the current
 * progress on each call. Leave cancels the tick that Enter subscribed.
 */
#include "screens/base/buildings/watchtower_activity.h"

#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/pvp/raids_history.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/social/profile/openers.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(WatchtowerResourceBar) = {FIELD(ResourceType), FIELD(AnimationTarget), FIELD(_displayType),
                                           FIELD(_slider),      FIELD(_label),          FIELD(_hourly)};
COMPONENT_FIELDS(WatchtowerViewController) = {
    FIELD(Layout),      FIELD(Picture),       FIELD(LevelText), FIELD(OutpostsAmount), FIELD(ProductionIncrease),
    FIELD(CollectTime), FIELD(CollectButton), FIELD(FoodBar),   FIELD(IronBar),        FIELD(_raidLogScroll),
    FIELD(_noRaidLog),  FIELD(_rowTemplate),
};
// Lists no fields, since Enter sets both members: _view through InstantiateView and _tick through
// the subscription.
COMPONENT_FIELDS(WatchtowerActivity) = {};

void WatchtowerResourceBar::UpdateResource(const WatchtowerState& tower) {
    // Capacity and hourly rate depend on the tower's level, so they are read again together with
    // the stock.
    const int32_t stock = tower.GetProducedAmount(ResourceType),
                  capacity = tower.GetProductionCapacity(ResourceType, tower.Level);
    ShowAmountOnBar(*_label, *_slider, _displayType, stock, capacity);
    _hourly->Configure(ResourceType, tower.GetProductionSpeed(ResourceType, tower.Level));
}

// Builds a new list, newest raid first, by walking the history backwards and stopping after 50
// rows. With 120 results it makes rows for the indices 119 down to 70, each keyed by its index.
// The counter stays one above the index it reads, so an unsigned value can run down to 0 and an
// empty history gives no rows.
void WatchtowerViewController::ShowRaids(const std::vector<std::shared_ptr<const RaidResult>>& oldestFirst,
                                         const std::function<void(const std::string&)>& onClick) {
    constexpr size_t MostShown = 50;
    RaidResultList::Configurations rows;
    for (size_t i = oldestFirst.size(); i > 0 && rows.size() < MostShown; i--)
        rows.push_back({std::to_string(i - 1), {oldestFirst[i - 1], onClick}});
    _pooledScroll =
        std::make_shared<RaidResultList>(rows, _rowTemplate->Root(), *_raidLogScroll, *_raidLogScroll->Content);
    _noRaidLog->SetActive(rows.empty());
}

void WatchtowerViewController::OnFrame() {
    // The list does not exist until ShowRaids has run.
    if (_pooledScroll) _pooledScroll->Update();
}

void StartWatchtower(ActivityManager& screens) { screens.PushActivity(screens.Screen<WatchtowerActivity>()); }

const WatchtowerState& WatchtowerActivity::Tower() {
    const WatchtowerState* const tower = Manager().ProgressManager().CurrentProgress().Base->GetWatchtower();
    // Opening this screen without a watchtower in the base is a programming error, so callers get
    // a reference and need no null check.
    GLH::Assert(tower != nullptr);
    return *tower;
}

void WatchtowerActivity::Enter() {
    InstantiateView(_view);
    const GameProgress& progress = Manager().ProgressManager().CurrentProgress();
    const int32_t outposts = progress.Map->OwnedOutpostsCount;
    _view->Layout->SetCloseButtonAction([this] { Close(); });
    _view->CollectButton->OnClick = [this] { CollectResources(); };
    _view->OutpostsAmount->SetKey("common.amount.highlighted", outposts);
    // The contribution is in thousandths and the text wants whole percent, so adding 5 before the
    // division rounds half up. With 25 per outpost and 3 outposts, (75 + 5) / 10 gives 8 for 7.5
    // percent.
    const int32_t percent = (progress.Config->Base->OutpostContributionPerMil * outposts + 5) / 10;
    _view->ProductionIncrease->SetKey(outposts > 0 ? TextKey("watchtower.productionincrease", percent)
                                                   : TextKey("watchtower.nooutposts"));
    _view->Picture->SetSprite(
        Manager().Screen<BaseActivity>().GetBuildingSprite(Tower().TypeOfBuilding(), Tower().Level));
    _view->ShowRaids(progress.RaidsHistory->GetAllResults(),
                     [this](const std::string& playerId) { StartPlayerInfoActivity(Manager(), playerId); });
    // Without this call the level, bars and button would stay unset until the first tick.
    UpdateStock();
    Activity::Enter();
    _tick = Manager().ProgressManager().OnTick.Subscribe([this] { UpdateStock(); });
}

void WatchtowerActivity::Leave() {
    Activity::Leave();
    // The callback captures this screen, so it must not run once the screen has been left.
    _tick.Cancel();
}

void WatchtowerActivity::UpdateStock() {
    const WatchtowerState& tower = Tower();
    const bool ready = tower.IsReadyToCollect();
    _view->LevelText->SetKey(tower.Upgrading() ? "watchtower.levelupgrading" : "watchtower.level", tower.Level);
    _view->FoodBar->UpdateResource(tower);
    _view->IronBar->UpdateResource(tower);
    _view->CollectButton->SetInteractable(ready);
    _view->CollectTime->Owner().SetActive(!ready);
    if (!ready)
        _view->CollectTime->SetFriendlyTimeWithText("watchtower.nextcollection", tower.SecondsToCollectResources(), 2);
}

void WatchtowerActivity::CollectResources() {
    if (!Tower().IsReadyToCollect()) return;
    // Read before CollectFromBuilding, because the animations need the amounts as they stood
    // before the collection.
    const int32_t food = Tower().GetCollectableAmount(ResourceType::Food),
                  iron = Tower().GetCollectableAmount(ResourceType::Iron);
    // The tower can be ready while neither resource has a whole unit to collect. If just one of
    // them is at 0, the other is still collected and animated alone.
    if (food < 1 && iron < 1) return Manager().ShowLightweightNotification("base.outofstorage.both", 500);

    CollectFromBuilding(Manager(), Tower(), {}, false);
    if (food > 0)
        Manager().AnimateResource(ResourceType::Food, food, nullptr, &_view->FoodBar->AnimationTarget->Transform(),
                                  0.5f, 1);
    if (iron > 0)
        Manager().AnimateResource(ResourceType::Iron, iron, nullptr, &_view->IronBar->AnimationTarget->Transform(),
                                  0.5f, 1);
    UpdateStock();
    ZorAudio::PlaySound("ui_collect_valuable");
}

}  // namespace morvik
