#include <filesystem>
#include <optional>

#include "core/support/errors.h"
#include "core/support/files.h"
#include "core/support/logging.h"
#include "net/messages/session_messages.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "rules/state/game_progress.h"
#include "rules/state/table_limits.h"
#include "server/each_apart.h"
#include "server/game_server.h"
#include "server/server_tables.h"

namespace morvik {

namespace {

std::shared_ptr<const LogicConfiguration> RulesIn(const ClientConfigAndId& configuration) {
    const std::shared_ptr<const ClientConfig> config = configuration.Apply();
    return {config, &config->Logic};
}

std::string PathOf(const GameServerSettings& settings, int32_t configId) {
    return settings.PlayersFolder + "/configurations/" + std::to_string(static_cast<uint32_t>(configId));
}

// What keeps him from playing by these rules, if anything does.
std::optional<std::string> LossOf(World& world, ServerPlayer& player, const LogicConfiguration& rules) {
    try {
        RequireWithinTables(world.StateOf(player), rules);
        return std::nullopt;
    } catch (const Exception& error) {
        return error.Message();
    }
}

}  // namespace

// Each one is kept for good: a client that was away comes back with operations that it applied under an older one.
void World::UseConfiguration(ClientConfigAndId configuration) {
    const int32_t id = configuration.ConfigId();
    std::shared_ptr<const LogicConfiguration> rules = RulesIn(configuration);
    const std::string path = PathOf(_settings, id);
    try {
        if (!std::filesystem::exists(path)) WriteBinary(configuration, path, true);
    } catch (const InputOutputException& error) {
        Logging::LogException("The configuration cannot be kept for later", error);
    }
    _rules.SetItem(id, rules);
    _newestRules = std::move(rules);
    _configuration = std::move(configuration);
}

void GameServer::UseConfiguration(ClientConfigAndId configuration) {
    const ClientConfigAndId previous = _world._configuration;
    _world.UseConfiguration(std::move(configuration));
    EachApart(_world._tables.OnNewRules, [&](const auto& follow) { follow(_world); });
    for (Client* client : _clients) {
        if (client->_player) SendConfiguration(*client, previous);
    }
}

// Whoever owns what new rules lack, or stands above their tables, would be locked out; a made-up player who does could
// not be raided. Some of those may have lost something already, while the server was off.
void GameServer::RefuseLosses(const ClientConfigAndId& configuration) {
    const std::shared_ptr<const LogicConfiguration> rules = RulesIn(configuration);
    for (const auto& player : std::vector(_world.Players())) {
        const std::optional<std::string> loss = LossOf(_world, *player, *rules);
        if (!loss || LossOf(_world, *player, *_world.Rules())) continue;
        throw ArgumentException("A player could not go on, and nothing has changed: " + *loss);
    }
}

void GameServer::SendConfiguration(Client& client, const ClientConfigAndId& clientIds) const {
    const auto parts = _world._configuration.Diff(clientIds);
    int32_t remaining = parts.Count();
    for (const ClientConfigAndId& part : parts.Values()) {
        ConfigChangedNotification notification;
        notification.Config = part;
        notification.RemainingNotifications = --remaining;
        Send(client, notification);
    }
}

// None for an id that was never in use here.
std::shared_ptr<const LogicConfiguration> World::RulesOf(int32_t configId) {
    if (const auto* known = _rules.TryGetValue(configId)) return *known;
    const std::string path = PathOf(_settings, configId);
    if (!std::filesystem::exists(path)) return nullptr;
    try {
        return _rules.Add(configId, RulesIn(WithHouseRules(ReadCompressedBinary(path))));
    } catch (const InputOutputException& error) {
        Logging::LogException("An earlier configuration cannot be read", error);
        return nullptr;
    } catch (const Exception& error) {
        Logging::LogException("An earlier configuration cannot be used. It is kept as " + PutAside(path), error);
        return nullptr;
    }
}

bool World::LeaveLostRules(GameProgress& state) {
    if (RulesOf(state.ConfigId)) return false;
    state.ConfigId = _configuration.ConfigId();
    return true;
}

}  // namespace morvik
