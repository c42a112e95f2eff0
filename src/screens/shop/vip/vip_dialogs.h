#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/support/event.h"
#include "engine/scene/object.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class EntityIdWithAmount;
class GenericButton;
class IGameTimer;
class ProductDefinition;
class StyledText;

// One of the two passes in the VIP dialog.
class VipPackageView : public engine::Component {
public:
    void Configure(const std::string& productId, bool isLong, std::function<void()> onBuy);
    void UpdateUiState();

private:
    engine::Handle<StyledText> _offerTitle, _totalGems, _dailyGems, _dailyLootTickets, _dailyEmblems, _gemsAtOnce;
    engine::Handle<GenericButton> _buyButton;
    engine::Handle<engine::Object> _purchaseInProgress;
    std::string _productId;

    COMPONENT(VipPackageView, engine::Component)
};

// What the offers of the pass and of the boost share. They follow the store and the clock while they are shown, let the
// popups of a purchase come over them, and close when those are gone.
class VipDialog : public AbstractDialog {
public:
    bool AllowsPopups() const override { return true; }
    void Resume() override { Close(); }

protected:
    void OnEnabled() override;
    void OnDisabled() override { _subscriptions.clear(); }
    virtual void UpdateUiState() = 0;
    virtual const IGameTimer& MembershipTimer() const = 0;
    void UpdateActiveLabel();

    engine::Handle<GenericButton> _infoButton;
    engine::Handle<StyledText> _vipBoostOfferTimer;  // on a plate, its parent

private:
    engine::Handle<StyledText> _activeLabel, _activeTimer;
    std::vector<Subscription> _subscriptions;

    COMPONENT(VipDialog, AbstractDialog)
};

class VipOfferDialog : public VipDialog {
public:
    std::string TrackingId() const override { return "VipOffer"; }
    void ConfigureContent();
    static void PurchaseVip(const std::string& productId);  // unless the membership would get too long

private:
    void UpdateUiState() override;
    const IGameTimer& MembershipTimer() const override;
    void ShowTeasers();

    engine::Handle<VipPackageView> _shortOffer, _longOffer;
    engine::Handle<engine::Object> _inviteFriendContainer, _vipBoostContainer;
    engine::Handle<GenericButton> _friendInviteGoButton, _vipBoostGoButton;
    engine::Handle<StyledText> _boostActiveTimer;  // on a plate, its parent

    COMPONENT(VipOfferDialog, VipDialog)
};

// One day of the boost. Days count from 0; without a running boost the current one is -1.
class VipBoostOfferDay : public engine::Component {
public:
    void Configure(int32_t dayIndex, int32_t currentDayIndex, bool rewardsClaimed,
                   const std::vector<EntityIdWithAmount>& rewards);

private:
    engine::Handle<StyledText> _dayText;
    engine::Handle<engine::Object> _rewardsParent, _glow;
    TemplateRef _gridItem;

    COMPONENT(VipBoostOfferDay, engine::Component)
};

class VipBoostOfferDialog : public VipDialog {
public:
    std::string TrackingId() const override { return "VipBoostOffer"; }
    void ConfigureContent();

private:
    void UpdateUiState() override;
    const IGameTimer& MembershipTimer() const override;
    void PurchaseVipBoost();
    void ShowContentsInfobox();

    engine::Handle<GenericButton> _buyButton;
    engine::Handle<engine::Object> _purchaseInProgress, _contentsParent;
    TemplateRef _vipBoostOfferDayTemplate;
    engine::Handle<StyledText> _gemsAtOnce;

    COMPONENT(VipBoostOfferDialog, VipDialog)
};

class VipExpiredDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "VipExpired"; }
    void ConfigureVipPassExpired();
    void ConfigureVipBoostExpired();

protected:
    void OnEnabled() override;

private:
    engine::Handle<GenericButton> _moreInfoButton;
    engine::Handle<StyledText> _title, _message;

    COMPONENT(VipExpiredDialog, AbstractDialog)
};

class VipAdvertDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "VipAdvert"; }

protected:
    void OnEnabled() override;

private:
    engine::Handle<GenericButton> _moreInfoButton;

    COMPONENT(VipAdvertDialog, AbstractDialog)
};

// The shop's gems, with the offer of the pass over them.
void OpenShopForVip(const std::optional<std::string>& trackingContext = {});

// What a pass gives each day; 0 when it lacks the entry.
int32_t DailyVipGems(const ProductDefinition& pass);
int32_t DailyVipLootTickets(const ProductDefinition& pass);

}  // namespace morvik
