/*
 * Fills what surrounds the edited team: the cost and power totals, the battle and auto-win
 * buttons, the notes on the rules of the occasion, and the panel of a war enemy. Values come from
 * the activity, the player's progress and Team(), and go into parts of the template that are found
 * by path. Show hands back the condition it was given, so one call both toggles a part and decides
 * whether its contents are filled in. RefreshResources redraws the buttons and gives way to two
 * states: _preparingForBattle, which SetPreparingForBattle sets, and a button that
 * DisableBattleButton has made non-interactable.
 */
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/services/alliance_battle_status.h"
#include "engine/drawing/image.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/configuration/team_requirements.h"
#include "rules/battle/modes/team_data.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/hexmap/hex_map_state.h"
#include "rules/map/level_configuration.h"
#include "rules/map/map_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/social/alliance/war_state.h"
#include "rules/state/game_progress.h"
#include "screens/social/war/war_widgets.h"
#include "screens/teams/team_editing_activity.h"
#include "screens/teams/view/team_editing_view.h"
#include "screens/teams/widgets/team_requirements_panel.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/bars/animated_value_field.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/info/info_rows.h"

namespace morvik {

namespace {

TextColor Availability(bool available) {
    return available ? TextColor::ResourceAvailable : TextColor::ResourceUnavailable;
}

}  // namespace

GenericButton& TeamEditingViewController::BattleButton() {
    return Part<GenericButton>("Editing/Bottom/Buttons/Battle");
}

// Too high a cost is merely marked here, by colour and caption, and does not block anything. A
// cost equal to the maximum is still fine: 50/50 keeps the default colour, 51/50 does not.
void TeamEditingViewController::UpdateTeamStats(bool animateTeamPower) {
    const int32_t cost = Progress().Heroes->GetTeamCost(Team());
    const int32_t maximum = Progress().Progression->MaxTeamCost();
    const Color color = UiStyles::GetTextColor(cost > maximum ? TextColor::ResourceUnavailable : TextColor::Default);
    Label("Editing/Totals/Cost/Caption").SetKey(cost > maximum ? "teamedit.toodear" : "teamedit.cost");
    Label("Editing/Totals/Cost/Text")
        .SetText(Language::ColoredText(std::to_string(cost), color) + "/" + std::to_string(maximum));

    const int32_t power = Progress().Heroes->GetTeamPower(Team(), _activity->Inputs().ActiveQuestLineId);
    // The new power is stored before the early return, so the next call always compares with the
    // latest value.
    const int32_t previous = std::exchange(_lastTeamPower, power);
    // A call without animation writes the field even when the power is the same, which the first
    // filling needs if the power is 0, the initial value of _lastTeamPower.
    if (animateTeamPower && power == previous) return;
    const bool animated = animateTeamPower && Part("Editing").ActiveInTree();
    Part<AnimatedValueField>("Editing/Totals/Power").ChangeValue(power, animated);
    // An animated call with equal power has already returned, so false here means that the power
    // has dropped.
    if (animated) Part<ValueChangeAnimation>("Editing/Totals/Power").AnimateValueChange(power > previous);
}

// ---- the buttons ----

void TeamEditingViewController::RefreshResources() {
    // Comes before the early return, so that the ticket count stays current while the battle
    // button is busy or disabled.
    RefreshAutowinButton();
    GenericButton& button = BattleButton();
    // Without this, a refresh would write the price over the loading state or over the "expired"
    // text.
    if (_preparingForBattle || !button.IsInteractable()) return;

    const bool titan = _activity->Is(TeamEditType::TitanBattlePreparation);
    const LevelConfiguration* level = _activity->Level();
    const bool free = level && _activity->IsFreeBattle();
    const bool enough = free || _activity->HasEnergyForBattle();
    const bool valid = HasValidTeam();
    // These cases have no price to show, so the button gets its text alone.
    if (free || _activity->Is(TeamEditType::HexMapAttackTeam) || IsEditOnly()) {
        button.SetContents({"teamedit.fight"});
    } else {
        // A level takes precedence and sets both the kind of energy and the price; without one the
        // price is 1. A level with an EnergyCost of 6 shows 6 PveEnergy, a titan battle without a
        // level shows 1 AllianceEnergy.
        const ResourceType energy = level   ? ResourceType::PveEnergy
                                    : titan ? ResourceType::AllianceEnergy
                                            : ResourceType::WarEnergy;
        // A team with a prohibited hero greys the price out even if there is enough energy.
        button.SetContents({"teamedit.fight", CommonIcons::GetResourceIcon(energy),
                            valid ? Availability(enough) : TextColor::FadedGrey, L(level ? level->EnergyCost : 1)});
    }
    // The gleam and the button's active state share one condition: an empty team, a prohibited
    // hero or too little energy turns off both.
    button.SetActive(Show("Editing/Bottom/Buttons/Battle/Gleam", valid && enough && !Team().IsEmpty()));
    // The hint needs a refill in the inventory, and it stays hidden in battles that have neither a
    // level nor a titan, such as those for war energy.
    Show("Editing/Bottom/Buttons/Battle/RefillHint",
         !enough && (level || titan) &&
             Progress().Inventory->GetRefill(titan ? RefillType::AllianceEnergy : RefillType::PveEnergy));
}

void TeamEditingViewController::DisableBattleButton() {
    BattleButton().SetContents({"common.expired"});
    // From here on RefreshResources returns before it reaches the battle button, so the text above
    // stays. For the same reason the gleam and the hint have to be hidden here.
    BattleButton().SetInteractable(false);
    Show("Editing/Bottom/Buttons/Battle/Gleam", false);
    Show("Editing/Bottom/Buttons/Battle/RefillHint", false);
}

void TeamEditingViewController::SetPreparingForBattle(bool preparing) {
    // The flag has to change before the next line: RefreshResources reads it and would leave the
    // button empty if it were still set.
    _preparingForBattle = Show("Editing/Bottom/Buttons/Battle/Loading", preparing);
    preparing ? BattleButton().SetContents({}) : RefreshResources();
}

void TeamEditingViewController::RefreshAutowinButton() {
    const BattleConfiguration& battle = *Progress().Config->Battle;
    // The order of the conditions matters: the level is dereferenced last, once the activity is
    // known to prepare a PvE battle.
    if (!Show("Editing/Bottom/Buttons/AutoWin", _activity->Is(TeamEditType::PveBattlePreparation) &&
                                                    battle.LootTicketsEnabled &&
                                                    Progress().Map->IsLevelCompleted(*_activity->Inputs().Level)))
        return;
    const int32_t tickets = _activity->GetLootTicketCount();
    // Below the unlock level the button is visible but inactive, and even a count of 3 tickets
    // gets the colour for unavailable.
    const bool usable = tickets > 0 && Progress().Progression->XpLevel >= battle.LootTicketUnlockXpLevel;
    Part<GenericButton>("Editing/Bottom/Buttons/AutoWin").SetActive(usable);
    StyledText& count = Label("Editing/Bottom/Buttons/AutoWin/Count");
    count.SetKey("teamedit.auto_win.loot_ticket_count", tickets);
    count.SetColor(Availability(usable));
}

// ---- what the occasion demands ----

void TeamEditingViewController::SetupBattleInfoIfNeeded() {
    constexpr const char* Path = "Editing/Bottom/Notes/Requirements";
    const auto& [rarity, elements, classes, prohibited] = _activity->Restrictions();
    const QuestLineConfiguration* line = _activity->QuestLine();
    // These quest lines keep the panel hidden even if the activity reports restrictions.
    const bool hasOwnRule = line && (line->IsMasterwork() || line->IsMercenary() || line->IsZombie());
    if (!Show(Path, !hasOwnRule && (rarity || elements || classes || prohibited != ElementType::None))) return;

    TeamRequirements& panel = Part<TeamRequirements>(Path);
    // The pair has to be tested before rarity alone, or the elements of a raid tournament would
    // never be shown. Further down, classes win over elements if both are set.
    if (rarity && elements) {
        panel.InitRequirementsForRaidTournament(*rarity, *elements);
        Explain(Path, "raids.tournament.team.edit.requirements", "raids.tournament.team.edit.requirements.tooltip");
    } else if (rarity) {
        panel.InitRarityRequirements(
            *rarity, _activity->Inputs().EventElements,
            _activity->Level() ? _activity->Level()->PropertyIds() : std::vector<std::string>());
        Explain(Path, "teamedit.requirements", "teamedit.requirements.rarity");
    } else if (classes) {
        panel.InitHeroClassRequirements(*classes);
        Explain(Path, "teamedit.requirements", "teamedit.requirements.class");
    } else {
        // Without a list of elements, prohibited cannot be None here, because the check above
        // would have returned. It is passed as a list of one.
        panel.InitElementRequirements(elements ? elements->BannedElements : std::vector{prohibited});
        Explain(Path, "teamedit.requirements", "teamedit.requirements.element");
    }
}

void TeamEditingViewController::SetupStageProperty() {
    constexpr const char* Path = "Editing/Bottom/Notes/Property";
    const bool hexMap = _activity->Is(TeamEditType::HexMapAttackTeam);
    std::vector<std::string> ids;
    if (_activity->Level()) ids = _activity->Level()->PropertyIds();
    // Replaces the ids of a level, if there were any.
    if (hexMap) ids = Progress().Config->Events->HexMap->LevelPropertyIds;
    // Past this line there is at least one id, which the calls of ids.front() below rely on.
    if (!Show(Path, !ids.empty())) return;

    ActivityManager& manager = _activity->Manager();
    std::vector<TextKey> names, descriptions;
    for (const std::string& id : ids) {
        // The resolved property is dereferenced, so each id has to exist in LevelProperties.
        descriptions.push_back(
            GetLevelPropertyDescriptionKey(manager, *GLH::Resolve(id, Progress().Config->Battle->LevelProperties), id));
        names.emplace_back(Language::GetLevelPropertyNameKey(id));
    }
    // Several properties share the icon and title of the first. With two ids, the label joins both
    // names with a comma and the explanation has two paragraphs.
    Picture("Editing/Bottom/Notes/Property/Icon")
        .SetSprite(manager.Configurations().BattleClientConfiguration().GetLevelPropertyIcon(ids.front()));
    Explain(Path, Language::GetLevelPropertyTitleKey(ids.front()), TextKey::Paragraphs(descriptions));

    // Stays null outside the hex map, which also hides the blessings.
    const HexMapState* map = hexMap ? FeatureStatus::Alliance().HexMap : nullptr;
    const bool blessed = Show("Editing/Bottom/Notes/Property/Blessings", map && map->HasBlessings());
    Label("Editing/Bottom/Notes/Property/Text")
        .SetKey(blessed  ? TextKey("level.info.property.monster_island.multiple")
                : hexMap ? TextKey("level.info.property.monster_island")
                         : TextKey("level.info.property", TextKey::Intersperse(Language::Comma, names)));
    // The handler holds the manager by reference, so the manager must last as long as the button
    // can be tapped.
    OnTap("Editing/Bottom/Notes/Property/Blessings", [this, &manager] {
        const auto row = UiTemplateReference("battle/blessing_row").Template();
        ShowBlessingsInformation(manager, false, *row->Root().Get<SpriteAndTextComponent>(),
                                 Part("Editing/Bottom/Notes/Property/Blessings").Transform());
    });
}

void TeamEditingViewController::SetupOccasionRules() {
    if (Show("Editing/Bottom/Notes/Legends", _activity->Is(TeamEditType::LegendsQuestBattlePreparation))) {
        Label("Editing/Bottom/Notes/Legends/Text")
            .SetKey("quest.legends.teamedit.disclaimer.info", _activity->Inputs().RecommendedTeamPower);
        Explain("Editing/Bottom/Notes/Legends", "quests.special_rule.name.hero_roster_mastery",
                "quest.legends.rules.info");
    }
    const std::string rule = _activity->IsPvpEvent() ? Progress().PvpEvents->ActiveEventSpecialRuleId() : "";
    // An id that the configuration lacks gives null and hides the note; the double dereference
    // below happens only when the note is shown.
    const auto* property = Progress().Config->Battle->LevelProperties.TryGetValue(rule);
    if (Show("Editing/Bottom/Notes/Rule", property))
        Label("Editing/Bottom/Notes/Rule")
            .SetKey(GetLevelPropertyDescriptionKey(_activity->Manager(), **property, rule));
}

void TeamEditingViewController::ShowWarEnemyInfo() {
    // The inputs must hold a war enemy when this is called.
    const AllianceWarPlayer& enemy = *_activity->Inputs().WarEnemy;
    // WorthOf may be unset; the points then come from a default WarEnemyWorth.
    const WarEnemyWorth worth = AllianceBattleStatus::WorthOf ? AllianceBattleStatus::WorthOf(enemy) : WarEnemyWorth();
    Label("WarEnemy/Panel/Name").SetText(WarPlayerName(&enemy));
    Label("WarEnemy/Panel/Power/Text")
        .SetText(std::to_string(Progress().Heroes->GetTeamPower(enemy.TeamData.ToTeamData())));
    Label("WarEnemy/Panel/Points").SetKey("alliance.war.points_max", worth.BattlePoints);
    Label("WarEnemy/Panel/Bonus").SetKey("alliance.war.points_bonus", worth.VictoryBonus);

    engine::Object& places = Part("WarEnemy/Panel/Members");
    // Clears what an earlier enemy may have left, since a smaller team fills fewer places.
    for (engine::Object* place : places.Children()) place->SetActive(false);
    int32_t next = 0;
    for (const AllianceWarTeamMember& member : enemy.TeamData.TeamMembers) {
        if (member.IsEmpty()) continue;
        // Places are filled without gaps: if the second of three members is empty, the third takes
        // the second place. There must be a place for each member that is not empty.
        engine::Object& place = places.Child(next++);
        // value() throws if it finds nothing, so a member that is not empty needs both a hero and
        // a weapon.
        const HeroDefinition& hero = member.HeroDefinition.value();
        const WeaponDefinition& weapon = member.WeaponDefinition.value();
        // The maximum is worked out from hero and weapon, while the current health comes from the
        // war's data and may be lower.
        const int32_t health =
            Progress().Config->Battle->GetHeroConfig(hero.Id).GetMaxHealthWithWeapon(*Progress().Config, weapon, hero);
        place.GetInDescendants<HeroHealth>()->SetHealth(member.CurrentHealth, health, health);

        HeroPortrait& heroCard = *place.GetInDescendants<HeroPortrait>();
        heroCard.SetValues(hero, {}, {}, {.IsDead = member.CurrentHealth < 1});
        // The hero is captured by copy, as the reference into the enemy's team may not last until
        // the tap. The weapon below is treated likewise.
        heroCard.OnClick = [this, hero] { _activity->ShowHeroInformationWarEnemy(hero); };
        WeaponPortrait& weaponCard = *place.GetInDescendants<WeaponPortrait>();
        weaponCard.SetValues(weapon, {}, {});
        weaponCard.OnClick = [this, weapon] { _activity->ShowWeaponInformationWarEnemy(weapon); };
        place.SetActive(true);
    }
    Show("WarEnemy", true);
}

}  // namespace morvik
