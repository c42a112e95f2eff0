/*
 * Plays the sounds of named groups through a shared pool of audio sources. GetSource takes a
 * queued voice from its group and lends it a free source, and Play then runs the playback as a
 * task with a result that the caller can hold. When the task ends or the result is stopped, the
 * source goes back to the pool and the voice to its group's queue. A voice therefore waits in the
 * queue or is listed as active, and Play must follow GetSource for it to find its way back.
 */
#include "ui/toolkit/audio/audio_voices.h"

#include <algorithm>

#include "client/runtime/engine_tools.h"
#include "client/runtime/logging_service.h"
#include "client/runtime/ui_tools.h"
#include "core/support/clock.h"
#include "core/support/logging.h"
#include "rules/common/glh.h"
#include "ui/toolkit/audio/zor_audio.h"

namespace morvik {

// ---- playing one resource ----

Routine ZorPlayableSource::PlayResource(std::function<void()> onClipEnded, std::optional<float> loopSoundTime,
                                        std::optional<float> pitch) {
    GLH::AssertWithContext(Resource && Resource->Clip, "Playing null resource.");
    const ZorAudioResource& resource = *Resource;
    // Both positions are fractions of the clip: a 10 s clip from 0.2 to 0.9 plays from 2 s to 9 s,
    // a length of 7.
    const float startTime = resource.Clip->Length() * resource.StartPosition();
    const float endTime = resource.Clip->Length() * resource.EndPosition();
    const float length = endTime - startTime, fadeOut = resource.FadeOutTime();
    const float volume = resource.Volume();

    Source->Clip = resource.Clip;
    Source->Loop = resource.LoopClip;
    Source->SetPitch(pitch ? *pitch : resource.Pitch());
    Source->SetPosition(startTime);
    SetVolume(volume);
    if (const float delay = resource.Delay(); delay > 0) co_yield WaitForUnscaledSeconds(delay);

    const double began = Clock::Current().UnscaledTime();
    Source->Play();
    // Shortened so that the fade-in ends before the fade-out begins: a length of 3 with a fade-out
    // of 2 cuts a fade-in of 1.5 to 1.
    const float fadeIn = std::min({resource.FadeInTime(), length, length - fadeOut});
    if (resource.FadeInTime() > 0) {
        // FadeVolume starts from the present volume, so it has to be 0 first.
        SetVolume(0);
        co_yield FadeVolume(fadeIn, volume);
    }
    co_yield NextFrame{};

    if (fadeOut > 0 && !resource.LoopClip) {
        // Playing from 2 s to 9 s with a fade-in of 1 and a fade-out of 2, this waits 4 s and then
        // until the clip reaches 7 s. The second wait covers a clip that lags behind the clock, as
        // at a pitch below 1.
        co_yield WaitForUnscaledSeconds(length - fadeOut - fadeIn);
        co_yield WaitForClipTime(endTime - fadeOut);
        co_yield FadeVolume(fadeOut, 0);
    } else {
        co_yield WaitForUnscaledSeconds(length - fadeIn);
    }
    co_yield NextFrame{};

    if (!resource.LoopClip) co_yield WaitForClipTime(endTime);
    // The loop time counts from Play but is tested only after a full pass, so 3 s on a 5 s clip
    // still plays about 5 s. Without a loop time it goes on until the task is killed.
    while (resource.LoopClip && (!loopSoundTime || *loopSoundTime > Clock::Current().UnscaledTime() - began)) {
        co_yield NextFrame{};
    }
    co_yield WaitForUnscaledSeconds(0.1f);
    Stop();
    if (onClipEnded) onClipEnded();
}

// A source that has stopped is at 0.
Routine ZorPlayableSource::WaitForClipTime(float time) {
    while (Source->Position() > 0 && Source->Position() < time) co_yield NextFrame{};
}

Routine ZorPlayableSource::FadeVolume(float duration, float targetVolume) {
    // The starting volume is read when the fade is made, not anew at each step.
    return Task::GenericTween(
        duration, [this, from = Volume(), targetVolume](float phase) { SetVolume(Lerp(from, targetVolume, phase)); });
}

void ZorPlaylistSource::Stop() {
    if (Source) Source->Stop();
}

void ZorGroupSource::SetVolume(float volume) {
    // The voice's own volume is kept apart from the group's factor: 0.5 in a group at 0.4 sounds
    // at 0.2, and a later change of the group can start from 0.5 again.
    _baseVolume = volume;
    if (Source) return Source->SetVolume(volume * Group->GroupVolume());
    engine::EngineLog::Write(LogKind::Error, "Source shouldn't be null for group:" + Group->Asset->ToString());
}

// ---- a group's voices ----

ManagedGroup::ManagedGroup(std::shared_ptr<ZorAudioGroup> group) : Asset(std::move(group)), _volume(Asset->BaseVolume) {
    if (Asset->Variations.empty()) Logging::LogWarning("Setting empty group: " + Asset->ToString());
    for (const ZorAudioResource& variation : Asset->Variations) {
        for (int32_t i = 0; i < variation.Voices; i++) {
            ZorGroupSource& voice = _voices.emplace_back();
            // Voices point back at this group and into the asset's variations, so the group must
            // not move and the list of variations must not change while it lives.
            voice.Group = this;
            voice.Resource = &variation;
        }
    }
    // Pointers are taken only after the last voice is added, because a growing container may move
    // its elements.
    for (ZorGroupSource& voice : _voices) _queuedSources.push_back(&voice);
    if (Asset->Type == VariationType::Random) _queuedSources = UiTools::Randomize(_queuedSources);
}

// Takes the first queued voice, or the first of the named variation. It gives null when those are
// all playing or the name is unknown, so a variation with 2 voices sounds at most twice at once.
ZorGroupSource* ManagedGroup::NextSource(const std::string& variationName) {
    const auto next = std::find_if(_queuedSources.begin(), _queuedSources.end(), [&](const ZorGroupSource* voice) {
        return variationName.empty() || voice->Resource->Name == variationName;
    });
    if (next == _queuedSources.end()) return nullptr;
    _activeSources.push_back(*next);
    // The erase invalidates the iterator, so the voice is copied to the active list before it.
    _queuedSources.erase(next);
    return _activeSources.back();
}

void ManagedGroup::FreeResource(ZorGroupSource& source) {
    GLH::AssertWithContext(
        std::erase(_activeSources, &source) == 1,
        "Given source " + source.Resource->Name + " is not listed in active sources for group " + Asset->Name());
    // By default a voice rejoins at the end, behind those that have waited longer. A sequential
    // group puts it back in the order of variations: with C queued, a returning B gives B, C and
    // then A gives A, B, C.
    auto place = _queuedSources.end();
    if (Asset->Type == VariationType::Sequential) {  // the variations lie in one array, in their order
        place = std::find_if(_queuedSources.begin(), place,
                             [&](const ZorGroupSource* queued) { return queued->Resource >= source.Resource; });
    }
    _queuedSources.insert(place, &source);
}

void ManagedGroup::StopAll() {
    // Walks a copy, because a voice that stops is taken out of _activeSources.
    for (ZorGroupSource* voice : std::vector(_activeSources)) voice->Stop();
}

void ManagedGroup::SetGroupVolume(float volume) {
    _volume = volume;
    // Setting a voice's own volume again applies the new factor. Queued voices need no update,
    // since playback sets their volume when it starts.
    for (ZorGroupSource* voice : _activeSources) voice->SetVolume(voice->Volume());
}

// ---- results ----

namespace {

// Stands in for a sound that did not start, so callers need no null check. A callback given to
// FadeToVolume is dropped without being called.
class AbortedPlayResult : public IZorPlayResult {
    bool Playing() const override { return false; }
    bool Successful() const override { return false; }
    void UnsafeStop() override {}
    void AdjustVolume(float) override {}
    void FadeToVolume(float, float, std::function<void()>) override {}
    void FadeOut(float) override {}
};

Routine PlayAfterDelay(ZorGroupSource& voice, float delay, std::optional<float> loopSoundTime,
                       std::optional<float> pitch) {
    if (delay > 0) co_yield WaitForUnscaledSeconds(delay);
    // No end callback is needed here: the finalizer that Play adds to the task returns the voice.
    co_yield voice.PlayResource({}, loopSoundTime, pitch);
}

}  // namespace

// The manager stops all voices before it goes, so one that has not let go of its voice may use both.
class AudioGroupManager::SuccessfulPlayResult : public IZorPlayResult,
                                                public std::enable_shared_from_this<SuccessfulPlayResult> {
public:
    SuccessfulPlayResult(AudioGroupManager& manager, ZorGroupSource& voice, std::shared_ptr<Task> playbackTask)
        : _manager(manager), _voice(&voice), _playbackTask(std::move(playbackTask)) {}

    bool Playing() const override { return _voice != nullptr; }
    bool Successful() const override { return true; }

    void UnsafeStop() override {
        if (!_voice) return;
        // ReturnToPool drops the voice's reference to this result, which may be the last one; this
        // copy keeps the object alive until the method ends.
        const auto alive = shared_from_this();
        // Cleared before anything is killed, so a nested call, as from the task's finalizer,
        // returns at the top and the voice is not given back twice.
        ZorGroupSource& voice = *std::exchange(_voice, nullptr);
        if (_fadeTask) _fadeTask->Kill();
        _playbackTask->Kill();
        _manager.ReturnToPool(voice);
    }

    void AdjustVolume(float volume) override {
        if (_voice) _voice->SetVolume(volume);
    }

    void FadeToVolume(float duration, float volume, std::function<void()> done) override {
        if (!_voice) return;
        // Two fades at once would both write the volume, so the older one ends here.
        if (_fadeTask) _fadeTask->Kill();
        _fadeTask = BehaviourExtension::StartTask(_manager._player, _voice->FadeVolume(duration, volume));
        if (done) BehaviourExtension::ExecuteDelayedAction(_manager._player, duration, std::move(done));
    }

    void FadeOut(float duration) override {
        // The callback holds the result until the fade is over. If the sound has ended by then,
        // UnsafeStop finds no voice and does nothing.
        FadeToVolume(duration, 0, [self = shared_from_this()] { self->UnsafeStop(); });
    }

private:
    AudioGroupManager& _manager;
    ZorGroupSource* _voice;
    std::shared_ptr<Task> _playbackTask, _fadeTask;
};

ZorPlayResult AudioGroupManager::Aborted() {
    // One instance serves all callers because it has no state.
    static const ZorPlayResult aborted = std::make_shared<AbortedPlayResult>();
    return aborted;
}

// ---- all groups ----

AudioGroupManager::AudioGroupManager(engine::Component& player, std::shared_ptr<engine::MixerGroup> mixerGroup)
    : _player(player), _mixerGroup(std::move(mixerGroup)) {
    while (_totalSources < InitialSourceSize) AddPooledSource();
}

engine::AudioSource& AudioGroupManager::MakeSource(const std::string& name, engine::Object& parent,
                                                   std::shared_ptr<engine::MixerGroup> output) {
    auto& source = engine::Object::Create(name, &parent).Add<engine::AudioSource>();
    source.Group = std::move(output);
    // Silent until PlayResource sets the volume for its sound.
    source.SetVolume(0);
    return source;
}

void AudioGroupManager::AddPooledSource() {
    // The counter also names the sources, so the first is PooledSource1.
    _freeSources.emplace_back(
        MakeSource("PooledSource" + std::to_string(++_totalSources), _player.Owner(), _mixerGroup));
}

void AudioGroupManager::AddManagedGroup(std::shared_ptr<ZorAudioGroup> group) {
    const std::string name = group->Name();
    GLH::AssertWithContext(!GetGroup(name), "Clashing group ids:" + name);
    // Built in place in the map, since the voices keep a pointer to their group. The name was
    // copied earlier because the group is moved from here.
    _groupDictionary.try_emplace(name, std::move(group));
}

std::shared_ptr<ZorAudioGroup> AudioGroupManager::RemoveManagedGroup(const std::string& group) {
    // Must come before the extraction: playing voices belong to the group and are handed back to
    // it when they stop.
    StopAllOfManagedGroup(group);
    const auto removed = _groupDictionary.extract(group);
    // The voices go with the extracted node, while the asset lives on in the returned pointer; an
    // unknown name gives null.
    return removed ? removed.mapped().Asset : nullptr;
}

ManagedGroup* AudioGroupManager::GetGroup(const std::string& group) {
    const auto found = _groupDictionary.find(group);
    return found == _groupDictionary.end() ? nullptr : &found->second;
}

void AudioGroupManager::StopAllOfManagedGroup(const std::string& group) {
    if (ManagedGroup* managed = GetGroup(group)) managed->StopAll();
}

void AudioGroupManager::StopAll() {
    for (auto& [name, group] : _groupDictionary) group.StopAll();
}

void AudioGroupManager::SetManagedGroupVolume(const std::string& group, float volume) {
    if (ManagedGroup* managed = GetGroup(group)) managed->SetGroupVolume(volume);
}

float AudioGroupManager::GetManagedGroupVolume(const std::string& group) {
    const ManagedGroup* managed = GetGroup(group);
    return managed ? managed->GroupVolume() : 0;
}

ZorGroupSource* AudioGroupManager::GetSource(const std::string& group, const std::string& variationName) {
    ManagedGroup* managed = GetGroup(group);
    if (!managed) {
        if (LoggingService::Debug()) Logging::LogWarning("Requesting for non-existent group " + group);
        if (group.empty()) return nullptr;
        Logging::LogInfo("Sound group not preloaded " + group);
        // Listeners learn which group is wanted, but this request itself still ends with null. An
        // empty name is not announced.
        ZorAudio::OnSoundGroupMissing.Fire(group);
        return nullptr;
    }
    ZorGroupSource* voice = managed->NextSource(variationName);
    if (!voice) return nullptr;
    // The pool grows instead of refusing a sound; the limit on simultaneous sounds comes from the
    // voices of each group.
    if (_freeSources.empty()) AddPooledSource();
    voice->Source = _freeSources.back();
    _freeSources.pop_back();
    GLH::AssertWithContext(!voice->Source->Playing(), "Fetched active source from pool!");
    return voice;
}

ZorPlayResult AudioGroupManager::Play(ZorGroupSource& source, float delay, std::optional<float> loopSoundTime,
                                      std::optional<float> pitch) {
    // A voice carries one result at a time, which ReturnToPool clears before the voice can be
    // fetched again.
    GLH::AssertWithContext(!source.Result,
                           "Adding result to GroupSource that already had results: " + source.Group->Asset->ToString());
    const auto task = BehaviourExtension::StartTask(_player, PlayAfterDelay(source, delay, loopSoundTime, pitch));
    const auto result = std::make_shared<SuccessfulPlayResult>(*this, source, task);
    source.Result = result;
    // Covers a natural end as well as a killed task. The result is stored in the voice before
    // this, so that UnsafeStop finds it there to clear.
    task->AddFinalizer([result] { result->UnsafeStop(); });
    return result;
}

void AudioGroupManager::ReturnToPool(ZorGroupSource& source) {
    // Empties the voice's handle in the same step. If the source object is already gone, nothing
    // returns to the pool, but the voice is still freed.
    if (engine::AudioSource* borrowed = std::exchange(source.Source, nullptr).Get()) {
        borrowed->Stop();
        borrowed->Clip = nullptr;
        borrowed->SetVolume(0);
        _freeSources.emplace_back(borrowed);
    }
    source.Result = nullptr;
    // Comes last, because a queued voice can be picked again and must hold neither a source nor a
    // result by then.
    source.Group->FreeResource(source);
}

}  // namespace morvik
