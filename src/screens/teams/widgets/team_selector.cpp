/*
 * Lists the player's teams so that one can be picked or renamed. Open turns each team into a
 * configuration with its own copy of the team and callbacks bound to its index, and the pooled
 * list shows these through TeamSelectorItem. Taps come back through the callbacks to
 * OnTeamSelected and OnTeamNameChanged.
 */
#include "screens/teams/widgets/team_selector.h"

#include "client/content/localisation/language.h"
#include "client/runtime/inject.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/layout.h"
#include "engine/scene/template.h"
#include "rules/common/formatting_tags.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"
#include "screens/teams/lineup/lineup.h"
#include "screens/teams/openers.h"
#include "screens/teams/team_editing_activity.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/presentation/portraits/weapon_portrait.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(TeamSelectorItem) = {};
COMPONENT_FIELDS(TeamSelector) = {FIELD(_itemTemplate)};

// A pooled cell may have shown another team before, so every part is written on each call,
// including the marks that are off.
void TeamSelectorItem::SetConfiguration(const TeamSelectorItemConfig& config) {
    const GameProgress& progress = config.Activity->Progress();
    const int32_t power = progress.Heroes->GetTeamPower(config.Team);
    for (int32_t position = 0; position < TeamDefinition::Size; position++) ShowMember(config, position);
    Show("Selected", config.IsCurrentTeam);
    Show("Defense", config.IsDefenseTeam);
    Label("Name").SetText(TeamSelector::GetMainTeamName(config.TeamIndex, config.Team, true));
    Label("Power").SetText(std::to_string(power));
    const int32_t cost = progress.Heroes->GetTeamCost(config.Team), most = progress.Progression->MaxTeamCost();
    Label("Cost").SetText(std::to_string(cost) + "/" + std::to_string(most));
    // A team that costs exactly the maximum is still fine: 100/100 keeps the default colour,
    // 101/100 changes it and shows the warning.
    Label("Cost").SetColor(cost > most ? TextColor::ResourceUnavailable : TextColor::Default);
    Show("TooDear", cost > most);
    OnTap("Select", [select = config.OnSelect] { select(-1, -1); });
    // The configuration is captured by copy because the tap comes long after this call. The dialog
    // gets the name without the added number, so that the number does not become part of the new
    // name.
    OnTap("Rename", [config, power] {
        ShowTeamNameChangeDialog(config.Activity->Manager(),
                                 TeamSelector::GetMainTeamName(config.TeamIndex, config.Team, false),
                                 Heroes::GetMainTeamId(config.TeamIndex), config.OnNameChanged, power);
    });
}

// The position must be below TeamDefinition::Size, and the portraits must lie in the scene in the
// same order as the team members.
void TeamSelectorItem::ShowMember(const TeamSelectorItemConfig& config, int32_t position) {
    const GameProgress& progress = config.Activity->Progress();
    const TeamMemberDefinition& member = config.Team.TeamMembers.at(position);
    HeroPortrait& hero = *Part("Heroes").Child(position).Get<HeroPortrait>();
    WeaponPortrait& weapon = *Part("Weapons").Child(position).Get<WeaponPortrait>();
    hero.InScrollableList = weapon.InScrollableList = true;
    hero.OnClick = [select = config.OnSelect, position] { select(position, -1); };
    weapon.OnClick = [select = config.OnSelect, position] { select(-1, position); };

    const bool empty = member.IsEmpty();
    // The hero is looked up just for a filled slot; an empty one passes no value, and the weapon
    // below follows the same rule.
    hero.SetValues(empty ? std::nullopt : std::optional(Lineup::HeroOf(progress, member)), member.OwnedHeroId,
                   member.ActiveHeroDefinitionId, {.Size = HeroPortraitSize::Tiny});
    weapon.SetValues(empty ? std::nullopt : std::optional(Lineup::WeaponOf(progress, member)), member.OwnedWeaponId,
                     {.Size = WeaponPortraitSize::Tiny});
}

// Index 2 with the name Storm gives "3. Storm" with addIndex and plain "Storm" without. Markup is
// disabled in the numbered form, while the plain one returns the name as stored. A team without a
// name gets the translated default with its number in both cases.
std::string TeamSelector::GetMainTeamName(int32_t teamIndex, const TeamDefinition& team, bool addIndex) {
    const std::string number = std::to_string(teamIndex + 1);
    if (team.TeamName.value_or("").empty()) return Language::GetText("teamedit.team", number);
    return addIndex ? number + ". " + DisableMarkup(*team.TeamName) : *team.TeamName;
}

void TeamSelector::Open(const std::vector<TeamDefinition>& teams, int32_t currentTeamIndex, int32_t defenseTeamIndex,
                        TeamEditingActivity& activity) {
    _entries.clear();
    for (int32_t index = 0; index < std::ssize(teams); index++) {
        const auto select = [this, index](int32_t hero, int32_t weapon) { OnTeamSelected(index, hero, weapon); };
        const auto rename = [this, index](const std::string& name) {
            // The entry is found by index on each call and not held by reference, since Open
            // clears and rebuilds _entries. The list is then given the entries again, so that the
            // row shows the new name before the owner hears of it.
            _entries.at(index).second.Team.TeamName = name;
            _list->UpdateConfigurations(_entries);
            OnTeamNameChanged(index, name);
        };
        // The values follow the order of the fields in TeamSelectorItemConfig, so a change there
        // must be made here too.
        _entries.push_back(
            {std::to_string(index),
             {&activity, teams[index], index, index == currentTeamIndex, index == defenseTeamIndex, select, rename}});
    }
    // The list is created on the first opening and refilled on later ones.
    if (_list) {
        _list->UpdateConfigurations(_entries);
    } else {
        _list = std::make_unique<List>(_entries, _itemTemplate->Root(), Part<engine::ScrollView>("List"),
                                       Part("List/Content"));
    }
    Owner().SetActive(true);
    _list->ScrollToIndex(currentTeamIndex);
}

void TeamSelector::OnFrame() {
    // Frames may pass before the first Open, when there is no list yet.
    if (_list) _list->Update();
}

}  // namespace morvik
