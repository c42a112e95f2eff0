/*
 * Looks up and adjusts the version of each bundle, and turns name and version into the file name
 * under which a bundle is requested. Overrides change the same table that the lookups read, so
 * they affect only names built after them.
 */
#include "client/content/bundles/bundle_versions.h"

#include "core/support/errors.h"
#include "rules/configuration/client_config.h"

namespace morvik {

MODEL_MEMBERS(BundleVersionsData) = {
    MEMBER(BundleNameToVersion),
};

MODEL_MEMBERS(BundleBuildData) = {
    MEMBER(Version),
    MEMBER(DateTime),
    MEMBER(FilesHash),
    MEMBER(BuildHash),
};

MODEL_MEMBERS(BundleBuildsData) = {
    MEMBER(BundleNameToBuildsHistory),
};

int32_t BundleVersionsData::GetVersion(const std::string& bundleName) const {
    const int32_t* version = BundleNameToVersion.TryGetValue(bundleName);
    // An unknown name throws here, while ApplyOverrides() passes over one silently.
    if (!version) throw Exception("Trying to get the version for unknown bundle " + bundleName);
    return *version;
}

std::string BundleVersionsData::GetVersionedFileName(const std::string& bundleName) const {
    return bundleName + "_" + std::to_string(GetVersion(bundleName));
}

void BundleVersionsData::ApplyOverrides(const std::vector<BundleOverride>& overrides) {
    for (const BundleOverride& change : overrides) {
        int32_t* version = BundleNameToVersion.TryGetValue(change.BundleName);
        // Each step compares with the version left by the step before: from 3, the overrides 3 to
        // 4 and 4 to 5 end at 5, but in reverse order they end at 4.
        if (version && *version == change.OldVersion) *version = change.NewVersion;
    }
}

std::vector<std::string> AssetBundlesConfiguration::TutorialHeroes() {
    return {"retired_soldier", "recon_guerrilla", "mi6_agent", "futuristic_agent", "combat_specialist"};
}

std::vector<std::string> AssetBundlesConfiguration::TutorialWeapons() { return {"smg_hk5_worn", "assault_rifle_ak"}; }

}  // namespace morvik
