#pragma once

#include <algorithm>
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
        const auto entry = std::make_shared<Handler>(std::move(handler));
        if (!_entries) {
            _entries = std::make_shared<Entries>();
        } else if (_entries.use_count() > 1) {  // being walked
            _entries = std::make_shared<Entries>(*_entries);
        }
        std::erase_if(*_entries, [](const auto& other) { return other.expired(); });
        _entries->push_back(entry);
        return Subscription(entry);
    }

    // The handler is called for the rest of the event's life. For parts of one object, and for services that live as
    // long as the program.
    void SubscribeForever(Handler handler) { _kept.push_back(Subscribe(std::move(handler))); }

    template <class... Values>
    void Fire(const Values&... values) const {
        // The snapshot shares the list; Subscribe() makes a new one when somebody still walks the old.
        const std::shared_ptr<const Entries> entries = _entries;
        if (!entries) return;
        for (const auto& entry : *entries) {
            if (const auto handler = entry.lock()) (*handler)(values...);
        }
    }

    bool Empty() const {
        return !_entries || std::all_of(_entries->begin(), _entries->end(), [](const auto& e) { return e.expired(); });
    }

    void Clear() {
        _entries.reset();
        _kept.clear();
    }

private:
    using Entries = std::vector<std::weak_ptr<Handler>>;

    std::shared_ptr<Entries> _entries;
    std::vector<Subscription> _kept;
};

}  // namespace morvik
