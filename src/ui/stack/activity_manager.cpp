/*
 * Sets up the owner of the screen stack and gives the rest of the UI its small services. On
 * awaking it adds the classes of the screen table to its own object, runs the table's set-up
 * functions and then subscribes to progress, server and configuration events. What comes and goes
 * in the progress only flags suspended screens, which rebuild their lists on their return and not
 * at once. Screens live as long as this object, whereas a dialog is made anew from its template by
 * each call of MakeDialog(). StartFirstActivity() has to come after the set-up, since it relies on
 * the table and on the screens added here.
 */
#include "ui/stack/activity_manager.h"

#include <algorithm>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "engine/assets/assets.h"
#include "engine/scene/template.h"
#include "net/messages/progress_messages.h"
#include "rules/common/glh.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/weapons/weapon_events.h"
#include "rules/shop/shop_events.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/stack/layers/information_box.h"
#include "ui/stack/screen_table.h"
#include "ui/stack/stack_layers.h"
#include "ui/stack/stack_link.h"

// The set-up and the small services. The moves are in navigation.cpp.

namespace morvik {

COMPONENT_FIELDS(ActivityManager) = {
    FIELD(_overlayController),     FIELD(_dialogsTransform), FIELD(_informationBox),
    FIELD(_forcedInputMask),       FIELD(_animationView),    INJECT(_gameProgressManager),
    INJECT(_configurationManager), INJECT(_serverConnector), INJECT(_assetBundlesManager),
};

namespace {

// The class name is the file name: RewardDialog is looked for at "Prefabs/Dialogs/RewardDialog".
// Whoever renames a dialog's class must move its template too.
std::string DialogPath(const engine::ComponentType& type) { return "Prefabs/Dialogs/" + type.Name(); }

// The test comes first so that the message is put together only on failure. `fault` is joined
// straight to the path and so begins with a space.
void AssertOfDialog(bool condition, const engine::ComponentType& type, const char* fault) {
    if (condition) return;
    GLH::AssertWithContext(false,
                           "Tried to inject Dialog of type [" + type.Name() + "], but " + DialogPath(type) + fault);
}

// Those that lie under another screen now build their lists anew when they come back.
void MarkAsDirty(const ActivityManager& manager, std::initializer_list<const char*> classNames) {
    // Screens are given by name, so their headers are not needed here; a name that finds nothing
    // is skipped. A screen that is not suspended keeps its flag as it was.
    for (const char* className : classNames) {
        Activity* const screen = manager.FindScreen(className);
        if (screen && screen->Status == ActivityStatus::Suspended) screen->RefreshViewOnResume = true;
    }
}

}  // namespace

// Both are defaulted here and not in the header: unique_ptr must know PopupManager whole to
// destroy it, and so the header's other users need not.
ActivityManager::ActivityManager() = default;
ActivityManager::~ActivityManager() = default;

// The screens come first, because the set-up functions are handed this manager and may look for
// them. Keep() holds the subscriptions in the manager itself, as their lambdas carry a bare
// `this`.
void ActivityManager::PostAwake() {
    InjectActivities();
    for (const ScreenTable::SetUp setUp : ScreenTable::Current().SetUps) setUp(*this);
    Keep(_gameProgressManager->OnNewDailyOfferStarted.Subscribe([this](const auto&...) {
        if (IOverlay* overlay = _overlayController->Get<IOverlay>()) overlay->SetNewDailyOfferSeen(false);
    }));
    Keep(_serverConnector->OnNewSessionStarted.Subscribe([this] { PopupManager().Clear(); }));
    // Taken before the subscription below: when an update comes, the manager still shares in the
    // rules from which the open screens were filled.
    _rules = _configurationManager->LogicConfiguration();
    Keep(_configurationManager->OnConfigurationUpdated.Subscribe([this] { KeepFormerRules(); }));
    Keep(_gameProgressManager->OnContinuationEnded.Subscribe([this] { CheckPopupsSoon(); }));
    // Screens that lie under others take over what has come and gone meanwhile.
    const auto heroes = [this](const auto&) { MarkHeroesAsDirty(); };
    // Takes an argument of whatever type, as `heroes` does, so one lambda serves events with
    // different payloads.
    const auto weapons = [this](const auto&) { MarkWeaponsAsDirty(); };
    Keep(_gameProgressManager->OnHeroAdded.Subscribe(heroes));
    Keep(_gameProgressManager->OnHeroRemoved.Subscribe(heroes));
    Keep(_gameProgressManager->OnWeaponAdded.Subscribe(weapons));
    Keep(_gameProgressManager->OnWeaponRemoved.Subscribe(weapons));
    Keep(_gameProgressManager->OnItemCountChanged.Subscribe([this](const auto&) { MarkInventoryAsDirty(); }));
    Keep(_gameProgressManager->OnProductPurchased.Subscribe(heroes));  // room for teams and heroes
}

void ActivityManager::Initialize() {
    ZorBehaviour::Initialize();
    if (IForcedInputMask* mask = _forcedInputMask->Get<IForcedInputMask>()) mask->BuildMaskTexture();
    using Notification = morvik::ShowLightweightNotification;
    // Nothing is handed to Keep() here, so the handler may outlast the manager. It therefore holds
    // a handle and does nothing once that is empty.
    _serverConnector->HandleMainServiceMessage<Notification>(
        [self = engine::Handle<ActivityManager>(this)](const Notification& notification) {
            if (self) self->HandleServerLightweightNotification(notification);
        });
}

// Views and dialogs are built when they are first shown; a missing dialog is told at the start.
void ActivityManager::InjectActivities() {
    // One component per class, all on this object: that is where Screen<T>() and FindScreen() look
    // for them.
    for (const engine::ComponentType* type : ScreenTable::Current().Screens) {
        GLH::AssertWithContext(type->IsA(Activity::Type()), "Tried to inject Activity of type [" + type->Name() +
                                                                "] which doesn't inherit [Activity]");
        Owner().Add(*type);
    }
    // Asks only whether the template is there, without loading it. A template with the wrong
    // component is not noticed until MakeDialog().
    for (const engine::ComponentType* type : ScreenTable::Current().Dialogs) {
        AssertOfDialog(engine::Assets::Exists<engine::Template>(DialogPath(*type)), *type, " does not exist");
    }
}

// Compares the exact class, so the name of a base class finds nothing. A component of that name
// which is no Activity gives null as well.
Activity* ActivityManager::FindScreen(std::string_view className) const {
    for (engine::Component* part = Owner().FirstComponent(); part; part = engine::Object::NextComponent(*part)) {
        if (part->ActualType().Name() == className) return dynamic_cast<Activity*>(part);
    }
    return nullptr;
}

AbstractDialog& ActivityManager::MakeDialog(const engine::ComponentType& type) {
    const auto original = engine::Assets::Load<engine::Template>(DialogPath(type));
    AssertOfDialog(original != nullptr, type, " does not exist");
    const AbstractDialog* const body = original->Root().Get<AbstractDialog>();
    // MakeDialog<T>() casts the result statically to T and relies on this check. A class derived
    // from the wanted one passes.
    AssertOfDialog(body && body->ActualType().IsA(type), type, " has no such component");
    // Switched off on the template itself, before the copy is made, so that the copy is hidden
    // from its first moment.
    original->Root().SetActive(false);
    AbstractDialog& dialog = original->Instantiate<AbstractDialog>(&DialogsTransform());
    // The opener fills the dialog while it is still inactive and needs its injected fields by
    // then.
    dialog.EnsureInjection();
    return dialog;
}

void ActivityManager::StartFirstActivity() {
    // A copy, so sorting leaves the table as it is. The sort is stable: of starters with the turns
    // 2, 1, 1 the two with 1 are asked first, in the table's order, then the one with 2. The first
    // that returns true ends the search.
    auto starters = ScreenTable::Current().Starters;
    std::stable_sort(starters.begin(), starters.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [turn, start] : starters) {
        if (start(*this)) return;
    }
    throw InvalidOperationException("There is no first screen");
}

// ---- services ----

GameProgressManager& ActivityManager::ProgressManager() const { return *_gameProgressManager; }
ConfigurationManager& ActivityManager::Configurations() const { return *_configurationManager; }
ServerConnector& ActivityManager::Connector() const { return *_serverConnector; }

PopupManager& ActivityManager::PopupManager() {
    // Made at first use, since it needs the StackLink that sits beside the manager on the same
    // object.
    if (!_popupManager) _popupManager = std::make_unique<morvik::PopupManager>(*Get<StackLink>());
    return *_popupManager;
}

void ActivityManager::SetOverlayLayout(OverlayLayoutMode layoutMode, Action navigationButtonAction,
                                       bool animateProvince) {
    // An overlay object without an IOverlay is allowed: the call then does nothing and the action
    // is dropped.
    IOverlay* const overlay = _overlayController->Get<IOverlay>();
    if (overlay) overlay->SetLayout(layoutMode, std::move(navigationButtonAction), animateProvince, false);
}

bool ActivityManager::IsTutorialCompleted(SimpleTutorialType tutorialType) const {
    return _gameProgressManager->CurrentProgress().Tutorials->IsTutorialCompleted(tutorialType);
}

bool ActivityManager::IsTutorialRunning() const {
    // Asked first, so that without a valid progress the answer is "no" and CurrentProgress() is
    // not touched.
    return _gameProgressManager->HasValidGameProgress() &&
           _gameProgressManager->CurrentProgress().Tutorials->CurrentTutorialType != TutorialType::None;
}

void ActivityManager::ChangePlaylist(PlaylistType playlist) {
    engine::Existing(CurrentActivity()).PlaylistType = playlist;
}

void ActivityManager::MarkHeroesAsDirty() {
    // Also reached by purchases and by a change of costume, not just by heroes that come and go.
    MarkAsDirty(*this, {"RosterActivity", "HeroLevelUpActivity", "TeamEditingActivity", "RaidsActivity"});
}

void ActivityManager::MarkWeaponsAsDirty() {
    // Three of these names stand in the heroes' list too; being marked twice changes nothing, as
    // the mark is a mere flag.
    MarkAsDirty(*this, {"RosterActivity", "WeaponAscensionActivity", "TeamEditingActivity", "RaidsActivity"});
}

void ActivityManager::MarkInventoryAsDirty() { MarkAsDirty(*this, {"InventoryActivity", "TeamEditingActivity"}); }

void ActivityManager::ChangeActiveCostume(Id ownedHeroId, OptionalId costumeId) {
    // Marked before the event is fired, so a listener that uncovers one of these screens finds it
    // flagged already.
    MarkHeroesAsDirty();
    ActiveCostumeChanged.Fire(ownedHeroId, costumeId);
}

}  // namespace morvik
