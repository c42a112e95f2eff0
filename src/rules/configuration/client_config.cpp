/*
 * Tells the JSON mapper which members of the client's configuration classes it reads and writes.
 * ClientConfig's table leads to the others through the types of its members, so a field without an
 * entry here stays out of the JSON and out of the hash that CalculateIds takes.
 */
#include "rules/configuration/client_config.h"

namespace morvik {

MODEL_MEMBERS(HostAndPort) = {MEMBER(Host), MEMBER(Port)};
MODEL_MEMBERS(LanguageOverrideEntry) = {MEMBER(Key), MEMBER(Text)};
MODEL_MEMBERS(LanguageOverrideConfiguration) = {MEMBER(OverrideEntries)};
MODEL_MEMBERS(BundleOverride) = {MEMBER(BundleName), MEMBER(OldVersion), MEMBER(NewVersion)};
MODEL_MEMBERS(PopupOverrideConfiguration) = {
    MEMBER(Type),
    MEMBER(Priority),
    MEMBER(CooldownSeconds),
    MEMBER(CooldownXpLevels),
    MEMBER(DelayOnStartupSeconds),
    MEMBER(ShowInstantlyIfPossible),
    MEMBER(WaitForShopInitialization),
    MEMBER(IgnoreActivityTriggersPopupsRequirement),
};

// PopupOverrides is a list in the JSON, where the "type" of each entry becomes its key.
MODEL_MEMBERS(ClientConfig) = {
    MEMBER(Logic),
    MEMBER(LogEventTrackerEnabled, Optional),
    MEMBER(LanguageOverrides, Optional),
    MEMBER(BundleOverrides, Optional),
    MEMBER(PopupOverrides, Optional, MappedBy("type")),
    MEMBER(ChatServer),
    MEMBER(CommanderNames, Optional),
    MEMBER(DownloadOnDemandFailureLimit),
    MEMBER(ExtraBundlesLogEnabled),
    MEMBER(MaxMinutesBetweenQuestCacheRefresh),
    MEMBER(RecentActivityEnabled),
    MEMBER(ColorBlindModeEnabled),
    MEMBER(MaxVersionToShowUpdateOutReminderAndroid, Optional),
    MEMBER(SocialMediaTabEnabled, Optional),
};

}  // namespace morvik
