/*
 * Declares the view of a hero's card, whose methods are spread over several source files by
 * subject. The base class calls the protected overrides, and these pass the work on to the private
 * methods. State is small: handles to widgets, the running button routine and the tab
 * subscription, while hero data stays in the view configuration.
 */
#pragma once

#include "client/content/localisation/descriptions/special_description_helper.h"
#include "screens/cards/abstract_card_view.h"
#include "screens/heroes/card/hero_card_view_config.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"

namespace morvik {

class CharacterAnimation;
class CostumeSelector;
class HeroCardActivity;
class PassiveSkillIcon;
class Tabs;

// A hero's card: its special, talent, family, passive skills, experience and costumes.
class HeroCardView : public AbstractCardView {
public:
    // An unchecked cast, so this view has to be given a HeroCardViewConfig and no other kind of
    // configuration.
    HeroCardViewConfig& Hero() const { return static_cast<HeroCardViewConfig&>(ViewConfig()); }
    engine::Transform& LevelUpSpecialButton() { return Part("Front/Details/Special/Learn").Transform(); }
    // Empty until ConfigureButtons has made the button, and for heroes that get none; callers have
    // to test it.
    engine::Handle<GenericButton> TalentTreeButton() const { return _talentTreeButton; }

    void SetExamineMode(bool modeActive) override;

protected:
    void OnPrepare() override;
    void OnRefresh() override;
    void OnEnter() override;
    // Assigning an empty subscription drops the old one, so tab switches no longer refresh a card
    // that has been left.
    void OnLeave() override { _tabSwitched = {}; }
    void PrepareElementData(const ElementClientData& elementData) override;
    void ConfigureButtons(bool hasLevelUpButtons, Action onClaimAll) override;

private:
    using ExtraDescriptions = SpecialDescriptionHelper::ExtraDescriptions;

    HeroCardActivity& Card() const;
    void PrepareClassAndFamily();
    void SetPassiveSkillIconsIfNeeded();
    void PrepareArt();
    bool IsMonthlyHero() const;
    void RefreshExperience();
    void OnScrollerValueChanged();

    // ---- special and talent (hero_card_skills.cpp) ----
    void PrepareSkills();
    void RefreshSpecialSkillAndTalents();
    void RefreshSpecial();
    void RefreshTalent();
    void ShowDescription(const TextKey& description, ExtraDescriptions extras);
    // Started by ShowDescription only, which keeps the handle so that the next description can
    // stop it.
    Routine ShowSpecialInfoButtonsTask(ExtraDescriptions extras);

    // ---- costumes (hero_card_costumes.cpp) ----
    bool HasCostumes() const;
    void InitCostumeSelector();
    void SetCostumeButtons();
    void ShowCostumeBonus();
    bool IsCostumeActive() const;
    void ChangeVisibleCostume(const std::string& costumeId);
    void ShowCostumeChangeConfirmationIfNeededAndChangeActiveCostume();
    bool IsCostumeChangedConfirmationDialogNeeded() const;
    void ChangeActiveCostume();

    engine::Handle<Tabs> _specialSkillTalentTabs;
    engine::Handle<CostumeSelector> _costumeSelector;
    // The number of entries is the limit on how many passive skills the card can show.
    std::vector<engine::Handle<PassiveSkillIcon>> _passiveSkillIcons;
    std::shared_ptr<engine::Template> _specialInfoButtonTemplate;

    engine::Handle<GenericButton> _talentTreeButton;
    // Set only for heroes with animated art; every use outside PrepareArt tests it first.
    engine::Handle<CharacterAnimation> _heroAnimation;
    // Belongs to the description now shown and is stopped whenever that is replaced.
    engine::RoutineHandle _infoButtonsTask;
    Subscription _tabSwitched;

    COMPONENT(HeroCardView, AbstractCardView)
};

}  // namespace morvik
