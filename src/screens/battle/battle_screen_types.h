#pragma once

namespace morvik {

void RegisterBattleScreenTypes();

}  // namespace morvik
