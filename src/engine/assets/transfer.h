#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <string>

namespace morvik::engine {

// One GET on the network's thread. Destroying it, or Abort(), ends the transfer and drops the callback.
class Transfer {
public:
    struct Order {
        std::string Url;
        double TimeoutSeconds = 0;  // 0: none
        std::string File;           // the answer goes there; empty: into Outcome::Body
        // On the network's thread, after a whole answer with a status below 400: tells what is wrong with it, or
        // nothing.
        std::function<std::string()> Accept;
    };
    struct Outcome {
        int32_t Status = 0;  // of the server's answer; 0 when there was none
        std::string Error;   // empty when all went well
        std::string Body;
    };

    Transfer(Order order, std::function<void(Outcome)> done);  // called on the main thread in a later frame
    ~Transfer() { Abort(); }
    Transfer(const Transfer&) = delete;

    void Abort();
    int64_t BytesReceived() const;
    float Progress() const;  // 0 while the length is not known

    struct State;

private:
    std::shared_ptr<State> _state;
};

}  // namespace morvik::engine
