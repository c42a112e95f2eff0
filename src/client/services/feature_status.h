#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "core/json/enum_names.h"
#include "core/support/event.h"

namespace morvik {

class HexMapState;

MORVIK_ENUM(ChatChannel, Global, Alliance)

struct AllianceStatus {
    std::optional<int32_t> AllianceId;  // none: the player is in none
    bool TemporarilyDisabled = false;

    bool ShowWarIndicator = false;
    bool WarRunning = false;  // started and not finished
    bool WarOn = false;       // being prepared, or running
    bool WarSpectator = false;
    int32_t WarEnergy = 0;

    bool HexMapCreated = false;
    bool HexMapRunning = false;
    bool HexMapUnseen = false;
    bool EligibleForHexMap = false;
    bool HexMapSpectator = false;
    int32_t HexMapEnergy = 0;
    int64_t HexMapTimeLeft = 0;
    const HexMapState* HexMap = nullptr;  // until the end of the frame

    bool Joined() const { return AllianceId.has_value(); }
};

struct ChatStatus {
    bool GlobalChatEnabled = false;
    ChatChannel LastChatChannel = ChatChannel::Global;
    int32_t PendingAllianceMessages = 0;
    int64_t LastAllianceMessageTime = 0;
};

struct QuestStatus {
    int32_t NewQuestsCount = 0;
    std::optional<int64_t> LegendsEventExpirationTime;  // while that event is on
};

struct TutorialStatus {
    bool StepActive = false;
    int32_t OnboardingStepIndex = -1;  // while the onboarding runs
};

// What the HUD, the resource bars and the tooltips know beyond the player's state. The manager of each feature gives
// its answer for as long as it lives, and fires its events; without one, the answer is "none".
class FeatureStatus {
public:
    template <class T>
    class Question {
    public:
        std::function<T()> Answer;
        T operator()() const { return Answer ? Answer() : T{}; }
    };

    static inline Question<AllianceStatus> Alliance;
    static inline Event<bool> AllianceChanged;  // whether it is another one
    static inline Event<> AllianceDisconnected;
    static inline Event<> WarChanged;  // also its start, its end and its lives
    static inline Event<> HexMapChanged;

    static inline Question<ChatStatus> Chat;
    static inline Event<> AllianceChatChanged;

    static inline Question<QuestStatus> Quests;
    static inline Event<> QuestsUpdated;

    static inline Question<TutorialStatus> Tutorial;
    static inline Event<> StartedTutorialStep;

    static inline Question<int32_t> UnreadSupportMessages;
    static inline Event<> UnreadSupportMessagesChanged;
    static inline Question<bool> HasAdsToShow;
    static inline Question<bool> CanMakePurchases;
    static inline Event<> InAppPurchasesReceived;
    static inline Event<> SocialLoginChanged;
};

}  // namespace morvik
