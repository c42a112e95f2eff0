#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/json/enum_names.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class CustomButton;
class StyledText;

MORVIK_ENUM(AgeGroup, Under18, Under34, Under50, Over50)

// Asks for the player's age. After an answer that was too young it shows a second page, on which he must wait before he
// may answer again; the device remembers that time for each player.
class UkAgeGateDialog : public AbstractDialog {
public:
    static constexpr const char* LastUpdateTimePrefsKey = "uk_age_gate_time";

    std::string TrackingId() const override { return "UkAgeGateDialog"; }
    void ConfigureContent(std::function<void(bool isAdult)> continueAction, std::function<void()> openInbox);

    void OnFrame() override;

private:
    void BindLinks(std::function<void()> openInbox);
    void ShowVerificationPage();
    void SelectAge(std::optional<AgeGroup> ageGroup);
    void Continue();
    void ShowTryAgainPage();
    void RefreshCooldown();
    std::string AnswerTimeKey() const;

    engine::Handle<engine::Object> _verificationContent, _tryAgainContent;
    std::vector<engine::Handle<GenericButton>> _ageButtons;  // in the order of AgeGroup
    engine::Handle<CustomButton> _continueButton, _verificationPrivacyPolicyButton, _updateAgeButton;
    engine::Handle<CustomButton> _tryAgainPrivacyPolicyButton, _tryAgainTermsOfServiceButton, _tryAgainSupportButton,
        _tryAgainDeletePlayerButton, _tryAgainInboxButton;
    engine::Handle<StyledText> _ageCooldownText, _playerIdText;
    engine::Handle<ActivityManager> _activityManager;

    std::function<void(bool)> _continueAction;
    std::optional<AgeGroup> _ageGroup;
    std::optional<int64_t> _lastSecondsLeft;  // while the second page is shown
    int64_t _lastUpdateTime = 0;              // 0: never answered

    COMPONENT(UkAgeGateDialog, AbstractDialog)
};

}  // namespace morvik
