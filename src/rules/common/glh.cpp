/*
 * Builds the failure messages of GLH, adds up entity amounts, tells the rules' time and picks out
 * invisible characters. The assertions in the header end in Fail, which adds the place of the
 * call, while Max and Min of an empty collection end in FailEmpty, which names the operation
 * instead. The time comes from the RulesClock of the running thread if one is set, and from
 * GameTime otherwise.
 */
#include "rules/common/glh.h"

#include <cctype>

#include "core/time/game_time.h"
#include "rules/common/rules_clock.h"

namespace morvik {

namespace {

// "src/rules/state/game_timer.cpp", 56 -> "GameTimer:56"
std::string TextOf(const GLH::Location& location) {
    std::string_view file = location.file_name();
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole name stays.
    file.remove_prefix(file.rfind('/') + 1);
    std::string text;
    for (size_t i = 0; i < file.size() && file[i] != '.'; i++) {
        const bool begins = i == 0 || file[i - 1] == '_';
        if (file[i] != '_') text += static_cast<char>(begins ? std::toupper(file[i]) : file[i]);
    }
    return text + ":" + std::to_string(location.line());
}

}  // namespace

void GLH::Fail(const std::string& message, const Location& location) {
    throw GameLogicException(message + " (" + TextOf(location) + ")");
}

void GLH::FailEmpty(const char* operation) {
    throw GameLogicException(std::string("Cannot call GLH.") + operation + " on empty collection");
}

std::vector<EntityIdWithAmount> GLH::GetUniqueEntitiesWithAmounts(std::span<const EntityIdWithAmount> entities) {
    IndexedDictionary<std::string, EntityIdWithAmount> unique(entities.size());
    for (const EntityIdWithAmount& entity : entities) {
        // A missing id and an empty one give the same key, so their amounts are added together.
        const std::string key = NameOf(entity.Type) + "_" + entity.Id.value_or("");
        // The pointer leads to the entry in the dictionary itself, so the sum grows in place and
        // the entry keeps its position.
        if (EntityIdWithAmount* known = unique.TryGetValue(key)) {
            known->Amount += entity.Amount;
        } else {
            unique.Add(key, entity);
        }
    }
    return unique.Values().ToList();
}

int64_t GLH::ServerTimeSeconds() {
    // The optional is tested, not the number in it, so a clock set to 0 seconds still counts.
    return RulesClock::Seconds() ? *RulesClock::Seconds() : GameTime::ServerTimeSeconds();
}

bool GLH::IsInvisibleCharacter(int32_t character) {
    // Tab and carriage return count as invisible too, and so does a negative number; of the values
    // below 32 only the line feed passes.
    if (character < 32) return character != '\n';
    constexpr int32_t invisible[][2] = {{0x7F, 0x9F},     {0xAD, 0xAD},     {0x600, 0x604},   {0x61C, 0x61C},
                                        {0x6DD, 0x6DD},   {0x70F, 0x70F},   {0x180E, 0x180E}, {0x200C, 0x200F},
                                        {0x202A, 0x202E}, {0x2060, 0x206F}, {0xD800, 0xDFFF}, {0xFEFF, 0xFEFF},
                                        {0xFFF9, 0xFFFB}, {0xFFFE, 0xFFFF}};
    for (const auto& [first, last] : invisible) {
        if (character >= first && character <= last) return true;
    }
    return false;
}

}  // namespace morvik
