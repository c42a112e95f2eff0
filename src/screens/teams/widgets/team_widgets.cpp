/*
 * Fills the widgets of the team screens from the game's progress. For a team slot,
 * SetConfiguration is the way in: it binds the taps first, then shows hero, weapon and power, all
 * from the same member of the team. The taps outlive the call, so they keep pointers to the
 * activity and its handler and a copy of the member, and the slot must be configured again when
 * its member changes. The other widgets remember just enough to tell a new slot from a changed
 * one, or a filled one from an empty one.
 */
#include "screens/teams/widgets/team_widgets.h"

#include "client/content/localisation/language.h"
#include "client/runtime/inject.h"
#include "client/services/feature_status.h"
#include "engine/layout/slider.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/hexmap/hex_map_player_state.h"
#include "rules/map/quests/weapon_boost.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/teams/lineup/lineup.h"
#include "screens/teams/team_editing_activity.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/presentation/portraits/weapon_portrait.h"
#include "ui/presentation/rewards/item_count_ui.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/animated_value_field.h"

namespace morvik {

COMPONENT_FIELDS(TeamMemberUi) = {};
COMPONENT_FIELDS(TeamStats) = {};
COMPONENT_FIELDS(SelectedBattleItemUi) = {};
COMPONENT_FIELDS(HeroHealth) = {};

HeroPortrait& TeamMemberUi::Hero() { return Part<HeroPortrait>("Hero"); }

WeaponPortrait& TeamMemberUi::Weapon() { return Part<WeaponPortrait>("Weapon"); }

// The position must be a valid index into the team's members, since all the steps below look it up
// with at(). An empty member is allowed, and each step handles that case itself.
void TeamMemberUi::SetConfiguration(const TeamMembersConfig& config, int32_t position, bool animatePowerChange) {
    const GameProgress& progress = config.Activity.Progress();
    const TeamMemberDefinition& member = config.Team.TeamMembers.at(position);
    const int32_t questLine = config.Activity.Inputs().ActiveQuestLineId;
    BindTaps(config, position);
    ShowHero(config, position);
    ShowWeapon(config, position);

    // An empty slot has power 0 and Lineup is not asked about it. The number counts up or down
    // just when the caller wants it and the slot is active in the tree; otherwise the new value is
    // set without animation.
    Part<AnimatedValueField>("Power").ChangeValue(member.IsEmpty() ? 0 : Lineup::PowerOf(progress, member, questLine),
                                                  animatePowerChange && Owner().ActiveInTree());
    // The colour tells the state of the weapon's boost on this quest line. No boost gives the
    // default colour, a boost with 3 battles left the available one, and a boost with 0 left the
    // unavailable one.
    const auto boost = WeaponBoost::Of(progress, questLine, member.OwnedWeaponId);
    Label("Power/Text")
        .SetColor(!boost                   ? TextColor::Default
                  : boost->BattlesLeft > 0 ? TextColor::ResourceAvailable
                                           : TextColor::ResourceUnavailable);
}

// The callbacks must not capture the config, which may be gone by the time of a tap. The activity
// and the handler are held by pointer and have to live as long as this slot can be tapped.
void TeamMemberUi::BindTaps(const TeamMembersConfig& config, int32_t position) {
    TeamEditingActivity* screen = &config.Activity;
    ITeamSelectorEntryActionsHandler* handler = &config.ActionsHandler;
    // A copy, not a reference: the information taps show the hero and weapon that were in the slot
    // when it was bound, even if the team has been edited since.
    const TeamMemberDefinition member = config.Team.TeamMembers.at(position);

    Hero().OnClick = [=] { handler->OnClickHero(position); };
    Hero().OnCloseButtonClick = [=] { handler->OnClickHeroClose(position); };
    Hero().OnInfoButtonClick = [=] { screen->ShowHeroInformation(member.OwnedHeroId, member.ActiveHeroDefinitionId); };
    // The health is read from the portrait at the time of the tap, because BindTaps runs before
    // ShowHero has set the marks. value() throws without a health mark, so this button relies on
    // ShowHero having set one, which takes a hex map player in the activity's inputs.
    Hero().OnHealthInfoButtonClick = [this, screen] {
        const PortraitHealth health = Hero().Marks().Health.value();
        const TextKey lines = TextKey::Lines({{"hexmap.health_info.current_health", health.Current},
                                              {"hexmap.health_info.current_max_health", health.ReducedMax}});
        screen->Manager().ShowInformationBox("herocard.additional_info", lines, Hero().HealthInfoButtonTransform(), 0,
                                             engine::Alignment::UpperCenter);
    };
    // A weapon needs a hero to carry it, so a tap on an empty slot ends in a notification and the
    // handler never hears of it.
    Weapon().OnClick = [=] {
        member.IsEmpty() ? screen->Manager().ShowLightweightNotification("teamedit.assign_hero_first")
                         : handler->OnClickWeapon(position);
    };
    Weapon().OnCloseButtonClick = [=] { handler->OnClickWeaponClose(position); };
    Weapon().OnInfoButtonClick = [=] { screen->ShowWeaponInformation(member.OwnedWeaponId); };
    OnTap("Power", [this, screen] {
        screen->Manager().ShowInformationBox("teamedit.combined_power", "teamedit.combined_power.description",
                                             Part("Power").Transform());
    });
}

void TeamMemberUi::ShowHero(const TeamMembersConfig& config, int32_t position) {
    const TeamMemberDefinition& member = config.Team.TeamMembers.at(position);
    // SelectedHero is -1 while no hero is being replaced, which matches no valid position, so no
    // slot is highlighted then.
    HeroPortraitMarks marks{.IsHighlighted = config.SelectedHero == position};
    // An empty slot can still be highlighted as the one to fill. The other marks keep their
    // defaults, so nothing of the hero shown before remains.
    if (member.IsEmpty()) return Hero().SetValues({}, {}, {}, marks);

    const TeamEditingActivity& screen = config.Activity;
    const GameProgress& progress = screen.Progress();
    const HeroDefinition& hero = Lineup::HeroOf(progress, member);
    marks.ShowInfoButton = !screen.TutorialActive();
    // Editing() is true while either a hero or a weapon is being replaced, so picking a weapon
    // brings up the close buttons of the heroes too.
    marks.ShowCloseButton = config.Editing();
    marks.ShowLevelUpIndicators = true;
    marks.NotAllowed = !screen.Restrictions().IsHeroAllowed(progress.Config->Battle->GetHeroConfig(hero.Id));
    marks.HasAllowedCostumes =
        Lineup::HasAllowedInactiveCostume(progress, screen.Restrictions(), member.OwnedHeroId, hero.Id);
    marks.HasCostumes = progress.Heroes->HasCostumesForHero(member.OwnedHeroId);
    marks.CostumeAmount = progress.Heroes->OwnedCostumesForHero(member.OwnedHeroId).Count();
    if (const auto& player = screen.Inputs().HexMapPlayer) {
        marks.Health = Lineup::HealthInSlot(progress, FeatureStatus::Alliance().HexMap, member,
                                            player->OwnedHeroIdToHeroHealth.TryGetValue(member.OwnedHeroId));
    }
    Hero().SetValues(hero, member.OwnedHeroId, member.ActiveHeroDefinitionId, marks);
}

void TeamMemberUi::ShowWeapon(const TeamMembersConfig& config, int32_t position) {
    const TeamMemberDefinition& member = config.Team.TeamMembers.at(position);
    if (member.IsEmpty()) return Weapon().SetValues({}, {}, {});

    const TeamEditingActivity& screen = config.Activity;
    const GameProgress& progress = screen.Progress();
    const WeaponDefinition weapon = Lineup::WeaponOf(progress, member);
    // The default weapon is not one the player has put there, so it gets neither an information
    // nor a close button, whatever the tutorials or the editing state say.
    const bool own = !member.HasDefaultWeapon();
    Weapon().SetValues(
        weapon, member.OwnedWeaponId,
        {
            .IsHighlighted = config.SelectedWeapon == position,
            .ShowInfoButton = own && progress.Tutorials->IsTutorialCompleted(TutorialType::Onboarding),
            .ShowCloseButton = own && config.Editing(),
            .ActiveQuestLineId = screen.Inputs().ActiveQuestLineId,
            .NotAllowed = !screen.Restrictions().IsWeaponAllowed(progress.Config->Battle->GetWeaponConfig(weapon.Id)),
        });
}

// A slot is known by team and position together. Refreshing team 2, position 0 twice changes the
// stats in place the second time; going on to position 1 initialises them anew. After Prepare()
// both are -1, so the next real slot starts afresh.
void TeamStats::Refresh(const CharacterStats& stats, int32_t teamId, int32_t positionInTeam, bool animated) {
    if (teamId == _teamId && positionInTeam == _position)
        return ChangeStats(stats, animated && Owner().ActiveInTree(), false, true);
    _teamId = teamId;
    _position = positionInTeam;
    InitStats(stats, false, false, true, false);
}

void SelectedBattleItemUi::EquipItem(const std::string& itemId, const TextKey& itemDescription, int32_t rarity,
                                     int32_t amount, int32_t maxAmount, std::function<void()> onUnequip) {
    Part<ItemCountUi>("Equipped/Item").InitItem(itemId, 0, rarity);
    Label("Equipped/Description").SetKey(itemDescription);
    Label("Equipped/Count").SetKey("teamedit.equipped", std::to_string(amount) + "/" + std::to_string(maxAmount));
    // The buttons lie within one another, so all three get the same action and it does not matter
    // which of them receives the tap. The slot is emptied before onUnequip runs, so the callback
    // already finds ItemEquipped() false and may equip another item. onUnequip must hold a
    // function, as it is called unchecked.
    for (const char* button : {"Equipped", "Equipped/Item", "Equipped/Remove"}) {
        OnTap(button, [this, onUnequip] {
            UnequipItem();
            onUnequip();
        });
    }
    SetEquipped(true);
}

// The one place that switches between the two looks, so that "Equipped" and "Empty" stay opposites
// and ItemEquipped() agrees with them. An empty slot is drawn slightly smaller.
void SelectedBattleItemUi::SetEquipped(bool equipped) {
    _itemEquipped = Show("Equipped", equipped);
    Show("Empty", !equipped);
    Transform().SetLocalScale(equipped ? 1 : 0.96f);
}

// Both bars are measured against the full maximum, so that they share one scale. With 60 current,
// 100 maximum and 80 reduced maximum, the main bar shows 60 of 100 and the "Reduced" bar the lost
// 20 of 100. The owner must have a slider of its own.
void HeroHealth::SetHealth(int32_t currentHealth, int32_t maxHealth, int32_t reducedMaxHealth) {
    CardPortrait::SetSliderValue(*Owner().Get<engine::Slider>(), currentHealth, maxHealth);
    CardPortrait::SetSliderValue(Part<engine::Slider>("Reduced"), maxHealth - reducedMaxHealth, maxHealth);
    Label("Points").SetText(std::to_string(currentHealth));
}

}  // namespace morvik
