#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "client/runtime/cached_pref.h"

namespace morvik {

namespace engine {
class Object;
}

// Switches and tools for developers. The game sets none of them, and reads only those that skip something: the others
// do nothing. The stored ones are preferences, read once a run.
class DebugManager {
public:
    static inline CachedPrefBool FpsCounterEnabled{"debug_fps_counter_enabled"};
    static inline CachedPrefBool TextureDumpingEnabled{"debug_texture_dumping_enabled"};
    static inline CachedPrefBool HideLoopback{"artist_mode"};
    static inline CachedPrefBool DebugWin{"debug_win"};
    static inline CachedPrefBool AutoReplay{"auto_replay"};
    static inline CachedPrefString DeepLink{"deeplink", "None"};
    static inline CachedPrefBool SkipTutorial{"_skip_tutorial"};
    static inline CachedPrefBool SkipMiniGameTutorial{"_skip_minigame_tutorial"};
    static inline CachedPrefBool DisablePopups{"disable_popups"};
    static inline CachedPrefBool GameCenterDisabled{"game_center_disabled"};
    static inline CachedPrefBool HashLoggingEnabled{"hash_logging"};
    static inline CachedPrefBool SpawnRareTitans{"_spawn_rare_titans"};
    static inline CachedPrefBool BundlesDownloadOnDemandEnabled{"_bundles_download_on_demand", true};
    static inline CachedPrefBool LowResMode{"low_res_mode"};
    static inline CachedPrefBool ExecutionLogs{"execution_logs"};
    static inline CachedPrefBool RaidOpponentTeamModeOn{"raid_team_mode_on"};
    static inline bool SkipStories = false;                       // those of levels and quest lines
    static inline bool SkipBasePopups = false;                    // the news and adverts that the base queues by itself
    static inline std::vector<std::string> BasePopupsNotSkipped;  // names of PopupType
    static inline bool SkipOffers = false;                        // none starts
    static inline bool HideOverlay = false;
    static inline bool DisableNetworking = false;

    // A line for each object: "1-" when it is active, its name and its components. Children always list theirs.
    static std::string PrintHierarchy(const engine::Object& object, bool includeComponents, int32_t depth = 0);
};

}  // namespace morvik
