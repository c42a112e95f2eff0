/*
 * Compiles the key index once for the two key types that the header declares extern.
 */
#include "core/collections/key_index.h"

namespace morvik {

template class KeyIndex<std::string>;
template class KeyIndex<int32_t>;

}  // namespace morvik
