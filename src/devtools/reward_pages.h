#pragma once

namespace morvik {

// What fills the page of rewards. It needs the running game: `open templates/devtools/rewards` in a tour.
void RegisterRewardPageTypes();

}  // namespace morvik
