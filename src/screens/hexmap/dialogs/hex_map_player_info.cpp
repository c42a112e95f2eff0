/*
 * Shows one player of the hex map with heroes, weapons and battle items, and for the own player
 * also the enemy on the cell. The activity keeps the inputs and finds the team: from local
 * progress for the own player, by a server request for others. Until then the view shows its
 * searching part, and OnPlayerFound then fills the found part. Leaving raises _visit, so answers
 * to an earlier opening are ignored. The view reads its data back through the activity, so its
 * Prepare must run before anything else is shown.
 */
#include "screens/hexmap/dialogs/hex_map_player_info.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/session/server_connector.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "net/messages/player_messages.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/hex_map_client_configuration.h"
#include "screens/hexmap/map/hex_cell.h"
#include "screens/hexmap/map/hex_map_player.h"
#include "screens/hexmap/openers.h"
#include "screens/social/profile/profile_avatar.h"
#include "screens/teams/lineup/lineup.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/portraits/hero_portrait.h"
#include "ui/presentation/portraits/weapon_portrait.h"
#include "ui/presentation/resources/resource_count.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/card_options.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/reveal_animation.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/graphics/presence.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/titan_slider.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(HexMapPlayerInfoActivity) = {};
COMPONENT_FIELDS(HexMapPlayerInfoViewController) = {FIELD(_frame), FIELD(_contents)};

// ---- the screen ----

void StartHexMapPlayerInfoActivity(ActivityManager& screens, HexMapActivity& hexMapActivity, const TextKey& title,
                                   const HexMapPlayerState& player, const HexCellState* cell,
                                   std::function<void()> onButtonClick, ButtonStyle buttonStyle,
                                   bool ignoreButtonHighlight, std::vector<ButtonContent> buttonContents) {
    HexMapPlayerInfoActivity& screen = screens.Screen<HexMapPlayerInfoActivity>();
    screens.PushActivity(screen, [&] {
        // Without a cell an empty one is made at the player's current index, so the view can
        // always read a cell and simply finds no enemy on it.
        screen.Prepare({engine::Handle(hexMapActivity), title, player,
                        cell ? *cell : HexCellState(player.CurrentCellIndex), std::move(onButtonClick), buttonStyle,
                        ignoreButtonHighlight, std::move(buttonContents)});
    });
}

// Reads the stored inputs, so it has a meaning only after Prepare.
bool HexMapPlayerInfoActivity::IsMainPlayer() const { return _inputs.Player.Id == _inputs.Island->PlayerId(); }

void HexMapPlayerInfoActivity::Prepare(Inputs inputs) {
    InstantiateView(_view);
    _inputs = std::move(inputs);
}

void HexMapPlayerInfoActivity::Enter() {
    // A lost connection ends the search, because the answer may never come. Once the team is shown
    // the flag is down and the screen stays open.
    _connection = Manager().Connector().OnMainServiceConnectionChanged.Subscribe([this](bool connected) {
        if (!connected && _searchingForPlayer) FailSearch();
    });
    _view->Prepare(*this);
    Activity::Enter();
    // Set only after the view is prepared and the base class has entered, so a connection change
    // before this point does not end a search that has not begun.
    _searchingForPlayer = !IsMainPlayer();
    // The own team is taken from the current progress, so it needs no request and the searching
    // view gives way at once.
    if (IsMainPlayer())
        return _view->OnPlayerFound(HexMapTeamData::OfAttackTeam(Manager().ProgressManager().CurrentProgress()));
    BehaviourExtension::ExecuteDelayedAction(*_view, [this] { RequestTeam(); });
}

void HexMapPlayerInfoActivity::RequestTeam() {
    GetHexMapPlayerInfoRequest request;
    request.PlayerId = _inputs.Player.Id;
    // The visit is copied when the request is sent. If it goes out in visit 0 and the screen is
    // closed and opened for another player, _visit is 1 and the old answer is dropped.
    const auto onAnswer = [this, visit = _visit](const GetHexMapPlayerInfoResponse& response) {
        if (visit == _visit) OnTeamArrived(response);
    };
    const auto onError = [this, visit = _visit](const std::string& code) {
        // An error of an earlier visit must not close the screen that is open now, so it is
        // dropped without a message too.
        if (visit != _visit) return;
        GoBack();
        Manager().ShowLightweightError(code);
    };
    Manager().Connector().SendMainServiceRequest<GetHexMapPlayerInfoResponse>(request, onAnswer, onError);
}

void HexMapPlayerInfoActivity::OnTeamArrived(const GetHexMapPlayerInfoResponse& response) {
    // Lowered before the answer is examined, so a connection lost later cannot close a team that
    // is already on show.
    _searchingForPlayer = false;
    // An answer about another player than the one asked for counts as a failed search.
    response.PlayerId == _inputs.Player.Id ? _view->OnPlayerFound(response.TeamData) : FailSearch();
}

void HexMapPlayerInfoActivity::FailSearch() {
    GoBack();
    Manager().ShowLightweightNotification("playerinfo.searching.failed");
}

void HexMapPlayerInfoActivity::Leave() {
    // Makes the callbacks of this visit stale. Together with the lowered flag and the dropped
    // subscription, nothing that was started here acts on the screen after it is left.
    _visit++;
    _searchingForPlayer = false;
    _connection = {};
    Activity::Leave();
}

void HexMapPlayerInfoActivity::GoBack() {
    // Dismissal, a lost connection and a failed request all lead here, and they may overlap. The
    // check keeps a late one from closing an activity that is no longer active.
    if (Status == ActivityStatus::Active) Close();
}

// ---- the member ----

const GameProgress& HexMapPlayerInfoViewController::Progress() const {
    return _activity->Manager().ProgressManager().CurrentProgress();
}

void HexMapPlayerInfoViewController::Prepare(HexMapPlayerInfoActivity& activity) {
    _activity = &activity;
    const HexMapPlayerInfoActivity::Inputs& inputs = activity.Shown();
    _frame->SetDismissable(true);
    _frame->Dismissed = [&activity] { activity.GoBack(); };
    _frame->SetTitleKey(inputs.Title);
    // The button lies in the found part, which stays hidden until the team is known, so it can be
    // set up fully before the search ends.
    GenericButton& button = Part<GenericButton>("Found/Action");
    button.SetIgnoreHighlight(inputs.IgnoreButtonHighlight);
    button.SetStyle(inputs.Style);
    button.SetContents(inputs.ButtonContents);
    button.OnClick = inputs.OnButtonClick;
    button.SetCostly();  // mostly it attacks
    // Each opening starts with the searching part, which also hides whatever the found part still
    // holds from the previous player.
    ShowSearchingPlayerView(true);
}

void HexMapPlayerInfoViewController::OnEnabled() { CommonUtils::RevealFrame(*this, *_frame); }

// Show returns the flag it was given, so exactly one of the two parts is visible: true shows
// Searching and hides Found, false does the reverse. Other methods here use the same return value
// to pick a branch.
void HexMapPlayerInfoViewController::ShowSearchingPlayerView(bool show) { Show("Found", !Show("Searching", show)); }

void HexMapPlayerInfoViewController::Explain(std::string_view path, const TextKey& title, const TextKey& message) {
    // Title and message are copied into the handler, since the caller's keys are temporaries that
    // are gone by the time of the tap. Only the target transform is held by reference.
    OnTap(path, [=, this, &target = Part(path).Transform()] {
        _activity->Manager().ShowInformationBox(title, message, target);
    });
}

void HexMapPlayerInfoViewController::OnPlayerFound(const HexMapTeamData& team) {
    const HexMapPlayerState& player = _activity->Shown().Player;
    const HexCellState& cell = _activity->Shown().Cell;
    ShowSearchingPlayerView(false);
    ActivityManager::LetPlayerLook();
    Show("Found/Empty", team.IsEmpty());
    Label("Found/Power/Text").SetText(std::to_string(Heroes::GetTeamPower(team, *Progress().Config)));
    Explain("Found/Power", "teamedit.power", "teampower.description");
    // Runs over the slots of the view and not over the heroes of the team, so slots without a hero
    // are switched off rather than left with old content.
    for (int32_t slot = 0; slot < Part("Found/Heroes").ChildCount(); slot++) ShowSlot(team, slot);
    // Of another member's stock nothing is known before he has used some.
    SetupItems(team.BattleItemIds,
               _activity->IsMainPlayer() ? _activity->Shown().Island->GetBattleItems() : player.ItemIdToAmountLeft);

    // Only the own player sees an enemy here, and only a living one. In every other case the
    // member part takes its place, so the own player without a foe sees the own profile.
    const bool facesEnemy = Show("Found/Enemy", _activity->IsMainPlayer() && cell.HasAliveEnemy());
    Show("Found/Member", !facesEnemy);
    facesEnemy ? SetEnemyInfo(player, cell) : ShowMember(player);
}

void HexMapPlayerInfoViewController::ShowMember(const HexMapPlayerState& player) {
    // The own player counts as online whatever the stored state says.
    const bool online = player.IsOnline || _activity->IsMainPlayer();
    Part<ProfileAvatar>("Found/Member/Avatar").Configure(player);
    Label("Found/Member/Level/Text").SetText(std::to_string(player.XpLevel));
    Label("Found/Member/Name").SetKey(HexMapPlayer::NameOf(player));
    Label("Found/Member/Presence").SetKey(online ? "alliance.war.online" : "alliance.war.offline");
    Picture("Found/Member/Online").SetColor(PresenceColor(online));
    Label("Found/Member/Points")
        .SetKey("alliance.score", _activity->Shown().Island->HexMapState()->GetPlayerPoints(player.Id));
    Part<ResourceCount>("Found/Member/Energy")
        .Configure(CommonIcons::GetIcon(IconType::HexMapEnergy), player.EnergyLeft);
    Explain("Found/Member/Energy", "resources.name.hexmapenergy", "resources.description.hexmapenergy");
}

void HexMapPlayerInfoViewController::ShowSlot(const HexMapTeamData& team, int32_t slot) {
    HeroPortrait& portrait = *Part("Found/Heroes").Child(slot).Get<HeroPortrait>();
    WeaponPortrait& weaponPortrait = *Part("Found/Weapons").Child(slot).Get<WeaponPortrait>();
    // A slot needs an entry in all three lists. With 3 heroes, 3 weapons and 2 owned hero ids,
    // slot 2 stays hidden, which keeps the indexing below within each list. Weapons are looked up
    // by the same slot number, so the view needs a weapon portrait for each hero portrait.
    const bool filled = slot < std::min({std::ssize(team.HeroDefinitions), std::ssize(team.WeaponDefinitions),
                                         std::ssize(team.OwnedHeroIds)});
    portrait.Owner().SetActive(filled);
    weaponPortrait.Owner().SetActive(filled);
    if (!filled) return;

    ActivityManager& manager = _activity->Manager();
    const HeroDefinition& hero = team.HeroDefinitions[slot];
    const WeaponDefinition& weapon = team.WeaponDefinitions[slot];
    // Null when no health is recorded for this hero. CarriedHealth takes the pointer as it is and
    // has to cope with that.
    const HexMapHeroHealth* wounds =
        _activity->Shown().Player.OwnedHeroIdToHeroHealth.TryGetValue(team.OwnedHeroIds[slot]);
    const PortraitHealth health =
        Lineup::CarriedHealth(Progress(), _activity->Shown().Island->HexMapState().get(), hero, weapon, wounds);
    // A hero with 0 health left is drawn as dead, one with 1 is not.
    portrait.SetValues(hero, {}, {}, {.IsDead = health.Current < 1, .Health = health});
    // The handlers copy the hero, the health and the weapon, because the team is only borrowed for
    // this call. For the own player it is a temporary made in Enter.
    portrait.OnClick = [&manager, hero] { manager.StartHeroInfoActivity(hero, {.IsMonsterIsland = true}); };
    portrait.OnHealthInfoButtonClick = [&manager, &portrait, health] {
        const TextKey lines = TextKey::Lines({{"hexmap.health_info.current_health", health.Current},
                                              {"hexmap.health_info.current_max_health", health.ReducedMax}});
        manager.ShowInformationBox("herocard.additional_info", lines, portrait.HealthInfoButtonTransform(), 0,
                                   engine::Alignment::UpperCenter);
    };
    weaponPortrait.SetValues(weapon, {}, {.Size = WeaponPortraitSize::Compact});
    weaponPortrait.OnClick = [&manager, weapon] { manager.StartWeaponInfoActivity(weapon); };
}

void HexMapPlayerInfoViewController::SetupItems(const std::vector<std::string>& battleItemIds,
                                                const IndexedDictionary<std::string, int32_t>& amounts) {
    ActivityManager& manager = _activity->Manager();
    const std::vector<BattleItem*> slots = Part("Found/Items").GetAllInDescendants<BattleItem>();
    for (size_t i = 0; i < slots.size(); i++) {
        BattleItem& slot = *slots[i];
        // Slots beyond the chosen items are emptied explicitly, since the view may still show
        // another player's items. With 4 slots and 2 ids, slots 2 and 3 become empty.
        if (i >= battleItemIds.size()) {
            slot.ShowAsEmpty();
            continue;
        }
        const std::string& id = battleItemIds[i];
        const auto item = GLH::Resolve(id, Progress().Config->Inventory->Items);
        const int32_t* left = amounts.TryGetValue(id);
        const auto explain = [&manager, &slot, item](const std::string& itemId) {
            manager.ShowInformationBox(ConfigurationManager::GetItemName(*item),
                                       manager.Configurations().GetItemDescription(itemId), slot.Transform(),
                                       item->Rarity);
        };
        // The test is on the pointer and not on the amount: a recorded 0 shows 0, while an item
        // with no record shows its limit per battle. With a limit of 3, an item not used so far
        // shows 3.
        slot.Init(id, manager.Configurations().ItemsConfiguration().GetImage(id),
                  left ? *left : item->As<BattleItemConfiguration>()->AmountLimitPerBattle, explain);
    }
}

// ---- the foe ----

void HexMapPlayerInfoViewController::SetEnemyInfo(const HexMapPlayerState& player, const HexCellState& cell) {
    // Figures of an earlier opening may still be loading under this tag. They are stopped before
    // the stage is emptied, so none of them can appear beside the new enemy.
    TaskManager::KillAllWithTag(_artTag);
    Part("Found/Enemy/Stage/Art").DestroyChildren();
    // The label gets the number of attacks and that number times the energy increment. With 3
    // attacks and an increment of 2 it is given 3 and 6; without attacks it is hidden.
    const int32_t attacks = HexMapState::GetPlayerAttackCount(player.Id, cell);
    if (Show("Found/Enemy/Attacks", attacks > 0)) {
        Label("Found/Enemy/Attacks")
            .SetFormatKey("hexmap.your_attacks", attacks,
                          attacks * _activity->Shown().Island->HexMapConfig().AttackIncrementEnergyCost);
    }
    // Shows one of the two enemy parts and hides the other, in step with the choice on the next
    // line.
    Show("Found/Enemy/Horde", !Show("Found/Enemy/Titan", cell.HasTitan()));
    cell.HasTitan() ? ShowTitan(cell) : ShowHorde(cell);
}

bool HexMapPlayerInfoViewController::ShowPreview(const std::string& enemyId, Color tint) {
    Picture("Found/Enemy/Stage/Background").SetColor(tint);
    Picture("Found/Enemy/Stage/Frame").SetColor(tint);
    // A missing sprite hides the picture and returns false, and the callers then load figures onto
    // the stage instead. The tint is applied in both cases.
    const SpriteRef preview = HexMapClientConfiguration::Load()->GetHexMapEnemySprite(enemyId);
    Picture("Found/Enemy/Stage/Preview").SetSprite(preview);
    return Show("Found/Enemy/Stage/Preview", preview != nullptr);
}

void HexMapPlayerInfoViewController::ShowTitan(const HexCellState& cell) {
    // The cell must have its EnemyId set, as it is read here without a check. SetEnemyInfo calls
    // this only for a cell with a titan.
    const std::string& id = *cell.EnemyId;
    const auto titan = GLH::Resolve(id, Progress().Config->Battle->Enemies);
    const BattleClientConfiguration& looks = _activity->Manager().Configurations().BattleClientConfiguration();
    Label("Found/Enemy/Name").SetKey(Language::GetEnemyNameKey(id));
    Part<TitanSlider>("Found/Enemy/Titan/Life").Configure(cell.TitanMaxHealth, cell.TitanCurrentHealth(), true);
    Label("Found/Enemy/Titan/Life/Text")
        .SetFormatKey("common.value_and_max", cell.TitanCurrentHealth(), cell.TitanMaxHealth);
    // The level is copied, so the tooltip does not depend on the cell reference after this call.
    OnTap("Found/Enemy/Titan/Special", [this, titan, level = cell.TitanLevel] {
        ShowTitanSpecialTooltip(_activity->Manager(), Part("Found/Enemy/Titan/Special").Transform(), *Progress().Config,
                                *titan, level);
    });
    if (ShowPreview(id, looks.ElementClientData(titan->Element).Color)) return;
    const EnemyClientData& art = looks.GetEnemyData(id);
    LoadEnemyFigure(*_activity, id, Part("Found/Enemy/Stage/Art"), art.TitanOffset, art.TitanScale, {_artTag});
}

void HexMapPlayerInfoViewController::ShowHorde(const HexCellState& cell) {
    const LogicConfiguration& rules = *Progress().Config;
    const LevelConfiguration& level = rules.Quests->GetQuestConfiguration(*cell.LevelId).Level;
    // The first property of the level has to be the horde's. This is a cast to a reference, so
    // another kind of property throws std::bad_cast rather than giving null.
    const auto& horde = dynamic_cast<const HordePropertyConfiguration&>(
        *GLH::Resolve(At(level.PropertyIds(), 0), rules.Battle->LevelProperties));
    Label("Found/Enemy/Name").SetKey(HordeNameKey(rules, cell));
    Label("Found/Enemy/Horde/Left")
        .SetFormatKey("hexmap.horde.enemies_left", cell.HordeEnemiesLeft,
                      _activity->Shown().Island->HexMapConfig().HordeTotalBattleEnemyCount);
    Label("Found/Enemy/Horde/NextWave")
        .SetFormatKey("hexmap.horde.next_wave_enemies", std::min(cell.HordeEnemiesLeft, horde.TotalEnemiesCount));
    if (ShowPreview("monster_island_horde", Color::White)) return;

    constexpr std::pair<Vector2, float> Places[] = {{{0, -30}, 0.62f}, {{100, 10}, 0.5f}, {{-100, 10}, 0.5f}};
    // At most three figures are placed, and one enemy id fills only the middle place. Counting
    // down loads the first and largest one last. The test comes before the decrement takes effect,
    // so the unsigned index ends properly after 0.
    for (size_t i = std::min(level.CommonEnemyIds.size(), std::size(Places)); i-- > 0;) {
        LoadEnemyFigure(*_activity, level.CommonEnemyIds[i], Part("Found/Enemy/Stage/Art"), Places[i].first,
                        Places[i].second, {_artTag});
    }
}

}  // namespace morvik
