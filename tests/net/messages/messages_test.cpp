/*
 * Checks how messages turn into JSON and back: the frame field selects the class, unset optional
 * fields may be missing, and the operations inside an update keep their own classes. Each test
 * calls RegisterMessages before it reads through a pointer to a base class, so that call has to
 * bear being repeated within one process.
 */
#include "net/messages/messages.h"

#include <gtest/gtest.h>

#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "net/messages/progress_messages.h"
#include "net/messages/session_messages.h"
#include "rules/state/root_operations.h"

namespace morvik {
namespace {

TEST(Messages, FrameSelectsTheClass) {
    RegisterMessages();
    LoginRequest login;
    login.AuthToken = "secret";
    const JsonNode json = JsonHandler::Write(login);
    EXPECT_EQ(json.GetField("frame").Str(), "LoginRequest");
    // An unset optional leaves no field at all, not even a null.
    EXPECT_EQ(json.FindField("isNewSession"), nullptr);
    EXPECT_EQ(json.FindField("preLoginEvents"), nullptr);
    // The printed form must not contain the token, although the JSON has to carry it.
    EXPECT_EQ(login.ToString().find("secret"), std::string::npos);

    const auto read = JsonHandler::Read<std::shared_ptr<ClientToServerMessage>>(json);
    // Stops the test if another class was created, so the static_cast below is only reached with a
    // LoginRequest.
    ASSERT_NE(dynamic_cast<LoginRequest*>(read.get()), nullptr);
    EXPECT_EQ(static_cast<LoginRequest&>(*read).AuthToken, "secret");
    // The frame names a message of the other direction, so reading it as a server message has to
    // throw.
    EXPECT_THROW(JsonHandler::Read<std::shared_ptr<ServerToClientMessage>>(json), JsonException);
}

// As a server that tells no more than it must writes them.
TEST(Messages, AnswersMayLeaveOutWhatIsOptional) {
    RegisterMessages();
    constexpr const char* Switches =
        R"({"embargoed": false, "globalChatDisabled": false, "underCaliforniaConsumerPrivacyAct": false,
            "underGdpr": false, "underTcf": false, "underUkAgeGate": false, "miniGameSupported": false})";
    // Each entry starts with the value of the frame field and lacks the opening of its object,
    // which is added below. The entry for SocialLoginResponse thus becomes {"frame":
    // "SocialLoginResponse", "result": "Linked"}.
    for (const std::string& answer : {
             R"("LoginResponse", "serverTime": 1, "playerId": "7", "nextWarStartTime": 0, "connectionBasedConfig": )" +
                 std::string(Switches),
             std::string(R"("ErrorResponse", "code": "server.error")"),
             std::string(R"("PlayerBannedResponse", "playerId": "7", "reasonKey": "server.banned")"),
             std::string(R"("CheckNameResponse", "name": "Ann", "error": null)"),
             std::string(R"("SocialLoginResponse", "result": "Linked")"),
             std::string(R"("GenerateTransferCodeResponse")"),
             std::string(R"("ApplyTransferCodeResponse", "applySucceeded": false)"),
             std::string(R"("ConfirmTransferResponse", "transferSucceeded": true)"),
             std::string(R"("TrackAppsFlyerResponse", "playerPrefsKey": "key")"),
             std::string(R"("GetHexMapPlayerInfoResponse", "playerId": "7", "sameVersion": true)"),
             std::string(R"("RecentActivityResponse", "entries": [], "previousOldestReceivedEntryEpochTs": 0)"),
             std::string(R"("GetActiveQuestsResponse", "activeQuestLines": [])"),
             std::string(R"("GetAlliancesResponse", "alliances": [])"),
             std::string(R"("UpdateAllianceDataNotification")"),
             std::string(R"("ShowLightweightNotification", "key": "common.ok", "params": null)"),
             std::string(R"("UpdateProgressOkResponse", "results": [{"id": "OpponentDataResponse", "status": "Ok"},
                            {"id": "WarOpponentResponse"}, {"id": "HexMapActionResponse"}])"),
         }) {
        const JsonNode json = ParseJson("{\"frame\": " + answer + "}");
        // Only the absence of an exception is checked, not the values read; the answer is printed
        // to tell which entry failed.
        EXPECT_NO_THROW(JsonHandler::Read<std::shared_ptr<ServerToClientMessage>>(json)) << answer;
    }
}

TEST(Messages, UpdateCarriesOperationsOfAnyClass) {
    RegisterMessages();
    UpdateProgressRequest update;
    update.Operations = {std::make_shared<ConfigUpdatedOperation>(5), std::make_shared<DonateOperation>()};
    // The operations are listed by name without the ending "Operation", in the order they were
    // added.
    EXPECT_EQ(update.ToString(), "UpdateProgressRequest, BaseVersion: 0, Operations: [ConfigUpdated, Donate]");
    const auto read = JsonHandler::Read<std::shared_ptr<ClientToServerMessage>>(JsonHandler::Write(update));
    // The reference points into the message that read owns, so read must stay alive while it is
    // used.
    const auto& operations = static_cast<UpdateProgressRequest&>(*read).Operations;
    ASSERT_EQ(operations.size(), 2u);
    // The cast relies on the order being kept: the first operation written has to be the first one
    // read.
    EXPECT_EQ(static_cast<ConfigUpdatedOperation&>(*operations[0]).ConfigId, 5);
}

}  // namespace
}  // namespace morvik
