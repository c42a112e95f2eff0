/*
 * Declares the team list, its row and the configuration that links the two. The owner sets the two
 * callbacks, calls Open with the teams and learns through the callbacks what was tapped or
 * renamed. Open can be called again and then reuses its list.
 */
#pragma once

#include "rules/model/teams/team_definition.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

class TeamEditingActivity;

struct TeamSelectorItemConfig {
    TeamEditingActivity* Activity = nullptr;
    // This is a copy, so a rename in the list does not reach the caller's teams; the owner has to
    // apply it in OnTeamNameChanged.
    TeamDefinition Team;
    int32_t TeamIndex = 0;
    bool IsCurrentTeam = false;
    bool IsDefenseTeam = false;
    // At most one of the two is set: (2, -1) is the third hero, (-1, 2) the third weapon and (-1,
    // -1) the team as a whole.
    std::function<void(int32_t heroIndex, int32_t weaponIndex)> OnSelect;  // -1: that was not tapped
    std::function<void(const std::string&)> OnNameChanged;
};

class TeamSelectorItem : public CompositeView, public IScrollListItem<TeamSelectorItemConfig> {
public:
    int32_t MinSize() const override { return 1000; }
    int32_t Spacing() const override { return 10; }
    int32_t Height(const TeamSelectorItemConfig&) override { return 480; }
    void SetConfiguration(const TeamSelectorItemConfig& config) override;

private:
    void ShowMember(const TeamSelectorItemConfig& config, int32_t position);

    COMPONENT(TeamSelectorItem, CompositeView)
};

// The list of all main teams, over the whole screen.
class TeamSelector : public CompositeView {
public:
    // Both callbacks are called without a check for empty, so they must be set before a row can be
    // tapped.
    std::function<void(int32_t teamIndex, int32_t heroIndex, int32_t weaponIndex)> OnTeamSelected;
    std::function<void(int32_t teamIndex, const std::string& name)> OnTeamNameChanged;

    static std::string GetMainTeamName(int32_t teamIndex, const TeamDefinition& team, bool addIndex);

    void Open(const std::vector<TeamDefinition>& teams, int32_t currentTeamIndex, int32_t defenseTeamIndex,
              TeamEditingActivity& activity);
    void OnFrame() override;

private:
    using List = PooledScroll<TeamSelectorItemConfig, TeamSelectorItem>;

    std::shared_ptr<engine::Template> _itemTemplate;
    List::Configurations _entries;
    // Null until the first Open.
    std::unique_ptr<List> _list;

    COMPONENT(TeamSelector, CompositeView)
};

}  // namespace morvik
