/*
 * Fills the part of the card that shows either the special or the talent of the class.
 * PrepareSkills sets up the icon, the handlers and the tabs; RefreshSpecialSkillAndTalents then
 * settles which tab may be open and hands over to RefreshSpecial or RefreshTalent. Both write
 * their own labels and end in ShowDescription, which sets the text they share and, where there are
 * extra explanations, starts a routine that places info buttons at the ends of lines. The open tab
 * is state held by the tabs component, so it has to be corrected before the panels read it.
 */
#include <algorithm>

#include "client/content/localisation/descriptions/hero_talent_description_helper.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "engine/drawing/image.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "screens/heroes/card/hero_card_activity.h"
#include "screens/heroes/card/hero_card_view.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

// The lower half of a hero's card: the special and, on a second tab, the talent of its class.

namespace morvik {

namespace {

// Added to the end position of a text line: a line that ends at (120, -40, 0) gets its button at
// (125, -46, 0).
constexpr Vector3 SpecialInfoButtonOffset{5, -6, 0};

// An element without a case of its own gets the green style, so a new element would show green
// tabs until it is added here.
ButtonStyle TabStyleOf(ElementType element) {
    switch (element) {
        case ElementType::Red: return ButtonStyle::TabRed;
        case ElementType::Blue: return ButtonStyle::TabBlue;
        case ElementType::Yellow: return ButtonStyle::FeaturedTab;
        case ElementType::Purple: return ButtonStyle::TabPurple;
        default: return ButtonStyle::TabGreen;
    }
}

}  // namespace

// The handlers capture only the view and ask for the card or the hero when they run, so they keep
// no copy that a later refresh could make stale.
void HeroCardView::PrepareSkills() {
    const HeroConfiguration& config = Hero().Config;
    Picture("Front/Details/Special/Icon/Picture")
        .SetSprite(Manager().Configurations().BattleClientConfiguration().GetSpecialIcon(config.SpecialId));
    OnTap("Front/Details/Special/Learn", [this] { Card().LevelUpHeroSpecial(); });
    OnTooltip("Front/Details/Speed",
              [this](engine::Transform& rect) { ShowStatInfo(Card().Manager(), CharacterStat::Mana, rect); });
    OnTooltip("Front/Details/Special/Level",
              [this](engine::Transform& rect) { ShowSpecialLevelTooltip(Card().Manager(), rect); });
    OnTooltip("Front/Details/Talent/Class",
              [this](engine::Transform& rect) { ShowClassLevelTooltip(Card().Manager(), rect); });

    // The search stays below the tabs' own object, so tab buttons elsewhere on the card keep their
    // style.
    for (TabButton* tab : _specialSkillTalentTabs->Owner().GetAllInDescendants<TabButton>())
        tab->SetStyle(TabStyleOf(config.Element));
    _specialSkillTalentTabs->Prepare({TabType::HeroCardSpecial, TabType::HeroCardTalent});
    // The special is the start because it is there for a hero with or without talents.
    _specialSkillTalentTabs->SwitchTab(TabType::HeroCardSpecial);
}

// Runs on every refresh of the card and again on each tab switch while the card is entered. It
// must therefore work from the present state alone and bear being repeated.
void HeroCardView::RefreshSpecialSkillAndTalents() {
    const int32_t nodes = Hero().Definition().UnlockedTalentNodesCount();
    // A class is not enough: with no unlocked node the tabs stay hidden and a plain caption takes
    // their place.
    const bool hasTalents = Hero().HasClass() && nodes > 0;
    // With the tabs hidden the player could not leave the talent tab, so the card goes back to the
    // special before CurrentTab is read below.
    if (!hasTalents && _specialSkillTalentTabs->CurrentTab == TabType::HeroCardTalent)
        _specialSkillTalentTabs->SwitchTab(TabType::HeroCardSpecial);
    Show("Front/Details/Tabs", hasTalents);
    Show("Front/Details/Caption", !hasTalents);
    Show("Front/Icons/Class/Level", hasTalents);
    Label("Front/Icons/Class/Level/Amount").SetText(std::to_string(nodes));
    // This does not ask for unlocked nodes, so the hint can also point to the first one, while the
    // tabs are still hidden.
    Show("Front/Icons/Class/Hint", Hero().HasClass() && HasLevelUpButtons() &&
                                       Hero().Definition().CanLearnTalents(*Hero().LogicConfig) &&
                                       Card().CanLevelUpClass());

    const CharacterStats stats = Hero().Stats();
    // The bonus is in thousandths and lowers the mana that is needed: 1000 mana with a bonus of 50
    // gives 1000 - 50 = 950, and that figure is turned into a speed.
    const int32_t speed =
        Hero().LogicConfig->Battle->ManaPointsToManaSpeed(stats.Mana - stats.Mana * stats.ManaBonusPerMil / 1000);
    Label("Front/Details/Speed/Amount").SetKey(Language::GetManaSpeedKey(speed), speed);

    const bool onTalent = _specialSkillTalentTabs->CurrentTab == TabType::HeroCardTalent;
    Show("Front/Details/Special", !onTalent);
    Show("Front/Details/Talent", onTalent);
    onTalent ? RefreshTalent() : RefreshSpecial();
}

// Expects the special panel to be the visible one; the caller has already switched the panels.
void HeroCardView::RefreshSpecial() {
    const HeroConfiguration& config = Hero().Config;
    const HeroDefinition& hero = Hero().Definition();
    const CharacterLevelUpConfiguration& levelUp = *Hero().LogicConfig->CharacterLevelUp;
    // The larger of the two keeps the label consistent when a hero stands above the configured
    // maximum: level 9 with a maximum of 8 reads 9 of 9, not 9 of 8.
    const int32_t highest = std::max(hero.SpecialLevel, levelUp.MaxSpecialLevelAtMaxAscension(config.Rarity));
    // A trainer hero is shown at the highest level, whatever its definition holds.
    const int32_t level = config.IsTrainer ? highest : hero.SpecialLevel;
    Label("Front/Details/Name").SetKey(Language::GetSpecialNameKey(config.SpecialId));
    Label("Front/Details/Special/Level/Amount").SetFormatKey("common.value_and_max", level, highest);
    Label("Front/Details/Special/Icon/Circle/Amount").SetText(std::to_string(level));

    const bool mastered = config.IsTrainer || hero.HasAbsoluteMaxSpecialLevel(config, levelUp);
    Show("Front/Details/Special/Max", mastered);
    // Visibility and availability are separate: an owned hero that is not mastered keeps the
    // button in view, and the next line sets whether it is active.
    Show("Front/Details/Special/Learn", !mastered && Hero().IsOwned());
    Part<GenericButton>("Front/Details/Special/Learn").SetActive(Card().IsHeroSpecialLevelUpAvailable());
    Show("Front/Details/Special/Hint", !mastered && HasLevelUpButtons() && Card().CanLevelUpSpecial());

    ExtraDescriptions extras;
    const auto special = SpecialDescriptionHelper::MakeSpecial(Hero().LogicConfig, config.SpecialId, hero.SpecialLevel,
                                                               Hero().Stats().Attack);
    // The helper gets the address of extras to report explanations that belong to lines of the
    // text; ShowDescription turns them into buttons.
    const TextKey description = SpecialDescriptionHelper::GetKey(special, nullptr, &extras);
    ShowDescription(description, std::move(extras));
}

// The counterpart of RefreshSpecial. It writes the same name label and the same description, so
// only one of the two may run per refresh.
void HeroCardView::RefreshTalent() {
    const HeroClassConfiguration& classes = *Hero().LogicConfig->HeroClass;
    const HeroClassType classType = Hero().Config.ClassType;
    const HeroDefinition& hero = Hero().Definition();
    Label("Front/Details/Name").SetKey(Language::GetHeroTalentSkillNameKey(classType));
    Picture("Front/Details/Talent/Class/Icon").SetSprite(CommonIcons::GetHeroClassIcon(classType));
    Label("Front/Details/Talent/Class/Level/Amount").SetText(std::to_string(hero.UnlockedTalentNodesCount()));
    // The class label above counts all unlocked nodes, while this one counts talent skill nodes
    // only, against the maximum for the class and rarity.
    Label("Front/Details/Talent/Level/Amount")
        .SetFormatKey("common.value_and_max", hero.UnlockedTalentSkillNodeCount(classes, classType),
                      classes.MaxTalentSkillNodeCount(classType, Hero().Rarity()));

    ExtraDescriptions extras;
    const TextKey description = HeroTalentDescriptionHelper::TalentSkillDescriptionKey(
        Hero().LogicConfig, classType, Hero().Stats().TalentSkillActivationPerMil, &extras);
    ShowDescription(description, std::move(extras));
}

// Both tabs share this text, so all that belonged to the last description is cleared first: the
// scroll offset, the pending routine and the buttons.
void HeroCardView::ShowDescription(const TextKey& description, ExtraDescriptions extras) {
    Label("Front/Details/Description/Text").SetKey(description);
    Part("Front/Details/Description/Text").Transform().SetAnchoredPosition({});
    // The routine has to stop before the buttons go. One that is still waiting would otherwise
    // wake up later and add buttons for the old text to the new one.
    StopRoutine(_infoButtonsTask);
    Part("Front/Details/Description/Text/Buttons").DestroyChildren();
    // Nothing is started on an inactive view, which then shows the text without buttons until
    // another refresh.
    if (IsActive() && extras.Count() > 0)
        _infoButtonsTask = StartRoutine(ShowSpecialInfoButtonsTask(std::move(extras)));
}

// The extras are taken by value because the routine goes on after its caller has returned; a
// reference would dangle after the yield.
Routine HeroCardView::ShowSpecialInfoButtonsTask(ExtraDescriptions extras) {
    co_yield WaitForEndOfFrame();  // then the text has its lines
    StyledText& text = Label("Front/Details/Description/Text");
    for (const auto& [line, extra] : extras) {
        CustomButton& button =
            _specialInfoButtonTemplate->Instantiate<CustomButton>(&Part("Front/Details/Description/Text/Buttons"));
        button.Transform().SetLocalPosition(text.GetLineEndPosition(line) + SpecialInfoButtonOffset);
        // The message is copied, as extras ends with the routine. The button is held by reference,
        // which suits a handler that the button itself owns.
        button.OnClick = [this, &button, message = extra] {
            Card().ShowInformationBox("herocard.additional_info", message, button.Transform(), 0,
                                      engine::Alignment::UpperLeft);
        };
    }
}

}  // namespace morvik
