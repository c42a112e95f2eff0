#pragma once

#include <vector>

#include "rules/configuration/popup_type.h"

namespace morvik {

class GameProgress;
class GenericEventDefinition;

struct EventNews {
    PopupType Popup;
    const GenericEventDefinition* Event;
};

// The running events that the player is told of in a popup, the latest first.
std::vector<EventNews> GetEventNews(const GameProgress& progress);

}  // namespace morvik
