/*
 * Shows what was received as a grid of cards and closes when the player claims them. Prepare
 * creates the view and has it build one card for each entity, each with a callback that leads back
 * to ShowInfo. An empty list is allowed: the view then shows progress and disables the claim
 * button, and the screen closes by itself when the continuation ends. The button's interactable
 * state thus tells the activity which of the two cases it is in. In certain tutorial steps the
 * button's action is replaced.
 */
#include "screens/summons/reveal/summon_claim_activity.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/device/engine_log.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/map/level_id.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/map/openers.h"
#include "screens/summons/reveal/summoned_entities.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/presentation/portraits/weapon_portrait.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(SummonClaimActivity) = {};
COMPONENT_FIELDS(SummonClaimViewController) = {
    FIELD(_scroll), FIELD(_grid),  FIELD(_cardTemplate), FIELD(_claimButton), FIELD(_progressIndicator),
    FIELD(_dialog), FIELD(_title),
};
COMPONENT_FIELDS(SummonClaimItem) = {
    FIELD(_heroPortrait),     FIELD(_weaponPortrait), FIELD(_bonusDrawObjects),
    FIELD(_eventDrawObjects), FIELD(_costumeIcon),    FIELD(_eventDrawText),
};

namespace {

// The entity must have an id; unlike value_or elsewhere, value() offers no fallback.
WeaponDefinition NewWeaponOf(const EntityIdWithAmount& entity) { return {entity.Id.value(), 1, 1}; }

}  // namespace

SummonClaimActivity& ActivityManager::ShowSummonClaimView(const TextKey& titleKey, const Entities& entities) {
    SummonClaimActivity& screen = Screen<SummonClaimActivity>();
    // The screen is prepared from references to the arguments, so this must happen before the
    // function returns.
    PushActivity(screen, [&] { screen.Prepare(titleKey, entities); });
    return screen;
}

void SummonClaimActivity::Prepare(const TextKey& titleKey, const std::vector<EntityIdWithAmount>& items) {
    InstantiateView(_view);
    _view->Configure(titleKey, items, *this);
    _title = titleKey;
    // Title and items are kept for ShowAgain, which can open the same view later.
    _items = items;
    // Closes only a screen that has nothing to claim. With cards shown, the button is interactable
    // and the player's claim closes it.
    _continuationEnded = ProgressManager().OnContinuationEnded.Subscribe([this] {
        if (!_view->ClaimButton().IsInteractable()) Close();
    });
}

std::function<void()> SummonClaimActivity::ShowAgain() const {
    // An empty function tells the caller that there is nothing to show again.
    if (_items.empty()) return {};
    // Holds copies and not this activity, so it still shows the same items after the screen has
    // been prepared with others.
    return [manager = _activityManager, title = _title, items = _items] { manager->ShowSummonClaimView(title, items); };
}

// The result follows the button: true for an empty list, false as soon as there is something to
// claim.
bool SummonClaimActivity::HandleBackAction() { return !_view->ClaimButton().IsInteractable(); }

void SummonClaimActivity::ShowInfo(const EntityIdWithAmount& entity) {
    // HeroOf also finds a hero for some entities of type Item, which Configure marks with the
    // costume icon. Whatever has no hero is opened as a weapon.
    if (const HeroConfiguration* const hero = SummonedEntities::HeroOf(entity, Config())) {
        return Manager().StartHeroInfoActivity(HeroDefinition::BasicHeroWithId(hero->Id));
    }
    Manager().StartWeaponInfoActivity(NewWeaponOf(entity));
}

void SummonClaimActivity::CheckTutorials() {
    const std::string step = TutorialStepToShow();
    CustomButton& claim = _view->ClaimButton();
    // This step only points at the button, whose normal claim action stays in force.
    if (step == "training_claim_hero") return PointAt(claim.RectTransform(), ArrowPosition::Right, false);
    const bool leadsToMap = step == "summon_claim_daily_weapon", explained = step == "summon_claim_hero";
    // In any other step, or in none, the screen behaves as usual.
    if (!leadsToMap && !explained && step != "summon_claim_daily_hero" && step != "summon_claim_weapon") return;

    claim.OnClick = {};  // the tutorial leads on from here
    // Takes the place of the claim action. For the daily weapon the map is opened first and the
    // step completed after it.
    const auto goOn = [this, leadsToMap] {
        if (leadsToMap) StartMapActivity(Manager(), MapSeasons::Season1, LevelDifficultyMode::Normal);
        CompleteStep();
    };
    // Only the summon_claim_hero step brings its text along; the others pass an empty key.
    Manager().ForceUserInput(claim.RectTransform(), goOn, ArrowPosition::None,
                             explained ? TutorialTracker::Get().ActiveStepText() : TextKey(),
                             engine::Alignment::LowerCenter, true, false);
}

// ---- the view ----

CustomButton& SummonClaimViewController::ClaimButton() const { return *_claimButton; }

void SummonClaimViewController::Configure(const TextKey& titleKey, const std::vector<EntityIdWithAmount>& items,
                                          SummonClaimActivity& activity) {
    constexpr size_t MostInOneRow = 3;
    engine::Object& content = _grid->Owner();
    // Cards from an earlier call would otherwise stay beside the new ones.
    content.DestroyChildren();
    const bool singleRow = items.size() <= MostInOneRow;
    // Three items stay in one row at scale 1.7, while four already make two rows at 0.94.
    _grid->ConstraintCount = singleRow ? 1 : 2;
    // As large as fits; where more than ten cards are in two rows, the sixth column shows its edge.
    content.Transform().SetLocalScale(!singleRow ? 0.94f : items.size() == MostInOneRow ? 1.7f : 2.1f);
    for (const EntityIdWithAmount& entity : SummonedEntities::InDisplayOrder(items, activity.Config())) {
        SummonClaimItem& card = _cardTemplate->Instantiate<SummonClaimItem>(&content);
        card.Owner().SetName(entity.Id.value_or(""));
        // The entity is copied into the callback, because the ordered list ends with this loop and
        // the card is tapped later.
        card.Configure(entity, activity.Progress(), [&activity, entity] { activity.ShowInfo(entity); });
    }
    _title->SetKey(titleKey);
    // Indicator and button are opposites: an empty list shows progress and cannot be claimed.
    _progressIndicator->SetActive(items.empty());
    _claimButton->SetInteractable(!items.empty());
    _claimButton->OnClick = [&activity] {
        ZorAudio::PlaySound("ui_collect_valuable");
        activity.Close();
    };
    // An active view gets no OnEnabled for the new cards, so the scrolling is done here; an
    // inactive one scrolls when it is enabled.
    if (IsActive()) ScrollToStart();
}

void SummonClaimViewController::OnEnabled() {
    // The reveal plays each time the view is enabled, not when it is merely configured again.
    BehaviourExtension::StartTask(
        *this, CommonUtils::RevealAnimationTask(_dialog->Transform(), UiAnimations::Instance().DialogRevealAnimation));
    ScrollToStart();
}

void SummonClaimViewController::ScrollToStart() {
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { _scroll->SetHorizontalPosition(0); });
}

void SummonClaimItem::Configure(const EntityIdWithAmount& entity, const GameProgress& progress,
                                const std::function<void()>& onInfoButtonClick) {
    // Decides the kind of card: a hero found here takes precedence, then the weapon type is
    // checked.
    const HeroConfiguration* const hero = SummonedEntities::HeroOf(entity, *progress.Config);
    const bool weapon = entity.Type == EntityType::Weapon;
    if (hero) {
        _heroPortrait->SetDefinition(HeroDefinition::BasicHeroWithId(hero->Id));
    } else if (weapon) {
        _weaponPortrait->SetDefinition(NewWeaponOf(entity));
    } else {
        // An unsupported entity is logged and does not stop the others. Its card stays, with both
        // portraits hidden below.
        engine::EngineLog::Write(LogKind::Error, "Unsupported summon entity type " + NameOf(entity.Type) + " (" +
                                                     entity.Id.value_or("") + ")");
    }
    // Both portraits are set up alike, whichever of them is shown.
    for (CardPortrait* portrait : std::initializer_list<CardPortrait*>{_heroPortrait.Get(), _weaponPortrait.Get()}) {
        portrait->OnClick = onInfoButtonClick;
        portrait->InScrollableList = true;
    }
    // Each is switched explicitly on or off, so the result does not depend on the template's
    // state.
    _heroPortrait->Owner().SetActive(hero != nullptr);
    _weaponPortrait->Owner().SetActive(weapon);
    // A hero found for an entity of type Item means a costume; a plain hero gets no icon.
    _costumeIcon->SetActive(hero && entity.Type == EntityType::Item);
    _bonusDrawObjects->SetActive(SummonedEntities::IsBonusSummon(entity, progress));

    const std::string eventText = SummonedEntities::EventDrawText(entity, progress);
    _eventDrawText->SetKey(eventText);
    // An empty text means that the card has no event mark, so its objects are hidden.
    _eventDrawObjects->SetActive(!eventText.empty());
}

}  // namespace morvik
