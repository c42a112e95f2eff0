#pragma once

#include <map>
#include <string>

#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "rules/battle/board/records/element_type.h"
#include "ui/presentation/client_data/battle_animation_data.h"
#include "ui/toolkit/text/text_styles.h"

// How the things of a battle look, there and on other screens. BattleClientConfiguration loads and hands them out.
namespace morvik {

enum class EnemyType : int32_t;

// ---- colours ----

struct CardData {
    std::string BackgroundImageBundle;
    SpriteRef BottomBackground, EmptyHerald, PortraitBorder;
    Color TintColor, PortraitBorderColor, LightGradient, WeaponBackgroundGradient;
    morvik::TextColor TextColor = {};
    morvik::TextColor DescriptionColor = {};
    FIELD_STRUCT(CardData)
};

struct ElementClientData {
    ElementType Element = ElementType::None;
    morvik::Color Color, InnerGlowColor, OuterGlowColor, HeraldGlowColor, DarkColor, StatIconColor, HeraldSparkleColor;
    SpriteRef GridImage;  // the plain tile, its "herald"
    SpriteRef GridProjectileImage;
    SpriteRef GridMatch4HorizontalImage, GridMatch4VerticalImage, GridMatch4SquareImage, GridMatch5Image;
    SpriteRef GridMatch4MissileAnimationImage, GridMatch4BombAnimationImage;
    SpriteRef GridTargetPracticeBombImage, GridTargetPracticeMatch5BombImage;
    SpriteRef PodiumImage, BossPodiumImage;
    TextColor TitleColor = {};
    morvik::CardData CardData;
    FIELD_STRUCT(ElementClientData)
};

// ---- heroes and weapons ----

// "Configuration/BattleData/HeroData/ID"
class HeroClientData : public engine::DataFile {
public:
    TemplateRef Animation;  // none: a still picture
    float Scale = 1;
    float YOffset = 0;
    Vector2 CardPosition;
    float CardScale = 1;
    std::string CardCustomBackgroundBundle;
    Vector2 ExamineModePosition;
    float ExamineModeScale = 1;

    const std::string& Id() const { return Name(); }
    bool Animated() const { return Animation != nullptr; }
    std::string BattleImageId() const { return GetHeroAssetId(Id()); }
    // The id of a hero's art: trainers of all rarities share theirs.
    static std::string GetHeroAssetId(std::string heroId);

    DATA_FILE(HeroClientData)
};

struct HeroPortraitData {
    SpriteRef Portrait;
    SpriteRef GetPortrait() const;  // the placeholder when it has none
    FIELD_STRUCT(HeroPortraitData)
};

// Of a family, a special or a weapon's passive.
struct IconClientData {
    SpriteRef Icon;
    SpriteRef GetIcon() const;  // the placeholder when it has none
    FIELD_STRUCT(IconClientData)
};

struct WeaponClientData {
    Vector2 PortraitPosition;
    float PortraitScale = 1;
    std::string CardCustomBackgroundBundle;
    FIELD_STRUCT(WeaponClientData)
};

// ---- enemies, minions, status effects ----

struct EnemyClientData {
    SpriteRef Portrait;
    bool ShowShadow = true;
    bool IsMeleeAttacker = false;
    bool IsZombie = false;  // these two die in their own way
    bool IsMachine = false;
    bool ContinueAnimatingOnStun = false;
    Vector2 TitanOffset;  // on the titans' screens
    float TitanScale = 1;

    SpriteRef GetPortrait() const;  // the placeholder when it has none
    FIELD_STRUCT(EnemyClientData)
};

struct EnemyDeathAnimations {
    EffectRef Prewarm, Death;
    FIELD_STRUCT(EnemyDeathAnimations)
};

struct MinionClientData {
    TemplateRef Template;
    EffectRef SummonAnimation;
    std::string SummonEffectSound;
    FIELD_STRUCT(MinionClientData)
};

struct StatusEffectClientData {
    SpriteRef Icon;
    bool ShowCounter = true;
    EffectRef EffectAnimation;
    std::string EffectSound;
    FIELD_STRUCT(StatusEffectClientData)
};

// ---- levels ----

struct LevelPropertyClientData {
    SpriteRef Icon;
    std::shared_ptr<HeroSpecialClientData> TurnBasedAnimationData;
    SpriteRef EnemyGhostSprite;
    EffectRef EnemyGhostAnimation, EnemyReviveAnimation, MatchAnimation;
    std::string CustomReviveAudio, CustomMatchAudio;
    EnemyDeathAnimations CustomDeathAnimations;
    FIELD_STRUCT(LevelPropertyClientData)
};

// "Configuration/LevelProperties/Bombs/ID"; code elements take their pictures from one too.
class BombPropertyClientConfiguration : public engine::DataFile {
public:
    EffectRef BombExplosionAnimation;
    std::map<ElementType, SpriteRef> BombsClientData;
    std::string BombExplosionAudio;
    DATA_FILE(BombPropertyClientConfiguration)
};

// "Configuration/LevelProperties/EventSpecial/ID"
class EventSpecialPropertyClientConfiguration : public engine::DataFile {
public:
    EffectRef MatchAnimation;
    std::map<ElementType, SpriteRef> EventSpecialClientData;
    DATA_FILE(EventSpecialPropertyClientConfiguration)
};

// "Configuration/BattleBackgrounds/ID"; the large pictures are in the bundle of that id.
class BattleBackgroundData : public engine::DataFile {
public:
    SpriteRef LowResSprite;
    Color FogColor{0, 0, 0, 0};  // this one means no fog
    Color HorizonColor{0, 0, 0, 0};
    Color CheckerboardTint{0.5f, 0.5f, 0.5f, 1};
    TemplateRef Animation;  // the props in front of the skyline, or none

    const std::string& Id() const { return Name(); }
    DATA_FILE(BattleBackgroundData)
};

}  // namespace morvik
