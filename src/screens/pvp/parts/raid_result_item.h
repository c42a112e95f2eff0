/*
 * Declares the row of the raid history and its pooled list; the list hands each row a config
 * holding the shared raid and the tap callback.
 */
#pragma once

#include "screens/pvp/parts/pvp_view.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

class RaidResult;

struct RaidResultItemConfig {
    // The qualified name is needed because the member is called the same as its type.
    std::shared_ptr<const morvik::RaidResult> RaidResult;
    // Receives the opponent's id, whichever side attacked.
    std::function<void(const std::string& playerId)> OnClick;
};

// A raid that has been fought, with the way to revenge: "templates/pvp/raid_row".
class RaidResultItemView : public PvpView, public IScrollListItem<RaidResultItemConfig> {
public:
    int32_t Spacing() const override { return 20; }
    // All rows are equally high, so the config is not looked at.
    int32_t Height(const RaidResultItemConfig&) override { return 180; }
    void SetConfiguration(const RaidResultItemConfig& config) override;

private:
    void ShowChange(std::string_view path, ResourceType resource, int32_t delta);
    void ShowRevenge(const std::shared_ptr<const RaidResult>& raid);
    void Revenge(const RaidResult& raid);

    COMPONENT(RaidResultItemView, PvpView)
};

using RaidResultList = PooledScroll<RaidResultItemConfig, RaidResultItemView>;

}  // namespace morvik
