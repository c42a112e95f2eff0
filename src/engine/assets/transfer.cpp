/*
 * Carries out HTTP transfers with libcurl on a single network thread. A Transfer hands its State
 * to that thread, which starts it, drives all running ones together, and posts the outcome to the
 * main thread. Both sides hold the State by shared pointer, so either may let go first. Aborting
 * clears the callback on the main thread at once; the network thread cleans up when it next looks.
 */
#include "engine/assets/transfer.h"

#include <curl/curl.h>
#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <cerrno>
#include <map>
#include <mutex>
#include <thread>

#include "engine/scene/world.h"

namespace morvik::engine {

struct Transfer::State {
    Order Asked;
    std::function<void(Outcome)> Done;  // main thread only
    std::atomic<bool> Aborted = false;
    std::atomic<bool> Reported = false;
    std::atomic<int64_t> Received = 0;
    std::atomic<int64_t> Length = 0;

    // The network's thread only.
    Outcome Result;
    // -1 when none is open; the destructor closes what an aborted transfer leaves.
    int File = -1;
    int FileError = 0;
    // libcurl writes here until the handle is cleaned up, so it lives in the State.
    char CurlError[CURL_ERROR_SIZE] = {};

    ~State() {
        if (File >= 0) close(File);
    }
};

namespace {

using StatePtr = std::shared_ptr<Transfer::State>;

// libcurl passes an item size of 1, so the count is in bytes. Any answer other than that count
// makes it fail the transfer, which is how a write error stops it. The errno is kept because
// libcurl would only report a general write failure.
size_t Receive(const char* bytes, size_t, size_t count, void* user) {
    auto& state = *static_cast<Transfer::State*>(user);
    if (state.Asked.File.empty()) {
        state.Result.Body.append(bytes, count);
        return count;
    }
    for (size_t done = 0; done < count;) {
        const ssize_t written = write(state.File, bytes + done, count - done);
        if (written < 0 && errno != EINTR) {
            state.FileError = errno;
            return 0;
        }
        if (written > 0) done += static_cast<size_t>(written);
    }
    return count;
}

// The length is 0 while the server has not told it. An answer other than 0 makes libcurl end the
// transfer.
int Watch(void* user, curl_off_t length, curl_off_t received, curl_off_t, curl_off_t) {
    auto& state = *static_cast<Transfer::State*>(user);
    state.Length = length;
    state.Received = received;
    return state.Aborted ? 1 : 0;
}

class Network {
public:
    Network() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        _multi = curl_multi_init();
        // Started last: the thread uses the multi handle from its first round.
        _thread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
    }
    // The wake-up ends a poll that could otherwise last a minute. Only after the join may this
    // thread touch the running transfers, and their handles must go before the multi handle.
    ~Network() {
        _thread.request_stop();
        Wake();
        _thread.join();
        for (const auto& [handle, state] : _running) Remove(handle);
        curl_multi_cleanup(_multi);
    }

    void Add(StatePtr state) {
        {
            const std::lock_guard lock(_lock);
            _added.push_back(std::move(state));
        }
        Wake();
    }
    void Wake() { curl_multi_wakeup(_multi); }

    static Network& Current() {
        static Network network;
        return network;
    }

private:
    void Run(const std::stop_token& stop) {
        sigset_t pipe;  // a connection that the server has closed must not end the app
        sigemptyset(&pipe);
        sigaddset(&pipe, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &pipe, nullptr);

        while (!stop.stop_requested()) {
            std::vector<StatePtr> added;
            {
                const std::lock_guard lock(_lock);
                added.swap(_added);
            }
            for (StatePtr& state : added) Start(std::move(state));
            // After the new ones were started, so one that was aborted while waiting leaves in the
            // same round. Nothing is reported for these: their callback is already gone.
            std::erase_if(_running, [this](const auto& entry) {
                const bool aborted = entry.second->Aborted;
                if (aborted) Remove(entry.first);
                return aborted;
            });

            int running = 0;
            curl_multi_perform(_multi, &running);
            int left = 0;
            // Finish() receives copies of both values, since the message is no longer valid once
            // its handle is removed.
            while (const CURLMsg* message = curl_multi_info_read(_multi, &left)) {
                if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
            }
            // A wake-up that comes before the poll begins still ends it, so an addition or abort
            // just after the checks above is not slept through.
            curl_multi_poll(_multi, nullptr, 0, 60'000, nullptr);
        }
    }

    void Start(StatePtr state) {
        const Transfer::Order& order = state->Asked;
        if (!order.File.empty()) {
            state->File = open(order.File.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
            if (state->File < 0) {
                state->Result.Error = "Cannot write " + order.File + ": " + std::strerror(errno);
                Report(std::move(state));
                return;
            }
        }
        CURL* curl = curl_easy_init();
        const bool encrypted = order.Url.starts_with("https:");
        curl_easy_setopt(curl, CURLOPT_URL, order.Url.c_str());
        if (state->Asked.Url.starts_with("http://127.0.0.1:")) curl_easy_setopt(curl, CURLOPT_NOPROXY, "*");
        curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 10L);
        // A transfer that began encrypted may not be redirected to plain HTTP.
        curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, encrypted ? "https" : "http,https");
        // 2.5 seconds become 2500; 0 means no limit to libcurl.
        curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(order.TimeoutSeconds * 1000));
        curl_easy_setopt(curl, CURLOPT_TCP_KEEPALIVE, 1L);  // without a time-out, a dead connection still ends
        // A status of 400 or more becomes an error instead of a body.
        curl_easy_setopt(curl, CURLOPT_FAILONERROR, 1L);
        curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, state->CurlError);
        curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, Receive);
        curl_easy_setopt(curl, CURLOPT_WRITEDATA, state.get());
        curl_easy_setopt(curl, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(curl, CURLOPT_XFERINFOFUNCTION, Watch);
        curl_easy_setopt(curl, CURLOPT_XFERINFODATA, state.get());
        curl_multi_add_handle(_multi, curl);
        // This entry keeps alive the State whose bare address libcurl was given above.
        _running.emplace(curl, std::move(state));
    }

    void Finish(CURL* curl, CURLcode code) {
        const StatePtr state = std::move(_running.at(curl));
        _running.erase(curl);
        long status = 0;
        curl_off_t received = 0;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        curl_easy_getinfo(curl, CURLINFO_SIZE_DOWNLOAD_T, &received);
        // The last progress call may have come before the last bytes.
        state->Received = received;
        Remove(curl);

        Transfer::Outcome& result = state->Result;
        result.Status = static_cast<int32_t>(status);
        // Closing can reveal a late write error. The -1 keeps the destructor from closing the file
        // twice.
        if (state->File >= 0 && close(std::exchange(state->File, -1)) != 0) state->FileError = errno;
        if (state->FileError != 0) {
            result.Error = "Cannot write " + state->Asked.File + ": " + std::strerror(state->FileError);
        } else if (code != CURLE_OK) {
            result.Error = state->CurlError[0] ? state->CurlError : curl_easy_strerror(code);
        } else if (state->Asked.Accept && !state->Aborted) {
            // Runs with the file closed, so it sees all bytes under their name and may rename it.
            result.Error = state->Asked.Accept();
        }
        Report(state);
    }

    void Remove(CURL* curl) {
        curl_multi_remove_handle(_multi, curl);
        curl_easy_cleanup(curl);
    }

    // The callback is taken out before it is called, so it runs at most once and may destroy its
    // Transfer. Posting comes before the flag: a constructor waiting in lockstep returns with the
    // call already queued.
    static void Report(StatePtr state) {
        World::Post([state] {
            if (const auto done = std::exchange(state->Done, nullptr)) done(std::move(state->Result));
        });
        state->Reported = true;
        state->Reported.notify_all();
    }

    CURLM* _multi;
    std::mutex _lock;
    std::vector<StatePtr> _added;
    std::map<CURL*, StatePtr> _running;  // the thread's own
    std::jthread _thread;
};

}  // namespace

Transfer::Transfer(Order order, std::function<void(Outcome)> done) : _state(std::make_shared<State>()) {
    _state->Asked = std::move(order);
    _state->Done = std::move(done);
    // The State is complete before it is handed over, as the network thread may read it
    // immediately.
    Network::Current().Add(_state);
    if (World::Lockstep) _state->Reported.wait(false);
}

void Transfer::Abort() {
    // Even an outcome that is already posted now finds no callback. After the end, or on a second
    // call, there is nothing left to do.
    if (!std::exchange(_state->Done, nullptr)) return;
    _state->Aborted = true;
    Network::Current().Wake();
}

int64_t Transfer::BytesReceived() const { return _state->Received; }

float Transfer::Progress() const {
    const int64_t length = _state->Length;
    // 250 of 1000 bytes are 0.25; an unknown length gives 0 rather than a division by zero.
    return length > 0 ? static_cast<float>(_state->Received) / static_cast<float>(length) : 0;
}

}  // namespace morvik::engine
