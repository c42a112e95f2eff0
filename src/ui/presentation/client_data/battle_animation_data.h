#pragma once

#include <string>

#include "core/json/enum_names.h"
#include "engine/assets/data_file.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

MORVIK_ENUM(MultiPartAnchor, Default, Caster, Target, CastersTeam, FirstAnimationTarget, EnemyTeam)
MORVIK_ENUM(MultiPartTarget, None, Target)
// As the caster sees it.
MORVIK_ENUM(SingleInstanceAnimationSide, Both, Enemy, Ally)

// All that the battle screen knows of the look of a skill or an item: which effects play where, when and with which
// sounds. Times are in seconds.
struct BattleAnimationData {
    // ---- on each target ----
    EffectRef SingleAnimation;
    EffectRef SecondaryEffectSingleAnimation;  // after all first ones have flashed
    bool SingleAnimationInFront = false;       // of the enemies
    bool ReverseSingleAnimationTargets = false;
    bool AnimationAnchoredToTarget = true;  // else at the middle of the screen
    bool IsBouncing = false;                // each comes from the target before it
    bool UseSingleInstanceForMultiTargets = false;
    morvik::SingleInstanceAnimationSide SingleInstanceAnimationSide = {};
    morvik::SingleInstanceAnimationSide LockAnimationSide = {};  // only that side gets effects
    bool SkipSingleAnimationOnMainTarget = false;

    // ---- the order of the targets ----
    float SingleDelay = 0;
    float SingleSidewaysDelay = 0;  // left to right; negative: the other way
    float SingleOutwardsDelay = 0;  // from the middle; negative: towards it
    bool UseHitTargetOrderForAnimationOrder = false;
    bool SkipFirstSingleDelay = false;
    bool ReverseSingleAnimationOrderForHeroTargets = false;

    // ---- once for all targets ----
    EffectRef BackgroundAnimation;
    EffectRef MultiAnimation;
    float MultiDelay = 0;
    morvik::MultiPartAnchor MultiPartAnchor = {};
    morvik::MultiPartTarget MultiPartTarget = {};
    bool MultiPartCasterAsSource = false;
    bool MultiPartOrientationFixed = false;  // not turned round for an enemy caster
    bool UseMultiPartLastFlashTime = false;  // it, not the single one, times the hits
    bool HasFadeDarknessEffect = false;

    // ---- before ----
    EffectRef WarmupAnimation;
    float WarmupDuration = 0;
    bool WarmupAnchoredToCaster = false;
    bool ShowMuzzleFlash = false;

    // ---- custom attacks, the dead, summons ----
    EffectRef CustomAnimation;
    float CustomAnimationWarmupDuration = 0;
    bool PlayAnimationForDeadTargets = false;  // the custom one
    EffectRef DeadHeroAnimation;
    bool HasDeadAlliesAnimation = false;
    bool HasDeadEnemiesAnimation = false;
    float DeadHeroAnimationDuration = 0;
    EffectRef OnKillAnimation;
    float OnKillAnimationDuration = 0;
    float MinionSummonDelay = 0;
    bool SummonMinionAtEnd = false;

    // ---- colour and sound ----
    std::string TintGradient;  // empty: the caster's colour
    std::string Sound;
    std::string SingleTargetHitSound;
    std::string CustomSound;
    bool HasCustomWarmupSound = false;  // Sound comes with the warm-up
    bool HasCustomHitSound = false;     // CustomSound comes with each hit too
};

// Of a special, a custom attack or a level's property: "Configuration/BattleData/SpecialData/ID". Its sounds are named
// after the file: ID_sound, ID_hit and ID_custom.
class HeroSpecialClientData : public engine::DataFile, public BattleAnimationData {
public:
    static constexpr const char* SoundSuffix = "_sound";
    static constexpr const char* HitSoundSuffix = "_hit";
    static constexpr const char* CustomSoundSuffix = "_custom";

protected:
    void OnLoaded() override;

private:
    bool _shouldUseBattlePrefixForSound = false;  // "battle_ID_sound"
    std::string _overrideSoundAssetName;

    DATA_FILE(HeroSpecialClientData)
};

// Of a battle item or a war's support: only the plain fields can be set.
struct BattleItemClientData : BattleAnimationData {
    BattleItemClientData() { SingleAnimationInFront = true; }

    FIELD_STRUCT(BattleItemClientData)
};

}  // namespace morvik
