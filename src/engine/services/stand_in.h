#pragma once

#include <charconv>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "core/support/text_form.h"

namespace morvik::engine {

// Base of the stand-ins for outside services. They write down every call and answer on the main thread in a later
// frame; their public members say how. Made by std::make_shared.
class StandIn : public std::enable_shared_from_this<StandIn> {
public:
    explicit StandIn(const char* service) : _service(service) {}

    // What all services were asked since the last time, in order: "Store.Purchase(gems_1)". At most the last thousand.
    static std::vector<std::string> TakeCalls();
    // A slow network: answers wait until this is taken back.
    static void HoldAnswers(bool hold);

protected:
    template <class... Values>
    void Record(const char* call, const Values&... values) const {
        std::string text;
        ((text += (text.empty() ? "" : ", ") + Text(values)), ...);
        Write(std::string(_service) + "." + call + "(" + text + ")");
    }
    // Not given any more when the stand-in is gone by then.
    void Answer(std::function<void()> answer) const;
    // In place of a screen of the service's own, so that the player's tap is not left without an answer. The game
    // translates the text, of which this is the id.
    static void Tell(std::string_view text);

private:
    template <class T>
    static std::string Text(const T& value) {
        return TextForm(value);
    }
    static std::string Text(double value) {
        char text[32];
        return {text, std::to_chars(text, text + sizeof text, value).ptr};
    }
    template <class... Types>
    static std::string Text(const std::variant<Types...>& value) {
        return std::visit([](const auto& held) { return Text(held); }, value);
    }
    template <class First, class Second>
    static std::string Text(const std::pair<First, Second>& value) {
        return Text(value.first) + "=" + Text(value.second);
    }
    template <class List>
    requires requires(const List& list) { list.begin()->first; }
    static std::string Text(const List& pairs) {
        std::string text;
        for (const auto& pair : pairs) text += (text.empty() ? "" : ", ") + Text(pair);
        return text;
    }
    static void Write(std::string call);

    const char* _service;
};

}  // namespace morvik::engine
