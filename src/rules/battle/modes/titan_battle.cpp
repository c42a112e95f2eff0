/*
 * Stores a battle against a titan and runs it. The record keeps the titan's maxima and the damage
 * dealt before, Init turns them into starting values for a single wave, and the result reports
 * only what this battle added.
 */
#include "rules/battle/modes/titan_battle.h"

#include <algorithm>

#include "rules/battle/characters/enemy_instance.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/social/alliance/titan_state.h"

namespace morvik {

// The earlier damage is stored but left out of the hash.
MODEL_MEMBERS(TitanBattleData) = {
    MEMBER(Items),
    MEMBER(_titanId),
    MEMBER(TitanEnemyConfigId),
    MEMBER(TitanStars),
    MEMBER(TitanLevel),
    MEMBER(TitanMaxHealth),
    MEMBER(TitanMaxArmor),
    MEMBER(TitanHealthDamageReceived, IgnoreInHash),
    MEMBER(TitanArmorDamageReceived, IgnoreInHash),
};

const std::shared_ptr<EnemyConfiguration>& TitanOf(std::string_view id, const BattleConfiguration& battle) {
    // Returns a reference into the configuration on both paths, so it must not outlive it.
    const auto* const known = battle.Enemies.TryGetValue(id);
    return known ? *known : battle.Enemies.Item(At(battle.GetEnemies(EnemyType::Titan, MapSeasons::Season1), 0)->Id);
}

void TitanBattleData::SetTitan(const TitanState& titan) {
    _titanId = titan.Id;
    TitanEnemyConfigId = titan.EnemyConfigId;
    TitanStars = titan.Stars;
    TitanLevel = titan.Level;
    TitanMaxHealth = titan.MaxHealth;
    TitanMaxArmor = titan.MaxArmor;
}

std::shared_ptr<BattleResult> TitanBattleData::BattleFleeResult() const {
    // Damage and escape keep their defaults, so fleeing reports no damage.
    auto result = std::make_shared<TitanBattleResult>();
    result->TitanId = _titanId;
    return result;
}

void TitanBattleData::InitLogic(const std::shared_ptr<const LogicConfiguration>& config) {
    Logic = ModeLogic::Create<TitanBattleLogic>(*this, config);
}

void TitanBattleLogic::Init(const TitanBattleData& data) {
    BattleLogic::Init(data);
    _titanId = *data.TitanId();
    Items = CloneItems(data.Items);
    // Earlier damage may exceed the maximum: 1000 health with 1200 received starts at 0, not at
    // -200.
    _titanStartingHealth = std::max(0, data.TitanMaxHealth - data.TitanHealthDamageReceived);
    _titanStartingArmor = std::max(0, data.TitanMaxArmor - data.TitanArmorDamageReceived);
    AddTitanWave({.EnemyConfigId = data.TitanEnemyConfigId,
                  .Level = data.TitanLevel,
                  .MaxHealth = data.TitanMaxHealth,
                  .Health = _titanStartingHealth,
                  .MaxArmor = data.TitanMaxArmor,
                  .Armor = _titanStartingArmor});
}

std::shared_ptr<BattleResult> TitanBattleLogic::GetBattleResult() const {
    auto result = NewResult<TitanBattleResult>();
    // Relies on Init having added the titan as the first enemy of the first wave.
    const EnemyInstance& titan = *EnemyWaves.front().front();
    result->TitanId = _titanId;
    // The titan escapes if heroes are still alive but the battle was not won.
    result->TitanEscaped = result->AliveHeroCount > 0 && !result->IsVictory;
    // From a start of 600 down to 450 gives 150; damage from earlier battles is already out of the
    // starting value.
    result->HealthDamageDone = _titanStartingHealth - titan.CurrentHealth;
    result->ArmorDamageDone = _titanStartingArmor - titan.CurrentArmor;
    return result;
}

}  // namespace morvik
