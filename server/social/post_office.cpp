/*
 * Makes mails and pushes them to players as pending operations. There are two ways in: a hook
 * after each operation, which looks for level-ups, and the command "mail", which writes to
 * everybody online. Both end in PostMail, which completes the mail before it goes out.
 */
#include "core/support/errors.h"
#include "rules/common/entity.h"
#include "rules/model/level/progression_state.h"
#include "rules/social/inbox/inbox_operations.h"
#include "rules/social/inbox/mail.h"
#include "rules/state/operation.h"
#include "server/credentials.h"
#include "server/player_store.h"
#include "server/server_tables.h"
#include "server/world.h"

// The mail that headquarters sends.

namespace morvik {

namespace {

constexpr int32_t LevelsBetweenGifts = 5;

// The makers below leave the id empty and the time at 0, and both are filled in here. Since this
// writes into the mail itself, each call needs a mail of its own.
void PostMail(World& world, ServerPlayer& player, std::shared_ptr<Mail> mail) {
    mail->Id = "post_" + NewSecret();
    mail->ServerTime = world.Now();
    world.Push(player, std::make_shared<IncomingMailPendingOperation>("", std::move(mail)));
}

std::shared_ptr<Mail> MakeGiftMail() {
    std::vector<EntityIdWithAmount> gift{{EntityType::Gold, {}, 20},
                                         {EntityType::Item, "lottery_basic", 1},
                                         {EntityType::Item, "refill_energy_pve_full", 1}};
    return std::make_shared<DonationMail>("", 0, "mail.gift.title", "mail.gift.body", std::move(gift));
}

void SendLevelGifts(OperationCall& call, const Operation&) {
    if (call.Player.IsMadeUp()) return;
    // Each level-up event is judged by itself: events for levels 9, 10 and 11 in one operation
    // bring one gift, for 10 % 5 == 0.
    for (const auto& change : call.Changes) {
        const auto* levelUp = dynamic_cast<const LevelUpEvent*>(change.get());
        if (levelUp && levelUp->XpLevel % LevelsBetweenGifts == 0) PostMail(call.World, call.Player, MakeGiftMail());
    }
}

std::shared_ptr<Mail> MakeOrderedMail(const std::vector<std::string>& words) {
    const std::string kind = words.empty() ? "" : words[0];
    if (kind == "gift") return MakeGiftMail();
    if (kind == "news")
        return std::make_shared<TextMail>("", 0, "mail.news.title", "mail.news.body", "https://morvik.example/news");
    // The kind itself is counted, so a text needs at least three words: "text", the title and one
    // word of the body.
    if (kind != "text" || words.size() < 3)
        throw ArgumentException("A gift, news, or a text with its title and words?");
    std::string body = words[2];
    // The title is a single word, and the rest is joined again with single spaces: "text Hello see
    // you soon" has the title "Hello" and the body "see you soon".
    for (size_t i = 3; i < words.size(); i++) body += " " + words[i];
    return std::make_shared<TextMail>("", 0, words[1], body, std::nullopt, "hello@morvik.example");
}

std::string RunMailCommand(World& world, const std::vector<std::string>& words) {
    std::string answer = "Nobody is logged in";
    for (const auto& player : world.Players()) {
        if (!player->Online) continue;
        // Made anew for each player, because PostMail writes the id into it. Words that make no
        // mail throw here at the first player online, before anything is pushed.
        PostMail(world, *player, MakeOrderedMail(words));
        answer = "Sent";
    }
    return answer;
}

}  // namespace

void AddPostOffice(ServerTables& tables) {
    tables.AfterOperation.push_back(SendLevelGifts);
    tables.Commands.push_back(
        {"mail", "gift | news | text TITLE WORD ...", "writes to all who are logged in", RunMailCommand});
}

}  // namespace morvik
