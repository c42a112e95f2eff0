#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "core/json/model.h"

namespace morvik {

class ApplyMailOperation;
class DeleteMailOperation;
class GameProgress;
class Mail;
class ReadMailOperation;

// The player's mail. Every mail expires, also one that was not read or claimed.
class InboxState {
public:
    void Init(GameProgress& progress, bool firstTime);
    void CatchUp();

    int32_t UnreadMails() const;
    std::vector<std::shared_ptr<const Mail>> GetMails() const;  // in the order of their arrival
    int64_t GetMailExpirationTime(const Mail& mail) const;      // the seconds that are left

    // ---- for the rules ----

    // Stores a copy. Of two mails with one id the first stays.
    void AddMail(const Mail& mail);

    // A mail that is gone is passed over.
    void ReadMail(const ReadMailOperation& operation);
    void ApplyMail(const ApplyMailOperation& operation);
    void DeleteMail(const DeleteMailOperation& operation);

private:
    GameProgress* _progress = nullptr;
    IndexedDictionary<std::string, std::shared_ptr<Mail>> _inbox;

    MODEL(InboxState)
};

}  // namespace morvik
