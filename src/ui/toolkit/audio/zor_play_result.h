#pragma once

#include <functional>
#include <memory>

namespace morvik {

// A sound that was asked for. It may be kept, stopped and faded at any time, also when it never played or has ended.
class IZorPlayResult {
public:
    virtual ~IZorPlayResult() = default;
    virtual bool Playing() const = 0;
    virtual bool Successful() const = 0;
    virtual void UnsafeStop() = 0;
    virtual void AdjustVolume(float volume) = 0;
    virtual void FadeToVolume(float duration, float volume, std::function<void()> done = {}) = 0;
    virtual void FadeOut(float duration) = 0;  // and stops; a later fade does not take the stop back
};
using ZorPlayResult = std::shared_ptr<IZorPlayResult>;

class ZorAudioUtils {
public:
    static void Stop(const ZorPlayResult& result) {
        if (result) result->UnsafeStop();
    }
};

}  // namespace morvik
