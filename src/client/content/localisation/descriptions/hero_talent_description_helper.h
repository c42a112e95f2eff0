#pragma once

#include "client/content/localisation/descriptions/special_description_helper.h"

namespace morvik {

class HeroConfiguration;
class HeroDefinition;
enum class HeroClassType : int32_t;

// Describes the nodes of the talent tree, and the talents of the classes.
class HeroTalentDescriptionHelper {
public:
    using Config = std::shared_ptr<const LogicConfiguration>;

    static TextKey GetTalentDescriptionKey(int32_t nodeId, const Config& config, const HeroConfiguration& heroConfig,
                                           const HeroDefinition& heroDefinition);
    // The points that a node which multiplies health, attack or defense adds to what the nodes before it give. None for
    // other nodes.
    static std::optional<int32_t> GetMultiplierGain(int32_t nodeId, const LogicConfiguration& config,
                                                    const HeroConfiguration& heroConfig,
                                                    const HeroDefinition& heroDefinition);
    // Given a table, an additional line goes there, under 0, instead of after the description.
    static TextKey TalentSkillDescriptionKey(
        const Config& config, HeroClassType classType, int32_t activationPerMil,
        SpecialDescriptionHelper::ExtraDescriptions* extraDescriptionIndicesToKeys = nullptr);
};

}  // namespace morvik
