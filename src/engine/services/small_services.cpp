/*
 * Puts a shared text on the device's clipboard, where there is one, and shows a toast.
 */
#include "engine/services/small_services.h"

#include "engine/device/device.h"

namespace morvik::engine {

void ShareSheetStandIn::Share(std::string_view text) {
    Record("Share", text);
    if (const auto& copy = Device::Current().CopyToClipboard) copy(text);
    Tell("options.phone.copied");
}

}  // namespace morvik::engine
