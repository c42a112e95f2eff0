#include "ui/presentation/portraits/hero_sorter.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/debug_manager.h"
#include "core/support/string_utils.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "ui/presentation/portraits/sort_keys.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

HeroOrder::HeroOrder(const GameProgress& progress, bool ignoreOwnedTeams, std::vector<HeroClassType> priorityClasses) : _progress(progress), _customPriorityHeroClasses(std::move(priorityClasses)) {
    if (ignoreOwnedTeams) return;
    int32_t number = 0;
    for (const TeamDefinition& team : progress.Heroes->GetMainTeams()) {
        number++;
        for (const TeamMemberDefinition& member : team.TeamMembers) _ownedHeroIdToTeams.emplace(member.OwnedHeroId, number);
    }
}

const HeroOrder::Keys& HeroOrder::KeysOf(Hero hero) const {
    if (const auto known = _keys.find(hero.Key); known != _keys.end()) return known->second;
    constexpr const char* Last = "zzz";
    const BattleConfiguration& battle = *_progress.Config->Battle;
    const HeroDefinition& definition = hero.ActiveHeroDefinition();
    const HeroConfiguration& config = battle.GetHeroConfig(definition.Id);
    const auto team = _ownedHeroIdToTeams.find(hero.Key);
    return _keys[hero.Key] = {
        .Team = team == _ownedHeroIdToTeams.end() ? INT32_MAX : team->second,
        .Power = battle.GetHeroPower(definition),
        .Rarity = config.Rarity,
        .Element = config.Element,
        .IsTrainer = config.IsTrainer,
        .HasPriority = std::ranges::count(_customPriorityHeroClasses, config.ClassType) > 0,
        .Name = Language::GetText(Language::GetHeroNameKey(config.Id)),
        .Family = config.HasFamily() ? config.Families.front() : Last,
        .Class = config.ClassType == HeroClassType::None ? Last : NameOf(config.ClassType),
    };
}

int HeroOrder::CompareOwnedHeroes(Hero h1, Hero h2, HeroSortingType sorting, ElementType preferredElement, bool heroLevelup) const {
    const Keys& a = KeysOf(h1);
    const Keys& b = KeysOf(h2);
    if (heroLevelup && a.IsTrainer != b.IsTrainer) return Ascending(a.IsTrainer, b.IsTrainer);

    const int teams = Ascending(a.Team, b.Team);
    const int power = Ascending(b.Power, a.Power);
    const int rarity = Ascending(b.Rarity, a.Rarity);
    const int element = Ascending(b.Element, a.Element);
    const int name = StringUtils::Compare(a.Name, b.Name);
    switch (sorting) {
        case HeroSortingType::ByRarity: return FirstDifference({teams, rarity, power, element, name});
        case HeroSortingType::ByElement: return FirstDifference({teams, Ascending(a.Element == preferredElement, b.Element == preferredElement), element, power, name});
        case HeroSortingType::ByName: return FirstDifference({teams, heroLevelup ? -name : name, power});
        case HeroSortingType::ByFamily: return FirstDifference({teams, Ascending(a.Family, b.Family), power});
        case HeroSortingType::ByClass: return FirstDifference({Ascending(b.HasPriority, a.HasPriority), Ascending(a.Class, b.Class), power, element, name});
        default: return FirstDifference({teams, power, rarity, element, name});
    }
}

int HeroOrder::CompareOwnedHeroesByPowerOnly(Hero h1, Hero h2) const {
    return FirstDifference({Ascending(KeysOf(h2).Power, KeysOf(h1).Power), Ascending(h1.Key, h2.Key)});
}

COMPONENT_FIELDS(HeroSorter) = {FIELD(_sortButton), INJECT(_activityManager)};

void HeroSorter::Init(bool ignoreOwnedTeams) {
    EnsureInjection();
    SetSortingButtonAction();
    _ignoreOwnedTeams = ignoreOwnedTeams;
    _customPriorityHeroClasses.clear();
}

void HeroSorter::SetSortingButtonAction() {
    _sortButton->OnClick = [this] { ShowSortingOptions(); };
}

HeroOrder HeroSorter::Order() const { return HeroOrder(_activityManager->ProgressManager().CurrentProgress(), _ignoreOwnedTeams, _customPriorityHeroClasses); }

void HeroSorter::ShowSortingOptions() {
    using enum HeroSortingType;
    const GameProgress& progress = _activityManager->ProgressManager().CurrentProgress();
    const bool knowsClasses = progress.Config->HeroClass->Enabled && (progress.Tutorials->IsTutorialCompleted(TutorialType::HeroClassesUnlocked) || DebugManager::SkipTutorial.Value());
    std::vector<ButtonInfo> buttons;
    for (const HeroSortingType sorting : {ByPower, ByRarity, ByElement, ByName, ByFamily, ByClass}) {
        if (sorting == ByClass && !knowsClasses) continue;
        const auto choose = [this, sorting] {
            CurrentSorting() = sorting;
            OnSortingChanged.Fire();
            _activityManager->HideInformationBox();
            _activityManager->MarkHeroesAsDirty();
        };
        buttons.emplace_back("heroroster.sort." + Language::Lower(sorting), choose, sorting == CurrentSorting() ? ButtonStyle::Highlighted : ButtonStyle::Darkened);
    }
    _activityManager->ShowInformationBox("common.sortby", _sortButton->Transform(), VerticalPosition::Bottom, buttons);
}

}  // namespace morvik
