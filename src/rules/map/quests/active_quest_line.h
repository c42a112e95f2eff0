#pragma once

#include <cstdint>
#include <string>

#include "core/json/model.h"

namespace morvik {

// A quest line that can be played now, as the server lists it.
class ActiveQuestLine {
public:
    int32_t Id = 0;  // of this run of the line
    std::string QuestLineId;
    int64_t ExpirationTime = 0;
    int32_t MapPositionIndex = 0;

    MODEL(ActiveQuestLine)
};

// A special line that the server announces.
class QuestLinePreview {
public:
    std::string QuestLineId;
    int64_t StartTime = 0;

    MODEL(QuestLinePreview)
};

// What the state keeps of an active line when it is started.
class ActiveQuestLineInfo {
public:
    int32_t Id = 0;
    std::string ConfigId;
    int64_t ExpirationTime = 0;

    MODEL(ActiveQuestLineInfo)
};

}  // namespace morvik
