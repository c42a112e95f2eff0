/*
 * Stages one story step at a time, with scenery, character, speech bubble and fades. Prepare
 * stores the step and builds the stage; the speech then begins in Prepare itself, in OnEnabled or,
 * after a fade in, in OnFrame. BeginSpeech slides a new character in before it reveals the text.
 * MoveOn ends the speech, on the last step through a fade out, and EndSpeech hands control back to
 * the flow. The state behind this is _fadeTarget, the opacity the black image is heading for: 0
 * fades in, 1 fades out, and empty means no fade.
 */
#include "screens/tutorial/story/story_view_controller.h"

#include <algorithm>

#include "client/content/bundles/art_reading.h"
#include "client/content/localisation/language_keys.h"
#include "client/content/story/tutorial_flow_configuration.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/device_info.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/ui_tools.h"
#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/layout/canvas.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace {

// In seconds. After this the fade in starts even if art is still being read, so slow loading
// cannot hold the story up for good.
constexpr float LongestDarkness = 1;

}  // namespace

COMPONENT_FIELDS(StorySpeech) = {
    FIELD(_canvasGroup), FIELD(_layoutGroup), FIELD(_speechLayout), FIELD(_speechText),         FIELD(_characterName),
    FIELD(_namePlate),   FIELD(_frame),       FIELD(_edge),         FIELD(_speechFadeDuration),
};
COMPONENT_FIELDS(StoryViewController) = {
    FIELD(_parallaxParent),  FIELD(_plainBackground), FIELD(_contentArea), FIELD(_charactersParent),
    FIELD(_characterAnchor), FIELD(_speech),          FIELD(_nextButton),  FIELD(_fullScreenButton),
    FIELD(_skipButton),      FIELD(_skipText),        FIELD(_fadeImage),
};

// ---- the bubble ----

void StorySpeech::Prepare(const TextKey& speechKey, const std::string& nameKey, engine::Alignment anchor,
                          bool animate) {
    using enum engine::Alignment;
    _animate = animate;
    _layoutGroup->Alignment = anchor == MiddleCenter ? UpperCenter : anchor;  // a chapter's name stands at the top
    _layoutGroup->MarkChanged();
    _speechText->SetAlignment(anchor == MiddleCenter ? MiddleCenter : MiddleLeft);
    _speechText->SetKey(speechKey);

    // A named bubble has the name plate and the edge with the tail, a nameless one the plain
    // frame, never both.
    const bool named = !nameKey.empty();
    _namePlate->SetActive(named);
    _edge->SetActive(named);
    _frame->SetActive(!named);
    if (named) _characterName->SetKey(nameKey);

    // The tail points to the speaker, who stands on the other side.
    const bool onLeft = anchor == UpperLeft || anchor == MiddleLeft || anchor == LowerLeft;
    engine::Transform& tail = _edge->Transform();
    // For a bubble on the left the tail is anchored to the right end, set 450 inwards and
    // mirrored; on the right it is the other way round.
    tail.SetAnchors({onLeft ? 1.0f : 0.0f, 0}, {onLeft ? 1.0f : 0.0f, 0});
    tail.SetAnchoredPosition({onLeft ? -450.0f : 450.0f, tail.AnchoredPosition().y});
    tail.SetLocalScale({onLeft ? -1.0f : 1.0f, 1, 1});
    // The bubble is left invisible here and appears when the controller calls Reveal.
    Reset();
}

void StorySpeech::FitToText() {
    // The bubble grows with its text but never falls below the preferred height. Comparing with
    // the old size keeps repeated calls from causing a new layout each time.
    const Vector2 size{MaxSpeechWidth, std::max(PreferredSpeechHeight, _speechText->PreferredHeight() + Margin)};
    if (std::exchange(_speechLayout->Preferred, size) != size) _speechLayout->MarkChanged();
    engine::Transform& plate = _namePlate->Transform();
    // The plate is 150 wider than the name: a name of 200 gets a plate of 350.
    if (_namePlate->Active()) plate.SetSize(engine::Axis::Horizontal, _characterName->PreferredWidth() + 150);
}

void StorySpeech::Reset() {
    // A fade still running would raise the opacity again after it has been set to 0.
    TaskManager::KillAllWithTag(_fadeTag);
    _canvasGroup->SetAlpha(0);
}

void StorySpeech::Reveal() {
    if (!_animate) return _canvasGroup->SetAlpha(1);
    const auto fadeIn = [this](float phase) { _canvasGroup->SetAlpha(phase); };
    // The tag is what lets Reset stop this fade when the next step arrives early.
    BehaviourExtension::StartTask(*this, Task::GenericTween(_speechFadeDuration, fadeIn), {_fadeTag});
}

// ---- preparing a step ----

void StoryViewController::Prepare(StoryFlowController& flow, ConfigurationManager& configurationManager,
                                  const StoryStep& step, bool isFirstStep, bool isLastStep, bool animate) {
    // The flow and the configuration are kept by address and must outlive their use here, while
    // the step is copied. These fields are set first because the methods called below read them.
    _flow = &flow;
    _configurationManager = &configurationManager;
    _currentStep = step;
    _isFirstStep = isFirstStep;
    _isLastStep = isLastStep;
    _animate = animate;
    _storyChangedTimeStamp = Clock::Current().UnscaledTime();

    PrepareBackground();
    if (isFirstStep && flow.IsTutorial()) LoadTutorialArtAhead();
    PrepareCharacter();
    _skipButton->Owner().SetActive(!isLastStep);
    _skipText->SetColor(TextColor::FadedGrey);

    // An animated first step starts in the dark with the characters moved out, and OnFrame begins
    // its speech after the fade. Otherwise the speech begins here, provided that no fade is
    // running and the object is active; on an inactive one OnEnabled takes care of it.
    if (isFirstStep && animate) {
        SetCharactersWidth(MaxWidth);
        StartFade(0);
    } else if (!_fadeTarget && Owner().ActiveInTree()) {
        BeginSpeech();
    }
}

// Quest and season stories have their own kinds of keys. Other steps use their id, so "dialog_1_1"
// becomes "tutorial.dialog_1_1", and two of them also pass the player's name into the text.
TextKey StoryViewController::SpeechKey() const {
    const std::string& id = _currentStep.Id;
    if (_currentStep.Type == StoryStepType::QuestStory) return Language::GetQuestStoryKey(id);
    if (_currentStep.Type == StoryStepType::SeasonStory) return Language::GetSeasonStoryKey(id);
    if (id == TutorialSteps::CommanderNameDefinedStep || id == TutorialSteps::OnboardingFinalStoryId)
        return {"tutorial." + id, _flow->ProfileName()};
    return "tutorial." + id;
}

void StoryViewController::PrepareBackground() {
    // The exchange remembers the new background and compares it with the old one in a single step.
    // An unchanged background leaves the scenery standing instead of building it again.
    if (std::exchange(_previousStoryBackground, _currentStep.Background) == _currentStep.Background) return;
    const auto scenery =
        _configurationManager->TutorialFlowConfiguration().GetParallaxTemplate(_currentStep.Background);
    // Without a template the scenery shown before stays in place.
    if (!scenery) return;
    _parallaxParent->DestroyChildren();
    scenery->Instantiate(_parallaxParent.Get());
    _plainBackground->SetActive(false);
    _parallaxParent->SetActive(true);
}

void StoryViewController::LoadTutorialArtAhead() {
    const TutorialFlowConfiguration& flows = _configurationManager->TutorialFlowConfiguration();
    const std::vector<StoryStep>& steps = _flow->GetCurrentTutorialSteps();
    // Goes from the current step through the story steps that follow directly and stops at the
    // first step of another kind. The results are dropped, as the calls are made just to have the
    // art read before its turn comes.
    for (auto step = std::ranges::find(steps, _currentStep.Id, &StoryStep::Id); step != steps.end(); ++step) {
        if (step->Type != StoryStepType::TutorialStory && step->Type != StoryStepType::MiniGameStory) return;
        flows.GetStoryCharacterData(step->Character);
        flows.GetParallaxTemplate(step->Background);
    }
}

void StoryViewController::PrepareCharacter() {
    using enum engine::Alignment;
    const StoryCharacter who = _currentStep.Character;
    const bool onLeft = _currentStep.CharacterOnLeft;
    // The exchange has to stand before the test for the first step: the other way round it would
    // be passed over on a first step, and the previous character would not be updated.
    _characterSlidesIn = std::exchange(_previousStoryCharacter, who) != who || _isFirstStep;
    _characterAnchor->SetActive(who != StoryCharacter::Nobody);

    const auto character = _configurationManager->TutorialFlowConfiguration().GetStoryCharacterData(who);
    // A speaker on the left gets a bubble at the upper right, and the reverse. Without character
    // data, or with a special bubble, the text stands centred and without a name.
    if (character && !character->UseSpecialSpeechBubble) {
        _speech->Prepare(SpeechKey(), "heroes.name." + character->HeroIdOrCustomKey, onLeft ? UpperRight : UpperLeft,
                         _animate);
    } else {
        _speech->Prepare(SpeechKey(), "", MiddleCenter, _animate);
    }

    // A speaker who stays keeps the same art; then just the mood, the side and the size are
    // brought up to date.
    if (_characterSlidesIn) CreateCharacterArt(character.get());
    ShowMood();
    SetScreenSizeDependantElements();  // also of one who has only changed sides
    const Vector2 corner{onLeft ? 0.0f : 1.0f, 0};
    _characterAnchor->Transform().SetAnchors(corner, corner);
    _characterAnchor->Transform().SetAnchoredPosition({0, -180});
}

// Replaces the character's art, and with null just removes it. The heads are cleared together with
// the art because they are parts of it.
void StoryViewController::CreateCharacterArt(const StoryCharacterData* character) {
    if (_characterArt) _characterArt->Destroy();
    _characterHeads.clear();
    if (!character) return;
    if (_currentStep.Character == StoryCharacter::AllianceOpsNuclear && Owner().ActiveInTree()) {
        // These are not the speaker. Their data is requested ahead in tasks of its own, and
        // nothing here waits for it.
        for (const char* comrade : {"allops_muscled_cyborg", "allops_medical_robot", "allops_jetpack_scout"}) {
            BehaviourExtension::StartTask(*this, BundledHeroData::LoadOrGetFromCache(comrade));
        }
    }

    // This scale holds for custom templates. A hero replaces it below with his own scale times
    // 2.5: a scale of 1.2 gives 3, stretched further by the override unless that is zero, which
    // counts as none.
    _characterScale = {2.5f, 2.5f};
    if (character->CustomTemplate) {
        _characterArt = character->CustomTemplate->Instantiate(_characterAnchor.Get());
    } else {
        const auto hero =
            _configurationManager->BattleClientConfiguration().HeroesFullData.Get(character->HeroIdOrCustomKey);
        // The handle stays without art in this case, which is why SetScreenSizeDependantElements
        // checks it before use.
        if (!hero) return;
        _characterArt = (hero->Animated() ? *hero->Animation : *UiStyles::Instance().StoryCharacterTemplate)
                            .Instantiate(_characterAnchor.Get());
        // A hero without an animation stands in the common template, and his picture is filled in
        // when it has been read.
        if (!hero->Animated())
            BundledHeroData::SetAsync(hero->Id(), &*_characterArt->Find("Body/Picture")->Get<engine::Image>());
        const Vector2 stretch =
            character->OptionalScaleOverride == Vector2{} ? Vector2{1, 1} : character->OptionalScaleOverride;
        _characterScale = stretch * (hero->Scale * 2.5f);
    }
    // The art hangs 500 below its offset: an offset of {40, 20} gives {40, -480}.
    _characterPosition = {character->Offset.x, character->Offset.y - 500};
    _characterArt->Transform().SetAnchors({0.5f, 0}, {0.5f, 0});
    for (engine::Object* head : UiTools::FindChildrenWithTag(*_characterArt, "CharacterHead"))
        _characterHeads.emplace_back(head);
}

void StoryViewController::ShowMood() {
    // The heads are named after moods, and the one whose name matches the step is shown. If none
    // matches, they are all hidden.
    for (const auto& head : _characterHeads) head->SetActive(head->Name() == _currentStep.CharacterMood);
}

void StoryViewController::FreeUnusedResources() {
    CreateCharacterArt(nullptr);
    _parallaxParent->DestroyChildren();
    _plainBackground->SetActive(true);
    // Both memories must be cleared along with the art. Otherwise a next step with the same
    // background or speaker would look unchanged to Prepare, and the stage would stay empty.
    _previousStoryBackground.reset();
    _previousStoryCharacter = StoryCharacter::Nobody;
    if (_configurationManager) _configurationManager->TutorialFlowConfiguration().ReleaseStoryData();
}

// ---- screens of all shapes ----

float StoryViewController::CurrentParallaxScale() {
    const Vector2 canvas = DeviceInfo::MainCanvas()->Transform().Size();
    // The larger ratio wins, so that the scenery covers the canvas in both directions. A canvas of
    // the reference width but 1.2 times its height gives 1.2, and the scenery then reaches beyond
    // the sides.
    return std::max(canvas.y / engine::Canvas::ReferenceSize.y, canvas.x / engine::Canvas::ReferenceSize.x);
}

void StoryViewController::SetScreenSizeDependantElements() {
    const bool tall = DeviceInfo::IsTallDisplay();
    const bool notchAndBar = DeviceInfo::HasNotch() && DeviceInfo::HasAppleBottomBar();
    _parallaxParent->Transform().SetLocalScale(CurrentParallaxScale());
    // A notch together with a bottom bar goes before the test for a tall display, so such a device
    // gets 2220 even if it is tall as well.
    _contentArea->Transform().SetSize(engine::Axis::Vertical, notchAndBar ? 2220 : tall ? 2170 : 1920);
    if (!_characterArt) return;
    // On a tall display the character is 8 percent larger, 2.7 instead of 2.5, and stands 80
    // higher.
    const Vector2 scale = _characterScale * (tall ? 1.08f : 1);
    _characterArt->Transform().SetLocalScale({scale.x, scale.y, 1});
    // The place is that of one who stands on the right, and leans into the screen.
    const float x = _currentStep.CharacterOnLeft ? -_characterPosition.x : _characterPosition.x;
    _characterArt->Transform().SetAnchoredPosition({x, _characterPosition.y + (tall ? 80 : 0)});
}

// ---- telling it ----

void StoryViewController::OnEnabled() {
    _nextButton->OnClick = _fullScreenButton->OnClick = [this] { MoveOn(); };
    _skipButton->OnClick = [this] {
        // A fade that went on after the skip would, at its end, begin or end a speech of its own.
        EndFade();
        _flow->SkipCurrentStory();
    };
    _skipButton->AttachAction(true, [this] { _skipText->SetColor(TextColor::Default); });
    _skipButton->AttachAction(false, [this] { _skipText->SetColor(TextColor::FadedGrey); });

    SetScreenSizeDependantElements();
    // A character who is about to slide in has to start from the outer position, or it would be
    // seen in its final place first.
    SetCharactersWidth(_characterSlidesIn && _animate ? MaxWidth : DefaultWidth);
    _isFirstStep ? StartFade(0) : BeginSpeech();
}

void StoryViewController::SetCharactersWidth(float width) {
    engine::Transform& parent = _charactersParent->Transform();
    parent.SetSizeDelta({width, parent.SizeDelta().y});
}

void StoryViewController::StartFade(float target) {
    _fadeImage->Owner().SetActive(true);
    // The image starts at the opposite of its target: for 0 it is fully black, for 1 fully clear.
    _fadeImage->SetColor(Color::Black.WithAlpha(1 - target));
    _fadeTarget = target;
}

void StoryViewController::EndFade() {
    _fadeImage->Owner().SetActive(false);
    _fadeTarget.reset();
}

void StoryViewController::OnFrame() {
    if (!_fadeTarget) return;
    // The stage stays dark until its scenery and its first speaker stand on it.
    const bool isDark = *_fadeTarget == 0 && _fadeImage->Color().a == 1;
    if (isDark && IsArtBeingRead() && Clock::Current().UnscaledTime() - _storyChangedTimeStamp < LongestDarkness)
        return;
    // The share of a whole fade that this frame covers, so a fade takes FadeDuration at any frame
    // rate.
    const float step = Clock::Current().UnscaledDeltaTime() / FadeDuration;
    const float left = *_fadeTarget - _fadeImage->Color().a;
    // The step takes the sign of what is left: with -0.6 left and a step of 0.1 the opacity falls
    // by 0.1. When no more than one step is left, the fade counts as finished.
    if (std::abs(left) > step) return _fadeImage->SetAlpha(_fadeImage->Color().a + std::copysign(step, left));
    *_fadeTarget == 0 ? BeginSpeech() : EndSpeech();
}

void StoryViewController::BeginSpeech() {
    // The time is taken anew, so that the delay in MoveOn counts from the start of the speech and
    // not from the dark before it.
    _storyChangedTimeStamp = Clock::Current().UnscaledTime();
    EndFade();
    // A slide left over from the previous step would reveal the new bubble too early.
    TaskManager::KillAllWithTag(_slideTag);
    _speech->Reset();
    if (_currentStep.Character != StoryCharacter::Nobody && _characterSlidesIn && _animate) {
        BehaviourExtension::StartTask(*this, SlideInAndSpeak(), {_slideTag});
    } else {
        SetCharactersWidth(DefaultWidth);
        _speech->Reveal();
    }
}

// The characters' parent narrows from MaxWidth to DefaultWidth, which draws a character anchored
// to its corner inwards. The yield waits for the end of this slide, so the bubble appears once the
// speaker has arrived; if the task is stopped by its tag, it is not revealed from here.
Routine StoryViewController::SlideInAndSpeak() {
    Routine slide =
        Task::GenericTween(0.4f, [this](float phase) { SetCharactersWidth(std::lerp(MaxWidth, DefaultWidth, phase)); });
    co_yield std::move(slide);
    _speech->Reveal();
}

// Taps are ignored during the fade out and for StoryChangeDelay after a change, so a double tap
// does not pass over a step unread. A tap during a fade in does count and cuts it short.
void StoryViewController::MoveOn() {
    const bool fadingOut = _fadeTarget == 1;
    if (fadingOut || Clock::Current().UnscaledTime() - _storyChangedTimeStamp < StoryChangeDelay) return;
    _isLastStep ? StartFade(1) : EndSpeech();
}

void StoryViewController::EndSpeech() {
    // The fade must be cleared before Next, which may prepare the following step within the same
    // call. Prepare does not begin a speech while a fade target is set, and clearing it afterwards
    // would cancel a fade that has just been started.
    EndFade();
    _flow->Next();
}

}  // namespace morvik
