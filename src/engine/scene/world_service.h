#pragma once

#include <memory>

#include "engine/scene/world.h"

namespace morvik::engine {

// Something of which every world has one. It is made when it is first asked for, runs once a frame at its stage
// (`static constexpr auto Stage = &World::Layout;`, `void Run();`), and goes with its world.
template <class Service>
class WorldService {
public:
    static Service& Current() {
        if (!_current) {
            const auto service = std::make_shared<Service>();
            _current = service.get();
            (World::Current().*Service::Stage).SubscribeForever([service] { service->Run(); });
        }
        return *_current;
    }

protected:
    WorldService() = default;
    ~WorldService() { _current = nullptr; }

private:
    static inline Service* _current = nullptr;
};

}  // namespace morvik::engine
