/*
 * Fills its object with one living figure for each asset bundle of a kind and makes them all move
 * in step. OnStart reads the list of bundles, creates the places at once and starts a loading
 * routine for each; OnFrame then gives the next move to all figures below it.
 */
#include "devtools/figure_parade.h"

#include "client/content/bundles/asset_bundles_manager.h"
#include "core/json/json_text.h"
#include "core/support/clock.h"
#include "core/support/files.h"
#include "engine/device/device.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/art/living_figure.h"

namespace morvik {

namespace {

// All heroes or enemies side by side, who do one move after the other, or a single one again and again.
class FigureParade : public engine::Component {
public:
    // The part of a bundle's name before the first underscore that is compared; OnStart adds the
    // underscore itself.
    std::string Kind = "heroes";
    // When empty, the figures go through all moves in turn.
    std::string Move;

    void OnFrame() override {
        static constexpr const char* Moves[] = {"idle", "windup", "strike", "hit", "cast", "cheer", "stunned", "fall"};
        _seconds += Clock::Current().UnscaledDeltaTime();
        // Unscaled time keeps the parade going at the same pace when the game's time is slowed.
        // The first move comes after 1.3 seconds, not at once.
        if (_seconds < 1.3f) return;
        _seconds = 0;
        const char* next = Moves[_next++ % std::size(Moves)];
        for (LivingFigure* figure : Owner().GetAllInDescendants<LivingFigure>())
            figure->Play(Move.empty() ? next : Move);
    }

protected:
    void OnStart() override {
        // Without a readable file an empty object stands in for the list.
        const std::string text = ReadFile(engine::Folders::Packaged() + "/BundleVersions.json").value_or("{}");
        const JsonNode versions = ParseJson(text);
        for (const auto& field : versions.GetField("bundleNameToVersion").Fields()) {
            const std::string bundle(field.Key.Str());
            if (!bundle.starts_with(Kind + "_")) continue;
            engine::Object& place = engine::Object::Create(bundle, &Owner());
            auto& image = place.Add<engine::Image>();
            image.SetPreserveAspect(true);
            LivingFigure::Of(image);
            StartRoutine(Show(bundle, image));
        }
    }

private:
    // Not by way of the cache, which keeps a few only.
    Routine Show(std::string bundle, engine::Handle<engine::Image> image) {
        // What follows the prefix is the asset's name: with the kind "heroes", "heroes_anna" gives
        // "anna". The bundle name is taken by value, since this routine outlives the loop that
        // starts it.
        const auto load = AssetBundlesManager::LoadAssetAsync(bundle, bundle.substr(Kind.size() + 1));
        co_yield load;
        // The image may have gone during the wait, hence the handle and its test. A failed load
        // leaves the place without a picture.
        if (image && !load->Failed) image->SetSprite(load->GetAsset<engine::Sprite>());
    }

    float _seconds = 0;
    size_t _next = 0;

    COMPONENT(FigureParade, engine::Component)
};
COMPONENT_FIELDS(FigureParade) = {FIELD(Kind), FIELD(Move)};

}  // namespace

void RegisterFigureParade() { engine::ComponentType::Register<FigureParade>(); }

}  // namespace morvik
