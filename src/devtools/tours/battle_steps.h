#pragma once

namespace morvik {

void AddBattleSteps();
void PrepareBattlesForTours();  // they begin at home, unless they ask for more

}  // namespace morvik
