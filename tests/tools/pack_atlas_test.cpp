/*
 * Runs the packer as a program of its own on small pictures and examines what it leaves behind:
 * messages, an index in JSON and the pixels of its pages. Draw() writes an SVG below art in a
 * scratch folder, Pack() turns the folder into pages and bundles, and Index() and ColourOf() read
 * the result, so they need a Pack() before them. The pictures are chosen so that sizes, colours
 * and line numbers can be worked out by hand. One test packs the game's own art instead and checks
 * that no two rectangles overlap.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <rapidjson/document.h>

#define STB_IMAGE_IMPLEMENTATION
#define STBI_ONLY_PNG
#include <stb/stb_image.h>

#include "tests/tools/run_tool.h"

namespace morvik {
namespace {

using testing::HasSubstr;
using testing::Not;

class PackAtlas : public testing::Test {
protected:
    PackAtlas() {
        // The palette is a table in Markdown: name, dark shade, plain colour and light shade.
        // "$red" is ff0000 and "$red-dark" 800000; ink and blue have a plain colour only.
        _folder.Write("art/STYLE.md",
                      "| ink | | #102030 | | lines |\n| red | #800000 | #ff0000 | |\n| blue | | #0000ff | |\n");
    }

    void Draw(const std::string& name, const std::string& settings, const std::string& body) {
        _folder.Write("art/" + name + ".svg",
                      "<svg xmlns=\"http://www.w3.org/2000/svg\" " + settings + ">\n" + body + "\n</svg>\n");
    }
    ToolRun Pack() {
        const std::string folder = _folder.Path;
        // The cache lies in the scratch folder too, so neither another test nor an earlier run can
        // supply a result. Ordinary pages go to out, bundles to packed.
        return RunTool("XDG_CACHE_HOME=" + folder + "/cache " PACK_ATLAS, folder + "/art",
                       folder + "/out " + folder + "/packed");
    }

    // Of the middle of a packed picture, as "ff0000".
    std::string ColourOf(const char* name) {
        const rapidjson::Document index = Index();
        const auto& rect = index["sprites"][name]["rect"];
        const std::string file =
            _folder.Path / "out" / index["pages"][index["sprites"][name]["page"].GetInt()]["file"].GetString();
        int width, height, channels;
        // Asks for four channels whatever the file holds, so a pixel is always four bytes.
        stbi_uc* pixels = stbi_load(file.c_str(), &width, &height, &channels, 4);
        // A rect is left, top, width and height. For 4, 4, 20, 20 this is column 14 in row 14.
        const stbi_uc* pixel =
            pixels + 4 * ((rect[1].GetInt() + rect[3].GetInt() / 2) * width + rect[0].GetInt() + rect[2].GetInt() / 2);
        char text[7];
        snprintf(text, sizeof text, "%02x%02x%02x", pixel[0], pixel[1], pixel[2]);
        stbi_image_free(pixels);
        return text;
    }

    rapidjson::Document Index(const std::string& folder = "out") {
        std::ifstream stream(_folder.Path / folder / "index.json");
        std::string text(std::istreambuf_iterator<char>(stream), {});
        rapidjson::Document index;
        index.Parse(text.c_str());
        // A file that is not there gives no text, which does not parse either, so it fails here as
        // well.
        EXPECT_FALSE(index.HasParseError()) << text;
        return index;
    }

    ScratchFolder _folder;
};

// Ten units on 20 pixels: one unit is two pixels wherever this box is used.
constexpr const char* Box = "viewBox=\"0 0 10 10\" width=\"20\"";
constexpr const char* Square = "<path fill=\"$red\" d=\"M0 0h10v10H0z\"/>";

TEST_F(PackAtlas, TellsEachFaultWithFileAndLine) {
    Draw("a/cut", Box, "<g>\n<path fill=\"$red\" d=\"M0 0h10v10z\"/>");
    Draw("a/sizeless", "viewBox=\"0 0 10 10\"", Square);
    // Borders of 6 and 6 units need 12, and the picture has 10.
    Draw("a/border", std::string(Box) + " data-border=\"6 0 6 0\"", Square);
    Draw("a/colour", Box, std::string(Square) + "\n<path fill=\"$rde\" d=\"M0 0h1v1z\"/>");
    Draw("a/reference", Box, std::string(Square) + "\n\n<use href=\"#nobody\"/>");
    Draw("a/path", Box, "<path fill=\"$red\" d=\"M0 0h10v10zM5 5l3\"/>");
    Draw("a/empty", Box, "<g/>");
    // The square fills the box, so there is no room for an outline around it.
    Draw("a/edge", std::string(Box) + " data-outline=\"1\"", Square);
    Draw("a/bald", std::string(Box) + " data-outline=\"1\" data-edge=\"bust\"", Square);
    // A bust may touch the sides and the bottom, but not the top: this shape leaves two units free
    // above, whereas that of a/bald reaches the upper edge.
    Draw("a/bust", std::string(Box) + " data-outline=\"1\" data-edge=\"bust\"",
         "<path fill=\"$red\" d=\"M0 2h10v8H0z\"/>");
    Draw("a/attribute", Box, "<path fil=\"$red\" d=\"M0 0h1v1z\"/>\n<cricle/>\n<g fill=\"red\"/>");
    Draw("a/loop", Box, "<g id=\"a\"><use href=\"#a\"/><use href=\"#a\"/></g>");
    Draw("a/twin", Box, Square);
    // Sprites are known by their names without the folder, so the second twin clashes with the
    // first.
    Draw("b/twin", Box, Square);

    ToolRun run = Pack();
    EXPECT_EQ(run.ExitCode, 1);
    for (const char* line :
         {"a/cut.svg:4: ", "a/attribute.svg:2: <path> has no attribute \"fil\"",
          "a/attribute.svg:3: there is no element", "a/attribute.svg:4: \"red\" is no colour",
          "a/loop.svg:2: a part uses itself", "a/sizeless.svg:1: the setting \"width\" is missing",
          "a/border.svg:1: the border", "a/colour.svg:3: the palette has no colour \"rde\"",
          "a/reference.svg:4: nothing has the id \"nobody\"", "a/path.svg:2: fault in a path at \"l3\"",
          "a/empty.svg:1: the picture is empty", "a/edge.svg:1: the outline is cut off",
          "a/bald.svg:1: the outline is cut off", "b/twin.svg:1: a picture named \"twin\""}) {
        EXPECT_THAT(run.Messages, HasSubstr(line));
    }
    EXPECT_THAT(run.Messages, Not(HasSubstr("a/bust.svg")));
    // These are bust and the first twin.
    EXPECT_EQ(Index()["sprites"].MemberCount(), 2u);  // the sound ones are packed all the same
}

TEST_F(PackAtlas, LightsShapesFromAboveAndPartsRodsWithInk) {
    _folder.Write("art/STYLE.md", "| ink | | #102030 | |\n| red | #800000 | #ff0000 | #ff8080 |\n");
    // Four windows of 10 by 10 units on one drawing. ColourOf() takes the middle of each: (5, 1)
    // is within 5 units of the upper edge, (5, 20) in the plain part and (5, 38) near the lower
    // edge at 40. (53, 20) lies on the red shape, but two units from the rod, which covers 55 to
    // 65, and so in its ink.
    const std::pair<const char*, const char*> details[] = {
        {"top", "0 -4"}, {"middle", "0 15"}, {"bottom", "0 33"}, {"beside", "48 15"}};
    for (const auto& [name, corner] : details) {
        Draw(
            std::string("a/") + name,
            std::string("viewBox=\"") + corner + R"( 10 10" width="20" data-outline="4" data-edge="cut")",
            R"(<path fill="$red" data-lit="5" d="M0 0h80v40H0z"/><path class="rod" stroke="$red" stroke-width="10" d="M60 0v40"/>)");
    }
    EXPECT_EQ(Pack().Messages, "");
    EXPECT_EQ(ColourOf("top"), "ff8080");
    EXPECT_EQ(ColourOf("middle"), "ff0000");
    EXPECT_EQ(ColourOf("bottom"), "800000");
    EXPECT_EQ(ColourOf("beside"), "102030");
}

TEST_F(PackAtlas, SharedPartsTakeTheColoursOfWhoUsesThem) {
    const auto kit = [&](const std::string& step) {
        // The clip refers to a shape that is defined after it, and the head is painted in a colour
        // that the user of the part may set; blue is what it gets otherwise.
        Draw("kit/heads", "data-colours=\"skin=blue\"",
             "<clipPath id=\"c\"><use href=\"#all\"/></clipPath><path id=\"all\" d=\"M0 0h10v10H0z\"/>"
             "<g id=\"head\" clip-path=\"url(#c)\"><use href=\"#all\" fill=\"$skin" +
                 step + "\"/></g>");
    };
    kit("");
    Draw("a/plain", Box, "<use href=\"kit/heads#head\"/>");
    Draw("a/own", std::string(Box) + " data-colours=\"skin=red\"", "<use href=\"kit/heads#head\"/>");
    Draw("a/copy", Box, "<use href=\"a/own\" data-colours=\"skin=ink\"/>");
    Draw("b/other", Box, Square);
    ASSERT_EQ(Pack().Messages, "");
    // The outermost setting wins: the copy turns the red of a/own into ink.
    EXPECT_EQ(ColourOf("plain") + " " + ColourOf("own") + " " + ColourOf("copy"), "0000ff ff0000 102030");

    // A changed part reaches its users through the cache, and no other folder is written again.
    const auto written = std::filesystem::last_write_time(_folder.Path / "out/b-0.png");
    // Changes the kit and none of the pictures that use it. Blue has no dark shade, which is no
    // fault, as the empty messages show.
    kit("-dark");
    ASSERT_EQ(Pack().Messages, "");
    EXPECT_EQ(ColourOf("own"), "800000");
    // b/other does not use the kit, so its page must keep its old time.
    EXPECT_EQ(std::filesystem::last_write_time(_folder.Path / "out/b-0.png"), written);

    for (const auto& entry : std::filesystem::directory_iterator(_folder.Path / "cache/morvik/art")) {
        // Cuts the cached files short: a damaged cache must lead to new work, not to a fault or a
        // wrong picture.
        std::filesystem::resize_file(entry.path(), 50);
    }
    ASSERT_EQ(Pack().Messages, "");
    EXPECT_EQ(ColourOf("own"), "800000");
}

TEST_F(PackAtlas, BundledPicturesHavePagesOfTheirOwnAndTwins) {
    Draw("../bundles/heroes/Medic", std::string(Box) + " data-pivot=\"0.5 0\" data-mesh=\"tight\"",
         "<path fill=\"$red\" d=\"M2 2h6v8H2z\"/>");
    ASSERT_EQ(Pack().Messages, "");
    EXPECT_EQ(Index()["sprites"].MemberCount(), 0u);
    const rapidjson::Document full = Index("packed/heroes_medic"), twin = Index("packed/lowresheroes_medic");
    const auto& outline = full["sprites"]["Medic"]["outline"];
    // The shape starts at 2, 2 and reaches to 8 units, at two pixels each: first corner 4, 4 and
    // next x 16.
    EXPECT_EQ((std::array{outline[0].GetInt(), outline[1].GetInt(), outline[2].GetInt()}), (std::array{4, 4, 16}));
    // The twin has half the pixels, 10 for 20, and half the density, so it appears in the same
    // size; the pivot is a fraction and stays.
    EXPECT_EQ(twin["sprites"]["Medic"]["rect"][2].GetInt(), 10);
    EXPECT_EQ(twin["sprites"]["Medic"]["pixelsPerUnit"].GetInt(), 50);
    EXPECT_EQ(twin["sprites"]["Medic"]["pivot"][1].GetInt(), 0);
}

TEST_F(PackAtlas, PacksPixelsWhereTheIndexSays) {
    Draw("a/button", std::string(Box) + " data-border=\"1 2 3 4\" data-tones=\"red blue\"",
         "<path fill=\"$tone\" d=\"M0 0h10v10H0z\"/>");
    Draw("a/half", "viewBox=\"0 0 10 20\" width=\"40\" data-density=\"0.5\" data-pivot=\"0.5 0\"", Square);
    Draw("b/repeated", std::string(Box) + " data-page=\"own\"", Square);
    ASSERT_EQ(Pack().Messages, "");

    rapidjson::Document index = Index();
    const auto& sprites = index["sprites"];
    // The two tones of the button count as sprites of their own, next to half and repeated.
    ASSERT_EQ(sprites.MemberCount(), 4u);
    // The fourth border is 4 units, at two pixels each.
    EXPECT_EQ(sprites["button_red"]["border"][3].GetInt(), 8);
    // Forty pixels for ten units make the 20 units of height 80 pixels, and the density of 0.5
    // halves them.
    EXPECT_EQ(sprites["half"]["rect"][3].GetInt(), 40);
    EXPECT_EQ(sprites["half"]["pixelsPerUnit"].GetInt(), 50);
    EXPECT_EQ(sprites["half"]["pivot"][1].GetInt(), 0);
    EXPECT_STREQ(index["pages"][sprites["repeated"]["page"].GetInt()]["file"].GetString(), "repeated.png");

    const auto& blue = sprites["button_blue"];
    std::string file = _folder.Path / "out" / index["pages"][blue["page"].GetInt()]["file"].GetString();
    int width, height, channels;
    stbi_uc* pixels = stbi_load(file.c_str(), &width, &height, &channels, 4);
    ASSERT_TRUE(pixels);
    int left = blue["rect"][0].GetInt(), top = blue["rect"][1].GetInt();
    // The rect names the inner 20 by 20 pixels; with four more on each side, 28 by 28 have to be
    // blue.
    for (int y = top - 4; y < top + 24; ++y) {  // the edge is repeated around it
        for (int x = left - 4; x < left + 24; ++x) {
            const stbi_uc* pixel = pixels + 4 * (y * width + x);
            ASSERT_TRUE(pixel[0] == 0 && pixel[1] == 0 && pixel[2] == 255 && pixel[3] == 255) << x << " " << y;
        }
    }
    stbi_image_free(pixels);
}

TEST_F(PackAtlas, OutlinesThePictureButNotItsOwnInk) {
    // A red square with an ink square at its right: the outline is two pixels wide around the red one only.
    Draw("a/square", "viewBox=\"0 0 20 20\" width=\"20\" data-outline=\"2\"",
         "<path fill=\"$red\" d=\"M5 5h5v10H5z\"/><path fill=\"$ink\" d=\"M10 5h5v10h-5z\"/>");
    ASSERT_EQ(Pack().Messages, "");
    int width, height, channels;
    stbi_uc* pixels = stbi_load((_folder.Path / "out/a-0.png").c_str(), &width, &height, &channels, 4);
    ASSERT_TRUE(pixels);
    std::string row;
    for (int x = 0; x < 20; ++x) {
        // The picture starts four pixels inside the page, behind its repeated edge, so this is row
        // 10 of the picture itself.
        const stbi_uc* pixel = pixels + 4 * ((4 + 10) * width + 4 + x);
        // 0x10 is the first byte of the ink; a blend of colours would show as a question mark.
        row += pixel[3] == 0 ? '.' : pixel[0] == 255 ? 'r' : pixel[0] == 0x10 ? 'i' : '?';
    }
    // Outline on 3 and 4, red on 5 to 9, the picture's own ink on 10 to 14 and nothing after it:
    // ink gets no outline of its own.
    EXPECT_EQ(row, "...iirrrrriiiii.....");
    stbi_image_free(pixels);
}

// The game's own pictures: all are there, and none on top of another.
TEST_F(PackAtlas, PacksTheGame) {
    // The paths are relative, so the test has to run from the folder that holds assets.
    ASSERT_EQ(RunTool(PACK_ATLAS, "assets/art", _folder.Path / "out").Messages, "");

    rapidjson::Document index = Index();
    for (const auto& entry : std::filesystem::recursive_directory_iterator("assets/art")) {
        // The kit holds parts for other pictures, which get no sprites of their own.
        if (entry.path().extension() != ".svg" || entry.path().string().starts_with("assets/art/kit/")) continue;
        std::ifstream stream(entry.path());
        std::string text(std::istreambuf_iterator<char>(stream), {});
        // Such a picture is packed once for each tone, under names like button_red, so its plain
        // name is not in the index.
        if (text.find("data-tones") != text.npos) continue;
        EXPECT_TRUE(index["sprites"].HasMember(entry.path().stem().c_str())) << entry.path();
    }
    struct Place {
        std::string Name;
        int Page, Left, Top, Right, Bottom;
    };
    std::vector<Place> places;
    const auto look = [&](const std::string& name, int page, const auto& rect) {
        int left = rect[0].GetInt(), top = rect[1].GetInt();
        Place place{name, page, left, top, left + rect[2].GetInt(), top + rect[3].GetInt()};
        EXPECT_LE(place.Right, index["pages"][page]["width"].GetInt()) << place.Name;
        EXPECT_LE(place.Bottom, index["pages"][page]["height"].GetInt()) << place.Name;
        EXPECT_LE(std::max(place.Right, place.Bottom), 2048) << place.Name;
        for (const Place& other : places) {
            // Rectangles that touch are apart: one from 0 to 20 and one from 20 to 40 share no
            // pixel.
            bool apart = other.Page != page || other.Right <= left || place.Right <= other.Left ||
                         other.Bottom <= top || place.Bottom <= other.Top;
            EXPECT_TRUE(apart) << place.Name << " lies on " << other.Name;
        }
        // Added after the comparison, so a place is not held against itself.
        places.push_back(place);
    };
    for (const auto& sprite : index["sprites"].GetObject()) {
        const std::string name = sprite.name.GetString();
        const int page = sprite.value["page"].GetInt();
        // A figure has a rect for each limb rather than one for the whole, so its limbs are looked
        // at one by one.
        if (!sprite.value.HasMember("limbs")) look(name, page, sprite.value["rect"]);
        if (!sprite.value.HasMember("limbs")) continue;
        for (const auto& limb : sprite.value["limbs"].GetArray())
            look(name + "/" + limb["name"].GetString(), page, limb["rect"]);
    }
}

TEST_F(PackAtlas, AFigureIsCutIntoItsLayers) {
    // The cape is painted before the legs, the eyes within the head; a passenger's legs are no legs of the figure.
    Draw("kit/parts", "",
         R"(<defs><g id="legs" data-layer="legs"><path fill="$blue" d="M-9 10h18v10h-18z"/></g></defs>)");
    // The units run from -20 to 20 on 80 pixels, so a coordinate c lies at pixel (c + 20) * 2.
    Draw(
        "../bundles/heroes/medic", R"(viewBox="-20 -20 40 40" width="80")",
        R"(<path fill="$red" d="M-15-5h30v10h-30z"/><use href="kit/parts#legs"/><path fill="$red" d="M-9-5h18v15h-18z"/>
            <g data-layer="right" data-joint="9 0"><path fill="$red" d="M9 0h8v4h-8z"/><use href="kit/parts#legs"/></g>
            <g data-layer="head"><path fill="$red" d="M-6-18h12v12h-12z"/><g data-layer="eyes"><path fill="$blue" d="M-3-14h6v2h-6z"/></g></g>)");
    EXPECT_EQ(Pack().Messages, "");
    const rapidjson::Document index = Index("packed/heroes_medic");
    const auto& figure = index["sprites"]["medic"];
    std::string limbs;
    for (const auto& limb : figure["limbs"].GetArray())
        limbs += std::string(limb["name"].GetString()) + ">" + limb["on"].GetString() + " ";
    // Shapes without a layer go to "back" if they come before the legs and to "body" after them.
    // Behind the sign stands the limb that carries this one; legs and body have none. The legs
    // used within "right" stay part of it.
    EXPECT_EQ(limbs, "back>body legs> body> right>body head>body eyes>head ");
    const auto& right = figure["limbs"][3];
    // (9 + 20) * 2 across and (0 + 20) * 2 down.
    EXPECT_EQ(right["joint"][0].GetInt(), 58);
    EXPECT_EQ(right["joint"][1].GetInt(), 40);
    const auto& legs = figure["limbs"][1];  // two clear pixels on each side
    // The legs begin at (-9 + 20) * 2 = 22, less the two clear pixels; their 18 units make 36
    // pixels, and 40 with both margins.
    EXPECT_EQ(legs["at"][0].GetInt(), 20);
    EXPECT_EQ(legs["rect"][2].GetInt(), 40);
}

}  // namespace
}  // namespace morvik
