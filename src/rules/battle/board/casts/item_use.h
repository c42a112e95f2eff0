#pragma once

namespace morvik {

class BattleItemConfiguration;
class BattleLogic;
class CharacterInstance;

// Whether the item would do anything for that one now, or to him: the rules take it in any case.
bool IsOfUse(const BattleItemConfiguration& item, const CharacterInstance& one, const BattleLogic& battle);

}  // namespace morvik
