#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/content/bundles/resource_cache.h"
#include "core/collections/indexed_dictionary.h"
#include "core/support/routine.h"
#include "rules/battle/board/records/battle_enums.h"
#include "ui/presentation/client_data/entity_client_data.h"

namespace morvik {

class LevelPropertyConfiguration;
enum class LevelPropertyType : int32_t;

using LevelPropertyTable = IndexedDictionary<LevelPropertyType, const LevelPropertyConfiguration*>;

// The kinds of words and numbers that rise from a battler.
MORVIK_ENUM(BattleTextType, Dodge, Healing, Mana, HeroMissing, Weak, Normal, Strong, Crit, Absorbed, Silenced,
            Counterattack, Resist, Armor, Immune, Miss, Buff, Debuff, Taunt, Protected, Cursed, Reincarnation, Blocked,
            HunterStun, StackBuff, StackDebuff)

struct BattleTextData {
    int32_t TextSize = 0;
    Color BaseTextColor, TopGradientColor;
    Color ShadowColor{0.1f, 0.1f, 0.1f, 1};
    FIELD_STRUCT(BattleTextData)
};

struct BattleAssets {
    std::shared_ptr<engine::Material> GridElementMaterial;
    SpriteRef AutoplayOn, AutoplayOff;
    FIELD_STRUCT(BattleAssets)
};

// Names of sound groups.
struct BattleSounds {
    std::string Victory, Defeat, TitanBattleOver;
    std::string AttackSoundHeroBossHit, AttackSoundHeroBossArmor, AttackSoundEnemy, MeleeAttackEnemy, DodgeSound;
    std::string ShieldsMatch, ShieldsMatchPre, ShieldsCombo, ShieldsBullet, ShieldsBullet4, ShieldsBullet5;
    std::string WrongMatch, ShieldsAppear;
    std::string Match4Appear, Match4Trigger, Match4SquareAppear, Match4SquareTrigger, Match5Appear, Match5Trigger;
    std::string ManaReceived, LootDrop, HeroSpecialTrigger, SelectEnemyTarget, ReviveHero;
    std::string EnemyNormalDeathSound, EnemyBossDeathPrewarmSound, EnemyBossDeathSound, EnemyBossDeathScreamSound,
        EnemyBossDeathScreamBigSound;
    std::string EnterBossWave, BlazeSound;

    std::vector<std::string> All() const;  // in the order above
    FIELD_STRUCT(BattleSounds)
};

// The effects that every battle shares.
struct BattleAnimations {
    EffectRef Victory, Defeat, TitanFightOver;
    EffectRef MatchedElement, MatchedElementFailure;  // with a MatchedElement
    EffectRef Match5Shock, Match5Lighting, Match4Smoke, Match4Flame, Match4VerticalShock, Match4HorizontalShock,
        TargetPracticeVerticalShock;
    EffectRef HeroHitBack, HeroHitFront, HeroBossHitFront, HeroHitFatallyFront, HeroFlashBack, HeroFlashFront,
        HeroPrepareToCastSpecial, HeroMuzzleFlash, ReviveHero;
    EffectRef EnemyAppearingOverlay;  // none: a wave fades in
    std::string EnemyAppearingGradient;
    EffectRef EnemyNormalAttack, EnemyBossAttack, EnemyMeleeAttack, EnemyPrepareToCastSpecial, EnemyMuzzleFlash;
    std::map<EnemyType, morvik::EnemyDeathAnimations> EnemyDeathAnimations;
    morvik::EnemyDeathAnimations MachineDeathAnimation;
    BattleItemClientData AllianceWarRevengeArrows, AllianceWarRevengeHeal, AllianceWarRevengeBuff;
    TemplateRef HeroBoss;
    EffectRef BasicAttackCheap, BasicAttackExpensive, BasicSpecialAttack, BasicFriendlyEffect, BasicMinionAttack,
        BasicFiendAttack, Blaze, HealSteal;
    FIELD_STRUCT(BattleAnimations)
};

struct BattleTemplates {
    TemplateRef Hero, Enemy, Titan, Projectile, Minion, TooltipMinion, WeaponTrail, WeaponSmoke, GridElement,
        StatusEffect, ManaParticles, ManaParticlesSmall, ManaParticlesScatter, EnemyLoot, DamageText, FullScreenButton;
    FIELD_STRUCT(BattleTemplates)
};

// What only a battle needs. It is dropped when the battle's screen is left: keep no pointer into it.
class BattleOnlyClientConfig : public engine::DataFile {
public:
    mutable ResourceCache<HeroSpecialClientData> Specials{"Configuration/BattleData/SpecialData/", 10};
    BattleAnimations Animations;
    BattleTemplates Templates;
    DATA_FILE(BattleOnlyClientConfig)
};

// The look of battles and of what stands in them: "Configuration/BattleConfig", from the ConfigurationManager. Its
// parts are files of their own, in "Configuration/BattleData/", and each is loaded when it is first asked for.
class BattleClientConfiguration : public engine::DataFile {
public:
    BattleClientConfiguration();
    ~BattleClientConfiguration() override;

    std::map<BattleTextType, BattleTextData> BattleTextsData;
    BattleAssets Assets;
    BattleSounds Sounds;

    mutable ResourceCache<HeroClientData> HeroesFullData{"Configuration/BattleData/HeroData/", 5};
    mutable ResourceCache<BattleBackgroundData> BattleBackgrounds{"Configuration/BattleBackgrounds/", 2};
    mutable ResourceCache<BombPropertyClientConfiguration> BombLevelProperties{"Configuration/LevelProperties/Bombs/",
                                                                               1};
    mutable ResourceCache<EventSpecialPropertyClientConfiguration> EventSpecialLevelProperties{
        "Configuration/LevelProperties/EventSpecial/", 1};

    // ---- the parts ----
    const morvik::ElementClientData& ElementClientData(ElementType element) const;  // fails for None and All
    const ClientDataTable<WeaponClientData>& WeaponsClientData() const;
    const ClientDataTable<IconClientData>& WeaponPassiveClientData() const;
    const ClientDataTable<EnemyClientData>& EnemiesClientData() const;
    const ClientDataTable<HeroPortraitData>& HeroPortraitsData() const;
    const ClientDataTable<IconClientData>& FamiliesData() const;
    const ClientDataTable<MinionClientData>& MinionsData() const;
    const ClientDataTable<LevelPropertyClientData>& LevelPropertiesData() const;
    const ClientDataTable<IconClientData>& SpecialIconsData() const;
    const ClientDataTable<StatusEffectClientData>& StatusEffectsClientData() const;
    const ClientDataTable<BattleItemClientData>& BattleItemsClientData() const;
    const std::map<std::string, SpriteRef>& BlessingIdsToIcons() const;
    const std::map<std::string, SpriteRef>& PassiveSkillIdsToIcons() const;
    const BattleOnlyClientConfig& BattleOnlyConfig() const;

    Routine WarmUpRoutine() const;
    Routine WarmUpBattleOnlyConfig() const;
    void UnloadBattleOnlyConfig() const;

    // ---- look-ups. The rules may be newer than this game: whatever they name may have no looks here ----
    // A plain one for an unknown id.
    std::shared_ptr<const HeroClientData> GetHeroData(const std::string& id) const;
    const EnemyClientData& GetEnemyData(const std::string& id) const;
    std::shared_ptr<BattleBackgroundData> GetBackground(const std::string& id) const;

    // The placeholder's picture for an unknown id; no template, animation or data.
    SpriteRef GetHeroPortrait(const std::string& id) const;
    SpriteRef GetElementHerald(ElementType element, SpecialElementType special = SpecialElementType::None,
                               const LevelPropertyTable* levelProperties = nullptr) const;
    Color GetHeraldGlowColor(ElementType element) const { return ElementClientData(element).HeraldGlowColor; }
    SpriteRef GetSpecialIcon(const std::string& specialId) const;
    SpriteRef GetBlessingIcon(const std::string& blessingId) const;
    const BattleTextData& GetBattleTextData(BattleTextType type) const;
    TemplateRef GetMinionTemplate(const std::string& id) const;
    const MinionClientData* GetMinionData(const std::string& id) const;
    SpriteRef GetFamilyIcon(const std::string& familyId) const;
    SpriteRef GetLevelPropertyIcon(const std::string& levelPropertyId) const;
    const BattleAnimationData* GetLevelPropertyAnimation(const std::string& levelPropertyId) const;
    const LevelPropertyClientData* GetLevelPropertyClientData(const std::string& levelPropertyId) const;
    SpriteRef GetHeroPassiveSkillIcon(const std::string& passiveSkillId) const;

private:
    struct Parts;
    std::unique_ptr<Parts> _parts;

    DATA_FILE(BattleClientConfiguration)
};

// The pictures of all items: "Configuration/ItemsConfig".
class ItemsClientConfiguration : public engine::DataFile {
public:
    ClientDataTable<SpriteRef> ItemsClientData;

    SpriteRef GetImage(const std::string& itemId) const;  // the placeholder, and an error line, for an unknown one
    DATA_FILE(ItemsClientConfiguration)
};

void RegisterClientDataTypes();

}  // namespace morvik
