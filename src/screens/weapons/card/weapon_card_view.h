/*
 * Pairs the data of a weapon card with the view that draws it. The config answers the general
 * questions of a card view for one weapon, and adds the weapon's definition and rules for the
 * parts only this card has. The view reaches it through Weapon() and is driven by its base class
 * through the protected overrides. The activity builds a new config for each Prepare and hands it
 * over as a shared pointer.
 */
#pragma once

#include "rules/model/weapons/weapon_definition.h"
#include "screens/cards/abstract_card_view.h"
#include "screens/cards/card_view_config.h"

namespace morvik {

class GameProgress;
class GameProgressManager;
class LogicConfiguration;
class WeaponCardActivity;
class WeaponLevelUpParameters;

// What the card shows of a weapon. The owned id is empty or "default" for one that is not the player's.
class WeaponCardViewConfig : public CardViewConfig {
public:
    // Definition and ids are taken by value, so the config does not depend on the caller's
    // objects. The progress manager is held by reference and must outlive it.
    WeaponCardViewConfig(WeaponDefinition definition, std::string ownedId, GameProgressManager& progressManager,
                         std::string statusEffectId, int32_t statusEffectBattlesLeft);

    const WeaponDefinition& Definition() const { return _definition; }
    const WeaponConfiguration& Config() const { return _weaponConfig; }
    const LogicConfiguration& LogicConfig() const { return *_logicConfig; }

    std::string OwnedId() const override { return _ownedId; }
    bool IsOwned() const override;
    std::string ConfigId() const override { return _definition.Id; }
    std::string Name() const override;
    std::string FancyName() const override;
    morvik::ElementType ElementType() const override;

    bool HasMaxLevel() const override;
    bool HasMaxAscension() const override;
    bool HasRequirementsToAscend() const override;
    bool HighlightLevelUp() const override;
    std::string AscensionButtonLabel() const override { return "weapon.ascension"; }

    int32_t Rarity() const override;
    int32_t Ascension() const override { return _definition.AscensionLevel; }
    int32_t MaxAscension() const override;
    int32_t Level() const override { return _definition.Level; }
    int32_t MaxLevel() const override;
    int32_t Power() const override;
    int32_t TeamCost() const override;
    CharacterStats Stats() const override;
    // GetStatValue and the value fields on the card take a matching flag, which the weapon view
    // sets to true.
    bool StatsShownAsBonus() const override { return true; }

    void AssignSprite(engine::Image& image, SpriteTest isStillRelevant) override;
    float LoreScale() const override { return 1.05f; }
    void Update() override;

private:
    const WeaponLevelUpParameters& Parameters() const;

    GameProgressManager& _progressManager;
    // Shared ownership keeps these rules alive for as long as the config is, even if newer ones
    // are loaded meanwhile.
    std::shared_ptr<const LogicConfiguration> _logicConfig;
    WeaponDefinition _definition;
    std::string _ownedId;
    // Being a reference, it cannot be pointed at other rules later, so new rules call for a new
    // config. Members are initialised in the order declared here, so the rules and the definition
    // above are ready before it.
    const WeaponConfiguration& _weaponConfig;
};

class WeaponCardView : public AbstractCardView {
public:
    void ConfigureDisassembleButton(bool shown);
    void ShowLoadingIndicator(bool shown);  // while the weapon is taken apart

protected:
    void OnPrepare() override;
    void OnRefresh() override;
    void OnEnter() override;
    void PrepareElementData(const ElementClientData& elementData) override;
    void ChangeFavoriteStatus() override;

private:
    // The cast is unchecked and holds because WeaponCardActivity::Prepare hands the view this type
    // of config.
    const WeaponCardViewConfig& Weapon() const { return static_cast<const WeaponCardViewConfig&>(ViewConfig()); }
    WeaponCardActivity& WeaponScreen() const;
    bool IsWeaponOfTheMonth() const;
    void ShowFamily();
    int32_t ShowBonusStats();  // answers how many
    bool ShowPassive();
    bool UpdateStatusEffect();
    void ShowBonus(std::string_view path, int32_t stat, int32_t incrementPerMil);
    void RefreshDisassembleButton();

    // Set by the activity before Refresh. It is only one of the conditions for showing the button,
    // so read it through RefreshDisassembleButton.
    bool _showDisassembleButton = false;

    COMPONENT(WeaponCardView, AbstractCardView)
};

}  // namespace morvik
