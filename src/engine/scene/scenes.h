#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/support/routine.h"
#include "engine/scene/object.h"

namespace morvik::engine {

// A scene that is loading over several frames. Its objects appear all at once when it is done.
class SceneLoad : public LoadingOperation {
public:
    // False holds the scene back at 90 per cent.
    bool AllowActivation = true;
};

// Scenes are template files in "scenes/" with any number of objects at the top. For a reference, the scene lies above
// them: "../Services/Clock", "/Services/Clock". A missing scene is a line in the log, and everything stays as it was.
class Scenes {
public:
    enum class Mode { Single, Additive };  // Single unloads all others

    static void Load(std::string_view name, Mode mode = Mode::Single);
    static std::shared_ptr<SceneLoad> LoadAsync(std::string_view name, Mode mode);
    static void Unload(std::string_view name);  // at once
    static bool IsLoaded(std::string_view name);
    static std::vector<std::string> Loaded();

    // New top-level objects belong to the active scene.
    static const std::string& Active();
    static void SetActive(std::string_view name);

    // The whole tree of the object, from its top-level ancestor on, stays when its scene goes.
    static void KeepAlive(Object& object);

    // How much of a frame loading may take: milliseconds.
    static void SetLoadingBudget(double milliseconds);

private:
    class Loading;
};

}  // namespace morvik::engine
