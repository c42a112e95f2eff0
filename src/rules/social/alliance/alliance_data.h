#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "rules/social/alliance/alliance_rank.h"
#include "rules/social/alliance/alliance_summary.h"
#include "rules/social/alliance/titan_state.h"
#include "rules/state/language_type.h"

namespace morvik {

// An open alliance is joined at once; the other kind is asked.
MORVIK_ENUM(AllianceType, Open, InviteOnly)

// All that one player is shown of an alliance.
class AllianceData : public AllianceSummary {
public:
    std::string Description;
    std::string LeaderName;
    LanguageType Language = LanguageType::English;
    int32_t Score = 0;
    int32_t Trophies = 0;
    int32_t TitanScore = 0;
    int32_t MembersCount = 0;
    int32_t TrophyRequirement = 0;
    AllianceRank Rank = AllianceRank::None;  // that player's own
    AllianceType Type = AllianceType::Open;
    std::shared_ptr<morvik::TitanState> TitanState;  // none between two hunts
    bool CanAttackTitan = false;
    bool WarsEnabled = false;
    bool InfoEditingEnabled = false;  // of the name, the description and the featured message
    int32_t WarScore = 0;
    int32_t WarChestPoints = 0;
    std::optional<std::string> FeaturedMessage;

    std::shared_ptr<AllianceData> Copy() const { return std::make_shared<AllianceData>(*this); }  // shares the titan

    MODEL(AllianceData, AllianceSummary)
};

}  // namespace morvik
