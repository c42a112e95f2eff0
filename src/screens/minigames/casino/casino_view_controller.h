#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/support/event.h"
#include "core/support/routine.h"
#include "engine/scene/component.h"

namespace morvik {

class ActivityLayout;
class CasinoActivity;
class CasinoCardView;
class CasinoState;
class GenericButton;
class StyledText;
class Tabs;
class Task;

// The casino's table: it lays the cards out and shuffles them, waits for a tap, waits for the server, and turns them
// over.
class CasinoViewController : public engine::Component {
public:
    void Prepare(CasinoActivity& activity);  // once it is shown
    void RefreshIfInterrupted();             // it was hidden, or the answer to a pick has passed it by
    void RefreshPrices();                    // of the cards that may be picked now
    void DrawCards();
    void ShowClaimedCard(int32_t cardIndex);

protected:
    void OnDisabled() override { _wasHidden = true; }

private:
    const CasinoState& Casino() const;
    bool DealRuns() const;
    bool AnswerIsAwaited() const;

    void Refresh();
    void ShowStoredCard(int32_t index);
    void OnTick();
    void UpdateDrawButton();
    void UpdateTimer();
    void StopDrawing();

    Routine DrawCardsAnimation();
    Routine ShuffleCards(int32_t times);
    void OnCardPicked(CasinoCardView& cardPicked);
    void OnPickConfirmed();
    void AnnounceClaim(int32_t amount);
    void ShowAllHiddenCards();

    engine::Handle<ActivityLayout> _activityLayout;
    engine::Handle<Tabs> _tabs;
    std::vector<engine::Handle<engine::Object>> _cardPositions;
    std::vector<engine::Handle<CasinoCardView>> _cards;  // as many as a deal has; further ones stay face down
    engine::Handle<engine::Object> _timerContainer, _hint, _loadingIndicator;
    engine::Handle<StyledText> _timer;
    engine::Handle<GenericButton> _drawButton;

    engine::Handle<CasinoActivity> _activity;
    engine::Handle<CasinoCardView> _lastCardPicked;
    std::shared_ptr<Task> _drawing;
    Subscription _tick;
    bool _firstDraw = true;  // the next pick opens a new deal
    bool _wasHidden = false;

    COMPONENT(CasinoViewController, engine::Component)
};

}  // namespace morvik
