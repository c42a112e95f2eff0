/*
 * Makes small random changes to the game's rules and tells in words what it changed. Maker::Change
 * copies the rules, lets a Change object alter one place in one part, and keeps the copy only if
 * it passes the check for contradictions. Change walks down from the root, drawing a field or an
 * item at each step, until it alters something or reaches a value it leaves alone. On the way back
 * each step puts its own name in front of What, and an empty What means that nothing was changed.
 */
#include "tests/soak/maker.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <vector>

#include "core/support/errors.h"
#include "rules/configuration/contradictions.h"

namespace morvik {

namespace {

// Case counts, and a part may stand anywhere, so "vent" is found in both "events" and "Event".
bool HasAny(std::string_view key, std::initializer_list<std::string_view> parts) {
    return std::ranges::any_of(parts, [&](std::string_view part) { return key.find(part) != key.npos; });
}

// One change somewhere below a node.
class Change {
    template <class List>
    const auto& Any(const List& list) {
        // The list must not be empty.
        return list[static_cast<size_t>(_random.NextInt(static_cast<int32_t>(list.size())))];
    }
    // Long tables more often than single numbers.
    size_t Draw(std::span<const JsonNode> values) {
        std::vector<size_t> tickets;
        for (size_t i = 0; i < values.size(); i++) {
            // Each value gets as many tickets as its weight: a list of 3 items gets 4, one of 300
            // gets 21. When only what is on counts, a value gets one ticket if something below it
            // is on and otherwise none. Without any tickets the walk goes on at index 0.
            const size_t count = _onlyWhatIsOn ? HasWhatIsOn(values[i]) : 1 + std::min<size_t>(values[i].Count(), 20);
            tickets.insert(tickets.end(), count, i);
        }
        return tickets.empty() ? 0 : Any(tickets);
    }

public:
    // Of what is on at that time, or of anything.
    Change(DeterministicRandom& random, int64_t time, bool onlyWhatIsOn)
        : _random(random), _time(time), _onlyWhatIsOn(onlyWhatIsOn) {}

    std::string What;  // empty while nothing has changed

    // Changes a copy and returns it. A number 100 under "price" that becomes 110 gives ": 100 ->
    // 110", then ".price: 100 -> 110", and in a list under "offers" at last ".offers[2 of
    // 5].price: 100 -> 110". Texts, truth values and empty tables come back as they are and leave
    // What empty.
    JsonNode Of(const JsonNode& node, const std::string& key) {
        if (node.IsObject() && node.Count() > 0) {
            std::vector<JsonNode> values;
            for (const auto& field : node.Fields()) values.push_back(field.Value);
            const size_t drawn = Draw(values);
            const std::string field(node.Fields()[drawn].Key.Str());
            JsonNode changed = node;
            changed.SetField(field, Of(values[drawn], field));
            if (!What.empty()) What = "." + field + What;
            return changed;
        }
        if (node.IsArray() && node.Count() > 0) return OfList(node, key);
        if (node.Kind() == JsonKind::Integer) return OfNumber(node.Long(), key);
        return node;
    }

    // The hard map has a level for each of the normal one's: both lose the same one, or get another.
    JsonNode OfLevels(JsonNode map) {
        const std::string season = _random.NextInt(2) == 0 ? "levelsSeason1" : "levelsSeason2";
        // Place and size are taken from the normal list once and used for both, so the hard list
        // must be at least as long.
        const auto size = static_cast<int32_t>(map.GetField(season).Count()), at = _random.NextInt(size);
        const bool goes = _random.NextInt(2) == 0;
        for (const std::string& key : {season, season + "HardMode"}) {
            std::vector<JsonNode> levels(map.GetField(key).Items().begin(), map.GetField(key).Items().end());
            const JsonNode level = levels[static_cast<size_t>(at)];
            // The level either goes or is put in a second time at its own place, the same choice
            // in both lists.
            goes ? levels.erase(levels.begin() + at) : levels.insert(levels.begin() + at, level);
            map.SetField(key, ListOf(levels));
        }
        What = "." + season + "[" + std::to_string(at) + " of " + std::to_string(size) + "] " +
               (goes ? "goes" : "comes again") + ", with the hard one";
        return map;
    }

private:
    // Numbers grow or shrink; times move. What names or orders something stays.
    JsonNode OfNumber(int64_t old, const std::string& key) {
        // Returning the old number without touching What tells the caller that nothing has
        // changed.
        if (key == "id" || HasAny(key, {"Id", "version", "index", "Index", "rarity", "raws", "slot", "AscensionLevel"}))
            return JsonNode(old);
        constexpr std::array Hours{-240, -48, -24, -5, -1, 1, 5, 24, 48, 240};
        constexpr std::array Percents{10, 40, 70, 90, 110, 200, 400};
        // Numbers above 100'000'000 count as times and move by whole hours, so 5 adds 18'000
        // seconds. Others are scaled in whole numbers: 3 at 90 percent is 2.
        int64_t value = old > 100'000'000 ? old + 3600 * Any(Hours) : old * Any(Percents) / 100;
        // Rounding can undo a small change: 9 at 110 percent is 9 again, and so becomes 8 or 10.
        // From 0 and 1 it goes only up.
        if (value == old) value += _random.NextInt(2) == 0 && old > 1 ? -1 : 1;
        // What was positive stays so: 5 at 10 percent would be 0 and becomes 1.
        if (old > 0) value = std::max<int64_t>(value, 1);
        // Only times can get here, as 100'000'000 at 400 percent is still within 32 bits.
        if (value > INT32_MAX) return JsonNode(old);
        What = ": " + std::to_string(old) + " -> " + std::to_string(value);
        return JsonNode(value);
    }

    JsonNode OfList(const JsonNode& list, const std::string& key) {
        std::vector<JsonNode> items(list.Items().begin(), list.Items().end());
        const auto size = static_cast<int32_t>(items.size());
        const auto at = static_cast<int32_t>(Draw(items));
        // Valid until items grows or shrinks, so the cases that erase or insert return at once.
        const auto chosen = items.begin() + at;
        const std::string where = "[" + std::to_string(at) + " of " + std::to_string(size) + "]";

        // Prizes, offers and what is on a calendar may go. What players own stays.
        const bool mayGo =
            HasAny(key, {"ntries", "vent", "eward", "otation", "ffer", "ier", "hest", "ission", "ontent", "ilestone",
                         "quest", "Quest", "roduct", "warRules", "Ids", "rack", "Waves", "Costs", "chedule"});
        // A case that does not suit the item breaks out of the switch, and the change is then
        // looked for inside the item, as it is for draws of 5 and 6.
        switch (_random.NextInt(7)) {
            case 0:
                // The last remaining item stays, so no list is emptied.
                if (!mayGo || size == 1) break;
                What = where + " goes";
                items.erase(chosen);
                return ListOf(items);
            case 1: {
                JsonNode another = *chosen;
                const bool hasName = another.GetField("id").IsString();
                // An item with a name may be doubled even where nothing may go, because the copy
                // gets a name of its own: "a" becomes "a_new". Without a name it needs mayGo.
                if (!mayGo && !hasName) break;
                What = where + " comes again";
                if (hasName) another.SetField("id", JsonNode(std::string(another.GetField("id").Str()) + "_new"));
                items.insert(chosen, another);
                return ListOf(items);
            }
            case 2:
                if (!mayGo || at + 1 == size) break;
                What = where + " and the next change places";
                std::iter_swap(chosen, chosen + 1);
                return ListOf(items);
            case 3:
            case 4:
                // Moved relies on this test, since it takes the period for granted.
                if (!IsOn(*chosen)) break;
                *chosen = Moved(*chosen);
                What = where + What;
                return ListOf(items);
            default: break;
        }
        *chosen = Of(*chosen, key);
        // Items are walked under the key of their list, so a number in a list is judged by the
        // list's name.
        if (!What.empty()) What = where + What;
        return ListOf(items);
    }

    static JsonNode ListOf(const std::vector<JsonNode>& items) {
        JsonNode list = JsonNode::Array();
        for (const JsonNode& item : items) list.Add(item);
        return list;
    }

    // ---- the calendar ----

    static std::optional<std::array<const char*, 2>> PeriodOf(const JsonNode& entry) {
        // Both ends must be set under the same pair of names; a 0 counts as no time, and the first
        // pair wins if both are there.
        for (const std::array<const char*, 2> names : {std::array{"startTime", "endTime"}, {"startDate", "endDate"}}) {
            if (entry.GetField(names[0]).Long() != 0 && entry.GetField(names[1]).Long() != 0) return names;
        }
        return {};
    }
    bool IsOn(const JsonNode& entry) const {
        const auto period = PeriodOf(entry);
        constexpr int64_t Day = 86'400;
        // The period is widened by a day on each side. At a time of 1'000'000, an entry that
        // starts at 1'080'000 already counts, since 993'600 is earlier.
        return period && entry.GetField((*period)[0]).Long() - Day < _time &&
               _time < entry.GetField((*period)[1]).Long() + Day;
    }
    // Searches the whole tree below the node, so Draw can find its way from the root to an entry
    // deep down.
    bool HasWhatIsOn(const JsonNode& node) const {
        return IsOn(node) || std::ranges::any_of(node.Items(), [&](const auto& item) { return HasWhatIsOn(item); }) ||
               std::ranges::any_of(node.Fields(), [&](const auto& field) { return HasWhatIsOn(field.Value); });
    }
    // It ends about now, lasts longer, or is at another time.
    JsonNode Moved(JsonNode entry) {
        const auto [start, end] = *PeriodOf(entry);
        constexpr int64_t HalfDay = 43'200;
        const int64_t move = HalfDay * _random.NextInt(-4, 4), until = entry.GetField(end).Long();
        // The start moves half of the time, but the end takes the same step in either case, so the
        // entry is shifted as a whole or becomes longer or shorter. In a third of the cases the
        // end falls within hours of now instead.
        if (_random.NextInt(2) == 0) entry.SetField(start, JsonNode(entry.GetField(start).Long() + move));
        const int64_t newEnd = _random.NextInt(3) == 0 ? _time + 3600 * _random.NextInt(-3, 3) : until + move;
        // Reads the start after its move and keeps the end at least an hour behind it: a start
        // 43'200 seconds from now and an end 3600 from now give an end at 46'800.
        entry.SetField(end, JsonNode(std::max(newEnd, entry.GetField(start).Long() + 3600)));
        What = " is on, and moves to " + std::to_string(entry.GetField(start).Long() - _time) + " .. " +
               std::to_string(entry.GetField(end).Long() - _time) + " seconds from now";
        return entry;
    }

    DeterministicRandom& _random;
    const int64_t _time;
    const bool _onlyWhatIsOn;
};

}  // namespace

std::string Maker::Change(DeterministicRandom& random, int64_t time) {
    std::string story;
    int32_t wanted = random.NextInt(1, 3);
    // A try that changes nothing or is refused still counts, so ten tries may give fewer changes
    // than wanted, or an empty story.
    for (int32_t tries = 10; wanted > 0 && tries > 0; tries--) {
        // The part that stands here twice is drawn twice as often as each of the others.
        constexpr std::array Parts{ConfigPartId::battle, ConfigPartId::shop,  ConfigPartId::map,
                                   ConfigPartId::quests, ConfigPartId::other, ConfigPartId::other};
        const ConfigPartId part = Parts[static_cast<size_t>(random.NextInt(Parts.size()))];
        // The namespace is needed, as the plain name would mean this method.
        morvik::Change change(random, time, random.NextInt(2) == 0);
        // Works on a copy, so a refused change leaves Rules as it was, while an accepted one is
        // the ground for the next.
        ClientConfigAndId next = Rules;
        const bool isOfLevels = part == ConfigPartId::map && random.NextInt(3) == 0;
        next.SetPart(part, isOfLevels ? change.OfLevels(Rules.GetPart(part)) : change.Of(Rules.GetPart(part), ""));
        if (change.What.empty()) continue;
        try {
            // The ids are worked out again from the changed parts before the check, and an
            // exception from either step drops the copy.
            next.CalculateIds();
            RefuseContradictions(next);
        } catch (const Exception&) {
            continue;
        }
        Rules = std::move(next);
        story += (story.empty() ? "" : "; ") + NameOf(part) + change.What;
        wanted--;
    }
    return story;
}

}  // namespace morvik
