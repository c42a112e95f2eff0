#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/scene/object.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/model/heroes/configuration/character_stats.h"

namespace morvik {

namespace engine {
class Image;
class Sprite;
}  // namespace engine

// What a card shows of a hero or a weapon. Its screen makes a new one for every card; the kinds add their definition
// and configuration.
class CardViewConfig {
public:
    using SpriteTest = std::function<bool(const std::shared_ptr<engine::Sprite>&)>;

    virtual ~CardViewConfig() = default;

    bool IsFavorite = false;  // as edited on the card
    std::string StatusEffectId;
    int32_t StatusEffectBattlesLeft = -1;

    virtual std::string OwnedId() const = 0;  // empty for a preview
    virtual bool IsOwned() const { return !OwnedId().empty(); }
    virtual std::string ConfigId() const = 0;
    virtual std::string Name() const = 0;  // this and the next are text keys
    virtual std::string FancyName() const = 0;
    virtual morvik::ElementType ElementType() const = 0;

    virtual bool HasMaxLevel() const = 0;  // of its present ascension
    virtual bool HasMaxAscension() const = 0;
    virtual bool HasRequirementsToAscend() const = 0;  // asked only of what is owned, like the next
    virtual bool HighlightLevelUp() const { return false; }
    virtual std::string AscensionButtonLabel() const = 0;

    virtual int32_t Rarity() const = 0;
    virtual int32_t Ascension() const = 0;
    virtual int32_t MaxAscension() const = 0;
    virtual int32_t Level() const = 0;
    virtual int32_t MaxLevel() const = 0;
    virtual int32_t Power() const = 0;
    virtual int32_t TeamCost() const = 0;
    virtual CharacterStats Stats() const = 0;
    virtual bool ShowPlusSignInStats() const { return false; }
    virtual bool StatsShownAsBonus() const { return false; }

    // The art, on the front side and on the back.
    virtual void AssignSprite(engine::Image& image, SpriteTest isStillRelevant) = 0;
    virtual std::string CustomBackgroundBundle() const { return {}; }
    virtual Vector2 CardPosition() const { return {}; }
    virtual float CardScale() const { return 1; }
    virtual Vector2 LorePosition() const { return {}; }
    virtual float LoreScale() const { return 1; }

    // Reads the player's state anew; the card calls it before it redraws.
    virtual void Update() {}
};

}  // namespace morvik
