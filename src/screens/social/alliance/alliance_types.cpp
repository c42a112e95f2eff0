/*
 * Registers the alliance's components, screen and dialogs, and connects battles and the level-up
 * screen to the alliance manager. RegisterAllianceTypes hands LinkBattlesToTheAlliance to the
 * screen table, and that function fills the two screens with callbacks. The callbacks look the
 * manager up when they are called.
 */
#include "client/alliance/alliance_manager.h"
#include "client/runtime/registry.h"
#include "rules/common/formatting_tags.h"
#include "rules/hexmap/hex_map_state.h"
#include "rules/social/alliance/war_state.h"
#include "screens/base/openers.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/results/level_up.h"
#include "screens/social/alliance/alliance_activity.h"
#include "screens/social/alliance/alliance_view_controller.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "screens/social/alliance/banner/alliance_banner_creator.h"
#include "screens/social/alliance/dialogs/joining_dialogs.h"
#include "screens/social/alliance/dialogs/officer_dialogs.h"
#include "screens/social/war/openers.h"
#include "screens/social/war/war_widgets.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/screen_table.h"

namespace morvik {

namespace {

// Looked up at each call and not stored, so that the callbacks, which stay with their screens,
// hold no reference that could go stale.
AllianceManager& TheAllianceManager() { return Registry::GetOnlyIfNoOtherWay<AllianceManager>(); }

std::optional<BattleActivity::AllianceLink::WarOpponent> FindWarOpponent(const std::string& playerId) {
    const AllianceManager& alliances = TheAllianceManager();
    // WarState is read only once a war has been created. No war and a player who is not among the
    // enemies both end as no opponent.
    const auto* enemy = alliances.WarCreated() ? alliances.WarState->Enemies().TryGetValue(playerId) : nullptr;
    if (!enemy) return std::nullopt;
    // Players choose the names of alliances, so markup in this one is disabled before the battle
    // shows it.
    return {{WarPlayerName(enemy->get()), DisableMarkup(alliances.WarState->EnemyAlliance.Name)}};
}

// Only the screen manager is captured below, not the battle, which may be closed by the time the
// action runs.
void GoToAllianceWarMap(BattleActivity& battle) {
    // Without the alliance's service there is still a way out of the battle: the screen tells why it stops there.
    StartBaseActivityIfNeededAndPerformAction(battle.Manager(), [&screens = battle.Manager()](BaseActivity&) {
        // Opened in either case: the war's map goes on top of it, and without a war that can be
        // played the player stays here with the notice.
        screens.StartAllianceActivity(TabType::AllianceWar);
        if (TheAllianceManager().WarCreated() && !TheAllianceManager().WarTemporarilyDisabled())
            return StartAllianceWarMapActivity(screens, true);
        screens.ShowLightweightNotification("alliance.error.war_battle_conflict");
    });
}

void LinkBattlesToTheAlliance(ActivityManager& screens) {
    screens.Screen<BattleActivity>().Alliance = {
        .FindWarOpponent = FindWarOpponent,
        .FinishWarAttack = [](BattleActivity&) { TheAllianceManager().FinishWarAttack(); },
        .GoToAllianceWarMap = GoToAllianceWarMap,
        .FinishHexMapAttack =
            [](BattleActivity& battle) { TheAllianceManager().FinishHexMapAttack(battle.BattleTimeMillis()); },
        .HexMapEndTime =
            [] {
                // The state is read only while the event is active; 0 stands for no end time.
                return TheAllianceManager().TimeOfHexMapEventActive() ? TheAllianceManager().HexMapState->EndTime() : 0;
            }};
    screens.Screen<LevelUpActivity>().AllianceJoined = [] { return TheAllianceManager().AllianceJoined(); };
}

}  // namespace

void RegisterAllianceTypes() {
    using engine::ComponentType;
    engine::DataFile::Register<AllianceClientConfiguration>();
    ComponentType::Register<AllianceArtCarousel>();
    ComponentType::Register<AllianceArtItem>();
    ComponentType::Register<AllianceBanner>();
    ComponentType::Register<AllianceBannerColor>();
    ComponentType::Register<AllianceBannerCreator>();
    ComponentType::Register<AllianceBrowser>();
    ComponentType::Register<AllianceChoicesForm>();
    ComponentType::Register<AllianceHeader>();
    ComponentType::Register<AllianceMemberEntry>();
    ComponentType::Register<AllianceMembersList>();
    ComponentType::Register<AlliancePrivateMessageTemplateEntry>();
    ComponentType::Register<AllianceViewController>();
    ComponentType::Register<AlliancesListEntry>();
    ScreenTable::AddScreen<AllianceActivity>();
    ScreenTable::AddDialog<AllianceRequestJoinDialog>();
    ScreenTable::AddDialog<AllianceSendPrivateMessageDialog>();
    ScreenTable::AddDialog<AllianceSettingsDialog>();
    ScreenTable::AddDialog<FeaturedAllianceMessageDialog>();
    ScreenTable::AddDialog<InspectAllianceDialog>();
    ScreenTable::AddDialog<JoinAllianceAdvertDialog>();
    // Only the function is handed over here. It needs an ActivityManager that can already give it
    // the battle and level-up screens, so it has to run later, as a set-up step.
    ScreenTable::AddSetUp(LinkBattlesToTheAlliance);
}

}  // namespace morvik
