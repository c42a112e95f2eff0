/*
 * Types, taps and clicks into input fields, a selector, a drop-down menu and controls found by id.
 * Most outcomes are appended to one string, _told, so a single comparison proves which callbacks
 * ran, in which order and that no others did. Keyboard text is injected into whichever field is
 * being edited, so a test first taps a field or calls StartEdit.
 */
#include "engine/drawing/image.h"
#include "engine/input/keyboard.h"
#include "tests/ui/toolkit/toolkit_test.h"
#include "ui/toolkit/automation/action_ids.h"
#include "ui/toolkit/automation/input_dispatcher.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/entry/drop_down_menu.h"
#include "ui/toolkit/widgets/entry/text_arrow_selector.h"
#include "ui/toolkit/widgets/entry/zor_input_field.h"

namespace morvik {
namespace {

class EntryTest : public ToolkitTest {
protected:
    ZorInputField& Field(const std::string& settings, const std::string& place = "") {
        // The place ends up on the line of the object and the settings on the line of its
        // component, so the order of the two pieces matters.
        auto& field = Make<ZorInputField>("Input < templates/ui/input " + place + "\n    : ZorInputField " + settings);
        field.OnSubmit = [this](const std::string& text) { _told += "submit " + text + ";"; };
        field.OnKeyboardClosed = [this] { _told += "closed;"; };
        return field;
    }
    void Type(std::string_view text) {
        engine::Input::Current().InjectText(text);
        // Injected text reaches the field as frames run, so callers may check right after this.
        RunFrames(2);
    }
    static engine::Object& Part(const engine::Component& widget, const char* path) {
        return *widget.Owner().Find(std::string("TemplateContents/") + path);
    }

    std::string _told;
};

TEST_F(EntryTest, TypingIsHeldToTheLimitAndSubmitted) {
    ZorInputField& field = Field("characterLimit=6");
    EXPECT_TRUE(Part(field, "PlaceholderText").Active());
    Tap(field);
    Type("ab");
    EXPECT_FALSE(Part(field, "PlaceholderText").Active() || Part(field, "CharacterLimit").Active());
    Type("cde\U0001F600");  // two units, with room for one
    // The last character is dropped whole, not cut in half, and the rest of the same input stays.
    EXPECT_EQ(field.Text(), "abcde");
    EXPECT_EQ(Part(field, "CharacterLimit").Get<StyledText>()->ShownText(), "Characters left: 1");
    // One more letter fits, "ghi" is dropped, and the line break still submits. A submit does not
    // also report that the keyboard closed.
    Type("fghi\n");
    EXPECT_EQ(_told, "submit abcdef;");
    EXPECT_EQ(field.Text(), "abcdef");

    Tap(field);
    // A backspace and an escape: the text has been edited, yet closing in this way submits
    // nothing.
    Type("\b\x1b");
    EXPECT_EQ(_told, "submit abcdef;closed;");
}

TEST_F(EntryTest, OneFieldEditsAtATime) {
    ZorInputField &first = Field(""), &second = Field("", "position=0,300");
    Tap(first);
    Type("one");
    second.ClearTextOnStartEdit = true;
    second.StartEdit("old");
    Type("two");
    // Starting the second field takes the keyboard from the first, which keeps its text and
    // reports neither a submit nor a closing. "old" is gone because the second clears its text on
    // starting.
    EXPECT_EQ(first.Text() + second.Text() + _told, "onetwo");

    // Must close the keyboard that is open now as well as refuse the tap that follows.
    second.SetEditingEnabled(false);
    Tap(second);
    EXPECT_FALSE(first.KeyboardOpen() || second.KeyboardOpen());
}

TEST_F(EntryTest, TheCaretStandsBehindWhatWasTyped) {
    engine::Renderer::Open(engine::Renderer::Target::OffScreen, 1080, 1920);
    ZorInputField& field = Field("");
    const engine::Transform& caret = Part(field, "Mask/Resizer/Text/Caret").Transform();
    Tap(field);
    // Gives the distance that the caret moved, negative to the left, and at each step checks the
    // place told to the keyboard.
    const auto moves = [&](std::string_view text) {
        const float before = caret.Position().x;
        Type(text);
        RunFrames(2);
        // There an input method offers its characters.
        EXPECT_TRUE(engine::Keyboard::OpenCaret().Contains(caret.Position().XY()));
        return caret.Position().x - before;
    };
    RunFrames(2);
    // Spaces at the end of a line must widen it too, or the caret would stand still until the next
    // letter.
    for (const char* text : {" ", " ", "a", " ", " ", ":", "["}) EXPECT_GT(moves(text), 5) << "after " << field.Text();
    field.Reset();
    RunFrames(2);
    // The first Hebrew letter may move the caret to another side, so its distance is not checked;
    // the second must push it left.
    moves("א");
    EXPECT_LT(moves("ב"), -5);

    const Rect mask = Part(field, "Mask").Transform().Rect();
    for (const char* letter : {"ב", "a"}) {  // its end stays in sight, whichever way it grows
        field.Reset();
        for (int32_t i = 0; i < 100; i++) Type(letter);
        RunFrames(2);
        // Both sides of the check are in the mask's own coordinates, hence the ToLocal.
        EXPECT_TRUE(mask.Contains(Part(field, "Mask").Transform().ToLocal(caret.Position()).XY())) << letter;
    }
}

TEST_F(EntryTest, ATextOfSpacesIsEmpty) {
    ZorInputField& field = Field("");
    Tap(field);
    // An ideographic space and a zero-width space count as blank like the plain one, so an empty
    // text is submitted. Next to letters, as below, a space at the end is kept.
    Type(" \u3000\u200B\n");
    EXPECT_EQ(field.Text() + _told, "submit ;");
    EXPECT_TRUE(Part(field, "PlaceholderText").Active());
    Tap(field);
    Type("a b \n");
    EXPECT_TRUE(field.Text().ends_with("a b "));
}

TEST_F(EntryTest, ASubmitMayDestroyItsField) {
    ZorInputField& field = Field("");
    const engine::Handle<ZorInputField> handle = field;
    // Replaces the callback set by Field and captures a handle instead of the reference: the
    // handle turns false with the object, while the reference would dangle.
    field.OnSubmit = [handle](const std::string&) { handle->Owner().Destroy(); };
    Tap(field);
    Type("bye\n");
    EXPECT_FALSE(handle);
}

TEST_F(EntryTest, TheSelectorGoesRound) {
    auto& selector = Make<TextArrowSelector>("Selector < templates/ui/selector");
    selector.Configure(3, 2, [this](int32_t index) { _told += std::to_string(index); });
    for (const char* arrow : {"IncreaseButton", "DecreaseButton", "DecreaseButton"})
        Tap(*Part(selector, arrow).Get<CustomButton>());
    // Configure reports the start index 2 at once. One step up wraps round to 0, one down wraps
    // back to 2, and the last gives 1.
    EXPECT_EQ(_told, "2021");
}

TEST_F(EntryTest, AMenuRunsOneActionAndCloses) {
    auto& menu = Make<DropDownMenu>("Menu < templates/ui/drop_down");
    const auto entry = [this](const char* name) { return BaseButtonInfo{name, [=, this] { _told += name; }, nullptr}; };
    for (const bool again : {false, true}) {
        menu.ShowDropDown({540, 960}, "gallery.farm", "gallery.info", true, {entry("a"), entry("b"), entry("c")});
        // On the first showing the buttons still have to grow in, from a scale of 0. Showing the
        // open menu again leaves them at full size.
        EXPECT_EQ(menu.GetButton(2)->Transform().LocalScale().x, again ? 1 : 0);
    }
    EXPECT_FALSE(menu.GetButton(3));
    RunFrames();
    EXPECT_EQ(menu.Owner().Find("Band")->Transform().Size().x, 798);
    Tap(*menu.GetButton(1));
    EXPECT_EQ(_told, "b");
    EXPECT_FALSE(menu.Owner().Active());
}

TEST_F(EntryTest, ScriptsFindControlsByTheirIdsAndClickThem) {
    for (const char* y : {"0", "400", "200"}) {
        auto& button = Make<CustomButton>(std::string("Row < templates/ui/button position=0,") + y +
                                          "\n    : DynamicActionId id=Claim");
        button.OnClick = [=, this] { _told += y; };
    }
    RunFrames();
    // Positions decide the index, not the order of creation. With the first row switched off,
    // index 0 moves on to the one at 200; by creation it would be the one at 400. Inactive rows do
    // not count, so index 2 is gone.
    DynamicActionId::GetAt("Claim", 0)->Owner().SetActive(false);
    EXPECT_FALSE(DynamicActionId::ContainsKey("Claim", 2));
    InputDispatcher::FireClickAt(DynamicActionId::GetAt("Claim", 0)->RectTransform());
    EXPECT_EQ(_told, "200");
    EXPECT_TRUE(_canvas->Find("DebugPoint")->Active());
    RunFrames(130);
    EXPECT_FALSE(_canvas->Find("DebugPoint")->Active());

    auto& first = Make<UniqueActionId>("A\n    : UniqueActionId id=One");
    auto& second = Make<UniqueActionId>("B\n    : UniqueActionId id=Two");
    // The id is taken, so the call throws and "One" stays with its first owner. Destroying the
    // second gives up "Two".
    EXPECT_THROW(second.SetId("One"), Exception);
    second.Owner().Destroy();
    EXPECT_EQ(UniqueActionId::GetAt("One"), &first);
    EXPECT_FALSE(UniqueActionId::ContainsKey("Two"));
}

}  // namespace
}  // namespace morvik
