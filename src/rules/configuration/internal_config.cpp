#include "rules/configuration/internal_config.h"

namespace morvik {

MODEL_MEMBERS(InternalConfig) = {MEMBER(HeroGenders), MEMBER(EnemyGenders), MEMBER(OfferProductIdToApprovedValue)};

CharacterGender InternalConfig::GenderOf(const Genders& genders, const std::string& id) {
    const CharacterGender* const gender = genders.TryGetValue(id);
    return gender ? *gender : CharacterGender::GenderlessOrMale;
}

void InternalConfig::SetGender(Genders& genders, const std::string& id, CharacterGender value) {
    if (value == CharacterGender::GenderlessOrMale) {
        genders.Remove(id);
    } else {
        genders.SetItem(id, value);
    }
}

}  // namespace morvik
