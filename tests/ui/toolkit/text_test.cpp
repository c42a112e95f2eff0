/*
 * Tests how marked-up text becomes codes, lines and meshes, and how a label keeps its shown text
 * up to date. The helpers follow the path of a text: Read turns markup into codes, Wrap breaks
 * them into lines and spells these out, and MeshOf draws them, so that tests can compare plain
 * strings or count vertices. The label tests build on the canvas of ToolkitTest and run frames,
 * because layout, timers and ages move on with those. Language and game time are shared state, set
 * back by the next fixture or by the test itself.
 */
#include "core/support/text.h"
#include "core/time/client_timer.h"
#include "core/time/game_time.h"
#include "engine/assets/assets.h"
#include "rules/common/formatting_tags.h"
#include "rules/social/profile/name_letters.h"
#include "tests/ui/toolkit/toolkit_test.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/glyphs/dynamic_font.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/text_direction.h"
#include "ui/toolkit/text/ui_styles.h"

namespace morvik {
namespace {

class TextTest : public ToolkitTest {
protected:
    static TextBuilder Read(std::string_view markup) {
        UiStyles::Instance();
        TextBuilder text;
        // The base colour comes to 1 * 65536 + 2 * 256 + 3 = 66051, the parameter that the
        // expected strings show wherever [#!] stands.
        text.Append(markup, Color32(1, 2, 3), false, false);
        return text;
    }

    // Commands as "<number:parameter>", but for those of line breaking.
    static std::string Spell(std::span<const int32_t> codes) {
        std::string text;
        for (const int32_t code : codes) {
            const TextBuilder::Command command = TextBuilder::CommandOf(code);
            // The code of a character is the character itself, while a command packs its number
            // and a parameter, so the kind must be known before the code is read.
            if (command == TextBuilder::Character) {
                AppendCharacter(text, static_cast<char32_t>(code));
            } else if (command == TextBuilder::CommandBulletPointIndent) {
                text += '>';
            } else if (command != TextBuilder::CommandLineEnd) {
                text += "<" + std::to_string(command) + ":" + std::to_string(code & TextBuilder::ParamMask) + ">";
            }
        }
        return text;
    }

    // The lines, parted by "|", in a box that is just wide enough for `widest`.
    static std::string Wrap(std::string_view markup, std::string_view widest, float height = 0) {
        // The advances are summed at 40, the size that the breaker gets too, so `widest` just fits
        // and one more letter does not. A box with a height also cuts off what is too low for it.
        FreetypeFont* font = UiStyles::Instance().DefaultFont.get();
        float width = 0;
        const TextBuilder measure = Read(widest);
        for (const int32_t code : measure.Codes()) width += font->GetCharacterAdvance(code, 40);
        const auto vertical = height > 0 ? VerticalWrapMode::Truncate : VerticalWrapMode::Overflow;
        WrappedText lines;
        LineBreaker::Wrap(Read(markup), {font, 40, HorizontalWrapMode::Wrap, vertical, 0, 0, 1, {width, height}},
                          lines);
        std::string text;
        for (size_t i = 0; i < lines.LineCount(); i++) text += (i ? "|" : "") + Spell(lines.Line(i));
        return text;
    }

    // The box starts at 0, 0, so vertices can be compared with its size directly.
    static engine::Mesh MeshOf(std::string_view markup, const TextLook& look, Vector2 size) {
        engine::Mesh mesh;
        std::vector<Vector3> lineEnds;
        DynamicFont& font = *FontManager::GetDynamicFont(UiStyles::Instance().DefaultFont);
        TextMesh{Read(markup), font, look, {0, 0, size.x, size.y}}.Fill(mesh, lineEnds);
        return mesh;
    }
};

TEST_F(TextTest, MarkupBecomesCommandsAndBrokenMarkupStaysText) {
    // Of 3725 seconds, 1h 2m 5s, the two largest units are shown, and a time below zero counts as
    // 0s. The last row is markup that is unknown or incomplete and has to come out as it went in.
    const std::pair<const char*, const char*> cases[] = {
        {"[#0000FF]a[#][#!]", "<1:255>a<2:0><1:66051>"},
        {"[##default]", "<1:16777215>"},
        {"[%150]a[%][%%]", "<4:150>a<5:0><6:0>"},
        {"[*]a[-]b", "<7:0>a<3:0>b"},
        {"[~2:3725] [~2:-5]", "1h 2m 0s"},
        {"a:ANGRY:", "a <9:0>"},
        {"[##Nope] [#12345] [%x] [~:5] :no: [#", "[##Nope] [#12345] [%x] [~:5] :no: [#"},
    };
    for (const auto& [markup, codes] : cases) EXPECT_EQ(Spell(Read(markup).Codes()), codes);
    // The zero-width space before the closing colon keeps the name from being read as an emoji.
    EXPECT_EQ(Spell(Read(DisableEmoji(":gem:")).Codes()), ":gem\u200B:");
    // The line feed and the zero-width space have to stay. The direction override, the broken byte
    // and the private-use character go.
    EXPECT_EQ(FreetypeText::RemoveInvisibleCharacters("a\n\u200B\u202E\xFF\U0010FFFDя"), "a\n\u200Bя");
}

TEST_F(TextTest, TheFontsDrawEveryLetterThatMakesANameVisible) {
    FreetypeFont& font = *UiStyles::Instance().DefaultFont;
    const auto isDrawn = [&](const char16_t(&range)[2]) {
        // Both ends belong to a range. The counter is wider than the letters, so even a range up
        // to 0xFFFF would end.
        for (int32_t code = range[0]; code <= range[1]; code++)
            EXPECT_TRUE(font.HasCharacter(code)) << std::hex << code;
    };
    for (const auto& range : DrawnLetters) isDrawn(range);
    for (const auto& range : DrawnSigns) isDrawn(range);
}

TEST_F(TextTest, LinesBreakWhereAReaderExpectsIt) {
    // A space at a break vanishes, a hyphen stays on the upper line, [-] turns into a hyphen at
    // the break, and a word longer than the box is cut where the box is full.
    EXPECT_EQ(Wrap("one two three", "one two t"), "one two|three");
    EXPECT_EQ(Wrap("a well-known", "a well-kn"), "a well-|known");
    EXPECT_EQ(Wrap("a water[-]melon", "a waterme"), "a water-|melon");
    EXPECT_EQ(Wrap("aaaaaaa", "aaa"), "aaa|aaa|a");
    EXPECT_EQ(Wrap("a\n\nb", "aaa"), "a||b");
    // Four letters fit, but the full stop may not begin a line, so the letter before it moves down
    // as well.
    EXPECT_EQ(Wrap("あいうえ。お", "あいうえ"), "あいう|え。お");
    // The > is the indent that a bullet gives to its wrapped lines; the line feed ends it.
    EXPECT_EQ(Wrap("[*] one two\nend", "• one t"), "• one|> two|end");
    // Two lines of size 40 fit into a height of 90 and a third does not, so the second one ends in
    // dots.
    EXPECT_EQ(Wrap("first\nsecond\nthird", "second ", 90), "first|sec...");
    EXPECT_EQ(Wrap("first\nsecond\nthird", "second ", 10), "fi...");  // no room for a line
    EXPECT_EQ(Wrap("well-known", "well-kn", 10), "well-...");
}

TEST_F(TextTest, JapaneseAndChineseLinesEndBesideTheirOwnLetters) {
    // A number keeps together with its percent sign, and a katakana word that fits on the next
    // line moves there whole. A colour command takes no width and goes down with the letters that
    // follow it. An opening bracket does not end a line, and a closing one does not begin one.
    const std::tuple<std::string, const char*, const char*> cases[] = {
        {"价值500%", "价值三", "价值|500%"},
        {"レベル20が必要です", "レベル2", "レベル|20が必|要です"},
        {"[#!]レベル[#]20", "レベル2", "<1:66051>レベル|<2:0>20"},
        {"達成 レベル20", "達成 レベル2", "達成 レベル|20"},
        {"[*]攻撃する全員", "• 攻撃す", "• 攻撃す|> る全員"},
        {"Team-Xが同盟に入った", "Team-Xが同盟", "Team-Xが同盟|に入った"},
        {DisableMarkup("あい[同盟]"), "あい[", "あい|[\u200B同|盟]"},
        {DisableEmoji("あいうえ: お"), "あいうえ", "あいう|え\u200B: お"},
        {"いaaaaaaa", "aaa", "い|aaa|aaa|a"},
        {"あいうえお", "あいうえ", "あいうえ|お"},
        {"敵のデバフ", "敵のデバ", "敵の|デバフ"},
    };
    for (const auto& [markup, widest, lines] : cases) EXPECT_EQ(Wrap(markup, widest), lines);
    EXPECT_EQ(Wrap("攻撃する全員の体力", "攻撃する全", 10), "攻撃す...");

    // Nor does a text shrink in any language until such a sentence has one line.
    const WrapSettings settings{.Font = UiStyles::Instance().DefaultFont.get(), .FontSize = 40};
    // If it could not be broken, this sentence would count as one word of thirteen kana, far wider
    // than 3 * 40 = 120.
    EXPECT_LT(LineBreaker::GetLongestWordWidth(Read("いっしょにたいようへいこう"), settings), 3 * settings.FontSize);
}

TEST_F(TextTest, RightToLeftRunsAreReversedButForTheirNumbers) {
    // Each row has the text as it is stored, whether the whole line runs from right to left, and
    // the text as it is drawn from left to right. Hebrew letters turn around, while 3.5, 12:30 and
    // 1,000 keep their order together with the signs inside them. In the last row the command
    // parts ab from cd, so the two change places but each stays readable.
    const std::tuple<const char*, bool, const char*> cases[] = {
        {"אב (2024) ג", true, "ג (2024) בא"},
        {"ab אב 3.5 גד cd", false, "ab דג 3.5 בא cd"},
        {"א ab cd ב", true, "ב ab cd א"},
        {"אב 12:30 גד", true, "דג 12:30 בא"},
        {"אב 1,000 (x) גד", true, "דג (x) 1,000 בא"},
        {"א ab[%%]cd", true, "cd<6:0>ab א"},
    };
    for (const auto& [markup, rightToLeft, shown] : cases) {
        std::vector<DisplayCode> line;
        DisplayOrder(rightToLeft).AppendLine(Read(markup).Codes(), line);
        std::vector<int32_t> codes;
        for (const DisplayCode& item : line) codes.push_back(item.Code);
        EXPECT_EQ(Spell(codes), shown);
    }
}

TEST_F(TextTest, BestFitsStayInTheirBox) {
    for (const TextFittingMode mode : {TextFittingMode::SingleLineBestFit, TextFittingMode::MultilineBestFit}) {
        const TextLook look{.FittingMode = mode, .HorizontalWrap = HorizontalWrapMode::Wrap};
        const engine::Mesh mesh = MeshOf("Gather the squad and leave in five minutes", look, {300, 120});
        // Vertices may lie up to 2 outside the box, and the text has to reach beyond 240 of its
        // 300, so a fit that shrinks too far fails as well.
        float right = 0;
        for (const engine::Vertex& vertex : mesh.Vertices()) {
            // The second pair of brackets keeps the commas of the Rect from parting the macro's
            // arguments.
            EXPECT_TRUE((Rect{-2, -2, 304, 124}.Contains(vertex.Position.XY()))) << NameOf(mode);
            right = std::max(right, vertex.Position.x);
        }
        EXPECT_GT(right, 240);
    }
}

TEST_F(TextTest, ATextThatShrinksOntoOneLineAsksForTheHeightOfOne) {
    auto& text = Make<FreetypeText>("Text\n  : FreetypeText horizontalWrap=Wrap");
    text.SetText("Every hit counts :smile:");
    text.Transform().SetSize({text.PreferredWidth() - 10, 200});  // the emoji has no room
    EXPECT_EQ(text.PreferredHeight(), text.FontSize());
    // The width stays as it is, so the longer text has to wrap and its height must be measured
    // anew.
    text.SetText("Every hit counts for everybody");
    EXPECT_GT(text.PreferredHeight(), 2 * text.FontSize());
}

TEST_F(TextTest, HostileTextsGiveAMeshThatCanBeDrawn) {
    // The brackets are 50,000 openings that are never closed. The giants are 1000 letters, each in
    // a size of its own from 1300 down to 301.
    std::string brackets, giants;
    for (int32_t i = 0; i < 50'000; i++) brackets += "[%";
    for (int32_t size = 1300; size > 300; size--) giants += "[%" + std::to_string(size) + "]W";
    const TextLook look{.FontSize = 40,
                        .FittingMode = TextFittingMode::MultilineBestFit,
                        .HorizontalWrap = HorizontalWrapMode::Wrap,
                        .UseShadow = true};
    // With 4 corners a letter and a shadow, 100,000 letters would come to 800,000 vertices, far
    // above the bound. The last text has sizes below and at zero, and the first byte of a two-byte
    // UTF-8 letter without its second.
    for (const std::string& text : {std::string(100'000, 'a'), brackets, giants, std::string("[%-1]a[%]\xC3[%0]b")}) {
        const engine::Mesh mesh = MeshOf(text, look, {500, 500});
        EXPECT_GT(mesh.VertexCount(), 0);
        EXPECT_LE(mesh.VertexCount(), 65536);
    }
    EXPECT_EQ(MeshOf("a", look, {0, 0}).VertexCount(), 0);
    // Two letters of 4 corners, drawn twice because of the shadow, make 2 * 4 * 2 = 16.
    EXPECT_EQ(MeshOf("ab", look, {500, 500}).VertexCount(), 16);  // the atlas has recovered
}

TEST_F(TextTest, AGrownAtlasKeepsItsGlyphsAndLeavesTheOldTextureAlone) {
    // An atlas of this test's own, so that filling it leaves the one that other tests draw with as
    // it is.
    DynamicFont font(UiStyles::Instance().DefaultFont);
    const auto inkOf = [&font](int32_t code) {
        // The UVs are asked for anew on each call, since they change with the size of the atlas
        // even for a glyph that keeps its pixels.
        const Rect uvs = font.GetCharacterInfo(code, 60)->UVs;
        const Rect cell = Rect::FromMinMax(uvs.Min() * font.Atlas()->Size(), uvs.Max() * font.Atlas()->Size());
        int32_t ink = 0;
        for (float y = cell.YMin(); y < cell.YMax(); y++) {
            for (float x = cell.XMin(); x < cell.XMax(); x++) ink += font.Atlas()->Pixels().At(x, y).r;
        }
        return ink;
    };
    const int32_t latin = inkOf('A'), cyrillic = inkOf(U'Ж');
    // Holding the old texture keeps it alive, so no new one can get its address and deceive the
    // comparison in the loop.
    const std::shared_ptr<engine::Texture> first = font.Atlas();
    // Ideographs from U+4E00 on fill the atlas until it is replaced. The ASSERT leaves the test
    // when a letter gets no place; without it the loop might not end.
    for (int32_t code = 0x4E00; font.Atlas() == first; code++) ASSERT_TRUE(font.GetCharacterInfo(code, 120));
    EXPECT_EQ(font.Atlas()->Width(), 2 * first->Width());
    // Two empty cells would be equal too, so there must be ink to compare.
    EXPECT_GT(cyrillic, 0);
    EXPECT_EQ(inkOf('A'), latin);
    EXPECT_EQ(inkOf(U'Ж'), cyrillic);
}

TEST_F(TextTest, LabelsFollowTheLanguageAndTheirGroupFollowsThem) {
    auto& label = Make<StyledText>(
        "Row\n  : HorizontalGroup controlWidth=true\n  : SizeFitter horizontal=Preferred\n"
        "  Label\n    : StyledText key=button.skip");
    RunFrames();
    const float english = label.Transform().Size().x;
    Language::Load(LanguageType::Russian);
    RunFrames();
    EXPECT_EQ(label.ShownText(), "Пропустить");
    EXPECT_GT(label.Transform().Size().x, 2 * english);

    label.SetText("mine");
    // A colour set after a text of its own must not bring back the text of the key.
    label.SetColor(TextColor::Hot);
    EXPECT_EQ(label.ShownText(), "mine");
    label.SetKey(Language::Empty);
    EXPECT_EQ(label.ShownText(), "");
}

TEST_F(TextTest, ADurationStaysUntilAnotherTextIsSet) {
    auto& label = Make<StyledText>("Label\n  : StyledText");
    const auto stopped = std::make_shared<ClientTimer>(0);
    // The second round hands the label a timer that it has had before. If it compared only timers,
    // it would go on showing Skip.
    for (int32_t round = 0; round < 2; round++) {
        label.SetKey("button.skip");
        RunFrames();
        EXPECT_EQ(label.ShownText(), "Skip");
        label.SetKey(stopped, 2);
        EXPECT_EQ(label.ShownText(), "0s");
    }
    label.SetKey(std::make_shared<ClientTimer>(3725), 3);
    // 120 frames at 60 a second take 2 seconds off 3725, which leaves 3723, or 1h 2m 3s.
    RunFrames(120);
    EXPECT_EQ(label.ShownText(), "1h 2m 3s");
    label.SetFriendlyTime(90, 2);
    // The timer set earlier must not come back when the label is switched off and on.
    label.Owner().SetActive(false);
    label.Owner().SetActive(true);
    EXPECT_EQ(label.ShownText(), "1m 30s");
}

TEST_F(TextTest, AnAgeGrowsWhileItIsLookedAt) {
    // Shifts the server's time instead of waiting, then runs a frame in which the labels can renew
    // their texts.
    const auto minutesPass = [this](int32_t minutes) {
        GameTime::UpdateClientServerTimeDiff(GameTime::ServerTimeSeconds() + 60 * minutes, false);
        RunFrames();
    };
    auto& seen = Make<StyledText>("Label\n  : StyledText");
    auto& left = Make<StyledText>("Label\n  : StyledText");
    seen.SetKey("playerinfo.lastactive", Language::GetFriendlyTimeAgo(GameTime::ServerTimeSeconds()));
    // This is 7230 seconds. After 5 minutes 6930 are left, or 1h 55m 30s, of which only the
    // largest unit is shown, hence 1 hour.
    left.SetKey(Language::GetFriendlyTimeLeft(2 * 3600 + 30));
    minutesPass(0);
    EXPECT_EQ(seen.ShownText() + ", " + left.ShownText(), "Last seen: Just now, 2 hours left");
    minutesPass(5);
    EXPECT_EQ(seen.ShownText() + ", " + left.ShownText(), "Last seen: 5 minutes ago, 1 hour left");
    // The same key with a newer time has to show at once, without a frame in between.
    seen.SetKey("playerinfo.lastactive", Language::GetFriendlyTimeAgo(GameTime::ServerTimeSeconds()));
    EXPECT_EQ(seen.ShownText(), "Last seen: Just now");
    // A plain key ends the ageing, so five more minutes must not bring the old sentence back.
    seen.SetKey("button.skip");
    minutesPass(5);
    EXPECT_EQ(seen.ShownText(), "Skip");
    // The shifted time would otherwise last into the next test.
    GameTime::Reset();
}

TEST_F(TextTest, TheFontsHaveEveryLetterOfEveryLanguage) {
    for (const Language::LocaleMapping& locale : Language::OrderedLanguageLocaleMapping()) {
        const auto table = engine::Assets::Load<engine::TextAsset>("Languages/" + NameOf(locale.Type));
        const std::string texts = table->Text + locale.Name;
        // Capitals are added because a text may be shown in them though its table has only small
        // letters.
        const std::u16string letters = ToUtf16(texts + Language::ToUpper(texts));
        for (const char* name : {"Fonts/Display", "Fonts/Text"}) {
            const auto font = engine::Assets::Load<FreetypeFont>(name);
            // The letters are gathered first, so one failure names all that a font lacks.
            std::u16string missing;
            for (const char16_t letter : letters) {
                if (letter > ' ' && !font->HasCharacter(letter)) missing += letter;
            }
            EXPECT_EQ(FromUtf16(missing), "") << locale.Name << " in " << name;
        }
    }
}

TEST_F(TextTest, ACharacterThatChinaAndJapanShareIsDrawnAsItsReadersWriteIt) {
    FontManager::GetDynamicFont(UiStyles::Instance().DefaultFont);  // only fonts that are drawn with are flushed
    const auto draw = [](LanguageType language) {
        FontManager::Flush();
        Language::Load(language);
        return UiStyles::Instance().DefaultFont->RenderCharacter(U'直', 60).Texture.Pixels;
    };
    const auto chinese = draw(LanguageType::ChineseSimplified);
    EXPECT_TRUE(draw(LanguageType::Japanese) != chinese);
    // The first picture has to come back, which shows that the difference lies in the language and
    // not in the order of drawing. EXPECT_TRUE keeps the pixels out of the message.
    EXPECT_TRUE(draw(LanguageType::ChineseSimplified) == chinese);
}

TEST_F(TextTest, SettingWhatIsShownFillsNoMesh) {
    engine::Renderer::Open(engine::Renderer::Target::OffScreen, 1080, 1920);
    auto& label = Make<StyledText>("Label\n  : StyledText");
    const auto meshesAfter = [&](int32_t number) {
        label.SetFormatKey("$:", "button.skip", number);
        label.SetColor(TextColor::Hot);
        RunFrames();
        // The last frame is the one just run, so the count belongs to this setting.
        return engine::Renderer::Current().LastFrame().MeshesFilled;
    };
    // This first call fills the mesh and two more frames let it settle. The same text and colour
    // must then fill none, and another number only the one of the label.
    meshesAfter(1);
    RunFrames(2);
    EXPECT_EQ(meshesAfter(1), 0);
    EXPECT_EQ(meshesAfter(2), 1);
}

}  // namespace
}  // namespace morvik
