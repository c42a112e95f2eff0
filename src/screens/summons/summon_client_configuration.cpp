/*
 * Maps the data file of summon looks to typed tables and answers lookups in them by id. The field
 * lists tie the members to the data, and the getters then go through one of three ways. Animations
 * and list items are looked up by product, with a fallback to the default entry; promotions and
 * entities by their exact id, with a plain value for a miss; the featured hero and weapon by a
 * search that may answer null.
 */
#include "screens/summons/summon_client_configuration.h"

#include "core/support/logging.h"
#include "engine/drawing/image.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"

namespace morvik {

FIELD_STRUCT_FIELDS(SummonAnimationClientData) = {
    FIELD(StartAnimation),         FIELD(LoopAnimation),
    FIELD(RevealAnimation),        FIELD(RevealAnimationRarity4),
    FIELD(RevealAnimationRarity3), FIELD(RevealAnimationRarity2),
    FIELD(RevealAnimationRarity1), FIELD(Background),
    FIELD(BackgroundLoopSound),    FIELD(SummonEntityDelay),
    FIELD(CustomDrawSound),
};
FIELD_STRUCT_FIELDS(SummonSelectionItemClientData) = {
    FIELD(BackgroundBundle), FIELD(EffectTint), FIELD(BorderTint),
    FIELD(BackgroundTint),   FIELD(TitleColor), OPTIONAL_FIELD(SummonBackground),
};
FIELD_STRUCT_FIELDS(SummonSelectionEntityClientData) = {FIELD(Position), FIELD(Scale), FIELD(PromoPosition),
                                                        FIELD(PromoScale)};
FIELD_STRUCT_FIELDS(SummonSelectionFeaturedClientData) = {FIELD(Position), FIELD(Scale), FIELD(Cropping)};
// The two optional templates may be left out of an entry, while the colours and the background
// bundle are expected in each.
FIELD_STRUCT_FIELDS(PromoDialogClientData) = {
    FIELD(TitleBottomGradientColor), FIELD(TitleTopGradientColor),    FIELD(GlowColor),          FIELD(BannerColor),
    FIELD(BackgroundImageBundle),    OPTIONAL_FIELD(DialogAnimation), OPTIONAL_FIELD(CustomArt),
};
DATA_FILE_FIELDS(SummonClientConfiguration) = {
    FIELD(_promoDialogClientData),
    FIELD(_summonSelectionItemClientData),
    FIELD(_summonSelectionEntityClientData),
    FIELD(_summonSelectionFeaturedHeroClientData),
    FIELD(_summonSelectionFeaturedWeaponClientData),
    FIELD(_summonIdToSummonAnimationClientData),
};

namespace {

// The rules may offer what is newer than this game.
template <class Looks>
const Looks& LooksOf(const ClientDataTable<Looks>& table, const std::string& id) {
    // One plain value per type of looks, built at the first call and kept until the program ends,
    // so the reference returned for an unknown id never dangles.
    static const Looks Plain{};
    const Looks* const looks = FindClientData(table, id);
    if (!looks) Logging::LogWarning("The summons have no looks for " + id);
    return looks ? *looks : Plain;
}

template <class Looks>
const Looks& LooksOfProduct(const ClientDataTable<Looks>& table, std::string productId) {
    constexpr std::string_view Bulk = "_bulk";
    // Works on its own copy of the id and cuts out each occurrence: "gems_bulk" becomes "gems", so
    // the bulk product finds the entry of the single one. An id without the suffix passes
    // unchanged.
    for (size_t at; (at = productId.find(Bulk)) != std::string::npos;) productId.erase(at, Bulk.size());
    // The check comes first so that a product without an entry goes to "default" with no warning.
    // If that entry is absent too, LooksOf warns and answers the plain value.
    return LooksOf(table, table.contains(productId) ? productId : "default");
}

}  // namespace

// Five stars have no case of their own: 5 takes the default branch, and so does a rarity outside
// the range, such as 0.
const EffectRef& SummonAnimationClientData::RevealOf(int32_t rarity) const {
    switch (rarity) {
        case 1: return RevealAnimationRarity1;
        case 2: return RevealAnimationRarity2;
        case 3: return RevealAnimationRarity3;
        case 4: return RevealAnimationRarity4;
        default: return RevealAnimation;
    }
}

const SummonAnimationClientData& SummonClientConfiguration::GetAnimationClientData(const std::string& summonId) const {
    return LooksOfProduct(_summonIdToSummonAnimationClientData, summonId);
}

const SummonSelectionItemClientData& SummonClientConfiguration::GetItemClientData(const std::string& summonId) const {
    return LooksOfProduct(_summonSelectionItemClientData, summonId);
}

// The id is taken as it stands here: no bulk suffix is cut off and "default" is not tried.
const PromoDialogClientData& SummonClientConfiguration::GetPromoClientData(const std::string& summonId) const {
    return LooksOf(_promoDialogClientData, summonId);
}

const SummonSelectionEntityClientData& SummonClientConfiguration::GetEntityClientData(
    const std::string& entityId) const {
    return LooksOf(_summonSelectionEntityClientData, entityId);
}

// Null means that the hero has no place on the banner; unlike the getters above, a miss is not
// logged.
const SummonSelectionFeaturedClientData* SummonClientConfiguration::FindFeaturedHero(const std::string& heroId) const {
    return FindClientData(_summonSelectionFeaturedHeroClientData, heroId);
}

const SummonSelectionFeaturedClientData* SummonClientConfiguration::FindFeaturedWeapon(
    const std::string& weaponId) const {
    return FindClientData(_summonSelectionFeaturedWeaponClientData, weaponId);
}

}  // namespace morvik
