#pragma once

#include "core/collections/ordered_set.h"
#include "screens/heroes/upgrade/upgrade_activity.h"

namespace morvik {

class BattleConfiguration;
class WeaponLevelUpParameters;
class WeaponLevelUpViewController;
class WeaponsState;

// Raises a weapon by one level a tap, for food and parts.
class WeaponLevelUpActivity : public UpgradeActivity {
public:
    static constexpr float AnimationDuration = 0.3f;  // of a part's flight

    std::string Name() const override { return "WeaponLevelUp"; }

    void Prepare(std::string ownedWeaponId);
    void Enter() override;
    void TakeNewRules() override;

    const std::string& OwnedWeaponId() const { return _ownedWeaponId; }
    const WeaponLevelUpParameters& Parameters() const;
    void LevelUpWeapon();
    int32_t GetMaxLevelUpCount() const;  // that the parts allow; 0 without the food for the first

    // Worth a warning before it is used up.
    static bool IsValuableWeapon(const std::string& ownedWeaponId, const BattleConfiguration& battle,
                                 const WeaponsState& weapons);
    // The ids of their configurations, each once, from the highest level down.
    static std::vector<std::string> GetValuableWeapons(const OrderedSet<std::string>& ownedWeaponIds,
                                                       const BattleConfiguration& battle, const WeaponsState& weapons);

protected:
    void ShowTutorialStep(const std::string& stepId) override;

private:
    engine::Handle<WeaponLevelUpViewController> _view;
    std::string _ownedWeaponId;

    COMPONENT(WeaponLevelUpActivity, UpgradeActivity)
};

}  // namespace morvik
