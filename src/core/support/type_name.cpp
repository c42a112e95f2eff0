/*
 * Demangles the name of a type and cuts it down to the bare class name, then swaps a few built-in
 * names for the ones shown in messages. The cuts work on a view into the demangled buffer, which
 * must live until the result is copied.
 */
#include "core/support/type_name.h"

#include <cxxabi.h>

#include <array>
#include <cstdlib>
#include <memory>
#include <string_view>
#include <utility>

namespace morvik {

std::string TypeName(const std::type_info& type) {
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> demangled(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                           std::free);
    // The raw name stands in when demangling fails.
    std::string_view name = demangled ? demangled.get() : type.name();

    for (const std::string_view pointer : {"std::shared_ptr<", "std::weak_ptr<"}) {
        if (name.starts_with(pointer)) name.remove_prefix(pointer.size());
    }
    // Template arguments go first, because they may hold a "::" of their own:
    // "std::vector<morvik::Hero>" must give "vector".
    name = name.substr(0, name.find_first_of("<>*"));
    name.remove_prefix(name.rfind(':') + 1);  // 0 when there is none
    // Drops a trailing "const", as in "Hero const".
    name = name.substr(0, name.find(' '));

    constexpr std::array<std::pair<std::string_view, std::string_view>, 5> plain = {
        {{"basic_string", "String"}, {"int", "Int32"}, {"long", "Int64"}, {"float", "Single"}, {"bool", "Boolean"}}};
    for (const auto& [ours, shown] : plain) {
        if (name == ours) return std::string(shown);
    }
    return std::string(name);
}

}  // namespace morvik
