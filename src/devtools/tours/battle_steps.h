#pragma once

namespace morvik {

void AddBattleSteps();

}  // namespace morvik
