/*
 * Loads the shipped assets and bundles as the engine would, so that a broken file fails here and
 * not on a device. The first test walks the packaged folder and picks the check by the file's
 * ending. The second opens the bundles and judges them by the log, which has to stay empty.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "app/registered_types.h"
#include "core/support/files.h"
#include "engine/assets/assets.h"
#include "engine/assets/bundle.h"
#include "engine/assets/data_file.h"
#include "engine/device/device.h"
#include "engine/drawing/material.h"
#include "engine/motion/animation.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "server/asset_host.h"
#include "tests/engine/temporary_folder.h"

namespace morvik {
namespace {

// Every template, scene, data file, motion and material that ships is built once; all that is wrong is told with file
// and line.
TEST(AssetsCheckTest, AllThatShipsIsSound) {
    RegisterAllTypes();
    const engine::World world;

    const std::filesystem::path folder = engine::Folders::Packaged();
    int checked = 0;
    // Without this option the walk would pass over folders that are only linked in.
    const auto options = std::filesystem::directory_options::follow_directory_symlink;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, options)) {
        const std::string file = entry.path().lexically_relative(folder), ending = entry.path().extension();
        // Assets are loaded by their path without the ending: "a/b.motion" is asked for as "a/b".
        const std::string path = file.substr(0, file.size() - ending.size());
        if (ending == ".tree") {
            const std::optional<std::string> text = ReadFile(entry.path());
            ASSERT_TRUE(text) << file;
            // Each problem becomes a failure of its own, so one run shows them all.
            for (const auto& problem : engine::Template::Check(*text, file)) ADD_FAILURE() << problem.ToString();
        } else if (ending == ".motion") {
            EXPECT_TRUE(engine::Assets::Load<engine::AnimationClip>(path)) << file;
        } else if (ending == ".data") {
            EXPECT_TRUE(engine::Assets::Load<engine::DataFile>(path)) << file;
        } else if (ending == ".states") {
            EXPECT_TRUE(engine::Assets::Load<engine::StateChart>(path)) << file;
        } else if (ending == ".material" || ending == ".glsl") {
            EXPECT_TRUE(engine::Assets::Load<engine::Material>(path)) << file;
        } else {
            // Skips the count as well, so that files of other kinds cannot help to reach the
            // minimum below.
            continue;
        }
        checked++;
    }
    // A wrong or empty folder would otherwise pass without a single check.
    EXPECT_GT(checked, 20) << folder;
}

TEST(AssetsCheckTest, AllThatIsBundledIsSound) {
    RegisterAllTypes();
    const engine::World world;
    const engine::LogLines log;
    for (const std::string& folder : {engine::Folders::Packaged() + "/InternalBundles", AssetHost::BuiltFolder()}) {
        // With an error code a missing folder gives an empty loop instead of an exception, so the
        // test also runs where no bundles have been built.
        std::error_code none;
        for (const auto& entry : std::filesystem::directory_iterator(folder, none)) {
            const auto bundle = engine::Bundle::Open(entry.path());
            ASSERT_TRUE(bundle) << entry.path();
            // The results are not looked at; whatever goes wrong while loading has to show up in
            // the collected log lines.
            bundle->LoadAll<engine::Template>();
            bundle->LoadAll<engine::DataFile>();
            bundle->LoadAll<engine::AnimationClip>();
        }
    }
    EXPECT_EQ(log.Lines, std::vector<std::string>());
}

}  // namespace
}  // namespace morvik
