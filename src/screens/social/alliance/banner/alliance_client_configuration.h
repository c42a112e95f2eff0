#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/support/vectors.h"
#include "engine/assets/data_file.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

enum class CountryType : int32_t;
enum class LanguageType : int32_t;

struct AllianceArtData {
    std::string Id;
    SpriteRef Image;

    SpriteRef GetImage() const;  // the placeholder when it has none
    FIELD_STRUCT(AllianceArtData)
};

struct ColorClientData {
    int32_t Index = 0;
    morvik::Color Color;

    FIELD_STRUCT(ColorClientData)
};

// "Configuration/AllianceConfig": the art behind the ids by which the server describes an alliance. An unknown id is a
// warning, and gets the first row of its table.
class AllianceClientConfiguration : public engine::DataFile {
public:
    static constexpr const char* NoSymbolId = "symbol0";

    static const AllianceClientConfiguration& Get();  // ask anew each time

    std::vector<AllianceArtData> SymbolsClientData;
    std::vector<AllianceArtData> FlagsClientData;
    std::vector<ColorClientData> ColorsClientData;
    std::vector<AllianceArtData> CountryFlagsClientData;

    SpriteRef GetAllianceSymbol(const std::string& id) const;
    SpriteRef GetAllianceFlag(const std::string& id) const;
    Color GetAllianceColor(int32_t index) const;
    SpriteRef GetAllianceCountryFlag(CountryType type) const;
    SpriteRef GetAllianceCountryFlag(LanguageType allianceLanguage) const;

    DATA_FILE(AllianceClientConfiguration)
};

}  // namespace morvik
