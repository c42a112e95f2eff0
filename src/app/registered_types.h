#pragma once

namespace morvik {

// Makes everything known that files and the server name: components, data files, kinds of assets, messages. The game
// and its tests call it before anything else; more than once does no harm.
void RegisterAllTypes();

}  // namespace morvik
