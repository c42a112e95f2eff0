#pragma once

#include <cstddef>

// The work of RapidJSON on the sample documents: the peer of most figures.
namespace morvik::bench {

// From text into a new DOM. Answer the count of the root's members.
size_t RapidJsonParsesPlayer();
size_t RapidJsonParsesConfiguration();

// From the DOM to compact text. Answer its length.
size_t RapidJsonWritesPlayer();
size_t RapidJsonWritesConfiguration();

}  // namespace morvik::bench
