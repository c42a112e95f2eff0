/*
 * Runs a GET through a Transfer and copies its outcome into the public fields that callers read
 * once IsDone() answers true. The outcome arrives on the main thread, so fields and flag need no
 * lock there. The two free functions encode and decode URL text with curl.
 */
#include "engine/assets/web_request.h"

#include <curl/curl.h>

#include "engine/assets/transfer.h"

namespace morvik::engine {

namespace {

class Get final : public WebRequest {
public:
    Get(const std::string& url, double timeoutSeconds)
        : _transfer({url, timeoutSeconds, "", nullptr}, [this](Transfer::Outcome outcome) {
              Status = outcome.Status;
              Error = std::move(outcome.Error);
              Body = std::move(outcome.Body);
              _done = true;
          }) {}

    bool IsDone() const override { return _done; }
    float Progress() const override { return _done ? 1 : _transfer.Progress(); }
    int64_t BytesReceived() const override { return _transfer.BytesReceived(); }
    void Abort() override {
        if (_done) return;
        _transfer.Abort();
        Error = "Aborted";
        _done = true;
    }

private:
    // Declared before the transfer, so it is set up before the callback can exist and still stands
    // while the transfer's destructor drops it.
    bool _done = false;
    Transfer _transfer;
};

}  // namespace

std::shared_ptr<WebRequest> WebRequest::Get(const std::string& url, double timeoutSeconds) {
    return std::make_shared<class Get>(url, timeoutSeconds);
}

std::string EscapeUrl(std::string_view text) {
    if (text.empty()) return {};  // the library would measure it
    char* escaped = curl_easy_escape(nullptr, text.data(), static_cast<int>(text.size()));
    std::string url = escaped ? escaped : "";
    curl_free(escaped);
    return url;
}

std::string UnescapeUrl(std::string_view text) {
    if (text.empty()) return {};
    int length = 0;
    char* plain = curl_easy_unescape(nullptr, text.data(), static_cast<int>(text.size()), &length);
    // The explicit length keeps a decoded %00, at which a C string would end.
    std::string unescaped(plain ? plain : "", static_cast<size_t>(length));
    curl_free(plain);
    return unescaped;
}

}  // namespace morvik::engine
