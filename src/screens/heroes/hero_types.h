#pragma once

namespace morvik {

// The roster, the cards, the talent tree and the screen of a hero's special.
void RegisterHeroTypes();

}  // namespace morvik
