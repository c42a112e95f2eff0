#pragma once

#include <string>

#include "engine/scene/object.h"

namespace morvik {

class BattleClientConfiguration;
class CustomButton;
namespace engine {
class Image;
}

// The button of one passive skill of a hero.
class PassiveSkillIcon : public engine::Component {
public:
    void Configure(const std::string& passiveSkillId, const BattleClientConfiguration& battleClientConfig);
    CustomButton& Button() const;

private:
    engine::Handle<engine::Image> _passiveSkillIconPrimary;
    engine::Handle<CustomButton> _button;

    COMPONENT(PassiveSkillIcon, engine::Component)
};

}  // namespace morvik
