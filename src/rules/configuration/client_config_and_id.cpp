/*
 * Keeps the configuration as six JSON parts with a hash for each, and turns them into a
 * ClientConfig when asked. Access by part goes through MembersOf, on which merging, splitting and
 * comparing build. DescribedParts maps the raw trees to the rule classes: CalculateIds hashes what
 * comes out of it, and Assemble builds the configuration from it. Apply needs all six parts, and
 * the hashes have no say in what it builds.
 */
#include "rules/configuration/client_config_and_id.h"

#include "core/json/hasher.h"
#include "core/json/json_handler.h"
#include "core/json/json_text.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/client_config.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/state/operation_rules.h"

namespace morvik {

MODEL_MEMBERS(ClientConfigAndId) = {
    MEMBER(LanguageOverridesConfig, Optional),
    MEMBER(LanguageOverridesConfigId, Optional),
    MEMBER(BattleConfig, Optional),
    MEMBER(BattleConfigId, Optional),
    MEMBER(ShopConfig, Optional),
    MEMBER(ShopConfigId, Optional),
    MEMBER(MapConfig, Optional),
    MEMBER(MapConfigId, Optional),
    MEMBER(QuestsConfig, Optional),
    MEMBER(QuestsConfigId, Optional),
    MEMBER(OtherConfig, Optional),
    MEMBER(OtherConfigId, Optional),
};

namespace {

struct PartMembers {
    JsonNode ClientConfigAndId::*Part;
    int32_t ClientConfigAndId::*Hash;
};

const PartMembers& MembersOf(ConfigPartId partId) {
    using Record = ClientConfigAndId;
    // The part's number chooses the row, so the rows must stand in the order of ConfigPartId: shop
    // is 2 and takes the third.
    static constexpr std::array<PartMembers, 6> Members = {{
        {&Record::LanguageOverridesConfig, &Record::LanguageOverridesConfigId},
        {&Record::BattleConfig, &Record::BattleConfigId},
        {&Record::ShopConfig, &Record::ShopConfigId},
        {&Record::MapConfig, &Record::MapConfigId},
        {&Record::QuestsConfig, &Record::QuestsConfigId},
        {&Record::OtherConfig, &Record::OtherConfigId},
    }};
    // A negative number turns into a huge size_t, so the one comparison refuses it too.
    const auto index = static_cast<size_t>(partId);
    if (index >= Members.size()) throw GameLogicException("Unhandled partId " + NameOf(partId));
    return Members[index];
}

// The parts as this build understands them.
class DescribedParts {
public:
    decltype(ClientConfig::LanguageOverrides) LanguageOverridesConfig;
    std::shared_ptr<BattleConfiguration> BattleConfig;
    std::shared_ptr<ShopConfiguration> ShopConfig;
    std::shared_ptr<MapConfiguration> MapConfig;
    std::shared_ptr<QuestsConfiguration> QuestsConfig;
    std::shared_ptr<ClientConfig> OtherConfig;

    explicit DescribedParts(const ClientConfigAndId& parts) {
        RegisterRules();
        JsonNode json = JsonNode::Object();
        for (const ConfigPartId part : ClientConfigAndId::AllPartIds) {
            // The name plus "Config" must be the key of a member here: battle goes through
            // "battleConfig" into BattleConfig.
            json.AddField(NameOf(part) + "Config", parts.GetPart(part));
        }
        JsonHandler::ReadInto(*this, json);
    }

    MODEL(DescribedParts)
};

// Optional, since CalculateIds reads records that hold a single part.
MODEL_MEMBERS(DescribedParts) = {
    MEMBER(LanguageOverridesConfig, Optional),
    MEMBER(BattleConfig, Optional),
    MEMBER(ShopConfig, Optional),
    MEMBER(MapConfig, Optional),
    MEMBER(QuestsConfig, Optional),
    MEMBER(OtherConfig, Optional),
};

}  // namespace

const JsonNode& ClientConfigAndId::GetPart(ConfigPartId partId) const { return this->*MembersOf(partId).Part; }
void ClientConfigAndId::SetPart(ConfigPartId partId, JsonNode part) { this->*MembersOf(partId).Part = std::move(part); }
int32_t ClientConfigAndId::GetPartHash(ConfigPartId partId) const { return this->*MembersOf(partId).Hash; }
void ClientConfigAndId::SetPartHash(ConfigPartId partId, int32_t hash) { this->*MembersOf(partId).Hash = hash; }

// An XOR, so the order of the parts has no effect: 6 and 3 give 5. A result of 0 would be
// UnknownConfigId and becomes 1.
int32_t ClientConfigAndId::ConfigId() const {
    int32_t id = 0;
    for (const ConfigPartId part : AllPartIds) id ^= GetPartHash(part);
    return id == UnknownConfigId ? 1 : id;
}

bool ClientConfigAndId::IsComplete() const {
    return std::all_of(AllPartIds.begin(), AllPartIds.end(),
                       [this](ConfigPartId part) { return !GetPart(part).IsNull(); });
}

void ClientConfigAndId::Merge(const ClientConfigAndId& other) {
    for (const ConfigPartId part : AllPartIds) {
        // Part and hash are taken over together or not at all, so a record from GetIdsOnly changes
        // nothing here.
        if (other.GetPart(part).IsNull()) continue;
        SetPart(part, other.GetPart(part));
        SetPartHash(part, other.GetPartHash(part));
    }
}

IndexedDictionary<ConfigPartId, ClientConfigAndId> ClientConfigAndId::Explode() const {
    IndexedDictionary<ConfigPartId, ClientConfigAndId> parts;
    for (const ConfigPartId part : AllPartIds) {
        if (GetPart(part).IsNull()) continue;
        ClientConfigAndId single;
        single.SetPart(part, GetPart(part));
        single.SetPartHash(part, GetPartHash(part));
        parts.Add(part, std::move(single));
    }
    return parts;
}

IndexedDictionary<ConfigPartId, ClientConfigAndId> ClientConfigAndId::Diff(const ClientConfigAndId& other) const {
    // Starting from Explode leaves out parts that this one lacks. With battle 7 and shop 9 here
    // against battle 7 and shop 8 there, shop remains.
    IndexedDictionary<ConfigPartId, ClientConfigAndId> parts = Explode();
    for (const ConfigPartId part : AllPartIds) {
        if (GetPartHash(part) == other.GetPartHash(part)) parts.Remove(part);
    }
    return parts;
}

ClientConfigAndId ClientConfigAndId::GetIdsOnly() const {
    ClientConfigAndId ids;
    for (const ConfigPartId part : AllPartIds) ids.SetPartHash(part, GetPartHash(part));
    return ids;
}

std::string ClientConfigAndId::ToString() const {
    std::string text = "ConfigId=" + std::to_string(ConfigId());
    for (const ConfigPartId part : AllPartIds) {
        if (GetPartHash(part) != 0) text += ", " + NameOf(part) + "ConfigId=" + std::to_string(GetPartHash(part));
    }
    return text;
}

// Rules go by the order of their lists, too, and by every last second, of which a state's hash knows nothing.
void ClientConfigAndId::CalculateIds() {
    // Explode returns copies, so hashes can be set while the loop runs. An absent part keeps the
    // hash it had.
    for (const auto& [part, single] : Explode()) {
        // The hash is of the text that the classes write back, so a plain member left at its
        // default counts like the same value written out.
        SetPartHash(part,
                    static_cast<int32_t>(Hasher::StringHash(ToJsonText(JsonHandler::Write(DescribedParts(single))))));
    }
}

std::shared_ptr<const ClientConfig> ClientConfigAndId::Apply() const {
    const std::shared_ptr<ClientConfig> config = Assemble();
    config->Logic.Init();
    return config;
}

std::shared_ptr<ClientConfig> ClientConfigAndId::Assemble() const {
    // OtherConfig is dereferenced below without a test of its own; this check comes first for that
    // reason.
    if (!IsComplete()) throw InvalidOperationException("Parts of the configuration are missing: " + ToString());
    DescribedParts parts(*this);
    const std::shared_ptr<ClientConfig> config = std::move(parts.OtherConfig);
    // The other part is the frame, and these five replace whatever it held in their places.
    config->LanguageOverrides = std::move(parts.LanguageOverridesConfig);
    config->Logic.Battle = std::move(parts.BattleConfig);
    config->Logic.Shop = std::move(parts.ShopConfig);
    config->Logic.Map = std::move(parts.MapConfig);
    config->Logic.Quests = std::move(parts.QuestsConfig);
    return config;
}

}  // namespace morvik
