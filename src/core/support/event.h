#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

namespace morvik {

// Ends a subscription when it is destroyed, so that a handler cannot outlive what it works on. Keep it in the object
// that the handler belongs to. It may outlive the event, and may be dropped from inside the handler.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::shared_ptr<void> handler) : _handler(std::move(handler)) {}

    void Cancel() { _handler.reset(); }
    bool Active() const { return _handler != nullptr; }

private:
    std::shared_ptr<void> _handler;
};

// A list of handlers that are called in the order in which they were added.
//
// Firing calls the handlers that were there when it began: a handler that is added meanwhile is called from the next
// firing on, one that is removed meanwhile is not called any more. A handler may remove itself, fire the event again
// or destroy the event's owner.
template <class... Arguments>
class Event {
public:
    using Handler = std::function<void(Arguments...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    // The handler is called until the returned subscription ends.
    Subscription Subscribe(Handler handler) {
        if (!handler) return {};
        auto entry = std::make_shared<Handler>(std::move(handler));
        Add({entry, nullptr});
        return Subscription(std::move(entry));
    }

    // The handler is called for the rest of the event's life. For parts of one object, and for services that live as
    // long as the program.
    void SubscribeForever(Handler handler) {
        if (handler) {
            auto entry = std::make_shared<Handler>(std::move(handler));
            Add({entry, entry});
        }
    }

    template <class... Values>
    void Fire(const Values&... values) const {
        // The snapshot shares the list; Add() makes a new one when somebody still walks the old.
        const std::shared_ptr<const std::vector<Entry>> entries = _entries;
        if (!entries) return;
        for (const Entry& entry : *entries) {
            if (const auto handler = entry.handler.lock()) (*handler)(values...);
        }
    }

    bool Empty() const {
        if (_entries) {
            for (const Entry& entry : *_entries) {
                if (!entry.handler.expired()) return false;
            }
        }
        return true;
    }

    void Clear() { _entries.reset(); }

private:
    struct Entry {
        std::weak_ptr<Handler> handler;
        std::shared_ptr<Handler> kept;  // set for handlers that nobody else holds
    };

    void Add(Entry added) {
        auto entries = std::make_shared<std::vector<Entry>>();
        if (_entries && _entries.use_count() == 1) {
            entries = std::move(_entries);
            std::erase_if(*entries, [](const Entry& entry) { return entry.handler.expired(); });
        } else if (_entries) {
            for (const Entry& entry : *_entries) {
                if (!entry.handler.expired()) entries->push_back(entry);
            }
        }
        entries->push_back(std::move(added));
        _entries = std::move(entries);
    }

    std::shared_ptr<std::vector<Entry>> _entries;
};

}  // namespace morvik
