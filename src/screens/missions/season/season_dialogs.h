#pragma once

#include <functional>
#include <string>
#include <vector>

#include "rules/common/entity.h"
#include "rules/common/text_key.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class GameProgressManager;
class StyledText;

// News of the season: when it opens, that it has begun or ended, what the pass would bring.
class PathOfValorPopupDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "PathOfValorPopup"; }
    // With `onGo` its button says so, and acts once the dialog has closed.
    void ConfigureContent(const TextKey& message, std::function<void()> onGo);

private:
    engine::Handle<StyledText> _messageText;
    engine::Handle<GenericButton> _goButton;

    COMPONENT(PathOfValorPopupDialog, AbstractDialog)
};

class ClaimPendingChallengeSeasonPointsDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "pathOfValorPendingPointsCollection"; }
    void ConfigureContent(int32_t amount);

private:
    engine::Handle<StyledText> _amountText, _descriptionText;

    COMPONENT(ClaimPendingChallengeSeasonPointsDialog, AbstractDialog)
};

// Lists of rewards, each in a group under its title. While it is open the bars do not count what it shows.
class SeasonRewardsDialog : public AbstractDialog {
protected:
    using Entities = std::vector<EntityIdWithAmount>;

    void Reveal(const std::vector<Entities>& lists);  // one for each group; those of empty ones stay hidden
    void OnDestroyed() override;

    engine::Handle<GameProgressManager> _gameProgressManager;

private:
    std::vector<engine::Handle<engine::Object>> _groups;
    engine::Handle<engine::Object> _nothingText;

    COMPONENT(SeasonRewardsDialog, AbstractDialog)
};

class PathOfValorMilestoneClaimDialog : public SeasonRewardsDialog {
public:
    std::string TrackingId() const override { return "SeasonMilestoneClaim"; }
    bool Add(const Entities& freeItems, const Entities& premiumItems);  // not once it shows what it has

protected:
    void OnStart() override;

private:
    Entities _freeItems, _premiumItems;
    bool _revealed = false;

    COMPONENT(PathOfValorMilestoneClaimDialog, SeasonRewardsDialog)
};

// What was left unclaimed in the season before. It waits for LoadRewards(), and closes when nothing is on its way any
// more.
class ChallengeSeasonPreviousPathClaimDialog : public SeasonRewardsDialog {
public:
    std::string TrackingId() const override { return "ChallengeSeasonPreviousPathClaim"; }
    void ConfigureContent(std::function<void()> onClaimButtonClicked);
    void LoadRewards(const Entities& freeItems, const Entities& premiumItems, const Entities& chestItems);

protected:
    void OnCreated() override;

private:
    engine::Handle<engine::Object> _progressIndicator;
    engine::Handle<GenericButton> _claimButton;
    Subscription _continuationEnded;

    COMPONENT(ChallengeSeasonPreviousPathClaimDialog, SeasonRewardsDialog)
};

void QueueChallengeSeasonPopups(ActivityManager& manager);  // for the base, while no tutorial runs

}  // namespace morvik
