#pragma once

#include <functional>
#include <string_view>

#include "client/runtime/zor_behaviour.h"
#include "engine/scene/object.h"

namespace morvik {

class StyledText;
namespace engine {
class Image;
}

// Base of views with many parts, which finds them by their paths in its template. A part that is not there fails.
class CompositeView : public ZorBehaviour {
public:
    engine::Object& Part(std::string_view path) { return *PartsRoot().Find(path); }
    template <class T>
    T& Part(std::string_view path) {
        return *Part(path).Get<T>();
    }

protected:
    virtual engine::Object& PartsRoot() { return Owner(); }

    bool Show(std::string_view path, bool shown);  // answers `shown`
    StyledText& Label(std::string_view path);
    engine::Image& Picture(std::string_view path);
    void OnTap(std::string_view path, std::function<void()> action);  // of a CustomButton

    COMPONENT(CompositeView, ZorBehaviour)
};

}  // namespace morvik
