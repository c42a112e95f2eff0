/*
 * Reads object trees from text, copies them into a world and checks both the result and the
 * mistakes that are reported. Sample has a field of nearly every kind that text can set, and
 * counts its enabling and its news of changed fields. FromText builds a template and Instantiate
 * makes a live copy whose references point into the copy, while Check returns the problems of a
 * text as a list. Tests that build on other templates write these into a temporary folder first.
 */
#include "engine/scene/template.h"

#include <gtest/gtest.h>

#include "engine/engine.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world.h"
#include "tests/engine/temporary_folder.h"

namespace morvik::engine {
namespace {

// Text must use these names, as in mood=Wild; another word is reported together with the name
// Mood.
MORVIK_ENUM(Mood, Calm, Wild)

struct Slot {
    Handle<Object> Place;
    int32_t Count = 0;
    FIELD_STRUCT(Slot)
};
FIELD_STRUCT_FIELDS(Slot) = {FIELD(Place), FIELD(Count)};

class Sample : public Component {
public:
    std::string Text;
    float Speed = 1;
    // Qualified because the field has the name of its type: a plain Mood would change its meaning
    // within the class, which C++ does not allow. Curve below is the same case.
    engine::Mood Mood = engine::Mood::Calm;
    Vector2 Offset;
    morvik::Color Tint;
    std::vector<morvik::Color> Glows;
    engine::Curve Curve;
    std::vector<Slot> Slots;
    Handle<Sample> Friend;
    Handle<Object> _child;
    std::shared_ptr<Template> Inside;
    int Enabled = 0, Told = 0;

    void OnEnabled() override { Enabled++; }
    void OnFieldsChanged() override { Told++; }

    COMPONENT(Sample, Component)
};
// _child is written as child in text. Enabled and Told are not listed, so text cannot set them and
// a copy starts counting at 0.
COMPONENT_FIELDS(Sample) = {
    FIELD(Text),  FIELD(Speed), FIELD(Mood),   FIELD(Offset), FIELD(Tint),   FIELD(Glows),
    FIELD(Curve), FIELD(Slots), FIELD(Friend), FIELD(_child), FIELD(Inside),
};

// One test reads this whole, another breaks it at random. A path starts at the object that holds
// the component: "." is that object and ".." its parent. Brackets let a value run over several
// lines, with comments in between.
constexpr char Sheet[] = R"(
# Everything that a file can say
Panel anchors=stretch,top size=0,80 tag=Head
    : Sample text="two words # and a \"quote\"" speed=2.5 mood=Wild tint=#FF8000
             offset=3,-4 curve=[0:0, 0.5:2, 1:1] child="Left part/Deep"
             slots=[{place="Left part" count=3}, {place=.}]
             glows=[#FF8000, #00FF00,  # two of them
                    #0000FF]           # and a third
    "Left part" position=10,20 active=false
        : Sample friend=..
        Deep
)";

class TemplateTest : public testing::Test {
protected:
    TemplateTest() {
        ComponentType::Register<Sample>();
        InitializeEngine();
    }
    World _world;
};

TEST_F(TemplateTest, CopiesPointIntoThemselves) {
    const auto sheet = Template::FromText(Sheet, "sheet.tree");
    // The template's own objects run no enabling hook; that is left to the copies.
    EXPECT_EQ(sheet->Root().Get<Sample>()->Enabled, 0);

    Object& parent = Object::Create("parent");
    parent.Transform().SetSize({500, 300});
    Object& copy = sheet->Instantiate(&parent);
    Sample& sample = *copy.Get<Sample>();
    EXPECT_EQ(copy.Tag(), "Head");
    // The stretched width is the parent's 500 plus the 0 of size. The height is not stretched and
    // stays 80.
    EXPECT_EQ(copy.Transform().Size(), (Vector2{500, 80}));
    EXPECT_EQ(sample.Enabled, 1);
    EXPECT_EQ(sample.Text, "two words # and a \"quote\"");
    EXPECT_EQ(sample.Speed, 2.5f);
    EXPECT_EQ(sample.Mood, Mood::Wild);
    EXPECT_EQ(Color32(sample.Tint), Color32(255, 128, 0));
    EXPECT_EQ(sample.Offset, (Vector2{3, -4}));
    EXPECT_EQ(sample.Glows, (std::vector<Color>{{1, 128 / 255.0f, 0}, {0, 1, 0}, {0, 0, 1}}));
    EXPECT_EQ(sample.Curve.Keys().size(), 3u);

    Object* left = copy.Find("Left part");
    ASSERT_TRUE(left);
    EXPECT_FALSE(left->Active());
    EXPECT_EQ(left->Get<Sample>()->Enabled, 0);
    // The path ".." is followed within the copy, so it leads to the copy's Sample and not to the
    // template's.
    EXPECT_EQ(left->Get<Sample>()->Friend.Get(), &sample);
    EXPECT_EQ(sample._child.Get(), left->Find("Deep"));
    ASSERT_EQ(sample.Slots.size(), 2u);
    EXPECT_EQ(sample.Slots[0].Place.Get(), left);
    EXPECT_EQ(sample.Slots[0].Count, 3);

    // A live object is copied the same way.
    Object& second = Template::Copy(copy);
    EXPECT_EQ(second.Get<Sample>()->_child.Get(), second.Find("Left part/Deep"));
}

TEST_F(TemplateTest, AllMistakesAreToldWithTheirLines) {
    const auto problems = Template::Check(R"(Panel anchors=up
    : Sampel
    : Sample speed=fast height=3 friend=Nobody mood=Angry
             offset=1,2,3 tint=#12 speed=1
    Part color=1
      : Sample text="open
  nonsense [
)",
                                          "bad.tree");
    std::string told;
    for (const auto& problem : problems) told += problem.ToString() + "\n";
    for (const char* part : {
             "bad.tree:1: \"up\" is no anchor",
             "bad.tree:2: there is no component \"Sampel\"",
             "bad.tree:3: \"fast\" is no number",
             "bad.tree:3: Sample has no field \"height\"",
             "bad.tree:3: there is no object \"Nobody\"",
             "bad.tree:3: Mood has no value \"Angry\"",
             "bad.tree:4: 2 numbers are expected, not 3",
             "bad.tree:4: \"#12\" is no colour",
             "bad.tree:4: \"speed\" is set twice",
             "bad.tree:5: an object has no setting \"color\"",
             "bad.tree:6: a closing quote is missing",
             "bad.tree:7: key=value expected",
         }) {
        EXPECT_NE(told.find(part), told.npos) << part << "\n--- told:\n" << told;
    }
}

TEST_F(TemplateTest, EqualNamesAreDifferentParts) {
    const auto row = Template::FromText(R"(Row
    : Sample speed=1
    : Sample speed=2
    Star position=1,0
    Star position=2,0
)",
                                        "row.tree");
    ASSERT_EQ(row->Root().ChildCount(), 2);
    // The second Star keeps its own position instead of being merged into the first.
    EXPECT_EQ(row->Root().Child(1).Transform().AnchoredPosition().x, 2);
    EXPECT_EQ(row->Root().GetAllInDescendants<Sample>().size(), 2u);
}

// Lines under Yes change the parts that the button brings, matched by name in their order: the
// first Star line takes the first star, the second one hides the second. A + adds a part instead.
// The children of Yes are then Label and three stars, at 0 to 3.
TEST_F(TemplateTest, BuildsOnOthersAndChangesTheirParts) {
    const TemporaryFolder folder;
    std::filesystem::create_directories(folder / "assets/widgets");
    WriteFile(folder / "assets/widgets/button.tree", R"(Button size=300,100
    : Sample text=button friend=Label child=Label
    Label
        : Sample text=ok
    Star position=1,0
    Star position=2,0
)");
    WriteFile(folder / "assets/widgets/shade.tree", "Shade anchors=stretch size=0,0\n");
    // Builds on itself, so loading it must end with nothing instead of going round forever.
    WriteFile(folder / "assets/widgets/loop.tree", "Loop < widgets/loop\n");
    const auto dialog = Template::FromText(R"(Dialog
    Yes < widgets/button position=0,50
        : Sample speed=3 friend=""
        Label
            : Sample text=yes
        Star
        Star active=false
        + Star position=3,0
    Label
    Shade < widgets/shade
)",
                                           "dialog.tree");
    const Object& copy = dialog->Instantiate();
    EXPECT_EQ(copy.Find("Shade")->Transform().Size(), copy.Transform().Size());
    Object& yes = *copy.Find("Yes");
    const Sample& sample = *yes.Get<Sample>();
    EXPECT_EQ(yes.Transform().Size(), (Vector2{300, 100}));
    EXPECT_EQ(sample.Text, "button");
    EXPECT_EQ(sample.Speed, 3);
    EXPECT_FALSE(sample.Friend);  // taken back
    // The dialog has a Label of its own, but the button's path still leads to the button's Label.
    EXPECT_EQ(sample._child.Get(), yes.Find("Label"));
    EXPECT_EQ(yes.Find("Label")->Get<Sample>()->Text, "yes");
    ASSERT_EQ(yes.ChildCount(), 4);  // the third star is new
    EXPECT_FALSE(yes.Child(2).Active());
    EXPECT_EQ(yes.Child(3).Transform().AnchoredPosition().x, 3);
    EXPECT_FALSE(Assets::Load<Template>("widgets/loop"));
}

TEST_F(TemplateTest, MistakesThatWouldBuildSomethingElseAreRefused) {
    const TemporaryFolder folder;
    const LogLines log;
    WriteFile(folder / "assets/card.tree", "Card\n    Label\n");
    WriteFile(folder / "assets/mirror.tree", "Mirror\n    : Sample inside=mirror\n");
    // A text, then the line number and the start of its message. In the fourth case child is left
    // out, which is a mistake, while an explicit friend="" is accepted.
    const std::pair<const char*, const char*> cases[] = {
        {"A\n    B\n    : Canvas\n", "3: the components of \"A\" stand before its children"},
        {"A\n    B\n        C\n      D\n", "4: the line is not indented as its siblings"},
        {"A < card\n    Lable\n", "2: \"A\" brings no such part along"},
        {"A\n    : Sample friend=\"\"\n", "2: Sample needs its reference \"child\""},
        {"A\n    : Image color=$nihgt\n", "2: the palette has no colour \"nihgt\""},
        {"A\n    : Sample friend=. child=. glows=[#000000,\n        #00]\n", "3: \"#00\" is no colour"},
        {"A < mirror\n", "1: there is no sound template"},
    };
    for (const auto& [text, message] : cases) {
        const auto problems = Template::Check(text, "a.tree");
        // Exactly one problem: a mistake must not draw further messages after it.
        ASSERT_EQ(problems.size(), 1u) << text;
        EXPECT_TRUE(problems[0].ToString().starts_with(std::string("a.tree:") + message)) << problems[0].ToString();
    }
    EXPECT_TRUE(log.Contain("mirror.tree needs itself"));
}

TEST_F(TemplateTest, ReadsPaletteNamesStretchedAnchorsAndWaysBetweenKeys) {
    const TemporaryFolder folder;
    // red-dark stands before red, so a lookup content with a matching beginning would give 800000
    // for red.
    WriteFile(folder / "assets/art/palette.txt", "\nred-dark 800000\nred ff0000");
    const auto made = Template::FromText(
        "A anchors=stretch,top\n    : Sample tint=$red:0.5 curve=[0:0:linear, 1:4:step, 2:0]\n", "a.tree");
    const Sample& sample = *made->Root().Get<Sample>();
    // No size is given: the stretched width adds 0 to the parent's, and the height falls back to
    // 100.
    EXPECT_EQ(made->Root().Transform().SizeDelta(), (Vector2{0, 100}));
    EXPECT_EQ(sample.Tint, (Color{1, 0, 0, 0.5f}));
    // linear rises from 0 to 4 within one second, which gives 1 at 0.25; step holds the 4 until
    // the key at 2.
    EXPECT_FLOAT_EQ(sample.Curve.Evaluate(0.25f), 1);
    EXPECT_EQ(sample.Curve.Evaluate(1.9f), 4);
}

TEST_F(TemplateTest, PlacesDoNotDependOnTheOrderOfTheirSettings) {
    const auto panel = Template::FromText(
        "Panel size=400,300\n    Bar margins=10,20,30,40 pivot=0,1 anchors=stretch\n"
        "    Deep position=5,6,7 anchors=left,top\n",
        "panel.tree");
    const Transform& bar = panel->Root().Find("Bar")->Transform();
    // Margins are left, top, right, bottom, so the lower corner is (left, bottom) and the upper
    // one (-right, -top). They stand before pivot and anchors in the text, which must not shift
    // them.
    EXPECT_EQ(bar.OffsetMin(), (Vector2{10, 40}));
    EXPECT_EQ(bar.OffsetMax(), (Vector2{-30, -20}));
    const Transform& deep = panel->Root().Find("Deep")->Transform();
    EXPECT_EQ(deep.AnchoredPosition(), (Vector2{5, 6}));
    EXPECT_EQ(deep.LocalPosition().z, 7);
}

TEST_F(TemplateTest, CopiedFieldsAreTold) {
    Sample& from = Object::Create("from").Add<Sample>();
    Sample& to = Object::Create("to").Add<Sample>();
    from.Text = "new";
    // A reference to the source itself is taken over as it is; CopyFields does not turn it towards
    // the target as copying a whole tree would.
    from.Friend = from;
    Template::CopyFields(to, from);
    EXPECT_EQ(to.Text, "new");
    EXPECT_EQ(to.Friend.Get(), &from);
    // The news comes once for the whole set of fields, not once per field.
    EXPECT_EQ(to.Told, 1);
}

TEST_F(TemplateTest, AnyTextEndsInAListOfProblems) {
    // Nesting this deep must be refused with a problem and not exhaust the stack.
    std::string deep = "Panel\n    : Sample slots=";
    for (int i = 0; i < 100'000; i++) deep += "{slots=";
    EXPECT_FALSE(Template::Check(deep, "deep.tree").empty());

    std::string text = Sheet;
    uint32_t random = 7;
    for (int round = 0; round < 3000; round++) {
        std::string broken = text;
        for (int i = 0; i < 4; i++) {
            // Plain arithmetic that wraps at 32 bits, so a failing round comes back on the next
            // run.
            random = random * 1664525 + 1013904223;
            const size_t at = random % broken.size();
            // The top four bits give 0 to 15: the first three cases come for one value each, the
            // other 13 values replace a single character.
            switch (random >> 28) {
                case 0: broken.erase(at, 10); break;
                case 1: broken.insert(at, "[[[[{{"); break;
                case 2: broken.insert(at, "\n    "); break;
                // The literal has 15 characters, so index 15 picks its closing zero and puts that
                // into the text too.
                default: broken[at] = " :=<,[]{}\"#\n\\x9"[(random >> 12) % 16];
            }
        }
        // The result is not looked at; what counts is that Check returns without a crash or an
        // escaping exception.
        Template::Check(broken, "broken.tree");
    }
}

}  // namespace
}  // namespace morvik::engine
