#pragma once

#include <set>
#include <string>

#include "core/support/routine.h"

namespace morvik {

class BattleClientConfiguration;
class BattleConfiguration;
namespace engine {
class Template;
}

// What else must be loaded or downloaded for a thing to be shown. The configurations must outlive the routines.
namespace CommonUtils {

// Has the packaged pages that battles draw from decoded beside the frames.
Routine LoadBattlePages();
// The sounds of the minions that a hero's special summons.
Routine LoadMinionDataIfNeeded(std::string heroId, const BattleConfiguration& battle,
                               const BattleClientConfiguration& looks);
// The art, pinned, and the sounds of the forms in which a special brings the fallen back.
Routine LoadAlternativeFormHeroes(std::string specialId, const BattleConfiguration& battle);

// The bundles of its first two bundled sprites and of its first enemy.
std::set<std::string> GetBundleDependencies(const engine::Template& art);

}  // namespace CommonUtils
}  // namespace morvik
