/*
 * Binds the HUD's buttons to the screens and dialogs that they open, and decides what a player
 * sees instead when a feature is locked or switched off. Plain buttons open their screen directly;
 * the others go through a method that reads the progress and the feature status at the moment of
 * the press, so a feature unlocked later needs no new binding. The callbacks hold the controller
 * or the activity manager by reference, so both must live as long as the buttons can be pressed.
 * The chat button and the recent chat history share one choice of channel.
 */
#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/registry.h"
#include "client/services/feature_status.h"
#include "engine/device/device.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/minigames/mini_game_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/social/alliance/alliance_info_type.h"
#include "rules/social/chat_configuration.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/openers.h"
#include "screens/events/openers.h"
#include "screens/heroes/openers.h"
#include "screens/hud/overlay_controller.h"
#include "screens/hud/overlay_parts.h"
#include "screens/inventory/openers.h"
#include "screens/map/openers.h"
#include "screens/minigames/openers.h"
#include "screens/missions/openers.h"
#include "screens/options/openers.h"
#include "screens/pvp/openers.h"
#include "screens/shop/openers.h"
#include "screens/social/alliance/dialogs/joining_dialogs.h"
#include "screens/social/alliance/openers.h"
#include "screens/social/chat/openers.h"
#include "screens/social/inbox/openers.h"
#include "screens/social/profile/openers.h"
#include "screens/startup/conductor.h"
#include "screens/summons/openers.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

void OverlayController::BindButtons() {
    // Lives only during the binding: the table refers to the buttons, and the actions are copied
    // into them at the end.
    struct Binding {
        CustomButton& Button;
        Action OnClick;
    };
    using enum TabType;
    // A lambda that captures this reference by reference refers to the manager itself, not to the
    // local name, so the callbacks still work after BindButtons has returned.
    ActivityManager& open = *_activityManager;
    // Makes a shop callback. The tab and the context are copied into it, since both parameters are
    // gone by the time of the press.
    const auto shop = [&open](TabType tab, const char* context) {
        return [&open, tab, context] { open.StartShopActivity(tab, false, {}, context); };
    };
    const Binding bindings[] = {
        {*_summonButton, [&open] { StartSummonSelectionActivity(open); }},
        {*_freeSummonButton, [&open] { StartSummonSelectionActivity(open); }},
        {*_topShopButton, shop(ShopGems, "TopButton")},
        {*_shopButton, shop(ShopGems, "ShopButton")},
        {*_shopBundleButton, shop(ShopFeatured, "BundleButton")},
        {*_shopVipButton,
         [this, &open] {
             // Noted on the press itself, whether or not an offer dialog follows in the shop.
             _vipPassSeen.SetValue(true);
             open.StartShopActivity(
                 ShopGems, false, [&open] { ShowVipOfferDialogIfReady(open); }, "VipButton");
         }},
        {*_rosterButton, [&open] { StartRosterActivity(open, RosterHeroes); }},
        {*_raidsButton, [this] { OpenRaids(); }},
        {*_miniGamesButton,
         [this, &open] {
             // Asked at each press; while the mini game is disabled, the button does nothing.
             if (Progress().Config->MiniGame->Enabled) StartMiniGameLevelView(open);
         }},
        {*_eventsButton, [this] { OpenQuests(); }},
        {*_inventoryButton, [&open] { StartInventoryActivity(open); }},
        {*_tradeAvailableButton, [&open] { StartInventoryActivityFromTab(open, InventoryUtility); }},
        {*_missionsButton, [&open] { StartMissionsActivity(open); }},
        {*_optionsButton, [&open] { StartOptionsActivity(open); }},
        {*_alliancesButton, [this] { OpenAlliances(); }},
        {*_joinAllianceAdvertButton, [this] { OpenJoinAllianceAdvert(); }},
        {*_leaderboardsButton, [&open] { StartLeaderboardActivity(open, TopPlayers, TopPlayersGlobal); }},
        {*_chatButton, [this] { OpenChat(); }},
        {*_openFullscreenChatButton, [this] { OpenChat(); }},
        {*_inboxButton, [&open] { StartInboxActivity(open, InboxMessages); }},
        {*_bundleAdInviteFriendsButton,
         [this, &open] {
             // Keeps the time of the press, not just the fact, so that it can be compared with
             // later times.
             _inviteFriendsAdLastSeen.SetValue(Progress().Time);
             StartInboxActivity(open, InboxInvites);
         }},
        {*_facebookButton, [&open] { ShowFacebookConnectDialog(open); }},
        {*_pathOfValorButton, [this] { OpenPathOfValor(); }},
        {*_menuButton, [this] { SwapBottomButtons(); }},
        {*_sendFeedbackButton, [this] { engine::Device::Current().OpenUrl(_feedbackForumUrl + "/c/beta-lounge"); }},
        {*_assassinLootButton, [this] { OnAssassinLootButtonClicked(); }},
        {*_updateButton, [this] { ShowUpdateOutDialog(); }},
        {*_profileButton, [&open] { StartEditProfileActivity(open); }},
    };
    // Replaces the earlier callback, so binding again does not make a press count twice.
    for (const Binding& binding : bindings) binding.Button.OnClick = binding.OnClick;
}

void OverlayController::BindProfileHighlights() {
    // The highlight parts show only while the button is both held and interactable. The lambda is
    // copied into the two actions because it is a local, and it is run once with false so that the
    // parts start hidden.
    const auto highlight = [this](bool held) {
        for (const Place& part : _profileButtonHighlights) part->SetActive(held && _profileButton->IsInteractable());
    };
    highlight(false);
    _profileButton->AttachAction(true, [highlight] { highlight(true); });
    _profileButton->AttachAction(false, [highlight] { highlight(false); });
}

// ---- features that may be locked ----

void OverlayController::OpenQuests() {
    // The lock is checked before the transition begins, so a locked player gets the dialog without
    // the screen fading.
    if (OverlayRules::QuestsLocked(Progress())) {
        return ShowQuestsSimpleDialog(
            *_activityManager, "QuestsLocked",
            TextKey::Format("quests.level_requirement", Progress().Config->Quests->PlayerLevelRequirement));
    }
    FadeTransition([this] { StartQuestActivity(*_activityManager); }, {},
                   {.NavigationButton = true, .QuestButtons = true});
}

// With a watchtower the raids open. While its slot is among those being upgraded a press has no
// effect, and otherwise a dialog offers to go to the base and see to it.
void OverlayController::OpenRaids() {
    const BaseState& base = *Progress().Base;
    if (base.HasWatchtower()) return StartRaidsActivity(*_activityManager, TabType::RaidsClassic);
    const std::vector<std::string> slots = base.GetCurrentlyUpgradingSlots();
    if (std::find(slots.begin(), slots.end(), "watchtower") != slots.end()) return;
    const Action go = [this] { StartBaseActivityAndGoToWatchtower(*_activityManager, false); };
    ShowRaidsSimpleDialog(*_activityManager, "RaidsUnavailable", "raids.missingwatchtower.message",
                          {{"common.go", go, ButtonStyle::Normal}});
}

void OverlayController::OpenAlliances() {
    const AllianceConfiguration& rules = *Progress().Config->Alliance;
    // Comes before the level check, so that nobody is told to reach a level for a feature that
    // would be unavailable even then.
    if (!rules.Enabled || FeatureStatus::Alliance().TemporarilyDisabled) {
        ShowAllianceInfoDialog(*_activityManager, AllianceInfoType::TemporarilyUnavailable);
    } else if (OverlayRules::AllianceFeatureAvailable(Progress())) {
        _activityManager->StartAllianceActivity(TabType::AllianceMembers);
    } else {
        ShowAllianceSimpleDialog(*_activityManager,
                                 TextKey::Format("alliance.info.level_requirement", rules.PlayerLevelRequirement));
    }
}

void OverlayController::OpenPathOfValor() {
    // The order matters: too low a level is reported first, then a season that is not available. A
    // new season that can start is started before the screen opens, so the screen finds it already
    // running.
    const ChallengeSeasonState& season = *Progress().ChallengeSeason;
    if (!season.IsLevelEnoughToPlay()) return ShowPathOfValorUnlocksAtDialog(*_activityManager);
    if (!season.IsChallengeSeasonAvailable()) return ShowPathOfValorTeaserDialog(*_activityManager);
    if (season.CanStartNewChallengeSeason()) _gameProgressManager->StartNewChallengeSeason();
    StartPathOfValorActivity(*_activityManager);
}

void OverlayController::MarkAllianceAdSeen() {
    _joinAllianceAdLastSeen.SetValue(Progress().Time);
    // Bars a second press while the alliances are being fetched; OpenJoinAllianceAdvert enables
    // the button again when the answer arrives.
    _joinAllianceAdvertButton->SetInteractable(false);
}

void OverlayController::OpenJoinAllianceAdvert() {
    MarkAllianceAdSeen();
    // The dialog opens at once and is filled later. The answer may come after the dialog or the
    // HUD has gone, so both are held through handles and tested before use.
    const engine::Handle advert(ShowJoinAllianceAdvertDialog(*_activityManager));
    const auto show = [hud = engine::Handle(*this), advert](const std::vector<AllianceData>& alliances) {
        if (!hud) return;
        // Done before the advert is tested, or closing the dialog early would leave the button
        // disabled.
        hud->_joinAllianceAdvertButton->SetInteractable(true);
        if (!advert) return;
        if (!alliances.empty()) return advert->UpdateAlliances(alliances);
        // An empty list closes the advert and says that no alliance was found.
        advert->Close();
        ShowAllianceSimpleDialog(*hud->_activityManager, "alliance.notfound");
    };
    // A failure is passed on as an empty list, so it ends in the same message; the error text is
    // not shown.
    Registry::GetOnlyIfNoOtherWay<AllianceManager>().FetchRecommendedAlliancesForAdvert(
        show, [show](const std::string&) { show({}); });
}

void OverlayController::OnAssassinLootButtonClicked() {
    const GameProgress& progress = Progress();
    const std::string id = InventoryConfiguration::LotteryAssassinBadgeItemId;
    // The cast is to a reference, so an item of another type under this id throws std::bad_cast
    // instead of giving null.
    const auto& badge = dynamic_cast<const LotteryTokenItemConfiguration&>(progress.Config->Inventory->GetItem(id));
    const int32_t held = progress.Inventory->GetItemAmount(id);
    // Exactly enough will do: if a summon takes 10 badges, 10 open the confirmation, while 9 only
    // bring up the item's tooltip.
    if (held >= badge.AmountForSummon) {
        return ShowLotteryTokenConfirmationDialog(*_activityManager, badge, held,
                                                  [this] { UpdateAssassinLootProgressBar(); });
    }
    CommonUtils::ShowItemTooltip(
        id, *_configurationManager, *_activityManager,
        progress.Config->Map->IsProgressEnoughToAccessHardMode(*progress.Map, MapSeasons::Season1),
        AssassinLootButton());
}

void OverlayController::ShowUpdateOutDialog() {
    // Runs only when the dialog's update button is pressed; opening the dialog does not leave the
    // game.
    const Action update = [this] {
        Conductor::OpenStoreUrl();
        _activityManager->ResumeParentActivity();
    };
    _activityManager->ShowSimpleDialog("UpdateDialog", "dialog.update.title", "dialog.update.message",
                                       DialogType::Normal, {{"common.update", update, ButtonStyle::Normal}});
}

// ---- the chat ----

namespace {

// Falls back to the global channel for a player without an alliance, even if the last channel used
// was another one.
ChatChannel ChannelToReturnTo() {
    return FeatureStatus::Alliance().Joined() ? FeatureStatus::Chat().LastChatChannel : ChatChannel::Global;
}

}  // namespace

void OverlayController::OpenChat() {
    if (OverlayRules::CanChat(Progress())) {
        // Chat that is permitted opens in the channel that the recent history shows as well.
        StartChatActivity(*_activityManager, ChannelToReturnTo());
    } else if (FeatureStatus::Chat().GlobalChatEnabled) {
        ShowChatSimpleDialog(
            *_activityManager, "GlobalChatNotUnlocked",
            TextKey::Format("chat.info.level_requirement", Progress().Config->Chat->GlobalLevelRequirement));
    } else {
        ShowChatSimpleDialog(*_activityManager, "AllianceChatUnavailable", "alliance.info.notjoined");
    }
}

void OverlayController::UpdateChatVisibility() {
    UpdateButtonGreyedOutState();
    // The channel is set before the history is shown, so it does not appear with the old one. The
    // lookup may find no such component, and then only the visibility changes.
    if (IRecentChatHistory* history = _recentChatHistory->Get<IRecentChatHistory>())
        history->ChangeChannel(ChannelToReturnTo());
    // Hidden during onboarding even for a player who may chat.
    _recentChatHistory->SetActive(Progress().Tutorials->CurrentTutorialType != TutorialType::Onboarding &&
                                  OverlayRules::CanChat(Progress()));
}

}  // namespace morvik
