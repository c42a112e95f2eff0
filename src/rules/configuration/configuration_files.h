#pragma once

#include <string>

#include "rules/configuration/client_config_and_id.h"

namespace morvik {

// The configuration on disk. Each function fails with an exception that names the file and what is wrong with it.
//
// In the part cache every part has a file of its own, named after it: the Eva1 form of a record that holds only the
// part and its hash. The built-in default is one file, the gzip of the Eva1 form of all six. Authors write a folder of
// JSON files for each part (authored_json.h).

void WriteBinary(const ClientConfigAndId& data, const std::string& filePath, bool compress);
ClientConfigAndId ReadBinary(const std::string& filePath);
ClientConfigAndId ReadCompressedBinary(const std::string& filePath);

// What can be read; a part that is missing or damaged is a warning in the log and absent.
ClientConfigAndId ReadCachedParts(const std::string& folder);
// A part that cannot be written is a warning in the log. Every file is replaced whole or not at all.
void WriteCachedParts(const ClientConfigAndId& parts, const std::string& folder);

// For rules of our own server that may have been kept before they said whose they are: what was done under them was
// reckoned by the house's.
ClientConfigAndId WithHouseRules(ClientConfigAndId kept);

// The files of "battle/" and so on, read strictly, with their hashes; after them those of `additions`, a folder of the
// same form. Rules that contradict themselves are refused. An error tells file and line. Calendars reach a year or more
// beyond the given time; they change once a year.
ClientConfigAndId ReadDefaultConfigAndId(const std::string& folder, const std::string& additions = "",
                                         int64_t gameTime = 0);

}  // namespace morvik
