/*
 * Turns what players do and get into alliance news, presence notices and gift mails.
 * AddAllianceNews hooks into logins, logouts and finished operations, and the events that an
 * operation has caused decide what is announced. Gifts go out through SendAllianceMail, which
 * refuses when the inbox is full; they then wait in the player's WaitingGifts note until a login
 * finds room.
 */
#include <algorithm>
#include <limits>

#include "net/messages/alliance_messages.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_events.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/social/profile/profile_operations.h"
#include "rules/state/game_progress.h"
#include "server/alliance/alliance_life.h"
#include "server/alliance/alliances.h"
#include "server/credentials.h"
#include "server/public_data.h"
#include "server/server_tables.h"

namespace morvik {

// Gifts that found no room, merged into one. Of several senders just the last is kept, since the
// mail names one.
class WaitingGifts {
public:
    std::vector<EntityIdWithAmount> Contents;
    std::string LastSender;

    MODEL(WaitingGifts)
};
MODEL_MEMBERS(WaitingGifts) = {MEMBER(Contents), MEMBER(LastSender)};

namespace {

// Rarity 3 is not announced, 4 counts as epic, and 5 or more as legendary.
constexpr int32_t EpicRarity = 4, LegendaryRarity = 5;

// Serves both coming and going: it reads player.Online, which therefore must be up to date before
// the hooks run.
void TellFellowsOfPresence(World& world, ServerPlayer& player) {
    const Alliances alliances(world);
    const AllianceRecord* alliance = alliances.Of(player);
    if (!alliance) return;
    AlliancePlayerOnlineNotification push;
    push.PlayerId = player.PlayerId;
    push.Online = player.Online;
    for (const ServerPlayer* fellow : alliances.PlayersOf(*alliance)) {
        if (fellow != &player) world.Notify(*fellow, push);
    }
}

void AnnounceOf(OperationCall& call, const char* type, std::string parameter) {
    Alliances alliances(call.World);
    if (AllianceRecord* alliance = alliances.Of(call.Player))
        alliances.Announce(*alliance, type, &call.Player, nullptr, {std::move(parameter)});
}

void AnnounceHero(OperationCall& call, const HeroAddedEvent& added) {
    // A hero without a source is not announced, however rare.
    if (!added.Source) return;
    const int32_t rarity = call.World.Rules()->Battle->GetHeroConfig(added.HeroDefinition.Id).GetRarity();
    if (rarity < EpicRarity) return;
    AnnounceOf(
        call, rarity < LegendaryRarity ? AllianceEventType::HeroReceivedEpic : AllianceEventType::HeroReceivedLegendary,
        added.HeroDefinition.Id);
}

// A state has to fit into one frame, whatever his fellows send him: much of it is his own already.
bool HasRoomForMail(World& world, ServerPlayer& player) {
    constexpr size_t MostMails = 100;
    // Pushed mails are not in the inbox yet, so they are counted as well; otherwise a burst of
    // them would pass the limit. With 97 in the inbox and 2 on their way one more fits, and with 3
    // none does.
    const auto onTheirWay = std::ranges::count_if(player.PendingOperations, [](const auto& pending) {
        return pending->OperationType() == PendingOperationType::IncomingMail;
    });
    return world.StateOf(player).Inbox->GetMails().size() + static_cast<size_t>(onTheirWay) < MostMails;
}

// Somebody has paid for a gift, so one that finds no room waits: all such gifts come as one, at a login when there is.
void SendGift(World& world, ServerPlayer& player, const std::vector<EntityIdWithAmount>& gift,
              const std::string& sender) {
    if (SendAllianceMail(world, player,
                         std::make_shared<AllianceGiftMail>("", world.Now(), "alliance.gift.title",
                                                            "alliance.gift.body", gift, sender)))
        return;
    auto waiting = world.NoteOf<WaitingGifts>(player);
    waiting.LastSender = sender;
    for (const EntityIdWithAmount& part : gift) {
        const auto like = std::ranges::find_if(waiting.Contents, [&](const EntityIdWithAmount& other) {
            return other.Type == part.Type && other.Id == part.Id;
        });
        if (like == waiting.Contents.end()) {
            waiting.Contents.push_back(part);
        } else {
            // Stops at the highest int32_t instead of overflowing: 2147483000 and 1000 more give
            // 2147483647, as only 647 are added.
            like->Amount += std::min(part.Amount, std::numeric_limits<int32_t>::max() - like->Amount);
        }
    }
    world.SetNote(player, waiting);
}

void SendWaitingGifts(World& world, ServerPlayer& player) {
    const auto waiting = world.NoteOf<WaitingGifts>(player);
    if (waiting.Contents.empty() || !HasRoomForMail(world, player)) return;
    // Emptied before sending, because SendGift puts the contents back into the note if it finds no
    // room. Emptied afterwards, they would be lost, and left in place, they would be doubled.
    world.SetNote(player, WaitingGifts());
    SendGift(world, player, waiting.Contents, waiting.LastSender);
}

void ShareGift(OperationCall& call, const std::string& productId) {
    const ShopConfiguration& shop = *call.World.Rules()->Shop;
    const auto* product = shop.Products.TryGetValue(productId);
    const auto* offer = product ? dynamic_cast<const OfferProductDefinition*>(product->get()) : nullptr;
    // Products that are no offers, or that hold no gift for the alliance, end here.
    if (!offer || IsNullOrEmpty(offer->AllianceGiftCustomContentId)) return;
    const Alliances alliances(call.World);
    const std::vector<EntityIdWithAmount>& gift = shop.GetCustomContents(*offer->AllianceGiftCustomContentId);
    const std::string sender = PlayerDataOf(call.World, call.Player).Name;
    const AllianceRecord* alliance = alliances.Of(call.Player);
    if (!alliance) return SendGift(call.World, call.Player, gift, sender);  // he was promised it, too
    // The buyer is among the members and gets it, too. The gift is not divided: each receives the
    // full contents in a mail of his own.
    for (ServerPlayer* member : alliances.PlayersOf(*alliance)) SendGift(call.World, *member, gift, sender);
    AnnounceOf(call, AllianceEventType::AllianceGift, productId);
}

}  // namespace

bool SendAllianceMail(World& world, ServerPlayer& player, std::shared_ptr<Mail> mail) {
    // Reported as delivered, or gifts for made-up players would pile up in their notes.
    if (player.IsMadeUp()) return true;
    if (!HasRoomForMail(world, player)) return false;
    // Written into the mail itself, so each receiver needs an object of his own; a shared one
    // would have its id overwritten.
    mail->Id = "alliance_" + NewSecret();
    world.Push(player, std::make_shared<IncomingMailPendingOperation>("", std::move(mail)));
    return true;
}

void AddAllianceNews(ServerTables& tables) {
    tables.OnOnline.push_back([](World& world, ServerPlayer& player) { Alliances(world).PushDataAndFeed(player); });
    tables.OnOnline.push_back(TellFellowsOfPresence);
    tables.OnOnline.push_back(SendWaitingGifts);
    tables.OnOffline.push_back(TellFellowsOfPresence);
    // Done for any member who takes a new name, without asking whether he is the leader.
    tables.OnOperation<UpdateProfileNameOperation>([](OperationCall& call, const auto&) {
        const Alliances alliances(call.World);
        // Its data tell the leader's name.
        if (const AllianceRecord* alliance = alliances.Of(call.Player)) alliances.PushData(*alliance);
    });
    tables.AfterOperation.push_back([](OperationCall& call, const Operation&) {
        // One operation can cause several events, and each is looked at on its own, so a purchase
        // that brings a hero and a shared gift leads to news about both.
        for (const auto& change : call.Changes) {
            if (const auto* levelUp = dynamic_cast<const LevelUpEvent*>(change.get()))
                AnnounceOf(call, AllianceEventType::LevelUp, std::to_string(levelUp->XpLevel));
            if (const auto* hero = dynamic_cast<const HeroAddedEvent*>(change.get())) AnnounceHero(call, *hero);
            if (const auto* package = dynamic_cast<const ShopPackageReceivedEvent*>(change.get()))
                ShareGift(call, package->ProductId);
        }
    });
}

}  // namespace morvik
