/*
 * Gathers what the card shows about one hero from the game configuration, the client's art data
 * and the player's progress. The constructor looks up the fixed parts by the definition's id and
 * then calls Update, which renews the private copy of the definition and the stats computed from
 * it. Most getters read that copy, whereas questions of ownership go to the current progress each
 * time. After progress changes, Update has to run before levels and stats are right again.
 */
#include "screens/heroes/card/hero_card_view_config.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/card/hero_card_activity.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"

namespace morvik {

// Members are initialised in the order of their declaration, not of this list. LogicConfig has to
// stay declared before Config, which is looked up through it.
HeroCardViewConfig::HeroCardViewConfig(ActivityManager& manager, const HeroDefinition& definition,
                                       const HeroCardOptions& options, bool isCostumeChanged)
    : CostumeId(options.CostumeId),
      IsCostumeSummonPreview(options.IsCostumeSummonPreview),
      IsCostumeChanged(isCostumeChanged),
      IsMonsterIsland(options.IsMonsterIsland),
      LogicConfig(manager.Configurations().LogicConfiguration()),
      Config(LogicConfig->Battle->GetHeroConfig(definition.Id)),
      ClientData(manager.Configurations().BattleClientConfiguration().GetHeroData(definition.Id)),
      _manager(manager),
      _ownedId(options.OwnedHeroId),
      _definition(definition) {
    IsFavorite = Progress().Heroes->IsFavoriteHero(_ownedId);
    // The qualified name says plainly that this class's version runs: during construction a
    // virtual call would not reach a derived class anyway.
    HeroCardViewConfig::Update();
}

// The order counts: first the definition, then the trainer's changes to it, and the stats from the
// result.
void HeroCardViewConfig::Update() {
    // A look the player has is copied afresh from the roster. For a preview the definition given
    // to the constructor stays as it is.
    if (IsInRoster()) _definition = OwnedHero()->GetHeroDefinition(_definition.Id);
    if (Config.IsTrainer) {
        // Ascension is set before level because MaxLevel() depends on it. The other way round, a
        // trainer at ascension 1 would get the highest level of ascension 1 instead of that of its
        // last ascension.
        _definition.AscensionLevel = MaxAscension();
        _definition.Level = MaxLevel();
    }
    _heroStats = Config.GetStats(*LogicConfig, _definition, true);
}

const GameProgress& HeroCardViewConfig::Progress() const { return _manager->ProgressManager().CurrentProgress(); }

// An id that is not among the owned heroes gives null, so callers must test the result.
const KeyHeroDefinitionPair* HeroCardViewConfig::OwnedHero() const {
    const auto* const owned = Progress().Heroes->OwnedIdToHeroDefinitions.TryGetValue(_ownedId);
    return owned ? owned->get() : nullptr;
}

// Owning the hero is not enough: for a costume the player lacks this is false, though OwnedHero()
// finds the hero.
bool HeroCardViewConfig::IsInRoster() const { return OwnedHero() && OwnedHero()->HasCostume(_definition.Id); }
bool HeroCardViewConfig::HasClass() const {
    // Classes can be switched off for the whole game, in which case no hero has one here.
    return LogicConfig->HeroClass->Enabled && Config.ClassType != HeroClassType::None;
}

// The values hold for the present ascension, so MaxLevel() grows with it and is not the final
// limit of the hero.
const CharacterLevelUpParameters& HeroCardViewConfig::LevelUpParameters() const {
    return LogicConfig->CharacterLevelUp->GetConfig(Config.Rarity, _definition.AscensionLevel);
}

bool HeroCardViewConfig::HasRequirementsToAscend() const {
    // The roster test comes first and spares previews the question to the progress.
    return IsInRoster() && Progress().Heroes->CanAscendHero(_ownedId, CostumeId) == OperationResult::Ok;
}

std::string HeroCardViewConfig::Name() const { return Language::GetHeroNameKey(_definition.Id); }
std::string HeroCardViewConfig::FancyName() const { return Language::GetHeroFancyNameKey(_definition.Id); }
ElementType HeroCardViewConfig::ElementType() const { return Config.Element; }
bool HeroCardViewConfig::HasMaxLevel() const { return _definition.HasMaxLevel(Config, *LogicConfig->CharacterLevelUp); }
bool HeroCardViewConfig::HasMaxAscension() const {
    return _definition.HasMaxAscensionLevel(Config, *LogicConfig->CharacterLevelUp);
}
int32_t HeroCardViewConfig::Rarity() const { return Config.Rarity; }
int32_t HeroCardViewConfig::MaxAscension() const {
    return LogicConfig->CharacterLevelUp->MaxAscensionLevel(Config.Rarity);
}
int32_t HeroCardViewConfig::MaxLevel() const { return LevelUpParameters().MaxLevel; }
// A team pays for the hero alone.
int32_t HeroCardViewConfig::TeamCost() const {
    // An owned costume takes the cost from its owned hero. Heroes without a costume, and costumes
    // only previewed, use the parameters of their own rarity and ascension.
    return Config.IsCostume() && IsInRoster() ? Progress().Heroes->GetTeamCost(_ownedId) : LevelUpParameters().TeamCost;
}
// Computed from the copy, so a trainer hero's power is that of its raised level and ascension.
int32_t HeroCardViewConfig::Power() const { return LogicConfig->Battle->GetHeroPower(_definition); }

void HeroCardViewConfig::AssignSprite(engine::Image& image, SpriteTest isStillRelevant) {
    // The sprite is set later, when the image may already serve another hero; the test passed
    // along tells whether it is still wanted.
    BundledHeroData::SetAsync(_definition.Id, image, std::move(isStillRelevant));
}

std::string HeroCardViewConfig::CustomBackgroundBundle() const { return ClientData->CardCustomBackgroundBundle; }
Vector2 HeroCardViewConfig::CardPosition() const { return ClientData->CardPosition; }
float HeroCardViewConfig::CardScale() const { return ClientData->CardScale; }
// Sits 30 above the configured examine position: (10, 100) becomes (10, 130).
Vector2 HeroCardViewConfig::LorePosition() const { return ClientData->ExamineModePosition + Vector2{0, 30}; }
float HeroCardViewConfig::LoreScale() const { return ClientData->ExamineModeScale; }

}  // namespace morvik
