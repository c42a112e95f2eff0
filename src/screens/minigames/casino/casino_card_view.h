#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "core/support/routine.h"
#include "engine/scene/component.h"

namespace morvik {

class CasinoActivity;
class CasinoClassCard;
class CustomButton;
class ItemCountUi;
class ResourceCount;
class StyledText;
class Task;

// One card on the casino's table. A new movement finishes the one that is running.
class CasinoCardView : public engine::Component {
public:
    int32_t CardIndex = -1;  // of the deal's card that it shows, if that is claimed

    bool IsHidden() const { return _isHidden; }  // it lies face down
    void SetOnClick(std::function<void()> action);
    void SetContents(const CasinoClassCard& card, CasinoActivity& activity);
    void MarkAsClaimed(bool claimed, bool showAsEmpty);
    void ShowPick(bool show, int32_t price = 0);
    bool CanBePicked() const;

    void FlipCard(bool show, float duration);
    void Draw(float duration, bool showCard);  // grows
    void Undraw(float duration);               // shrinks away

private:
    void ShowCard(bool show);
    void FinishMovement();
    void Scale(float duration, bool draw);
    Routine FlipCardAnimation(bool show, float duration);
    Routine DrawCardAnimation(float duration, bool draw);

    engine::Handle<CustomButton> _pickButton;
    engine::Handle<engine::Object> _pickOverlay, _hiddenCard, _shownCard;
    engine::Handle<ResourceCount> _cost;
    engine::Handle<ItemCountUi> _reward;
    engine::Handle<StyledText> _rewardedText;
    std::shared_ptr<Task> _movement;
    bool _isHidden = true;

    COMPONENT(CasinoCardView, engine::Component)
};

}  // namespace morvik
