/*
 * Shows the player what came of operations that were left pending. AddPendingOutcomes registers
 * two handlers with the screen table. The one for drawn rewards takes the continued operation,
 * turns it by its type into a DrawnRewards record, and shows that as summon cards or in the bundle
 * dialog; a record without entities shows nothing. The other handler tells of having left the
 * alliance wars and offers the way to the settings.
 */
#include "ui/presentation/rewards/pending_outcomes.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "core/support/logging.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/quests/quest_operations.h"
#include "rules/minigames/casino_operations.h"
#include "rules/minigames/casino_state.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/season/challenge_season_operations.h"
#include "rules/model/base/base_operations.h"
#include "rules/model/base/base_state.h"
#include "rules/model/weapons/weapon_operations.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/rewards/video_ad_operation.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"
#include "rules/state/pending_operation_type.h"
#include "rules/state/root_pending_operations.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/stack/screen_table.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

namespace {

// What the display code needs to know of one operation. The defaults suit the plain bundle dialog,
// so a case names just what differs. Many cases fill it by position, so moving a field would
// change their meaning.
struct DrawnRewards {
    std::string TitleKey;
    std::vector<EntityIdWithAmount> Entities;  // none: there is nothing to tell
    bool Summoned = false;                     // shown as cards
    TextKey Description = "common.rewardgiven";
    CollectItemsDialogStyle Style = CollectItemsDialogStyle::Default;
    bool WarChest = false;
    IconType Chest = IconType::BattleChests;
};

// The cast is to a reference, so an operation whose type tag does not match its class throws
// std::bad_cast here instead of passing on a null.
template <class Kind>
const Kind& Drawn(const Operation& operation) {
    return dynamic_cast<const Kind&>(operation);
}

DrawnRewards RewardsOfPurchase(const PurchaseProductOperation& purchase, const LogicConfiguration& config) {
    // Tested before the catalogue is asked, so this chest is shown even when the catalogue has no
    // entry for it.
    if (purchase.ProductId == ShopConfiguration::AssassinChestId) {
        return {Language::GetShopItemKey(purchase.ProductId), purchase.EntitiesReceived};
    }
    const auto* product = config.Shop->Products.TryGetValue(purchase.ProductId);
    // An unknown product, or one that is no lottery, gives an empty record, and so nothing is
    // shown.
    if (!product || (*product)->ProductType() != ProductType::Lottery) return {};
    return {"summon.results", purchase.EntitiesReceived, true};
}

DrawnRewards RewardsOfWeaponsmith(const std::vector<EntityIdWithAmount>& received) {
    const auto isWeapon = [](const EntityIdWithAmount& entity) { return entity.Type == EntityType::Weapon; };
    // Cards are used if all entities are weapons; a single other one sends the whole lot to the
    // bundle dialog. The last {} replaces the default description with an empty key.
    return {"assembling.results", received, std::all_of(received.begin(), received.end(), isWeapon), {}};
}

DrawnRewards RewardsOfWarChest(const CollectWarChestOperation& chest) {
    // The player's part in percent, rounded down: 250 of 1200 points give 25000 / 1200 = 20. The
    // product is taken in 64 bits so that high scores do not overflow, and an alliance without
    // points gives 0 instead of a division by zero.
    const int64_t share = chest.AlliancePoints == 0 ? 0 : int64_t{chest.PlayerPoints} * 100 / chest.AlliancePoints;
    return {.TitleKey = "missions.name.wanted_war",
            .Entities = chest.EntitiesReceived,
            .Description = TextKey::Format("missions.reward.wanted_war", share),
            .WarChest = true,
            .Chest = IconType::TournamentChestRewardGold};
}

DrawnRewards RewardsOfAdvert(const ViewVideoAdOperation& view) {
    // Has the title of a summon, but Summoned stays false, so it goes to the bundle dialog and not
    // to the cards.
    if (view.Placement == AdPlacement::DailySummon) return {"summon.results", view.EntitiesReceived};
    return {.TitleKey = "mysticvision.completed",
            .Entities = view.EntitiesReceived,
            .Style = CollectItemsDialogStyle::Mystic};
}

// Looks the picked card up in the casino's current state, since the operation is only asked for
// the index. With no casino there is no card to tell of, which counts as blank.
bool IsBlankCard(const PickCasinoClassCardOperation& pick, const GameProgress& progress) {
    const BuildingState* const casino = progress.Base->GetUniqueBuilding(BuildingType::Casino, true);
    return !casino || casino->As<CasinoState>()->CurrentCards().at(pick.PickedCardIndex).Amount == 0;
}

// Joins the parts in the order given, so free rewards stand before premium ones. An empty part
// adds nothing, and if all are empty the dialog is not opened.
DrawnRewards RewardsOfSeason(std::initializer_list<std::vector<EntityIdWithAmount>> parts) {
    DrawnRewards rewards{.TitleKey = "challengeseason.valor_chest_rewards.title", .Chest = IconType::ValorChest};
    for (const auto& part : parts) rewards.Entities.insert(rewards.Entities.end(), part.begin(), part.end());
    return rewards;
}

DrawnRewards RewardsOf(const Operation& operation, const LogicConfiguration& config) {
    switch (operation.OperationType()) {
        case OperationType::PlayFreeLottery:
            return {"summon.results", Drawn<PlayFreeLotteryOperation>(operation).EntitiesReceived, true};
        case OperationType::PurchaseProductWithRandom:
            return RewardsOfPurchase(Drawn<PurchaseProductOperation>(operation), config);
        case OperationType::CollectTrainedHeroes:
            return {"training.results", Drawn<CollectTrainedHeroesOperation>(operation).HeroesReceived, true};
        case OperationType::CollectWeaponsmithTraining:
            return RewardsOfWeaponsmith(Drawn<CollectWeaponsmithTrainingOperation>(operation).EntitiesReceived);
        case OperationType::CollectBonusLotteryChestRewards:
            return {"missions.completed", Drawn<CollectBonusLotteryChestRewardsOperation>(operation).EntitiesReceived};
        case OperationType::CollectWantedMissionRewards:
            return {"missions.completed", Drawn<CollectWantedMissionRewardsOperation>(operation).EntitiesReceived};
        case OperationType::CollectQuestMissionRewards:
            return {"missions.completed", Drawn<CollectQuestMissionRewardsOperation>(operation).EntitiesReceived};
        case OperationType::CollectWarChest: return RewardsOfWarChest(Drawn<CollectWarChestOperation>(operation));
        case OperationType::ViewVideoAd: return RewardsOfAdvert(Drawn<ViewVideoAdOperation>(operation));
        case OperationType::CollectQuestLineProgressChest:
            return {.TitleKey = "quests.chest",
                    .Entities = Drawn<CollectQuestLineProgressChestOperation>(operation).EntitiesReceived,
                    .Chest = IconType::MasterworkChest};
        case OperationType::DisassembleWeapons:
            return {"roster.disassembly.completed", Drawn<DisassembleWeaponsOperation>(operation).EntitiesReceived};
        case OperationType::ClaimPiggyBankTrashBag:
            return {"piggybank.stash.trash.title", Drawn<ClaimPiggyBankTrashBagOperation>(operation).EntitiesReceived};
        case OperationType::ClaimChallengeSeasonAdditionalValorChests:
            return RewardsOfSeason(
                {Drawn<ClaimChallengeSeasonAdditionalValorChestsOperation>(operation).EntitiesReceived});
        case OperationType::ClaimChallengeSeasonMilestoneValorChest: {
            const auto& chest = Drawn<ClaimChallengeSeasonMilestoneValorChestOperation>(operation);
            return RewardsOfSeason({chest.FreeEntitiesReceived, chest.PremiumEntitiesReceived});
        }
        case OperationType::ClaimPreviousChallengeSeasonRewards: {
            const auto& season = Drawn<ClaimPreviousChallengeSeasonRewardsOperation>(operation);
            return RewardsOfSeason({season.FreeEntitiesReceived, season.PremiumEntitiesReceived, season.ChestRewards});
        }
        // A type without a case leaves a trace in the log and an empty record, so the player sees
        // nothing and no screen is marked dirty.
        default: Logging::LogWarning("Nobody tells what has come of " + NameOf(operation.OperationType())); return {};
    }
}

void ShowDrawnRewards(ActivityManager& manager, const PendingOperation& pending) {
    const Operation& operation = *dynamic_cast<const ContinueWithRandomPendingOperation&>(pending).Continuation;
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    // Has to come before RewardsOf, which has no case for this operation and would log a warning.
    if (const auto* const pick = dynamic_cast<const PickCasinoClassCardOperation*>(&operation)) {
        // As at the table: no more than a line.
        if (!IsBlankCard(*pick, progress)) manager.ShowLightweightNotification("casino.class_game.draw.claimed");
        return;
    }
    const DrawnRewards rewards = RewardsOf(operation, *progress.Config);
    if (rewards.Entities.empty()) return;
    // The card view takes the title and the entities alone; description, style and chest matter
    // just to the bundle dialog.
    if (rewards.Summoned) {
        manager.ShowSummonClaimView(rewards.TitleKey, rewards.Entities);
    } else {
        ShowCollectBundleItemsDialog(manager, rewards.TitleKey, rewards.Entities, {}, rewards.Description, true,
                                     rewards.Style, rewards.WarChest, false)
            .ComeFrom(rewards.Chest);
    }
    // They lie under the rewards now, and may list what has changed.
    manager.MarkHeroesAsDirty();
    manager.MarkWeaponsAsDirty();
    manager.MarkInventoryAsDirty();
}

void ShowWarOptOut(ActivityManager& manager, const PendingOperation&) {
    const TextKey message = "alliance.info.opted_out_from_war";
    // The inner lambda holds the manager by reference, so the manager has to outlive the dialog's
    // button.
    const auto openSettings = manager.CloseThen([&manager] { manager.StartAllianceActivity(TabType::AllianceWar); });
    ShowAllianceSimpleDialog(manager, message, {ButtonInfo("common.ok"), {"common.settings", openSettings}});
}

}  // namespace

// The handlers are local to this source file, so this registration is the one way to reach them
// from outside.
void AddPendingOutcomes() {
    ScreenTable::AddPendingOperation(PendingOperationType::ContinueWithRandom, ShowDrawnRewards);
    ScreenTable::AddPendingOperation(PendingOperationType::TriggerWarOptOut, ShowWarOptOut);
}

}  // namespace morvik
