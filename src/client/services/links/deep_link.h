#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/json/enum_names.h"

namespace morvik {

MORVIK_ENUM(DeepLinkType, None, Invite, GoToBaseNoPopups, ShowActiveSummonOffer, ShowActiveSpecialDayOffer,
            ShowActiveCalendarOffer, ShowActiveAutomaticallyRecurringOffer, ShowActiveEventPopup,
            ShowSecondActiveEventPopup)
MORVIK_ENUM(DeepLinkStatus, Ok, Stale, TutorialInProgress, ShopInitFailed, BundleDownloadFailed)

// What a link from outside asks for. Nothing of its text is kept but the letters and digits of an invite code.
class DeepLink {
public:
    static constexpr std::string_view Scheme = "gridmorvik";
    static constexpr size_t InviteCodeLength = 7;

    explicit DeepLink(std::string_view rawDeepLinkUrl);  // any bytes
    bool IsValid() const { return Type != DeepLinkType::None; }

    DeepLinkType Type = DeepLinkType::None;
    std::optional<std::string> Data;  // empty but for an invite
};

}  // namespace morvik
