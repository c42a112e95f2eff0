#pragma once

namespace morvik {

void AddUpgradeSteps();

}  // namespace morvik
