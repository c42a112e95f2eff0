#pragma once

namespace morvik {

void RegisterStartupTypes();

}  // namespace morvik
