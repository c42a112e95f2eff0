/*
 * Finds, makes and keeps assets, each known by its kind and path, from a fixed list of files.
 * Load() looks at what is held, then at packed assets, then at files. LoadAsync() reads on the
 * loading thread and returns to the main thread with a function that ends in Finish(), which
 * answers all who wait. Whatever was made or found damaged goes through Keep(), so it is not made
 * again while its entry stays. The table of known assets is touched on the main thread only; the
 * loading thread uses just the reader and the kind.
 */
#include "engine/assets/asset_source.h"

#include "engine/assets/background.h"
#include "engine/device/engine_log.h"

namespace morvik::engine {

namespace {

// None, after a line in the log, when the asset is damaged.
template <class MakeAsset>
std::shared_ptr<Asset> Try(const AssetKind& kind, const std::string& name, const MakeAsset& make) {
    try {
        return make();
    } catch (const std::exception& error) {
        EngineLog::Write(LogKind::Error, "Damaged " + kind.Name + " " + name + ": " + error.what());
        return nullptr;
    }
}

// The name must be longer than the ending: a file called just ".wav" has no path to be asked for
// by.
bool HasEnding(std::string_view file, std::string_view ending) {
    return file.size() > ending.size() && file.ends_with(ending);
}

}  // namespace

AssetSource::AssetSource(std::vector<std::string> files, Reader read, bool packaged)
    : _files(std::move(files)), _read(std::move(read)), _packaged(packaged) {
    // All lookups are binary searches, so the order in which the files were given must not matter.
    std::sort(_files.begin(), _files.end());
}

bool AssetSource::Read(const std::string& file, std::string& bytes) const {
    return std::ranges::binary_search(_files, file) && _read(file, bytes);
}

bool AssetSource::Has(const AssetKind& kind, std::string_view path) {
    return std::ranges::binary_search(Packed(kind), path) || !FindFile(kind, path).empty();
}

std::shared_ptr<Asset> AssetSource::Load(const AssetKind& kind, std::string_view path) {
    const Key key(&kind, path);
    bool damaged = false;
    // A damaged asset answers none here at once, without another try or another line in the log.
    if (auto held = Held(key, damaged); held || damaged) return held;

    if (std::ranges::binary_search(Packed(kind), path)) {
        return Make(key, key.second, [&] { return kind.MakePacked(*this, key.second); });
    }
    const std::string file = FindFile(kind, path);
    // A path without a file is not remembered, unlike a damaged one; the next request searches the
    // list again.
    if (file.empty()) return nullptr;
    std::string bytes;
    if (!_read(file, bytes)) return Keep(key, nullptr);
    return Make(key, file, [&] { return kind.Make(key.second, std::move(bytes)); });
}

std::shared_ptr<Asset> AssetSource::Make(const Key& key, const std::string& file,
                                         const std::function<std::shared_ptr<Asset>()>& make) {
    // Set already when making A asks for B and B asks for A again. The inner request gets none,
    // which ends the circle.
    if (std::exchange(_known[key].BeingMade, true)) {
        EngineLog::Write(LogKind::Error, "The " + key.first->Name + " " + file + " needs itself");
        return nullptr;
    }
    // Assets can be made within one another, even from different sources, so the outer source is
    // put back afterwards. Try() turns standard exceptions into none, so the lines below still
    // run.
    AssetSource* const outer = std::exchange(_making, this);
    auto made = Try(*key.first, file, make);
    _making = outer;
    _known[key].BeingMade = false;
    return Keep(key, std::move(made));
}

// A count of 1 means that only this table holds the asset. If a material alone holds a texture,
// the first pass drops the material, the second the texture, and the third finds nothing and ends.
// Damaged entries have a count of 0 and stay, so their files are not read again.
void AssetSource::ReleaseUnused() {
    // One that goes may have been the last to hold another.
    while (std::erase_if(_known, [](const auto& entry) { return entry.second.Held.use_count() == 1; }) > 0) {
    }
}

void AssetSource::LoadAsync(const AssetKind& kind, std::string_view path, Done done) {
    const Key key(&kind, path);
    bool damaged = false;
    auto held = Held(key, damaged);
    if (std::ranges::binary_search(Packed(kind), path)) {
        const auto asset = Load(kind, path);
        return asset && kind.Prepare ? kind.Prepare(asset, [asset, done] { done(asset); }) : done(asset);
    }
    const std::string file = held || damaged ? "" : FindFile(kind, path);
    if (file.empty()) return done(held);  // nothing to read: loaded, damaged or missing
    auto& waiting = _known[key].Waiting;
    waiting.push_back(std::move(done));
    // Only the first request starts a read. Three requests for one path during that time cause one
    // read and three calls of done.
    if (waiting.size() > 1) return;

    // Holds the source until the work is over, so the source must be owned by a shared pointer.
    // The key has its own copy of the path, as the caller's view may be gone by then.
    RunInBackground([self = shared_from_this(), key, file]() -> std::function<void()> {
        const auto bytes = std::make_shared<std::string>();
        const bool read = self->_read(file, *bytes);
        const auto make = [key, bytes, read]() -> std::shared_ptr<Asset> {
            if (!read) return nullptr;
            return key.first->Make(key.second, std::move(*bytes));
        };
        // Made on the loading thread and without Make(), so _making and BeingMade are left alone
        // there; only Finish() goes back to the main thread.
        if (key.first->MadeAnywhere)
            return [self, key, made = Try(*key.first, file, make)] { self->Finish(key, made); };
        return [self, key, file, make] {
            bool known = false;
            auto present = self->Held(key, known);  // somebody may have loaded it at once meanwhile
            self->Finish(key, present || known ? std::move(present) : self->Make(key, file, make));
        };
    });
}

std::vector<std::string> AssetSource::Folder(const AssetKind& kind, std::string_view folder) {
    // The slash keeps the folder "ui" from taking in "uikit/button".
    return Beginning(kind, folder.empty() ? "" : std::string(folder) + '/');
}

// In a sorted list, all names with one prefix stand together, so the walk starts at the first and
// stops at the first that differs. Endings are cut off, "a/b.wav" to "a/b", and a path found more
// than once is listed once.
std::vector<std::string> AssetSource::Beginning(const AssetKind& kind, const std::string& prefix) {
    std::vector<std::string> paths;
    const auto add = [&](const std::vector<std::string>& names, std::string_view ending) {
        for (auto name = std::lower_bound(names.begin(), names.end(), prefix); name != names.end(); ++name) {
            if (!name->starts_with(prefix)) break;
            if (ending.empty() || HasEnding(*name, ending))
                paths.push_back(name->substr(0, name->size() - ending.size()));
        }
    };
    add(Packed(kind), "");
    for (const std::string& ending : kind.Endings) add(_files, ending);
    std::sort(paths.begin(), paths.end());
    paths.erase(std::unique(paths.begin(), paths.end()), paths.end());
    return paths;
}

std::shared_ptr<Asset> AssetSource::Held(const Key& key, bool& damaged) const {
    const auto known = _known.find(key);
    if (known == _known.end()) return nullptr;
    damaged = known->second.Damaged;
    return known->second.Held;
}

std::shared_ptr<Asset> AssetSource::Keep(const Key& key, std::shared_ptr<Asset> made) {
    Known& known = _known[key];
    // The first asset kept wins, and a later one for the same key is dropped, so everybody shares
    // the same object.
    if (known.Held) return known.Held;
    known.Damaged = !made;
    known.Held = made;
    // "ui/icons/sword" becomes "sword". Without a slash, rfind() gives npos, and adding 1 wraps to
    // 0, which keeps the whole path.
    if (made && made->_name.empty()) made->_name = key.second.substr(key.second.rfind('/') + 1);
    if (made && _packaged) made->_path = key.second;
    return made;
}

void AssetSource::Finish(const Key& key, std::shared_ptr<Asset> made) {
    const auto asset = Keep(key, std::move(made));
    // The waiting list is taken out before the calls, so a callback that asks for assets again
    // cannot change the list being walked.
    for (const Done& done : std::exchange(_known[key].Waiting, {})) done(asset);
}

std::string AssetSource::FindFile(const AssetKind& kind, std::string_view path) const {
    std::string file(path);
    for (const std::string& ending : kind.Endings) {
        // Cuts off the ending tried before, so that each one is added to the bare path.
        file.resize(path.size());
        file += ending;
        if (std::binary_search(_files.begin(), _files.end(), file)) return file;
    }
    return {};
}

const std::vector<std::string>& AssetSource::Packed(const AssetKind& kind) {
    static const std::vector<std::string> none;
    if (!kind.PackedPaths) return none;
    // Asks the kind once per source and keeps even an empty answer. Entries of a map do not move,
    // so the returned reference stays valid when other kinds are added.
    const auto [packed, first] = _packed.try_emplace(&kind);
    if (first) {
        packed->second = kind.PackedPaths(*this);
        std::sort(packed->second.begin(), packed->second.end());
    }
    return packed->second;
}

}  // namespace morvik::engine
