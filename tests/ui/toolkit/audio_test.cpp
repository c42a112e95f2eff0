/*
 * Plays sounds and playlists through ZorAudio and tells from the playing sources what would be
 * heard. Most tests build groups and lists from text and give each entry a made-up clip of one
 * second named after it, so Heard returns a short string of the names now playing. Two work with
 * the shipped music instead, and one of these records the mix to a file and measures its loudness.
 * Readiness and volumes outlive a test, so the fixture sets the first before each one and resets
 * the others after it.
 */
#include <unistd.h>

#include <filesystem>
#include <set>

#include "core/support/files.h"
#include "engine/assets/assets.h"
#include "engine/sound/sound.h"
#include "tests/ui/toolkit/toolkit_test.h"
#include "ui/toolkit/audio/audio_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/audio/zor_audio_assets.h"

namespace morvik {
namespace {

class AudioTest : public ToolkitTest {
protected:
    AudioTest() { ZorAudio::IsReady = true; }
    ~AudioTest() override {
        ZorAudio::SetMusicVolume(1);
        ZorAudio::SetSfxVolume(1);
    }

    template <class T>
    static std::shared_ptr<T> Data(const std::string& name, const std::string& text) {
        auto data = std::dynamic_pointer_cast<T>(engine::DataFile::FromText(text, name));
        data->SetName(name);
        return data;
    }
    static std::shared_ptr<ZorAudioPlaylist> ShippedPlaylist(const std::string& name) {
        // The path is relative, so the tests have to be run from the directory that holds assets.
        return Data<ZorAudioPlaylist>(name, ReadFile("assets/bundles/music/" + name + ".data").value());
    }
    // Its variations last a second each, and their clips have their names.
    static void AddGroup(const std::string& variations) {
        const auto group = Data<ZorAudioGroup>("group", "ZorAudioGroup variations=" + variations);
        for (ZorAudioResource& variation : group->Variations) GiveClip(variation);
        ZorAudio::AddGroup(group);
    }
    static void GiveClip(ZorAudioResource& resource) {
        // 1000 samples at 1000 a second, each at half of the 16-bit range.
        resource.Clip = std::make_shared<engine::AudioClip>(std::vector<int16_t>(1000, 16384), 1, 1000);
        resource.Clip->SetName(resource.Name);
    }
    std::string Heard() const {
        // Sorted, so the result does not hang on the order of the sources, and with repeats, so a
        // clip playing twice shows twice.
        std::multiset<std::string> names;
        for (const auto* source : _audio.Owner().GetAllInDescendants<engine::AudioSource>()) {
            if (source->Playing()) names.insert(source->Clip->Name());
        }
        std::string text;
        for (const std::string& name : names) text += name;
        return text;
    }

    ZorAudio& _audio = Make<ZorAudio>("Audio\n    : ZorAudio");
};

TEST_F(AudioTest, VoicesLimitAGroupAndComeBack) {
    AddGroup("[{name=a}, {name=b}]");
    const ZorPlayResult first = ZorAudio::PlaySound("group");
    // The first sound holds the only voice of "a", so asking for "a" by name fails, while the next
    // open request still finds "b".
    EXPECT_FALSE(ZorAudio::PlaySound("group", 0, {}, {}, "a")->Successful());
    EXPECT_TRUE(ZorAudio::PlaySound("group")->Successful());
    EXPECT_FALSE(ZorAudio::PlaySound("group")->Successful());
    EXPECT_EQ(Heard(), "ab");

    RunFrames(80);
    EXPECT_FALSE(first->Playing());
    // This starts half a second late: silent after 20 frames, heard after 40.
    ZorAudio::PlaySound("group", 0.5f);
    first->UnsafeStop();  // its voice is another sound's by now
    first->FadeOut(0.1f);
    RunFrames(20);
    EXPECT_EQ(Heard(), "");
    RunFrames(20);
    EXPECT_EQ(Heard(), "a");
    EXPECT_TRUE(ZorAudio::RemoveGroup("group"));
    EXPECT_EQ(Heard(), "");
}

TEST_F(AudioTest, LoopsGoOnForTheirTimeOrUntilTheyAreFadedOut) {
    AddGroup("[{name=a loopClip=true}, {name=b loopClip=true fadeInTime=0.5}]");
    ZorAudio::PlaySound("group", 0, 2.0f);
    // Stopping it frees "b", which the endless loop then takes.
    ZorAudio::PlaySound("group")->UnsafeStop();  // in the middle of its fade
    const ZorPlayResult endless = ZorAudio::PlaySound("group");
    // 110 frames fall short of the two seconds given to "a", and 30 more go past them; "b" has no
    // limit.
    RunFrames(110);
    EXPECT_EQ(Heard(), "ab");
    RunFrames(30);
    EXPECT_EQ(Heard(), "b");
    endless->FadeOut(0.5f);
    RunFrames(35);
    EXPECT_EQ(Heard(), "");
}

TEST_F(AudioTest, MissingGroupsAreAskedForOnlyWhenTheyWouldBeHeard) {
    int32_t asked = 0;
    ZorAudio::OnSoundGroupMissing.Clear();
    const Subscription missing = ZorAudio::OnSoundGroupMissing.Subscribe([&](const std::string&) { asked++; });
    ZorAudio::IsReady = false;
    ZorAudio::PlaySound("unknown");
    ZorAudio::IsReady = true;
    ZorAudio::SetSfxVolume(0);
    ZorAudio::PlaySound("unknown");
    ZorAudio::SetSfxVolume(0.5f);
    ZorAudio::PlaySound("");
    EXPECT_EQ(asked, 0);
    EXPECT_FALSE(ZorAudio::PlaySound("unknown")->Successful());
    EXPECT_EQ(asked, 1);
    // 20 times the natural logarithm of 0.5 is -13.86; with base ten it would be -6.02.
    EXPECT_NEAR(_audio.GetMixerGroup(VolumeMixer::Groups)->Level(), -13.86f, 0.01f);
}

TEST_F(AudioTest, APlaylistChosenWhileMutedStartsLaterAndGoesRound) {
    const auto playlist = Data<ZorAudioPlaylist>("list", "ZorAudioPlaylist clips=[{name=a}, {name=b}]");
    for (ZorAudioResource& clip : playlist->Clips) GiveClip(clip);
    ZorAudio::AddPlaylist(playlist);
    ZorAudio::SetMusicVolume(0);
    ZorAudio::ChangePlaylist("list");
    EXPECT_EQ(Heard(), "");
    ZorAudio::SetMusicVolume(1);
    for (const char* expected : {"a", "b", "a"}) {
        // Naming the list that already plays must not start it over, or "b" would not be heard in
        // the second round.
        ZorAudio::ChangePlaylist("list");
        RunFrames(35);
        EXPECT_EQ(Heard(), expected);
        RunFrames(35);
    }
}

TEST_F(AudioTest, MenuBattleMenuWithinASecondEndsAudible) {
    const std::string file = testing::TempDir() + "morvik_music_" + std::to_string(getpid()) + ".wav";
    for (const char* name : {"menu", "battle"}) ZorAudio::AddPlaylist(ShippedPlaylist(name));
    ZorAudio::AddGroup(Data<ZorAudioGroup>("ui_tap", ReadFile("assets/bundles/fx/ui_tap.data").value()));

    engine::SoundDevice::Open(engine::SoundDevice::Output::File, file);
    // The menu music is called back 36 frames after it was first asked for, and must end up both
    // playing and loud.
    for (const char* name : {"menu", "battle", "menu"}) {
        EXPECT_TRUE(ZorAudio::PlaySound("ui_tap")->Successful());
        ZorAudio::ChangePlaylist(name);
        RunFrames(18);
    }
    RunFrames(180);
    // Closed before the file is read, so that the recording is complete.
    engine::SoundDevice::Close();

    EXPECT_EQ(Heard(), "music_base");
    const auto heard = engine::AudioClip::Decode(ReadFile(file).value());
    std::filesystem::remove(file);
    // Two channels, so twice the rate makes one second.
    const size_t lastSecond = 2 * engine::SoundDevice::Rate;
    double energy = 0;
    const auto samples = heard->Samples();
    for (const float sample : std::span(samples->All()).last(lastSecond))
        energy += sample * sample / engine::AudioClip::Loudest / engine::AudioClip::Loudest;
    // This is the mean square against the loudest sample, in decibels. -32 is about 0.025 of full
    // level, so music that plays but was left faded out fails here.
    EXPECT_GT(10 * std::log10(energy / lastSecond), -32) << "decibels";
}

TEST_F(AudioTest, EveryKindOfPlaylistShipsAMinuteOfMusic) {
    for (const EnumTable::Entry& type : EnumTableOf(PlaylistType{}).Entries()) {
        // Values up to SameAsPrevious are skipped, so a new kind has to come after it in the enum
        // to be checked.
        if (type.Value <= static_cast<int32_t>(PlaylistType::SameAsPrevious)) continue;
        const std::string name = AudioManager::PlaylistName(static_cast<PlaylistType>(type.Value));
        EXPECT_GE(ShippedPlaylist(name)->Clips.at(0).Clip->Length(), 60) << name;
    }
}

}  // namespace
}  // namespace morvik
