#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "engine/assets/assets.h"
#include "engine/scene/handle.h"

namespace morvik {

// An asset of the app that is loaded when it is first needed.
template <class T>
class LazyResource {
public:
    using InitAction = std::function<void(T* asset)>;  // gets none when the path holds no such asset

    explicit LazyResource(std::string path) : _path(std::move(path)) {}

    engine::Found<T> Reference() {
        if (!_reference) Take(engine::Assets::Load<T>(_path));
        return engine::Found<T>(_reference.get());
    }

    // Runs now when the asset is there, else once it is loaded; it replaces an action that still waits.
    void Init(InitAction initAction) {
        _initAction = std::move(initAction);
        if (_reference) Take(_reference);
    }

    // Loads beside the frames. The resource outlives the routine.
    Routine WarmUpRoutine() {
        if (_reference) co_return;
        const auto load = engine::Assets::LoadAsync<T>(_path);
        while (!load->IsDone()) co_yield NextFrame{};
        Take(load->Result);
    }

    void Unload() { _reference = nullptr; }

private:
    void Take(std::shared_ptr<T> asset) {
        _reference = std::move(asset);
        if (const InitAction action = std::exchange(_initAction, nullptr)) action(_reference.get());
    }

    std::shared_ptr<T> _reference;
    std::string _path;
    InitAction _initAction;
};

}  // namespace morvik
