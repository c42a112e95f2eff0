#pragma once

#include <string>

#include "core/json/type_info.h"
#include "core/support/errors.h"

namespace morvik {

// A value of the configuration, as it lies there. The type tells an object from its first member.
struct ConfiguredValue {
    const TypeInfo* Type = nullptr;
    const void* Address = nullptr;

    ConfiguredValue() = default;
    ConfiguredValue(const TypeInfo& type, const void* address) : Type(&type), Address(address) {}
    template <class T>
    explicit(false) ConfiguredValue(const T& value) : Type(&TypeInfoOf<T>::Value), Address(&value) {}

    bool operator==(const ConfiguredValue&) const = default;
};

// Two things in the configuration that cannot both hold, or something that nobody could play by.
class Contradiction : public GameLogicException {
public:
    Contradiction(ConfiguredValue wrong, std::string message, std::exception_ptr inner = nullptr)
        : GameLogicException(std::move(message), std::move(inner)), Wrong(wrong) {}

    ConfiguredValue Wrong;
};

inline void Require(bool holds, const ConfiguredValue& value, const std::string& message) {
    if (!holds) throw Contradiction(value, message);
}

// Runs a check of one entry. What it finds wrong without telling the place is wrong with that entry.
template <class Check>
void CheckEntry(const ConfiguredValue& entry, const Check& check) {
    try {
        check();
    } catch (const Contradiction&) {
        throw;
    } catch (const Exception& error) {
        throw Contradiction(entry, error.Message(), std::current_exception());
    }
}

}  // namespace morvik
