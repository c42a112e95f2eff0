#pragma once

#include "core/collections/ordered_set.h"
#include "rules/model/heroes/owned_hero.h"
#include "ui/stack/activity.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class AllianceManager;
class GameProgress;
class RosterViewController;
enum class SimpleTutorialType : int32_t;

// All heroes and weapons of the player.
class RosterActivity : public Activity, public ITutorialHandler {
public:
    using Action = std::function<void()>;
    using OwnedIds = OrderedSet<std::string>;

    std::string Name() const override { return "Roster"; }
    bool IsFullScreen() const override { return true; }

    void Prepare(TabType tab);
    void Enter() override;
    void Resume() override;

    const GameProgress& Progress() const;
    RosterViewController& RosterView() const;
    // As they are listed; empty before the roster was first opened.
    std::vector<std::string> OrderedOwnedHeroesIds() const;
    std::vector<std::string> OrderedOwnedWeaponsIds() const;

    void GoBack();
    void EditTeam();
    void ShowHeroInformation(const std::string& ownedHeroId, const OptionalCostumeId& costumeId);
    void GoToHeroLevelUp(const std::string& ownedHeroId, const OptionalCostumeId& costumeId);
    void GoToWeaponLevelUp(const std::string& ownedWeaponId);
    void ShowBuyHeroCapDialog();
    void ShowBuyWeaponCapDialog();

    bool AreWeaponFeaturesUnlocked() const;
    bool IsHeroInMainTeam(const std::string& ownedHeroId) const;
    bool IsWeaponInMainTeam(const std::string& ownedWeaponId) const;

    void ShowDisassemblyDialog(const OwnedIds& weaponsToDisassemble, Action onDone);
    void ShowDisassembleMinSelection();
    void ShowNoAvailableWeaponsNotification();
    // Warns of valuable weapons and of those that defend in a war, takes them apart and shows what they gave. It works
    // whether the roster is open or not. `onSuccess` runs when the player has claimed the parts.
    void Disassembly(const OwnedIds& weaponsToDisassemble, Action onSuccess, Action onBegin);

    void CheckTutorials() override;
    void TriggerWeaponDisassemble2TutorialIfNeeded(bool forced);  // forced by a mission's shortcut

private:
    // roster_tutorials.cpp; a card that is out of sight is none
    bool GuideHeroStep(std::string_view stepId);
    void GuideWeaponStep(std::string_view stepId);
    void ForceCard(engine::Transform* card, ArrowPosition arrow, bool hasText, engine::Alignment anchor);
    void ShowTutorialDisassemblyResult();
    engine::Transform* GetTutorialHeroPortrait(int32_t heroLevel, int32_t ascensionLevel);
    engine::Transform* GetTutorialWeaponPortrait(const std::string& weaponId);
    engine::Transform* GetHeroPortraitForTutorial(const std::string& ownedHeroId);
    engine::Transform* GetWeaponPortraitForTutorial(const std::string& ownedWeaponId);
    std::string FindOwnedHeroEligibleForTalents() const;  // or empty
    void StartTutorialsIfNeeded();
    bool TriggerTrainerWeaponTutorial();
    bool TriggerTrainerHeroTutorial();
    void IntroduceTrainer(SimpleTutorialType tip, const char* textKey, std::function<engine::Transform*()> findCard);

    void WarnOfValuableWeapons(const OwnedIds& weapons, Action proceed);
    void WarnOfWarDefense(const OwnedIds& weapons, Action proceed);
    void DisassembleNow(const OwnedIds& weapons, Action onSuccess);

    engine::Handle<RosterViewController> _view;
    engine::Handle<AllianceManager> _allianceManager;

    COMPONENT(RosterActivity, Activity)
};

}  // namespace morvik
