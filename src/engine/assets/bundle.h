#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/support/routine.h"
#include "engine/assets/assets.h"

namespace morvik::engine {

template <class T>
class AssetsLoad : public LoadingOperation {
public:
    std::vector<std::shared_ptr<T>> Results;  // complete when it is done
    bool IsDone() const override { return Waiting == 0; }
    size_t Waiting = 0;
};

// A set of assets in one file. An asset is asked for by its name without an ending; its sub-assets are those whose
// names begin with its own and "/" or "_": "jungle", "jungle/ground", "jungle_Sky". What was taken out stays when the
// bundle is gone.
class Bundle {
public:
    // From the packaged folder, at once; a full path is taken as it is. None, with a line in the log, when the file is
    // missing or damaged.
    static std::shared_ptr<Bundle> Open(const std::string& file);
    static std::shared_ptr<Bundle> OpenIfThere(const std::string& path);  // a missing one is silent

    // The names with their endings, sorted.
    const std::vector<std::string>& Files() const { return _assets->Files(); }

    template <class T>
    std::shared_ptr<T> Load(std::string_view name) const {
        return std::dynamic_pointer_cast<T>(_assets->Load(Assets::KindOf<T>(), name));
    }
    template <class T>
    std::vector<std::shared_ptr<T>> LoadWithSubAssets(std::string_view name) const {
        return LoadEach<T>(WithSubAssets(Assets::KindOf<T>(), name));
    }
    template <class T>
    std::vector<std::shared_ptr<T>> LoadAll() const {
        return LoadEach<T>(WithSubAssets(Assets::KindOf<T>(), ""));
    }
    // Of these kinds, the asset with its sub-assets, or all for an empty name; read on a thread of its own.
    std::shared_ptr<AssetsLoad<Asset>> LoadAsync(const std::vector<const AssetKind*>& kinds,
                                                 std::string_view name) const;

    // The bytes of a bundle: name in it, with its ending -> the file's bytes.
    static std::string Pack(const std::map<std::string, std::string>& files);
    // Writes one from files: name in it -> path of the file. Throws when one cannot be read or the bundle not written.
    static void Write(const std::string& file, const std::map<std::string, std::string>& assets);
    // Reads all of it and tells what is wrong, or nothing. Any thread may call it.
    static std::string Check(const std::string& file);

    explicit Bundle(std::shared_ptr<AssetSource> assets) : _assets(std::move(assets)) {}

private:
    template <class T>
    std::vector<std::shared_ptr<T>> LoadEach(const std::vector<std::string>& names) const {
        std::vector<std::shared_ptr<T>> assets;
        for (const std::string& name : names) {
            if (auto asset = Load<T>(name)) assets.push_back(std::move(asset));
        }
        return assets;
    }
    std::vector<std::string> WithSubAssets(const AssetKind& kind, std::string_view name) const;

    std::shared_ptr<AssetSource> _assets;
};

// A bundle on its way from a server into the download cache and open. Dropping it aborts it.
class BundleDownload : public LoadingOperation {
public:
    // Filled in the frame in which it is done.
    std::shared_ptr<Bundle> Result;
    std::string Error;  // empty when all went well

    static std::shared_ptr<BundleDownload> OfFile(const std::string& path);  // one that is done at once

    virtual int64_t BytesReceived() const = 0;
    virtual void Abort() = 0;  // done at once, with an error
};

// Downloaded bundles on disk, keyed by name and version. Bundles that were cut short or damaged on their way never
// count as held.
class BundleCache {
public:
    static bool Holds(std::string_view name, uint32_t version = 0);
    static void RemoveAll(std::string_view name);  // every version
    // From the cache when it is held, else from the address. A time-out of 0 waits for ever.
    static std::shared_ptr<BundleDownload> OpenOrDownload(const std::string& url, std::string_view name,
                                                          uint32_t version = 0, double timeoutSeconds = 0);
};

}  // namespace morvik::engine
