#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"

namespace morvik::engine {

class AssetSource;

// A kind of asset: its files' endings and the function that makes one.
struct AssetKind {
    std::string Name;                  // for messages: "sound"
    std::vector<std::string> Endings;  // ".wav"; of several files with one path the first ending here counts
    // From the file's bytes. The path is as it is asked for. Answers none, or throws with what is wrong.
    std::shared_ptr<Asset> (*Make)(const std::string& path, std::string bytes);
    // Make() needs nothing but the bytes, and may run on the loading thread.
    bool MadeAnywhere = false;
    // Assets without a file of their own, such as sprites on a packed page: the paths of all that a source has, asked
    // for once, and the function that makes one.
    std::vector<std::string> (*PackedPaths)(AssetSource& source) = nullptr;
    std::shared_ptr<Asset> (*MakePacked)(AssetSource& source, const std::string& path) = nullptr;
    // Does beside the frames what a packed asset would otherwise do at its first use.
    void (*Prepare)(const std::shared_ptr<Asset>& asset, std::function<void()> done) = nullptr;
};

// Named files that assets are made from: the packaged folder, or a bundle. Main thread only.
class AssetSource : public std::enable_shared_from_this<AssetSource> {
public:
    // Any thread may call `read`; it answers false, after a line in the log, when the file cannot be read.
    using Reader = std::function<bool(const std::string& file, std::string& bytes)>;
    using Done = std::function<void(std::shared_ptr<Asset>)>;

    AssetSource(std::vector<std::string> files, Reader read, bool packaged);

    const std::vector<std::string>& Files() const { return _files; }

    bool Read(const std::string& file, std::string& bytes) const;  // false when there is none

    // The one whose asset is being made now: what that asset names is looked for there first. None outside of that.
    static AssetSource* Making() { return _making; }

    bool Has(const AssetKind& kind, std::string_view path);
    std::shared_ptr<Asset> Load(const AssetKind& kind, std::string_view path);
    // `done` is called at once when nothing has to be read, else in a later frame.
    void LoadAsync(const AssetKind& kind, std::string_view path, Done done);
    // The paths of all assets that begin so, in order.
    std::vector<std::string> Beginning(const AssetKind& kind, const std::string& prefix);
    // The paths of all assets of a folder and the folders below it, in order; of an empty one: all.
    std::vector<std::string> Folder(const AssetKind& kind, std::string_view folder);
    // Lets go of the assets that nobody else holds.
    void ReleaseUnused();

private:
    // An asset that was asked for and exists.
    struct Known {
        std::shared_ptr<Asset> Held;
        bool BeingMade = false;
        bool Damaged = false;       // the log has said so; it is not read again
        std::vector<Done> Waiting;  // for the loading thread
    };
    using Key = std::pair<const AssetKind*, std::string>;

    std::shared_ptr<Asset> Held(const Key& key, bool& damaged) const;
    std::shared_ptr<Asset> Keep(const Key& key, std::shared_ptr<Asset> made);  // answers the one that is held already
    std::shared_ptr<Asset> Make(const Key& key, const std::string& file,
                                const std::function<std::shared_ptr<Asset>()>& make);
    void Finish(const Key& key, std::shared_ptr<Asset> made);
    std::string FindFile(const AssetKind& kind, std::string_view path) const;  // empty when there is none
    const std::vector<std::string>& Packed(const AssetKind& kind);

    static inline AssetSource* _making = nullptr;

    std::vector<std::string> _files;  // sorted
    Reader _read;
    bool _packaged;
    std::map<const AssetKind*, std::vector<std::string>> _packed;  // sorted
    std::map<Key, Known> _known;
};

}  // namespace morvik::engine
