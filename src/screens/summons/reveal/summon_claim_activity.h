/*
 * Declares a popup in three layers: an activity that keeps the title and the items, a view that is
 * configured from them, and a card for a single item. Data goes down through Prepare and the two
 * Configure methods. Clicks come back up: the card reports its info button through a callback, and
 * the view is handed the activity, whose ShowInfo takes the item in question.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/common/text_key.h"
#include "screens/summons/summon_screen.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/popups/told_again.h"

namespace morvik {

namespace engine {
class GridGroup;
class ScrollView;
}  // namespace engine
class CustomButton;
class HeroPortrait;
class StyledText;
// Needed ahead of its definition, because the view controller's Configure takes it by reference.
class SummonClaimActivity;
class WeaponPortrait;

// The card of one hero, costume or weapon that was received.
class SummonClaimItem : public engine::Component {
public:
    // The card takes the info action as a callback, so it needs no knowledge of the screen that
    // shows it.
    void Configure(const EntityIdWithAmount& entity, const GameProgress& progress,
                   const std::function<void()>& onInfoButtonClick);

private:
    engine::Handle<HeroPortrait> _heroPortrait;
    engine::Handle<WeaponPortrait> _weaponPortrait;
    engine::Handle<engine::Object> _bonusDrawObjects, _eventDrawObjects, _costumeIcon;
    engine::Handle<StyledText> _eventDrawText;

    COMPONENT(SummonClaimItem, engine::Component)
};

class SummonClaimViewController : public engine::Component {
public:
    void Configure(const TextKey& titleKey, const std::vector<EntityIdWithAmount>& items,
                   SummonClaimActivity& activity);
    CustomButton& ClaimButton() const;

protected:
    void OnEnabled() override;

private:
    void ScrollToStart();

    engine::Handle<engine::ScrollView> _scroll;
    engine::Handle<engine::GridGroup> _grid;
    TemplateRef _cardTemplate;
    engine::Handle<CustomButton> _claimButton;
    engine::Handle<engine::Object> _progressIndicator, _dialog;
    engine::Handle<StyledText> _title;

    COMPONENT(SummonClaimViewController, engine::Component)
};

// The cards of all that a summon or a training gave. Without any it waits until its opener closes it, or nothing is on
// its way any more.
class SummonClaimActivity : public SummonScreen, public ITutorialHandler, public ToldAgain {
public:
    std::string Name() const override { return "SummonClaim"; }
    bool IsFullScreen() const override { return false; }

    void Prepare(const TextKey& titleKey, const std::vector<EntityIdWithAmount>& items);
    bool HandleBackAction() override;
    std::function<void()> ShowAgain() const override;
    void CheckTutorials() override;
    void ShowInfo(const EntityIdWithAmount& entity);

private:
    engine::Handle<SummonClaimViewController> _view;
    TextKey _title;
    // Held by value, so the screen does not depend on the list its caller passed to Prepare by
    // reference.
    std::vector<EntityIdWithAmount> _items;
    Subscription _continuationEnded;

    COMPONENT(SummonClaimActivity, SummonScreen)
};

}  // namespace morvik
