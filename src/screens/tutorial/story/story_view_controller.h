#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/content/story/story_step.h"
#include "client/runtime/task.h"
#include "client/runtime/zor_behaviour.h"
#include "engine/layout/layout.h"
#include "rules/common/text_key.h"

namespace morvik {

class ConfigurationManager;
class CustomButton;
class StoryCharacterData;
class StyledText;
namespace engine {
class CanvasGroup;
class Image;
}  // namespace engine

// The bubble: with a name and a tail for a speaker, in a frame for the narrator.
class StorySpeech : public engine::Component {
public:
    static constexpr float Margin = 100, PreferredSpeechHeight = 270, MaxSpeechWidth = 960;

    void Prepare(const TextKey& speechKey, const std::string& nameKey, engine::Alignment anchor, bool animate);
    void Reset();  // hides it
    void Reveal();
    void OnLateFrame() override { FitToText(); }

private:
    void FitToText();

    engine::Handle<engine::CanvasGroup> _canvasGroup;
    engine::Handle<engine::LayoutGroup> _layoutGroup;
    engine::Handle<engine::FixedLayout> _speechLayout;
    engine::Handle<StyledText> _speechText, _characterName;
    engine::Handle<engine::Object> _namePlate, _frame, _edge;
    float _speechFadeDuration = 1;

    const TaskTag _fadeTag{"speech_fade"};
    bool _animate = false;

    COMPONENT(StorySpeech, engine::Component)
};

// A scenery, a speaker who slides in, and the bubble. A story begins and ends in black.
class StoryViewController : public ZorBehaviour {
public:
    class StoryFlowController {
    public:
        virtual ~StoryFlowController() = default;
        virtual void Next() = 0;
        virtual void SkipCurrentStory() = 0;
        virtual const std::vector<StoryStep>& GetCurrentTutorialSteps() = 0;  // only while IsTutorial()
        virtual bool IsTutorial() = 0;
        virtual std::string ProfileName() = 0;
    };

    static constexpr float FadeDuration = 1, StoryChangeDelay = 0.4f;
    // Of the speakers' parent, beyond the screen's width: they stand on its edges.
    static constexpr float DefaultWidth = -700, MaxWidth = 3000;

    static float CurrentParallaxScale();  // at which a scenery covers the screen

    // The flow and the configuration outlive the view.
    void Prepare(StoryFlowController& flow, ConfigurationManager& configurationManager, const StoryStep& step,
                 bool isFirstStep, bool isLastStep, bool animate);
    void MoveOn();  // as a tap does
    void FreeUnusedResources();
    void OnFrame() override;

protected:
    void OnEnabled() override;
    void SetScreenSizeDependantElements() override;

private:
    TextKey SpeechKey() const;
    void PrepareBackground();
    void LoadTutorialArtAhead();
    void PrepareCharacter();
    void CreateCharacterArt(const StoryCharacterData* character);
    void ShowMood();
    void SetCharactersWidth(float width);
    void StartFade(float target);
    void EndFade();
    void BeginSpeech();
    void EndSpeech();
    Routine SlideInAndSpeak();

    engine::Handle<engine::Object> _parallaxParent, _plainBackground, _contentArea, _charactersParent, _characterAnchor;
    engine::Handle<StorySpeech> _speech;
    engine::Handle<CustomButton> _nextButton, _fullScreenButton, _skipButton;
    engine::Handle<StyledText> _skipText;
    engine::Handle<engine::Image> _fadeImage;

    StoryFlowController* _flow = nullptr;
    ConfigurationManager* _configurationManager = nullptr;
    StoryStep _currentStep;
    bool _isFirstStep = false, _isLastStep = false, _animate = false;
    double _storyChangedTimeStamp = 0;
    std::optional<float> _fadeTarget;  // while a fade runs

    std::optional<StoryBackground> _previousStoryBackground;
    StoryCharacter _previousStoryCharacter = StoryCharacter::Nobody;
    bool _characterSlidesIn = false;
    const TaskTag _slideTag{"character_slide"};
    engine::Handle<engine::Object> _characterArt;
    Vector2 _characterScale, _characterPosition;                  // before the rules for tall screens
    std::vector<engine::Handle<engine::Object>> _characterHeads;  // each is named after its mood

    COMPONENT(StoryViewController, ZorBehaviour)
};

}  // namespace morvik
