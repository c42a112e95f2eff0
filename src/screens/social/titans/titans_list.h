#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "screens/social/alliance/alliance_panels.h"
#include "screens/social/titans/titan_widgets.h"

namespace morvik {

class ActivityManager;
class AllianceManager;

// The card of the alliance's titan.
class AllianceTitanEntry : public TitanView {
public:
    void SetConfiguration(std::shared_ptr<const TitanState> titan, const TemplateRef& art,
                          const ITitansList::Actions& actions, int64_t now);
    void UpdateEntry(int64_t now);
    void CleanupReferences() { Part("Art").DestroyChildren(); }

private:
    void ShowLooks(const TemplateRef& art);

    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<AllianceManager> _allianceManager;
    std::shared_ptr<const TitanState> _titan;
    bool _over = false;  // it is dead or has escaped

    COMPONENT(AllianceTitanEntry, TitanView)
};

// Counts down to the next titan: "templates/titans/next".
class AllianceNextTitanEntry : public TitanView {
public:
    void SetTimer(int64_t seconds);
    void SetSoon();
    bool Expired() const;

private:
    std::optional<int64_t> _appearTime;

    COMPONENT(AllianceNextTitanEntry, TitanView)
};

// The alliance screen's tab of titans.
class TitansList : public CompositeView, public ITitansList {
public:
    void SetTitan(std::shared_ptr<const TitanState> titan, TemplateRef art, Actions actions) override;
    void UpdateEntries() override;

private:
    engine::Handle<AllianceTitanEntry> _titanEntry;
    engine::Handle<AllianceNextTitanEntry> _nextTitanEntry;
    engine::Handle<engine::Object> _lookout;  // until the first one comes
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(TitansList, CompositeView)
};

}  // namespace morvik
