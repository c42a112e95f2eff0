#pragma once

namespace morvik {

// Whether somebody waits for something out of a bundle. Have a limit to how long you care: it may be a download.
bool IsArtBeingRead();

}  // namespace morvik
