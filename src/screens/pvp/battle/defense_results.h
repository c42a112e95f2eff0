/*
 * Declares the screen that reports raids on the base, with an activity that passes the raids on
 * and a view that presents them.
 */
#pragma once

#include "core/collections/indexed_dictionary.h"
#include "screens/pvp/parts/raid_result_item.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/activity.h"

namespace morvik {

using RaidsByIndex = IndexedDictionary<int32_t, std::shared_ptr<const RaidResult>>;

class DefenseResultsViewController : public PvpView {
public:
    // Applies to both the Ok button and the close button.
    static constexpr float ActivityLeaveDelay = 1;  // seconds

    // The activity is needed for closing; the close handlers keep a reference to it, so it must
    // outlive them.
    void Prepare(Activity& activity, const RaidsByIndex& raids);
    void OnFrame() override;

protected:
    void OnEnabled() override;

private:
    TemplateRef _rowTemplate;
    // Empty until Prepare, which OnFrame checks for.
    std::shared_ptr<RaidResultList> _pooledScroll;
    COMPONENT(DefenseResultsViewController, PvpView)
};

// The raids on the player's base that he has not seen yet, and what they come to.
class DefenseResultsActivity : public Activity {
public:
    std::string Name() const override { return "DefenseResults"; }
    bool IsFullScreen() const override { return true; }
    void Prepare(const RaidsByIndex& defenseResults);

private:
    engine::Handle<DefenseResultsViewController> _view;
    COMPONENT(DefenseResultsActivity, Activity)
};

}  // namespace morvik
