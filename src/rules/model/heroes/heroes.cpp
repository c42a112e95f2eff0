/*
 * Keeps the owned heroes and gives access to them: creating, finding and removing them, along with
 * the favorites and teams that refer to them. Init has to run first, because configuration, ids,
 * missions and the change record are reached through the progress it stores. New heroes pass
 * through Store, which assigns the owned id and informs the missions; the public ways of adding
 * differ in the definition they build and the event they record. Removal runs the other way and
 * clears the references to a hero before the affected teams are recorded.
 */
#include "rules/model/heroes/heroes.h"

#include <limits>
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/common/math_utils.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/events/events_configuration.h"
#include "rules/missions/mission_events.h"
#include "rules/missions/missions_state.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

constexpr int32_t FreeSlotsAfterDonation = 5;

// At every fork the first way, as far as the rarity allows.
TalentNodeIds FirstWayThroughTree(const HeroClassConfiguration& classes, int32_t rarity) {
    TalentNodeIds nodeIds;
    const TalentTreeNodeConfiguration* node = classes.TalentTree.empty() ? nullptr : &classes.GetNode(0);
    while (node && rarity >= node->HeroRarityRequired) {
        // Siblings exclude each other, and IsValidTree rejects a set with both, so a node is left
        // out if its sibling is already in.
        if (!nodeIds.Contains(node->SiblingNode)) nodeIds.Add(node->Id);
        node = node->ChildNodes.empty() ? nullptr : &classes.GetNode(node->ChildNodes.front());
    }
    return nodeIds;
}

// The ascension is set first because the highest level depends on it. Special level and talents
// are left as they are.
void GrowToHighestLevel(HeroDefinition& hero, int32_t rarity, const CharacterLevelUpConfiguration& levelUp) {
    hero.AscensionLevel = levelUp.MaxAscensionLevel(rarity);
    hero.Level = levelUp.GetConfig(rarity, hero.AscensionLevel).MaxLevel;
}

}  // namespace

MODEL_MEMBERS(Heroes) = {
    MEMBER(OwnedIdToHeroDefinitions),
    MEMBER(FavoriteHeroes),
    MEMBER(Teams),
    MEMBER(DefenseTeamIndex),
    MEMBER(DefenseTeamPower),
    MEMBER(MainTeamsCount),
    MEMBER(Best5HeroPowers, IgnoreInHash),
    MEMBER(BestHeroPowers, IgnoreInHash),
};

// The progress pointer is not among the model members above, so it has to be set here for a loaded
// state as well as for a new one.
void Heroes::Init(GameProgress& progress, bool firstTime) {
    _progress = &progress;
    if (firstTime) CreateFirstTeam();
}

// The war score needs the weapons: it follows when the first of them is added.
void Heroes::CreateFirstTeam() {
    TeamDefinition team;
    for (const char* heroId : {InitialBlueHero, InitialRedHero, InitialGreenHero, "mi6_agent", "futuristic_agent"}) {
        // Team members refer to heroes by the owned id that Store generates, not by the configured
        // hero id.
        team.TeamMembers.emplace_back().OwnedHeroId = Store(HeroDefinition::BasicHeroWithId(heroId)).Key;
    }
    MainTeamsCount = InitialMainTeamsCount;
    StoreTeam(GetMainTeamId(0), team);
    RecordTeamChanges({GetMainTeamId(0)}, true);
}

const LogicConfiguration& Heroes::Config() const { return *Present(_progress).Config; }

bool Heroes::CostumesEnabled() const { return Config().Events->RecurringCostumeEventsEnabled; }

const HeroConfiguration& Heroes::ConfigurationOf(const HeroDefinition& definition) const {
    return Config().Battle->GetHeroConfig(definition.Id);
}

const KeyHeroDefinitionPair& Heroes::GetOwnedHero(const std::string& ownedHeroId) const {
    return *GLH::Resolve(ownedHeroId, OwnedIdToHeroDefinitions);
}

KeyHeroDefinitionPair& Heroes::OwnedHero(const std::string& ownedHeroId) {
    return *GLH::Resolve(ownedHeroId, OwnedIdToHeroDefinitions);
}

const HeroDefinition& Heroes::Definition(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) const {
    const KeyHeroDefinitionPair& hero = GetOwnedHero(ownedHeroId);
    // While costumes are disabled, a costume id is ignored and the hero itself is returned, so an
    // upgrade meant for a costume would act on the hero.
    return costumeId && CostumesEnabled() ? hero.GetHeroDefinition(costumeId) : hero.HeroDefinition;
}

HeroDefinition& Heroes::Definition(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
    // The cast to const selects the other overload; without it the method would call itself.
    return const_cast<HeroDefinition&>(std::as_const(*this).Definition(ownedHeroId, costumeId));
}

const HeroDefinition* Heroes::GetOwnedHeroDefinition(const std::string& ownedHeroId,
                                                     const OptionalCostumeId& costumeId) const {
    // An empty id yields null here, whereas Definition would look it up.
    return ownedHeroId.empty() ? nullptr : &Definition(ownedHeroId, costumeId);
}

bool Heroes::CanGetNewHeroes() const {
    // A roster filled exactly to the cap has no room left. AddHero does not ask this itself, so
    // the limit is up to its callers.
    return OwnedIdToHeroDefinitions.Count() < Present(_progress).Progression->HeroRosterCap();
}

std::vector<std::string> Heroes::GetRemovableHeroes(const std::string& heroDefinitionId, int32_t amount) const {
    std::vector<std::string> ownedIds;
    for (const auto& [ownedId, owned] : OwnedIdToHeroDefinitions) {
        const HeroDefinition& hero = owned->HeroDefinition;
        if (hero.Id != heroDefinitionId) continue;
        // Heroes that had something put into them are spared. Trainers are exempt from this,
        // because AddHero raises them to their highest level from the start.
        if (!ConfigurationOf(hero).IsTrainer && (hero.Level > 1 || hero.AscensionLevel > 1)) continue;
        ownedIds.push_back(ownedId);
        // Ends the search early; with too few matches the list is shorter than the amount asked
        // for.
        if (std::ssize(ownedIds) >= amount) break;
    }
    return ownedIds;
}

HeroDefinition Heroes::GetFullyUpgradedHeroDefinition(const LogicConfiguration& config, const std::string& heroConfigId,
                                                      int64_t time, bool maxTalents, bool maxCostumeBonus) {
    const BattleConfiguration& battle = *config.Battle;
    const HeroConfiguration& hero = *battle.Heroes.Item(heroConfigId);
    HeroDefinition definition = HeroDefinition::BasicHeroWithId(heroConfigId);
    GrowToHighestLevel(definition, hero.Rarity, *config.CharacterLevelUp);
    definition.SpecialLevel = config.CharacterLevelUp->MaxSpecialLevelAtMaxAscension(hero.Rarity);
    if (maxTalents && hero.ClassType != HeroClassType::None) {
        definition.UnlockedTalentNodeIds = FirstWayThroughTree(*config.HeroClass, hero.Rarity);
    }
    if (maxCostumeBonus) {
        int32_t bonusLevel = config.Costumes->GetMaxCostumeBonusLevel(hero.Rarity, hero.GetCostumeBonusesId(battle));
        // With a time given, the bonus is limited by the costumes available then: two costumes of
        // a hero of rarity 5 allow at most 10. A time of 0 skips this limit.
        if (time > 0) {
            const auto costumes = static_cast<int32_t>(battle.GetAvailableCostumeIds(heroConfigId, time).size());
            bonusLevel = MathUtils::Clamp(bonusLevel, 0, costumes * hero.Rarity);
        }
        definition.PermanentCostumeBonusLevel = bonusLevel;
    }
    return definition;
}

// The returned reference outlives the local pointer because the map shares ownership of the pair.
// It is the stored hero, so callers can still change it.
KeyHeroDefinitionPair& Heroes::Store(HeroDefinition definition) {
    const auto hero = std::make_shared<KeyHeroDefinitionPair>();
    hero->Key = Present(_progress).GenerateUniqueId();
    hero->HeroDefinition = std::move(definition);
    _vacantHeroPlaces.Add(OwnedIdToHeroDefinitions, hero->Key, hero);
    _progress->Missions->ProcessEvent(HeroUpdatedMissionEvent(hero->Key, -1, -1));
    return *hero;
}

std::string Heroes::AddHero(const std::string& heroConfigId, const std::optional<HeroSource>& source, bool recordChange,
                            bool fullyUpgraded) {
    const HeroConfiguration& configuration = Config().Battle->GetHeroConfig(heroConfigId);
    GLH::AssertWithContext(!configuration.IsCostume(), "Costume " + heroConfigId + " cannot be added as a Hero." +
                                                           (source ? " HeroSource: HeroSource" : ""));
    KeyHeroDefinitionPair& hero =
        Store(fullyUpgraded ? GetFullyUpgradedHeroDefinition(Config(), heroConfigId, _progress->Time, false, false)
                            : HeroDefinition::BasicHeroWithId(heroConfigId));
    // Only now, so that missions do not take a trainer for a hero that was trained.
    if (configuration.IsTrainer)
        GrowToHighestLevel(hero.HeroDefinition, configuration.Rarity, *Config().CharacterLevelUp);
    // Recorded after a trainer has grown, so that the event carries the final definition; the
    // mission event in Store saw it ungrown.
    if (recordChange) _progress->RecordChange(HeroAddedEvent(hero.HeroDefinition, hero.Key, source));
    UpdateWarScore();
    return hero.Key;
}

void Heroes::AddTutorialHero(const std::string& heroConfigId, int32_t initialLevel) {
    HeroDefinition definition = HeroDefinition::BasicHeroWithId(heroConfigId);
    definition.Level = initialLevel;
    // Hands over a copy, as the event below still needs the definition.
    Store(definition);
    _progress->RecordChange(HeroAddedEvent(definition));
}

void Heroes::AddTestingHero(const std::string& heroConfigId, bool maxPromote, bool maxTalents, bool withCostumes) {
    // Either flag gives the highest levels; maxTalents adds the talents, so asking for talents
    // alone promotes the hero too.
    const bool upgraded = maxPromote || maxTalents;
    const auto make = [&](const std::string& id) {
        return upgraded ? GetFullyUpgradedHeroDefinition(Config(), id, _progress->Time, maxTalents, false)
                        : HeroDefinition::BasicHeroWithId(id);
    };
    KeyHeroDefinitionPair& hero = Store(make(heroConfigId));
    _progress->RecordChange(HeroAddedEvent(hero.HeroDefinition));
    if (!withCostumes) return;
    for (const ItemConfiguration* item : Config().Inventory->GetItems(ItemType::Costume, 0, false)) {
        const CostumeItemConfiguration& costume = Present(item->As<CostumeItemConfiguration>());
        if (costume.ParentHeroId != heroConfigId) continue;
        // The item comes with the costume, matching the rule in ValidateSacrifice that one item of
        // each costume remains.
        _progress->AddItem(costume.Id, 1);
        AttachCostume(hero, make(costume.CostumeId), upgraded);
    }
}

void Heroes::DonateAllHeroes(bool maxPromote, bool maxTalents, bool withCostumes, bool inDevelopment) {
    const BattleConfiguration& battle = *Config().Battle;
    // In development the latest possible time is used in place of the current one.
    const int64_t time = inDevelopment ? std::numeric_limits<int64_t>::max() : _progress->Time;
    for (const auto& [heroId, hero] : battle.GetCurrentHeroes(time)) {
        // Costumes are skipped because AddTestingHero attaches them to their parent hero when
        // asked to.
        if (!hero->IsCostume()) AddTestingHero(heroId, maxPromote, maxTalents, withCostumes);
    }
    ProgressionState& progression = *_progress->Progression;
    // With 120 heroes and a cap of 100 the expansion is 120 - 100 + 5 = 25.
    progression.ExpandHeroRosterCap(OwnedIdToHeroDefinitions.Count() - progression.HeroRosterCap() +
                                    FreeSlotsAfterDonation);
}

void Heroes::RemoveHeroes(const std::vector<std::string>& ownedIds) {
    // The teams must be found while they still contain the heroes. They are recorded once at the
    // end, so a team that loses several heroes is not reported for each.
    const OrderedSet<std::string> teamIds = GetTeamsUsingOwnedIds(ownedIds);
    for (const std::string& ownedId : ownedIds) {
        // Copies the definition before the hero leaves the map, where it could no longer be looked
        // up.
        HeroRemovedEvent removed(Definition(ownedId), ownedId);
        _vacantHeroPlaces.Remove(OwnedIdToHeroDefinitions, ownedId);
        RemoveOwnedIdFromTeams(ownedId, teamIds);
        FavoriteHeroes.Remove(ownedId);
        _progress->RecordChange(std::move(removed));
    }
    RecordTeamChanges(teamIds, false);
}

void Heroes::ChangeHeroFavoriteStatus(const std::string& ownedHeroId, bool isFavorite) {
    if (isFavorite) {
        FavoriteHeroes.Add(ownedHeroId);
    } else {
        FavoriteHeroes.Remove(ownedHeroId);
    }
}

void Heroes::RecordTeamsUsing(const std::string& ownedHeroId) {
    RecordTeamChanges(GetTeamsUsingOwnedIds({ownedHeroId}), false);
}

}  // namespace morvik
