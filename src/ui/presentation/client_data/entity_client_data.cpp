/*
 * Lists the fields of the records that describe how heroes, enemies, elements, specials, levels
 * and backgrounds look, and adds the little logic they need. HeroSpecialClientData derives its
 * sound names once its fields are in, trainer ids are reduced to a shared art id, and portraits
 * and icons fall back to a placeholder. Some records nest inside others, as CardData does in
 * ElementClientData, so a change to an inner list also reaches the records that hold it.
 */
#include "ui/presentation/client_data/entity_client_data.h"

#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// Sound, SingleTargetHitSound and CustomSound are left out on purpose of this list, since OnLoaded
// computes them. The last two entries are its inputs.
DATA_FILE_FIELDS(HeroSpecialClientData) = {
    FIELD(SingleAnimation),
    FIELD(SecondaryEffectSingleAnimation),
    FIELD(SingleAnimationInFront),
    FIELD(ReverseSingleAnimationTargets),
    FIELD(AnimationAnchoredToTarget),
    FIELD(IsBouncing),
    FIELD(UseSingleInstanceForMultiTargets),
    FIELD(SingleInstanceAnimationSide),
    FIELD(LockAnimationSide),
    FIELD(SkipSingleAnimationOnMainTarget),
    FIELD(SingleDelay),
    FIELD(SingleSidewaysDelay),
    FIELD(SingleOutwardsDelay),
    FIELD(UseHitTargetOrderForAnimationOrder),
    FIELD(SkipFirstSingleDelay),
    FIELD(ReverseSingleAnimationOrderForHeroTargets),
    FIELD(BackgroundAnimation),
    FIELD(MultiAnimation),
    FIELD(MultiDelay),
    FIELD(MultiPartAnchor),
    FIELD(MultiPartTarget),
    FIELD(MultiPartCasterAsSource),
    FIELD(MultiPartOrientationFixed),
    FIELD(UseMultiPartLastFlashTime),
    FIELD(HasFadeDarknessEffect),
    FIELD(WarmupAnimation),
    FIELD(WarmupDuration),
    FIELD(WarmupAnchoredToCaster),
    FIELD(ShowMuzzleFlash),
    FIELD(CustomAnimation),
    FIELD(CustomAnimationWarmupDuration),
    FIELD(PlayAnimationForDeadTargets),
    FIELD(DeadHeroAnimation),
    FIELD(HasDeadAlliesAnimation),
    FIELD(HasDeadEnemiesAnimation),
    FIELD(DeadHeroAnimationDuration),
    FIELD(OnKillAnimation),
    FIELD(OnKillAnimationDuration),
    FIELD(MinionSummonDelay),
    FIELD(SummonMinionAtEnd),
    FIELD(TintGradient),
    FIELD(HasCustomWarmupSound),
    FIELD(HasCustomHitSound),
    FIELD(_shouldUseBattlePrefixForSound),
    FIELD(_overrideSoundAssetName),
};

// Builds the sound names from Name(), so they follow the name of the special. With the prefix flag
// set, a special named "frost" gets "battle_frost" plus the suffix of each sound. The override
// replaces Sound alone and is taken as it stands, without prefix or suffix; the hit sound and the
// custom sound still come from the name.
void HeroSpecialClientData::OnLoaded() {
    const std::string name = (_shouldUseBattlePrefixForSound ? "battle_" : "") + Name();
    Sound = _overrideSoundAssetName.empty() ? name + SoundSuffix : _overrideSoundAssetName;
    SingleTargetHitSound = name + HitSoundSuffix;
    CustomSound = name + CustomSoundSuffix;
}

// Unlike in HeroSpecialClientData, Sound and SingleTargetHitSound are plain data here: nothing
// derives them from a name, so each item has to state its own.
FIELD_STRUCT_FIELDS(BattleItemClientData) = {
    FIELD(SingleAnimation),
    FIELD(MultiAnimation),
    FIELD(WarmupAnimation),
    FIELD(WarmupDuration),
    FIELD(CustomAnimationWarmupDuration),
    FIELD(SingleDelay),
    FIELD(SingleSidewaysDelay),
    FIELD(SingleOutwardsDelay),
    FIELD(MultiDelay),
    FIELD(TintGradient),
    FIELD(Sound),
    FIELD(SingleTargetHitSound),
};

FIELD_STRUCT_FIELDS(CardData) = {
    FIELD(BackgroundImageBundle),
    FIELD(BottomBackground),
    FIELD(EmptyHerald),
    FIELD(PortraitBorder),
    FIELD(TintColor),
    FIELD(PortraitBorderColor),
    FIELD(LightGradient),
    FIELD(WeaponBackgroundGradient),
    FIELD(TextColor),
    FIELD(DescriptionColor),
};

FIELD_STRUCT_FIELDS(ElementClientData) = {
    FIELD(Element),
    FIELD(Color),
    FIELD(InnerGlowColor),
    FIELD(OuterGlowColor),
    FIELD(HeraldGlowColor),
    FIELD(DarkColor),
    FIELD(StatIconColor),
    FIELD(HeraldSparkleColor),
    FIELD(GridImage),
    FIELD(GridProjectileImage),
    FIELD(GridMatch4HorizontalImage),
    FIELD(GridMatch4VerticalImage),
    FIELD(GridMatch4SquareImage),
    FIELD(GridMatch5Image),
    FIELD(GridMatch4MissileAnimationImage),
    FIELD(GridMatch4BombAnimationImage),
    FIELD(GridTargetPracticeBombImage),
    FIELD(GridTargetPracticeMatch5BombImage),
    FIELD(PodiumImage),
    FIELD(BossPodiumImage),
    FIELD(TitleColor),
    FIELD(CardData),
};

// The id is not a field: Id() returns Name(), and BattleImageId() is derived from that, so a
// renamed entry changes which art it asks for.
DATA_FILE_FIELDS(HeroClientData) = {
    FIELD(Animation),
    FIELD(Scale),
    FIELD(YOffset),
    FIELD(CardPosition),
    FIELD(CardScale),
    FIELD(CardCustomBackgroundBundle),
    FIELD(ExamineModePosition),
    FIELD(ExamineModeScale),
};

// Cuts the rarity out of a trainer's id: "trainer_fire_rare" becomes "trainer_fire". An id without
// "trainer" in it comes back untouched, so "knight_rare" keeps its ending. The parameter is taken
// by value because it is edited in place.
std::string HeroClientData::GetHeroAssetId(std::string heroId) {
    if (heroId.find("trainer") == std::string::npos) return heroId;
    // Matches count anywhere in the id, not just at its end, and a rarity outside these four stays
    // in. The leading underscore keeps "_common" from matching inside "_uncommon".
    for (const std::string_view rarity : {"_common", "_uncommon", "_rare", "_epic"}) {
        // After an erase the rest of the text has moved up to the same position, so the search
        // goes on from there without skipping a repeat that follows directly.
        for (size_t at = heroId.find(rarity); at != std::string::npos; at = heroId.find(rarity, at))
            heroId.erase(at, rarity.size());
    }
    return heroId;
}

FIELD_STRUCT_FIELDS(HeroPortraitData) = {FIELD(Portrait)};
// Portrait itself can still be null; code that reads the field instead of calling this has to
// check for that.
SpriteRef HeroPortraitData::GetPortrait() const { return CommonIcons::OrPlaceholder(Portrait); }

FIELD_STRUCT_FIELDS(IconClientData) = {FIELD(Icon)};
SpriteRef IconClientData::GetIcon() const { return CommonIcons::OrPlaceholder(Icon); }

FIELD_STRUCT_FIELDS(WeaponClientData) = {
    FIELD(PortraitPosition),
    FIELD(PortraitScale),
    FIELD(CardCustomBackgroundBundle),
};

FIELD_STRUCT_FIELDS(EnemyClientData) = {
    FIELD(Portrait),    FIELD(ShowShadow), FIELD(IsMeleeAttacker),
    FIELD(IsZombie),    FIELD(IsMachine),  FIELD(ContinueAnimatingOnStun),
    FIELD(TitanOffset), FIELD(TitanScale),
};
SpriteRef EnemyClientData::GetPortrait() const { return CommonIcons::OrPlaceholder(Portrait); }

FIELD_STRUCT_FIELDS(EnemyDeathAnimations) = {FIELD(Prewarm), FIELD(Death)};
FIELD_STRUCT_FIELDS(MinionClientData) = {
    FIELD(Template),
    FIELD(SummonAnimation),
    FIELD(SummonEffectSound),
};
FIELD_STRUCT_FIELDS(StatusEffectClientData) = {
    FIELD(Icon),
    FIELD(ShowCounter),
    FIELD(EffectAnimation),
    FIELD(EffectSound),
};

// TurnBasedAnimationData is a pointer and can be null, while CustomDeathAnimations is held by
// value and is there even when a level has none. To tell, look at its Prewarm and Death effects.
FIELD_STRUCT_FIELDS(LevelPropertyClientData) = {
    FIELD(Icon),
    FIELD(TurnBasedAnimationData),
    FIELD(EnemyGhostSprite),
    FIELD(EnemyGhostAnimation),
    FIELD(EnemyReviveAnimation),
    FIELD(MatchAnimation),
    FIELD(CustomReviveAudio),
    FIELD(CustomMatchAudio),
    FIELD(CustomDeathAnimations),
};

// The bomb pictures are keyed by element, at most one for each. An element without a picture has
// no entry, so look it up with find and handle its absence.
DATA_FILE_FIELDS(BombPropertyClientConfiguration) = {
    FIELD(BombExplosionAnimation),
    FIELD(BombsClientData),
    FIELD(BombExplosionAudio),
};
DATA_FILE_FIELDS(EventSpecialPropertyClientConfiguration) = {FIELD(MatchAnimation), FIELD(EventSpecialClientData)};
DATA_FILE_FIELDS(BattleBackgroundData) = {
    FIELD(LowResSprite), FIELD(FogColor), FIELD(HorizonColor), FIELD(CheckerboardTint), FIELD(Animation),
};

}  // namespace morvik
