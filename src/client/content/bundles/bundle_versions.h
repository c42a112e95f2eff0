#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/json/model.h"

namespace morvik {

class BundleOverride;

// Every bundle that the client knows, with its current version.
class BundleVersionsData {
public:
    IndexedDictionary<std::string, int32_t> BundleNameToVersion;

    // Both fail for an unknown name.
    int32_t GetVersion(const std::string& bundleName) const;
    std::string GetVersionedFileName(const std::string& bundleName) const;  // "misc_s2map_7"

    // In order, so that one may go on from an earlier one. One whose old version is not the current one does nothing.
    void ApplyOverrides(const std::vector<BundleOverride>& overrides);

    MODEL(BundleVersionsData)
};

// The history of a bundle's builds, as an asset host keeps it. The game itself neither reads nor writes it.
class BundleBuildData {
public:
    int32_t Version = 0;
    std::string DateTime;
    std::string FilesHash;
    std::string BuildHash;

    MODEL(BundleBuildData)
};

class BundleBuildsData {
public:
    IndexedDictionary<std::string, std::vector<BundleBuildData>> BundleNameToBuildsHistory;

    MODEL(BundleBuildsData)
};

// The heroes and weapons whose art is there while the first tutorial runs.
struct AssetBundlesConfiguration {
    static std::vector<std::string> TutorialHeroes();
    static std::vector<std::string> TutorialWeapons();
};

}  // namespace morvik
