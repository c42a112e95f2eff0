#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace morvik {

namespace engine {
class Bundle;
class BundleDownload;
}  // namespace engine

// The load of one bundle, shared by all operations that use it. It starts when it is made, with one reference.
class LoadBundleRequest {
public:
    static constexpr int32_t MaxRetries = 1;

    // The base is the folder of the internal bundles, or an address.
    LoadBundleRequest(std::string versionedFileName, std::string baseDownloadUrl, bool isInternal);

    void Process();  // starts again after a first error
    bool HasError() const;
    bool Finished() const;
    const std::shared_ptr<engine::Bundle>& AssetBundle() const;  // none until it is there

    bool HasActiveReferences() const { return _activeReferences > 0; }
    void AddReference() { _activeReferences++; }
    void ReleaseReference() { _activeReferences--; }

    void Dispose();  // what was taken out of the bundle stays
    bool Disposed() const { return !_webRequest; }

private:
    void StartRequest();

    std::shared_ptr<engine::BundleDownload> _webRequest;
    std::string _versionedFileName;
    std::string _baseDownloadUrl;
    bool _isInternal;
    int32_t _activeReferences = 1;
    int32_t _retryCount = 0;
};

// One download into the cache, ahead of time. Dropping it aborts it.
class DownloadBundleRequest {
public:
    DownloadBundleRequest(std::string bundleName, std::string versionedFileName, std::string baseUrl);

    std::string BundleName;
    float Progress = 0;  // as of the last poll
    float CurrentDownloadSizeMb = 0;
    bool Failed = false;  // after its retry
    std::string Error;

    void Start();
    bool Poll();  // whether it is still running

private:
    std::string _versionedFileName;
    std::string _baseUrl;
    std::shared_ptr<engine::BundleDownload> _webRequest;
    int32_t _retryCount = 0;
};

}  // namespace morvik
