#pragma once

namespace morvik {

// The shooter with its host, the casino and the tap gimmicks.
void RegisterMiniGameTypes();

}  // namespace morvik
