#pragma once

namespace morvik {

// Makes the toolkit's components and data files known to templates.
void RegisterToolkitTypes();

}  // namespace morvik
