#include "engine/services/stand_in.h"

#include <deque>

#include "engine/device/device.h"
#include "engine/scene/world.h"

namespace morvik::engine {

namespace {

std::deque<std::string> Calls;
std::vector<std::function<void()>> Held;
bool Holding = false;

}  // namespace

std::vector<std::string> StandIn::TakeCalls() {
    const auto calls = std::exchange(Calls, {});
    return {calls.begin(), calls.end()};
}

void StandIn::HoldAnswers(bool hold) {
    Holding = hold;
    if (hold) return;
    // Held is emptied first, so the loop runs over a list of its own.
    for (auto& answer : std::exchange(Held, {})) World::Post(std::move(answer));
}

void StandIn::Answer(std::function<void()> answer) const {
    auto whileAlive = [weak = weak_from_this(), answer = std::move(answer)] {
        if (const auto self = weak.lock()) answer();
    };
    if (Holding) {
        Held.push_back(std::move(whileAlive));
    } else {
        World::Post(std::move(whileAlive));
    }
}

void StandIn::Tell(std::string_view text) {
    if (const auto& show = Device::Current().ShowToast) show(text, 3000);
}

void StandIn::Write(std::string call) {
    Calls.push_back(std::move(call));
    if (Calls.size() > 1000) Calls.pop_front();
}

}  // namespace morvik::engine
