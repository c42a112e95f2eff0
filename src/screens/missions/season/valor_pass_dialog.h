#pragma once

#include <memory>
#include <string>

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class ChallengeSeasonState;
class ClientTimer;
class CustomButton;
class InAppPurchasesManager;
class StyledText;

// Sells the season's pass and, beside it, the bundle, until the season ends. Both are a card of
// "templates/missions/pass_offer".
class ValorPassDialog : public AbstractDialog {
public:
    static constexpr const char* PassId = "com.zorvane.morvik.season_pass";
    static constexpr const char* BundleId = "com.zorvane.morvik.season_bundle";
    static constexpr const char* BundleUpgradeId =
        "com.zorvane.morvik.season_bundle_upgrade";  // for owners of the pass
    static constexpr float PosYWithBundle = 140, PosYWithoutBundle = -140;

    std::string TrackingId() const override { return "SeasonPassOffer"; }
    bool AllowsPopups() const override { return true; }
    void ConfigureContent(bool seasonPassPurchased);
    void ConcludeResume() override;

protected:
    void OnEnabled() override;
    void OnDisabled() override { _statusChanges = {}; }
    void OnFrame() override;

private:
    const ChallengeSeasonState& Season() const;
    void FillCard(engine::Object& card, const std::string& productId, bool onSale);
    void BuyButtonClicked(const std::string& productId);
    void UpdateUiState();

    engine::Handle<CustomButton> _infoButton;
    engine::Handle<engine::Object> _topElement, _passCard, _bundleCard;
    engine::Handle<StyledText> _bundleTitle, _extraRewardText;
    engine::Handle<ActivityManager> _activityManager;
    engine::Handle<InAppPurchasesManager> _inAppPurchasesManager;

    Subscription _statusChanges;
    std::shared_ptr<ClientTimer> _timer;  // of the season that it shows: the next may have begun below it
    bool _lastPressedBundleButton = false;
    bool _hadPass = false;  // when it was opened

    COMPONENT(ValorPassDialog, AbstractDialog)
};

}  // namespace morvik
