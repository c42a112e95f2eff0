#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "core/support/event.h"
#include "core/support/routine.h"
#include "engine/assets/asset_source.h"

namespace morvik::engine {

class DataFile;

template <class T>
class AssetLoad : public LoadingOperation {
public:
    std::shared_ptr<T> Result;  // none when there is no such asset
    bool IsDone() const override { return Done; }
    bool Done = false;
};

// Finds assets by their path in the packaged folder, without an ending: "panels/frame", "configuration/battle". The
// type decides which file is meant. A missing asset is none, silently and cheaply; a damaged one is a clear line in the
// log and none. What was loaded stays, as the same object, until ReleaseUnused().
class Assets {
public:
    template <class T>
    static std::shared_ptr<T> Load(std::string_view path) {
        return std::dynamic_pointer_cast<T>(Load(KindOf<T>(), path));
    }
    // Read on a thread of its own and finished on the main thread in a later frame; at once when nothing has to be
    // read.
    template <class T>
    static std::shared_ptr<AssetLoad<T>> LoadAsync(std::string_view path) {
        auto load = std::make_shared<AssetLoad<T>>();
        Packaged().LoadAsync(KindOf<T>(), path, [load](std::shared_ptr<Asset> asset) {
            load->Result = std::dynamic_pointer_cast<T>(std::move(asset));
            load->Done = true;
        });
        return load;
    }
    // All of a folder and the folders below it, by path.
    template <class T>
    static std::vector<std::shared_ptr<T>> LoadFolder(std::string_view folder) {
        std::vector<std::shared_ptr<T>> assets;
        for (const std::string& path : Packaged().Folder(KindOf<T>(), folder)) {
            if (auto asset = Load<T>(path)) assets.push_back(std::move(asset));
        }
        return assets;
    }

    template <class T>
    static bool Exists(std::string_view path) {
        return Packaged().Has(KindOf<T>(), path);
    }
    // Load() found none. Tours fail on sprites and sounds: ask Exists() for those that need not be there.
    static inline Event<const AssetKind&, std::string_view> Missing;

    // Frees all that nobody holds: when memory is short, and when a world ends.
    static void ReleaseUnused();

    // The engine knows textures, sprites, materials, sounds, templates, texts and data files; features add kinds of
    // their own, each by one call at start-up. The first registration of a type holds.
    using Kind = AssetKind;
    template <class T>
    static void Register(Kind kind) {
        if (Slot<T>()) return;
        Slot<T>() = std::make_unique<const Kind>(std::move(kind));
        _kinds.push_back(Slot<T>().get());
    }
    static const std::vector<const Kind*>& Kinds() { return _kinds; }
    template <class T>
    static const Kind& KindOf() {
        static_assert(std::is_base_of_v<Asset, T>);
        using Registered = std::conditional_t<std::is_base_of_v<DataFile, T>, DataFile, T>;
        if (!Slot<Registered>()) FailUnknownKind(typeid(T).name());
        return *Slot<Registered>();
    }

private:
    template <class T>
    static std::unique_ptr<const Kind>& Slot() {
        static std::unique_ptr<const Kind> kind;
        return kind;
    }
    [[noreturn]] static void FailUnknownKind(const char* type);
    static inline std::vector<const Kind*> _kinds;
    static AssetSource& Packaged();
    static std::shared_ptr<Asset> Load(const Kind& kind, std::string_view path);
};

}  // namespace morvik::engine
