/*
 * Declares the screen that carries out a hero level-up, a hero ascension or a weapon ascension,
 * and the view that presents the outcome. An UpgradeResults carries the numbers from before and
 * after by value: Begin() returns one, Present() takes it, and the view receives it through
 * Prepare() together with the activity. The activity and the view keep handles to each other.
 */
#pragma once

#include "core/collections/ordered_set.h"
#include "rules/model/heroes/owned_hero.h"
#include "screens/heroes/upgrade/upgrade_activity.h"
#include "screens/heroes/upgrade/upgrade_showcase.h"
#include "ui/presentation/client_data/client_data_types.h"

namespace morvik {

class CompositeCost;
class CostumeItemConfiguration;
class EntityIdWithAmount;
class HeroUpgradeAnimation;
// Declared ahead because the activity holds a handle to the view, while the view's own declaration
// needs the activity.
class UpgradeResultsViewController;

// A hero or a weapon before and after an upgrade.
struct UpgradeResults {
    std::string TitleKey;
    std::string Id;  // of its configuration
    bool IsHero = true;
    UpgradeValues Previous = {}, Current = {};
    int32_t XpIncrement = 0;
    std::vector<SpriteRef> SacrificedPortraits = {};  // the food first

    // Compares ascension levels alone. Going from level 10 to 15 within ascension 2 gives false;
    // going from ascension 2 to 3 gives true, even if the level stays the same. Until both sides
    // are filled in they are equal, so the answer is false.
    bool Ascended() const { return Previous.AscensionLevel != Current.AscensionLevel; }
};

// Applies an upgrade that its screen has checked, celebrates it and tells what it gave.
class UpgradeResultsActivity : public UpgradeActivity {
public:
    std::string Name() const override { return "UpgradeResults"; }
    morvik::PlaylistType Playlist() const override { return morvik::PlaylistType::None; }

    // With `resumePreviousActivity` its OK closes the screen below too.
    void PrepareHeroLevelUp(const std::string& ownedHeroId, const OptionalCostumeId& costumeId,
                            const OrderedSet<std::string>& sacrificedHeroesOwnedIds,
                            const std::vector<const CostumeItemConfiguration*>& costumeItemsToSacrifice,
                            const std::vector<EntityIdWithAmount>& costumeItemIdsToAmount, bool resumePreviousActivity);
    void PrepareHeroAscension(const std::string& ownedHeroId, const OptionalCostumeId& costumeId,
                              const CompositeCost& cost);
    void PrepareWeaponAscension(const std::string& ownedWeaponId, const OrderedSet<std::string>& weaponsToSacrifice);

    void GoBack();
    bool HandleBackAction() override;

protected:
    void ShowTutorialStep(const std::string& stepId) override;

private:
    UpgradeResults Begin(const char* titleKey, const HeroDefinition& hero) const;
    // The default serves the two ascensions, whose Prepare methods have no such parameter.
    void Present(UpgradeResults results, bool resumePreviousActivity = false);

    engine::Handle<UpgradeResultsViewController> _view;
    bool _resumePreviousActivity = false;

    COMPONENT(UpgradeResultsActivity, UpgradeActivity)
};

class UpgradeResultsViewController : public CompositeView {
public:
    void Prepare(UpgradeResultsActivity& activity, UpgradeResults results);

    // No flag is kept for this: an inactive "Content" part is what counts as an ongoing animation.
    // Hiding that part for another reason would therefore also read as an animation still running.
    bool AnimationOngoing() { return !Part("Content").Active(); }
    void SkipAnimation();
    GenericButton& OkButton();

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void ConfigureResults();
    void ShowExperience();
    Routine FillExperienceBar();  // from where it stood, over the end when a level was won
    Routine LoadHeroAndPlayAnimation();
    void OnAnimationFinished(bool skippedSilently);

    engine::Handle<UpgradeShowcase> _showcase;
    engine::Handle<HeroUpgradeAnimation> _animation;
    std::string _animationSkippedSound;

    engine::Handle<UpgradeResultsActivity> _activity;
    UpgradeResults _results;
    ElementType _element{};
    int32_t _rarity = 0;
    RarityStarsController _topStars;
    engine::RoutineHandle _loading;

    COMPONENT(UpgradeResultsViewController, CompositeView)
};

}  // namespace morvik
