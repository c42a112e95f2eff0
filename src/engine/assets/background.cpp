/*
 * Runs queued jobs one at a time on a worker thread that starts with the first call. The function
 * a job returns is posted to the main thread; an empty one posts nothing. In lockstep the caller
 * waits for each job, so its finish is posted before the call returns.
 */
#include "engine/assets/background.h"

#include <condition_variable>
#include <deque>
#include <future>
#include <mutex>
#include <thread>

#include "engine/device/engine_log.h"
#include "engine/scene/world.h"

namespace morvik::engine {

namespace {

using Work = std::function<std::function<void()>()>;

class Worker {
public:
    void Add(Work work) {
        {
            const std::lock_guard lock(_lock);
            _waiting.push_back(std::move(work));
        }
        _wake.notify_one();
    }

private:
    void Run(const std::stop_token& stop) {
        while (true) {
            Work work;
            {
                std::unique_lock lock(_lock);
                // A stop wins over waiting work: what is still queued then is dropped.
                if (!_wake.wait(lock, stop, [this] { return !_waiting.empty(); }) || stop.stop_requested()) return;
                work = std::move(_waiting.front());
                _waiting.pop_front();
            }
            try {
                // Outside the lock, so Add() need not wait for slow work.
                if (auto finish = work()) World::Post(std::move(finish));
            } catch (...) {
                // Caught here so that the thread goes on to the next job.
                EngineLog::WriteCurrentException();
            }
        }
    }

    std::mutex _lock;
    std::condition_variable_any _wake;
    std::deque<Work> _waiting;
    std::jthread _thread{[this](const std::stop_token& stop) { Run(stop); }};  // last: it uses all above
};

}  // namespace

void RunInBackground(Work work) {
    if (World::Lockstep) {
        // On another thread all the same: its time is not that of a frame.
        if (auto finish = std::async(std::launch::async, std::move(work)).get()) World::Post(std::move(finish));
        return;
    }
    static Worker worker;
    worker.Add(std::move(work));
}

}  // namespace morvik::engine
