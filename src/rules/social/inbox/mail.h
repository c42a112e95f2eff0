/*
 * Defines the mails of the inbox as a small class family. Mail holds what they share, and its
 * virtual methods let the inbox ask for the type, ask whether anything is left to claim, and claim
 * it without knowing the class. Text mails have nothing to claim, whereas donations remember
 * whether they were claimed.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/common/entity.h"

namespace morvik {

class GameProgress;

MORVIK_ENUM(MailType, Text, Donation, AllianceGift, Helpshift, AlliancePrivateTemplateMessage)

class Mail {
public:
    Mail() = default;
    Mail(std::string id, int64_t serverTime, std::string title, std::string body);
    virtual ~Mail() = default;

    std::string Id;
    int64_t ServerTime = 0;  // when it was sent
    std::string Title;       // a text key or a text, like the body
    std::string Body;
    bool Read = false;

    // The enum needs its namespace here, because inside the class the plain name means this
    // method.
    virtual morvik::MailType MailType() const = 0;
    virtual bool Applied() const = 0;  // nothing is left to claim
    // Does nothing by default, so the inbox can call it on any mail; DonationMail overrides it.
    virtual void Apply(GameProgress&) {}

    POLYMORPHIC_MODEL(Mail)
};

class TextMail : public Mail {
public:
    TextMail() = default;
    TextMail(std::string id, int64_t serverTime, std::string title, std::string body,
             std::optional<std::string> link = {}, std::optional<std::string> replyTo = {});

    std::optional<std::string> Link;
    std::optional<std::string> ReplyTo;  // an e-mail address

    morvik::MailType MailType() const override { return MailType::Text; }
    // There is never anything to claim, so a text counts as applied from the start.
    bool Applied() const override { return true; }

    POLYMORPHIC_MODEL(TextMail, Mail)
};

// Behaves like a text, but its own type gives it a separate lifetime in the inbox, taken from the
// alliance configuration.
class AlliancePrivateTemplateMessage : public TextMail {
public:
    AlliancePrivateTemplateMessage() = default;
    AlliancePrivateTemplateMessage(std::string id, int64_t serverTime, std::string title, std::string body,
                                   std::string senderName, std::string allianceName);

    std::string SenderName;
    std::string AllianceName;

    morvik::MailType MailType() const override { return MailType::AlliancePrivateTemplateMessage; }

    POLYMORPHIC_MODEL(AlliancePrivateTemplateMessage, TextMail)
};

// Carries rewards, which are claimed once.
class DonationMail : public Mail {
public:
    DonationMail() = default;
    DonationMail(std::string id, int64_t serverTime, std::string title, std::string body,
                 std::vector<EntityIdWithAmount> donations, bool fullyUpgradedHeroes = false,
                 std::optional<std::string> link = {});

    std::vector<EntityIdWithAmount> Donations;
    // Handed to the shop together with the donations when the mail is claimed.
    bool FullyUpgradedHeroes = false;
    std::optional<std::string> Link;

    morvik::MailType MailType() const override { return MailType::Donation; }
    bool Applied() const override { return _applied; }
    // May run only once: it asserts that the mail is not yet applied.
    void Apply(GameProgress& progress) override;

private:
    // Private, so code outside can read it through Applied but can't set it.
    bool _applied = false;

    POLYMORPHIC_MODEL(DonationMail, Mail)
};

// Is claimed just like any donation; only the type and the sender's name are added.
class AllianceGiftMail : public DonationMail {
public:
    AllianceGiftMail() = default;
    AllianceGiftMail(std::string id, int64_t serverTime, std::string title, std::string body,
                     std::vector<EntityIdWithAmount> donations, std::string senderName);

    std::string SenderName;

    morvik::MailType MailType() const override { return MailType::AllianceGift; }

    POLYMORPHIC_MODEL(AllianceGiftMail, DonationMail)
};

// The inbox screen's entry for unread answers of the support desk; never stored or sent.
class HelpshiftSupportMail : public Mail {
public:
    HelpshiftSupportMail();

    morvik::MailType MailType() const override { return MailType::Helpshift; }
    // Stays false even after Apply, which here is the empty one of Mail.
    bool Applied() const override { return false; }
};

}  // namespace morvik
