/*
 * Turns the text of a link into a type and, for an invite, its code. The constructor unescapes the
 * text, then tries the patterns in table order and stops at the first for which MatchLink returns
 * a value.
 */
#include "client/services/links/deep_link.h"

#include <algorithm>

#include "engine/assets/web_request.h"

namespace morvik {

namespace {

// The first that fits anywhere in the link counts.
struct LinkPattern {
    DeepLinkType Type;
    std::string_view Path;
    size_t DataLength = 0;  // letters or digits that must follow
};
constexpr LinkPattern LinkPatterns[] = {
    {DeepLinkType::Invite, "invite/", DeepLink::InviteCodeLength},
    {DeepLinkType::GoToBaseNoPopups, "goto/base"},
    {DeepLinkType::ShowActiveSummonOffer, "offer/summon"},
    {DeepLinkType::ShowActiveSpecialDayOffer, "offer/special-day"},
    {DeepLinkType::ShowActiveCalendarOffer, "offer/calendar"},
    {DeepLinkType::ShowActiveAutomaticallyRecurringOffer, "offer/recurring"},
    {DeepLinkType::ShowActiveEventPopup, "popup/event-started"},
    {DeepLinkType::ShowSecondActiveEventPopup, "popup/second-event-started"},
};

bool IsCodeLetter(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

std::optional<std::string> MatchLink(std::string_view url, const LinkPattern& pattern) {
    const std::string prefix = std::string(DeepLink::Scheme) + "://" + std::string(pattern.Path);
    // The search goes on after a failed hit, so a broken invite does not hide a good one later in
    // the text.
    for (size_t at = url.find(prefix); at != url.npos; at = url.find(prefix, at + 1)) {
        // With DataLength 7, "invite/Ab12" gives four characters and fails, while
        // "invite/Ab12Cd3xy" gives "Ab12Cd3". With DataLength 0 the data is empty and passes, so
        // the result is an empty string, which is not the same as nullopt.
        const std::string_view data = url.substr(at + prefix.size(), pattern.DataLength);
        if (data.size() == pattern.DataLength && std::all_of(data.begin(), data.end(), IsCodeLetter))
            return std::string(data);
    }
    return std::nullopt;
}

}  // namespace

DeepLink::DeepLink(std::string_view rawDeepLinkUrl) {
    const std::string url = engine::UnescapeUrl(rawDeepLinkUrl);
    for (const LinkPattern& pattern : LinkPatterns) {
        Data = MatchLink(url, pattern);
        if (!Data) continue;
        Type = pattern.Type;
        return;
    }
}

}  // namespace morvik
