/*
 * Runs the screen on which a hero's special is raised one level at a time. The activity stores the
 * owned hero and the costume, then hands itself to the view, which reads hero, configuration and
 * progress back through it. Pictures and the special's name are set once in Prepare, while levels,
 * costs and the button are rebuilt whenever progress is renewed. A tap checks the rules again, and
 * either explains the refusal or plays the effect, raises the level and refreshes.
 */
#include "screens/heroes/talents/special_skill_learn_activity.h"

#include <algorithm>

#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/base/openers.h"
#include "screens/heroes/openers.h"
#include "screens/tutorial/tutorial_tracker.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/presentation/rewards/item_cost.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// From this level on, the description shows only the present special, even if a further level can
// be bought.
constexpr int32_t HighestPreviewedSpecialLevel = 10;
constexpr int32_t RefusalOffset = -600;

}  // namespace

void StartSpecialSkillLearnActivity(ActivityManager& screens, const std::string& ownedHeroId,
                                    const std::optional<std::string>& costumeId) {
    // The callback captures its surroundings by reference, so it has to run before this function
    // returns.
    SpecialSkillLearnActivity& screen = screens.Screen<SpecialSkillLearnActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(ownedHeroId, costumeId); });
}

COMPONENT_FIELDS(SpecialSkillLearnActivity) = {};

void SpecialSkillLearnActivity::Prepare(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
    // The view must exist before it is prepared, and both ids must be stored first, because the
    // view looks up its hero through this activity.
    InstantiateView(_view);
    OwnedHeroId = ownedHeroId;
    CostumeId = costumeId;
    _view->Prepare(*this);
}

void SpecialSkillLearnActivity::ShowTutorialStep(const std::string&) {
    // The step is tested inside the delayed action, not before it, because the tutorial may have
    // moved on in the meantime.
    BehaviourExtension::ExecuteDelayedAction(*this, [] {
        TutorialTracker& tutorial = TutorialTracker::Get();
        if (tutorial.IsAt(TutorialSteps::LevelUpSpecial))
            tutorial.ShowMessage(tutorial.ActiveStepText(), tutorial.StepCompleter());
    });
}

// ---- the view ----

COMPONENT_FIELDS(SpecialSkillLearnViewController) = {FIELD(_contents), FIELD(_itemCostTemplate),
                                                     FIELD(_specialLevelUpAnimation), FIELD(_specialLevelUpSound)};

OperationResult SpecialSkillLearnViewController::Check() const {
    return Progress().Heroes->CanLevelUpHeroSpecial(_activity->OwnedHeroId, _activity->CostumeId);
}

// Null means that no level is left to buy. Callers must test for it, and the refresh methods use
// it to switch to the layout for a finished special.
const CompositeCost* SpecialSkillLearnViewController::NextCost() const {
    const CharacterLevelUpConfiguration& levelUp = *Progress().Config->CharacterLevelUp;
    return Hero().HasAbsoluteMaxSpecialLevel(HeroConfig(), levelUp)
               ? nullptr
               : levelUp.GetSpecialLevelUpCost(HeroConfig(), Hero());
}

// This cap depends on the hero's present ascension, unlike the absolute maximum that NextCost
// tests. A hero can therefore be at this cap and still have a next cost.
int32_t SpecialSkillLearnViewController::MaxLevelOfAscension() const {
    return Progress().Config->CharacterLevelUp->MaxSpecialLevelForAscension(HeroConfig().Rarity, Hero().AscensionLevel);
}

void SpecialSkillLearnViewController::Prepare(OwnedHeroActivity& activity) {
    _activity = activity;
    ShowHero();
}

void SpecialSkillLearnViewController::ShowHero() {
    const BattleClientConfiguration& looks = Manager().Configurations().BattleClientConfiguration();
    const ElementClientData& element = looks.ElementClientData(HeroConfig().Element);
    Picture("Stage/Special/Frame").SetColor(element.CardData.TintColor);
    Picture("Stage/Special/Glow").SetColor(element.Color.WithAlpha(0.5f));
    Picture("Stage/Special/Icon").SetSprite(looks.GetSpecialIcon(HeroConfig().SpecialId));
    Label("Sheet/Name").SetKey(Language::GetSpecialNameKey(HeroConfig().SpecialId));

    // The id is stored before the picture is requested. If the view shows another hero by the time
    // the picture arrives, the captured id no longer matches and the test rejects it; the handle
    // covers a view that is gone by then.
    _shownHeroId = Hero().Id;
    const SpriteTest stillShown = [view = engine::Handle(this), id = _shownHeroId](const auto&) {
        return view && view->_shownHeroId == id;
    };
    BundledHeroData::SetAsync(Hero().Id, Picture("Stage/Hero"), stillShown);
}

void SpecialSkillLearnViewController::OnEnabled() {
    // Everything below reads through the activity, so the handlers and the subscription are set
    // only when Prepare came before this enabling.
    if (!_activity) return;
    ActivityLayout& layout = *Owner().GetInDescendants<ActivityLayout>();
    layout.SetCloseButtonAction([this] { _activity->Close(); });
    layout.SetShopButtonAction([this] { Manager().StartShopActivity(TabType::ShopGems); });
    OnTap("Learn", [this] { OnLearnClicked(); });
    OnTap("Sheet/Limit/Info", [this] {
        Manager().ShowInformationBox("hero.special.levelup.max_level_max", "hero.special.levelup.rules",
                                     Part("Sheet/Limit/Info").Transform());
    });
    // The subscription covers later changes only, so the direct call after it fills in the present
    // state.
    _renewed = Manager().ProgressManager().OnRenewed.Subscribe([this] { RefreshStatsAndButtons(); });
    RefreshStatsAndButtons();
}

void SpecialSkillLearnViewController::OnDisabled() {
    _renewed = {};
    // Clears effects that are still playing, so that none is left over when the view is enabled
    // again.
    if (_contents) Part("Stage/Special/Effects").DestroyChildren();
}

void SpecialSkillLearnViewController::RefreshStatsAndButtons() {
    RefreshStats();
    SetupLevelUpButton();
}

void SpecialSkillLearnViewController::RefreshStats() {
    const int32_t level = Hero().SpecialLevel;
    // The cost decides the layout. With a cost, the next level, the arrow and the price are shown;
    // without one, they give way to the maximum label.
    const CompositeCost* const cost = NextCost();
    // Both specials are built with the same attack value, so the two descriptions differ only by
    // the special's level.
    const int32_t attack = HeroConfig().GetStats(*Progress().Config, Hero(), true).Attack;
    const auto specialAt = [&](int32_t at) {
        return SpecialDescriptionHelper::MakeSpecial(Progress().Config, HeroConfig().SpecialId, at, attack);
    };
    // At level 9 with a cost, levels 9 and 10 are compared. At level 10 the second special is null
    // and the text describes level 10 alone.
    const bool compares = cost && level < HighestPreviewedSpecialLevel;
    Label("Sheet/Description")
        .SetKey(SpecialDescriptionHelper::GetKey(specialAt(level), compares ? specialAt(level + 1) : nullptr));
    Label("Stage/Levels/Current").SetText(std::to_string(level));
    Label("Stage/Levels/Next").SetText(std::to_string(level + 1));
    // Once no level is left, the present level is itself the limit, so a finished special at level
    // 8 shows 8 here.
    Label("Sheet/Limit/Amount").SetText(std::to_string(cost ? MaxLevelOfAscension() : level));

    for (const char* path : {"Stage/Levels/Arrow", "Stage/Levels/Next", "Price/Costs"}) Show(path, cost != nullptr);
    Show("Price/Max", !cost);
    // Shown when a further level exists but the present ascension does not allow it. The text
    // names the next ascension, so a hero at ascension 2 is told that 3 is required.
    Show("Price/Promotion", cost && level >= MaxLevelOfAscension());
    Label("Price/Promotion").SetFormatKey("hero.special.levelup.promotion_level_required", Hero().AscensionLevel + 1);
    if (cost) SetCost(*cost);
}

void SpecialSkillLearnViewController::SetCost(const CompositeCost& cost) {
    engine::Object& costs = Part("Price/Costs");
    // Each refresh comes through here, so the old entries must go first or they would pile up.
    costs.DestroyChildren();
    if (!cost.ItemToCount) return;
    std::vector<std::string> ids;
    for (const auto& [id, count] : *cost.ItemToCount) ids.push_back(id);
    // Sorts by rising rarity and keeps the container's order among equals: rarities 3, 1, 3 become
    // 1, 3, 3, with the two of rarity 3 in the order they had.
    std::ranges::stable_sort(
        ids, {}, [this](const std::string& id) { return Progress().Config->Inventory->Items.Item(id)->Rarity; });
    for (const std::string& id : ids)
        _itemCostTemplate->Instantiate<ItemCost>(&costs).Init(id, cost.ItemToCount->Item(id));
}

void SpecialSkillLearnViewController::SetupLevelUpButton() {
    const bool possible = Check() == OperationResult::Ok;
    auto& button = Part<GenericButton>("Learn");
    button.SetActive(possible);
    const CompositeCost* const cost = NextCost();
    // With no cost, or one without iron, the button carries its caption alone. This also guards
    // the dereferences of the cost below.
    if (!cost || cost->Iron == 0) return button.SetContents({"herocard.special.learn"});

    const TextColor byStock =
        Progress().Iron < cost->Iron ? TextColor::ResourceUnavailable : TextColor::ResourceAvailable;
    // The ascension cap outranks the stock. With 500 iron against a price of 800 the amount gets
    // the unavailable colour, but at the cap it is grey however much iron there is.
    const TextColor amountColor = Hero().SpecialLevel >= MaxLevelOfAscension() ? TextColor::FadedGrey : byStock;
    button.SetContents({"herocard.special.learn", possible ? TextColor::Default : TextColor::FadedGrey,
                        CommonIcons::GetResourceIcon(ResourceType::Iron), amountColor, L(cost->Iron)});
}

void SpecialSkillLearnViewController::OnLearnClicked() {
    // The verdict is taken afresh at the tap, as the one behind the button's look may be out of
    // date. Only Ok leaves the switch and goes on to the level up; the other cases return.
    switch (Check()) {
        case OperationResult::Ok: break;
        case OperationResult::NotEnoughIron:
            // The cost is dereferenced here, so this verdict must only occur while a next level
            // exists.
            return ShowGetResourceDialog(Manager(), *NextCost(), ResourceType::Iron,
                                         [this] { RefreshStatsAndButtons(); });
        case OperationResult::NotEnoughItems:
            return Manager().ShowLightweightNotification("hero.special.insufficient_items", RefusalOffset);
        case OperationResult::NotEnoughLevel:
            return Manager().ShowLightweightNotification("hero.special.levelup.level_requirements", RefusalOffset);
        case OperationResult::AlreadyAtMaxLevel:
            return Manager().ShowLightweightNotification("hero.special.levelup.max_level_reached", RefusalOffset);
        default: return;
    }
    PlayLevelUpEffect();
    // The refresh has to follow this call, since it reads the level and the next cost from
    // progress.
    Manager().ProgressManager().LevelUpHeroSpecial(_activity->OwnedHeroId, _activity->CostumeId);
    Manager().MarkHeroesAsDirty();
    RefreshStatsAndButtons();
}

void SpecialSkillLearnViewController::PlayLevelUpEffect() {
    auto& effect = _specialLevelUpAnimation->Instantiate<AnimationRoot>(&Part("Stage/Special/Effects"));
    effect.Init(true, {}, 0);
    ZorAudio::PlaySound(_specialLevelUpSound);
    // The effect is removed after its own duration. One cut short by leaving the screen is cleared
    // by OnDisabled instead.
    BehaviourExtension::StartTask(
        effect, Task::ExecuteDelayedAction(effect.Duration(), [&effect] { effect.Owner().Destroy(); }));
}

}  // namespace morvik
