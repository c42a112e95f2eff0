/*
 * Reads arbitrary bytes as rows under a fixed header, then fills the text found for each row of
 * two or more cells with that row's own cells; a failed read or a missing key aborts.
 */
#include "client/content/localisation/text_table.h"

#include <cstdint>
#include <cstdlib>

using namespace morvik;

// Any bytes are rows, and any row a format.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string bytes(reinterpret_cast<const char*>(data), size);
    TextTable table;
    if (!table.Read("KEY,TEXT\n" + bytes)) std::abort();
    // The size picks the flags: sizes 0 to 3 already cover all four combinations.
    table.Normalise(size % 2 == 0, size % 3 == 0);
    ByteReader reader(bytes);
    while (const auto row = reader.ReadCSV()) {
        if (row->size() < 2) continue;
        const std::string* text = table.Find(row->front());
        if (!text) std::abort();
        FillPlaceholders(*text, *row);
    }
    return 0;
}
