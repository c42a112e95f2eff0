#pragma once

namespace morvik {

// "open shop [TAB]", "open shop-dialog NAME", and "store ...", which steers the stand-in of the platform's store.
void AddShopSteps();

}  // namespace morvik
