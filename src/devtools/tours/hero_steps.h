#pragma once

namespace morvik {

// "open roster [weapons]", "open hero ID" and "open talents ID", and what measures the roster and the cards.
void AddHeroSteps();

}  // namespace morvik
