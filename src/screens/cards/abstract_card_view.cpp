/*
 * Fills and runs a large card with a front of figures and buttons and a back for a close look at
 * the art. Prepare takes the card's data and the screen and must come first, because the other
 * steps read them. Refresh then updates the changing figures; enabling the view refreshes again,
 * starts the reveal and binds the taps. The examine flag tells which side is up, and with it
 * whether swiping, zooming and the bursts under a finger are on. Disabling hands an owned card's
 * favourite flag back to the screen.
 */
#include "screens/cards/abstract_card_view.h"

#include <algorithm>

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "client/runtime/ui_tools.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/canvas.h"
#include "engine/scene/template.h"
#include "screens/cards/card_scroller_selector.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/presentation/effects/particles.h"
#include "ui/presentation/portraits/individual_stats.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

namespace {

constexpr float FlipDuration = 0.2f;
constexpr float ExplosionLifetime = 0.5f;

// The art stands in the window of the front side, and fills the back.
constexpr Vector2 FrontStagePosition{0, 222};
constexpr float BackStageScale = 1.5f;

// A side is turned by squeezing its width: 1 faces the viewer, 0 is edge-on. Height and depth
// become 1.
void SetWidthScale(engine::Object& object, float scale) { object.Transform().SetLocalScale({scale, 1, 1}); }

}  // namespace

COMPONENT_FIELDS(AbstractCardView) = {FIELD(_card), FIELD(_buttonsParent), FIELD(_loreCurve), FIELD(_buttonTemplate),
                                      FIELD(_explosionTemplate)};

Activity& AbstractCardView::Screen() const { return *_screen; }
ActivityManager& AbstractCardView::Manager() const { return _screen->Manager(); }
CardScrollerSelector& AbstractCardView::Scroller() { return *_card->Get<CardScrollerSelector>(); }
GenericButton& AbstractCardView::CloseButton() { return Part<GenericButton>("Front/Close"); }
engine::Image& AbstractCardView::SpriteImage() { return Picture("Art/Content/Stage/Anchor/Sprite"); }
bool AbstractCardView::AnimatingDialogReveal() const { return _animationTask && _animationTask->IsAlive(); }

// ---- drawing ----

void AbstractCardView::Prepare(std::shared_ptr<CardViewConfig> viewConfig, ICardActivity& activity,
                               bool hasLevelUpButtons, bool showMaxLevelDisclaimer, Action onClaimAll) {
    _activity = &activity;
    // Manager() reads through _screen, so this has to be set before the lines below ask it for the
    // current dialog.
    _screen = activity.Behaviour();
    _viewConfig = std::move(viewConfig);
    _showMaxLevelDisclaimer = showMaxLevelDisclaimer;
    _previousActivityWasDialog = Manager().CurrentDialog() != nullptr;
    _previousActivityWasSummonClaim =
        Manager().Started() && Manager().CurrentActivity() == Manager().FindScreen("SummonClaimActivity");

    CardViewConfig& shown = ViewConfig();
    for (const char* path : {"Front/Title/Name", "Back/Name"}) Label(path).SetKey(shown.Name());
    for (const char* path : {"Front/Title/FancyName", "Back/FancyName"}) Label(path).SetKey(shown.FancyName());
    Label("Front/Rarity/Name").SetKey(Language::GetRarityName(shown.Rarity()));
    PrepareTooltips();

    shown.AssignSprite(SpriteImage(), WhileThisCardIsShown());
    SpriteImage().Transform().SetAnchoredPosition(shown.CardPosition());
    SpriteImage().Transform().SetLocalScale(shown.CardScale());

    Show("Front/Sidebar", shown.IsOwned());
    ConfigureButtons(hasLevelUpButtons, std::move(onClaimAll));
    Show("MaxLevelDisclaimer", showMaxLevelDisclaimer);
    Part<IndividualStats>("Front/SimpleStats")
        .InitStats(shown.Stats(), shown.ShowPlusSignInStats(), shown.StatsShownAsBonus(), false, false);
    Part<IndividualStats>("Front/ExtendedStats").InitStats(shown.Stats(), true, true, false, true);
    PrepareElementData(Manager().Configurations().BattleClientConfiguration().ElementClientData(shown.ElementType()));
    OnPrepare();

    // A card prepared while the back is up turns to the front with the usual animation, which also
    // poses the art. Otherwise the front pose is set directly, after stopping any running turn,
    // whose next step would squeeze the sides again.
    if (_examineActive && shown.IsOwned() && IsActive()) return SetExamineMode(false);
    _examineActive = false;
    StopRoutine(_examineFade);
    SetSideWidths(1, 0);
    PoseArt(false);
}

void AbstractCardView::PrepareTooltips() {
    OnTooltip("Front/Level", [this](engine::Transform& rect) { ShowLevelTooltip(Screen().Manager(), rect); });
    OnTooltip("Front/TeamCost", [this](engine::Transform& rect) { ShowTeamCostTooltip(Screen().Manager(), rect); });
    OnTooltip("Front/Power", [this](engine::Transform& rect) { ShowPowerTooltip(Screen().Manager(), rect); });
}

void AbstractCardView::OnTooltip(std::string_view path, std::function<void(engine::Transform&)> show) {
    OnTap(path, [button = engine::Handle(Part(path)), show = std::move(show)] { show(button->Transform()); });
}

CardViewConfig::SpriteTest AbstractCardView::WhileThisCardIsShown() {
    // The id is copied now and compared with the view's card when the test runs: a picture asked
    // for card A meets B's id after a swipe, and the test fails. The handle covers a view that is
    // gone by then.
    return [view = engine::Handle(this), id = ViewConfig().ConfigId()](const auto&) {
        return view && view->ViewConfig().ConfigId() == id;
    };
}

void AbstractCardView::PrepareElementData(const ElementClientData& elementData) {
    const CardData& look = elementData.CardData;
    const Color light = look.LightGradient;
    Picture("Front/Frame").SetColor(light);
    Picture("Back/Frame").SetColor({0.85f * light.r, 0.85f * light.g, 0.85f * light.b, 1});
    for (const char* path : {"BackGround", "Front/Title"}) Picture(path).SetColor(elementData.DarkColor);
    Picture("BackGround/Glow").SetColor(elementData.InnerGlowColor.WithAlpha(0.5f));
    Picture("Front/Bottom").SetSprite(look.BottomBackground);
    Picture("Front/Herald").SetSprite(look.EmptyHerald);
    for (const char* path :
         {"Front/Level/Title", "Back/ZoomInfo", "Front/Title/FancyName", "Back/FancyName", "Front/TeamCost/Amount"}) {
        Label(path).SetColor(look.TextColor);
    }
}

void AbstractCardView::ShowDisclaimers(bool monthly, const std::string& maxLevelKey) {
    Show("MonthlyDisclaimer", monthly);
    Show("MaxLevelDisclaimer", _showMaxLevelDisclaimer && !monthly);
    Label("MaxLevelDisclaimer").SetKey(maxLevelKey);
    if (OkButton) OkButton->Owner().SetActive(!monthly && !_showMaxLevelDisclaimer);
}

void AbstractCardView::Refresh() {
    CardViewConfig& shown = ViewConfig();
    shown.Update();
    _rarityStarsController.SetRarity(Part("Front/Rarity/Stars"), shown.Rarity(), shown.Ascension(),
                                     shown.IsOwned() && shown.HasRequirementsToAscend(), false, true);
    Show("Front/Level/Max", shown.HasMaxAscension() && shown.HasMaxLevel());
    Label("Front/Level/Amount").SetText(std::to_string(shown.Level()));
    Label("Front/TeamCost/Amount").SetText(std::to_string(shown.TeamCost()));
    Label("Front/Power/Amount").SetText(std::to_string(shown.Power()));
    RefreshFavoriteToggle();
    RefreshButtons();
    OnRefresh();
    for (const char* path : {"Front/SimpleStats", "Front/ExtendedStats"}) {
        Part<IndividualStats>(path).ChangeStats(shown.Stats(), false, shown.StatsShownAsBonus(), false);
    }
}

// ---- coming and going ----

void AbstractCardView::OnEnabled() {
    // The view can be enabled before it is prepared; ViewConfig() would then dereference null, so
    // nothing happens until there is a card.
    if (!_viewConfig) return;
    Refresh();
    StartReveal();
    BindButtons();
    _buttonsParent->SetActive(!_examineActive);
    if (ITutorialHandler* handler = Screen().TutorialHandler(); handler && _hasButtons) handler->CheckTutorials();
    OnEnter();
}

void AbstractCardView::StartReveal() {
    // The card must stand below a DialogFrame, which carries the reveal and whose dismissal is one
    // more way back.
    DialogFrame& frame = *_card->GetInAncestors<DialogFrame>();
    const UiAnimations& motions = UiAnimations::Instance();
    const AnimationData* const across = _previousActivityWasSummonClaim ? nullptr : &motions.DialogRevealAnimationX;
    _animationTask =
        BehaviourExtension::StartTask(*this, "card_reveal",
                                      CommonUtils::RevealAnimationTask(frame.Transform(), motions.DialogRevealAnimation,
                                                                       0, &frame, !_previousActivityWasDialog, across));
    frame.SetDismissable(true);
    frame.Dismissed = [this] { _activity->GoBack(); };
}

void AbstractCardView::BindButtons() {
    CloseButton().OnClick = [this] { _activity->GoBack(); };
    OnTap("Front/Sidebar/Favorite", [this] { ChangeFavoriteStatus(); });
    OnTap("Front/Sidebar/Examine", [this] {
        // The flag flips as soon as a turn starts, so a second tap during it neither restarts the
        // turn nor plays the sound again.
        if (!_examineActive) SetExamineMode(true);
    });
    OnTap("Back/Close", [this] { SetExamineMode(false); });
}

void AbstractCardView::OnDisabled() {
    // _activity is a plain pointer to the same screen as _screen, so the handle is what tells
    // whether it can still be called while things are torn down.
    if (!_viewConfig || !_screen || !_buttonsParent) return;
    if (ViewConfig().IsOwned()) {
        _activity->ChangeFavoriteStatus(ViewConfig().IsFavorite);
        _activity->MarkAsDirty();
    }
    Part("Explosions").DestroyChildren();
    OnLeave();
}

// ---- buttons ----

void AbstractCardView::ConfigureButtons(bool hasLevelUpButtons, Action onClaimAll) {
    // Builds one of two rows: OK with an optional claim button, or level up and ascend.
    // _hasButtons records which one stands, and RefreshButtons relies on it before it touches the
    // two handles.
    _hasButtons = hasLevelUpButtons;
    _buttonsParent->DestroyChildren();
    if (!hasLevelUpButtons) {
        OkButton = InstantiateButton("button.ok", {}, false, {}, false, true);
        if (onClaimAll)
            ClaimAllButton = InstantiateButton("view.challengeseason.rewards.claim_all", std::move(onClaimAll), false,
                                               {}, false, false);
        return;
    }
    const CardViewConfig& shown = ViewConfig();
    const bool canLevelUp = shown.IsOwned() && shown.HighlightLevelUp();
    const bool canAscend = shown.IsOwned() && shown.HasRequirementsToAscend();
    LevelUpButton = InstantiateButton("common.levelup", {}, shown.HasMaxLevel(), {}, canLevelUp, false);
    LevelUpButton->SetPadding(canLevelUp ? 50 : 30);
    AscendButton = InstantiateButton(shown.AscensionButtonLabel(), {}, shown.HasMaxAscension(), {}, canAscend, false);
    // Replaces the going back that InstantiateButton put on an enabled button for want of an
    // action.
    RefreshButtons();
}

GenericButton& AbstractCardView::InstantiateButton(const std::string& textKey, Action onClick, bool disabled,
                                                   Action onDisabledClick, bool highlighted, bool okButton) {
    GenericButton& button = _buttonTemplate->Instantiate<GenericButton>(_buttonsParent.Get());
    button.Owner().SetName(textKey);
    button.SetContents({textKey});
    button.SetMinimumWidth(okButton ? 350 : 420);
    button.SetActive(!disabled);
    engine::Object& hint = *button.Owner().Find("ButtonSwipe");
    hint.SetActive(highlighted);
    hint.SetAsLastSibling();
    // An empty action means going back. It is filled in before the choice below, so only an
    // enabled button gets it.
    if (!onClick) onClick = [this] { _activity->GoBack(); };
    button.OnClick = disabled ? std::move(onDisabledClick) : std::move(onClick);
    return button;
}

void AbstractCardView::RefreshButtons() {
    if (!_hasButtons) return;
    using Step = void (ICardActivity::*)();
    // Below the limit a tap calls the step that goes on; at the limit it calls the one that
    // explains, and the text is grey. The step is picked now, not at the tap, so this has to run
    // again after a level or ascension changes.
    const auto refresh = [this](GenericButton& button, bool atItsEnd, Step go, Step explain) {
        button.SetActive(_activity->AreFeaturesUnlocked() && !atItsEnd);
        button.SetTextColor(atItsEnd ? TextColor::FadedGrey : TextColor::Default);
        button.OnClick = [this, step = atItsEnd ? explain : go] { (_activity->*step)(); };
    };
    refresh(*LevelUpButton, ViewConfig().HasMaxLevel(), &ICardActivity::GoToLevelUp,
            &ICardActivity::ShowLevelUpDisabledDialog);
    refresh(*AscendButton, ViewConfig().HasMaxAscension(), &ICardActivity::GoToAscension,
            &ICardActivity::ShowAscensionDisabledDialog);
}

void AbstractCardView::RefreshFavoriteToggle() {
    Part<GenericButton>("Front/Sidebar/Favorite")
        .SetStyle(ViewConfig().IsFavorite ? ButtonStyle::CardFavorite : ButtonStyle::CardUnfavorite);
}

void AbstractCardView::ChangeFavoriteStatus() {
    ViewConfig().IsFavorite = !ViewConfig().IsFavorite;
    RefreshFavoriteToggle();
    _activity->ShowFavouriteNotification(ViewConfig().IsFavorite);
    _activity->ChangeFavoriteStatus(ViewConfig().IsFavorite);
}

// ---- swiping ----

void AbstractCardView::ConfigureScroller(bool scrollerEnabled, std::vector<std::string> orderedOwnedIds) {
    // The list is read here and searched below before the move empties it. With ids a, b, c and
    // own id b the index is 1; an id not listed gives -1, from which the scroller steps forward to
    // 0 or back to the last.
    ToggleScroller(scrollerEnabled && !orderedOwnedIds.empty());
    const auto own = std::ranges::find(orderedOwnedIds, ViewConfig().OwnedId());
    const auto index = static_cast<int32_t>(own == orderedOwnedIds.end() ? -1 : own - orderedOwnedIds.begin());
    Scroller().Initialize(std::move(orderedOwnedIds), index);
}

void AbstractCardView::ToggleScroller(bool scroll) {
    // Remembered apart from the scroller's own state, so that leaving the back side can restore
    // it.
    _allowCardScroller = scroll;
    Scroller().SetEnabled(scroll);
}

// ---- the back side ----

bool AbstractCardView::HandleBackAction() {
    if (!_examineActive) return false;
    SetExamineMode(false);
    return true;
}

void AbstractCardView::SetExamineMode(bool modeActive) {
    if (!ViewConfig().IsOwned()) return;
    // Set at the start of the turn, not at its end, so the scroller, the back action and the
    // bursts follow the new side at once.
    _examineActive = modeActive;
    Scroller().SetEnabled(!modeActive && _allowCardScroller);
    ZorAudio::PlaySound("board_swap");
    StopRoutine(_examineFade);
    _examineFade = UiTools::GenericTween(*this, FlipDuration,
                                         [this, modeActive](float phase) { ShowExamineFade(modeActive, phase); });
}

void AbstractCardView::ShowExamineFade(bool modeActive, float phase) {
    // The turn is a squeeze and a stretch: 0.25 gives width 0.5, 0.5 gives 0, and 0.75 gives 0.5
    // again. The sides change at the middle, where neither has any width: when opening, the front
    // shrinks and the back grows; when closing, the reverse.
    const float turn = _loreCurve.Evaluate(phase);
    const bool turned = turn > 0.5f;
    const float width = std::abs(2 * turn - 1);
    turned == modeActive ? SetSideWidths(0, width) : SetSideWidths(width, 0);
    // The art changes its pose only past the middle. From there this runs for each phase reported,
    // so PoseArt and the overrides of the two hooks have to bear being called several times in one
    // turn.
    if (!turned) return;
    PoseArt(modeActive);
    modeActive ? OnFinishedExamineActiveFade() : OnFinishedExamineNonActiveFade();
}

void AbstractCardView::SetSideWidths(float front, float back) {
    for (const char* path : {"FrontGround", "Front"}) SetWidthScale(Part(path), front);
    for (const char* path : {"BackGround", "Back"}) {
        SetWidthScale(Part(path), back);
        // The back is switched off at width 0, while the front stays on and is only squeezed flat.
        Show(path, back > 0);
    }
    // Both sides share one art, which takes the width of the side that is up.
    SetWidthScale(Part("Art"), std::max(front, back));
}

void AbstractCardView::PoseArt(bool examined) {
    engine::Transform& stage = Part("Art/Content/Stage").Transform();
    stage.SetAnchoredPosition(examined ? Vector2{} : FrontStagePosition);
    stage.SetLocalScale(examined ? BackStageScale : 1);
    engine::Transform& anchor = Part("Art/Content/Stage/Anchor").Transform();
    // This multiplies with the stage's scale: a LoreScale of 1 gives 1.5 * 0.95 = 1.425 on the
    // back.
    anchor.SetLocalScale(examined ? 0.95f * ViewConfig().LoreScale() : 1);
    anchor.SetAnchoredPosition(examined ? ViewConfig().LorePosition() - Vector2{0, 60} : Vector2{});

    auto& zoom = Part<ZoomGestureHandler>("Art/Content");
    // Zoom and offset are cleared on both ways, or a picture left enlarged on the back would stay
    // so on the front.
    zoom.SetDefaultZoom();
    zoom.Transform().SetAnchoredPosition({});
    zoom.SetEnabled(examined);
    Part<engine::ScrollView>("Art").SetEnabled(examined);
    _buttonsParent->SetActive(!examined);
}

void AbstractCardView::OnFrame() {
    const auto& touches = engine::Input::Current().Touches();
    // Exactly one finger counts. A second one ends the hold, and lifting it starts a new hold with
    // a fresh time.
    const bool wasHeld = std::exchange(_fingerHeld, touches.size() == 1);
    if (!_fingerHeld) return;
    if (!wasHeld) _lastFingerTime = Clock::Current().UnscaledTime();
    Explode(touches.front().Position);
}

void AbstractCardView::Explode(Vector2 screenPoint) {
    if (!_examineActive || !Part<ZoomGestureHandler>("Art/Content").IsDefaultZoom()) return;
    const double now = Clock::Current().UnscaledTime();
    // A finger must rest for 5 * 0.02 = 0.1 seconds before the first burst, which leaves out short
    // taps. Down at 10.00, the first can come at 10.10 and the next at 10.12. Unscaled time keeps
    // this independent of the game's time scale.
    if (now - _lastExplosionTime < ExplosionInterval || now - _lastFingerTime < 5 * ExplosionInterval) return;
    _lastExplosionTime = now;

    auto& explosion = _explosionTemplate->Instantiate<ParticleExplosion>(&Part("Explosions"));
    explosion.Transform().SetPosition({screenPoint.x, screenPoint.y, 0});
    const ElementType element = ViewConfig().ElementType();
    explosion.Init({.TintGradient = element == ElementType::Red ? "FireAlt" : "Element" + NameOf(element)}, 0);
    // The handle is checked because OnDisabled may have destroyed the burst within the half
    // second.
    BehaviourExtension::StartTask(
        *this, Task::ExecuteDelayedAction(ExplosionLifetime, [object = engine::Handle(explosion.Owner())] {
            if (object) object->Destroy();
        }));
}

}  // namespace morvik
