/*
 * Builds the kinds of mail, lists their members for JSON and carries out the claim of a donation.
 * Derived constructors pass the common parts up to Mail and keep only their own. A claim runs from
 * the inbox into DonationMail::Apply, which lets the shop hand over the donations and then marks
 * the mail as applied.
 */
#include "rules/social/inbox/mail.h"

#include "rules/common/glh.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"

namespace morvik {

// The type tag tells the reader which concrete class to create.
MODEL_MEMBERS(Mail) = {TYPE_TAG(MailType), MEMBER(Id), MEMBER(ServerTime), MEMBER(Title), MEMBER(Body), MEMBER(Read)};
MODEL_MEMBERS(TextMail) = {MEMBER(Link, Optional), MEMBER(ReplyTo, Optional)};
MODEL_MEMBERS(AlliancePrivateTemplateMessage) = {MEMBER(SenderName), MEMBER(AllianceName)};
// The applied mark is stored with the mail, so a claim is still remembered after loading.
MODEL_MEMBERS(DonationMail) = {
    MEMBER(_applied),
    MEMBER(Donations),
    MEMBER(FullyUpgradedHeroes, Optional),
    MEMBER(Link, Optional),
};
MODEL_MEMBERS(AllianceGiftMail) = {MEMBER(SenderName)};

Mail::Mail(std::string id, int64_t serverTime, std::string title, std::string body)
    : Id(std::move(id)), ServerTime(serverTime), Title(std::move(title)), Body(std::move(body)) {}

TextMail::TextMail(std::string id, int64_t serverTime, std::string title, std::string body,
                   std::optional<std::string> link, std::optional<std::string> replyTo)
    : Mail(std::move(id), serverTime, std::move(title), std::move(body)),
      Link(std::move(link)),
      ReplyTo(std::move(replyTo)) {}

// No link or reply address is passed, so both stay empty.
AlliancePrivateTemplateMessage::AlliancePrivateTemplateMessage(std::string id, int64_t serverTime, std::string title,
                                                               std::string body, std::string senderName,
                                                               std::string allianceName)
    : TextMail(std::move(id), serverTime, std::move(title), std::move(body)),
      SenderName(std::move(senderName)),
      AllianceName(std::move(allianceName)) {}

DonationMail::DonationMail(std::string id, int64_t serverTime, std::string title, std::string body,
                           std::vector<EntityIdWithAmount> donations, bool fullyUpgradedHeroes,
                           std::optional<std::string> link)
    : Mail(std::move(id), serverTime, std::move(title), std::move(body)),
      Donations(std::move(donations)),
      FullyUpgradedHeroes(fullyUpgradedHeroes),
      Link(std::move(link)) {}

void DonationMail::Apply(GameProgress& progress) {
    // A second claim is an error and not a silent no-op, so callers should check Applied first.
    GLH::Assert(!_applied);
    progress.Shop->DonateEntities(Donations, nullptr, nullptr, FullyUpgradedHeroes);
    // Set only after the shop has finished: if the donation throws, the mail remains unclaimed.
    _applied = true;
}

// Leaves the defaults of DonationMail in place: no link, and heroes not fully upgraded.
AllianceGiftMail::AllianceGiftMail(std::string id, int64_t serverTime, std::string title, std::string body,
                                   std::vector<EntityIdWithAmount> donations, std::string senderName)
    : DonationMail(std::move(id), serverTime, std::move(title), std::move(body), std::move(donations)),
      SenderName(std::move(senderName)) {}

// The id is fixed, and the title and body are text keys. The time is that of construction, so each
// new entry looks freshly sent.
HelpshiftSupportMail::HelpshiftSupportMail()
    : Mail("helpshift", GLH::ServerTimeSeconds(), "helpshift.mail.title", "helpshift.mail.body") {}

}  // namespace morvik
