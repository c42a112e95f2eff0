/*
 * Fills the titan layer of the world view with one of three things: a marker for the alliance's
 * titan, a countdown to the next one, or an advert for players without an alliance. MapTitans
 * clears and rebuilds the layer as a whole in UpdateTitans(), which follows a new map, the layer
 * being enabled and a change of alliance. Art is loaded in a tagged task, and the marker or advert
 * is made only when it arrives, so clearing has to stop that task too. Once made, MapTitanButton
 * keeps itself current frame by frame against the time of the game progress.
 */
#include "screens/map/view/map_titans.h"

#include "client/alliance/alliance_manager.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/map/map_client_configuration.h"
#include "screens/social/titans/openers.h"
#include "screens/social/titans/titans_list.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

COMPONENT_FIELDS(MapTitanButton) = {};
COMPONENT_FIELDS(MapTitans) = {FIELD(_zoomGestureHandler),  FIELD(_titanButton),      FIELD(_titanButtonTemplate),
                               FIELD(_titanAdvertTemplate), INJECT(_activityManager), INJECT(_allianceManager)};

namespace {

constexpr const char* AdvertisedTitan = "titan_desert";
constexpr float SpeedToTitan = 1300;

}  // namespace

// ---- the marker ----

int64_t MapTitanButton::Now() const { return _screens->ProgressManager().CurrentProgress().Time; }

void MapTitanButton::Init(std::shared_ptr<const TitanState> titan, const TemplateRef& art, ActivityManager& screens) {
    _screens = screens;
    _titan = std::move(titan);
    // Time still counts as left in the very second of EscapeTime. OnFrame() tests the exact
    // opposite, so the two never disagree.
    _alive = !_titan->Processed && _titan->CurrentHealth() > 0 && Now() <= _titan->EscapeTime;
    OnTap("Body", [this] {
        if (_titan->Processed) return _screens->StartAllianceActivity(TabType::AllianceTitans);
        StartTitanInfoActivity(*_screens, std::string(_titan->Id));
    });
    // Exactly one part is shown: the inner call's result, whether "Next" is on, is negated for
    // "Alive". A processed titan needs just the countdown and returns here, leaving the art and
    // bars untouched.
    if (!Show("Body/Alive", !Show("Body/Next", _titan->Processed))) {
        // Widened to 64 bits before the product is taken. With a cooldown of 12 hours this is
        // 43200 s; a titan that escaped 10000 s ago leaves 33200 s on the timer.
        const int64_t cooldown =
            screens.Configurations().LogicConfiguration()->Alliance->TitanCooldownHours * int64_t{3600};
        return Part<AllianceNextTitanEntry>("Body/Next").SetTimer(_titan->EscapeTime + cooldown - Now());
    }
    ShowBars("Body/Alive/Bars", *_titan);
    PlaceTitan(Part("Body/Alive/Art"), art, screens.Configurations().BattleClientConfiguration(),
               _titan->EnemyConfigId);
    ShowStarsInTwoRows("Body/Alive/Stars", "Body/Alive/StarsExtra", _titan->Stars);
    _alive ? ShowCountdown("Body/Alive/Escape/Time", _titan->EscapeTime - Now())
           : ShowOutcome("Body/Alive/Escape/Time", *_titan);
}

void MapTitanButton::OnFrame() {
    if (_titan->Processed) {
        auto& next = Part<AllianceNextTitanEntry>("Body/Next");
        if (next.Expired()) next.SetSoon();
    } else if (_alive && _titan->EscapeTime < Now()) {
        // Cleared first so that the outcome is written once and not again in each later frame.
        _alive = false;
        ShowOutcome("Body/Alive/Escape/Time", *_titan);
    }
}

// ---- the layer ----

void MapTitans::Prepare(std::shared_ptr<const MapClientConfiguration> map) {
    _map = std::move(map);
    // An inactive layer just keeps the map; OnEnabled() draws it later.
    if (Owner().ActiveInTree()) UpdateTitans();
}

void MapTitans::OnEnabled() {
    _allianceChange = _allianceManager->OnCurrentAllianceChange.Subscribe([this](bool) { UpdateTitans(); });
    UpdateTitans();
}

void MapTitans::OnDisabled() {
    // Cancelled before clearing, so that no change of alliance can refill a hidden layer.
    _allianceChange.Cancel();
    ClearTitans();
}

void MapTitans::ClearTitans() {
    // A load still under way would otherwise add its marker to the layer after it was emptied.
    TaskManager::KillAllWithTag(_loadTitanTag);
    Owner().DestroyChildren();
    if (_titanButton) _titanButton->Owner().SetActive(false);
}

void MapTitans::UpdateTitans() {
    ClearTitans();
    const AllianceManager& alliances = *_allianceManager;
    if (!_map || _map->Season != MapSeasons::Season1 || _map->TitanSpawningPoints.empty() || !alliances.TitansEnabled())
        return;
    const auto load = [this](const std::string& enemyId, std::function<void(const TemplateRef&)> show) {
        BehaviourExtension::StartTask(*this, BundledEnemyData::LoadOrGetFromCache(enemyId, std::move(show)),
                                      {_loadTitanTag});
    };
    const std::shared_ptr<const TitanState> titan = alliances.CurrentTitan();
    // The cast turns a negative index into a huge one, so this single test rejects both ends of
    // the range.
    if (titan && static_cast<size_t>(titan->MapPositionIndex) < _map->TitanSpawningPoints.size()) {
        // The titan is captured by shared pointer and so outlives the wait for its art.
        load(titan->EnemyConfigId, [this, titan](const TemplateRef& art) { ShowMarker(titan, art); });
    } else if (alliances.Config().Enabled && alliances.FeatureAvailable() && !alliances.AllianceJoined()) {
        load(AdvertisedTitan, [this](const TemplateRef& art) { ShowAdvert(art); });
    }
}

void MapTitans::ShowMarker(const std::shared_ptr<const TitanState>& titan, const TemplateRef& art) {
    engine::Object& marker = _titanButtonTemplate->Instantiate(&Owner());
    marker.Transform().SetLocalPosition(_map->TitanSpawningPoints[titan->MapPositionIndex]);
    marker.Get<MapTitanButton>()->Init(titan, art, *_activityManager);

    const int64_t now = _activityManager->ProgressManager().CurrentProgress().Time;
    // The shortcut is offered only for a living titan the player has not damaged yet, and is
    // decided when the marker is made.
    _titanButton->Owner().SetActive(titan->PlayerDamage < 1 && titan->CurrentHealth() > 0 && now < titan->EscapeTime);
    // Held as a handle, since the marker may be destroyed before the click. A click while the map
    // is scrolling by itself is ignored.
    _titanButton->OnClick = [this, marker = engine::Handle(marker)] {
        if (!marker || _zoomGestureHandler->AutoScrolling) return;
        _zoomGestureHandler->RepositionToPoint(_zoomGestureHandler->ContentPoint(marker->Transform().Position()),
                                               SpeedToTitan);
    };
}

void MapTitans::ShowAdvert(const TemplateRef& art) {
    engine::Object& advert = _titanAdvertTemplate->Instantiate(&Owner());
    // front() relies on UpdateTitans() having turned away maps without spawning points.
    advert.Transform().SetLocalPosition(_map->TitanSpawningPoints.front());
    TitanView::PlaceTitan(*advert.Find("Body/Art"), art, _activityManager->Configurations().BattleClientConfiguration(),
                          AdvertisedTitan);
    advert.GetInDescendants<CustomButton>()->OnClick = [this] { ShowTitanAdvertDialog(); };
}

void MapTitans::ShowTitanAdvertDialog() {
    ActivityManager& screens = *_activityManager;
    // Captures the activity manager and not this layer, which may be rebuilt while the dialog is
    // open.
    const auto join = screens.CloseThen([&screens] { screens.StartAllianceActivity(TabType::AllianceMembers); });
    ShowAllianceSimpleDialog(screens, "titan.advert.message", {{"alliance.join", join, ButtonStyle::Normal}});
}

}  // namespace morvik
