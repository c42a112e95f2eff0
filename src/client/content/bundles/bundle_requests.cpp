/*
 * Wraps engine bundle downloads in two request objects that their owner drives step by step. A
 * LoadBundleRequest starts in its constructor; the owner calls Process() until Finished() and then
 * takes AssetBundle(), which is empty if both attempts failed. A DownloadBundleRequest waits for
 * Start() and is then polled until Poll() returns false, with the outcome in its public fields.
 * Both remove the file from the bundle cache before their single retry.
 */
#include "client/content/bundles/bundle_requests.h"

#include "client/session/server_settings.h"
#include "core/support/logging.h"
#include "engine/assets/bundle.h"

namespace morvik {

LoadBundleRequest::LoadBundleRequest(std::string versionedFileName, std::string baseDownloadUrl, bool isInternal)
    : _versionedFileName(std::move(versionedFileName)),
      _baseDownloadUrl(std::move(baseDownloadUrl)),
      _isInternal(isInternal) {
    StartRequest();
}

void LoadBundleRequest::StartRequest() {
    const std::string url = _baseDownloadUrl + _versionedFileName;
    // The last argument is 15 at first and 30 on the retry, because Process() raises _retryCount
    // before it comes here.
    _webRequest = _isInternal ? engine::BundleDownload::OfFile(url)
                              : engine::BundleCache::OpenOrDownload(url, _versionedFileName, 0, 15 + 15 * _retryCount);
}

bool LoadBundleRequest::HasError() const { return _webRequest && _webRequest->IsDone() && !_webRequest->Result; }

// A first error does not count as finished, since Process() still has a retry left: with
// MaxRetries at 1, only an error at _retryCount 1 ends it.
bool LoadBundleRequest::Finished() const {
    return _webRequest && _webRequest->IsDone() && (!HasError() || _retryCount >= MaxRetries);
}

const std::shared_ptr<engine::Bundle>& LoadBundleRequest::AssetBundle() const {
    // Gives the returned reference something to point to once Dispose() has dropped the request.
    static const std::shared_ptr<engine::Bundle> none;
    return _webRequest ? _webRequest->Result : none;
}

void LoadBundleRequest::Process() {
    if (!HasError() || _retryCount >= MaxRetries) return;
    _retryCount++;
    // This needs the failed request's Error, so it must run before StartRequest() replaces that
    // request.
    Logging::LogInfo("Download bundle error: " + _webRequest->Error + " for " + _baseDownloadUrl + _versionedFileName +
                     ", retry " + std::to_string(_retryCount));
    engine::BundleCache::RemoveAll(_versionedFileName);
    StartRequest();
}

void LoadBundleRequest::Dispose() {
    if (_webRequest && !_webRequest->IsDone()) {
        const std::string &host = ServerSettings::Current().AssetHost, url = _baseDownloadUrl + _versionedFileName;
        Logging::LogInfo("Disposing unfinished load bundle request: " +
                         url.substr(url.starts_with(host) ? host.size() : 0));
    }
    _webRequest.reset();
}

DownloadBundleRequest::DownloadBundleRequest(std::string bundleName, std::string versionedFileName, std::string baseUrl)
    : BundleName(std::move(bundleName)),
      _versionedFileName(std::move(versionedFileName)),
      _baseUrl(std::move(baseUrl)) {}

void DownloadBundleRequest::Start() {
    _webRequest = engine::BundleCache::OpenOrDownload(_baseUrl + _versionedFileName, _versionedFileName);
}

bool DownloadBundleRequest::Poll() {
    if (!_webRequest) return true;
    Progress = _webRequest->Progress();
    if (!_webRequest->IsDone()) return true;

    // Emptying the member first lets Start() fill it again, while the local pointer keeps the
    // error and byte count readable.
    const std::shared_ptr<engine::BundleDownload> ended = std::exchange(_webRequest, nullptr);
    if (ended->Error.empty()) {
        // The cast comes before the division, so fractions survive: 1572864 bytes give 1.5.
        CurrentDownloadSizeMb = static_cast<float>(ended->BytesReceived()) / 1048576;
        return false;
    }
    engine::BundleCache::RemoveAll(_versionedFileName);
    const std::string line =
        "AssetBundles: Download bundle request for " + _baseUrl + _versionedFileName + " failed with error";
    // The first failure compares 0 and retries; the second compares 1 and falls through to Failed.
    if (_retryCount++ < 1) {
        Logging::LogInfo(line + " " + ended->Error + ". Retrying once!");
        Start();
        return true;
    }
    Logging::LogInfo(line + ": " + ended->Error);
    Failed = true;
    Error = ended->Error;
    return false;
}

}  // namespace morvik
