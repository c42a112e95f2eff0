#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/stack/activity.h"

namespace morvik {

class AllianceManager;
class GameProgress;
enum class ResourceType : int32_t;

// Base of the screens on which heroes and weapons grow.
class UpgradeActivity : public Activity, public ITutorialHandler {
public:
    using Action = std::function<void()>;

    bool IsFullScreen() const override { return true; }
    void CheckTutorials() override;

    const GameProgress& Progress() const;
    bool HasEnough(ResourceType resourceType, int32_t amount) const;
    void GoBack();

protected:
    // Asks one after the other; a "no" ends it all.
    void ConfirmSacrifice(const std::string& titleKey, std::vector<TextKey> warnings, Action onConfirmed);
    void OfferFood(int32_t price, Action tryAgain);
    const AllianceManager& Alliance() const;

    // ---- tutorials ----
    virtual void ShowTutorialStep(const std::string&) {}  // with its id
    std::string ActiveStepId() const;                     // empty for none
    // Only the target takes a tap, and `onClick` hears of it too.
    void PointAt(engine::Transform& target, ArrowPosition arrow, Action onClick, bool dimmed = true);
    void PointAndTell(engine::Transform& target, ArrowPosition arrow, const std::string& stepId, Action onClick);
    void CompleteStep();
    void CompleteAndSkipNext();

private:
    engine::Handle<AllianceManager> _allianceManager;

    COMPONENT(UpgradeActivity, Activity)
};

// The level-up and ascension of heroes, and the results of all upgrades.
void RegisterHeroUpgradeTypes();

}  // namespace morvik
