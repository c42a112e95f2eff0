/*
 * Holds the client's configuration in memory as plain data with defaults, which the JSON mapper
 * fills. ClientConfig is the root: ClientConfigAndId::Assemble reads it from the part named other,
 * then puts in the language overrides and the battle, shop, map and quests rules from their own
 * parts. Apply initialises Logic after that and hands the whole out as const.
 */
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/json/model.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/configuration/popup_type.h"

namespace morvik {

class HostAndPort {
public:
    std::string Host;
    int32_t Port = 0;

    // The default port is written out too: host "a" gives "a:0".
    std::string ToString() const { return Host + ":" + std::to_string(Port); }
    bool operator==(const HostAndPort&) const = default;

    MODEL(HostAndPort)
};

class LanguageOverrideEntry {
public:
    std::string Key;
    std::string Text;

    MODEL(LanguageOverrideEntry)
};

class LanguageOverrideConfiguration {
public:
    std::vector<LanguageOverrideEntry> OverrideEntries;

    MODEL(LanguageOverrideConfiguration)
};

class BundleOverride {
public:
    std::string BundleName;
    int32_t OldVersion = 0;
    int32_t NewVersion = 0;

    MODEL(BundleOverride)
};

class PopupOverrideConfiguration {
public:
    PopupType Type = PopupType::InstantPopup;
    int32_t Priority = 0;
    int64_t CooldownSeconds = 0;
    int32_t CooldownXpLevels = 0;
    int32_t DelayOnStartupSeconds = 0;
    bool ShowInstantlyIfPossible = false;
    bool WaitForShopInitialization = false;
    bool IgnoreActivityTriggersPopupsRequirement = false;

    MODEL(PopupOverrideConfiguration)
};

// The whole configuration: the rules, and the client's own switches, which the features that they name read.
class ClientConfig {
public:
    LogicConfiguration Logic;
    bool LogEventTrackerEnabled = false;
    std::optional<IndexedDictionary<std::string, LanguageOverrideConfiguration>> LanguageOverrides;  // by language name
    // No value means that the JSON said nothing, which an empty list would not tell apart.
    std::optional<std::vector<BundleOverride>> BundleOverrides;
    // Keyed by the entry's own Type, so the two must agree.
    std::optional<IndexedDictionary<PopupType, PopupOverrideConfiguration>> PopupOverrides;
    HostAndPort ChatServer;
    std::optional<std::vector<std::string>> CommanderNames;
    int32_t DownloadOnDemandFailureLimit = 0;
    bool ExtraBundlesLogEnabled = false;
    int32_t MaxMinutesBetweenQuestCacheRefresh = 0;
    bool RecentActivityEnabled = false;
    bool ColorBlindModeEnabled = false;
    std::optional<std::string> MaxVersionToShowUpdateOutReminderAndroid;
    bool SocialMediaTabEnabled = false;

private:
    MODEL(ClientConfig)
};

}  // namespace morvik
