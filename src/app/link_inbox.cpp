/*
 * Passes a link between two processes through one file in the private folder: that it exists is
 * the message, its text is the link, and taking it removes it.
 */
#include "app/link_inbox.h"

#include <filesystem>

#include "core/support/files.h"
#include "engine/device/device.h"

namespace morvik {

namespace {
std::string LinkFile() { return engine::Folders::Private() + "/link"; }
}  // namespace

void LinkInbox::Leave(const std::string& link) { WriteFile(LinkFile(), link); }

bool LinkInbox::HasLink() {
    // With an error code, exists does not throw: a failed look counts as no link.
    std::error_code unreadable;
    return std::filesystem::exists(LinkFile(), unreadable);
}

std::optional<std::string> LinkInbox::Take() {
    if (!HasLink()) return std::nullopt;
    std::string link;
    engine::ReadFile(LinkFile(), link);
    std::error_code ignored;
    std::filesystem::remove(LinkFile(), ignored);
    return link;
}

}  // namespace morvik
