/*
 * Writes the state to JSON, filters it through CommonMembersOf and reads back a separate copy,
 * without calling Init.
 */
#pragma once

#include <memory>

#include "core/json/json_handler.h"
#include "rules/state/common_members.h"
#include "rules/state/game_progress.h"

namespace morvik {

inline std::shared_ptr<GameProgress> AsOthersKeepIt(const GameProgress& state) {
    return JsonHandler::Read<std::shared_ptr<GameProgress>>(CommonMembersOf(JsonHandler::Write(state)));
}

}  // namespace morvik
