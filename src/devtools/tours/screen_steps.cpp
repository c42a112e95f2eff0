/*
 * Registers conditions, measurements and screens that tours can name in their text. A condition
 * answers with an empty string when it holds and otherwise with the reason why not, which lets a
 * waiting tour tell what it is waiting for. The openers turn words into calls on the
 * ActivityManager from ScreensOfTour, mostly with defaults for words left out. The measuring steps
 * run frames themselves and print a line beginning with "Measured:".
 */
#include "devtools/tours/screen_steps.h"

#include <ctime>
#include <limits>

#include "client/content/bundles/asset_bundles_manager.h"
#include "client/progress/game_progress_manager.h"
#include "devtools/tours/frame_meter.h"
#include "devtools/tours/tour.h"
#include "engine/device/device.h"
#include "engine/drawing/late_decoding.h"
#include "engine/drawing/render_target.h"
#include "engine/drawing/renderer.h"
#include "engine/drawing/texture.h"
#include "engine/input/pointer.h"
#include "engine/scene/world.h"
#include "engine/sound/sound.h"
#include "rules/map/level_id.h"
#include "rules/map/map_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/base/base_activity.h"
#include "screens/base/openers.h"
#include "screens/map/openers.h"
#include "screens/options/openers.h"
#include "screens/pvp/openers.h"
#include "screens/startup/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/stack/dialogs/simple_dialog.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

namespace {

template <class Enum>
Enum ValueNamed(const std::string& name) {
    // The value passed to EnumTableOf serves only to select the table by its type. An unknown name
    // throws with both the type and the name, so a typing error in a tour can be found from the
    // message.
    const EnumTable& table = EnumTableOf(Enum{});
    const std::optional<int32_t> value = table.Parse(name);
    if (!value) throw ArgumentException("There is no " + table.TypeName() + " " + name);
    return static_cast<Enum>(*value);
}

std::string CheckTop(Tour&, Tour::Words words) {
    // Looked up here rather than through ScreensOfTour, since a condition can be asked before
    // there is a manager; NameOf then gets a null pointer.
    const ActivityManager* const manager = engine::World::Current().FindFirst<ActivityManager>();
    const std::string top = ActivityManager::NameOf(manager ? manager->CurrentActivity() : nullptr);
    return top == words[0] ? "" : top + " is on top";
}

std::string CheckStarted(Tour&, Tour::Words) {
    const ActivityManager* const manager = engine::World::Current().FindFirst<ActivityManager>();
    // The manager is tested before Started, and the stack is read only after that. A "Reconnect"
    // screen at the front of the stack keeps the app from counting as started.
    if (manager && manager->Started() && manager->ActivityStack().front()->Name() != "Reconnect") return "";
    // A tutorial's story and its naming screen are laid over the start-up's screen.
    const std::string top = ActivityManager::NameOf(manager ? manager->CurrentActivity() : nullptr);
    return top.starts_with("Story") || top == "CommanderInfo" ? "" : "the app is still starting";
}

// Goes through the sources below each root and stops at the first playing clip with exactly that
// name. If there is none, the answer lists the clips that do play, so a failed wait shows what was
// heard instead.
std::string CheckHeard(Tour&, Tour::Words words) {
    std::string heard = "what plays is:";
    for (const engine::Object* root : engine::World::Current().Roots()) {
        for (const engine::AudioSource* source : root->GetAllInDescendants<engine::AudioSource>()) {
            if (!source->Playing()) continue;
            if (source->Clip->Name() == words[0]) return {};
            heard += " " + source->Clip->Name();
        }
    }
    return heard;
}

void CompleteTutorials(Tour& tour, Tour::Words names) {
    GameProgressManager& progress = tour.WaitForState();
    // Names are handled one after another, so those before an unknown name are already completed
    // when it throws.
    for (const std::string& name : names) progress.CompleteTutorial(ValueNamed<TutorialType>(name));
}

void OpenSampleDialog(Tour&, Tour::Words words) {
    const std::string size = words.empty() ? "Default" : words[0];
    SimpleDialog& dialog = ScreensOfTour().MakeDialog<SimpleDialog>();
    dialog.SetMessageKey("gallery.dialog.message");
    dialog.Frame().SetSize(ValueNamed<DialogSize>(size));
    if (words.size() > 1) dialog.Frame().SetStyle(ValueNamed<DialogStyle>(words[1]));
    // The size becomes the title and the style the subtitle, so a picture of the dialog tells
    // which combination it shows. Without a style the subtitle stays empty.
    const TextKey subtitle = words.size() > 1 ? TextKey::Literal(words[1]) : TextKey();
    ScreensOfTour().ShowDialog(TextKey::Literal(size), subtitle, dialog, DialogType::Normal,
                               {ButtonInfo("common.cancel"), {"common.ok", {}, ButtonStyle::Green}});
}

void OpenTopicDialog(Tour&, Tour::Words words) {
    if (words.empty()) return ShowPveEnergySimpleDialog(ScreensOfTour(), "OutOfEnergyPVE");
    ShowMapSwitchSimpleDialog(ScreensOfTour(), ValueNamed<MapSeasons>(words[0]));
}

void OpenSampleTooltip(Tour& tour, Tour::Words words) {
    engine::Transform& target = tour.WaitFor(words[0]).Transform();
    // Any second word selects the variant with buttons; what it says does not matter.
    if (words.size() == 1)
        return ScreensOfTour().ShowInformationBox("gallery.dialog.title", "gallery.dialog.message", target, 3);
    ScreensOfTour().ShowShinyInformationBox("gallery.dialog.title", target, VerticalPosition::Auto,
                                            {ButtonInfo("common.cancel"), {"common.ok", {}, ButtonStyle::Green}});
}

void OpenMap(Tour&, Tour::Words words) {
    // Words are searched for regardless of their place, so "map Hard" opens the first season at
    // the hard level. Words that match neither name are ignored, which leaves Season1 and Normal.
    const auto says = [&](const char* word) { return std::find(words.begin(), words.end(), word) != words.end(); };
    StartMapActivity(ScreensOfTour(), says("Season2") ? MapSeasons::Season2 : MapSeasons::Season1,
                     says("Hard") ? LevelDifficultyMode::Hard : LevelDifficultyMode::Normal);
}

// No words give province_1 with index 0, and "province_2 3" gives province_2 with index 3.
LevelId LevelOf(Tour::Words words) {
    return {words.empty() ? "province_1" : words[0], words.size() > 1 ? std::stoi(words[1]) : 0};
}

void OpenDownloads(Tour&, Tour::Words bundles) {
    AssetBundlesManager::DownloadInBackgroundIfNeeded({bundles.begin(), bundles.end()});
    StartDownloadingAssetsActivityIfNeeded(ScreensOfTour());
}

// One finger circles and a second one comes and goes, so that what is on top is panned and zoomed.
void TimePanning(Tour& tour, Tour::Words name) {
    constexpr int32_t Frames = 240;
    const Vector2 middle = engine::Device::Current().ScreenSize / 2;
    engine::Input& input = engine::Input::Current();
    tour.WaitUntilHeard();
    input.InjectPress(middle);
    FrameMeter meter;
    std::vector<int32_t> meshes;
    for (int32_t frame = 0; frame < Frames; frame++) {
        const float turn = static_cast<float>(frame) * 0.1f;
        // At frame 0 the offset is (0, 0), so the finger starts where it was pressed, without a
        // jump. It then follows a circle of radius 120 that passes through the middle; 240 frames
        // of 0.1 radians make 24 radians, nearly four rounds.
        input.InjectMove(middle + Vector2{std::sin(turn), 1 - std::cos(turn)} * 120);
        // From frame 120 on a second finger rests 400 away from the middle while the first still
        // moves, which changes the distance between them. Both are released after the loop.
        if (frame == Frames / 2) input.InjectPress(middle - Vector2{0, 400}, 1);
        meter.BeginFrame();
        tour.Game.RunFrame();
        meter.EndFrame();
        // Read after EndFrame, so that the bookkeeping is not part of the measured time.
        meshes.push_back(engine::Renderer::Current().LastFrame().MeshesFilled);
    }
    for (const int32_t finger : {0, 1}) input.InjectRelease(finger);
    std::ranges::sort(meshes);
    // Of the 240 sorted counts the one at index 120 is printed, the upper of the two middle ones.
    // The draw calls are those of the last frame, not of the median one.
    std::printf("Measured: %s %ld us, %d meshes in the median frame, %d draw calls\n", name[0].c_str(),
                meter.MeanMicroseconds(), meshes[Frames / 2], engine::Renderer::Current().LastFrame().Batches);
}

// The processor time of a picture of what is shown, beside one of a plain sheet: what all pixels cost whoever has no
// graphics card. The least of several, since what others do on the machine only ever adds to it.
void TimeDrawing(Tour& tour, Tour::Words name) {
    constexpr int32_t Rounds = 15;
    const Vector2 size = engine::Device::Current().ScreenSize;
    // As large as the screen, so that both measurements cover the same number of pixels.
    engine::RenderTarget sheet(static_cast<int32_t>(size.x), static_cast<int32_t>(size.y));
    // Both begin at the largest value, so the first round replaces them. Rounds of 900, 700 and
    // 800 would print 700.
    std::clock_t leastOfScreen = std::numeric_limits<std::clock_t>::max(), leastOfSheet = leastOfScreen;
    for (int32_t round = 0; round < Rounds; round++) {
        // The game's own frame runs before the clock is read, so only the drawing is measured.
        tour.Game.RunFrame();
        const std::clock_t start = std::clock();
        engine::Renderer::Current().TakePicture();
        const std::clock_t between = std::clock();
        sheet.Copy(engine::Texture::White(), *engine::Material::Default());
        // Belongs to the measured span: the pixels can be read back only once they have been
        // drawn.
        sheet.ReadBack();
        leastOfScreen = std::min(leastOfScreen, between - start);
        leastOfSheet = std::min(leastOfSheet, std::clock() - between);
    }
    // Clock ticks are printed as microseconds, which fits platforms where CLOCKS_PER_SEC is a
    // million, as POSIX demands.
    std::printf("Measured: %s %ld : %ld us\n", name[0].c_str(), leastOfScreen, leastOfSheet);
}

// From the base to each of the screens and back, twice. Told is the worst frame of each second visit: what it had to
// decode, which the machine's graphics and other cores hide here, and the processor time of the game's own code.
void MeasureChanges(Tour& tour, Tour::Words screens) {
    constexpr int32_t FramesOfChange = 12;
    int64_t pixels = 0, most = 0;
    // The callback refers to `pixels`, which is declared earlier and therefore outlives this
    // subscription. One factor is widened before multiplying, so that large textures do not
    // overflow 32 bits.
    const Subscription decodings = engine::DecodedLate.Subscribe(
        [&](const engine::Texture& texture) { pixels += static_cast<int64_t>(texture.Width()) * texture.Height(); });
    // Measures one change of screen over 12 rounds, each of five game frames and one picture. The
    // pixels are counted anew per round and the largest round is kept: 0, 4096 and 1024 give 4096.
    const auto change = [&](bool isTold, const std::string& way, const std::function<void()>& open) {
        most = 0;
        FrameMeter meter;
        open();
        for (int32_t frame = 0; frame < FramesOfChange; frame++) {
            pixels = 0;
            for (int32_t i = 0; i < 5; i++) {
                // The first frame skips BeginFrame, because calling it after open() would leave
                // the cost of opening out of the span that EndFrame closes.
                if (frame + i > 0) meter.BeginFrame();
                tour.Game.RunFrame();
                meter.EndFrame();
            }
            // Drawing happens after the five frames have been metered, so its time is not in the
            // microseconds, while textures decoded for it still count as pixels of this round.
            engine::Renderer::Current().TakePicture();
            most = std::max(most, pixels);
        }
        if (isTold) std::printf("Measured: %ld pixels, %ld us %s\n", most, meter.MostMicroseconds(), way.c_str());
    };
    // The first pass goes untold, so that what is loaded only once does not hide the cost of a
    // return. Two screens make eight changes, of which the last four are printed.
    for (const bool again : {false, true}) {
        for (const std::string& screen : screens) {
            // Passes a span of one word, so each word is opened as a screen without arguments; a
            // screen that requires some cannot be measured this way.
            change(again, "to " + screen, [&] { tour.Open({&screen, 1}); });
            change(again, "back from " + screen, [] { StartBaseActivity(ScreensOfTour(), {}); });
        }
    }
}

}  // namespace

// Dereferences without a check, so a manager must already exist. Code that may run during the
// start-up has to look it up itself and allow for null, as CheckTop and CheckStarted do.
ActivityManager& ScreensOfTour() { return *engine::World::Current().FindFirst<ActivityManager>(); }

void AddScreenSteps() {
    Tour::AddCondition({"top", "NAME", "of the screen on top: Base, DialogSimpleRestart", CheckTop});
    Tour::AddCondition({"started", "", "the start-up sequence is over", CheckStarted});
    Tour::AddCondition({"hear", "RECIPE", "that sound plays: music_base, ui_tap_up", CheckHeard});
    Tour::AddStep({"time-panning", "NAME", "tells what a frame costs while fingers pan and zoom", TimePanning});
    Tour::AddStep({"time-drawing", "NAME", "tells what drawing costs without a graphics card", TimeDrawing});
    Tour::AddStep({"measure-changes", "SCREEN ...", "tells how many pixels a frame decodes on each way there and back",
                   MeasureChanges});
    Tour::AddStep({"complete-tutorials", "NAME ...", "Onboarding lets popups out", CompleteTutorials});

    Tour::AddScreen("map [SEASON [DIFFICULTY]]", OpenMap);
    Tour::AddScreen("loot-ticket [PROVINCE [INDEX]]",
                    [](Tour&, Tour::Words level) { ShowLootTicketDialog(ScreensOfTour(), LevelOf(level)); });
    Tour::AddScreen("province [PROVINCE [INDEX]]",
                    [](Tour&, Tour::Words level) { GoToProvince(ScreensOfTour(), LevelOf(level)); });
    Tour::AddScreen("season-2", [](Tour&, Tour::Words) { ShowSeason2BeginDialog(ScreensOfTour()); });
    Tour::AddScreen("languages", [](Tour&, Tour::Words) { ShowLanguagePickerDialog(ScreensOfTour()); });
    Tour::AddScreen("building KIND", [](Tour&, Tour::Words kind) {  // the first of that kind: Forge, TrainingCamp
        ActivityManager& screens = ScreensOfTour();
        const auto buildings =
            screens.ProgressManager().CurrentProgress().Base->GetBuildings(ParseEnum<BuildingType>(kind[0]), false);
        // Uses at, so a base without such a building throws std::out_of_range instead of reading
        // past the end.
        screens.Screen<BaseActivity>().OpenBuilding(*buildings.at(0));
    });
    Tour::AddScreen("watchtower", [](Tour&, Tour::Words) { StartWatchtower(ScreensOfTour()); });
    Tour::AddScreen("raids [Event]", [](Tour&, Tour::Words tab) {
        // The word is only the end of the tab's name: "Event" becomes "RaidsEvent". Without a word
        // the classic tab is opened.
        StartRaidsActivity(ScreensOfTour(), tab.empty() ? TabType::RaidsClassic : ParseEnum<TabType>("Raids" + tab[0]));
    });
    Tour::AddScreen("roster-full", [](Tour&, Tour::Words) {
        ShowHeroCapLimitReachedDialog(ScreensOfTour(), "common.cancel", {}, "common.cap.notenough.expand");
    });
    Tour::AddScreen("storage-full [Iron|Recruits]", [](Tour&, Tour::Words resource) {
        // Without a word the dialog is about Food, which is why the usage text names only the
        // other resources.
        ShowOutOfStorageDialog(ScreensOfTour(),
                               resource.empty() ? ResourceType::Food : ParseEnum<ResourceType>(resource[0]));
    });
    Tour::AddScreen("quests", [](Tour&, Tour::Words) { StartQuestActivity(ScreensOfTour()); });
    Tour::AddScreen("colours", [](Tour&, Tour::Words) { ShowColorBlindModeDialog(ScreensOfTour()); });
    Tour::AddScreen("dialog [SIZE [STYLE]]", OpenSampleDialog);
    Tour::AddScreen("topic [SEASON]", OpenTopicDialog);  // the lack of energy, or a locked season
    Tour::AddScreen("tooltip TARGET [buttons]", OpenSampleTooltip);
    Tour::AddScreen("downloads BUNDLE ...", OpenDownloads);
}

}  // namespace morvik
