#pragma once

#include <functional>
#include <map>

#include "core/support/errors.h"
#include "net/messages/message.h"

namespace morvik {

// What is done with each class of message. The latest handler of a class replaces an earlier one.
template <class Base>
class MessageHandler {
public:
    template <class T>
    MessageHandler& SetHandler(std::function<void(const T&)> handler) {
        return Set<T>(std::move(handler), false);
    }
    // Gone before it is called: for the one answer that is awaited.
    template <class T>
    MessageHandler& SetResponseHandler(std::function<void(const T&)> handler) {
        return Set<T>(std::move(handler), true);
    }

    // Fails with "Unsupported message type " when the exact class has no handler.
    void Handle(const Base& message) {
        const auto found = _records.find(&message.ActualModel());
        if (found == _records.end()) throw Exception("Unsupported message type " + message.Frame());
        const std::function<void(const Base&)> handler = found->second.Handler;  // it may replace itself
        if (found->second.OneTime) _records.erase(found);
        handler(message);
    }

    bool HasResponseHandlers() const {
        for (const auto& [type, record] : _records) {
            if (record.OneTime) return true;
        }
        return false;
    }
    void ClearResponseHandlers() {
        std::erase_if(_records, [](const auto& entry) { return entry.second.OneTime; });
    }

private:
    struct Record {
        bool OneTime;
        std::function<void(const Base&)> Handler;
    };

    template <class T>
    MessageHandler& Set(std::function<void(const T&)> handler, bool oneTime) {
        _records[&T::Model()] = {oneTime, [handler = std::move(handler)](const Base& message) {
                                     if (handler) handler(static_cast<const T&>(message));
                                 }};
        return *this;
    }

    std::map<const ModelInfo*, Record> _records;  // only looked up, never walked in an order that matters
};

}  // namespace morvik
