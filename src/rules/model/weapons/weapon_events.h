/*
 * Events that report a weapon's arrival, its removal and the end of its training. The added and
 * removed events hold the definition by value, so a listener can still read it when the weapon is
 * no longer in the state; the training event carries just the owned id.
 */
#pragma once

#include <optional>
#include <string>

#include "rules/model/weapons/weapon_definition.h"
#include "rules/state/game_progress_event.h"

namespace morvik {

// Where a new weapon came from.
struct WeaponSource {
    std::optional<std::string> ProductId;
    std::optional<std::string> WeaponsmithRecipeId;
    bool SummonBonus = false;

    // Each of the two factories sets one id and leaves the other nullopt, which tells the two
    // origins apart.
    static WeaponSource FromSummon(std::string productId, bool summonBonus) {
        return {std::move(productId), std::nullopt, summonBonus};
    }
    static WeaponSource FromWeaponsmith(std::string recipeId) { return {std::nullopt, std::move(recipeId), false}; }
};

// Without an owned id when a tutorial only shows a weapon that the player has already.
class WeaponAddedEvent : public GameProgressEventOf<GameProgressEventType::WeaponAdded> {
public:
    explicit WeaponAddedEvent(morvik::WeaponDefinition definition, std::optional<std::string> ownedId = {},
                              std::optional<WeaponSource> source = {})
        : WeaponDefinition(std::move(definition)), OwnedId(std::move(ownedId)), Source(std::move(source)) {}
    // The type is written with its namespace because the member of the same name hides it within
    // the class.
    morvik::WeaponDefinition WeaponDefinition;
    std::optional<std::string> OwnedId;
    std::optional<WeaponSource> Source;
    std::string ToString() const override { return NameOf(Type()) + " " + WeaponDefinition.Id; }
};

class WeaponRemovedEvent : public GameProgressEventOf<GameProgressEventType::WeaponRemoved> {
public:
    WeaponRemovedEvent(morvik::WeaponDefinition definition, std::string ownedId)
        : WeaponDefinition(std::move(definition)), OwnedId(std::move(ownedId)) {}
    morvik::WeaponDefinition WeaponDefinition;
    std::string OwnedId;
    std::string ToString() const override { return NameOf(Type()) + " " + WeaponDefinition.Id; }
};

class WeaponTrainingFinishedEvent : public GameProgressEventOf<GameProgressEventType::WeaponTrainingFinished> {
public:
    explicit WeaponTrainingFinishedEvent(std::string ownedWeaponId) : OwnedWeaponId(std::move(ownedWeaponId)) {}
    std::string OwnedWeaponId;
};

}  // namespace morvik
