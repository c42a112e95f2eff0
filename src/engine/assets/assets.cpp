/*
 * Answers requests for assets by choosing the source to ask. While an asset is being made, its own
 * source comes first if it has the path; otherwise the packaged folder is asked. That source is
 * built at its first use from one walk over the folder, and again when the folder changes. The
 * kinds for plain text and data files are registered here as well.
 */
#include "engine/assets/assets.h"

#include <filesystem>

#include "core/support/errors.h"
#include "engine/assets/data_file.h"
#include "engine/device/device.h"
#include "engine/engine.h"

namespace morvik::engine {

namespace {

// One walk at the first question, so that the many questions for missing assets cost no file-system call.
std::vector<std::string> ListFiles(const std::string& folder) {
    std::vector<std::string> files;
    std::error_code error, ignored;
    constexpr auto options = std::filesystem::directory_options::follow_directory_symlink;
    // Errors end the walk instead of throwing; a folder that cannot be opened gives an empty list.
    for (auto entry = std::filesystem::recursive_directory_iterator(folder, options, error);
         !error && entry != std::filesystem::recursive_directory_iterator(); entry.increment(error)) {
        // Cuts the folder and one slash: with the folder "/game/assets", "/game/assets/ui/a.png"
        // becomes "ui/a.png". The folder must therefore come without a slash at its end.
        if (!entry->is_directory(ignored)) files.push_back(entry->path().string().substr(folder.size() + 1));
    }
    return files;
}

// Never destroyed: at the end of the process, what its assets stand on may be gone before them.
std::shared_ptr<AssetSource>& PackagedSource() {
    static auto* source = new std::shared_ptr<AssetSource>;
    return *source;
}

}  // namespace

void Assets::ReleaseUnused() {
    // Does not build a source just to empty it.
    if (PackagedSource()) PackagedSource()->ReleaseUnused();
}

AssetSource& Assets::Packaged() {
    std::shared_ptr<AssetSource>& source = PackagedSource();
    static std::string folder;
    // A new folder replaces the source together with all that it held, so do not keep the returned
    // reference for long.
    if (!source || folder != Folders::Packaged()) {
        folder = Folders::Packaged();
        // The reader has its own copy of the folder, as it may run on the loading thread while the
        // static one changes.
        const auto read = [root = folder + '/'](const std::string& file, std::string& bytes) {
            return ReadFile(root + file, bytes);
        };
        source = std::make_shared<AssetSource>(ListFiles(folder), read, true);
    }
    return *source;
}

std::shared_ptr<Asset> Assets::Load(const Kind& kind, std::string_view path) {
    AssetSource* making = AssetSource::Making();
    auto asset = (making && making->Has(kind, path) ? *making : Packaged()).Load(kind, path);
    // Fires for damaged assets too, since Load() answers none for both.
    if (!asset) Missing.Fire(kind, path);
    return asset;
}

void Assets::FailUnknownKind(const char* type) {
    throw InvalidOperationException(std::string("No kind of asset was registered for ") + type);
}

void RegisterAssetTypes() {
    Assets::Register<TextAsset>({"text",
                                 {".txt", ".json", ".csv", ".bytes"},
                                 [](const std::string&, std::string bytes) {
                                     auto asset = std::make_shared<TextAsset>();
                                     // Needs nothing but the bytes, so this kind is marked as one
                                     // that any thread may make.
                                     asset->Text = std::move(bytes);
                                     return std::shared_ptr<Asset>(std::move(asset));
                                 },
                                 true});
    Assets::Register<DataFile>({"data file", {".data"}, [](const std::string& path, std::string text) {
                                    // The path is asked for without its ending, which is put back
                                    // here. This kind is not marked for other threads, so it is
                                    // made on the main thread.
                                    return std::shared_ptr<Asset>(DataFile::FromText(text, path + ".data"));
                                }});
}

}  // namespace morvik::engine
