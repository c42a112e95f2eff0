#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>

#include "core/collections/indexed_dictionary.h"
#include "core/json/model.h"

namespace morvik {

class ClientConfig;

// The names are keys and file names.
MORVIK_ENUM(ConfigPartId, languageOverrides, battle, shop, map, quests, other)

// Any of the six parts in which the configuration travels and is stored, each with the hash that the server gave it.
// The parts stay the JSON trees that came: copies are cheap, what this client does not know is kept, and a new
// configuration is always built from them without touching the one in use.
class ClientConfigAndId {
public:
    static constexpr std::array AllPartIds = {ConfigPartId::languageOverrides,
                                              ConfigPartId::battle,
                                              ConfigPartId::shop,
                                              ConfigPartId::map,
                                              ConfigPartId::quests,
                                              ConfigPartId::other};
    static constexpr int32_t UnknownConfigId = 0;

    JsonNode LanguageOverridesConfig;  // null when absent; the hash is 0 then, unless only hashes are sent
    int32_t LanguageOverridesConfigId = 0;
    JsonNode BattleConfig;
    int32_t BattleConfigId = 0;
    JsonNode ShopConfig;
    int32_t ShopConfigId = 0;
    JsonNode MapConfig;
    int32_t MapConfigId = 0;
    JsonNode QuestsConfig;
    int32_t QuestsConfigId = 0;
    JsonNode OtherConfig;
    int32_t OtherConfigId = 0;

    // Fail for a number that is no part.
    const JsonNode& GetPart(ConfigPartId partId) const;
    void SetPart(ConfigPartId partId, JsonNode part);
    int32_t GetPartHash(ConfigPartId partId) const;
    void SetPartHash(ConfigPartId partId, int32_t hash);

    // Names the whole configuration; never UnknownConfigId.
    int32_t ConfigId() const;
    bool IsComplete() const;

    // Takes over the parts that the other one has.
    void Merge(const ClientConfigAndId& other);
    // One record for each part that is there.
    IndexedDictionary<ConfigPartId, ClientConfigAndId> Explode() const;
    // One record for each of this one's parts whose hash is another than the other's.
    IndexedDictionary<ConfigPartId, ClientConfigAndId> Diff(const ClientConfigAndId& other) const;
    ClientConfigAndId GetIdsOnly() const;

    // For authors of a configuration, the local server among them: the model hash of each part. What this build does
    // not know of a part does not count. Fails for a part that cannot be read.
    void CalculateIds();

    // Builds the configuration out of all six parts and initialises its rules. Fails with what is wrong in it.
    std::shared_ptr<const ClientConfig> Apply() const;
    std::shared_ptr<ClientConfig> Assemble() const;  // the same before its rules are initialised

    std::string ToString() const;  // the ids

    MODEL(ClientConfigAndId)
};

}  // namespace morvik
