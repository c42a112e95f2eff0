/*
 * Serves the tutorial flows and the characters and backgrounds of story dialogs.
 * ConfigurationManager loads the flow configuration on first use, and GetSteps picks a flow by its
 * type. Character and background data are loaded on demand and kept in two maps, which
 * ReleaseStoryData can empty. Data files of their own come first, and StoryStandIns names a
 * substitute where there is none.
 */
#include "client/content/story/tutorial_flow_configuration.h"

#include "client/progress/configuration_manager.h"
#include "core/support/errors.h"
#include "core/support/integers.h"
#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"

namespace morvik {

DATA_FILE_FIELDS(StoryCharacterData) = {
    FIELD(HeroIdOrCustomKey),     OPTIONAL_FIELD(CustomTemplate), FIELD(Offset),
    FIELD(OptionalScaleOverride), FIELD(UseSpecialSpeechBubble),
};

DATA_FILE_FIELDS(StoryBackgroundData) = {FIELD(ParallaxTemplate)};

// "Configuration/StoryStandIns": who plays the parts, and where the places are, that have no data file of their own.
class StoryStandIns : public engine::DataFile {
public:
    // The string goes into HeroIdOrCustomKey of the character data that LoadCharacter makes up.
    std::map<StoryCharacter, std::string> Heroes;
    std::map<StoryBackground, StoryBackground> Sceneries;

    static std::shared_ptr<const StoryStandIns> Load() {
        return engine::Assets::Load<StoryStandIns>("Configuration/StoryStandIns");
    }

    DATA_FILE(StoryStandIns)
};

DATA_FILE_FIELDS(StoryStandIns) = {FIELD(Heroes), FIELD(Sceneries)};

namespace {

std::shared_ptr<const StoryCharacterData> LoadCharacter(StoryCharacter character) {
    if (character == StoryCharacter::Nobody) return nullptr;
    const std::string own = "Configuration/StoryCharacters/" + NameOf(character);
    if (engine::Assets::Exists<StoryCharacterData>(own)) return engine::Assets::Load<StoryCharacterData>(own);
    const auto standIns = StoryStandIns::Load();
    if (!standIns->Heroes.contains(character)) return nullptr;
    auto standIn = std::make_shared<StoryCharacterData>();
    standIn->HeroIdOrCustomKey = standIns->Heroes.at(character);
    return standIn;
}

std::shared_ptr<const StoryBackgroundData> LoadBackground(StoryBackground background) {
    const std::string own = "Configuration/StoryBackgrounds/" + NameOf(background);
    if (engine::Assets::Exists<StoryBackgroundData>(own)) return engine::Assets::Load<StoryBackgroundData>(own);
    const auto standIns = StoryStandIns::Load();
    // The replacement is looked up in the same way, so it may be replaced in turn: if A points to
    // B, and B has no file but points to C, then C's file is used. The entries must not lead back
    // to a background already passed, or the recursion would not end.
    return standIns->Sceneries.contains(background) ? LoadBackground(standIns->Sceneries.at(background)) : nullptr;
}

}  // namespace

DATA_FILE_FIELDS(TutorialFlowConfiguration) = {
    FIELD(OnboardingSteps),
    FIELD(BattleItemsSteps),
    FIELD(WeaponLevelUpSteps),
    FIELD(WarPreparationTutorialSteps),
    FIELD(WarStartedTutorialSteps),
    FIELD(WarEnemySupportTutorialSteps),
    FIELD(Season2AvailableSteps),
    FIELD(Season2StagePropertiesSteps),
    FIELD(InviteAFriendUnlockedSteps),
    FIELD(ZombieBadgesSteps),
    FIELD(SpecialLevelUpSteps),
    FIELD(BattleItems2Steps),
    FIELD(WeaponDisassemblingSteps),
    FIELD(HeroClassUnlockedTutorialSteps),
    FIELD(MiniGameOnboardingStorySteps),
    FIELD(OnboardingFinalStory),
    FIELD(FirstOutpostStep),
    FIELD(FirstHeroBossBattleStep),
    FIELD(NewHeroLevelId),
    FIELD(BattleItemsLevelId),
    FIELD(BattleItems2LevelId),
    FIELD(BattleSpecialReminder1LevelId),
    FIELD(BattleSpecialReminder2LevelId),
    FIELD(BattleSpecialReminder3LevelId),
    FIELD(EnemyTargetingStartedLevelId),
    FIELD(CompleteEnemiesChestTutorialLevelId),
    FIELD(MinWeaponsForWeaponDisassemble2Tutorial),
    FIELD(TutorialAvatars),
    FIELD(TutorialAvatarBackground),
};

void RegisterStoryTypes() {
    engine::DataFile::Register<StoryCharacterData>();
    engine::DataFile::Register<StoryBackgroundData>();
    // This class is defined in the .cpp file, so its registration has to stand here too.
    engine::DataFile::Register<StoryStandIns>();
    engine::DataFile::Register<TutorialFlowConfiguration>();
}

const TutorialFlowConfiguration& ConfigurationManager::TutorialFlowConfiguration() {
    // A load that gave nothing is tried again at the next call. Inside this method its own name
    // hides the class, hence the morvik:: below.
    if (!_tutorialFlows)
        _tutorialFlows = engine::Assets::Load<morvik::TutorialFlowConfiguration>("Configuration/TutorialConfig");
    return Present(_tutorialFlows);
}

// Hands out the list itself, so the reference lasts as long as the configuration. The names do not
// always match: WeaponDisassemble2 gives WeaponDisassemblingSteps. A type without a case throws,
// so a new flow needs both a field and a case here.
const TutorialFlowConfiguration::Steps& TutorialFlowConfiguration::GetSteps(TutorialType type) const {
    switch (type) {
        case TutorialType::Onboarding: return OnboardingSteps;
        case TutorialType::BattleItems: return BattleItemsSteps;
        case TutorialType::WeaponLevelUp: return WeaponLevelUpSteps;
        case TutorialType::WarPreparation: return WarPreparationTutorialSteps;
        case TutorialType::WarStarted: return WarStartedTutorialSteps;
        case TutorialType::WarEnemySupport: return WarEnemySupportTutorialSteps;
        case TutorialType::Season2Available: return Season2AvailableSteps;
        case TutorialType::Season2StageProperties: return Season2StagePropertiesSteps;
        case TutorialType::InviteAFriendUnlocked: return InviteAFriendUnlockedSteps;
        case TutorialType::ZombieBadge: return ZombieBadgesSteps;
        case TutorialType::SpecialLevelUp: return SpecialLevelUpSteps;
        case TutorialType::BattleItems2: return BattleItems2Steps;
        case TutorialType::WeaponDisassemble2: return WeaponDisassemblingSteps;
        case TutorialType::HeroClassesUnlocked: return HeroClassUnlockedTutorialSteps;
        case TutorialType::MiniGamesTutorial: return MiniGameOnboardingStorySteps;
        default: throw GameLogicException("No tutorial steps tutorial " + NameOf(type));
    }
}

std::shared_ptr<const StoryCharacterData> TutorialFlowConfiguration::GetStoryCharacterData(
    StoryCharacter character) const {
    // try_emplace adds an empty pointer for a character asked for the first time. A null result
    // stays in the map as well, so a character without data is not searched for again while its
    // entry is there.
    const auto [entry, isNew] = _characters.try_emplace(character);
    if (isNew) entry->second = LoadCharacter(character);
    return entry->second;
}

std::shared_ptr<engine::Template> TutorialFlowConfiguration::GetParallaxTemplate(StoryBackground background) const {
    const auto [entry, isNew] = _backgrounds.try_emplace(background);
    if (isNew) entry->second = LoadBackground(background);
    // The entry is null for a background with neither a file nor a replacement that has one.
    return entry->second ? entry->second->ParallaxTemplate : nullptr;
}

void TutorialFlowConfiguration::ReleaseStoryData() const {
    if (_backgrounds.empty()) return;
    // Once the maps are emptied, later requests load anew. Data already handed out lives on
    // through the callers' shared pointers.
    _characters.clear();
    _backgrounds.clear();
}

}  // namespace morvik
