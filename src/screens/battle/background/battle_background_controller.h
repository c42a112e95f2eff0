#pragma once

#include <memory>
#include <vector>

#include "core/support/routine.h"
#include "engine/scene/object.h"
#include "ui/presentation/client_data/entity_client_data.h"

namespace morvik {

namespace engine {
class Image;
}
class BattleFog;
class BattleGround;
class BattleHorizon;
class BattleSky;
class BundledBackgroundData;

// A thing in front of the skyline. It appears after the first march, and slides away at the start of each later one.
class BattleGroundProp : public engine::Component {
public:
    static constexpr float FadeInTime = 0.5f, FadeAwaySpeed = 4;

    void SetPhase(float distance, float phase);
    void Reset();

protected:
    void OnEnabled() override;

private:
    void SetAlpha(float alpha);

    Vector3 _propPosition;
    bool _hasBeenReset = false;

    COMPONENT(BattleGroundProp, engine::Component)
};

// Puts a background's props in front of a picture, here and on the screens that show a level or a titan.
class BattleBackgroundTemplateController {
public:
    std::vector<engine::Handle<BattleGroundProp>> Setup(const BattleBackgroundData& data, engine::Object& parent,
                                                        float foregroundOffset);
    void Clean();

private:
    engine::Handle<engine::Object> _foregroundProp;
};

// The scenery of a battle, and the march between two waves.
class BattleBackgroundController : public engine::Component {
public:
    static constexpr float MaxSpeed = 2400;  // units a second

    void Configure(const BattleBackgroundData& backgroundData, bool isGroundAnimated, bool tutorialBattle);
    void Clean();
    void ExtendSky(float height);  // of the screen above the stage
    Routine AnimateBackgroundRoutine(int32_t steps);
    Vector3 FogPosition() const;
    static float EasedTime(float time, float totalDuration);

private:
    void ApplyArt(const BundledBackgroundData& art);

    engine::Handle<BattleGround> _ground;
    engine::Handle<BattleSky> _skyline;
    engine::Handle<engine::Image> _skylineTop, _checkerboard;
    engine::Handle<BattleHorizon> _skyHorizon;
    engine::Handle<BattleFog> _fog;

    bool _groundIsAnimated = false;
    int32_t _configuration = 0;  // counts, so that late art of an earlier battle is dropped
    BattleBackgroundTemplateController _battleBackgroundTemplateController;
    std::vector<engine::Handle<BattleGroundProp>> _groundProps;

    COMPONENT(BattleBackgroundController, engine::Component)
};

}  // namespace morvik
