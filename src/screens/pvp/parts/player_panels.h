#pragma once

#include "screens/pvp/parts/pvp_view.h"

namespace morvik {

class PlayerData;
class TeamData;
class TeamDefinition;
class WeaponDefinition;

// Who somebody is: a template with the parts "Avatar", "Level/Value", "Name" and "Alliance".
class PlayerProfileInfo : public PvpView {
public:
    void Show(const PlayerData& playerData, const std::string& allianceName);  // an opponent brings his own alliance
    void ShowOwnPlayer();
    void Hide() { Owner().SetActive(false); }

    COMPONENT(PlayerProfileInfo, PvpView)
};

// Five heroes over their weapons: "templates/pvp/team", 1000 x 364.
class TeamStrip : public PvpView {
public:
    static constexpr int32_t Slots = 5;

    // A tap tells the hero's slot, or the weapon's plus five.
    void ShowOwnTeam(const TeamDefinition& team, const std::function<void(int32_t memberIndex)>& editTeam);
    // A tap opens the card.
    void ShowOtherTeam(const TeamData& team);

private:
    void ShowWeaponInformation(const WeaponDefinition& weapon);

    COMPONENT(TeamStrip, PvpView)
};

}  // namespace morvik
