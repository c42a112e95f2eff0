/*
 * Checks the language of tours on running games: how steps find, scroll to and tap objects, which
 * message a mistake gives, what restart and quit do to settings, and which language a game starts
 * in. The fixture registers the types, then builds a game that does not draw and a tour on top of
 * it. ShowSample hangs a small tree under the main canvas for the tests that need known objects.
 * FailureOf runs steps and turns an exception into its message, so that an empty text means
 * success.
 */
#include "devtools/tours/tour.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "app/registered_types.h"
#include "client/content/localisation/language.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/user_settings.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/drawing/image.h"
#include "engine/input/button.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

// Returns its text from ShownText, which lets steps such as "expect text" read it without a real
// font or text component.
class SampleLabel : public engine::Image {
public:
    std::string Text;
    std::string ShownText() const override { return Text; }
    COMPONENT(SampleLabel, engine::Image)
};
// The sample tree sets this field as text=, and _id of the next class as id=.
COMPONENT_FIELDS(SampleLabel) = {FIELD(Text)};

// Carries the id that a step names after @, as in @List.Row[1].
class SampleActionId : public engine::Component {
    std::string _id;
    COMPONENT(SampleActionId, engine::Component)
};
COMPONENT_FIELDS(SampleActionId) = {FIELD(_id)};

// A list of which the last row is out of view, and a button under a shade.
constexpr char TourSample[] = R"(Sample anchors=stretch
    List size=400,200
        : RectMask
        : ScrollView content=Rows horizontal=false
        Rows anchors=top pivot=0.5,1 size=400,1000
            Row anchors=top position=0,-50
                : SampleLabel text="First of 1/2"
                : SampleActionId id=List.Row
                : Button
            Row anchors=top position=0,-950
                : SampleLabel text=Last
                : SampleActionId id=List.Row
                : Button
    Hidden position=0,500
        : Image
        : Button
    Shade position=0,500
        : Image
)";

class TourTest : public testing::Test {
protected:
    TourTest() {
        RegisterAllTypes();
        engine::ComponentType::Register<SampleLabel>();
        engine::ComponentType::Register<SampleActionId>();
        // Built here and not as plain members, because the types have to be registered before the
        // game starts.
        _game.emplace(FastGame::Settings{.CanDraw = false});
        _tour.emplace(*_game, "");
    }
    void ShowSample() {
        _game->ShowPage("images");
        _sample = engine::Template::FromText(TourSample, "sample.tree")
                      ->Instantiate(engine::World::Current().FindByTag("MainCanvas"));
        _tour->Patience = 1;
    }
    // Finish runs only if the steps went well, and what it throws counts too. With empty steps
    // this still reports trouble that has come up since the last call.
    std::string FailureOf(const std::string& steps) {
        try {
            _tour->RunText(steps, "test");
            _tour->Finish();
            return "";
        } catch (const std::exception& error) {
            return error.what();
        }
    }

    // The tour is built on the game, so it is declared after it and destroyed before it.
    std::optional<FastGame> _game;
    std::optional<Tour> _tour;
    engine::Handle<engine::Object> _sample;
};

TEST_F(TourTest, ATapScrollsToItsTarget) {
    ShowSample();
    int clicks = 0;
    // Counts clicks on the second row alone. It sits 950 down in a list 200 high, so a tap has to
    // scroll first.
    _sample->Find("List/Rows")->Child(1).Get<engine::Button>()->OnClick.SubscribeForever([&] { clicks++; });
    EXPECT_EQ(FailureOf("expect count Sample/Row == 2; repeat 2 do tap List/Row[-1]"), "");
    // The part after ~ matches a piece of the shown text and so picks the first row. [1] counts
    // from zero and means the last row, like [-1] above: two taps from the repeat and one here
    // make three clicks.
    EXPECT_EQ(FailureOf("tap \"List/~of 1/2\"; tap @List.Row[1]; expect text List == \"First of 1/2 Last\""), "");
    EXPECT_EQ(clicks, 3);
}

TEST_F(TourTest, SaysWhyItFails) {
    ShowSample();
    // Hidden and Shade share a position and the later sibling lies on top, so the tap is stopped
    // there. In the third case 1+1 is worked out, as two rows are not more than two, but the
    // message quotes it as written.
    const std::pair<const char*, const char*> cases[] = {
        {"tap Hidden", "it lies under MainCanvas/Sample/Shade"},
        {"expect see Rows/Hidden", "Rows/Hidden is not shown"},
        {"expect count Row > 1+1", "Row is \"2\", not > 1+1"},
        {"tip Row", "There is no step \"tip\""},
        {"expect count Row", "Write: count TARGET OP N"},
        {"server donnate", "The server has no command"},
        {"open hero", "Write: open hero ID"},
    };
    // Compares a part only, since the full message may say more around it.
    for (const auto& [steps, message] : cases) EXPECT_THAT(FailureOf(steps), testing::HasSubstr(message));

    engine::Assets::Load<engine::Sprite>("no_such_picture");
    EXPECT_EQ(FailureOf("wait 0.1"), "Missing sprite: no_such_picture");
    engine::EngineLog::Write(LogKind::Error, "Out of soup");
    // The missing sprite is not named again: a complaint is reported once and does not spoil the
    // steps after it.
    EXPECT_EQ(FailureOf("wait 0.1"), "Error: Out of soup");
    _game->Allow("soup");
    engine::EngineLog::Write(LogKind::Error, "More soup");
    // An allowed line no longer fails the steps, but it stays in the log, where a step can look
    // for it.
    EXPECT_EQ(FailureOf("expect log \"More soup\""), "");
}

TEST_F(TourTest, KillsAsAPhoneDoesAndNoticesThatTheAppQuits) {
    // The amount hardly matters here; the step can pass only when the game has a state to read.
    ASSERT_EQ(FailureOf("expect state gold >= 0"), "");
    UserSettings::Settings().ChatHintShown = true;
    ASSERT_EQ(FailureOf("restart; expect state gold >= 0"), "");
    EXPECT_FALSE(UserSettings::Settings().ChatHintShown);  // nobody was asked to save it
    // The restart has dropped the change, so it is made again for quit, which does save it.
    UserSettings::Settings().ChatHintShown = true;
    ASSERT_EQ(FailureOf("quit; expect state gold >= 0"), "");
    EXPECT_TRUE(UserSettings::Settings().ChatHintShown);

    // When the app itself quits, the steps that follow fail, unlike after the step "quit"; a
    // restart gets the tour going again.
    engine::Device::Current().Quit();
    EXPECT_EQ(FailureOf("wait 0.1"), "The app has quit");
    EXPECT_EQ(FailureOf("restart; expect state gold >= 0"), "");
}

TEST_F(TourTest, FailsWhenTheServerComesToAnotherState) {
    ASSERT_EQ(FailureOf("expect state gold >= 0; wait 3; server conflict"), "");
    _game->Progress()->StartAutomaticTesting();
    // Without its first letter the word matches both "Conflict" and "conflict".
    EXPECT_THAT(FailureOf(""), testing::HasSubstr("onflict"));
}

TEST(FastGameTest, AFormerPlayerTooIsShownTheLanguageThatWasAskedFor) {
    RegisterAllTypes();
    const ScratchFolder folder;
    // The games share one folder, so the second and third find the player of the one before.
    // French must win over the stored German, and the empty text asks for nothing, which leaves
    // French in place.
    for (const std::string language : {"German", "French", ""}) {
        // Destroyed at the end of each round, before the next game opens the same folder.
        const FastGame game({.CanDraw = false, .DataFolder = folder.Path, .Language = language});
        EXPECT_EQ(NameOf(Language::Current()), language.empty() ? "French" : language);
    }
}

}  // namespace
}  // namespace morvik
