#pragma once

#include <functional>

#include "ui/stack/activity.h"

namespace morvik {

class CasinoState;
class CasinoViewController;

// The card game for class emblems. Which card a pick turns over is the state's business, not the tapped view's.
class CasinoActivity : public Activity {
public:
    std::string Name() const override { return "Casino"; }
    bool IsFullScreen() const override { return true; }

    const CasinoState& Casino();  // fails when the player has none
    // Asks for the gems where the pick costs some; `onConfirm` is called when it is sent.
    void PickCard(bool firstDraw, std::function<void()> onConfirm);
    void GoBack() { Close(); }
    void ShowLightweightNotification(const char* message);

    void Enter() override;
    void Resume() override;
    void Leave() override;

private:
    void CheckTimeAndPickCard(bool firstDraw, const std::function<void()>& onConfirm);
    void DealAnew();

    engine::Handle<CasinoViewController> _view;

    COMPONENT(CasinoActivity, Activity)
};

}  // namespace morvik
