/*
 * Declares the data source behind a hero's card. What is public and const is settled at
 * construction, and the definition and stats change only through Update. The overrides answer the
 * general questions of a card view for heroes, so the view need not know where a value comes from.
 */
#pragma once

#include "rules/model/heroes/owned_hero.h"
#include "screens/cards/card_view_config.h"

namespace morvik {

class ActivityManager;
class CharacterLevelUpParameters;
class GameProgress;
class HeroClientData;
class HeroConfiguration;
class LogicConfiguration;
struct HeroCardOptions;

// What a hero's card shows. It holds a copy of the definition: looking changes nothing of the player's state.
class HeroCardViewConfig : public CardViewConfig {
public:
    HeroCardViewConfig(ActivityManager& manager, const HeroDefinition& definition, const HeroCardOptions& options,
                       bool isCostumeChanged);

    // The order of these members is also their order of initialisation, and later ones depend on
    // earlier ones.
    const OptionalCostumeId CostumeId;
    const bool IsCostumeSummonPreview, IsCostumeChanged, IsMonsterIsland;
    const std::shared_ptr<const LogicConfiguration> LogicConfig;
    // Only a reference, so it does not keep the configuration alive by itself; LogicConfig,
    // through which it was found, is held beside it.
    const HeroConfiguration& Config;
    const std::shared_ptr<const HeroClientData> ClientData;

    // Refers to the private copy, whose contents change with each Update. Copy it where an older
    // state is to be compared.
    const HeroDefinition& Definition() const { return _definition; }
    const GameProgress& Progress() const;
    const KeyHeroDefinitionPair* OwnedHero() const;  // none for a preview; valid until the next operation
    bool IsInRoster() const;                         // the look that is shown is one that the player's hero has
    bool HasClass() const;
    const CharacterLevelUpParameters& LevelUpParameters() const;

    // Names the hero in the roster, while ConfigId() names the look that is shown; for a costume
    // both are needed.
    std::string OwnedId() const override { return _ownedId; }
    std::string ConfigId() const override { return _definition.Id; }
    std::string Name() const override;
    std::string FancyName() const override;
    morvik::ElementType ElementType() const override;
    bool HasMaxLevel() const override;
    bool HasMaxAscension() const override;
    bool HasRequirementsToAscend() const override;
    std::string AscensionButtonLabel() const override { return "hero.upgrade"; }
    int32_t Rarity() const override;
    int32_t Ascension() const override { return _definition.AscensionLevel; }
    int32_t MaxAscension() const override;
    int32_t Level() const override { return _definition.Level; }
    int32_t MaxLevel() const override;
    int32_t Power() const override;
    int32_t TeamCost() const override;
    // Returns the stats as of the last Update and computes nothing itself.
    CharacterStats Stats() const override { return _heroStats; }
    void AssignSprite(engine::Image& image, SpriteTest isStillRelevant) override;
    std::string CustomBackgroundBundle() const override;
    Vector2 CardPosition() const override;
    float CardScale() const override;
    Vector2 LorePosition() const override;
    float LoreScale() const override;
    void Update() override;

private:
    engine::Handle<ActivityManager> _manager;
    // May match no owned hero, as in a preview; lookups then give null.
    std::string _ownedId;
    HeroDefinition _definition;
    // Derived from the definition, so whoever changes that must compute this again, as Update
    // does.
    CharacterStats _heroStats;
};

}  // namespace morvik
