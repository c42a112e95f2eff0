#pragma once

#include <functional>
#include <memory>
#include <string>

#include "ui/stack/activity.h"

namespace morvik {

class BattleClientConfiguration;
class GameProgress;
class GameProgressManager;
class LogicConfiguration;
class LotteryConfiguration;
class LotteryProductDefinition;
class ShopLogic;
class SummonClientConfiguration;

// Base of the summons' screens. Their views ask it for the state every time: the server may replace it.
class SummonScreen : public Activity {
public:
    GameProgressManager& ProgressManager();
    const GameProgress& Progress();
    const morvik::ShopLogic& ShopLogic();
    const LogicConfiguration& Config();
    const LotteryConfiguration& Lottery();
    const LotteryProductDefinition& GetShopLotteryProduct(const std::string& productId);
    const SummonClientConfiguration& SummonConfiguration();
    const morvik::BattleClientConfiguration& BattleClientConfiguration();
    bool OnboardingActive();
    bool CanViewFreeSummonAd();

    void OpenShop();
    void ShowHeroInfoMaxStats(const std::string& heroId, bool isCostumeInSummonPreview);
    void ShowWeaponInfoMaxStats(const std::string& weaponId);

protected:
    // Opens the dialog for a product's bonus chest, which is filled when the server's seed has come.
    void CollectBonusChest(const LotteryProductDefinition& product, std::function<void()> onClaimed,
                           std::function<void()> onRevealed);

    // The tutorial's step, for the screen on top. Without a step the player gets his hands back, and it is empty.
    std::string TutorialStepToShow();
    void PointAt(engine::Transform& target, ArrowPosition arrow, bool dimmed);  // its tap completes the step
    void CompleteStep();

private:
    std::shared_ptr<const SummonClientConfiguration> _summonConfiguration;

    COMPONENT(SummonScreen, Activity)
};

void RegisterSummonTypes();

}  // namespace morvik
