#include "engine/services/small_services.h"

#include "engine/device/device.h"

namespace morvik::engine {

void ShareSheetStandIn::Share(std::string_view text) {
    Record("Share", text);
    const Device& device = Device::Current();
    if (device.CopyToClipboard) device.CopyToClipboard(text);
    if (device.ShowToast) device.ShowToast("Copied. Paste it into a message!", 3000);
}

}  // namespace morvik::engine
