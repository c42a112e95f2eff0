#include "server/social/names.h"

#include <algorithm>
#include <span>

#include "core/support/string_utils.h"
#include "core/support/white_space.h"
#include "net/messages/player_messages.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/teams/team_operations.h"
#include "rules/social/profile/name_letters.h"
#include "rules/social/profile/profile_operations.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "server/server_tables.h"

namespace morvik {

namespace {

constexpr size_t ShortestName = 3, LongestName = 24;  // in UTF-16 units, as the client counts
constexpr int32_t MostTeams = 200;                    // that are stored; nobody has slots and events for so many
constexpr size_t LongestTeamName = 100;               // and id; screens allow less
constexpr std::string_view StaffWords[] = {"admin", "administrator", "moderator", "morvik", "support", "system"};
constexpr std::string_view RudeWords[] = {"asshole", "bastard", "bitch", "cunt", "fuck", "fucker",
                                          "hitler",  "idiot",   "nazi",  "shit", "whore"};

// In lower case, with digits and signs read as the letters they look like, and a space on either side of each word.
std::string SpacedWords(std::string_view name) {
    constexpr std::string_view Signs = "013457@$", Letters = "oieastas";
    std::string words = " ";
    for (const char c : StringUtils::ToLowerInvariant(name)) {
        const size_t sign = Signs.find(c);
        words += sign != std::string_view::npos ? Letters[sign] : c >= 'a' && c <= 'z' ? c : ' ';
    }
    return words + " ";
}

// Whole words only, so that "Badminton" passes; but spelling one out, "a.d.m.i.n", does not hide it.
bool HasAnyWord(std::string_view name, std::span<const std::string_view> listed) {
    const std::string words = SpacedWords(name);
    const std::string withoutNumber = SpacedWords(name.substr(0, name.find_last_not_of("0123456789") + 1));
    std::string joined = words;
    std::erase(joined, ' ');
    return std::ranges::any_of(listed, [&](std::string_view word) {
        return joined == word || (words + withoutNumber).find(" " + std::string(word) + " ") != std::string::npos;
    });
}

bool HasAnyOf(std::u16string_view text, std::span<const char16_t[2]> ranges) {
    return std::ranges::any_of(text, [&](char16_t c) {
        return std::ranges::any_of(ranges, [c](const auto& range) { return c >= range[0] && c <= range[1]; });
    });
}

}  // namespace

bool ShowsAnything(std::string_view name) {
    return HasAnyOf(ToUtf16(name), DrawnLetters) || HasAnyOf(ToUtf16(name), DrawnSigns);
}

std::optional<std::string> FindNameError(std::string_view name) {
    const std::u16string units = ToUtf16(ProfileState::CleanUpName(name));
    if (units.size() < ShortestName) return CheckNameResponse::ErrorTooShort;
    if (ToUtf16(name).size() > LongestName) return CheckNameResponse::ErrorTooLong;

    const auto isUnseen = [](char16_t c) {
        return c < 0x20 || (c >= 0x7f && c < 0xa0) || (c >= 0x202a && c <= 0x202e);
    };
    if (std::ranges::any_of(units, isUnseen) || !HasAnyOf(units, DrawnLetters)) return "invalid";

    const std::string shown = FromUtf16(units);
    if (HasAnyWord(shown, StaffWords)) return "reserved";
    if (HasAnyWord(shown, RudeWords)) return "offensive";
    return std::nullopt;
}

void AddNameAnswers(ServerTables& tables) {
    tables.OnRequest<CheckNameRequest>([](RequestCall& call, const CheckNameRequest& request) {
        CheckNameResponse response;
        response.Name = request.Name;
        response.Error = FindNameError(request.Name);
        call.Answer(response);
    });
    // A client that has not asked gets no further.
    tables.OnBeforeOperation<UpdateProfileNameOperation>(
        [](World&, ServerPlayer&, UpdateProfileNameOperation& operation) {
            if (const auto error = FindNameError(operation.Name))
                throw GameLogicException("The name is refused: " + *error);
        });
    // The rule makes a team for every id. A hundred thousand of them, or an endless one, would hold up everybody here.
    tables.OnBeforeOperation<UpdateTeamNameOperation>(
        [](World& world, ServerPlayer& player, UpdateTeamNameOperation& operation) {
            const Heroes& heroes = *world.StateOf(player).Heroes;
            if (!heroes.HasTeam(operation.TeamId) && heroes.Teams.Count() >= MostTeams)
                throw GameLogicException("There is no room for another team");
            if (std::max(Utf16Length(operation.TeamId), Utf16Length(operation.TeamName)) > LongestTeamName)
                throw GameLogicException("The team's name is too long");
        });
}

}  // namespace morvik
