/*
 * Drives the card of one hero: it fills the icons, art, colours and buttons, and keeps experience,
 * talents and costumes up to date. OnPrepare sets what stays the same for the shown hero,
 * OnRefresh what changes with progress, and OnEnter connects the scroller, the costume selector
 * and the tabs. Data is read through Hero(), the view's configuration, while actions and questions
 * about what can be levelled go to the activity through Card(). The talent tree button and the
 * hero animation exist only for some heroes, so later steps test for them first.
 */
#include "screens/heroes/card/hero_card_view.h"

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/skills/passives/passive_skill_instance.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/loot/lottery_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/cards/card_scroller_selector.h"
#include "screens/heroes/card/hero_card_activity.h"
#include "screens/heroes/costumes/costume_selector.h"
#include "screens/heroes/openers.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/overlay/decorations.h"
#include "ui/presentation/portraits/passive_skill_icon.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

// These members are listed for the component system and are not set by the code of this class,
// which uses them as given.
COMPONENT_FIELDS(HeroCardView) = {FIELD(_specialSkillTalentTabs), FIELD(_costumeSelector), FIELD(_passiveSkillIcons),
                                  FIELD(_specialInfoButtonTemplate)};

// The cast is unchecked: this view may only be placed on a HeroCardActivity.
HeroCardActivity& HeroCardView::Card() const { return static_cast<HeroCardActivity&>(Screen()); }

// Tooltip texts with changing values, such as ascension, are read inside the handlers when the
// tooltip opens, so they need no refresh.
void HeroCardView::OnPrepare() {
    const bool isTrainer = Hero().Config.IsTrainer;
    Show("Front/Icons/Trainer", isTrainer);
    OnTooltip("Front/Icons/Trainer",
              [this](engine::Transform& rect) { ShowTrainerHeroTooltip(Card().Manager(), rect); });
    OnTooltip("Front/Rarity", [this](engine::Transform& rect) {
        ShowHeroStarsWithPromotionTooltip(Card().Manager(), rect, Hero().Ascension(), Hero().MaxAscension());
    });
    OnTooltip("Front/Xp", [this](engine::Transform& rect) { ShowXpTooltip(Card().Manager(), rect); });
    PrepareClassAndFamily();
    SetPassiveSkillIconsIfNeeded();
    // The disclaimer shows only for the monthly hero; being a trainer merely chooses which text it
    // has.
    ShowDisclaimers(IsMonthlyHero(), isTrainer ? "herocard.trainerdisclaimer" : "herocard.disclaimer");
    PrepareArt();
    PrepareSkills();
    // A card made for a costume change leaves the selector without this setup.
    if (!Hero().IsCostumeChanged) InitCostumeSelector();
}

void HeroCardView::PrepareClassAndFamily() {
    const HeroConfiguration& config = Hero().Config;
    // The result of Show doubles as the condition, so the icon is looked up only for a hero that
    // has a class.
    if (Show("Front/Icons/Class", Hero().HasClass()))
        Picture("Front/Icons/Class/Icon").SetSprite(CommonIcons::GetHeroClassIcon(config.ClassType));
    OnTooltip("Front/Icons/Class", [this](engine::Transform& rect) {
        ShowClassTooltip(Card().Manager(), *Hero().LogicConfig, Hero().Definition(), rect);
    });

    // A costume is of its hero's family.
    const BattleConfiguration& battle = *Hero().LogicConfig->Battle;
    const std::string& heroId = config.IsCostume() ? config.ParentHeroId : config.Id;
    // The order matters: IsHero guards GetHeroConfig, and HasFamily guards the call to back()
    // below, which is undefined on an empty list.
    if (!Show("Front/Icons/Family", battle.IsHero(heroId) && battle.GetHeroConfig(heroId).HasFamily())) return;
    const std::string family = battle.GetHeroConfig(heroId).Families.back();
    Picture("Front/Icons/Family/Icon")
        .SetSprite(Manager().Configurations().BattleClientConfiguration().GetFamilyIcon(family));
    // The family is captured by value, since the handler runs long after this local has gone.
    OnTooltip("Front/Icons/Family", [this, family](engine::Transform& rect) {
        ShowHeroFamilyTooltip(Card().Manager(), family, Hero().Config, &Hero().Definition(), *Hero().LogicConfig, rect);
    });
}

// Icons are a fixed set of slots and skills fill them from the front. Slots left over are hidden,
// and skills beyond the last slot are not shown.
void HeroCardView::SetPassiveSkillIconsIfNeeded() {
    auto skills = Hero().Config.GetPassiveSkills(*Hero().LogicConfig->Battle, Hero().Stats().Attack, nullptr);
    // Null entries go first, both because each skill is dereferenced below and to leave no gaps:
    // A, null, B over three slots gives A, B and one hidden icon.
    std::erase(skills, nullptr);
    for (size_t i = 0; i < _passiveSkillIcons.size(); i++) {
        const engine::Handle<PassiveSkillIcon> icon = _passiveSkillIcons[i];
        icon->Owner().SetActive(i < skills.size());
        if (i >= skills.size()) continue;
        icon->Configure(skills[i]->Id(), Manager().Configurations().BattleClientConfiguration());
        // The handler keeps its own copies of icon and skill, as the list of skills ends with this
        // method.
        icon->Button().OnClick = [this, icon, skill = skills[i]] {
            const TextKey description = Language::GetPassiveSkillDescriptionKey(skill, *Hero().LogicConfig->Battle);
            Manager().ShowInformationBox(Language::GetPassiveSkillLongTitle(*skill), description, icon->Transform(), 0,
                                         engine::Alignment::MiddleLeft);
        };
    }
}

// True only for a hero the player does not own, and only while the bonus summon that is active at
// the player's progress time is the one the hero comes from. No active summon gives a null and so
// false.
bool HeroCardView::IsMonthlyHero() const {
    const auto* const summon = Hero().LogicConfig->Shop->Lottery.MonthlyBonusSummon.GetActiveBonusSummon(
        BonusSummonType::MonthlyHero, Hero().Progress().Time);
    return !Hero().IsOwned() && summon && summon->Id == Hero().Config.Origin;
}

// A hero has either a still sprite or an animation in view, never both.
void HeroCardView::PrepareArt() {
    const HeroClientData& art = *Hero().ClientData;
    engine::Object& animationParent = Part("Art/Content/Stage/Anchor/Animation");
    // Clearing the parent first keeps a repeated preparation from stacking one animation on
    // another.
    animationParent.DestroyChildren();
    SpriteImage().Owner().SetActive(!art.Animated());
    if (!art.Animated()) return;
    // This is the only place that sets the animation. Where the art is not animated the method has
    // already returned, hence the null tests elsewhere.
    _heroAnimation = art.Animation->Instantiate<CharacterAnimation>(&animationParent);
    _heroAnimation->Configure(false, art.CardPosition.x, art.CardPosition.y, art.CardScale, false);
}

void HeroCardView::PrepareElementData(const ElementClientData& elementData) {
    AbstractCardView::PrepareElementData(elementData);
    const CardData& look = elementData.CardData;
    // A background of the hero's own wins over the one of its element; an empty name means that it
    // has none.
    const std::string custom = Hero().CustomBackgroundBundle();
    // The picture arrives asynchronously, so a test of whether this card is still shown goes along
    // with the request.
    BundledCardBackgroundData::SetAsync(custom.empty() ? look.BackgroundImageBundle : custom,
                                        Picture("FrontGround/Background"), WhileThisCardIsShown());
    Picture("Front/Costumes").SetColor(elementData.DarkColor);
    for (const char* path : {"Special/Icon/Frame", "Special/Icon/Circle"})
        Part("Front/Details").Find(path)->Get<engine::Image>()->SetColor(look.TintColor);
    for (const char* path : {"Speed/Title", "Caption", "Name", "Special/Level/Title", "Talent/Level/Title"}) {
        Part("Front/Details").Find(path)->Get<StyledText>()->SetColor(look.TextColor);
    }
}

// The base class configures its buttons first, so that the changes made here have the last word.
// The callback is moved into that call and must not be used afterwards.
void HeroCardView::ConfigureButtons(bool hasLevelUpButtons, Action onClaimAll) {
    AbstractCardView::ConfigureButtons(hasLevelUpButtons, std::move(onClaimAll));
    const LogicConfiguration& config = *Hero().LogicConfig;
    // Leaving here means that no talent button is made, and TalentTreeButton() then gives an empty
    // handle.
    if (!hasLevelUpButtons || !Hero().HasClass() || !Hero().Definition().CanLearnTalents(config)) return;

    // What has come to its end gives way to the talents.
    LevelUpButton->Owner().SetActive(!Hero().HasMaxLevel());
    AscendButton->Owner().SetActive(!Hero().HasMaxAscension());
    // Reaching the requirement exactly is enough: with a requirement of 30, level 30 opens the
    // tree and level 29 does not.
    const bool reached = Hero().Progress().Progression->XpLevel >= config.HeroClass->TalentTreeXpLevelRequirement;
    const Action open = [this] { StartHeroTalentActivity(Manager(), Hero().OwnedId(), Hero().CostumeId); };
    const Action explain = [this] { Card().ShowTalentTreeFeatureLockedDialog(); };
    // The button is made below the required level too, but in faded grey and with a dialog that
    // explains the lock.
    _talentTreeButton = InstantiateButton("hero.talenttree", open, !reached, explain, Card().CanLevelUpClass(), false);
    _talentTreeButton->SetTextColor(reached ? TextColor::Default : TextColor::FadedGrey);
}

void HeroCardView::OnRefresh() {
    // The button is made elsewhere and may be missing; its swipe effect follows whether the class
    // can be levelled right now.
    if (_talentTreeButton) _talentTreeButton->Owner().Find("ButtonSwipe")->SetActive(Card().CanLevelUpClass());
    RefreshExperience();
    RefreshSpecialSkillAndTalents();
    SetCostumeButtons();
}

// A need below 1 means that there is no next level to count towards. The bar then runs from 0 to 1
// with value 1 and looks full; with 50 of 200 points it is a quarter full.
void HeroCardView::RefreshExperience() {
    const int32_t needed = Hero().LevelUpParameters().XpToNextLevel(Hero().Level());
    const int32_t xp = Hero().Definition().Xp;
    const bool atMax = Hero().HasMaxLevel();
    Show("Front/Xp/Max", atMax);
    Show("Front/Xp/Amount", !atMax);
    Label("Front/Xp/Amount")
        .SetKey(needed < 1 ? TextKey("common.max") : TextKey::Format("herocard.value_and_max_xp", xp, needed));
    auto& bar = Part<engine::Slider>("Front/Xp/Bar");
    // The lower bound of 1 keeps the bar from getting a range of zero length.
    bar.SetLimits(0, std::max(needed, 1));
    bar.SetValue(needed < 1 ? 1 : xp);
}

// Connects what the player can change while the card is open. OnLeave undoes the tab subscription.
void HeroCardView::OnEnter() {
    Scroller().OnValueChanged = [this](int32_t) { OnScrollerValueChanged(); };
    _costumeSelector->OnVisibleCostumeChanged = [this](const std::string& costumeId) {
        ChangeVisibleCostume(costumeId);
    };
    // The subscription lives as long as this member holds it, so its result must be stored.
    // Switching a tab then redraws only the lower half and not the whole card.
    _tabSwitched =
        _specialSkillTalentTabs->OnTabSwitched.Subscribe([this](TabType) { RefreshSpecialSkillAndTalents(); });
    // The animators rest on a newly entered card; examine mode starts them.
    if (_heroAnimation) _heroAnimation->SetAnimatorsActiveDelayed(false);
}

// The favourite mark is handed over before the displayed hero changes, because Hero() should still
// be the one the mark belongs to.
void HeroCardView::OnScrollerValueChanged() {
    ZorAudio::PlaySound("board_swap");
    Card().ChangeFavoriteStatus(Hero().IsFavorite);
    Card().ChangeDisplayedHero(Scroller().SelectedItem());
    if (_heroAnimation) _heroAnimation->SetAnimatorsActiveDelayed(ExamineActive());
}

// Entering examine mode starts the animators at once, while leaving it uses the delayed call.
// Heroes without an animation need only the base class's part.
void HeroCardView::SetExamineMode(bool modeActive) {
    AbstractCardView::SetExamineMode(modeActive);
    if (!_heroAnimation) return;
    modeActive ? _heroAnimation->SetAnimatorsActive(true) : _heroAnimation->SetAnimatorsActiveDelayed(false);
}

}  // namespace morvik
