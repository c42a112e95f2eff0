/*
 * Decides what special tiles do: blasts the player sets off or a match touches, event mana, code
 * colours, and bombs that reward or hurt the heroes. A match round calls
 * ApplyMatchedSpecialElements, which hands matched bombs to DefuseBomb. Bombs that stay on the
 * board age in UpdateBombGridElementsTurns until GetReadyToDetonateBombCombos lists them, and
 * DetonateBomb deals their damage. The effects on heroes come from the bomb settings of the level,
 * and the results go to Handler as records.
 */
#include <algorithm>
#include <array>

#include "core/support/logging.h"
#include "rules/battle/board/battle_logic.h"
#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/math_utils.h"
#include "rules/map/level_properties.h"

namespace morvik {

namespace {

// Dead heroes are never reached. With the target type Element the hero must have the colour of the
// bomb; with another type the colour does not matter.
bool BombReaches(BombTargetType targets, ElementType color, const CharacterInstance& hero) {
    return hero.IsAlive() && (targets != BombTargetType::Element || hero.Element() == color);
}

}  // namespace

// ---- blasts ----

BattleActionResultCode BattleLogic::CanTriggerSpecialElement(Position position) const {
    // The bounds are tested first, so GetElement is not asked about a position off the board.
    const bool blasts = Board::Contains(position) && GetElement(position).IsTriggeredType();
    return blasts ? BattleActionResultCode::Ok : BattleActionResultCode::ElementNotSpecial;
}

// Expects a position that CanTriggerSpecialElement accepts. The tile is flagged as matched by
// hand, as no group has been found for it, and it counts as the first combo of the turn.
void BattleLogic::TriggerSpecialElement(Position position) {
    _board[position].IsMatched = true;
    ResetTurnCounters();
    _currentTurnMatchCombos = 1;
    std::vector<Combo> combos;
    ExplodeSpecialElement(position, combos);
    // The tile itself follows its blasts as a combo of one position.
    combos.push_back({{position}});
    MatchAndPerformEnemiesTurn(combos);
}

void BattleLogic::ExplodeSpecialElement(Position position, std::vector<Combo>& blasts) {
    const ElementData& tile = GetElement(position);
    if (tile.Special == SpecialElementType::None) return;
    const bool isEvent = TypeOfBattle() == BattleType::EventQuest || TypeOfBattle() == BattleType::MusicEvent;
    if (isEvent && tile.Color == OpposingEventElementType) {
        // The bonus adds up with further tiles of that colour: with a multiplier of 200 per mil,
        // two of them bring 400.
        _extraElementalDamagePerMil += _battleConfig.ElementalDamageMultiplierPerMil;
    }
    // Blasts are counted apart from matches, and the handler gets the two numbers separately.
    _currentTurnBlastCombos += _board.ExplodeSpecialElement(position, blasts);
}

// ---- what a match collects ----

void BattleLogic::ApplyMatchedSpecialElements() {
    // Goes by column and from the last row up. The order matters for code colours, since those
    // that come after the list is full are lost.
    for (int32_t x = 0; x < Columns; x++) {
        for (int32_t y = Rows - 1; y >= 0; y--) {
            const GridElementState& cell = _board[{x, y}];
            if (!cell.IsMatched) continue;
            if (cell.Element.Special == SpecialElementType::EventSpecial) {
                const auto& event = Present(FindLevelProperty<EventSpecialPropertyConfiguration>());
                // Paid for a matched tile, not for a group, and capped: at 95 mana with 10 per
                // match and a maximum of 100, the result is 100.
                _currentEventSpecialMana =
                    std::min(_currentEventSpecialMana + event.ManaRecoveryPerMatch, event.MaxMana);
                Handler->UpdateEventSpecialMana(_currentEventSpecialMana);
            } else if (cell.Element.IsBombElement() && !cell.CanDetonate()) {
                DefuseBomb({x, y});
                AddCodeElementIfNeeded(cell.Element.Color);
            }
        }
    }
}

void BattleLogic::AddCodeElementIfNeeded(ElementType color) {
    const auto* code = FindLevelProperty<CodeElementsPropertyConfiguration>();
    // The property is tested first, so the list has to exist only on levels with code elements.
    if (!code || std::ssize(Present(CurrentCodeElements)) >= code->MaxElementCount) return;
    CurrentCodeElements->push_back(color);
    Handler->AddCodeElement(color);
}

ElementType BattleLogic::GetActiveCodeElement(int32_t& maxElementCount) const {
    // Starts at 1, so a colour becomes active only with its second tile. Without a list the answer
    // is None with a count of 0; with an empty list it is None with 1.
    maxElementCount = CurrentCodeElements ? 1 : 0;
    ElementType active = ElementType::None;
    if (!CurrentCodeElements) return active;
    std::array<int32_t, ElementTypes> counts{};
    for (const ElementType color : *CurrentCodeElements) {
        const int32_t count = ++At(counts, static_cast<int32_t>(color));
        // Only a higher count takes over, so on a tie the colour that got there first stays: for
        // red, blue, blue, red the answer is blue with 2.
        if (count <= maxElementCount) continue;
        maxElementCount = count;
        active = color;
    }
    return active;
}

// ---- bombs ----

LevelPropertyType BattleLogic::CurrentBombLevelPropertyType() const {
    // If a level has both properties, the code elements win. Their configuration is read as a bomb
    // configuration as well.
    const bool hasCode = LevelProperties.ContainsKey(LevelPropertyType::CodeElements);
    return hasCode ? LevelPropertyType::CodeElements : LevelPropertyType::Bombs;
}

// To be called only on levels with one of the two bomb properties, since the configuration has to
// be there.
const BombsPropertyConfiguration& BattleLogic::CurrentBombs() const {
    return Present(FindLevelProperty<BombsPropertyConfiguration>(CurrentBombLevelPropertyType()));
}

// A bomb begins to age in the turn after the one that made it.
void BattleLogic::UpdateBombGridElementsTurns(bool newSpawnsOnly) {
    std::vector<Position> positions;
    std::vector<int32_t> turns;
    for (int32_t number = 0; number < TotalElements; number++) {
        const Position position = Board::PositionOf(number);
        GridElementState& cell = _board[position];
        if (!cell.Element.IsBombElement() || (newSpawnsOnly && !cell.JustSpawned)) continue;
        // The exchange clears the flag and answers its old value: a new bomb keeps age 0 at its
        // first update and gets age 1 at the second. With newSpawnsOnly no bomb grows older, as
        // only flagged ones get this far.
        if (!std::exchange(cell.JustSpawned, false)) cell.TurnsAge++;
        positions.push_back(position);
        turns.push_back(cell.TurnsToExplosion());
    }
    Handler->UpdateBombElementsTurns(positions, turns);
}

std::vector<Combo> BattleLogic::GetReadyToDetonateBombCombos() const {
    std::vector<Combo> combos;
    for (int32_t number = 0; number < TotalElements; number++) {
        const Position position = Board::PositionOf(number);
        // Ready bombs get a combo each. Matched ones are left out here.
        if (!_board[position].IsMatched && _board[position].CanDetonate()) combos.push_back({{position}});
    }
    return combos;
}

void BattleLogic::DefuseBomb(Position position) {
    const GridElementState& cell = _board[position];
    // Const fixes the list object, not its contents: Append still adds to it.
    const SpecialActions records;
    for (HeroInstance* hero : HeroInstances) {
        if (!BombReaches(CurrentBombs().TargetTypeOnDefuse, cell.Element.Color, *hero)) continue;
        // The reward is null when the level has no effect on defusing or an unsupported one, and
        // then nothing is recorded for the hero.
        if (SpecialAction reward = RewardForDefusing(*hero, cell.TurnsAge)) records.Append(std::move(reward));
    }
    Handler->ApplyBombDefuseEffects(position, records);
}

// The older the bomb, the more it gives.
SpecialAction BattleLogic::RewardForDefusing(CharacterInstance& hero, int32_t age) {
    const BombsPropertyConfiguration& bombs = CurrentBombs();
    // The configured value is the share for a bomb of age 0 and is multiplied from there: 100 per
    // mil at age 2 gives 300 per mil.
    const int32_t powerPerMil = bombs.MaxPowerWhenDefusedPerMil * (age + 1);
    AttackNotificationType notification = AttackNotificationType::None;
    SpecialAction record;
    if (bombs.EffectOnDefuse == SpecialEffectType::AddMana) {
        // Mana is rounded up and health, below, is rounded down: 300 per mil of 15 mana is 4.5 and
        // gives 5.
        const int32_t mana = MathUtils::IntegerCeilDivision(powerPerMil * hero.MaxMana, 1000);
        const int32_t gained =
            hero.AddMana(ApplyRegenerationInvulnerabilitiesIfNeeded(hero, mana, notification), *this)->ManaPoints;
        record = std::make_shared<SpecialActionInfo>(GetNewSpecialActionIndex(), hero, SpecialEffectType::AddMana, 0, 0,
                                                     gained);
    } else if (bombs.EffectOnDefuse == SpecialEffectType::Heal) {
        const int32_t health = powerPerMil * hero.MaxHealth / 1000;
        record = hero.Heal(ApplyRegenerationInvulnerabilitiesIfNeeded(hero, health, notification), *this);
    } else if (bombs.EffectOnDefuse != SpecialEffectType::None) {
        Logging::LogWarning("The effect type " + NameOf(bombs.EffectOnDefuse) + " is not supported for bombs.");
    }
    if (record) record->AttackNotification = notification;
    return record;
}

void BattleLogic::DetonateBomb(Position position) {
    GridElementState& cell = _board[position];
    // The flag makes SettleColumn drop the tile like a matched one. Until then the cell stays on
    // the board.
    cell.Detonated = true;
    std::vector<AttackInfo> records;
    for (HeroInstance* hero : HeroInstances) {
        if (BombReaches(CurrentBombs().TargetTypeOnExplosion, cell.Element.Color, *hero)) {
            records.push_back(HitWithBomb(*hero));
        }
    }
    Handler->ApplyBombExplosionEffects(position, records);
}

// A bomb never kills.
AttackInfo BattleLogic::HitWithBomb(CharacterInstance& hero) {
    const BombsPropertyConfiguration& bombs = CurrentBombs();
    const SpecialActions sideEffects;
    AttackNotificationType notification = AttackNotificationType::None;
    // The cap leaves one point of health: a hero with 40 of 500 health facing 100 per mil would
    // take 50 but takes 39. With 1 health left, the damage is 0.
    int32_t damage = std::min(hero.CurrentHealth - 1, hero.MaxHealth * bombs.MaxPowerWhenExplodedPerMil / 1000);
    damage = ApplyDamageInvulnerabilitiesIfNeeded(hero, damage, notification);
    const HitResult hit = hero.Hit(*this, damage, sideEffects);
    AttackInfo record(GetNewSpecialActionIndex(), hero, hit.HealthDamage, hit.ArmorDamage, 0, notification);
    record.SideEffects = sideEffects;
    if (bombs.TargetManaIncrementOnExplosionPerMil == 0) return record;

    const int32_t mana =
        MathUtils::IntegerCeilDivision(bombs.TargetManaIncrementOnExplosionPerMil * hero.MaxMana, 1000);
    bool resistedByTalent = false;
    // Resistance is asked only when mana would be lost, so a gain never runs that check.
    const bool isResisted = mana < 0 && hero.ResistsManaDrain(*this, sideEffects, resistedByTalent);
    // An ethereal hero is spared a gain as well as a loss. AddMana still runs, with 0.
    const bool isSpared = isResisted || hero.IsEthereal();
    record.ManaPoints = hero.AddMana(isSpared ? 0 : mana, *this, true)->ManaPoints;
    // The mana after the hit is also noted for a spared hero, although nothing changed.
    if (record.ManaPoints != 0 || isSpared) record.TargetManaAfterAttack = hero.CurrentMana;
    return record;
}

}  // namespace morvik
