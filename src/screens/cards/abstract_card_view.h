#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/motion/curve.h"
#include "screens/cards/card_view_config.h"
#include "ui/presentation/tiles/rarity_stars.h"
#include "ui/toolkit/layout/composite_view.h"

namespace morvik {

class Activity;
class ActivityManager;
class CardScrollerSelector;
class GenericButton;
class Task;
struct ElementClientData;

// What a card asks of its screen.
class ICardActivity {
public:
    virtual ~ICardActivity() = default;
    virtual Activity& Behaviour() = 0;  // the screen itself
    virtual void GoBack() = 0;
    virtual void MarkAsDirty() = 0;
    virtual void ShowFavouriteNotification(bool favourite) = 0;
    virtual void GoToLevelUp() = 0;
    virtual void ShowLevelUpDisabledDialog() = 0;
    virtual void GoToAscension() = 0;
    virtual void ShowAscensionDisabledDialog() = 0;
    virtual void ChangeFavoriteStatus(bool status) = 0;
    virtual bool AreFeaturesUnlocked() = 0;
};

// The large card of a hero or a weapon. Its template is built on "templates/cards/card", which tells where each kind
// adds its parts; Part(), Show(), Label() and the like count paths from that template's "Card".
//
// Its screen calls Prepare(), ConfigureScroller() and Refresh() for every card, and shows the view's object.
class AbstractCardView : public CompositeView {
public:
    using Action = std::function<void()>;

    static constexpr float ExplosionInterval = 0.02f;

    engine::Handle<GenericButton> OkButton, ClaimAllButton, LevelUpButton, AscendButton;  // none when not made

    void Prepare(std::shared_ptr<CardViewConfig> viewConfig, ICardActivity& activity, bool hasLevelUpButtons,
                 bool showMaxLevelDisclaimer, Action onClaimAll);
    // Swiping goes through the list, from the card's own id on; an empty list allows none.
    void ConfigureScroller(bool scrollerEnabled, std::vector<std::string> orderedOwnedIds);
    void Refresh();
    void RefreshButtons();
    void RefreshFavoriteToggle();
    void ToggleScroller(bool scroll);
    bool HandleBackAction();
    virtual void SetExamineMode(bool modeActive);

    CardViewConfig& ViewConfig() const { return *_viewConfig; }
    CardScrollerSelector& Scroller();
    GenericButton& CloseButton();
    engine::Image& SpriteImage();
    bool ExamineActive() const { return _examineActive; }
    bool AnimatingExamineFade() const { return _examineFade.Running(); }
    bool AnimatingDialogReveal() const;
    bool HasLevelUpButtons() const { return _hasButtons; }

    void OnFrame() override;

protected:
    // Overrides call the base first.
    virtual void OnPrepare() = 0;
    virtual void OnRefresh() = 0;
    virtual void OnEnter() {}
    virtual void OnLeave() {}
    virtual void PrepareElementData(const ElementClientData& elementData);
    virtual void ConfigureButtons(bool hasLevelUpButtons, Action onClaimAll);
    virtual void ChangeFavoriteStatus();  // flips the toggle
    virtual void OnFinishedExamineActiveFade() {}
    virtual void OnFinishedExamineNonActiveFade() {}

    Activity& Screen() const;
    ActivityManager& Manager() const;
    GenericButton& InstantiateButton(const std::string& textKey, Action onClick, bool disabled, Action onDisabledClick,
                                     bool highlighted, bool okButton);
    // A tap on that button tells its rectangle.
    void OnTooltip(std::string_view path, std::function<void(engine::Transform&)> show);
    // The monthly line goes before the one about the highest level, and either takes the place of the OK button.
    void ShowDisclaimers(bool monthly, const std::string& maxLevelKey);
    // Drops a picture that arrives when another card is shown.
    CardViewConfig::SpriteTest WhileThisCardIsShown();

    engine::Object& PartsRoot() override { return *_card; }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void PrepareTooltips();
    void BindButtons();
    void StartReveal();
    void PoseArt(bool examined);
    void SetSideWidths(float front, float back);
    void ShowExamineFade(bool modeActive, float phase);
    void Explode(Vector2 screenPoint);

    engine::Handle<engine::Object> _card, _buttonsParent;
    engine::Curve _loreCurve;
    std::shared_ptr<engine::Template> _buttonTemplate, _explosionTemplate;

    std::shared_ptr<CardViewConfig> _viewConfig;
    engine::Handle<Activity> _screen;
    ICardActivity* _activity = nullptr;  // the same
    RarityStarsController _rarityStarsController;
    std::shared_ptr<Task> _animationTask;
    engine::RoutineHandle _examineFade;
    bool _hasButtons = false, _showMaxLevelDisclaimer = false;
    bool _previousActivityWasDialog = false, _previousActivityWasSummonClaim = false;
    bool _examineActive = false, _allowCardScroller = false, _fingerHeld = false;
    double _lastExplosionTime = 0, _lastFingerTime = 0;

    COMPONENT(AbstractCardView, CompositeView)
};

}  // namespace morvik
