/*
 * Works out the counts, markers and labels of the HUD from the current game progress and from
 * FeatureStatus, and writes them into the widgets. RefreshBadges runs the badge updates together,
 * while event handlers run single ones when their source changes. Values are computed anew instead
 * of being added to the old ones, so repeating an update gives the same result. Two results are
 * kept in members between methods: the token summon counts, which the summon badge adds in, and
 * the inbox count, which the menu button can take over. Progress() is read unchecked, so callers
 * must make sure that there is one.
 */
#include "client/services/entity_highlight_manager.h"
#include "client/services/feature_status.h"
#include "core/support/text.h"
#include "core/time/game_time.h"
#include "engine/assets/assets.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/offers/daily_gold_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/social/invites/virality_state.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/pending_operation.h"
#include "rules/state/pending_operation_type.h"
#include "screens/hud/overlay_controller.h"
#include "screens/hud/overlay_parts.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"

namespace morvik {

// UpdateLotteryTokenStatus has to stay ahead of UpdateFreeSummonsIndicator, which adds up the
// counts the former stores; swapped, the summon badge would show the previous token counts.
void OverlayController::RefreshBadges() {
    UpdateLotteryTokenStatus();
    UpdateInboxIndicator();
    UpdateRaidIndicators();
    UpdateShopIndicators();
    UpdateFreeSummonsIndicator();
    UpdateQuestsIndicator();
    UpdateAlliancesIndicator();
    UpdateHighlightIndicators();
    UpdateChatVisibility();
    UpdatePathOfValorIndicator();
    UpdateMissionsIndicator();
    UpdateAssassinLootProgressBar();
}

void OverlayController::OnPendingOperationApplied(const PendingOperation& operation) {
    UpdateXp();
    UpdateLotteryTokenStatus();
    UpdateFreeSummonsIndicator();
    UpdateHighlightIndicators();
    UpdateAssassinLootProgressBar();
    const PendingOperationType type = operation.OperationType();
    // Mail and invite results feed two of the three parts of the inbox count, so only these two
    // types recount it here.
    if (type == PendingOperationType::IncomingMail || type == PendingOperationType::SuccessfulInviteResult)
        UpdateInboxIndicator();
}

void OverlayController::UpdateXp() {
    const ProgressionState& progression = *Progress().Progression;
    const int32_t needed = progression.LevelUpXpRequirement();
    // At the top level the bar is drawn full: with 500 needed and 120 gained it stands at 120 of
    // 500 below that level and at 500 of 500 on it.
    const int32_t reached = progression.XpLevel < progression.MaxXpLevel() ? progression.XpProgress : needed;
    _xpLevel->SetText(std::to_string(progression.XpLevel));
    _xpProgress->SetLimits(0, static_cast<float>(needed));
    _xpProgress->SetValue(static_cast<float>(reached));
    _xpProgress->Fill->SetActive(reached > 0);
}

void OverlayController::UpdateProfile() {
    const ProfileState& profile = *Progress().Profile;
    // The name goes in as literal text with its markup disabled, so tags inside a player's name
    // cannot style the label.
    _playerName->SetKey(TextKey::Literal(DisableMarkup(profile.Name)));
    // Up to 8 UTF-16 units get the larger size, from 9 on the smaller one. An emoji outside the
    // basic plane takes two units, so five of them already count as 10.
    _playerName->SetSize(Utf16Length(profile.Name) < 9 ? TextSize::Size35 : TextSize::Size30);
    _avatar->SetSprite(engine::Assets::Load<engine::Sprite>(profile.AvatarId));
    _avatarBackground->SetSprite(
        engine::Assets::Load<engine::Sprite>("avatar_background_" + profile.AvatarBackgroundId));
}

void OverlayController::UpdateLotteryTokenStatus() {
    _currentlyDoableSummonsWithTokens = OverlayRules::DoableSummonsWithTokens(Progress());
    _currentlyDoableCostumeSummonsWithTokens =
        Progress().Shop->AmountOfFreeSummonsWithToken(InventoryConfiguration::LotteryCostumeKeyItemId);
}

void OverlayController::UpdateFreeSummonsIndicator() {
    const ShopLogic& shop = *Progress().Shop;
    // The daily summon itself counts as one on top of the extras, so 2 extras give 3. While it
    // cannot be played, the extras are left out too.
    const int32_t daily = shop.CanPlayDailyFreeSummon() ? shop.ExtraFreeDailySummons() + 1 : 0;
    const int32_t costumes =
        OverlayRules::IsCostumeSummonVisible(Progress()) ? _currentlyDoableCostumeSummonsWithTokens : 0;
    // Tokens for 4 summons, 3 daily ones and 1 costume summon show 8, or 7 while costume summons
    // are hidden.
    _summonButton->SetIndicatorCount(_currentlyDoableSummonsWithTokens + daily + costumes);
}

void OverlayController::UpdateInboxIndicator() {
    // Has to be stored before MarkMenuButton runs, which shows this same number without adding it
    // up again.
    _waitingInInbox = Progress().Inbox->UnreadMails() + FeatureStatus::UnreadSupportMessages() +
                      Progress().Virality->UnclaimedInviteSenderRewardsCount();
    _inboxButton->SetIndicatorCount(_waitingInInbox);
    MarkMenuButton();
}

// The first row hides the inbox, where gifts run out.
void OverlayController::MarkMenuButton() {
    // With 3 waiting, the menu button shows 3 on row 0 and drops its count on the other rows.
    _menuButton->SetIndicatorCount(_currentRowIndex == 0 ? _waitingInInbox : 0);
}

void OverlayController::UpdateRaidIndicators() {
    const GameProgress& progress = Progress();
    const bool seen =
        progress.PvpEvents->IsEnabled() && progress.PvpEvents->CanSeeTournament() && progress.Base->HasWatchtower();
    const bool join = seen && OverlayRules::CanJoinTournament(progress);
    const bool battle = seen && OverlayRules::IsCalledToTournamentBattle(progress, GameTime::ServerTimeSeconds());
    _tournamentIndicator->SetActive(join);
    _tournamentBattleIndicator->SetActive(battle);
    // The parent carries both markers, so it stays on while either is needed and goes off with the
    // last one.
    _tournamentIndicator->Parent()->SetActive(join || battle);
}

void OverlayController::UpdateShopIndicators() {
    const ShopLogic& shop = *Progress().Shop;
    const bool newDailyOffer = !GetNewDailyOfferSeen() && shop.DailyGold().CanBeShown();
    const int32_t battleItems =
        Progress().Config->Shop->BattleItemBundlesEnabled ? shop.UnseenBattleItemProductsCount() : 0;
    // The daily offer adds one as a bool: 2 rotating products, the offer and 3 battle items make
    // 6, or 3 when the battle item bundles are switched off.
    _shopButton->SetIndicatorCount(shop.UnseenRotatingProductsCount() + newDailyOffer + battleItems);
    _topShopIndicator->SetActive(newDailyOffer &&
                                 DetermineCurrentVisibility() == OverlayVisibility::EverythingRevealed);
}

void OverlayController::UpdateQuestsIndicator() {
    const bool newHexMap = Progress().Config->Events->HexMapEnabled() && FeatureStatus::Alliance().HexMapUnseen;
    // An unseen hex map counts like one more quest, so 2 new quests show as 3. Locked quests show
    // no count, whatever is new.
    _eventsButton->SetIndicatorCount(
        OverlayRules::QuestsLocked(Progress()) ? 0 : newHexMap + FeatureStatus::Quests().NewQuestsCount);
}

void OverlayController::UpdateAlliancesIndicator() {
    const AllianceStatus alliance = FeatureStatus::Alliance();
    const WarChestState& chest = Progress().Missions->WarChestState();
    const int32_t messages = FeatureStatus::Chat().PendingAllianceMessages;
    // The alliance wins it for all members, but its tab opens at the war level.
    const bool canOpen = Progress().Progression->XpLevel >= Progress().Config->Alliance->PlayerLevelRequirementForWar;
    // A waiting chest adds one to the messages, but is held back while the war marker is shown.
    const bool chestWaits = chest.CanCollect && canOpen && alliance.AllianceId && !alliance.ShowWarIndicator;
    _alliancesButton->SetIndicatorCount(messages + chestWaits);
    _alliancesWarIndicator->SetActive(alliance.ShowWarIndicator);
    // While the marker is visible the chest adds nothing, so the messages alone decide whether the
    // button has a count and the marker moves from 5 to -42.
    _alliancesWarIndicator->Transform().SetAnchoredPosition({128, messages > 0 ? -42.0f : 5});
}

void OverlayController::UpdateHighlightIndicators() {
    const EntityHighlightManager& marks = *_entityHighlightManager;
    _rosterButton->SetIndicatorCount(marks.Count(EntityType::Hero) + marks.Count(EntityType::Weapon));
    _inventoryButton->SetIndicatorCount(marks.Count(EntityType::Item) + OverlayRules::TradableBadgeKinds(Progress()));
}

void OverlayController::UpdateMissionsIndicator() {
    _missionsButton->SetIndicatorCount(Progress().Missions->CompletedMissionsCount());
}

void OverlayController::UpdatePathOfValorIndicator() {
    const ChallengeSeasonState& season = *Progress().ChallengeSeason;
    // Without a season, or below the level to play it, the badge is not touched and keeps its last
    // count.
    if (!season.IsChallengeSeasonAvailable() || !season.IsLevelEnoughToPlay()) return;
    _pathOfValorButton->SetIndicatorCount(season.UnclaimedChallenges() + season.UnclaimedMilestoneRewards() +
                                          season.UnclaimedAdditionalValorChests());
}

void OverlayController::UpdateAssassinLootProgressBar() {
    const int32_t held = Progress().Inventory->GetItemAmount(InventoryConfiguration::LotteryAssassinBadgeItemId);
    const int32_t needed =
        OverlayRules::BadgesForSummon(Progress(), InventoryConfiguration::LotteryAssassinBadgeItemId);
    _assassinLootProgressBar->SetLimits(0, static_cast<float>(needed));
    // The held amount is passed on uncapped: 130 held with 100 needed read "130/100", and the glow
    // is on from 100 upwards.
    _assassinLootProgressBar->SetValue(static_cast<float>(held));
    _assassinLootProgressText->SetText(std::to_string(held) + "/" + std::to_string(needed));
    _assassinLootGlow->SetActive(held >= needed);
}

void OverlayController::UpdateButtonGreyedOutState() {
    const GameProgress& progress = Progress();
    _raidsButton->SetGreyedOut(!progress.Base->HasWatchtower());
    _alliancesButton->SetGreyedOut(!OverlayRules::AllianceFeatureAvailable(progress) ||
                                   !progress.Config->Alliance->Enabled ||
                                   FeatureStatus::Alliance().TemporarilyDisabled);
    _chatButton->SetGreyedOut(!OverlayRules::CanChat(progress));
    // Reads the state back from the button, so the darker look follows the greying decided just
    // above.
    _chatButton->SetDarker(_chatButton->GreyedOut());
    _pathOfValorButton->SetGreyedOut(!progress.ChallengeSeason->IsLevelEnoughToPlay());
}

void OverlayController::UpdateHexMapEvent() {
    const AllianceStatus alliance = FeatureStatus::Alliance();
    const Activity* const quests = _activityManager->FindScreen("QuestActivity");
    // The teaser is for players who neither have a hex map nor qualify for one. Testing quests for
    // null matters, because a missing quest screen could otherwise compare equal to a missing
    // current activity.
    const bool teaser = !alliance.HexMapCreated && !alliance.EligibleForHexMap && quests &&
                        quests == _activityManager->CurrentActivity() &&
                        Progress().Config->Events->GetActiveEvent(EventType::MonsterIsland, Progress().Time);
    // A player who qualifies but has no map created yet gets neither the map nor the teaser, so
    // the slot is hidden.
    _hexMapQuestSlot->SetActive(alliance.HexMapCreated || teaser);
    if (IHexMapOverlayQuestSlot* slot = _hexMapQuestSlot->Get<IHexMapOverlayQuestSlot>())
        slot->Configure(*_activityManager, teaser);
    // The quest badge includes the unseen hex map, so it has to be recounted along with the slot.
    UpdateQuestsIndicator();
}

}  // namespace morvik
