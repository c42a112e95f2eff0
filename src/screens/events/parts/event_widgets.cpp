/*
 * Drives small event widgets: a tinted title, a scene with a skyline and a cast, a chest button, a
 * countdown for the quest map and a button for an event that has just ended. A call from outside
 * fills each of them, and some carry on by themselves. The title puts its colours back each frame,
 * the scene swaps in a better skyline once it has loaded, the chest pulses, and the aftermath
 * button checks itself on progress ticks.
 */
#include "screens/events/parts/event_widgets.h"

#include <cmath>

#include "client/content/bundles/bundled_backgrounds.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/runtime/time_provider.h"
#include "client/services/feature_status.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/events/events_state.h"
#include "rules/state/game_progress.h"
#include "screens/events/event_client_data.h"
#include "screens/events/openers.h"
#include "screens/map/quests/quest_activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {

namespace {

const char* IncomingKeyOf(EventType type) {
    switch (type) {
        case EventType::RecurringMercenary: return "quests.mercenaryincoming";
        case EventType::AllianceOps: return "quests.allianceopsincoming";
        case EventType::RecurringMasterwork: return "quests.masterworkincoming";
        case EventType::RecurringZombie: return "quests.zombieincoming";
        case EventType::RecurringMusic: return "quests.musicincoming";
        default: return "quests.challengeincoming";
    }
}

}  // namespace

// Gives the one difficulty that belongs to an event type. The result is None for types that are
// not listed, so callers have to expect it.
QuestLineDifficulty SingleDifficultyOf(EventType type) {
    switch (type) {
        case EventType::RecurringMercenary: return QuestLineDifficulty::EventMercenary;
        case EventType::RecurringMasterwork: return QuestLineDifficulty::EventMasterwork;
        case EventType::RecurringZombie: return QuestLineDifficulty::EventZombie;
        case EventType::RecurringMusic: return QuestLineDifficulty::EventMusic;
        case EventType::RecurringCostume: return QuestLineDifficulty::RecurringCostume;
        default: return QuestLineDifficulty::None;
    }
}

const char* GetEventEndStateKey(const GameProgress& progress, const GenericEventDefinition& event) {
    // Rewards count as being processed only when there is a state and it is not collected yet. An
    // event without a state is simply reported as ended.
    const ChallengeEventState* state = progress.Events->GetChallengeEventState(event);
    return state && !state->RewardsCollected ? "titanresults.processing" : "events.ended";
}

// Ranks start at 1, so 0 and negative values stand for having no rank.
std::string RankTextOrDash(int32_t rank) { return rank < 1 ? "-" : Language::GetRankText(rank); }

// ---- title and scene ----

COMPONENT_FIELDS(EventTitle) = {FIELD(_banner), FIELD(_text)};

void EventTitle::Show(const TextKey& name, const RecurringEventClientData& looks) {
    _text->SetKey(name, true);
    _banner->SetColor(looks.FeaturedBannerTint);
    // The colours are kept because OnLateFrame() needs them again on each frame.
    _tint = looks.FeaturedTitleTint;
    _topTint = looks.FeaturedTitleTopTint;
}

// The label takes its own colour back whenever it is refreshed.
void EventTitle::OnLateFrame() {
    FreetypeText& letters = _text->InnerText();
    letters.SetColor(_tint);
    letters.SetUseGradient(true);
    letters.SetGradientTopColor(_topTint);
}

COMPONENT_FIELDS(EventScene) = {FIELD(_skyline), FIELD(_cast)};

void EventScene::Show(const RecurringEventClientData& looks) {
    // The cast is optional: a scene without that object shows just the skyline. Old children are
    // removed first, so repeated calls don't pile up animations.
    if (_cast) {
        _cast->DestroyChildren();
        if (looks.DialogAnimation) looks.DialogAnimation->Instantiate(_cast.Get());
    }
    // The exchange stores the new id and returns the old one. When they are equal the skyline is
    // left alone, which keeps a picture that has already loaded.
    if (std::exchange(_backgroundId, looks.BannerBackgroundId) == looks.BannerBackgroundId) return;
    // The small picture fills the scene until the bundle answers, and it stays if there is no id
    // to load.
    _skyline->SetSprite(looks.LowResBannerBackground);
    if (_backgroundId.empty()) return;
    BundledBackgroundData::GetAsync(_backgroundId, [self = engine::Handle<EventScene>(this),
                                                    id = _backgroundId](const BundledBackgroundData::Data& background) {
        // The answer may come after the scene is gone or has been given another event. If A is
        // asked for and then B, a late A no longer matches _backgroundId and is dropped.
        if (self && self->_backgroundId == id) self->_skyline->SetSprite(background->Skyline);
    });
}

// ---- chests ----

COMPONENT_FIELDS(ChestButton) = {FIELD(_button),    FIELD(_glow),  FIELD(_claimedText),        FIELD(_glowOuter),
                                 FIELD(_glowInner), FIELD(_chest), FIELD(_chestAnimationCurve)};

void ChestButton::Init(SpriteRef chestImage, bool canCollect, bool collected, std::function<void()> onClick) {
    _canCollect = canCollect;
    _collected = collected;
    _chest->SetSprite(std::move(chestImage));
    _button->OnClick = std::move(onClick);
    UpdateChest();
}

// Changes only the look of the chest. The image and the click handler from Init() stay in place.
void ChestButton::MarkAsCollected() {
    _canCollect = false;
    _collected = true;
    UpdateChest();
}

void ChestButton::UpdateChest() {
    // The chest is grey only while it can't be collected and hasn't been. A null material brings
    // its normal colours back.
    _chest->SetMaterial(_canCollect || _collected ? nullptr : UiStyles::Instance().GrayscaleMaterial);
    _glowInner->SetColor(_canCollect ? engine::Palette::Get("yellow") : Color::White);
    _glowOuter->SetColor(engine::Palette::Get(_canCollect ? "green" : "stone"));
    _claimedText->SetActive(_collected);
    _glow->SetActive(_canCollect);
    // OnFrame() stops scaling once the chest can't be collected, and would otherwise leave it at
    // the size of its last frame.
    _chest->Transform().SetLocalScale(1);
}

// In the last second of each cycle, and so in step with all others.
void ChestButton::OnFrame() {
    if (!_canCollect) return;
    const float second = std::fmod(TimeProvider::Instance().UnscaledTimeSinceStartup(), AnimationCycleDuration);
    // With a cycle of 3 seconds, second 2.4 reads the curve at 0.4. Anything before second 2 is
    // held at 0, the start of the curve.
    _chest->Transform().SetLocalScale(
        _chestAnimationCurve.Evaluate(std::max(second - AnimationCycleDuration + 1, 0.0f)));
}

// ---- on the quest map ----

COMPONENT_FIELDS(EventCountdown) = {FIELD(_eventCountdownText), FIELD(_eventCountdownTimer),
                                    FIELD(_eventCountdownButton), FIELD(_icon)};

void EventCountdown::ConfigureChallengeEvent(QuestActivity& activity, const GenericEventDefinition& event) {
    // Stays empty for an eligible player, and Show() then makes the button inert. Otherwise a
    // click explains that an alliance is required.
    std::function<void()> onClick;
    if (!event.IsPlayerEligible(activity.AllianceJoined())) {
        onClick = [&activity, island = event.Type == EventType::MonsterIsland] {
            island ? activity.ShowMonsterIslandAllianceRequiredDialog(false)
                   : activity.ShowAllianceRequiredDialog(false);
        };
    }
    Show(event, IncomingKeyOf(event.Type), event.StartTime() - activity.CurrentProgress().Time, onClick);
}

void EventCountdown::ConfigureAllianceQuest(QuestActivity& activity, const GenericEventDefinition& event) {
    // Counts down to the end of the event, as it is already running. The handler is always set
    // here, so the button can be pressed.
    Show(event, "quests.allianceopsongoing", event.EndTime() - activity.CurrentProgress().Time,
         [&activity] { activity.ShowAllianceRequiredDialog(true); });
}

void EventCountdown::Show(const GenericEventDefinition& event, const char* textKey, int64_t seconds,
                          std::function<void()> onClick) {
    _icon->SetSprite(EventsClientConfiguration::GetEventClientData(event.Id)->Icon);
    _eventCountdownText->SetKey(textKey);
    _eventCountdownTimer->SetKey(std::make_shared<ClientTimer>(seconds), 2);
    // Has to come before the next line, which moves the handler away.
    _eventCountdownButton->SetInteractable(onClick != nullptr);
    _eventCountdownButton->OnClick = std::move(onClick);
}

COMPONENT_FIELDS(EventAftermathButton) = {FIELD(_caption), FIELD(_image), FIELD(_stateText), INJECT(_activityManager)};

void EventAftermathButton::OnEnabled() {
    SimpleButton::OnEnabled();
    GameProgressManager& progress = _activityManager->ProgressManager();
    // Both subscriptions last until the button is disabled, so a hidden button no longer refreshes
    // itself.
    ListenUntilDisabled(progress.OnTick.Subscribe([this] { Refresh(); }));
    ListenUntilDisabled(progress.OnPreviousMajorEventFinished.Subscribe([this](const auto&) { Refresh(); }));
}

void EventAftermathButton::SetCurrentEvent(const GenericEventDefinition& event) {
    EnsureInjection();
    // Stored before Refresh() runs, and read again by later ticks and clicks.
    _currentEvent = event;
    const auto looks = EventsClientConfiguration::GetEventClientData(event.Id);
    _image->SetSprite(looks->Icon);
    _caption->Show(Language::GetEventNameKey(event.Id), *looks);
    OnClick = [this] {
        // Checked again on the click, because the aftermath may have run out since the last tick.
        if (AftermathActive()) StartEventActivity(*_activityManager, _currentEvent.Id, QuestLineDifficulty::None);
    };
    Refresh();
}

bool EventAftermathButton::AftermathActive() const {
    const int32_t duration =
        _activityManager->ProgressManager().CurrentProgress().Config->Events->EventClientAftermathDurationSeconds;
    // Both conditions may change while the button is shown: the player can join or leave an
    // alliance, and the time window closes.
    return _currentEvent.IsPlayerEligible(FeatureStatus::Alliance().Joined()) &&
           _currentEvent.IsClientAftermath(GameTime::ServerTimeSeconds(), duration);
}

void EventAftermathButton::Refresh() {
    // Refresh() can hide the button but never shows it again. That is left to whoever enables its
    // owner.
    if (!AftermathActive()) return Owner().SetActive(false);
    _stateText->SetKey(GetEventEndStateKey(_activityManager->ProgressManager().CurrentProgress(), _currentEvent));
}

}  // namespace morvik
