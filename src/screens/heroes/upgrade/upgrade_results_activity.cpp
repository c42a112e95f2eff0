/*
 * Carries out a level-up or an ascension and then shows what it changed. Each Prepare method notes
 * the old values and the pictures of what is given up, has the progress manager apply the upgrade,
 * reads the new values and passes all of it to the view through Present. The view fills its panel
 * at once, but reveals it only after the picture has loaded and the animation has ended or been
 * skipped. Both ways meet in OnAnimationFinished, which also starts the experience bar and asks
 * for the tutorials again.
 */
#include "screens/heroes/upgrade/upgrade_results_activity.h"

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/level_id.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/costs.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/openers.h"
#include "screens/heroes/upgrade/hero_upgrade_animation.h"
#include "screens/map/openers.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/animation/ui_animations.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(UpgradeResultsActivity) = {};
COMPONENT_FIELDS(UpgradeResultsViewController) = {FIELD(_showcase), FIELD(_animation), FIELD(_animationSkippedSound)};

void StartHeroLevelUpResultsActivity(ActivityManager& screens, const std::string& leveledHeroOwnedId,
                                     const std::optional<std::string>& leveledCostumeId,
                                     const OrderedSet<std::string>& sacrificedHeroesOwnedIds,
                                     const std::vector<const CostumeItemConfiguration*>& costumeItemsToSacrifice,
                                     const std::vector<EntityIdWithAmount>& costumeItemIdsToAmount,
                                     bool resumePreviousActivity) {
    UpgradeResultsActivity& screen = screens.Screen<UpgradeResultsActivity>();
    // The preparation captures its arguments by reference, so it has to run before PushActivity
    // returns.
    screens.PushActivity(screen, [&] {
        screen.PrepareHeroLevelUp(leveledHeroOwnedId, leveledCostumeId, sacrificedHeroesOwnedIds,
                                  costumeItemsToSacrifice, costumeItemIdsToAmount, resumePreviousActivity);
    });
}

void StartHeroAscensionResultsActivity(ActivityManager& screens, const std::string& ownedHeroId,
                                       const std::optional<std::string>& costumeId, const CompositeCost& cost) {
    UpgradeResultsActivity& screen = screens.Screen<UpgradeResultsActivity>();
    screens.PushActivity(screen, [&] { screen.PrepareHeroAscension(ownedHeroId, costumeId, cost); });
}

void StartWeaponAscensionResultsActivity(ActivityManager& screens, const std::string& ownedWeaponId,
                                         const OrderedSet<std::string>& weaponsToSacrifice) {
    UpgradeResultsActivity& screen = screens.Screen<UpgradeResultsActivity>();
    screens.PushActivity(screen, [&] { screen.PrepareWeaponAscension(ownedWeaponId, weaponsToSacrifice); });
}

// ---- applying ----

UpgradeResults UpgradeResultsActivity::Begin(const char* titleKey, const HeroDefinition& hero) const {
    // The old values are taken out of the definition here, because it is valid only until the next
    // operation on the progress.
    return {.TitleKey = titleKey, .Id = hero.Id, .Previous = UpgradeValues::Of(hero, *Progress().Config)};
}

void UpgradeResultsActivity::Present(UpgradeResults results, bool resumePreviousActivity) {
    _resumePreviousActivity = resumePreviousActivity;
    // Food goes in front and so flies first. It also guarantees the animation at least one
    // portrait, without which neither the hit sound nor the end sound would be scheduled.
    results.SacrificedPortraits.insert(results.SacrificedPortraits.begin(),
                                       CommonIcons::GetResourceIcon(ResourceType::Food));
    InstantiateView(_view);
    _view->Prepare(*this, std::move(results));
}

void UpgradeResultsActivity::PrepareHeroLevelUp(
    const std::string& ownedHeroId, const OptionalCostumeId& costumeId,
    const OrderedSet<std::string>& sacrificedHeroesOwnedIds,
    const std::vector<const CostumeItemConfiguration*>& costumeItemsToSacrifice,
    const std::vector<EntityIdWithAmount>& costumeItemIdsToAmount, bool resumePreviousActivity) {
    // What concerns the heroes to be fed, their costumes, experience and portraits, must be read
    // before LevelUpHero uses them up.
    const Heroes& heroes = *Progress().Heroes;
    const std::vector<std::string>& fed = sacrificedHeroesOwnedIds.Items();
    const std::vector<HeroDefinition> costumes = heroes.GetCostumesForHeroes(fed);
    UpgradeResults results = Begin("herolevelup.leveledup", *heroes.GetOwnedHeroDefinition(ownedHeroId, costumeId));
    // The receiver's configuration goes by the id in the results, which Begin took from the
    // costume's definition if one is levelled. The call is the same as in HeroSacrifice::Xp.
    results.XpIncrement = heroes.GetXpFromSacrificeHeroes(Progress().Config->Battle->GetHeroConfig(results.Id), fed,
                                                          costumes, costumeItemsToSacrifice);

    const BattleClientConfiguration& looks = Manager().Configurations().BattleClientConfiguration();
    for (const std::string& ownedId : fed)
        results.SacrificedPortraits.push_back(looks.GetHeroPortrait(heroes.GetOwnedHeroDefinition(ownedId)->Id));
    for (const CostumeItemConfiguration* item : costumeItemsToSacrifice)
        results.SacrificedPortraits.push_back(looks.GetHeroPortrait(item->CostumeId));

    Manager().ProgressManager().LevelUpHero(ownedHeroId, costumeId, sacrificedHeroesOwnedIds, costumes,
                                            costumeItemIdsToAmount);
    // The definition is looked up again, since the one from before the operation may no longer be
    // used.
    results.Current =
        UpgradeValues::Of(*Progress().Heroes->GetOwnedHeroDefinition(ownedHeroId, costumeId), *Progress().Config);
    // A small sacrifice may add experience without reaching the next level, and the title must not
    // speak of a level then.
    if (results.Current.Level == results.Previous.Level) results.TitleKey = "herolevelup.gained_experience";
    Present(std::move(results), resumePreviousActivity);
}

void UpgradeResultsActivity::PrepareHeroAscension(const std::string& ownedHeroId, const OptionalCostumeId& costumeId,
                                                  const CompositeCost& cost) {
    UpgradeResults results =
        Begin("heroascension.ascended", *Progress().Heroes->GetOwnedHeroDefinition(ownedHeroId, costumeId));
    if (cost.ItemToCount) {
        for (const auto& [itemId, count] : *cost.ItemToCount) {
            const SpriteRef picture = Manager().Configurations().ItemsConfiguration().GetImage(itemId);
            // One picture is added for each piece: three of one item and one of another make four,
            // and five rounds with the food. A negative count would turn into a huge unsigned
            // number here, so it is raised to zero.
            results.SacrificedPortraits.insert(results.SacrificedPortraits.end(), std::max(count, 0), picture);
        }
    }
    // The portraits above come from the cost that was passed in, so they don't depend on what the
    // ascension leaves in the inventory.
    Manager().ProgressManager().AscendHero(ownedHeroId, costumeId);
    results.Current =
        UpgradeValues::Of(*Progress().Heroes->GetOwnedHeroDefinition(ownedHeroId, costumeId), *Progress().Config);
    Present(std::move(results));
}

void UpgradeResultsActivity::PrepareWeaponAscension(const std::string& ownedWeaponId,
                                                    const OrderedSet<std::string>& weaponsToSacrifice) {
    // This is a copy, unlike the looked-up heroes, and its id stays usable after the ascension.
    const WeaponDefinition before = Progress().Weapons->GetOwnedWeaponDefinition(ownedWeaponId);
    UpgradeResults results{.TitleKey = "weapon.ascension.leveled_up",
                           .Id = before.Id,
                           .IsHero = false,
                           .Previous = UpgradeValues::Of(before, *Progress().Config)};
    for (const std::string& ownedId : weaponsToSacrifice) {
        // The weapons given up are still owned at this point; after AscendWeapon their ids could
        // no longer be looked up.
        results.SacrificedPortraits.push_back(
            LowResWeaponData::GetLowResSprite(Progress().Weapons->GetOwnedWeaponDefinition(ownedId).Id));
    }
    Manager().ProgressManager().AscendWeapon(ownedWeaponId, weaponsToSacrifice);
    results.Current =
        UpgradeValues::Of(Progress().Weapons->GetOwnedWeaponDefinition(ownedWeaponId), *Progress().Config);
    Present(std::move(results));
}

// ---- leaving ----

void UpgradeResultsActivity::GoBack() {
    // The flag is cleared as it is read, before the screen is left, so it cannot make a later
    // visit go back twice. The second step also leaves the screen from which the upgrade was
    // started.
    const bool twice = std::exchange(_resumePreviousActivity, false);
    Manager().ResumeParentActivity();
    if (twice) Manager().ResumeParentActivity();
}

bool UpgradeResultsActivity::HandleBackAction() {
    // During the animation a back press is used up by skipping it; otherwise false leaves the
    // press to the usual handling.
    if (!_view->AnimationOngoing()) return false;
    _view->SkipAnimation();
    return true;
}

void UpgradeResultsActivity::ShowTutorialStep(const std::string& stepId) {
    // A step that comes during the animation is dropped, not queued. OnAnimationFinished checks
    // the tutorials once more, and that brings it back.
    if (_view->AnimationOngoing() || (stepId != "collect" && stepId != "continue_upgrade")) return;
    // The button would hear the tap as well as `proceed`. Its own handler, set in OnEnabled, would
    // then go back in addition to the step's own way out.
    _view->OkButton().OnClick = {};
    const auto proceed = [this, stepId] {
        CompleteStep();
        // Both steps point at the same button, but "collect" leads to the map and
        // "continue_upgrade" back to the earlier screen.
        stepId == "collect" ? StartMapActivity(Manager(), MapSeasons::Season1, LevelDifficultyMode::Normal) : GoBack();
    };
    PointAt(_view->OkButton().RectTransform(), ArrowPosition::Right, proceed, false);
}

// ---- the view ----

GenericButton& UpgradeResultsViewController::OkButton() { return Part<GenericButton>("Content/Ok"); }

void UpgradeResultsViewController::Prepare(UpgradeResultsActivity& activity, UpgradeResults results) {
    _activity = &activity;
    _results = std::move(results);
    const BattleConfiguration& battle = *activity.Progress().Config->Battle;
    // Heroes and weapons differ only in where their data comes from. Element and rarity are kept
    // because the glow, the stars, the experience table and the animation need them later.
    if (_results.IsHero) {
        const HeroConfiguration& hero = battle.GetHeroConfig(_results.Id);
        _element = hero.Element;
        _rarity = hero.Rarity;
        _showcase->ShowHero(hero, Language::GetHeroNameKey(hero.Id));
    } else {
        const WeaponConfiguration& weapon = battle.GetWeaponConfig(_results.Id);
        _element = weapon.Element;
        _rarity = weapon.Rarity;
        _showcase->ShowWeapon(weapon);
    }
    _showcase->Part("Stage").SetAsFirstSibling();  // here its light shines from behind the panel
    // This comes last, as it reads the element, rarity and results stored above.
    ConfigureResults();
}

void UpgradeResultsViewController::ConfigureResults() {
    const bool ascended = _results.Ascended();
    Label("Content/Title/Text").SetKey(_results.TitleKey);
    const ElementClientData& look =
        _activity->Manager().Configurations().BattleClientConfiguration().ElementClientData(ShownElement(_element));
    _showcase->SetGlow(look.InnerGlowColor.WithAlpha(ascended ? 0.8f : 0.5f));
    _showcase->ShowStars(_results.Current.AscensionLevel);
    _showcase->ShowTeamCost(ascended);
    // A level-up changes neither stars nor team cost, so level and cost are compared only after an
    // ascension, while the passive is included for both.
    _showcase->ShowChange(_results.Previous, _results.Current, {.LevelAndCost = ascended, .Passive = true});

    if (Show("Content/TopStars", ascended)) {
        _topStars.SetRarity(Part("Content/TopStars"), _rarity, _results.Current.AscensionLevel, false, true, true);
        OnTap("Content/TopStars",
              [this] { ShowStarsTooltip(_activity->Manager(), Part("Content/TopStars").Transform()); });
    }
    // Stars at the top and the experience bar never appear together, and weapons have no bar at
    // all. OnAnimationFinished later looks at this part to decide whether there is a bar to fill.
    if (Show("Content/Xp", _results.IsHero && !ascended)) ShowExperience();
}

void UpgradeResultsViewController::ShowExperience() {
    const UpgradeValues& now = _results.Current;
    // The price is that of the new level at the new ascension level. Below 1 there is no next
    // level: the text says so and the bar gets the range 0 to 1 and stands full, which avoids an
    // empty range. With 50 of 200 it is a quarter full.
    const int32_t needed =
        _activity->Progress().Config->CharacterLevelUp->GetConfig(_rarity, now.AscensionLevel).XpToNextLevel(now.Level);
    const bool atCap = needed < 1;
    Label("Content/Xp/Text")
        .SetKey(atCap ? TextKey("common.max") : TextKey::Format("common.value_and_max_spaces", now.Xp, needed));
    auto& slider = Part<engine::Slider>("Content/Xp/Bar");
    slider.SetLimits(0, atCap ? 1 : needed);
    slider.SetValue(atCap ? 1 : now.Xp);
    if (Show("Content/Xp/Gain", _results.XpIncrement > 0))
        Label("Content/Xp/Gain").SetText(Language::GetIncrementDelta(_results.XpIncrement, false));
}

// The bar runs from the old share of a level to the new one, which ShowExperience has already set,
// so that must have run first.
Routine UpgradeResultsViewController::FillExperienceBar() {
    auto& slider = Part<engine::Slider>("Content/Xp/Bar");
    const float end = slider.Phase();
    const auto show = [bar = engine::Handle(slider)](float phase) {
        if (bar) bar->SetValue(bar->Maximum() * phase);
    };
    // The bar lands on its true end even if the task is stopped halfway. The handle inside `show`
    // covers a bar that has been destroyed by then.
    Task::Current().AddFinalizer([=] { show(end); });
    const UpgradeValues& before = _results.Previous;
    const auto needed = static_cast<float>(_activity->Progress()
                                               .Config->CharacterLevelUp->GetConfig(_rarity, before.AscensionLevel)
                                               .XpToNextLevel(before.Level));
    // At the cap the old price can be zero, and then there is nothing to divide by.
    const float start = needed > 0 ? before.Xp / needed : 0;
    // A gained level adds one full bar, however many levels there were. From 0.75 to 0.25 the way
    // is 0.5: the bar fills up to 1, starts again from 0 and stops at 1.25 - 1 = 0.25.
    const float way = end - start + (_results.Current.Level > before.Level ? 1 : 0);
    const AnimationData& motion = UiAnimations::Instance().XpBarAnimation;
    // The motion is captured by reference because it belongs to the shared UiAnimations instance;
    // the numbers are copied.
    const std::function<void(float)> fill = [=, &motion](float phase) {
        const float place = start + way * motion.AnimationCurve.Evaluate(phase);
        show(place > 1 ? place - 1 : place);
    };
    co_yield Task::GenericTween(motion.Duration, fill);
}

void UpgradeResultsViewController::OnEnabled() {
    // Set anew each time the view is enabled, since a tutorial step may have emptied it.
    OkButton().OnClick = [this] { _activity->GoBack(); };
    // The routine is kept so that SkipAnimation can tell whether the picture is still loading.
    _loading = StartRoutine(LoadHeroAndPlayAnimation());
}

void UpgradeResultsViewController::OnDisabled() {
    // The content is hidden after the stop, so the next showing begins with the animation whatever
    // the finalisers have done. If the animation object is already gone, there is nothing to stop.
    if (!_animation) return;
    _animation->Stop();
    Show("Content", false);
}

// The upgrade is paid for: without its picture it is still celebrated.
Routine UpgradeResultsViewController::LoadHeroAndPlayAnimation() {
    Show("WaitingIndicator", true);
    co_yield NextFrame();  // until the whole view is shown and has its place
    // The picture is shared between this routine and the callback, so the callback has a valid
    // place to write even if the routine is stopped meanwhile. If nothing is loaded it stays
    // empty, and a placeholder takes its place below.
    const auto sprite = std::make_shared<SpriteRef>();
    const auto keep = [sprite](const SpriteRef& loaded) { *sprite = loaded; };
    Routine load = _results.IsHero ? BundledHeroData::LoadOrGetFromCache(_results.Id, keep)
                                   : BundledWeaponData::LoadOrGetFromCache(_results.Id, keep);
    co_yield std::move(load);
    Show("WaitingIndicator", false);

    // Weapons have no such data, and the sequence then shows the plain sprite at scale 1.
    const auto heroData =
        _results.IsHero
            ? _activity->Manager().Configurations().BattleClientConfiguration().HeroesFullData.Get(_results.Id)
            : nullptr;
    const auto play = _animation->Play({Transform().Position(), CommonIcons::OrPlaceholder(*sprite), heroData,
                                        _results.SacrificedPortraits, _element, true});
    // This runs when the animation ends by itself and when it is skipped or stopped. The active
    // check keeps OnDisabled, which stops it too, from opening the panel of a view that is being
    // hidden.
    play->AddFinalizer([self = engine::Handle(this)] {
        if (self && self->IsActive()) self->OnAnimationFinished(self->_animation->SkippedBeforeEndSound);
    });
}

void UpgradeResultsViewController::SkipAnimation() {
    // Once loading is over, Skip ends the animation and the finaliser set at Play does the rest.
    // Before that no animation exists to report its end, so the loading is stopped and the end is
    // announced directly, with the skip sound.
    if (!_loading.Running()) return _animation->Skip();
    StopRoutine(_loading);
    OnAnimationFinished(true);
}

void UpgradeResultsViewController::OnAnimationFinished(bool skippedSilently) {
    if (skippedSilently) ZorAudio::PlaySound(_animationSkippedSound);
    // A skip during loading leaves the indicator on, so it is switched off here as well.
    Show("WaitingIndicator", false);
    Show("Content", true);
    ActivityManager::LetPlayerLook();  // OK lies where he has skipped the film
    _showcase->Cheer();
    // The content has to be shown before this question is asked. Weapons and ascensions have no
    // visible bar and start no task.
    if (Part("Content/Xp").Active()) BehaviourExtension::StartTask(*this, FillExperienceBar());
    // Put off, because this may be running inside the finaliser of the ending animation, and
    // ShowTutorialStep refuses steps while AnimationOngoing still holds.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { _activity->CheckTutorials(); });
}

}  // namespace morvik
