// The base screen's slots: what they show, finding one, and moving buildings between them.

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/services/user_settings.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/building_state.h"
#include "rules/model/base/production/weaponsmith_state.h"
#include "rules/state/game_progress.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/base/view/base_view_controller.h"
#include "screens/crafting/openers.h"
#include "screens/hud/overlay_controller.h"
#include "screens/minigames/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

namespace {

// Kept free for the tutorials.
constexpr const char* TrainingCampSlot = "area2_a1";
constexpr const char* ForgeSlot = "area2_b1";

}  // namespace

const BuildingState* BaseActivity::TryGetBuildingState(Slot slot) const {
    return CurrentBase().TryGetBuildingState(slot);
}

// The look-up uses the slot that the base returns from GetVisualSlot, not the one passed in, so
// the data may belong to another slot id.
const BuildingSlotClientData& BaseActivity::GetVisualSlotData(Slot slot) const {
    return Looks().Slot(CurrentBase().GetVisualSlot(slot));
}

SpriteRef BaseActivity::GetBuildingSprite(BuildingType type, int32_t level) const {
    return Looks().BuildingsClientData.at(type).GetSpriteForLevel(level);
}

// An empty slot is drawn by its slot type, taken from the configuration. An occupied one is drawn
// by its building and, while work goes on, by a picture of the work instead of the level.
SpriteRef BaseActivity::GetSlotSprite(Slot slot) const {
    const BuildingState* const state = TryGetBuildingState(slot);
    if (!state) return Looks().GetSlotSprite(BaseConfiguration().GetSlotType(slot));
    const BuildingClientData& data = Looks().BuildingsClientData.at(state->TypeOfBuilding());
    if (!state->ConstructionOngoing()) return data.GetSpriteForLevel(state->Level);
    // Level 0 during construction means a first build, anything higher an upgrade. A building at
    // level 3 with work under way gets UpgradeInProgress; once the work is over, the line above
    // draws it by its level.
    return state->Level == 0 ? data.ConstructInProgress : data.UpgradeInProgress;
}

// Null means no shadow, which is the answer for an empty slot and for a building under
// construction, so callers must accept it.
SpriteRef BaseActivity::GetSlotShadowSprite(Slot slot) const {
    const BuildingState* const state = TryGetBuildingState(slot);
    if (!state || state->ConstructionOngoing()) return nullptr;
    return Looks().BuildingsClientData.at(state->TypeOfBuilding()).ShadowSprite;
}

// Uses the same test as the shadow, so a building site shows neither a shadow nor moving parts.
std::vector<ExtraAnimationData> BaseActivity::GetExtraAnimations(Slot slot) const {
    const BuildingState* const state = TryGetBuildingState(slot);
    if (!state || state->ConstructionOngoing()) return {};
    return Looks().BuildingsClientData.at(state->TypeOfBuilding()).GetExtraAnimations(state->Level);
}

TextKey BaseActivity::GetTitle(const BuildingState& state) {
    return Language::GetBuildingNameKey(state.TypeOfBuilding());
}

// Level 0 gives an empty key, so a building that is still in its first construction shows no level
// text.
TextKey BaseActivity::GetLevelText(int32_t level) {
    return level == 0 ? TextKey() : TextKey::Format(Language::CombinedTexts, TextKey("weapon.level"), level);
}

// Reaching the requirement is enough: with a requirement of 5, a stronghold at level 4 leaves the
// section locked and one at level 5 opens it.
bool BaseActivity::IsSectionLocked(const BaseSectionData& section) const {
    return CurrentBase().Stronghold().Level < section.StrongholdLevelRequirement;
}

// Last means last in the order of BaseSectionsData. With requirements 1, 3 and 5 and a stronghold
// at level 4, the second section is returned. If all of them are locked, the first one is returned
// anyway.
const BaseSectionData& BaseActivity::GetLastUnlockedSection() const {
    const BaseSectionData* last = &Looks().BaseSectionsData.at(0);
    for (const BaseSectionData& section : Looks().BaseSectionsData) {
        if (!IsSectionLocked(section)) last = &section;
    }
    return *last;
}

// Takes the first locked section in list order, which is the third in the case of requirements 1,
// 3 and 5 at level 4. Null means that nothing is left to unlock, so callers have to test for it.
const BaseSectionData* BaseActivity::GetNextLockedSection() const {
    for (const BaseSectionData& section : Looks().BaseSectionsData) {
        if (IsSectionLocked(section)) return &section;
    }
    return nullptr;
}

// One advanced building that this one can be converted to right now is enough. A building that is
// already advanced is ruled out before its targets are looked up.
bool BaseActivity::ShouldShowConvertIndicator(const BuildingState& state) const {
    if (state.Config->IsAdvanced()) return false;
    return std::ranges::any_of(CurrentBase().GetAdvancedBuildingSpecsConvertableFrom(state), [&](const auto& spec) {
        return CurrentBase().CanConvertToAdvancedBuilding(spec.Config->Type, 0, state.Slot) == OperationResult::Ok;
    });
}

// Returns ids in the order of the client slot data. An empty list means that no open, free slot of
// the building's slot type remains.
std::vector<std::string> BaseActivity::FindFreeSlotsForBuilding(BuildingType buildingType) const {
    const BuildingSlotType slotType = BaseConfiguration().Buildings.Item(buildingType).SlotType;
    std::vector<std::string> slots;
    for (const BuildingSlotClientData& slot : Looks().BuildingSlotsClientData) {
        // The two tutorial slots are left out even when they are unlocked, free and of the right
        // type, so the result can be empty while one of them stands empty.
        if (slot.Id == TrainingCampSlot || slot.Id == ForgeSlot || BaseConfiguration().GetSlotType(slot.Id) != slotType)
            continue;
        if (CurrentBase().IsSlotUnlocked(slot.Id) && CurrentBase().IsSlotFree(slot.Id)) slots.push_back(slot.Id);
    }
    return slots;
}

// ---- going somewhere ----

void BaseActivity::SelectBuilding(Slot slot) { _view->SelectBuilding(slot, true); }
void BaseActivity::GoToStronghold() { SelectBuilding(BaseConfiguration::StrongholdSlot); }
void BaseActivity::GoToBuilding(BuildingType buildingType) { _view->RepositionAndSelectBuilding(buildingType); }

// Moves the camera to the slot even when it is still locked, and then tells the player which level
// opens it. An empty id is ignored.
void BaseActivity::SelectSlot(Slot slot) {
    if (slot.empty()) return;
    _view->RepositionToSlot(slot, 0);
    // The highlight runs later, after the camera has been sent off, so the lambda captures slot by
    // value and not by reference.
    BehaviourExtension::ExecuteDelayedAction(*this, [this, slot] { _view->HighlightSlot(slot); });
    if (!CurrentBase().IsSlotUnlocked(slot)) {  // it lies in the fog
        Manager().ShowLightweightNotification(
            {"base.upgrade.levelrequirement", BaseConfiguration().Slots.Item(slot).LevelRequirement});
    }
}

void BaseActivity::GoToWatchtower(bool openWatchtower) {
    if (openWatchtower) return StartWatchtower(Manager());
    SelectSlot(BaseConfiguration::WatchtowerSlot);
}

// With at least one camp, the one with the highest level is selected. With none, the player is
// taken to where a camp can be built, or to the stronghold if that must grow first.
void BaseActivity::SelectHighestTrainingCamp() {
    const auto camps = CurrentBase().GetBuildings(BuildingType::TrainingCamp, false);
    // The empty test has to come first, because max_element would return the end, which must not
    // be dereferenced. Among equals the first wins: levels 2, 4, 4 select the second camp.
    if (!camps.empty()) return SelectBuilding((*std::ranges::max_element(camps, {}, &BuildingState::Level))->Slot);

    const int32_t required =
        BaseConfiguration().Buildings.Item(BuildingType::TrainingCamp).GetRequiredStrongholdLevel();
    // There is no building to select here, so only the camera moves. With a required level of 3, a
    // stronghold at 3 passes and one at 2 leads to the dialog.
    if (CurrentBase().Stronghold().Level >= required) return _view->RepositionToSlot(TrainingCampSlot, 0);
    Manager().ShowSimpleDialog("UpgradeStrongholdToBuildTrainingCamp", "base.building.trainingcamp",
                               {"base.building.trainingcamp.requirement", required});
    GoToStronghold();
}

// A building's screen is named after its kind.
bool BaseActivity::HasScreenFor(BuildingType buildingType) const {
    // A screen whose name does not follow this pattern is not found, even if OpenBuilding has a
    // case for its building. The two must be kept in step by hand.
    return _activityManager->FindScreen(NameOf(buildingType) + "Activity") != nullptr;
}

// A kind of building without a case here does nothing when opened. The forge, the training camp
// and the weaponsmith are also told which slot they were opened from.
void BaseActivity::OpenBuilding(const BuildingState& state) {
    ActivityManager& screens = Manager();
    switch (state.TypeOfBuilding()) {
        case BuildingType::Watchtower: return StartWatchtower(screens);
        case BuildingType::Forge: return StartForgeActivity(screens, state.Slot);
        case BuildingType::TrainingCamp: return StartTrainingCampActivity(screens, state.Slot);
        case BuildingType::Casino: return StartCasinoActivity(screens);
        case BuildingType::Bank: return StartBankActivity(screens);
        case BuildingType::Weaponsmith:
            if (Progress().Config->Weaponsmith->Enabled) return StartWeaponsmithActivity(screens, state.Slot);
            return screens.ShowSimpleDialogWide("AdvancedBuildingDisabled", "dialog.advancedbuilding.disabled.title",
                                                "dialog.advancedbuilding.disabled.message");
        default: return;
    }
}

void BaseActivity::ShowInfoDialog(const BuildingState& state) {
    ActivityManager::Buttons buttons;
    if (!TutorialInProgress() && BaseConfiguration().Slots.Item(state.Slot).CanBeRelocated()) {
        // The slot id is copied into the lambda, because state is a reference and the button is
        // pressed only later.
        buttons.emplace_back("button.relocate", Manager().CloseThen([this, slot = state.Slot] {
            // Must be set before StartRelocate: the delayed hint check then finds the flag set,
            // and a player who came through this button is not shown the hint.
            UserSettings::Settings().RelocateHintShown = true;
            StartRelocate(slot);
        }));
    }
    ShowDialogBuildingInfo(Manager(), GetTitle(state), state, std::move(buttons));
}

// ---- relocation ----

void BaseActivity::StartRelocate(Slot slot) {
    constexpr float HintDelay = 0.3f;
    const auto& slots = BaseConfiguration().Slots;
    // A second start during a move changes nothing, so the slot remembered for the first move is
    // kept.
    if (RelocatingBuilding() || !slots.Item(slot).CanBeRelocated() || !TryGetBuildingState(slot)) return;
    // This field holds the source of the move until ExitRelocateMode clears it;
    // FinalizeBuildingRelocation reads it.
    _relocatingSlot = slot;

    std::vector<std::string> targets;
    for (const BuildingSlotClientData& other : Looks().BuildingSlotsClientData) {
        // Occupied slots are offered as targets too, since only the source, fixed slots and locked
        // slots are left out. CanRelocateBuilding has the last word once a target is chosen.
        if (other.Id != slot && slots.Item(other.Id).CanBeRelocated() && CurrentBase().IsSlotUnlocked(other.Id))
            targets.push_back(other.Id);
    }
    _view->EnterRelocateMode(_relocatingSlot, targets);
    Manager().OverlayController().HideUi();
    BehaviourExtension::ExecuteDelayedAction(*this, HintDelay, [this] { ShowRelocateHintIfNeeded(); });
}

void BaseActivity::ShowRelocateHintIfNeeded() {
    // The exchange sets the flag and returns its old value in one step. It is reached only if the
    // screen is active, so a hint suppressed because the player has left is not used up.
    if (Status != ActivityStatus::Active || std::exchange(UserSettings::Settings().RelocateHintShown, true)) return;
    Manager().ShowSimpleDialog("RelocateHint", "relocatehint.title", "relocatehint.message");
}

// If the move is refused, relocate mode stays on and another target can still be chosen.
void BaseActivity::FinalizeBuildingRelocation(Slot targetSlot) {
    if (CurrentBase().CanRelocateBuilding(_relocatingSlot, targetSlot) != OperationResult::Ok) return;
    GameProgressManager().RelocateBuilding(_relocatingSlot, targetSlot);
    // Has to follow the move, because it clears _relocatingSlot, which the two calls above read.
    ExitRelocateMode(true);
    ZorAudio::PlaySound("ui_tap");
}

// Takes back what StartRelocate set up: the remembered slot, the view's mode and the hidden HUD.
void BaseActivity::ExitRelocateMode(bool animated) {
    _relocatingSlot.clear();
    _view->ExitRelocateMode(animated);
    Manager().OverlayController().ShowUi(animated);
}

}  // namespace morvik
