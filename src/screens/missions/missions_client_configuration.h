#pragma once

#include <string>

#include "engine/assets/data_file.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

// "Configuration/MissionsConfig": the pictures of missions, by their Icon.
class MissionsClientConfiguration : public engine::DataFile {
public:
    ClientDataTable<SpriteRef> MissionIcons;

    SpriteRef GetImage(const std::string& iconId) const;  // that of "default" for an unknown one

    DATA_FILE(MissionsClientConfiguration)
};

}  // namespace morvik
