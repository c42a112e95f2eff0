#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "rules/model/base/building_state.h"
#include "rules/model/heroes/configuration/hero_class_type.h"

namespace morvik {

class IRandom;
class PickCasinoClassCardOperation;

class ClassGameCardsPerRewardAmount {
public:
    std::vector<int32_t> Values;  // entry i: how many cards of a deal hold i emblems

    MODEL(ClassGameCardsPerRewardAmount)
};

// The lists begin with level 1.
class CasinoConfiguration {
public:
    static constexpr std::array ClassGameEmblemsAllowedForDrawing = {
        HeroClassType::Assault, HeroClassType::Warfighter, HeroClassType::Demolitions, HeroClassType::Medic,
        HeroClassType::Recon,   HeroClassType::Engineer,   HeroClassType::Support,     HeroClassType::Sharpshooter,
        HeroClassType::Spy,     HeroClassType::Sentry};

    bool Enabled = false;
    std::vector<int32_t> ClassGameSecondsToCollectPerLevel;  // that a deal lasts
    std::vector<ClassGameCardsPerRewardAmount> ClassGameCardsPerRewardAmountPerLevel;
    int32_t ClassGameMaxDraws = 0;
    int32_t ClassGameGemsCostIncreasePerDraw = 0;

    MODEL(CasinoConfiguration)
};

class CasinoClassCard {
public:
    HeroClassType HeroClass = HeroClassType::None;
    int32_t Amount = 0;  // of emblems; 0 for a blank

    MODEL(CasinoClassCard)
};

// The card game for class emblems. The first pick of a deal is free, each further one costs more gems; the server's
// seed decides which card a pick turns over.
class CasinoState : public BuildingState {
public:
    CasinoState() : BuildingState(BuildingType::Casino) {}

    const GameTimer& NextCardsTimer() const { return _nextCardsTimer; }  // ticks while a deal runs
    const std::vector<CasinoClassCard>& CurrentCards() const { return _currentCards; }
    int32_t CardsClaimedCount() const { return static_cast<int32_t>(_currentClaimedCardIds.size()); }
    bool IsClaimed(int32_t cardIndex) const;
    int32_t GetCurrentPickCardGemsCost() const;
    OperationResult CanPickCard(bool firstDraw) const;
    bool IsReadyToCollect() const override { return !ConstructionOngoing() && !_nextCardsTimer.Ticking(); }

    OperationResult PickCard(PickCasinoClassCardOperation& operation);

private:
    void Init(bool firstTime) override;
    const CasinoConfiguration& CasinoConfig() const;
    void PayForPick(bool firstDraw);
    std::vector<CasinoClassCard> GetNewCards(IRandom& random) const;
    int32_t ChooseCardIndex(IRandom& random) const;

    GameTimer _nextCardsTimer;
    std::vector<CasinoClassCard> _currentCards;
    std::vector<int32_t> _currentClaimedCardIds;

    POLYMORPHIC_MODEL(CasinoState, BuildingState)
};

}  // namespace morvik
