/*
 * Chooses the music and loads the sound effects that must be ready early. Changes of screen or
 * story step lead to UpdatePlaylist, whose choice passes through ChangePlaylist to a routine that
 * loads the bundle before it switches. Only the latest choice stays pending, and a running
 * mini-game blocks new ones. Effects are declared ready once the common loads have ended.
 */
#include "ui/toolkit/audio/audio_manager.h"

#include "client/content/bundles/bundled_audio_data.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/user_settings.h"
#include "rules/shop/catalogue/product_definition.h"
#include "rules/shop/shop_events.h"
#include "ui/stack/activity.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

DATA_FILE_FIELDS(CommonBundledSounds) = {FIELD(SoundsUsedDuringTutorial), FIELD(CommonSounds)};
COMPONENT_FIELDS(AudioManager) = {FIELD(_commonBundledSounds), INJECT(_progressManager), INJECT(_activityManager)};

namespace {

// The name is taken by value because the routine outlives the call; a reference to the caller's
// temporary would dangle at the first yield.
Routine LoadAndSwitchPlaylist(std::string name) {
    co_yield BundledAudioData::Load(name, BundledAudioType::Music);
    ZorAudio::ChangePlaylist(name);
}

}  // namespace

std::string AudioManager::PlaylistName(PlaylistType playlistType) {
    using enum PlaylistType;
    static constexpr std::pair<PlaylistType, const char*> Names[] = {
        {Menu, "menu"},
        {Battle, "battle"},
        {Quests, "quests"},
        {Events, "events"},
        {SpecialQuestEvent, "event_halloween"},
        {CyberMonday, "cyber_monday"},
        {MonsterIslandMap, "monster_island_map"},
        {MonsterIslandBattle, "monster_island_battle"},
        {MusicEventBattle, "music_event_battle"},
    };
    for (const auto& [type, name] : Names) {
        if (type == playlistType) return name;
    }
    // Reached for types outside the table, such as SameAsPrevious.
    return {};
}

void AudioManager::PostAwake() {
    _subscriptions.push_back(_activityManager->ActivityChanged.Subscribe([this](Activity*) { UpdatePlaylist(); }));
    _subscriptions.push_back(_activityManager->StoryStepChanged.Subscribe([this] { UpdatePlaylist(); }));
    _subscriptions.push_back(_progressManager->OnProductPurchased.Subscribe([](const ProductPurchasedEvent& purchase) {
        if (purchase.ProductDefinition->ProductType() != ProductType::Lottery)
            ZorAudio::PlaySound(ValuableItemReceived);
    }));
}

void AudioManager::OnStart() {
    ZorAudio::SetSfxVolume(UserSettings::Settings().SfxVolume);
    ZorAudio::SetMusicVolume(UserSettings::Settings().MusicVolume);
}

Routine AudioManager::LoadCommonSounds(bool onboardingActive) {
    // A copy, since the common sounds may be appended and the shared data must stay as it is.
    std::vector<std::string> names = _commonBundledSounds->SoundsUsedDuringTutorial;
    const std::vector<std::string>& later = _commonBundledSounds->CommonSounds;
    if (!onboardingActive) names.insert(names.end(), later.begin(), later.end());
    // Side by side: each takes a frame or two, and the player waits for all.
    std::vector<engine::RoutineHandle> loads;
    // With no names there is nothing to wait for, and the sounds count as ready at once.
    for (const std::string& name : names)
        loads.push_back(StartRoutine(BundledAudioData::Load(name, BundledAudioType::SoundEffect)));
    while (std::ranges::any_of(loads, &engine::RoutineHandle::Running)) co_yield NextFrame();
    ZorAudio::IsReady = true;
}

void AudioManager::UpdatePlaylist() {
    // The tutorial's answer wins over the screens; an unset function counts as no answer.
    if (const std::optional<PlaylistType> ofStep = TutorialPlaylist ? TutorialPlaylist() : std::nullopt) {
        ChangePlaylist(*ofStep);
        return;
    }
    // A screen without a playlist of its own has that of the one below it, also after a silent one has closed.
    const auto& screens = _activityManager->ActivityStack();
    // Searches from the top down and skips null entries: a SameAsPrevious dialog above a quest
    // screen gives the quest music. If no screen names a playlist, the current music goes on.
    const auto named = std::find_if(screens.rbegin(), screens.rend(), [](const auto& screen) {
        return screen && screen->Playlist() != PlaylistType::SameAsPrevious;
    });
    if (named != screens.rend()) ChangePlaylist((*named)->Playlist());
}

void AudioManager::ChangePlaylist(PlaylistType playlistType) {
    if (playlistType == PlaylistType::SameAsPrevious || _miniGameMode) return;
    // Without this, an earlier bundle that loads slowly could switch the music after a later
    // choice.
    StopRoutine(_playlistRoutine);
    _playlistRoutine = StartRoutine(LoadAndSwitchPlaylist(PlaylistName(playlistType)));
}

void AudioManager::MiniGameStarted() {
    _miniGameMode = true;
    // Goes to ZorAudio directly, because this class's ChangePlaylist ignores requests while the
    // flag is set.
    ZorAudio::ChangePlaylist({});
    Owner().SetActive(false);
}

void AudioManager::MiniGameCompleted() {
    Owner().SetActive(true);
    // Cleared last, so a playlist request raised while the object is being activated is still
    // ignored.
    _miniGameMode = false;
}

}  // namespace morvik
