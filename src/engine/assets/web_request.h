#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "core/support/routine.h"

namespace morvik::engine {

// A GET that runs beside the frames. Certificates of https addresses are checked. Dropping the request aborts it.
class WebRequest : public LoadingOperation {
public:
    // Filled in the frame in which it is done.
    int32_t Status = 0;  // of the server's answer; 0 when there was none
    std::string Error;   // empty when the whole answer arrived with a status below 400
    std::string Body;

    virtual int64_t BytesReceived() const = 0;
    virtual void Abort() = 0;  // done at once, with an error

    // The time-out is for the whole answer; 0 waits for ever.
    static std::shared_ptr<WebRequest> Get(const std::string& url, double timeoutSeconds = 30);
};

std::string EscapeUrl(std::string_view text);
std::string UnescapeUrl(std::string_view text);

}  // namespace morvik::engine
