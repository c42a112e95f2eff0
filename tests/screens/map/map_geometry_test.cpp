/*
 * Checks the geometry of the map by numbers: pins inside their provinces, quest places apart,
 * levels and dots along a path, the outline of a glow, and a marker's size under zoom. The first
 * two tests read the shipped configuration, while the later ones build small shapes whose results
 * can be worked out by hand. Tests that need a province's outline get it from MakeShape, which
 * builds the view under the fixture's canvas.
 */
#include "engine/assets/assets.h"
#include "rules/configuration/client_config.h"
#include "rules/configuration/configuration_files.h"
#include "screens/map/map_client_configuration.h"
#include "screens/map/quests/quests_client_configuration.h"
#include "screens/map/view/decorations.h"
#include "screens/map/view/map_view_controller.h"
#include "screens/map/view/world_province_view.h"
#include "tests/ui/toolkit/toolkit_test.h"
#include "ui/toolkit/lists/zoom_gesture_handler.h"

namespace morvik {
namespace {

class MapGeometryTest : public ToolkitTest {
protected:
    // Every call adds a new inactive parent with its own controller, because Init needs one.
    // Nothing here removes earlier shapes, so they pile up under the canvas during a test, and the
    // returned reference points into that tree.
    WorldProvinceView& MakeShape(const MapClientConfiguration& map, const std::string& id) {
        engine::Object& hidden = engine::Object::Create("Hidden", _canvas);
        hidden.SetActive(false);
        WorldProvinceView& shape = engine::Object::Create(id, &hidden).Add<WorldProvinceView>();
        shape.Init(map, id, true, hidden.Add<MapViewController>());
        return shape;
    }
};

TEST_F(MapGeometryTest, EveryShippedLevelHasItsPinInsideItsProvince) {
    const auto shipped = ReadDefaultConfigAndId("assets/rules").Apply();
    // This shared_ptr points at the Logic member but shares ownership of the whole configuration,
    // so the rules cannot outlive the object that contains them.
    const std::shared_ptr<const LogicConfiguration> rules(shipped, &shipped->Logic);
    for (const MapSeasons season : {MapSeasons::Season1, MapSeasons::Season2}) {
        for (const LevelDifficultyMode difficulty : {LevelDifficultyMode::Normal, LevelDifficultyMode::Hard}) {
            const auto map = MapClientConfiguration::Of(season, difficulty, rules);
            // Without this check an empty season would pass, since the loop below would test
            // nothing.
            ASSERT_FALSE(map->LevelsOfSeason().empty());
            for (const auto& level : map->LevelsOfSeason()) {
                const ProvinceData* province = map->FindProvince(level->Id.ProvinceId);
                ASSERT_TRUE(province && level->Id.Index < std::ssize(province->LevelPositions)) << level->Id.ToString();
                const WorldProvinceView& shape = MakeShape(*map, province->Id);
                // Level positions are offsets from the centre of the shape's bounds, not from its
                // origin.
                const Vector2 pin = shape.Bounds().Center() + province->LevelPositions[level->Id.Index];
                EXPECT_TRUE(shape.HitTest(shape.Transform().ToWorld(pin).XY())) << level->Id.ToString();
                // The corner of the bounding box must miss, which shows that HitTest follows the
                // outline. A test against the box alone would accept this point.
                EXPECT_FALSE(shape.HitTest(shape.Transform().ToWorld(shape.Bounds().Min()).XY())) << province->Id;
            }
        }
    }
}

TEST_F(MapGeometryTest, NoTwoQuestsStandOnEachOther) {
    const auto quests = engine::Assets::Load<QuestsClientConfiguration>("Configuration/QuestsConfig");
    std::vector<Vector2> places = quests->MapSpawnPoints;
    places.push_back(quests->ClassQuestSpawnPoint);
    const auto view = engine::Assets::Load<engine::Template>("Prefabs/Activities/QuestView");
    const engine::Object& expedition = *view->Instantiate(_canvas).Find("Scroll/Content/Slots/Expedition");
    places.push_back(expedition.Transform().AnchoredPosition());
    constexpr Vector2 Slot{320, 330};  // with its time left
    for (size_t i = 0; i < places.size(); i++) {
        for (size_t j = 0; j < i; j++) {
            const Vector2 apart = places[i] - places[j];
            // Two boxes of equal size are clear of each other as soon as one axis separates them.
            // Places 320 apart in x may share the same y, while 319 in x and 329 in y overlap and
            // fail.
            EXPECT_TRUE(std::abs(apart.x) >= Slot.x || std::abs(apart.y) >= Slot.y) << j << " and " << i;
        }
    }
}

TEST_F(MapGeometryTest, APathHoldsAsManyLevelsAsFitWithThreeDotsBetweenTwo) {
    struct Case {
        int32_t Levels;
        size_t Pins, Dots;
    };
    ProvinceData province;
    province.LevelIconDistance = 100;
    province.LevelPath = {{0, 0}, {125, 0}, {250, 0}};
    // The path is 250 long and icons stand 100 apart, so two whole steps fit and nine levels get
    // three pins. The same province is used again for each case, so the sizes also show that
    // PlaceLevels replaces its lists: appending would give three pins in the second case.
    for (const Case c : {Case{1, 1, 1}, Case{2, 2, 4}, Case{9, 3, 8}}) {
        province.PlaceLevels(c.Levels);
        EXPECT_EQ(province.LevelPositions.size(), c.Pins);
        EXPECT_EQ(province.DotPositions.size(), c.Dots);
    }
    // These are the first five of the eight dots left by the last case. The dots at 0 and 100 are
    // one icon distance apart, with the three others between them.
    const float expected[] = {0, 35, 50, 65, 100};
    for (size_t i = 0; i < std::size(expected); i++) EXPECT_NEAR(province.DotPositions[i].x, expected[i], 2);
}

TEST_F(MapGeometryTest, TheGlowOfASquareIsMitred) {
    MapClientConfiguration map;
    map.Points = {{0, 0}, {0, 100}, {100, 100}, {100, 0}};
    map.Provinces.push_back({.Id = "square", .Points = {0, 1, 2, 3}});
    const engine::Mesh glow = MakeShape(map, "square").GetGlowMesh({}, 1);
    // Four corners with an inner and an outer vertex make 8. Four sides of two triangles with
    // three indices each make 24.
    ASSERT_EQ(glow.VertexCount(), 8);
    EXPECT_EQ(glow.Triangles().size(), 24u);
    for (const int32_t side : {0, 1}) {
        const Vector3 corner = glow.Vertices()[side].Position;
        // The first corner of the square is the origin, so both of its vertices must lie on the
        // diagonal, 20 away on each axis. That is about 28.3 along the diagonal, the length a
        // mitre needs to keep the glow 20 wide beside both sides.
        EXPECT_NEAR(std::abs(corner.x), 20, 0.01f);
        EXPECT_NEAR(corner.x, corner.y, 0.01f);
    }
}

TEST_F(MapGeometryTest, AMarkerKeepsItsSizeWhileTheWheelZooms) {
    auto& zoom = Make<ZoomGestureHandler>(R"(
Scroll anchors=stretch
    : ScrollView content=Content
    Content size=4000,4000
        : HitArea
        : ZoomGestureHandler contentRectangle=. scrollView=.. zoomBounds=.. minScale=0.5 maxScale=2
        Marker
            : IgnoreZoomComponent
)");
    // The scroll is far larger than the zoom range, so the scale must stop at maxScale instead of
    // following the wheel.
    engine::PointerEvent wheel{.Position = {540, 960}, .ScrollDelta = {0, 5000}};
    zoom.OnScroll(wheel);
    EXPECT_FLOAT_EQ(zoom.Content().LocalScale().x, 2);
    // The marker takes the inverse of the content's scale: 2 times 0.5 leaves it at its own size
    // on the screen.
    EXPECT_FLOAT_EQ(zoom.Owner().Find("Marker")->Transform().LocalScale().x, 0.5f);
}

}  // namespace
}  // namespace morvik
