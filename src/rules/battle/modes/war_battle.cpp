/*
 * Turns a stored team of defenders into the one enemy wave of a war battle, runs the revenge
 * attack on their side, and reports the damage back slot by slot. InitLogic looks up the war rule
 * and creates the logic with it; Init then makes an enemy for each filled slot. During the battle
 * OnEnemyTurnStarts either charges the mana bar or fires, and the arrows and the healing add to
 * _revengeHealthPoints. GetBattleResult walks the slots once more and pairs them with the wave by
 * a running index, so it relies on the order in which Init filled it.
 */
#include "rules/battle/modes/war_battle.h"

#include <algorithm>

#include "rules/battle/board/records/battle_transition_handler.h"
#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/characters/hero_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/common/math_utils.h"
#include "rules/common/row_or_last.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"

namespace morvik {

MODEL_MEMBERS(AllianceWarBattleData) = {
    MEMBER(OpponentTeamData),
    MEMBER(OpponentId),
    MEMBER(WarConfigId),
    MEMBER(AllianceWarBattleStartTime, IgnoreInHash),
};
MODEL_MEMBERS(AllianceWarBattleResult) = {MEMBER(DamageToEnemies), MEMBER(RevengeHealthPoints),
                                          MEMBER(TotalDamageReceived)};

namespace {

constexpr const char* WarBoostId = "war_boost";
constexpr int32_t WarBoostTurns = 10;

}  // namespace

const WarRuleConfiguration& WarRuleOf(std::string_view id, const AllianceConfiguration& alliance) {
    // Static because the function returns a reference, which has to stay valid after the call when
    // there is no rule to point to.
    static const WarRuleConfiguration None;
    const WarRuleConfiguration* const rule = EntryOrLast(alliance.WarRules, id);
    return rule ? *rule : None;
}

std::shared_ptr<BattleResult> AllianceWarBattleData::BattleFleeResult() const {
    // With no entries in DamageToEnemies, ApplyDamages takes no health from the defenders and
    // counts no death for such a result.
    return std::make_shared<AllianceWarBattleResult>();
}

void AllianceWarBattleData::InitLogic(const std::shared_ptr<const LogicConfiguration>& config) {
    const WarRuleConfiguration& warRules = WarRuleOf(WarConfigId, *config->Alliance);
    Logic = ModeLogic::Create<AllianceWarBattleLogic>(*this, config, warRules);
}

int32_t AllianceWarBattleResult::TotalDamageDone() const {
    return GLH::Sum(DamageToEnemies, [](int32_t damage) { return damage; });
}

void AllianceWarBattleLogic::Init(const AllianceWarBattleData& data, const WarRuleConfiguration& warRules) {
    BattleLogic::Init(data);
    // A copy that the battle leaves as it is: GetBattleResult needs the health with which the
    // slots began, after the enemies have lost theirs.
    _opponentTeamData = data.OpponentTeamData;
    _warRules = warRules;

    const auto slots = static_cast<int32_t>(_opponentTeamData.TeamMembers.size());
    // Drawn for the empty slots too, so that turns is indexed by slot and not by place in the
    // wave.
    const std::vector<int32_t> turns = GetRandomStartingTurnsToAttack(slots, false);
    EnemyList enemies;
    for (int32_t slot = 0; slot < slots; slot++) {
        const AllianceWarTeamMember& member = At(_opponentTeamData.TeamMembers, slot);
        if (member.IsEmpty()) continue;
        // The formation position and the turn go by slot, the last argument by place in the wave.
        // If slot 1 is empty, the defender of slot 2 still stands at position 2 but is number 1 of
        // the wave.
        EnemyInstance& enemy = CreateDefender(Present(member.HeroDefinition), Present(member.WeaponDefinition),
                                              At(BattleConfig().PvpFormation().EnemyPositions, slot), At(turns, slot),
                                              static_cast<int32_t>(enemies.size()));
        enemy.SetCurrentHealth(member.CurrentHealth);
        enemy.RememberIfAlive();
        enemies.push_back(&enemy);
    }
    // Defenders without health are in the wave as well, because GetBattleResult expects an entry
    // for each filled slot. They are dealt with after the wave has been added, not left out of it.
    AddWave(enemies);
    RemoveEnemiesWithoutHealthPoints();
}

// ---- the revenge attack ----

void AllianceWarBattleLogic::OnEnemyTurnStarts() {
    if (IsBattleFinished()) return;
    // The turn that fills the bar does not fire. The attack comes at the start of the next enemy
    // turn, so the player sees the full bar first.
    if (_currentRevengeAttackMana < MaxRevengeAttackMana) return ChargeRevengeAttack();

    _currentRevengeAttackMana = 0;
    // Raised before the switch because BoostDefenders uses it as the level: the first revenge
    // attack boosts at level 1, not 0.
    _numRevengeAttacks++;
    const SpecialActions records;
    switch (_warRules.EnemySupportType) {
        case WarEnemySupportType::Arrows: ShootArrows(records); break;
        case WarEnemySupportType::Heal: HealDefenders(records); break;
        case WarEnemySupportType::Buff: BoostDefenders(records); break;
    }
    // Reports a full bar although the field is already 0 again, together with the actions of the
    // attack. A charging turn reports its new mana with no actions.
    Handler->UpdateAllianceWarRevengeAttack(MaxRevengeAttackMana, records, _warRules);
}

void AllianceWarBattleLogic::ChargeRevengeAttack() {
    const int32_t dead = GLH::Count(CurrentWaveEnemies(), [](const EnemyInstance* enemy) { return !enemy->IsAlive(); });
    // The last 1 stands for the turn that fires. With 6 base turns, 1 less per dead enemy and 2
    // dead, this is 3: three turns charge and the fourth fires. It is used as a divisor, so the
    // configured numbers must keep it above 0.
    const int32_t turnsToCharge = BattleConfig().AllianceWarRevengeAttackBaseTurns -
                                  dead * BattleConfig().AllianceWarRevengeAttackTurnsDecreasedPerEnemyKilled - 1;
    // Rounded up so that the bar is full in time: for 3 turns the step is 334, giving 334, 668 and
    // then 1002, which is capped at 1000. The step is worked out anew each turn, so a death
    // halfway speeds up the rest of the charge.
    const int32_t step = MathUtils::IntegerCeilDivision(MaxRevengeAttackMana, turnsToCharge);
    _currentRevengeAttackMana = std::min(MaxRevengeAttackMana, _currentRevengeAttackMana + step);
    Handler->UpdateAllianceWarRevengeAttack(_currentRevengeAttackMana, SpecialActions(), _warRules);
}

void AllianceWarBattleLogic::ShootArrows(const SpecialActions& records) {
    for (HeroInstance* hero : HeroList(HeroInstances)) {
        if (!hero->IsAlive()) continue;
        _revengeHealthPoints += ApplyCurrentHealthBasedDamageToTarget(*hero, _warRules.EnemySupportStrengthPerMil,
                                                                      records, SpecialActions(), false);
    }
}

void AllianceWarBattleLogic::HealDefenders(const SpecialActions& records) {
    for (EnemyInstance* enemy : EnemyList(CurrentWaveEnemies())) {
        if (!enemy->IsAlive()) continue;
        // A share of the maximum health, not of what is missing, rounded up: 100 per mil of 1501
        // gives 151.
        const int32_t share =
            MathUtils::IntegerCeilDivision(enemy->MaxHealth * _warRules.EnemySupportStrengthPerMil, 1000);
        auto notification = AttackNotificationType::None;
        const int32_t amount = ApplyRegenerationInvulnerabilitiesIfNeeded(*enemy, share, notification);
        const SpecialAction record = enemy->Heal(amount, *this);
        // The notification comes from the invulnerability check, which has to run before Heal
        // because it also decides the amount. It can be put on the record only once Heal has made
        // one.
        record->AttackNotification = notification;
        records.Append(record);
        _revengeHealthPoints += amount;
    }
}

// Each boost is stronger than the one before.
void AllianceWarBattleLogic::BoostDefenders(const SpecialActions& records) {
    const StatusEffectConfiguration& boost = *BattleConfig().StatusEffects.Item(WarBoostId);
    for (EnemyInstance* enemy : EnemyList(CurrentWaveEnemies())) {
        if (!enemy->IsAlive()) continue;
        const StatusEffectArguments arguments{
            .Level = _numRevengeAttacks, .TurnsDuration = WarBoostTurns, .CastedByAlly = true, .Target = enemy};
        enemy->AddStatusEffect(boost.CreateInstance(arguments), *this, records, {.IsMainTarget = true});
    }
}

// ---- the result ----

std::shared_ptr<BattleResult> AllianceWarBattleLogic::GetBattleResult() const {
    auto result = NewResult<AllianceWarBattleResult>();
    const EnemyList& wave = At(EnemyWaves, 0);
    EnemyList fighters;  // without those who came dead
    int32_t healthAtStart = 0;
    int32_t index = 0;
    for (const AllianceWarTeamMember& member : _opponentTeamData.TeamMembers) {
        // Added before the check for an empty slot, so that the index in the list is the slot, as
        // ApplyDamages expects. The reference is good until the next emplace_back, which is in the
        // next round.
        int32_t& damage = result->DamageToEnemies.emplace_back();
        if (member.IsEmpty()) continue;
        EnemyInstance* enemy = At(wave, index++);
        const int32_t health = std::max(0, member.CurrentHealth);
        healthAtStart += health;
        // Both ends are held at 0 or above. From 500 down to -20 counts as 500, without the
        // overkill; a defender healed from 500 to 600 counts as 0, not as negative damage.
        damage = std::max(0, health - std::max(0, enemy->CurrentHealth));
        if (health > 0) fighters.push_back(enemy);
    }
    DescribeEnemies(*result, fighters);
    const int32_t fullHealth = _opponentTeamData.InitialHealth();
    // How much of the full team was left before this battle: 3000 of 10000 gives 0.3. The cast
    // keeps the division from being done in integers.
    result->InitialEnemyHealthFraction = fullHealth > 0 ? static_cast<double>(healthAtStart) / fullHealth : 0;
    result->RevengeHealthPoints = _revengeHealthPoints;
    result->TotalDamageReceived = GLH::Sum(HeroInstances, [](const auto* hero) { return hero->TotalDamageReceived; });
    return result;
}

}  // namespace morvik
