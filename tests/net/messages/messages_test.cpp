#include "net/messages/messages.h"

#include <gtest/gtest.h>

#include "core/json/json_handler.h"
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
    EXPECT_EQ(json.FindField("isNewSession"), nullptr);
    EXPECT_EQ(json.FindField("preLoginEvents"), nullptr);
    EXPECT_EQ(login.ToString().find("secret"), std::string::npos);

    const auto read = JsonHandler::Read<std::shared_ptr<ClientToServerMessage>>(json);
    ASSERT_NE(dynamic_cast<LoginRequest*>(read.get()), nullptr);
    EXPECT_EQ(static_cast<LoginRequest&>(*read).AuthToken, "secret");
    EXPECT_THROW(JsonHandler::Read<std::shared_ptr<ServerToClientMessage>>(json), JsonException);
}

TEST(Messages, UpdateCarriesOperationsOfAnyClass) {
    RegisterMessages();
    UpdateProgressRequest update;
    update.Operations = {std::make_shared<ConfigUpdatedOperation>(5), std::make_shared<DonateOperation>()};
    EXPECT_EQ(update.ToString(), "UpdateProgressRequest, BaseVersion: 0, Operations: [ConfigUpdated, Donate]");
    const auto read = JsonHandler::Read<std::shared_ptr<ClientToServerMessage>>(JsonHandler::Write(update));
    const auto& operations = static_cast<UpdateProgressRequest&>(*read).Operations;
    ASSERT_EQ(operations.size(), 2u);
    EXPECT_EQ(static_cast<ConfigUpdatedOperation&>(*operations[0]).ConfigId, 5);
}

}  // namespace
}  // namespace morvik
