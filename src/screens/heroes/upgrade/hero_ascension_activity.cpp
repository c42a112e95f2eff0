/*
 * Runs the screen that previews a hero's ascension, shows its price and starts it. The activity
 * answers the questions of rules and cost and carries out the actions, while the view only asks it
 * and lays out the answers. Prepare of the activity stores the ids, and the view is filled on
 * Enter and again on Resume. A tap on the button goes either to AscendHero, which closes the
 * screen and passes the cost to the results screen, or to the notification that explains what is
 * lacking.
 */
#include "screens/heroes/upgrade/hero_ascension_activity.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/runtime/inject.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_ascension_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/upgrade/upgrade_showcase.h"
#include "ui/presentation/rewards/item_cost.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(HeroAscensionActivity) = {};
COMPONENT_FIELDS(HeroAscensionViewController) = {FIELD(_activityLayout), FIELD(_contents), FIELD(_showcase),
                                                 FIELD(_itemCostTemplate)};

void StartHeroAscensionActivity(ActivityManager& screens, const std::string& ownedHeroId,
                                const std::optional<std::string>& costumeId) {
    HeroAscensionActivity& screen = screens.Screen<HeroAscensionActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(ownedHeroId, costumeId); });
}

// ---- the screen ----

void HeroAscensionActivity::Prepare(std::string ownedHeroId, OptionalCostumeId costumeId) {
    // Only creates the view and stores the ids. The view is filled in Enter, which therefore needs
    // this to have run first.
    InstantiateView(_view);
    OwnedHeroId = std::move(ownedHeroId);
    CostumeId = std::move(costumeId);
}

void HeroAscensionActivity::Enter() {
    // The view is filled before the base class enters, so it already holds the right hero at that
    // point.
    _view->Prepare(*this);
    Activity::Enter();
}

// Food or items may have been bought meanwhile.
void HeroAscensionActivity::Resume() { _view->Prepare(*this); }

// The recipe follows the hero's present state, so it must be looked up anew and not kept across an
// ascension.
const HeroAscensionRecipe& HeroAscensionActivity::Recipe() const {
    return Progress().Config->HeroAscension->GetHeroAscensionRecipe(HeroConfig(), Hero());
}

OperationResult HeroAscensionActivity::Check() const {
    return Progress().Heroes->CanAscendHero(OwnedHeroId, CostumeId);
}

// The level required is the highest one that the present ascension allows for this rarity.
int32_t HeroAscensionActivity::LevelToAscend() const {
    return Progress().Config->CharacterLevelUp->GetConfig(HeroConfig().Rarity, Hero().AscensionLevel).MaxLevel;
}

TextKey HeroAscensionActivity::LevelLimitText() const {
    // A costume held back by its parent hero gets a text of its own, without a number, as raising
    // the costume's level would not help.
    if (Check() == OperationResult::CostumeAtCurrentMaxAscension) return "costumeascension.atparentheroascensionlevel";
    return {Hero().IsCostume() ? "heroascension.costume.levellimit" : "heroascension.levellimit", LevelToAscend()};
}

void HeroAscensionActivity::AscendHero() {
    if (Check() != OperationResult::Ok) return;
    // The cost is computed when the callback is made, not when it runs, so it belongs to the step
    // that was just checked. This method does not raise the hero itself; it hands the ids and the
    // cost to the results screen.
    Close([this, cost = Recipe().CostByElement(HeroConfig().Element)] {
        StartHeroAscensionResultsActivity(Manager(), OwnedHeroId, CostumeId, cost);
        Manager().MarkHeroesAsDirty();
    });
}

void HeroAscensionActivity::GoToLevelUp() {
    Close([this] { StartHeroLevelUpActivity(Manager(), OwnedHeroId, CostumeId); });
}

// The order of the tests decides which obstacle is named when there are several. The costume's
// limit comes first, then the level, and only then food and items, so nobody is offered food for a
// hero whose level is still too low.
void HeroAscensionActivity::ShowCannotAscendHeroNotification() {
    const OperationResult result = Check();
    if (result == OperationResult::CostumeAtCurrentMaxAscension) {
        Manager().ShowSimpleDialog("CostumeAtMaxAscension", "hero.upgrade", LevelLimitText());
    } else if (!HasLevelRequired()) {
        Manager().ShowSimpleDialog("AscensionLevelLimit", "hero.upgrade", LevelLimitText());
    } else if (result == OperationResult::NotEnoughFood) {
        // After the food has been obtained the ascension is tried again. AscendHero repeats the
        // check, so it still does nothing if items are lacking.
        OfferFood(Recipe().GetCostByElement(HeroConfig().Element, Progress()).Food, [this] { AscendHero(); });
    } else if (result == OperationResult::NotEnoughItems) {
        Manager().ShowSimpleDialog("NotEnoughItems", "heroascension.insufficientitems.title",
                                   "heroascension.insufficientitems.message");
    }
}

void HeroAscensionActivity::ShowTutorialStep(const std::string& stepId) {
    if (stepId == "press_upgrade")
        PointAndTell(_view->AscendButtonRect(), ArrowPosition::Right, stepId, [this] { CompleteStep(); });
}

// ---- the view ----

void HeroAscensionViewController::Prepare(HeroAscensionActivity& activity) {
    _activity = &activity;
    const bool isCostume = activity.Hero().IsCostume();
    // The handlers read _activity when they are tapped, so it has to be set before any of them can
    // run.
    _activityLayout->SetCloseButtonAction([this] { _activity->GoBack(); });
    _activityLayout->SetTitleKey(isCostume ? "heroascension.costume.title" : "heroascension.title");
    ShowPreview();

    const CompositeCost cost = activity.Recipe().GetCostByElement(activity.HeroConfig().Element, activity.Progress());
    ShowItemCosts(cost);
    ShowAscendButton(cost.Food);
    // The level limit and the hint exclude each other: with the level reached the hint is shown,
    // otherwise the limit and its way to the level up screen.
    if (Show("LevelLimit", !activity.HasLevelRequired())) {
        Label("LevelLimit/Text").SetKey(activity.LevelLimitText());
        OnTap("LevelLimit/LevelUp", [this] { _activity->GoToLevelUp(); });
    }
    Show("Hint", activity.HasLevelRequired());
    // A costume at its parent's ascension may have the level it needs, so the hint's place is used
    // to tell why it cannot go on.
    Label("Hint").SetKey(activity.Check() == OperationResult::CostumeAtCurrentMaxAscension ? activity.LevelLimitText()
                                                                                           : "heroascension.hint");
    if (Show("CostumeBonus", isCostume)) OnTap("CostumeBonus", [this] { ShowCostumeBonuses(); });
}

void HeroAscensionViewController::ShowPreview() {
    const LogicConfiguration& config = *_activity->Progress().Config;
    const HeroConfiguration& kind = _activity->HeroConfig();
    const HeroDefinition& hero = _activity->Hero();
    // The ascension is applied to a copy, which leaves the real hero untouched. For a costume the
    // copy's bonus level also goes up by one, so the compared values include the bonus gained.
    HeroDefinition ascended = hero;
    ascended.Ascend();
    if (hero.IsCostume()) ascended.TemporaryIncreaseCostumeBonusLevel(1);

    _showcase->ShowHero(kind, Language::GetHeroShortNameKey(hero.Id));
    _showcase->ShowStars(hero.AscensionLevel);
    _showcase->ShowAscensionBar(hero.AscensionLevel, config.CharacterLevelUp->MaxAscensionLevel(kind.Rarity));
    _showcase->ShowTeamCost(true);
    _showcase->ShowChange(UpgradeValues::Of(hero, config), UpgradeValues::Of(ascended, config), {.LevelAndCost = true});
}

void HeroAscensionViewController::ShowItemCosts(const CompositeCost& cost) {
    engine::Object& row = Part("Price/Items");
    // Prepare runs again on Resume, so the entries of the last run are removed first. A cost
    // without items leaves the row empty.
    row.DestroyChildren();
    if (!cost.ItemToCount) return;
    for (const auto& [itemId, count] : *cost.ItemToCount)
        _itemCostTemplate->Instantiate<ItemCost>(&row).Init(itemId, count);
}

void HeroAscensionViewController::ShowAscendButton(int32_t foodPrice) {
    const bool canAscend = _activity->Check() == OperationResult::Ok;
    // Food counts as lacking only once the level is reached. A hero below the level, or one short
    // of items alone, gets a grey price, so the unavailable colour always points to food.
    const bool lacksFood = _activity->HasLevelRequired() && !_activity->HasEnough(ResourceType::Food, foodPrice);
    const TextColor priceColor = canAscend   ? TextColor::ResourceAvailable
                                 : lacksFood ? TextColor::ResourceUnavailable
                                             : TextColor::FadedGrey;
    UpgradeShowcase::ShowPrice(Part<GenericButton>("Ascend"), "heroascension.button", canAscend, foodPrice, priceColor);
    OnTap("Ascend", [this] {
        // The verdict is asked for at the tap instead of being captured from above, since progress
        // may have changed since the button was drawn.
        _activity->Check() == OperationResult::Ok ? _activity->AscendHero()
                                                  : _activity->ShowCannotAscendHeroNotification();
    });
}

void HeroAscensionViewController::ShowCostumeBonuses() {
    const LogicConfiguration& config = *_activity->Progress().Config;
    const HeroConfiguration& kind = _activity->HeroConfig();
    const int32_t bonusLevel = _activity->Hero().PermanentCostumeBonusLevel;
    std::vector<TextArgument> values;
    // Collects eight values: attack, defence, health and mana for the present bonus level, then
    // the same four for the next. From bonus level 2 that gives levels 2 and 3. The text takes
    // them as a list, so this order has to match its placeholders.
    for (const int32_t level : {bonusLevel, bonusLevel + 1}) {
        const CostumeBonuses bonuses =
            config.Costumes->GetCostumeBonuses(level, kind.Rarity, kind.GetCostumeBonusesId(*config.Battle),
                                               kind.GetMaxLevelCostumeBonusesId(*config.Battle));
        for (const int32_t perMil : {bonuses.AttackBonusPerMil, bonuses.DefenseBonusPerMil, bonuses.HealthBonusPerMil,
                                     bonuses.ManaBonusPerMil}) {
            // The bonuses are stored per mil, so 50 stands for 5 percent.
            values.emplace_back(L(Language::PerMilToPercentage(perMil, true)));
        }
    }
    const TextKey message =
        TextKey::Paragraphs({"herocard.permanent_bonus.description_secondary",
                             TextKey::FormatList("heroascension.costume_bonus_info", std::move(values))});
    _activity->ShowInformationBox("herocard.permanent_bonus.title", message, Part("CostumeBonus").Transform(), 0,
                                  engine::Alignment::MiddleCenter);
}

}  // namespace morvik
