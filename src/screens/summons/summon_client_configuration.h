#pragma once

#include <string>

#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

// What is seen and heard while a summon is revealed.
struct SummonAnimationClientData {
    EffectRef StartAnimation;   // once
    EffectRef LoopAnimation;    // from then on, under all else
    EffectRef RevealAnimation;  // behind what has five stars
    EffectRef RevealAnimationRarity4, RevealAnimationRarity3, RevealAnimationRarity2, RevealAnimationRarity1;
    TemplateRef Background;
    std::string BackgroundLoopSound;
    float SummonEntityDelay = 0;  // seconds from the start of a reveal to its hero or weapon
    std::string CustomDrawSound;  // empty: the screen's own

    const EffectRef& RevealOf(int32_t rarity) const;
    FIELD_STRUCT(SummonAnimationClientData)
};

// The look of a summon in the list and in its showcase.
struct SummonSelectionItemClientData {
    std::string BackgroundBundle;
    Color EffectTint = Color::White, BorderTint = Color::White, BackgroundTint = Color::White;
    Color TitleColor;
    SpriteRef SummonBackground;
    FIELD_STRUCT(SummonSelectionItemClientData)
};

// Where a featured hero or weapon stands in the list and in a promotion.
struct SummonSelectionEntityClientData {
    Vector2 Position;
    float Scale = 1;
    Vector2 PromoPosition;
    float PromoScale = 1;
    FIELD_STRUCT(SummonSelectionEntityClientData)
};

// Where the hero or weapon of the month stands on its banner.
struct SummonSelectionFeaturedClientData {
    Vector2 Position;
    float Scale = 1;
    float Cropping = 1;  // the share of it that is shown
    FIELD_STRUCT(SummonSelectionFeaturedClientData)
};

struct PromoDialogClientData {
    static constexpr Color Unset{0, 0, 0, 0};

    Color TitleBottomGradientColor = Unset, TitleTopGradientColor = Unset, GlowColor = Unset, BannerColor = Unset;
    std::string BackgroundImageBundle;
    TemplateRef DialogAnimation;
    TemplateRef CustomArt;  // in place of the featured hero or weapon
    FIELD_STRUCT(PromoDialogClientData)
};

// "Configuration/SummonConfig": the look of the summons, by product and by what they feature.
class SummonClientConfiguration : public engine::DataFile {
public:
    // A bulk product has those of its single one, a product without any those of "default".
    const SummonAnimationClientData& GetAnimationClientData(const std::string& summonId) const;
    const SummonSelectionItemClientData& GetItemClientData(const std::string& summonId) const;
    // These two answer plain ones for an unknown id.
    const PromoDialogClientData& GetPromoClientData(const std::string& summonId) const;
    const SummonSelectionEntityClientData& GetEntityClientData(const std::string& entityId) const;
    // These two answer none then.
    const SummonSelectionFeaturedClientData* FindFeaturedHero(const std::string& heroId) const;
    const SummonSelectionFeaturedClientData* FindFeaturedWeapon(const std::string& weaponId) const;

private:
    ClientDataTable<PromoDialogClientData> _promoDialogClientData;
    ClientDataTable<SummonSelectionItemClientData> _summonSelectionItemClientData;
    ClientDataTable<SummonSelectionEntityClientData> _summonSelectionEntityClientData;
    ClientDataTable<SummonSelectionFeaturedClientData> _summonSelectionFeaturedHeroClientData;
    ClientDataTable<SummonSelectionFeaturedClientData> _summonSelectionFeaturedWeaponClientData;
    ClientDataTable<SummonAnimationClientData> _summonIdToSummonAnimationClientData;

    DATA_FILE(SummonClientConfiguration)
};

}  // namespace morvik
