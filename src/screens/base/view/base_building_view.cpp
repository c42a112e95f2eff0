/*
 * Shows one slot of the base: its picture, level, caption, timer, construction effects and collect
 * button. The building's state is looked up by slot whenever it is needed, and UpdateStatus
 * compares it with the remembered status to redraw and to start or end construction effects.
 * OnFrame keeps the timer and collect button current and calls UpdateStatus when construction
 * ends. Taps go to the base view, while collecting goes through the activity. Init must run first,
 * since the other methods rely on the activity and slot it stores.
 */
#include "screens/base/view/base_building_view.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/bank_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/base/production/production_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/view/base_view_controller.h"
#include "screens/base/view/building_light.h"
#include "screens/base/view/collect_button.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/timer_displays.h"

namespace morvik {

COMPONENT_FIELDS(BaseBuildingView) = {
    FIELD(_button),
    FIELD(_image),
    FIELD(_shadow),
    FIELD(_shadowTent),
    FIELD(_levelText),
    FIELD(_buildingText),
    FIELD(_levelInfo),
    FIELD(_upgradeIndicator),
    FIELD(_convertIndicator),
    FIELD(_extraAnimationsLayer),
    FIELD(_progressBarAnchor),
    FIELD(_collectButtonAnchor),
    FIELD(_collectButtonTemplate),
    FIELD(_progressBarTemplate),
    FIELD(_constructionAnimation),
    FIELD(_finishAnimationBack),
    FIELD(_finishAnimationFront),
    FIELD(_constructBuildingLoopSound),
    FIELD(_constructBuildingEndSound),
};

namespace {

// Null means that this type of building has no caption.
const char* CaptionOf(BuildingType type) {
    switch (type) {
        case BuildingType::Weaponsmith: return "button.assemble";
        case BuildingType::TrainingCamp: return "button.train";
        case BuildingType::Forge: return "forge.craft.button";
        default: return nullptr;
    }
}

// Construction comes first, so a workshop being upgraded shows the time of the upgrade and not
// that of its production. The pointer leads into the state and is good only as long as that is.
const GameTimer* RunningTimerOf(const BuildingState& state) {
    if (state.ConstructionOngoing()) return &state.BuildingTimer();
    if (const auto* workshop = state.As<ProductionState>()) return &workshop->ActionTimer();
    if (const auto* bank = state.As<BankState>()) return &bank->PaybackTimer();
    return nullptr;
}

}  // namespace

void BaseBuildingView::Init(BaseViewController& baseView, BaseActivity& activity, std::string slot) {
    _baseView = &baseView;
    _activity = &activity;
    _slot = std::move(slot);
    _image->HitsMeshOnly = true;
    _collectButtonAnchor->Transform().SetAnchoredPosition(_slot == BaseConfiguration::WatchtowerSlot ? Vector2{-20, 160}
                                                                                                     : Vector2{0, 135});
    // The picture and the caption share one handler, so a tap on either selects the slot.
    _button->OnClick = _buildingText->Owner().Get<LongClickButton>()->OnClick = [this] { OnClick(); };
}

void BaseBuildingView::OnEnabled() {
    // The object can be enabled before Init has given it an activity.
    if (!_activity) return;
    // The long press is cleared and then granted anew, so each enabling goes by the tutorial and
    // forced input of that moment.
    _button->OnLongClick = nullptr;
    if (!_activity->TutorialInProgress() && !_activity->Manager().IsForcedInputActive())
        _button->OnLongClick = [this] { _activity->StartRelocate(_slot); };
    // OnDisabled silenced the sound, so a construction still going on starts it again.
    if (_constructionLoop) PlayConstructionsSound();
    UpdateStatus(false);
}

void BaseBuildingView::OnDisabled() {
    if (_constructionLoop && ZorAudio::IsAlive()) ZorAudio::StopAllOfGroup(_constructBuildingLoopSound);
}

// Null when the slot has no building. Ask again after an operation instead of keeping the pointer,
// as the building may have changed.
const BuildingState* BaseBuildingView::State() const { return _activity->TryGetBuildingState(_slot); }

// Relies on the order of the enum: everything from Building to Converting counts as construction.
// It reads the remembered status, which can lag behind the state until UpdateStatus runs.
bool BaseBuildingView::IsUnderConstruction() const {
    return _buildingStatus >= BuildingStatus::Building && _buildingStatus <= BuildingStatus::Converting;
}

BuildingStatus BaseBuildingView::GetBuildingStatus() const {
    const BuildingState* const state = State();
    if (!state)
        return _activity->CurrentBase().IsSlotUnlocked(_slot) ? BuildingStatus::FreeSlot : BuildingStatus::Locked;
    // Level 0 is a first construction and is tested before the other two kinds of work.
    if (state->Level == 0) return BuildingStatus::Building;
    if (state->Upgrading()) return BuildingStatus::Upgrading;
    return state->Converting() ? BuildingStatus::Converting : BuildingStatus::Ready;
}

// ---- looks ----

void BaseBuildingView::UpdateStatus(bool relocated) {
    // The old status is taken before the exchange, and the new one is stored before the looks are
    // updated, because the methods below read it.
    const bool wasUnderConstruction = IsUnderConstruction();
    const BuildingStatus before = std::exchange(_buildingStatus, GetBuildingStatus());
    UpdatePicture();
    UpdateLevelInfo();
    UpdateCaption();
    if (relocated || before != _buildingStatus) AddExtraAnimations();
    // A slot without a building passes null, which removes a leftover bar. During construction
    // OnFrame looks after the bar.
    if (!IsUnderConstruction()) UpdateProgressBar(State() ? RunningTimerOf(*State()) : nullptr);
    // A button already on show is set up again for the present state or hidden. OnFrame brings up
    // new ones.
    if (_collectButton && _collectButton->Shown()) HasSomethingToCollect() ? ShowCollectButton() : HideCollectButton();

    // The check for an existing loop keeps repeated updates from stacking animations.
    if (IsUnderConstruction() && !_constructionLoop) {
        _constructionLoop = &_constructionAnimation->Instantiate(&Owner());
        _constructionLoop->SetSiblingIndex(_image->Owner().SiblingIndex() + 1);
        _constructionLoop->Find("Crane")->SetActive(_activity->BaseConfiguration().Slots.Item(_slot).CanBeRelocated());
        PlayConstructionsSound();
    }
    const bool finished = wasUnderConstruction && !IsUnderConstruction();
    if (finished && _constructionLoop) _constructionLoop->Destroy();
    // A move also plays the finishing effect, but not on a slot that the move has left empty.
    if (finished || (relocated && _buildingStatus != BuildingStatus::FreeSlot))
        ShowConstructionFinishedAnimation(relocated);
    // Besides resetting the light, this applies the caption chosen above through ShowCaption.
    SetHighlighted(false);
}

void BaseBuildingView::UpdatePicture() {
    const bool locked = _buildingStatus == BuildingStatus::Locked;
    float scale = 0.634f;
    if (State() && _slot == BaseConfiguration::StrongholdSlot) scale = 0.778f;
    if (State() && _slot == BaseConfiguration::WatchtowerSlot) scale = 0.77f;

    _image->SetSprite(_activity->GetSlotSprite(_slot));
    _image->SetNativeSize();
    _image->Transform().SetLocalScale(scale);
    _image->SetAlpha(locked ? 0.05f : 0.5f);
    _button->Interactable = !locked;

    // The shadow follows the scaled picture. A 500 by 400 sprite at 0.634 measures 317 by 253.6,
    // so its shadow is about 349 by 66 and sits 106.5 below the centre.
    const Vector2 size = _image->Transform().Size() * scale;
    _shadow->SetSprite(IsUnderConstruction() ? _shadowTent : _activity->GetSlotShadowSprite(_slot));
    _shadow->Owner().SetActive(_shadow->Sprite() != nullptr);
    _shadow->Transform().SetSize(size * Vector2{1.1f, 0.26f});
    _shadow->Transform().SetAnchoredPosition({0, size.y * -0.42f});
    _levelInfo->Transform().SetAnchoredPosition(size * -0.38f);
    Transform().SetLocalPosition(_activity->GetVisualSlotData(_slot).Position);
}

void BaseBuildingView::UpdateLevelInfo() {
    const BuildingState* const state = State();
    // The level shows only for a finished building. The return below also keeps a missing state
    // from being read.
    _levelInfo->Owner().SetActive(state && _buildingStatus == BuildingStatus::Ready);
    if (!_levelInfo->Owner().Active()) return;
    _levelText->SetText(std::to_string(state->Level));
    _upgradeIndicator->SetActive(state->CanBeUpgraded() == OperationResult::Ok);
    _convertIndicator->SetActive(_activity->ShouldShowConvertIndicator(*state));
}

void BaseBuildingView::UpdateCaption() {
    const BuildingState* const state = State();
    const char* key = nullptr;
    if (state && !IsUnderConstruction()) key = CaptionOf(state->TypeOfBuilding());
    if (!state && _slot == BaseConfiguration::WatchtowerSlot && _activity->OnboardingCompleted())
        key = "watchtower.rebuild";
    // Only notes whether there is a caption. ShowCaption decides whether it is visible.
    _hasCaption = key != nullptr;
    if (key) _buildingText->SetKey(key);
}

void BaseBuildingView::AddExtraAnimations() {
    _extraAnimationsLayer->DestroyChildren();
    for (const ExtraAnimationData& data : _activity->GetExtraAnimations(_slot)) {
        engine::Transform& place = data.Template->Instantiate(_extraAnimationsLayer.Get()).Transform();
        place.SetLocalScale(Vector3(data.LocalScale, 1));
        place.SetLocalPosition(data.Position);
    }
}

void BaseBuildingView::SetHighlighted(bool highlighted) {
    // While the pulse runs, OnFrame sets the light each frame, so a highlight set here would be
    // overwritten.
    if (_highlightAnimationActive) return;
    Relight(highlighted ? BuildingLight::Highlighted : BuildingLight::Neutral);
    _levelInfo->SetAlpha(highlighted ? 0.5f : 1);
    _hidesCaption = highlighted && _slot != BaseConfiguration::WatchtowerSlot;
    ShowCaption();
}

// While the building works, a timer takes the caption's place.
void BaseBuildingView::ShowCaption() {
    _buildingText->Owner().SetActive(_hasCaption && !_hidesCaption && !_progressBar);
}

void BaseBuildingView::Relight(Color light) {
    // The alpha is kept, because UpdatePicture uses it to make locked slots fainter.
    _image->SetColor({light.r, light.g, light.b, _image->Color().a});
    for (engine::Image* part : _extraAnimationsLayer->GetAllInDescendants<engine::Image>()) {
        if (part->Owner().Tag() == "FarmPropeller") part->SetColor(_image->Color());
    }
}

void BaseBuildingView::OnFrame() {
    if (!_activity || !_activity->GameProgressManager().HasValidGameProgress()) return;
    if (_baseView->IsMoving()) _button->BlockLongPress();
    if (_highlightAnimationActive) Relight(BuildingLight::Pulsing());
    const BuildingState* const state = State();
    if (!state) return;
    // The remembered status still says construction while the state says it is over. This is the
    // moment to refresh, and the new status keeps the finishing effect from playing each frame.
    if (IsUnderConstruction() && !state->ConstructionOngoing()) UpdateStatus(false);
    UpdateProgressBar(RunningTimerOf(*state));
    // A button that is active but no longer shown is left alone. A new one appears only when there
    // is none or its object is inactive.
    if (_collectButton && _collectButton->Owner().Active()) {
        if (_collectButton->Shown()) _collectButton->UpdateBackground(*state);
    } else if (HasSomethingToCollect()) {
        ShowCollectButton();
    }
}

// Creates the bar when a timer starts to tick, feeds it while it runs and removes it afterwards. A
// null timer counts as finished.
void BaseBuildingView::UpdateProgressBar(const GameTimer* timer) {
    if (!timer || !timer->Ticking()) {
        // Without a bar nothing has just ended, so the menu is refreshed once per finished timer
        // and not every frame.
        if (!_progressBar) return;
        _progressBar->Owner().Destroy();
        ShowCaption();
        return _baseView->RefreshDropDownOf(_slot);  // its menu offers to finish what is done now
    }
    if (!_progressBar) {
        _progressBar = &_progressBarTemplate->Instantiate<ProgressBar>(_progressBarAnchor.Get());
        // Follows the creation, since it does nothing without a bar. ShowCaption then hides the
        // caption because the bar exists.
        UpdateBuildersInfo();
        ShowCaption();
    }
    _progressBar->UpdateProgress(timer);
}

void BaseBuildingView::UpdateBuildersInfo() {
    const BaseState& base = _activity->CurrentBase();
    if (_progressBar) _progressBar->Init(IsUnderConstruction(), base.BusyBuilders(), base.AvailableBuilders());
}

// ---- taps ----

void BaseBuildingView::OnClick() {
    // While a building is being moved the tap makes no sound here, but the slot is still selected.
    if (!_activity->RelocatingBuilding()) {
        ZorAudio::PlaySound("ui_tap");
        ZorAudio::PlaySound("ui_tap_up", 0.1f);
    }
    Select();
}

void BaseBuildingView::Select() {
    _baseView->ClickSlot(_slot, false);
    if (IsUnderConstruction()) PlayConstructionsSound();
}

// ---- collecting ----

bool BaseBuildingView::HasSomethingToCollect() const {
    const BuildingState* const state = State();
    if (!state || _activity->RelocatingBuilding()) return false;
    const BuildingType type = state->TypeOfBuilding();
    // The watchtower can be collected from even during an upgrade; other buildings must be ready.
    const bool works = _buildingStatus == BuildingStatus::Ready ||
                       (_buildingStatus == BuildingStatus::Upgrading && type == BuildingType::Watchtower);
    return works && state->IsReadyToCollect();
}

void BaseBuildingView::ShowCollectButton() {
    // Created on first use and then kept. Init runs each time, so the button matches the building
    // now in the slot.
    if (!_collectButton)
        _collectButton = &_collectButtonTemplate->Instantiate<CollectButton>(_collectButtonAnchor.Get());
    _collectButton->Init(*State(), *_activity, [this] { OnCollectButtonClicked(); });
    // Raised by 20 to make room for a progress bar.
    _collectButton->Transform().SetAnchoredPosition({0, _progressBar ? 20.0f : 0});
    _collectButton->Show();
}

// Call this only after ShowCollectButton has made the button.
engine::Transform& BaseBuildingView::CollectButtonRect() const { return _collectButton->Transform(); }

void BaseBuildingView::HideCollectButton() {
    if (_collectButton) _collectButton->Hide(true);
}

void BaseBuildingView::OnCollectButtonClicked() {
    const BuildingState* const state = State();
    // CollectTrainedUnits sets this lock while it awaits an answer, which keeps a second tap from
    // collecting again.
    if (!state || _activity->PreventCollectButtonClicks) return;
    _baseView->UnselectCurrentSlot();
    // Production buildings come first, even if they have a screen. Others with a screen open it,
    // and the rest are collected on the spot.
    if (state->As<ProductionState>()) {
        _activity->Collect(*state);
        UpdateStatus(false);
    } else if (_activity->HasScreenFor(state->TypeOfBuilding())) {
        _activity->OpenBuilding(*state);
    } else {
        CollectResources();
    }
}

void BaseBuildingView::CollectResources() {
    const BuildingState& state = *State();
    // Amount and product are read before Collect, which may change the state they come from. With
    // nothing to collect, Collect is still called but no animation follows.
    const int32_t amount = state.GetCollectableAmount();
    const ResourceType product = state.Config->ProductionType;
    _activity->Collect(state);
    if (amount < 1) return;
    // The button must be there for the animations below, as the resources fly from its place.
    ShowCollectButton();
    if (product == ResourceType::Iron || product == ResourceType::Food)
        _activity->Manager().AnimateResource(product, amount, nullptr, &_collectButton->Transform(), 0.5f, 1);
    _collectButton->StartCollectAnimation(amount);
}

// ---- construction ----

void BaseBuildingView::PlayConstructionsSound() {
    if (!IsActive()) return;
    // Stops the loop sound of the whole group, so buildings under construction don't sound over
    // one another.
    ZorAudio::StopAllOfGroup(_constructBuildingLoopSound);
    const ZorPlayResult sound = ZorAudio::PlaySound(_constructBuildingLoopSound);
    sound->AdjustVolume(0);
    // Starts silent, rises to 0.3 and then fades out. The callback belongs to the sound itself, so
    // it holds a weak pointer; a shared one could keep the sound alive.
    sound->FadeToVolume(0.3f, 0.5f, [weak = std::weak_ptr(sound)] {
        if (const auto playing = weak.lock()) playing->FadeOut(5);
    });
}

// A move plays the front effect alone, while finished construction also gets the one behind the
// picture. The loop sound gives way to the closing sound.
void BaseBuildingView::ShowConstructionFinishedAnimation(bool relocated) {
    if (!IsActive()) return;
    if (!relocated) PlayEffect(_finishAnimationBack, 0);
    _baseView->BringAnimationToFrontLayer(PlayEffect(_finishAnimationFront, 1));
    ZorAudio::StopAllOfGroup(_constructBuildingLoopSound);
    ZorAudio::PlaySound(_constructBuildingEndSound);
}

// An index of 0 puts the effect at the picture's own place among the siblings, and 1 puts it just
// after.
engine::Object& BaseBuildingView::PlayEffect(const TemplateRef& effect, int32_t relativeIndex) {
    auto& root = effect->Instantiate<AnimationRoot>(&Owner());
    root.Owner().SetSiblingIndex(_image->Owner().SiblingIndex() + relativeIndex);
    root.Init(true, {.TintGradient = "Fire"}, 0);
    root.Owner().SetActive(true);
    // The effect removes itself once its duration has passed. The handle is tested because the
    // object may have been destroyed before then, for example together with this view.
    BehaviourExtension::StartTask(*this, Task::WaitForSeconds(root.Duration()))
        ->AddFinalizer([object = engine::Handle(&root.Owner())] {
            if (object) object->Destroy();
        });
    return root.Owner();
}

}  // namespace morvik
