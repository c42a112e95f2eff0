#pragma once

#include "core/json/json_node.h"
#include "core/support/event.h"
#include "engine/services/stand_in.h"

namespace morvik::engine {

// Help pages and conversations with the people of the support. Configurations are objects, as the service wants them.
class SupportService {
public:
    virtual ~SupportService() = default;

    virtual void Install(std::string_view platformId, std::string_view domain, const JsonNode& configuration) = 0;
    virtual void SetLanguage(std::string_view locale) = 0;
    virtual void Login(std::string_view userId, std::string_view userName) = 0;
    virtual void Logout() = 0;
    virtual void RegisterPushToken(std::string_view token) = 0;
    virtual void RequestUnreadCount() = 0;  // answered by the event "receivedUnreadMessageCount" with "count"

    virtual void ShowHelp(const JsonNode& configuration) = 0;
    virtual void ShowPage(std::string_view page, const JsonNode& configuration) = 0;
    virtual void ShowSection(std::string_view section, const JsonNode& configuration) = 0;
    virtual void ShowConversation() = 0;

    Event<std::string, JsonNode> EventReceived;  // name, data
    Event<std::string> AuthenticationFailed;     // reason
};

class SupportStandIn final : public SupportService, public StandIn {
public:
    int32_t UnreadCount = 0;
    JsonNode Configuration;  // of the screen that was opened last

    SupportStandIn() : StandIn("Support") {}
    // Only the domain is recorded; Configuration is left alone, as it belongs to the screens.
    void Install(std::string_view, std::string_view domain, const JsonNode&) override { Record("Install", domain); }
    void SetLanguage(std::string_view locale) override { Record("SetLanguage", locale); }
    void Login(std::string_view userId, std::string_view userName) override { Record("Login", userId, userName); }
    void Logout() override { Record("Logout"); }
    void RegisterPushToken(std::string_view token) override { Record("RegisterPushToken", token); }
    void RequestUnreadCount() override;
    // There is no page or section to name, so the place is empty.
    void ShowHelp(const JsonNode& configuration) override { Show("ShowHelp", "", configuration); }
    void ShowPage(std::string_view page, const JsonNode& configuration) override {
        Show("ShowPage", page, configuration);
    }
    void ShowSection(std::string_view section, const JsonNode& configuration) override {
        Show("ShowSection", section, configuration);
    }
    // Takes no configuration, so Configuration keeps that of the screen before.
    void ShowConversation() override {
        Record("ShowConversation");
        Tell("options.phone.support");
    }

private:
    // Shared by the three screens that take a configuration. It is stored last, so whatever runs
    // inside Tell still finds the earlier one.
    void Show(const char* call, std::string_view place, const JsonNode& configuration) {
        Record(call, place);
        Tell("options.phone.help");
        Configuration = configuration;
    }
};

}  // namespace morvik::engine
