/*
 * Drives the map screen, which shows either the whole world with signs and stage dots or a single
 * province with its level pins. Rebuild() is the common entry after new data: it picks the
 * configuration, brings the province views up to date, redraws the mask of locked provinces and
 * then shows one of the two views. A view change first sets _showingWorld and moves or locks the
 * scrolled content, then SetUiVisibility() applies the end state at once or through CrossFade().
 * SwapToWorld() and SwapToProvince() read _showingWorld's outcome and _selectedProvinceId to
 * decide which pooled pins and dots exist. Prepare() has to run before the rest, as it sets the
 * activity and the configuration.
 */
#include "screens/map/view/map_view_controller.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/drawing/material.h"
#include "engine/drawing/render_target.h"
#include "engine/layout/canvas.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_state.h"
#include "rules/state/game_progress.h"
#include "screens/map/map_activity.h"
#include "screens/map/map_client_configuration.h"
#include "screens/map/view/map_background.h"
#include "screens/map/view/map_markers.h"
#include "screens/map/view/map_titans.h"
#include "screens/map/view/world_province_view.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/lists/pool_manager.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

namespace {

// Side of the square mask in pixels. The blur step is derived from it, so a larger mask is blurred
// over a smaller part of the map.
constexpr int32_t MaskSize = 1024;
constexpr int32_t PooledPins = 12, PooledDots = 20, DotsPerLevel = 4;
constexpr float ProvinceWidthShown = 0.88f;  // its outermost corners may lie beside the screen

// Length of a whole view change. CrossFade() gives half of it to each fade, so 0.6 s makes two
// fades of 0.3 s.
float ZoomSeconds() { return UiAnimations::Instance().ProvinceZoomAnimation.Duration; }

}  // namespace

COMPONENT_FIELDS(MapViewController) = {
    FIELD(ProvinceBorderWidth),
    FIELD(ProvinceGlowWidth),
    FIELD(_zoomGestureHandler),
    FIELD(_mapBackground),
    FIELD(_provinceContainer),
    FIELD(_provinceNameBackground),
    FIELD(_provinceNameLabel),
    FIELD(_provinceNumberLabel),
    FIELD(_mapContentsMask),
    FIELD(_provinceInfoMask),
    FIELD(_provinceTint),
    FIELD(_season1Elements),
    FIELD(_season2Elements),
    FIELD(_season2Spoilers),
    FIELD(_prohibitedElementButton),
    FIELD(_bossGraphicsProvince1),
    FIELD(_bossGraphicsProvince2),
    FIELD(_levelButtonTemplate),
    FIELD(_dot),
    FIELD(_provinceInfoTemplate),
    FIELD(_pathDot),
    FIELD(_pathDotGolden),
    FIELD(_provinceGlowMaterial),
    FIELD(_titans),
    FIELD(_clearAreas),
};

void MapViewController::Prepare(MapActivity& mapActivity,
                                std::shared_ptr<const MapClientConfiguration> mapConfiguration,
                                bool resetToCurrentProvince, bool shouldSwitchToWorldAfterBattle) {
    // A fade still running would go on to swap pins while the state below is being replaced.
    TaskManager::KillAllWithTag(_animationTag);
    _activity = mapActivity;
    _mapConfiguration = std::move(mapConfiguration);
    // Going back to the world after a battle implies a reset. The flag is only noted here;
    // ShowWorldView() uses it up, so it stays pending while a province is open.
    _resetToCurrentProvince = resetToCurrentProvince || shouldSwitchToWorldAfterBattle;
    if (shouldSwitchToWorldAfterBattle) _showingWorld = true;
    // Both pools must exist before Rebuild(), which takes pins and dots from them.
    PoolManager::CreatePool(_levelButtonTemplate->Root(), PooledPins);
    PoolManager::CreatePool(_dot->Root(), PooledDots);
    Rebuild();
}

void MapViewController::OnEnabled() {
    // Before the first Prepare() there is neither an activity to subscribe to nor a configuration
    // to read.
    if (!_activity) return;
    SetScreenSizeDependantElements();
    GameProgressManager& manager = _activity->Manager().ProgressManager();
    _subscriptions.push_back(manager.OnScheduledProvinceUnlock.Subscribe([this](const auto&...) { Rebuild(); }));
    _subscriptions.push_back(manager.OnRenewed.Subscribe([this] { Rebuild(); }));
    _mapBackground->SetSeason(_mapConfiguration->Season);
}

void MapViewController::SetScreenSizeDependantElements() {
    _provinceNameBackground->Transform().SetAnchoredPosition({0, DeviceInfo::HasNotch() ? -100.0f : 0});
}

void MapViewController::OnScreenSizeChanged() {
    // A province is fitted to the screen by ShowBounds(), so its view has to be made again for the
    // new size. The world view is left as it is.
    if (!_showingWorld) BehaviourExtension::ExecuteDelayedAction(*this, [this] { Rebuild(); });
}

// What was drawn into the mask may be gone after a time in the background.
void MapViewController::OnAppPaused(bool paused) {
    if (!paused) StartRoutine(RedrawMaskSoon());
}

Routine MapViewController::RedrawMaskSoon() {
    // Lets three frames pass before drawing. The mask is then redrawn into the same target, so
    // whoever holds it need not be given another.
    for (int32_t frame = 0; frame < 3; frame++) co_yield NextFrame{};
    RefreshUnlockedProvincesMask();
}

// ---- provinces and their mask ----

void MapViewController::Rebuild() {
    const GameProgress& progress = _activity->Progress();
    MapSeasons season = _mapConfiguration->Season;
    LevelDifficultyMode difficulty = _mapConfiguration->LevelDifficulty;
    // When this returns true the next world view centres on the current province. Season and
    // difficulty were copied out above because the configuration is fetched anew from them below.
    if (_activity->ChooseMap(season, difficulty)) _resetToCurrentProvince = true;
    _mapConfiguration = MapClientConfiguration::Of(season, difficulty, progress.Config);
    _mapBackground->SetSeason(season);

    _season1Elements->SetActive(season == MapSeasons::Season1);
    _season2Elements->SetActive(season == MapSeasons::Season2);
    const int32_t stage = progress.Config->Map->GetHiddenMapFeaturesStage(*progress.Map, season);
    // At most one spoiler is active: stage 1 shows the second, and a stage outside the list shows
    // none.
    for (int32_t i = 0; i < std::ssize(_season2Spoilers); i++) _season2Spoilers[i]->SetActive(i == stage);

    // The order matters. The mask is drawn from the views and their unlocked state, and showing a
    // view in turn hands the finished mask to the background.
    InitializeProvinces();
    _titans->Prepare(_mapConfiguration);
    RefreshUnlockedProvincesMask();
    // Falls back to the world when no province is selected or the selected one has no view on this
    // map. Neither way is animated, and both create the pins that InitializeProvinces() removed.
    const bool inProvince = !_showingWorld && FindView(_selectedProvinceId);
    inProvince ? ShowSelectedProvinceView(false) : ShowWorldView(false);
}

void MapViewController::InitializeProvinces() {
    // Pins and dots are children of the province views. They go back to the pool first, or
    // DestroyChildren() below would destroy them with their parents.
    RemoveLevelButtons();
    const GameProgress& progress = _activity->Progress();
    const MapClientConfiguration& map = *_mapConfiguration;
    const int32_t visible =
        progress.Config->Map->GetCurrentlyVisibleProvinces(*progress.Map, map.Season, map.LevelDifficulty);
    std::vector<const ProvinceData*> shown;
    for (const std::string& id : map.ProvincesOfSeason().Keys()) {
        const ProvinceData* province = map.FindProvince(id);
        // Indices count from 0, so with 3 visible provinces those at 0, 1 and 2 are kept. Ids
        // without data are passed over.
        if (province && progress.Config->Map->GetProvinceIndex(id) < visible) shown.push_back(province);
    }

    // The views are kept while the same provinces appear in the same order, and only their state
    // is refreshed below. Any difference in ids, order or number rebuilds them all.
    if (!std::ranges::equal(shown, _provinceViews,
                            [](const auto* province, const auto& view) { return province->Id == view->ProvinceId; })) {
        _provinceContainer->DestroyChildren();
        _provinceViews.clear();
        for (const ProvinceData* province : shown) _provinceViews.emplace_back(MakeProvinceView(*province));
    }

    // Carries the story lock from one sign to the next, so the loop must run in map order. If the
    // third and fourth provinces are both story-locked, the third is told false about its
    // predecessor and the fourth true.
    bool storyLocked = false;
    for (size_t i = 0; i < shown.size(); i++) {
        WorldProvinceView& view = *_provinceViews[i];
        view.SetUnlocked(progress.Map->IsProvinceUnlocked(view.ProvinceId));
        // The click keeps the id and not the view, because a later rebuild may replace the view.
        // OpenProvince() looks it up again and does nothing if it is gone.
        view.Info->Init(*_activity, map, *shown[i], progress.Config->Map->GetProvinceIndex(view.ProvinceId),
                        storyLocked, [this, id = view.ProvinceId] { OpenProvince(id); });
        storyLocked = view.Info->StoryLocked;
    }
}

WorldProvinceView& MapViewController::MakeProvinceView(const ProvinceData& province) {
    // Shape and sign are siblings in one container. The sign can thus be hidden while the shape
    // stays as parent of the pins, and emptying the container removes both.
    engine::Object& shape = engine::Object::Create(province.Id, _provinceContainer.Get());
    shape.SetAsFirstSibling();  // below all signs
    WorldProvinceView& view = shape.Add<WorldProvinceView>();
    view.Init(*_mapConfiguration, province.Id, false, *this);
    view.Info = _provinceInfoTemplate->Instantiate<ProvinceInfo>(_provinceContainer.Get());
    view.Info->Owner().SetName("Sign_" + province.Id);
    // Placed from the centre of the shape's bounds, as are the dots and pins, so the view must be
    // initialised first.
    view.Info->Transform().SetLocalPosition(view.Bounds().Center() + province.ProvinceInfoPosition);
    return view;
}

// Gives null for an id without a view, such as the empty id that stands for no selection.
WorldProvinceView* MapViewController::FindView(const std::string& provinceId) const {
    for (const auto& view : _provinceViews) {
        if (view->ProvinceId == provinceId) return view.Get();
    }
    return nullptr;
}

// Red marks the area of locked and hidden provinces, green the glow of the locked ones. The target
// is created once and then redrawn in place.
void MapViewController::RefreshUnlockedProvincesMask() {
    if (!_unlockedProvincesMask) _unlockedProvincesMask = std::make_shared<engine::RenderTarget>(MaskSize, MaskSize);
    engine::RenderTarget& mask = *_unlockedProvincesMask;
    const engine::Material& plain = *engine::Material::Default();
    // Brings map units down to a share of the background: on a map 4096 wide, a point at 2048
    // lands at 0.5.
    const float scale = 1.0f / _mapBackground->Size();
    mask.Clear(Color::Black);
    for (const auto& view : _provinceViews) {
        if (!view->Unlocked()) mask.Draw(view->GetFillMesh({255, 0, 0, 255}, scale), plain);
    }
    // Provinces that are not visible yet have no view, so their meshes come straight from the
    // configuration. They get the red fill but no glow.
    for (const ProvinceData& hidden : _mapConfiguration->Provinces) {
        if (!FindView(hidden.Id))
            mask.Draw(WorldProvinceView::FillMeshOf(*_mapConfiguration, hidden, {255, 0, 0, 255}, scale), plain);
    }
    // A pass of its own after all fills, so that no neighbour's fill covers a glow.
    for (const auto& view : _provinceViews) {
        if (!view->Unlocked()) mask.Draw(view->GetGlowMesh({0, 255, 0, 255}, scale), plain);
    }

    // A ninth of a pixel, as a share of the texture's width: 1 / 9216 for a mask of 1024.
    constexpr float BlurStep = 1.0f / (9 * MaskSize);
    // A copy, so that setting the offset leaves the shared material unchanged.
    const auto blur = _provinceGlowMaterial->Copy();
    // The blur runs across into this second target and then down back into the mask, because a
    // target cannot be read and written in the same pass.
    const auto halfBlurred = std::make_shared<engine::RenderTarget>(MaskSize, MaskSize);
    blur->SetVector("_Offset", {BlurStep, 0, 0, 0});
    halfBlurred->Copy(_unlockedProvincesMask, *blur);
    blur->SetVector("_Offset", {0, BlurStep, 0, 0});
    mask.Copy(halfBlurred, *blur);
}

void MapViewController::DestroyUnlockedProvincesMask() {
    // The background lets go of the mask before it is dropped. The next refresh creates a new one.
    _mapBackground->UpdateMask(nullptr, Color::Clear);
    _unlockedProvincesMask = nullptr;
}

// Of borders and glow: 1 on the world view, 0 in a province.
void MapViewController::SetLockedProvincesStrength(float strength) {
    // Scales the colour's own alpha and does not replace it: an alpha of 0.8 at strength 0.5 gives
    // 0.4.
    const auto faded = [strength](Color color) { return color.WithAlpha(color.a * strength); };
    for (const auto& view : _provinceViews)
        view->SetColor(view->Unlocked() ? Color::Clear : faded(_mapConfiguration->ProvinceBorderColor));
    // At strength 0 the mask is taken away altogether, not just drawn invisibly.
    _mapBackground->UpdateMask(strength > 0 ? _unlockedProvincesMask : nullptr,
                               faded(_mapConfiguration->ProvinceGlowColor));
}

// ---- the two views ----

void MapViewController::ShowWorldView(bool animated) {
    TaskManager::KillAllWithTag(_animationTag);
    // While a tutorial runs the view changes at once.
    animated = animated && !_activity->Manager().IsTutorialRunning();
    _showingWorld = true;
    if (_activity->Status == ActivityStatus::Active) _activity->UpdateOverlay();
    // The zoom out is not animated when a reset is pending, since the map jumps to the current
    // province just below. This has to read the flag before the exchange clears it.
    _zoomGestureHandler->UnlockView(animated && !_resetToCurrentProvince, true);
    // Pins of the province being left stay in place until the swap, so their taps are blocked for
    // the whole change.
    if (animated) DisableLevelButtons(ZoomSeconds());

    // The exchange comes first in the condition, so the flag is used up even on a map without
    // provinces.
    if (std::exchange(_resetToCurrentProvince, false) && !_mapConfiguration->Provinces.empty()) {
        const LevelId& current =
            _activity->Progress().Map->GetCurrentLevelId(_mapConfiguration->Season, _mapConfiguration->LevelDifficulty);
        const ProvinceData* province = _mapConfiguration->FindProvince(current.ProvinceId);
        _zoomGestureHandler->SetDefaultZoom();
        // The first province stands in when the current level's province is not part of this
        // configuration.
        ShowBounds(province ? *province : _mapConfiguration->Provinces[0], false, false);
    }
    SetUiVisibility(animated);
}

void MapViewController::OpenProvince(const std::string& provinceId) {
    if (WorldProvinceView* view = FindView(provinceId)) OpenProvince(*view);
}

void MapViewController::OpenProvince(WorldProvinceView& view) {
    // Ignores taps during a view change and on the province already open. SwapToWorld() clears the
    // selection, which lets the same province be opened again afterwards.
    if (TaskManager::IsTaskWithTagRunning(_animationTag) || view.ProvinceId == _selectedProvinceId) return;
    // The old pins or world dots go at once, before the fade, and the new ones appear at the swap.
    RemoveLevelButtons();
    _selectedProvinceId = view.ProvinceId;
    ShowSelectedProvinceView(true);
}

void MapViewController::ShowSelectedProvinceView(bool animated) {
    animated = animated && !_activity->Manager().IsTutorialRunning();
    // The selected id must belong to this configuration. Both callers make sure of it by going
    // through a province view.
    const ProvinceData& province = *_mapConfiguration->FindProvince(_selectedProvinceId);
    // Has to be set before SetUiVisibility(), which reads it to choose the end state and the
    // direction of the fade.
    _showingWorld = false;
    if (_activity->Status == ActivityStatus::Active) _activity->UpdateOverlay();
    _zoomGestureHandler->LockView();
    ShowProvinceTitle(province);
    ShowBounds(province, true, animated);
    SetUiVisibility(animated);
}

void MapViewController::ShowProvinceTitle(const ProvinceData& province) {
    const MapConfiguration& rules = *_mapConfiguration->SharedConfiguration;
    _provinceNameBackground->SetActive(true);
    // The id is first turned into that of normal difficulty, so a province has one name on all
    // difficulties.
    _provinceNameLabel->SetKey(Language::GetProvinceNameKey(
        ProvinceConfiguration::GetIdForDifficulty(province.Id, LevelDifficultyMode::Normal)));
    // The index counts from 0 and the title from 1: index 4 reads as 5.
    _provinceNumberLabel->SetKey("map.province.number", rules.GetProvinceIndex(province.Id) + 1);
    _provinceTint->SetColor(province.TitleOutlineColor);

    const ElementType prohibited = rules.GetProvinceConfiguration(province.Id).ProhibitedElement;
    // The button's parent is switched, so whatever surrounds the button goes with it. Without a
    // prohibited element the rest is skipped, as it would not be seen.
    _prohibitedElementButton->Owner().Parent()->SetActive(prohibited != ElementType::None);
    if (prohibited == ElementType::None) return;
    _prohibitedElementButton->ButtonImage()->SetSprite(_activity->BattleClientConfig().GetElementHerald(prohibited));
    _prohibitedElementButton->OnClick = [this] {
        _activity->ShowProhibitedElementInfo(_prohibitedElementButton->Transform());
    };
}

// The map lies in the scrolled content with a margin, so that every province can be brought out from under the HUD.
void MapViewController::ShowBounds(const ProvinceData& province, bool fill, bool animated) {
    Rect bounds = province.GetBounds(_mapConfiguration->Points);
    // Province bounds are relative to the background, the scrolled content is not. With a margin
    // of 50, a province starting at x = 300 is looked for at 350.
    const Vector2 margin = _mapBackground->Transform().AnchoredPosition();
    bounds.X += margin.x;
    bounds.Y += margin.y;
    _zoomGestureHandler->ShowBounds(bounds, fill, fill ? ProvinceWidthShown : 1, animated);
}

// The latest, which lies beside the current province. The map moves as little as it takes, so that both are in sight.
void MapViewController::BringChestIntoView() {
    // Searched from the back, so the last province in map order with a claimable chest wins.
    const auto latest = std::ranges::find_if(_provinceViews.rbegin(), _provinceViews.rend(),
                                             [](const auto& view) { return view->Info->Chest().CanBeClaimed(); });
    if (!_showingWorld || latest == _provinceViews.rend()) return;
    const Vector2 chest = (*latest)->Info->Chest().Transform().Position().XY();
    std::optional<Vector2> shortest;
    for (const auto& area : _clearAreas) {
        const auto corners = area->Transform().WorldCorners();
        // Clamping gives the point of the area closest to the chest. For a chest at x = 5 and an
        // area from 10 to 20 it is 10, a shift of 5; a chest already inside gives a shift of 0.
        const Vector2 nearest{std::clamp(chest.x, corners[0].x, corners[2].x),
                              std::clamp(chest.y, corners[0].y, corners[2].y)};
        // Of all areas, the one that needs the smallest shift is kept.
        if (!shortest || Distance(nearest, chest) < Length(*shortest)) shortest = nearest - chest;
    }
    engine::Transform& map = _zoomGestureHandler->Content();
    map.SetPosition(map.Position() + Vector3(*shortest));
    // The move above ignores the edges of the map, so the limits are applied afterwards and may
    // take back part of it.
    _zoomGestureHandler->ApplyLimits();
}

void MapViewController::SetUiVisibility(bool animated) {
    // Ends an earlier fade first, so that two never work on the same masks.
    TaskManager::KillAllWithTag(_animationTag);
    if (animated) {
        BehaviourExtension::StartTask(*this, CrossFade(), {_animationTag});
        return;
    }
    // The end state without a fade. CrossFade() finishes through here as well, so both ways lead
    // to the same result.
    _mapContentsMask->SetAlpha(1);
    _provinceInfoMask->SetAlpha(_showingWorld ? 0 : 1);
    SetLockedProvincesStrength(_showingWorld ? 1 : 0);
    _showingWorld ? SwapToWorld() : SwapToProvince();
}

// Signs and pins change places half-way, while neither is seen.
Routine MapViewController::CrossFade() {
    // Brings the view to its end state when the task ends. The swap then runs a second time, which
    // is why both swap methods return the old pins before making new ones. The handle covers a
    // controller destroyed in the meantime.
    Task::Current().AddFinalizer([self = engine::Handle<MapViewController>(this)] {
        if (self) self->SetUiVisibility(false);
    });
    const std::function<void(float)> fadeOut = [this](float phase) {
        // Runs from 0 for the world to 1 for a province. A quarter into the way back to the world
        // it is 0.75, so the locked provinces are at 0.25 while the contents have faded to 0.75.
        const float towardsProvince = _showingWorld ? 1 - phase : phase;
        _provinceInfoMask->SetAlpha(towardsProvince);
        _mapContentsMask->SetAlpha(1 - phase);
        SetLockedProvincesStrength(1 - towardsProvince);
    };
    const std::function<void(float)> fadeIn = [this](float phase) { _mapContentsMask->SetAlpha(phase); };
    co_yield Task::GenericTween(ZoomSeconds() / 2, fadeOut);
    _showingWorld ? SwapToWorld() : SwapToProvince();
    // The swap has just created new pins, which the earlier block did not reach.
    DisableLevelButtons(ZoomSeconds() / 2);
    co_yield Task::GenericTween(ZoomSeconds() / 2, fadeIn);
}

void MapViewController::SwapToWorld() {
    _titans->Owner().SetActive(true);
    RemoveLevelButtons();
    // Without a selection any province can be opened again, and Rebuild() stays on the world view.
    _selectedProvinceId.clear();
    for (const auto& view : _provinceViews) {
        view->SetEnabled(true);
        view->Info->Show();
        // Locked provinces show no stages. The dots hang from the view's own object.
        if (view->Unlocked()) CreateStageDots(*view);
    }
    _provinceNameBackground->SetActive(false);
    _bossGraphicsProvince1->SetActive(false);
    _bossGraphicsProvince2->SetActive(false);
}

void MapViewController::SwapToProvince() {
    _titans->Owner().SetActive(false);
    for (const auto& view : _provinceViews) {
        // Only the component is switched off. Its object stays active, because the pins and dots
        // created below are its children.
        view->SetEnabled(false);
        view->Info->Owner().SetActive(false);
    }
    RemoveLevelButtons();
    WorldProvinceView* view = FindView(_selectedProvinceId);
    // Without a view for the selection no pins are made and the boss graphics keep their state.
    if (!view) return;

    const int32_t position = _mapConfiguration->SharedConfiguration->GetProvinceIndex(_selectedProvinceId);
    // Each boss graphic belongs to one place: the first province of season 1, and the second of
    // season 2.
    _bossGraphicsProvince1->SetActive(_mapConfiguration->Season == MapSeasons::Season1 && position == 0);
    _bossGraphicsProvince2->SetActive(_mapConfiguration->Season == MapSeasons::Season2 && position == 1);
    const ProvinceData& province = *_mapConfiguration->FindProvince(_selectedProvinceId);
    CreatePathDots(*view, province);
    CreateLevelButtons(*view, province);
}

// ---- pins ----

void MapViewController::CreatePathDots(WorldProvinceView& view, const ProvinceData& province) {
    for (int32_t i = 0; i < std::ssize(province.DotPositions); i++) {
        // The first of every four positions is left out.
        if (i % DotsPerLevel == 0) continue;
        // Dots take their colour from the level they lead to. Position 5 belongs to 5 / 4 + 1 = 2,
        // the third level as indices count from 0, and is golden once that level is unlocked.
        const bool walked = _activity->Progress().Map->IsLevelUnlocked({province.Id, i / DotsPerLevel + 1});
        CreateDot(view, province.DotPositions[i], walked ? _pathDotGolden : _pathDot, 1);
    }
}

// The stages as the world shows them, on the road that joins all provinces.
void MapViewController::CreateStageDots(WorldProvinceView& view) {
    constexpr float Size = 2, CurrentSize = 3.2f;
    const MapState& state = *_activity->Progress().Map;
    const LevelId& current = state.GetCurrentLevelId(_mapConfiguration->Season, _mapConfiguration->LevelDifficulty);
    const ProvinceData& province = *_mapConfiguration->FindProvince(view.ProvinceId);
    for (int32_t i = 0; i < std::ssize(province.LevelPositions); i++) {
        const LevelId level{province.Id, i};
        // The current level is tested first, so its pin wins even if the level is already
        // completed.
        const auto& sprite = level == current                ? _mapConfiguration->CurrentLevelPin
                             : state.IsLevelCompleted(level) ? _pathDotGolden
                                                             : _pathDot;
        CreateDot(view, province.LevelPositions[i], sprite, level == current ? CurrentSize : Size);
    }
}

void MapViewController::CreateDot(WorldProvinceView& view, Vector2 place, const std::shared_ptr<engine::Sprite>& sprite,
                                  float size) {
    // A pooled dot may come from the other view, with its sprite and size, so sprite, scale and
    // place are all set anew.
    engine::Object& dot = *PoolManager::GetFromPool(_dot->Root(), &view.Owner());
    dot.Get<engine::Image>()->SetSprite(sprite);
    dot.Transform().SetLocalScale(size);
    dot.Transform().SetLocalPosition(view.Bounds().Center() + place);
    _mapDots.emplace_back(dot);
}

void MapViewController::CreateLevelButtons(WorldProvinceView& view, const ProvinceData& province) {
    // The chest is offered while rewards are enabled and this province's have not been claimed.
    // Only the last pin gets it: with 5 levels that is i = 4, named "Level5".
    const bool hasChest = _mapConfiguration->SharedConfiguration->ProvinceCompletionRewardsEnabled &&
                          !_activity->Progress().Map->ProvinceCompletionRewardsClaimed(province.Id);
    const int32_t count = static_cast<int32_t>(province.LevelPositions.size());
    for (int32_t i = 0; i < count; i++) {
        engine::Object& pin = *PoolManager::GetFromPool(_levelButtonTemplate->Root(), &view.Owner());
        pin.SetName("Level" + std::to_string(i + 1));
        pin.Transform().SetLocalScale(1);
        pin.Transform().SetLocalPosition(view.Bounds().Center() + province.LevelPositions[i]);
        _levelButtons.emplace_back(pin.Get<MapLevelButton>());
        _levelButtons.back()->Init(*_activity, *_mapConfiguration, {province.Id, i}, hasChest && i == count - 1);
    }
}

// In reverse: the pool gives out first what came last, so each level gets its own pin again. A lesson may point at it.
void MapViewController::RemoveLevelButtons() {
    // The list is emptied before its pins are returned, so a second call finds nothing to return
    // twice. Pins already destroyed are skipped.
    for (const auto& pin : std::exchange(_levelButtons, {}) | std::views::reverse) {
        if (pin) PoolManager::ReturnToPool(&pin->Owner(), _levelButtonTemplate->Root());
    }
    for (const auto& dot : std::exchange(_mapDots, {})) PoolManager::ReturnToPool(dot.Get(), _dot->Root());
}

void MapViewController::DisableLevelButtons(float seconds) {
    // Reaches only the pins that exist now; those created later need a call of their own.
    for (const auto& pin : _levelButtons) pin->Button().DisableTemporary(seconds);
}

engine::Transform& MapViewController::GetLevelButton(int32_t levelIndex) const {
    // Valid only while a province's pins exist. In the world view the list is empty, and at()
    // throws for an index outside it.
    return _levelButtons.at(levelIndex)->Transform();
}

void MapViewController::HideAllProvinceRewardsCollectButtons(const std::string& provinceId) {
    // The chest can appear in two places, on a pin of the open province and on the province's
    // sign, so both are hidden. A province that is not open has no pins to handle.
    if (provinceId == _selectedProvinceId) {
        for (const auto& pin : _levelButtons) pin->HideCollectButton();
    }
    if (WorldProvinceView* view = FindView(provinceId)) view->Info->HideCollectButton();
}

// ---- moves for others ----

void MapViewController::ResetForTutorial() {
    _zoomGestureHandler->SetDefaultZoom();
    // Shows the first province at default zoom without filling the screen. The choice between
    // world and province view stays as it was.
    ShowBounds(_mapConfiguration->Provinces.at(0), false, false);
}

Routine MapViewController::AnimateMapSwipe(float duration, bool right) {
    constexpr float FinalStep = 20;  // units a frame
    // Each call adds a step to the present position, and the step grows with the phase: 10 units
    // at 0.5, 20 at the end. Swiping right moves the content to the left. The routine is only
    // handed back here, for the caller to run.
    return Task::GenericTween(duration, [this, right](float phase) {
        engine::Transform& content = _zoomGestureHandler->Content();
        content.SetLocalPosition(content.LocalPosition() + Vector3{(right ? -FinalStep : FinalStep) * phase, 0, 0});
    });
}

}  // namespace morvik
