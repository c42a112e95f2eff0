/*
 * Keeps downloaded bundles as files in a private folder and fetches those that are not there. A
 * download writes to a ".part" file, which is checked on the network's thread and renamed to its
 * final name; then the main thread opens it. The final name thus stands for a bundle that passed
 * the check, and Holds() need only look for it. In a Download, the presence of the Transfer is the
 * state: without one, it is done.
 */
#include <filesystem>
#include <optional>

#include "core/support/errors.h"
#include "engine/assets/bundle.h"
#include "engine/assets/transfer.h"
#include "engine/assets/web_request.h"
#include "engine/device/device.h"

namespace morvik::engine {

namespace {

// Escaped names hold no "@" and no "/".
std::string Folder() { return Folders::Private() + "/bundles/"; }
// Version 3 of "maps" is "maps@3". The "@" ends the name, so the prefix "maps@" does not match
// "maps2@1".
std::string FileName(std::string_view name, uint32_t version) {
    return EscapeUrl(name) + "@" + std::to_string(version);
}

// A bundle comes into the cache by one renaming, after it was checked.
std::string Accept(const std::string& unfinished, const std::string& path) {
    const std::string problem = Bundle::Check(unfinished);
    if (!problem.empty()) return "Damaged bundle: " + problem;
    std::error_code error;
    std::filesystem::rename(unfinished, path, error);
    return error ? error.message() : "";
}

class Download final : public BundleDownload {
public:
    Download(const std::string& url, const std::string& path, double timeoutSeconds) {
        // A held bundle that opens leaves the Transfer empty, so the download is done at once. One
        // that does not open is deleted and fetched again.
        if (std::filesystem::exists(path)) {
            Result = Bundle::Open(path);
            if (Result) return;
            std::filesystem::remove(path);
        }
        static int count = 0;  // two downloads of one bundle must not share a file
        _unfinished = path + "." + std::to_string(++count) + ".part";
        _transfer.emplace(Transfer::Order{url, timeoutSeconds, _unfinished,
                                          [from = _unfinished, path] { return Accept(from, path); }},
                          [this, path](Transfer::Outcome outcome) {
                              Error = std::move(outcome.Error);
                              if (Error.empty()) Result = Bundle::Open(path);
                              if (Error.empty() && !Result) Error = "Cannot open " + path;
                              // Destroys the Transfer while its own callback runs. That works
                              // because the callback was moved out of the Transfer's state before
                              // it was called.
                              End();
                          });
    }
    ~Download() override { End(); }

    bool IsDone() const override { return !_transfer; }
    float Progress() const override { return _transfer ? _transfer->Progress() : 1; }
    int64_t BytesReceived() const override { return _transfer ? _transfer->BytesReceived() : _received; }
    void Abort() override {
        if (IsDone()) return;
        // Set before End(), which makes the download count as done. After a regular end, Abort()
        // changes nothing, so a good result keeps its empty error.
        Error = "Aborted";
        End();
    }

private:
    // May be called repeatedly; only the first call with a Transfer does anything. The byte count
    // is saved before its source goes. After a success the unfinished file has already been
    // renamed, and the removal finds nothing.
    void End() {
        if (!_transfer) return;
        _received = _transfer->BytesReceived();
        _transfer.reset();
        std::error_code ignored;
        std::filesystem::remove(_unfinished, ignored);
    }

    std::string _unfinished;
    int64_t _received = 0;
    std::optional<Transfer> _transfer;  // until it is done
};

class OpenedFile final : public BundleDownload {
public:
    explicit OpenedFile(const std::string& path) {
        Result = Bundle::Open(path);
        if (!Result) Error = "Cannot open " + path;
    }
    bool IsDone() const override { return true; }
    int64_t BytesReceived() const override { return 0; }
    void Abort() override {}
};

}  // namespace

std::shared_ptr<BundleDownload> BundleDownload::OfFile(const std::string& path) {
    return std::make_shared<OpenedFile>(path);
}

bool BundleCache::Holds(std::string_view name, uint32_t version) {
    std::error_code ignored;
    return std::filesystem::exists(Folder() + FileName(name, version), ignored);
}

void BundleCache::RemoveAll(std::string_view name) {
    std::error_code error;
    const std::string prefix = EscapeUrl(name) + "@";
    // Gathered first, since deleting while a directory is being listed may disturb the listing.
    // Unfinished files are left to the downloads that write them.
    std::vector<std::filesystem::path> versions;
    for (const auto& entry : std::filesystem::directory_iterator(Folder(), error)) {
        const std::string file = entry.path().filename();
        if (file.starts_with(prefix) && !file.ends_with(".part")) versions.push_back(entry.path());
    }
    for (const auto& version : versions) std::filesystem::remove(version, error);
}

std::shared_ptr<BundleDownload> BundleCache::OpenOrDownload(const std::string& url, std::string_view name,
                                                            uint32_t version, double timeoutSeconds) {
    // Remembers the folder that was made ready, so creating it and clearing leftovers happens
    // once, and again if the private folder changes. Later calls must not clear: ".part" files may
    // then belong to running downloads.
    static std::string prepared;
    if (prepared != Folder()) {
        prepared = Folder();
        std::error_code error;
        std::filesystem::create_directories(prepared, error);
        for (const auto& entry : std::filesystem::directory_iterator(prepared, error)) {  // left by a kill
            if (entry.path().extension() == ".part") std::filesystem::remove(entry.path(), error);
        }
    }
    return std::make_shared<Download>(url, Folder() + FileName(name, version), timeoutSeconds);
}

}  // namespace morvik::engine
