/*
 * Ranks owned heroes for list sorting and lets the player pick the ranking. A HeroOrder first
 * numbers the members of the main teams, then builds a set of sort keys for a hero the first time
 * it is compared and caches it, so a long sort looks each hero up once. Because of that cache and
 * the reference it holds to the progress, an order describes one moment and is rebuilt through
 * HeroSorter::Order for the next sort. HeroSorter opens the menu, which writes the choice into the
 * user settings before listeners hear of it.
 */
#include "ui/presentation/portraits/hero_sorter.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/debug_manager.h"
#include "core/support/text.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "ui/presentation/portraits/sort_keys.h"
#include "ui/presentation/portraits/sort_menu.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

HeroOrder::HeroOrder(const GameProgress& progress, bool ignoreOwnedTeams, std::vector<HeroClassType> priorityClasses)
    : _progress(progress), _customPriorityHeroClasses(std::move(priorityClasses)) {
    // With no team numbers stored, each hero gets INT32_MAX in MakeKeys, so the team comparison
    // comes out as 0 and has no say.
    if (ignoreOwnedTeams) return;
    int32_t number = 0;
    for (const TeamDefinition& team : progress.Heroes->GetMainTeams()) {
        number++;
        // emplace keeps the first entry, so a hero in teams 1 and 3 counts as team 1. Teams
        // without members still use up a number.
        for (const TeamMemberDefinition& member : team.TeamMembers)
            _ownedHeroIdToTeams.emplace(member.OwnedHeroId, number);
    }
}

// Collects what depends only on the hero's kind, so that it can be shared by all owned copies. A
// missing family or class becomes "zzz", which places it behind names that start with an earlier
// letter. Names are turned into UTF-16 here because Compare orders them by code unit.
HeroOrder::KindKeys HeroOrder::MakeKindKeys(const std::string& heroId) const {
    constexpr const char* Last = "zzz";
    const HeroConfiguration& config = _progress.Config->Battle->GetHeroConfig(heroId);
    return {
        .Rarity = config.Rarity,
        .Element = config.Element,
        .IsTrainer = config.IsTrainer,
        .HasPriority = std::ranges::count(_customPriorityHeroClasses, config.ClassType) > 0,
        .Name = ToUtf16(Language::GetText(Language::GetHeroNameKey(heroId))),
        .Family = ToUtf16(config.HasFamily() ? config.Families.front() : Last),
        .Class = ToUtf16(config.ClassType == HeroClassType::None ? Last : NameOf(config.ClassType)),
    };
}

HeroOrder::Keys HeroOrder::MakeKeys(Hero hero) const {
    const HeroDefinition& definition = hero.ActiveHeroDefinition();
    auto& kind = _kinds[definition.Id];
    // The name lookup and text conversions run once per definition id. Copies of one hero then
    // share a single KindKeys object, which Compare recognises by its address.
    if (!kind) kind = std::make_shared<KindKeys>(MakeKindKeys(definition.Id));
    const auto team = _ownedHeroIdToTeams.find(hero.Key);
    return {team == _ownedHeroIdToTeams.end() ? INT32_MAX : team->second,
            _progress.Config->Battle->GetHeroPower(definition), kind};
}

// Returns a reference into the cache. CompareOwnedHeroes holds two of these at once, which works
// because inserting into a std::map does not move its other elements.
const HeroOrder::Keys& HeroOrder::KeysOf(Hero hero) const {
    const auto known = _keys.find(hero.Key);
    return known != _keys.end() ? known->second : _keys[hero.Key] = MakeKeys(hero);
}

int HeroOrder::CompareOwnedHeroes(Hero h1, Hero h2, HeroSortingType sorting, ElementType preferredElement,
                                  bool heroLevelup) const {
    return Compare(KeysOf(h1), KeysOf(h2), sorting, preferredElement, heroLevelup);
}

int HeroOrder::Compare(const Keys& h1, const Keys& h2, HeroSortingType sorting, ElementType preferredElement,
                       bool heroLevelup) {
    // Kind must be set on both sides, as MakeKeys does; default-constructed Keys hold a null
    // pointer.
    const KindKeys &a = *h1.Kind, &b = *h2.Kind;
    // Trainers are separated before teams or the chosen sorting are looked at. A trainer as h1
    // yields 1, which puts it first only because the level-up list passes its pair swapped.
    if (heroLevelup && a.IsTrainer != b.IsTrainer) return Ascending(a.IsTrainer, b.IsTrainer);

    // Numbers decide nearly always: the names are compared only when they do not.
    const auto thenByName = [&](int result) { return result != 0 || &a == &b ? result : a.Name.compare(b.Name); };
    // Team numbers start at 1 and the absent value is INT32_MAX, so this cannot overflow: team 2
    // against no team gives 2 - 2147483647, which is negative and puts the team member first.
    const int teams = h1.Team - h2.Team;
    // The operands are reversed here and in the next two lines to put high values first: powers
    // 900 and 700 give 700 - 900 = -200, so the stronger h1 leads.
    const int power = h2.Power - h1.Power;
    const int rarity = b.Rarity - a.Rarity;
    const int element = static_cast<int>(b.Element) - static_cast<int>(a.Element);
    switch (sorting) {
        case HeroSortingType::ByRarity: return thenByName(FirstDifference({teams, rarity, power, element}));
        case HeroSortingType::ByElement:
            // A match with preferredElement yields 1 for h1, so the preferred element leads when
            // the caller passes the pair swapped and trails when it does not.
            return thenByName(FirstDifference(
                {teams, Ascending(a.Element == preferredElement, b.Element == preferredElement), element, power}));
        case HeroSortingType::ByName:
            // Passing 0 forces the name comparison, and two copies of one hero still give 0 and
            // fall through to power. The minus undoes the swapped arguments of the level-up list.
            return FirstDifference({teams, heroLevelup ? -thenByName(0) : thenByName(0), power});
        case HeroSortingType::ByFamily: return FirstDifference({teams, a.Family.compare(b.Family), power});
        case HeroSortingType::ByClass:
            // Priority classes go ahead of the rest, hence b before a: true for h1 and false for
            // h2 gives -1. The team numbers are left out of this sorting.
            return thenByName(
                FirstDifference({Ascending(b.HasPriority, a.HasPriority), a.Class.compare(b.Class), power, element}));
        default: return thenByName(FirstDifference({teams, power, rarity, element}));
    }
}

int HeroOrder::CompareOwnedHeroesByPowerOnly(Hero h1, Hero h2) const {
    // The stronger hero comes first, and equal powers are settled by the owned key, so two
    // different heroes never compare as equal.
    return FirstDifference({Ascending(KeysOf(h2).Power, KeysOf(h1).Power), Ascending(h1.Key, h2.Key)});
}

COMPONENT_FIELDS(HeroSorter) = {FIELD(_sortButton), INJECT(_activityManager)};

// Empties the priority classes, so SetCustomPriorityHeroClasses has to be called after this, not
// before.
void HeroSorter::Init(bool ignoreOwnedTeams) {
    EnsureInjection();
    SetSortingButtonAction();
    _ignoreOwnedTeams = ignoreOwnedTeams;
    _customPriorityHeroClasses.clear();
}

void HeroSorter::SetSortingButtonAction() {
    _sortButton->OnClick = [this] { ShowSortingOptions(); };
}

HeroOrder HeroSorter::Order() const {
    return HeroOrder(_activityManager->ProgressManager().CurrentProgress(), _ignoreOwnedTeams,
                     _customPriorityHeroClasses);
}

void HeroSorter::ShowSortingOptions() {
    using enum HeroSortingType;
    const GameProgress& progress = _activityManager->ProgressManager().CurrentProgress();
    // Sorting by class is offered only when classes are enabled and their tutorial is done or
    // tutorials are skipped by the debug setting.
    const bool knowsClasses = progress.Config->HeroClass->Enabled &&
                              (progress.Tutorials->IsTutorialCompleted(TutorialType::HeroClassesUnlocked) ||
                               DebugManager::SkipTutorial.Value());
    std::vector offered{ByPower, ByRarity, ByElement, ByName, ByFamily};
    if (knowsClasses) offered.push_back(ByClass);
    // The menu assigns the new sorting through the reference from CurrentSorting and then runs
    // this callback, so listeners that call CurrentSorting already read the new value.
    ShowSortMenu(*_activityManager, *_sortButton, "heroroster.sort.", offered, CurrentSorting(), [this] {
        OnSortingChanged.Fire();
        _activityManager->MarkHeroesAsDirty();
    });
}

}  // namespace morvik
