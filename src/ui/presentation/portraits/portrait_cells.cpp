/*
 * Binds grid cells to the portraits of heroes and weapons. A cell keeps a shared pointer to its
 * configuration, and Refresh pushes everything in it into the portrait on the same object: tap
 * actions, marks and the definition to draw. Refresh can be repeated after the configuration has
 * changed, but needs SetConfiguration to have come first. The static helpers work out team numbers
 * and use no cell.
 */
#include "ui/presentation/portraits/portrait_cells.h"

#include "client/runtime/inject.h"

namespace morvik {

COMPONENT_FIELDS(HeroGridItem) = {};
COMPONENT_FIELDS(WeaponsGridItem) = {};

// The original hero wins over an override, and an override wins over the active definition, which
// may be a costume.
const HeroDefinition& HeroGridItemConfig::ShownDefinition() const {
    if (ShowsOriginalHeroRegardlessOfEquippedCostume) return OwnedHeroInfo.HeroDefinition;
    return HeroDefinitionOverride ? *HeroDefinitionOverride : OwnedHeroInfo.ActiveHeroDefinition();
}

void HeroGridItem::SetConfiguration(const std::shared_ptr<HeroGridItemConfig>& config) {
    _config = config;
    Refresh();
}

void HeroGridItem::Refresh() {
    HeroPortrait* portrait = Owner().Get<HeroPortrait>();
    // An empty slot has no portrait, so there is nothing to fill in.
    if (!portrait) return;
    const HeroDefinition& hero = _config->ShownDefinition();
    const OptionalCostumeId costumeId = hero.IsCostume() ? OptionalCostumeId(hero.Id) : std::nullopt;
    const auto report = [&](const HeroGridItemConfig::Tap& tap) {
        // Captures copies of the action, id and costume, so a tap does not depend on _config or on
        // locals of this call. An unset action is simply ignored.
        return [tap, id = _config->OwnedHeroId, costumeId] {
            if (tap) tap(id, costumeId);
        };
    };
    portrait->OnClick = report(_config->OnClick);
    portrait->OnInfoButtonClick = report(_config->OnInfoButtonClick);
    portrait->InScrollableList = true;

    // Copies only the marks part of the configuration, so the change on the next line stays out of
    // the shared object.
    HeroPortraitMarks marks = *_config;
    marks.ShowLevelUpIndicators = marks.Size == HeroPortraitSize::Normal;
    portrait->SetValues(hero, _config->OwnedHeroId, costumeId, std::move(marks));
    // The frame for a chosen hero is withheld when the hero is not allowed, even if it is
    // highlighted.
    portrait->Part("Chosen").SetActive(_config->IsHighlighted && !_config->NotAllowed);
}

std::vector<int32_t> HeroGridItem::GetHeroTeams(const std::vector<TeamDefinition>& teams, const std::string& heroId) {
    std::vector<int32_t> numbers;
    for (size_t i = 0; i < teams.size(); i++) {
        // The position counts every team, empty ones too: a hero in the first and third of three
        // teams gives 1 and 3, even if the second is empty.
        if (teams[i].HasHero(heroId)) numbers.push_back(i + 1);
    }
    return numbers;
}

void WeaponsGridItem::SetConfiguration(const std::shared_ptr<WeaponsGridItemConfig>& config) {
    _config = config;
    Refresh();
}

void WeaponsGridItem::Refresh() {
    WeaponPortrait* portrait = Owner().Get<WeaponPortrait>();
    if (!portrait) return;
    const auto report = [&](const auto& tap) {
        return [tap, id = _config->OwnedWeaponId] {
            if (tap) tap(id);
        };
    };
    portrait->OnClick = report(_config->OnClick);
    portrait->OnInfoButtonClick = report(_config->OnInfoButtonClick);
    portrait->InScrollableList = true;
    portrait->SetValues(_config->Definition, _config->OwnedWeaponId, *_config);
    portrait->Part("Chosen").SetActive(_config->IsHighlighted && !_config->NotAllowed);
}

bool WeaponsGridItem::IsInUse(const std::vector<TeamDefinition>& teams, const std::string& ownedWeaponId) {
    return !GetWeaponTeams(teams, ownedWeaponId).empty();
}

std::vector<int32_t> WeaponsGridItem::GetWeaponTeams(const std::vector<TeamDefinition>& teams,
                                                     const std::string& ownedWeaponId) {
    std::vector<int32_t> numbers;
    int32_t number = 0;
    for (const TeamDefinition& team : teams) {
        // Skipped before counting, so the later teams move up: with an empty second team, a weapon
        // in the first and third gives 1 and 2.
        if (team.IsEmpty()) continue;
        number++;
        if (team.HasWeapon(ownedWeaponId)) numbers.push_back(number);
    }
    return numbers;
}

}  // namespace morvik
