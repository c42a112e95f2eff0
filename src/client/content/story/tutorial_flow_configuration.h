#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/content/story/story_step.h"
#include "client/content/story/tutorial_steps.h"
#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "rules/tutorial/tutorial_types.h"

namespace morvik {

namespace engine {
class Template;
}

// How a speaker looks: "Configuration/StoryCharacters/" and its name.
class StoryCharacterData : public engine::DataFile {
public:
    std::string HeroIdOrCustomKey;                     // of its name, and of its art unless there is a template
    std::shared_ptr<engine::Template> CustomTemplate;  // may be none
    Vector2 Offset;
    Vector2 OptionalScaleOverride;        // zero for none
    bool UseSpecialSpeechBubble = false;  // centred, and without a name

    DATA_FILE(StoryCharacterData)
};

// A scenery: "Configuration/StoryBackgrounds/" and its name.
class StoryBackgroundData : public engine::DataFile {
public:
    std::shared_ptr<engine::Template> ParallaxTemplate;

    DATA_FILE(StoryBackgroundData)
};

// The steps of every tutorial flow, and the levels at which screens begin their hints.
class TutorialFlowConfiguration : public engine::DataFile, public TutorialSteps {
public:
    using Steps = std::vector<StoryStep>;

    static constexpr std::array ForceInputOnboardingBattles = {FirstOnboardingBattle, SecondOnboardingBattle,
                                                               SpecialShieldsBattle};

    Steps OnboardingSteps;
    Steps BattleItemsSteps;
    Steps WeaponLevelUpSteps;
    Steps WarPreparationTutorialSteps;
    Steps WarStartedTutorialSteps;
    Steps WarEnemySupportTutorialSteps;
    Steps Season2AvailableSteps;
    Steps Season2StagePropertiesSteps;
    Steps InviteAFriendUnlockedSteps;
    Steps ZombieBadgesSteps;
    Steps SpecialLevelUpSteps;
    Steps BattleItems2Steps;
    Steps WeaponDisassemblingSteps;
    Steps HeroClassUnlockedTutorialSteps;
    Steps MiniGameOnboardingStorySteps;

    StoryStep OnboardingFinalStory;
    StoryStep FirstOutpostStep;
    StoryStep FirstHeroBossBattleStep;

    LevelId NewHeroLevelId;
    LevelId BattleItemsLevelId;
    LevelId BattleItems2LevelId;
    LevelId BattleSpecialReminder1LevelId;
    LevelId BattleSpecialReminder2LevelId;
    LevelId BattleSpecialReminder3LevelId;
    LevelId EnemyTargetingStartedLevelId;
    LevelId CompleteEnemiesChestTutorialLevelId;
    int32_t MinWeaponsForWeaponDisassemble2Tutorial = 0;

    // What a new commander can choose from, pair by pair.
    std::vector<std::string> TutorialAvatars;
    std::vector<std::string> TutorialAvatarBackground;

    const Steps& GetSteps(TutorialType type) const;  // fails for what is no flow

    // Loaded when first asked for, and held until ReleaseStoryData. None where there is no data file.
    std::shared_ptr<const StoryCharacterData> GetStoryCharacterData(StoryCharacter character) const;
    std::shared_ptr<engine::Template> GetParallaxTemplate(StoryBackground background) const;
    void ReleaseStoryData() const;

private:
    mutable std::map<StoryCharacter, std::shared_ptr<const StoryCharacterData>> _characters;
    mutable std::map<StoryBackground, std::shared_ptr<const StoryBackgroundData>> _backgrounds;

    DATA_FILE(TutorialFlowConfiguration)
};

void RegisterStoryTypes();

}  // namespace morvik
