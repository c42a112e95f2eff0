#pragma once

namespace morvik {

// Analytics, the event log, tracking, adverts, notifications and achievements: makes them known to the main scene, and
// joins them to the app's flow, the screens and the sound. Once at start-up.
void RegisterOutsideServices();

}  // namespace morvik
