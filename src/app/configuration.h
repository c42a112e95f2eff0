#pragma once

#include <memory>

#include "engine/scene/component.h"

namespace morvik {

class ConfigurationManager;

// Gives the registry the configuration manager of this device. It stands in the scene before all who ask for one.
class Configuration : public engine::Component {
public:
    Configuration();
    ~Configuration() override;

protected:
    void OnCreated() override;

private:
    std::unique_ptr<ConfigurationManager> _manager;

    COMPONENT(Configuration, engine::Component)
};

}  // namespace morvik
