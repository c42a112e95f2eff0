#pragma once

#include <cstdint>
#include <string>

#include "core/collections/indexed_dictionary.h"
#include "core/json/enum_names.h"
#include "core/json/model.h"

namespace morvik {

MORVIK_ENUM(CharacterGender, GenderlessOrMale, Male, Female, GenderlessOrFemale)

// What translators and the makers of offers keep beside the configuration. The game reads none of it. Characters who
// are GenderlessOrMale are not listed.
class InternalConfig {
public:
    using Genders = IndexedDictionary<std::string, CharacterGender>;

    Genders HeroGenders, EnemyGenders;
    IndexedDictionary<std::string, int32_t> OfferProductIdToApprovedValue;

    MODEL(InternalConfig)

private:
};

}  // namespace morvik
