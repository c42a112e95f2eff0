/*
 * Runs a card game in which each pick turns over one card of the current deal and pays out its
 * emblems. PickCard is called twice for a pick: without random values it checks and charges, then
 * asks for them; with the server's seed it deals if needed, chooses the card and adds the item.
 * The timer tells the two kinds of pick apart: while it ticks only further picks are allowed, and
 * once it has stopped only a first draw. The claimed indexes set both the price and the number of
 * picks left.
 */
#include "rules/minigames/casino_state.h"

#include <functional>

#include "rules/common/row_or_last.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/minigames/casino_operations.h"
#include "rules/model/items/items_inventory.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(ClassGameCardsPerRewardAmount) = {MEMBER(Values)};
MODEL_MEMBERS(CasinoConfiguration) = {
    MEMBER(Enabled),           MEMBER(ClassGameSecondsToCollectPerLevel), MEMBER(ClassGameCardsPerRewardAmountPerLevel),
    MEMBER(ClassGameMaxDraws), MEMBER(ClassGameGemsCostIncreasePerDraw),
};
MODEL_MEMBERS(CasinoClassCard) = {MEMBER(HeroClass), MEMBER(Amount)};
MODEL_MEMBERS(PickCasinoClassCardOperation) = {MEMBER(FirstDraw)};
MODEL_MEMBERS(CasinoState) = {MEMBER(_nextCardsTimer), MEMBER(_currentCards), MEMBER(_currentClaimedCardIds)};

void CasinoState::Init(bool) { _nextCardsTimer.Init(Progress()); }

const CasinoConfiguration& CasinoState::CasinoConfig() const { return *Progress().Config->Casino; }

bool CasinoState::IsClaimed(int32_t cardIndex) const { return GLH::ArrayContains(_currentClaimedCardIds, cardIndex); }

int32_t CasinoState::GetCurrentPickCardGemsCost() const {
    // With an increase of 50, the second pick costs 50 and the third 100. Without a running deal
    // the price is 0, even though the claims of the last one are still in the list.
    return _nextCardsTimer.Ticking() ? CasinoConfig().ClassGameGemsCostIncreasePerDraw * CardsClaimedCount() : 0;
}

OperationResult CasinoState::CanPickCard(bool firstDraw) const {
    if (!Active) return OperationResult::BuildingInactive;
    if (ConstructionOngoing()) return OperationResult::InvalidBuildingState;
    if (!_nextCardsTimer.Ticking()) return firstDraw ? OperationResult::Ok : OperationResult::OutOfTime;
    if (firstDraw) return OperationResult::InvalidBuildingState;
    // A deal of 3 cards with 5 draws allowed ends after 3, so ChooseCardIndex has a card left to
    // choose.
    const int32_t draws = std::min(CasinoConfig().ClassGameMaxDraws, static_cast<int32_t>(_currentCards.size()));
    if (CardsClaimedCount() >= draws) return OperationResult::AllDrawsUsed;
    return Progress().Gold < GetCurrentPickCardGemsCost() ? OperationResult::NotEnoughGems : OperationResult::Ok;
}

OperationResult CasinoState::PickCard(PickCasinoClassCardOperation& operation) {
    if (!operation.HasRandom()) {
        PayForPick(operation.FirstDraw);
        return OperationResult::NeedRandom;
    }
    DeterministicRandom random = operation.GetServerRandom();
    if (operation.FirstDraw) {
        // Claims are indexes into the current cards, so the two must be replaced together.
        _currentCards = GetNewCards(random);
        _currentClaimedCardIds.clear();
    }
    operation.PickedCardIndex = ChooseCardIndex(random);
    _currentClaimedCardIds.push_back(operation.PickedCardIndex);
    const CasinoClassCard& card = At(_currentCards, operation.PickedCardIndex);
    Progress().AddItem(ItemsInventory::GetEmblemItemId(card.HeroClass), card.Amount);
    return OperationResult::Ok;
}

void CasinoState::PayForPick(bool firstDraw) {
    GLH::AssertEqual(CanPickCard(firstDraw), OperationResult::Ok);
    // Charged before the timer starts: once it ticks, a first draw would be priced by the claims
    // of the deal before.
    Progress().AddGold(-GetCurrentPickCardGemsCost());
    if (firstDraw)
        _nextCardsTimer.Start(RowOrLast(CasinoConfig().ClassGameSecondsToCollectPerLevel, Level - 1), 0, 0, false);
}

// In ascending order of their amounts. The first class of the list is never dealt.
std::vector<CasinoClassCard> CasinoState::GetNewCards(IRandom& random) const {
    const auto& classes = CasinoConfiguration::ClassGameEmblemsAllowedForDrawing;
    const std::vector<int32_t>& counts =
        RowOrLast(CasinoConfig().ClassGameCardsPerRewardAmountPerLevel, Level - 1).Values;
    std::vector<CasinoClassCard> cards;
    for (int32_t amount = 0; amount < std::ssize(counts); amount++) {
        // Counts of 2, 0, 3 give two blanks and three cards with 2 emblems each.
        for (int32_t card = 0; card < At(counts, amount); card++) {
            cards.push_back({At(classes, random.NextInt(1, static_cast<int32_t>(classes.size()) - 1)), amount});
        }
    }
    return cards;
}

int32_t CasinoState::ChooseCardIndex(IRandom& random) const {
    std::vector<int32_t> unclaimed;
    // The order decides which card a random number means. Of 5 cards with 1 and 3 claimed, the
    // list is 4, 2, 0, so a 0 turns over card 4; counting upwards would turn over another card for
    // the same seed.
    for (int32_t index = static_cast<int32_t>(_currentCards.size()) - 1; index >= 0; index--) {
        if (!IsClaimed(index)) unclaimed.push_back(index);
    }
    GLH::Assert(!unclaimed.empty());
    return At(unclaimed, random.NextInt(static_cast<int32_t>(unclaimed.size())));
}

}  // namespace morvik
