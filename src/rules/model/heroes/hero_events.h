/*
 * Tells the rest of the game what happened to owned heroes and their costumes. Each event fixes
 * its type through its base class and stores its data by value, so a recorded event stays readable
 * after the hero has changed or left the roster. In heroes.cpp the events are built next to the
 * change they describe and handed to RecordChange. A hero's origin travels along only when the
 * caller that added the hero knew it.
 */
#pragma once

#include <optional>
#include <string>

#include "rules/model/heroes/configuration/hero_definition.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

// Where a new hero came from.
struct HeroSource {
    // The two factories below set exactly one of the ids and leave the other empty; a
    // default-constructed source has neither.
    std::optional<std::string> ProductId;
    std::optional<std::string> TrainingCampRecipeId;
    bool SummonBonus = false;

    static HeroSource FromSummon(std::string productId, bool summonBonus) {
        return {std::move(productId), std::nullopt, summonBonus};
    }
    static HeroSource FromTrainingCamp(std::string recipeId) { return {std::nullopt, std::move(recipeId), false}; }
};

// Without an owned id for the heroes of tutorials and donations.
class HeroAddedEvent : public GameProgressEventOf<GameProgressEventType::HeroAdded> {
public:
    explicit HeroAddedEvent(morvik::HeroDefinition definition, std::optional<std::string> ownedId = {},
                            std::optional<HeroSource> source = {})
        : OwnedId(std::move(ownedId)), HeroDefinition(std::move(definition)), Source(std::move(source)) {}
    std::optional<std::string> OwnedId;
    // The type is qualified because the member has the same name and hides it inside the class.
    morvik::HeroDefinition HeroDefinition;
    std::optional<HeroSource> Source;
    std::string ToString() const override { return NameOf(Type()) + " " + HeroDefinition.Id; }
};

class HeroRemovedEvent : public GameProgressEventOf<GameProgressEventType::HeroRemoved> {
public:
    // Takes a copy of the definition, so it has to be built while the hero can still be looked up,
    // as Heroes::RemoveHeroes does.
    HeroRemovedEvent(morvik::HeroDefinition definition, std::string ownedId)
        : HeroDefinition(std::move(definition)), OwnedId(std::move(ownedId)) {}
    morvik::HeroDefinition HeroDefinition;
    std::string OwnedId;
    std::string ToString() const override { return NameOf(Type()) + " " + HeroDefinition.Id; }
};

class HeroCostumeAddedEvent : public GameProgressEventOf<GameProgressEventType::HeroCostumeAdded> {
public:
    HeroCostumeAddedEvent(HeroDefinition costumeDefinition, std::string ownedParentHeroId)
        : OwnedParentHeroId(std::move(ownedParentHeroId)), CostumeDefinition(std::move(costumeDefinition)) {}
    std::string OwnedParentHeroId;
    HeroDefinition CostumeDefinition;
    std::string ToString() const override { return NameOf(Type()) + " " + CostumeDefinition.Id; }
};

class ActiveCostumeChangedEvent : public GameProgressEventOf<GameProgressEventType::HeroCostumeChanged> {
public:
    ActiveCostumeChangedEvent(std::string ownedParentHeroId, std::optional<std::string> activeCostumeId)
        : OwnedParentHeroId(std::move(ownedParentHeroId)), ActiveCostumeId(std::move(activeCostumeId)) {}
    std::string OwnedParentHeroId;
    std::optional<std::string> ActiveCostumeId;
};

}  // namespace morvik
