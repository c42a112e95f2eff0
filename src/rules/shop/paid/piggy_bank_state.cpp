/*
 * Finds bags by a clock and two countdowns, and empties the stash by a claim, by an order that is
 * paid later, or in exchange for loot. The contents of a bag are fixed in AddBag; ChooseBagItem
 * then reveals it, and a claim or an order reads the chosen entry. Claims and orders assert their
 * own checks before they change the stash, and they are refused while a bag is unrevealed. Init
 * has to come first, since the rules and the clock are reached through the pointer that it stores.
 */
#include "rules/shop/paid/piggy_bank_state.h"

#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(PiggyBankBag) = {MEMBER(Rarity), MEMBER(Revealed), MEMBER(Contents), MEMBER(ChosenItemIndex, Optional),
                               MEMBER(Ordered, Optional, IgnoreInHash)};
MODEL_MEMBERS(PiggyBankState) = {
    MEMBER(_nextBagTimeSeconds),     MEMBER(_bagCountToNextRare), MEMBER(_bagCountToNextEpic), MEMBER(Bags),
    MEMBER(BonusContents, Optional),
};

const EntityIdWithAmount& PiggyBankBag::ChosenItem() const { return At(Contents, ChosenItemIndex); }

void PiggyBankBag::ChooseItem(int32_t index) {
    Revealed = true;
    ChosenItemIndex = index;
}

// The pointer is not a model member, so it has to be set for a loaded state too. The clock and the
// counters are saved, and only a new player gets starting values: the minimums, as there is no
// random source here to draw from.
void PiggyBankState::Init(GameProgress& progress, bool firstTime) {
    _gameProgress = &progress;
    if (!firstTime) return;
    _nextBagTimeSeconds = progress.Time + Config().NextBagMinTimeSeconds;
    _bagCountToNextRare = Config().MinBagCountToNextRare;
    _bagCountToNextEpic = Config().MinBagCountToNextEpic;
}

const PiggyBankConfiguration& PiggyBankState::Config() const { return _gameProgress->Config->Shop->PiggyBank; }

bool PiggyBankState::Enabled() const {
    return !Config().Disabled && _gameProgress->Progression->XpLevel >= Config().PlayerLevelRequirement;
}

bool PiggyBankState::IsStashFull() const { return std::ssize(Bags) >= PiggyBankConfiguration::MaxBags; }

int32_t PiggyBankState::PendingBagsToReveal() const {
    return GLH::Count(Bags, [](const PiggyBankBag& bag) { return !bag.Revealed; });
}

// ---- finding bags ----

void PiggyBankState::AddBagIfNeeded(IRandom& random, Entities& result) {
    if (!Enabled() || _gameProgress->Time < _nextBagTimeSeconds) return;
    const PiggyBankConfiguration& config = Config();
    // The next time is drawn before the look at the stash, so a find uses up its turn even when
    // there is no room. It counts from now, not from the time that was due: however long the
    // player was away, one call finds one bag at most.
    _nextBagTimeSeconds =
        _gameProgress->Time + random.NextInt(config.NextBagMinTimeSeconds, config.NextBagMaxTimeSeconds);
    if (IsStashFull()) {
        // This bag is shown and lost. DrawRarity leaves the counters alone, so a full stash does
        // not use up the player's progress towards a rare or an epic bag.
        result.push_back({EntityType::Item, config.GetBagItemId(DrawRarity(random)), 0});
        return;
    }
    const int32_t rarity = CountDownToRarity(random);
    result.push_back({EntityType::Item, config.GetBagItemId(rarity), 1});
    AddBag(rarity, random);
}

void PiggyBankState::DonateBag(IRandom& random) {
    if (IsStashFull()) return;
    const int32_t rarity = DrawRarity(random);
    AddBag(rarity, random);
}

// About as often as the counters would give it, without moving them.
int32_t PiggyBankState::DrawRarity(IRandom& random) const {
    // With a minimum of 9 the argument is 1000 / 10 = 100, which stands for one bag in ten: nine
    // others, then the epic one. Epic is tried first, so the rare chance applies only to what is
    // left.
    if (random.NextBool(DivOrZero(1000, Config().MinBagCountToNextEpic + 1))) return PiggyBankConfiguration::EpicBag;
    if (random.NextBool(DivOrZero(1000, Config().MinBagCountToNextRare + 1))) return PiggyBankConfiguration::RareBag;
    return PiggyBankConfiguration::CommonBag;
}

int32_t PiggyBankState::CountDownToRarity(IRandom& random) {
    const PiggyBankConfiguration& config = Config();
    // A counter holds how many bags come before the better one: from 2 it goes to 1 and 0 with two
    // other bags, and the third is epic. Epic is looked at first and wins when both are due.
    if (_bagCountToNextEpic < 1) {
        _bagCountToNextEpic = random.NextInt(config.MinBagCountToNextEpic, config.MaxBagCountToNextEpic);
        // An epic bag counts as one of the bags before the next rare one. The counter may drop to
        // -1 here, which the test below 1 still takes as due, so the rare bag is put off and not
        // lost.
        _bagCountToNextRare--;
        return PiggyBankConfiguration::EpicBag;
    }
    _bagCountToNextEpic--;
    if (_bagCountToNextRare < 1) {
        _bagCountToNextRare = random.NextInt(config.MinBagCountToNextRare, config.MaxBagCountToNextRare);
        return PiggyBankConfiguration::RareBag;
    }
    _bagCountToNextRare--;
    return PiggyBankConfiguration::CommonBag;
}

// There is no check for room here: AddBagIfNeeded and DonateBag make it before they call. The
// bonus is drawn once, by the bag that fills the stash, so the player can be shown it before
// paying.
void PiggyBankState::AddBag(int32_t rarity, IRandom& random) {
    PiggyBankBag bag;
    bag.Rarity = rarity;
    bag.Contents = DrawContents(rarity, random);
    Bags.push_back(std::move(bag));
    if (!IsStashFull()) return;
    const Entities& bonuses = _gameProgress->Config->Shop->GetPiggyBankBonusBagPossibleContents();
    BonusContents = ShopLogic::PickFrom(bonuses, Config().BonusBagItemsAmount, random);
}

// A better bag offers one entry of each of its three lists, in an order by chance.
PiggyBankState::Entities PiggyBankState::DrawContents(int32_t rarity, IRandom& random) const {
    const auto pickOneOf = [&](int32_t list) {
        return ShopLogic::PickFrom(_gameProgress->Config->Shop->GetPiggyBankBagPossibleContents(rarity, list), 1,
                                   random);
    };
    if (rarity == PiggyBankConfiguration::CommonBag) return pickOneOf(0);
    Entities contents;
    // Each round draws a position among the lists that are left and removes that list, so none is
    // used twice. Positions 1, 1, 0 give list 1, then list 2 out of {0, 2}, then list 0. Every
    // list needs at least one possible entry, since the first one picked is read unchecked.
    for (std::vector<int32_t> lists = {0, 1, 2}; !lists.empty();) {
        const int32_t position = random.NextInt(static_cast<int32_t>(lists.size()));
        const Entities picked = pickOneOf(At(lists, position));
        contents.push_back(At(picked, 0));
        lists.erase(lists.begin() + position);
    }
    return contents;
}

// ---- emptying it ----

OperationResult PiggyBankState::CanChooseBagItem(int32_t bagIndex, int32_t itemIndex) const {
    if (bagIndex < 0 || bagIndex >= std::ssize(Bags)) return OperationResult::ItemUnavailable;
    const PiggyBankBag& bag = At(Bags, bagIndex);
    // Revealed has to be part of the test: an unopened bag already has the index 0, and its first
    // entry could otherwise never be chosen. An open bag may still change to another entry.
    if (bag.Revealed && itemIndex == bag.ChosenItemIndex) return OperationResult::ItemAlreadyChosen;
    if (itemIndex < 0 || itemIndex >= std::ssize(bag.Contents)) return OperationResult::ItemUnavailable;
    return OperationResult::Ok;
}

void PiggyBankState::ChooseBagItem(const ChoosePiggyBankBagItemOperation& operation) {
    GLH::AssertEqual(CanChooseBagItem(operation.BagIndex, operation.ItemIndex), OperationResult::Ok);
    At(Bags, operation.BagIndex).ChooseItem(operation.ItemIndex);
}

OperationResult PiggyBankState::CanClaimStashContents(int32_t stashSize) const {
    if (stashSize < 1 || std::ssize(Bags) < stashSize) return OperationResult::ItemUnavailable;
    // Every bag in the stash counts, not just those being bought: with five bags, a claim of three
    // waits for the fifth to be revealed too.
    return PendingBagsToReveal() > 0 ? OperationResult::PendingBagReveal : OperationResult::Ok;
}

PiggyBankState::Entities PiggyBankState::GetStashContents(int32_t stashSize) const {
    Entities contents;
    // The oldest bags go first, and a size beyond the stash just ends the loop early. The bonus
    // belongs to the full size alone.
    for (int32_t i = 0; i < stashSize && i < std::ssize(Bags); i++) contents.push_back(At(Bags, i).ChosenItem());
    if (stashSize == PiggyBankConfiguration::MaxBags && BonusContents) {
        contents.insert(contents.end(), BonusContents->begin(), BonusContents->end());
    }
    return contents;
}

PiggyBankState::Entities PiggyBankState::ClaimStashContents(int32_t stashSize) {
    GLH::AssertEqual(CanClaimStashContents(stashSize), OperationResult::Ok);
    // The contents are copied before the bags that hold them are erased. The assertion has made
    // sure that the range to erase lies within the stash.
    Entities contents = GetStashContents(stashSize);
    Bags.erase(Bags.begin(), Bags.begin() + stashSize);
    // After any claim the stash is no longer full; the bag that fills it again draws a new bonus.
    BonusContents.reset();
    _gameProgress->Shop->DonateEntities(contents);
    return contents;
}

PiggyBankState::Entities PiggyBankState::OrderStashContents(int32_t stashSize) {
    GLH::AssertEqual(CanClaimStashContents(stashSize), OperationResult::Ok);
    // Every bag is marked anew, so a second order replaces the first: after orders of 3 and then
    // 2, the third bag is free again. Bags found later start unmarked and stay when the order is
    // paid.
    for (int32_t i = 0; i < std::ssize(Bags); i++) At(Bags, i).Ordered = i < stashSize;
    return GetStashContents(stashSize);
}

void PiggyBankState::RemoveOrderedBags() {
    // When no marked bag is left, nothing was taken, and the bonus of the present stash stays.
    if (std::erase_if(Bags, [](const PiggyBankBag& bag) { return bag.Ordered; }) > 0) BonusContents.reset();
}

OperationResult PiggyBankState::CanClaimTrashBag() const {
    if (!IsStashFull()) return OperationResult::StashNotFull;
    return PendingBagsToReveal() > 0 ? OperationResult::PendingBagReveal : OperationResult::Ok;
}

OperationResult PiggyBankState::ClaimTrashBag(ClaimPiggyBankTrashBagOperation& operation) {
    // This runs in two steps. The first call checks, empties the stash and asks for a random
    // source; the call that has one grants the loot. The second cannot repeat the check, because
    // the stash it would look at is already empty.
    if (!operation.HasRandom()) {
        GLH::AssertEqual(CanClaimTrashBag(), OperationResult::Ok);
        Bags.clear();
        return OperationResult::NeedRandom;
    }
    DeterministicRandom random = operation.GetServerRandom();
    operation.EntitiesReceived = _gameProgress->Shop->ApplyLoot(Config().TrashBagLoot, random);
    return OperationResult::Ok;
}

}  // namespace morvik
