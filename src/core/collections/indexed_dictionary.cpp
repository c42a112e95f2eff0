/*
 * Holds the dictionary's throwing paths: each puts the offending key or index into the message of
 * its own exception type.
 */
#include "core/collections/indexed_dictionary.h"

namespace morvik {

void FailMissingKey(const std::string& key) { throw KeyNotFoundException("Missing key: " + key); }

void FailHeldKey(const std::string& key) {
    throw ArgumentException("Trying to insert duplicate key in ordered dictionary: " + key);
}

void FailIndex(int32_t index) { throw OutOfRangeException("Index " + std::to_string(index)); }

}  // namespace morvik
