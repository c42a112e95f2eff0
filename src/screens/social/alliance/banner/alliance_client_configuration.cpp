/*
 * Turns the ids in an alliance's data into sprites and colours by looking them up in the tables of
 * one data file. The lookups share RowOrFirst, so an unknown id still gives something to draw.
 */
#include "screens/social/alliance/banner/alliance_client_configuration.h"

#include <algorithm>

#include "core/support/integers.h"
#include "core/support/logging.h"
#include "core/support/text_form.h"
#include "engine/assets/assets.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/alliance_configuration.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// A row may come without an image, which GetImage makes up for.
FIELD_STRUCT_FIELDS(AllianceArtData) = {FIELD(Id), OPTIONAL_FIELD(Image)};
FIELD_STRUCT_FIELDS(ColorClientData) = {FIELD(Index), FIELD(Color)};
DATA_FILE_FIELDS(AllianceClientConfiguration) = {FIELD(SymbolsClientData), FIELD(FlagsClientData),
                                                 FIELD(ColorsClientData), FIELD(CountryFlagsClientData)};

namespace {

// Finds the first row whose column equals the key and returns a reference into the table. The
// fallback needs at least one row: with an empty table, `at` throws std::out_of_range.
template <class Row, class Key>
const Row& RowOrFirst(const std::vector<Row>& table, Key Row::*column, const Key& key, const std::string& what) {
    const auto found = std::ranges::find(table, key, column);
    if (found != table.end()) return *found;
    Logging::LogWarning("Alliance " + what + " not recognized: " + TextForm(key));
    return table.at(0);
}

}  // namespace

SpriteRef AllianceArtData::GetImage() const { return CommonIcons::OrPlaceholder(Image); }

const AllianceClientConfiguration& AllianceClientConfiguration::Get() {
    return Present(engine::Assets::Load<AllianceClientConfiguration>("Configuration/AllianceConfig").get());
}

SpriteRef AllianceClientConfiguration::GetAllianceSymbol(const std::string& id) const {
    return RowOrFirst(SymbolsClientData, &AllianceArtData::Id, id, "symbol").GetImage();
}

SpriteRef AllianceClientConfiguration::GetAllianceFlag(const std::string& id) const {
    return RowOrFirst(FlagsClientData, &AllianceArtData::Id, id, "flag").GetImage();
}

// Goes by the Index column and not by position, so the rows may stand in any order.
Color AllianceClientConfiguration::GetAllianceColor(int32_t index) const {
    return RowOrFirst(ColorsClientData, &ColorClientData::Index, index, "color").Color;
}

SpriteRef AllianceClientConfiguration::GetAllianceCountryFlag(CountryType type) const {
    // The key has to be of the column's own type for the template arguments to be deduced, hence
    // the std::string.
    return RowOrFirst(CountryFlagsClientData, &AllianceArtData::Id, std::string(NameOf(type)), "country flag")
        .GetImage();
}

SpriteRef AllianceClientConfiguration::GetAllianceCountryFlag(LanguageType allianceLanguage) const {
    return GetAllianceCountryFlag(AllianceConfiguration::LanguageTypeAsCountryType(allianceLanguage));
}

}  // namespace morvik
