#pragma once

#include "engine/assets/data_file.h"
#include "screens/pvp/parts/pvp_view.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

// "Configuration/RaidTiersData/<tier id>"
class RaidTierClientConfiguration : public engine::DataFile {
public:
    Color TitleColor, TitleGradientColor, BorderColor;
    DATA_FILE(RaidTierClientConfiguration)
};

struct RaidTierSelectorItemConfig {
    std::string Id;
    int32_t MinTrophies = 0;
    std::shared_ptr<const RaidTierClientConfiguration> ClientConfig;  // may be none
    bool Active = false;                                              // the player's own
    std::function<void(engine::Transform&)> OnClickInfoButton;
};

class RaidTierItem : public CompositeView, public IScrollListItem<RaidTierSelectorItemConfig> {
public:
    int32_t MinSize() const override { return 400; }
    int32_t Height(const RaidTierSelectorItemConfig&) override { return 160; }
    int32_t Spacing() const override;
    float ScaleDuration() const override { return 0.2f; }
    void SetConfiguration(const RaidTierSelectorItemConfig& config) override;
    void SetPhase(float phase) override;
    void ReturnedToPool() override;

    COMPONENT(RaidTierItem, CompositeView)
};

// The tiers side by side; it comes to rest on one of them. It lies beside its scroll view and snap.
class RaidTierSelector : public engine::Component {
public:
    void Init(const std::vector<RaidTierSelectorItemConfig>& raidTiersData);  // and shows the player's own
    bool IsActiveTierSelected() const { return _activeIndex == _pooledScroll->FocusedIndex(); }
    void ScrollToActiveTier();
    void OnFrame() override;

private:
    using List = PooledScroll<RaidTierSelectorItemConfig, RaidTierItem>;

    void Centre(int32_t index);  // at once
    int32_t Spacing() const;     // between two tiers; it depends on the screen's width

    TemplateRef _itemTemplate;
    std::shared_ptr<List> _pooledScroll;
    int32_t _activeIndex = 0;
    int32_t _spacing = 0;  // as they stand
    COMPONENT(RaidTierSelector, engine::Component)
};

// Counts down to the end of the season's phase by itself.
class RaidSeasonTimer : public PvpView {
protected:
    void OnEnabled() override;
    void OnDisabled() override { _tick.Cancel(); }

private:
    void Refresh();

    Subscription _tick;
    COMPONENT(RaidSeasonTimer, PvpView)
};

}  // namespace morvik
