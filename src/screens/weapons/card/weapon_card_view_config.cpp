/*
 * Gives a weapon card what it shows about one weapon: names, element, level limits, power, stats
 * and picture. Kind data such as rarity and element comes from the battle configuration, while
 * level and ascension come from the copied definition, which Update() renews from the player's
 * progress. Questions about what the player can afford go by owned id to the live state instead of
 * that copy. A card can therefore also describe a weapon that the player doesn't own.
 */
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/upgrade/upgrade_showcase.h"
#include "screens/weapons/card/weapon_card_view.h"
#include "ui/presentation/art/bundled_art.h"

namespace morvik {

// Members are initialised in the order in which the class declares them, so _logicConfig and
// _definition have to be declared before _weaponConfig, which is looked up through both. The
// lookup reads _definition.Id and not the parameter, which has been moved from by then; the same
// holds for _ownedId in the body.
WeaponCardViewConfig::WeaponCardViewConfig(WeaponDefinition definition, std::string ownedId,
                                           GameProgressManager& progressManager, std::string statusEffectId,
                                           int32_t statusEffectBattlesLeft)
    : _progressManager(progressManager),
      _logicConfig(progressManager.CurrentProgress().Config),
      _definition(std::move(definition)),
      _ownedId(std::move(ownedId)),
      _weaponConfig(_logicConfig->Battle->GetWeaponConfig(_definition.Id)) {
    // Read once here: Update() renews the definition but not this flag.
    IsFavorite = progressManager.CurrentProgress().Weapons->IsFavoriteWeapon(_ownedId);
    StatusEffectId = std::move(statusEffectId);
    StatusEffectBattlesLeft = statusEffectBattlesLeft;
}

// Neither "default" nor a weapon that was just taken apart is in the collection.
bool WeaponCardViewConfig::IsOwned() const {
    // The validity test comes first, so CurrentProgress() isn't asked for while there is no valid
    // progress.
    return _progressManager.HasValidGameProgress() &&
           _progressManager.CurrentProgress().Weapons->OwnedIdToWeaponDefinitions.ContainsKey(_ownedId);
}

// A weapon that has left the collection keeps its last known definition, so its card can still be
// drawn.
void WeaponCardViewConfig::Update() {
    if (IsOwned()) _definition = _progressManager.CurrentProgress().Weapons->GetOwnedWeaponDefinition(_ownedId);
}

// These are the values of the present ascension step. MaxLevel() and TeamCost() read them, so both
// can change with an ascension, while MaxAscension() depends on the rarity alone.
const WeaponLevelUpParameters& WeaponCardViewConfig::Parameters() const {
    return _logicConfig->WeaponLevelUp->GetConfig(Rarity(), Ascension());
}

std::string WeaponCardViewConfig::Name() const { return Language::GetWeaponNameKey(_definition.Id); }
std::string WeaponCardViewConfig::FancyName() const { return Language::GetWeaponFancyNameKey(_definition.Id); }
ElementType WeaponCardViewConfig::ElementType() const { return ShownElement(_weaponConfig.Element); }

bool WeaponCardViewConfig::HasMaxLevel() const {
    return _definition.HasMaxLevel(_weaponConfig, *_logicConfig->WeaponLevelUp);
}
bool WeaponCardViewConfig::HasMaxAscension() const {
    return _definition.HasMaxAscensionLevel(_weaponConfig, *_logicConfig->WeaponLevelUp);
}

// Asks the state by owned id, unlike HasMaxAscension(), which judges the copied definition.
bool WeaponCardViewConfig::HasRequirementsToAscend() const {
    return _progressManager.CurrentProgress().Weapons->HasRequirementsForAscension(_ownedId);
}

// A result other than Ok, such as too little food, missing parts or the maximum level, leaves the
// card without a highlight.
bool WeaponCardViewConfig::HighlightLevelUp() const {
    return _progressManager.CurrentProgress().Weapons->CanLevelUpWeapon(_ownedId) == OperationResult::Ok;
}

int32_t WeaponCardViewConfig::Rarity() const { return _weaponConfig.Rarity; }
int32_t WeaponCardViewConfig::MaxAscension() const { return _logicConfig->WeaponLevelUp->MaxAscensionLevel(Rarity()); }
int32_t WeaponCardViewConfig::MaxLevel() const { return Parameters().MaxLevel; }
// The status effect counts towards the power, whereas Stats() is worked out without it.
int32_t WeaponCardViewConfig::Power() const {
    return _logicConfig->Battle->GetWeaponPower(_definition, StatusEffectId);
}
int32_t WeaponCardViewConfig::TeamCost() const { return Parameters().TeamCost; }
CharacterStats WeaponCardViewConfig::Stats() const {
    return _weaponConfig.GetStats(_definition, *_logicConfig->WeaponLevelUp);
}

// The picture arrives later, so the old one is cleared first; otherwise a reused image would show
// the previous weapon in the meantime. The test goes along to the loader because the image may
// have been given to something else by then.
void WeaponCardViewConfig::AssignSprite(engine::Image& image, SpriteTest isStillRelevant) {
    image.SetSprite(nullptr);
    BundledWeaponData::SetAsync(_definition.Id, image, std::move(isStillRelevant));
}

}  // namespace morvik
