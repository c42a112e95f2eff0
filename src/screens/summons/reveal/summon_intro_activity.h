#pragma once

#include <functional>
#include <string>

#include "core/support/routine.h"
#include "ui/stack/activity.h"

namespace morvik {

class AnimationRoot;
class SummonIntroActivity;

// A helicopter comes, and somebody or something jumps out.
class SummonIntroViewController : public engine::Component {
public:
    void Prepare(SummonIntroActivity& activity, bool isFreeWeaponSummon);

protected:
    void OnEnabled() override;

private:
    Routine StartAnimationTask();

    std::string _helicopterSound, _jumpSound, _parachuteSound;
    float _jumpDelay = 0;       // seconds from the start
    float _parachuteDelay = 0;  // seconds from the jump
    engine::Handle<AnimationRoot> _animation;
    engine::Handle<engine::Object> _humanJumping, _humanFlying, _boxJumping, _boxFlying;
    engine::Handle<SummonIntroActivity> _activity;

    COMPONENT(SummonIntroViewController, engine::Component)
};

// The film before a tutorial's summon.
class SummonIntroActivity : public Activity {
public:
    std::string Name() const override { return "SummonIntro"; }
    bool IsFullScreen() const override { return true; }
    morvik::PlaylistType Playlist() const override { return morvik::PlaylistType::None; }

    // `onFinished` follows when it has closed itself, and never when it is left in another way.
    void Prepare(std::function<void()> onFinished, bool isFreeWeaponSummon);
    bool HandleBackAction() override;
    void GoAway();

private:
    engine::Handle<SummonIntroViewController> _view;
    std::function<void()> _onFinished;

    COMPONENT(SummonIntroActivity, Activity)
};

}  // namespace morvik
