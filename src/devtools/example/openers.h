/*
 * Lets callers open the example screen without including its header.
 */
#pragma once

namespace morvik {

class ActivityManager;

void StartExampleActivity(ActivityManager& screens);

}  // namespace morvik
