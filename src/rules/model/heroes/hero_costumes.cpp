/*
 * Manages the costumes of owned heroes: lists them, attaches new ones and changes which one is
 * worn. An attached costume is a hero definition of its own, kept with its hero under the
 * costume's configuration id and pointing back to him by his owned key. The two player operations
 * first assert that their check answers Ok, then change the state and record events. A change of
 * costume passes through the hero's teams before it reaches the hero himself, and that order
 * matters.
 */
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/hero_operations.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/item_data.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/level/progression_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/state/game_progress.h"

namespace morvik {

namespace {

// A slot names no costume by none, never by the empty text.
OptionalCostumeId SlotCostumeId(const OptionalCostumeId& costumeId) {
    return costumeId && !costumeId->empty() ? costumeId : std::nullopt;
}

}  // namespace

// Asks the inventory by configuration id, so two owned copies of the same hero get the same
// answer, whether or not a costume is attached to either.
OrderedSet<std::string> Heroes::OwnedCostumesForHero(const std::string& ownedHeroId) const {
    if (ownedHeroId.empty()) return {};
    return Present(_progress).Inventory->GetOwnedCostumesForHeroId(Definition(ownedHeroId).Id);
}

bool Heroes::HasCostumesForHero(const std::string& ownedHeroId) const {
    return !OwnedCostumesForHero(ownedHeroId).Empty();
}

// Keeps the order of the given heroes and sorts only within each hero. Costumes of one hero differ
// in id, so the id settles their order. An owned id given twice lists its costumes twice.
std::vector<HeroDefinition> Heroes::GetCostumesForHeroes(const std::vector<std::string>& ownedHeroIds) const {
    std::vector<HeroDefinition> all;
    for (const std::string& ownedId : ownedHeroIds) {
        const KeyHeroDefinitionPair& hero = GetOwnedHero(ownedId);
        if (!hero.Costumes) continue;
        std::vector<HeroDefinition> costumes = hero.Costumes->Values().ToList();
        ListUtils::Sort(costumes, [](const auto& a, const auto& b) { return a.Compare(b); });
        all.insert(all.end(), costumes.begin(), costumes.end());
    }
    return all;
}

void Heroes::UpdateCostumeBonusLevel(const std::string& ownedHeroId, int32_t bonusLevelsToAdd) {
    KeyHeroDefinitionPair& hero = OwnedHero(ownedHeroId);
    hero.HeroDefinition.PermanentCostumeBonusLevel += bonusLevelsToAdd;
    for (HeroDefinition* costume : hero.CostumeDefinitions()) {
        // Takes over the hero's total instead of adding to the costume's own, so a costume that
        // lags behind catches up. With the hero at 2 and 3 levels to add, both a costume at 2 and
        // a new one at 0 end at 5.
        costume->PermanentCostumeBonusLevel = hero.HeroDefinition.PermanentCostumeBonusLevel;
    }
}

void Heroes::AttachCostume(KeyHeroDefinitionPair& hero, const HeroDefinition& costume, bool fullyUpgraded) {
    if (!hero.Costumes) hero.Costumes.emplace();
    hero.Costumes->SetItem(costume.Id, costume);
    // The changes below must go to the stored entry, as the costume passed in is only the source.
    HeroDefinition& attached = hero.Costumes->Item(costume.Id);
    attached.ParentHeroOwnedId = hero.Key;
    if (fullyUpgraded) {
        // The costume must already be attached here, or it would miss the new bonus level. A hero
        // at 1 who gets a costume of ascension level 3 ends at 4, and so do his costumes.
        UpdateCostumeBonusLevel(hero.Key, attached.AscensionLevel);
        attached.UnlockedTalentNodeIds = hero.HeroDefinition.UnlockedTalentNodeIds;
    }
    // Recorded last, so that the event is built from the entry with its wearer, bonus level and
    // talents filled in.
    _progress->RecordChange(HeroCostumeAddedEvent(attached, hero.Key));
}

void Heroes::AddCostume(const std::string& ownedHeroId, const std::string& costumeId, bool fullyUpgradedHeroes) {
    // Does nothing at all while costumes are disabled, without an error to the caller.
    if (!CostumesEnabled()) return;
    const HeroDefinition costume =
        fullyUpgradedHeroes ? GetFullyUpgradedHeroDefinition(Config(), costumeId, _progress->Time, true, false)
                            : HeroDefinition::BasicHeroWithId(costumeId);
    KeyHeroDefinitionPair& hero = OwnedHero(ownedHeroId);
    // Attaching sets the entry under this id, so a second time would replace a costume that may
    // have grown.
    GLH::AssertWithContext(!hero.Costumes || !hero.Costumes->ContainsKey(costumeId),
                           "Costume " + costumeId + " already attached to hero " + ownedHeroId);
    AttachCostume(hero, costume, fullyUpgradedHeroes);
}

// The first costume item with this id decides the answer. Disabled is therefore reported only for
// a costume that is owned and fits the hero; without a matching item the answer is
// CostumeNotOwned.
OperationResult Heroes::CanCreateCostume(const std::string& ownedHeroId, const OptionalCostumeId& costumeId) const {
    const KeyHeroDefinitionPair& hero = GetOwnedHero(ownedHeroId);
    if (hero.HasCostume(costumeId)) return OperationResult::CostumeAlreadyExists;
    for (const auto& stack : _progress->Inventory->GetItems(ItemType::Costume)) {
        const CostumeItemConfiguration& item = Present(stack->Config->As<CostumeItemConfiguration>());
        if (item.CostumeId != costumeId) continue;
        if (item.ParentHeroId != hero.HeroDefinition.Id) return OperationResult::CostumeNotForHero;
        return CostumesEnabled() ? OperationResult::Ok : OperationResult::Disabled;
    }
    return OperationResult::CostumeNotOwned;
}

// A refusal ends in the assertion, not in a returned result. The new costume starts at level 1.
OperationResult Heroes::CreateHeroCostume(const CreateCostumeOperation& operation) {
    GLH::AssertEqual(CanCreateCostume(operation.OwnedHeroId, operation.CostumeId), OperationResult::Ok);
    AddCostume(operation.OwnedHeroId, operation.CostumeId, false);
    return OperationResult::Ok;
}

OperationResult Heroes::CanChangeActiveCostume(const std::string& ownedHeroId,
                                               const OptionalCostumeId& costumeId) const {
    if (!GetOwnedHero(ownedHeroId).HasCostume(costumeId)) return OperationResult::CostumeDoesNotExist;
    if (!IsHeroInWarDefense(ownedHeroId)) return OperationResult::Ok;
    // The change is tried on a copy of the team, so a refusal leaves the real one untouched.
    TeamDefinition defense = GetAllianceWarDefenseTeam();
    for (TeamMemberDefinition& member : defense.TeamMembers) {
        if (member.OwnedHeroId == ownedHeroId) member.ActiveHeroDefinitionId = SlotCostumeId(costumeId);
    }
    if (!IsVersionSafe(defense)) return OperationResult::NotVersionSafeTeam;
    // The costume may change what the team costs, so the limit is checked again, except under
    // house rules.
    return Config().HouseRules ? OperationResult::Ok : CheckTeamCost(defense);
}

// The team of the hex map changes only at a campsite, and on the monster island no other does. A running tournament
// keeps its defenders as they were registered.
bool Heroes::FollowsCostumeChange(const std::string& teamId, const ChangeActiveCostumeOperation& operation) const {
    if (teamId == HexMapAttackTeamId) return operation.IsHexMapCampsite;
    if (operation.IsHexMapCampsite && operation.IsMonsterIsland) return false;
    if (!teamId.ends_with(PvpEventDefenseSuffix)) return true;
    const PvpEventState& tournament = *_progress->PvpEvents;
    // Only the defense team that matches the running tournament's rarity and element requirements
    // is held back, and only if the hero is registered in it. Defense teams for other requirements
    // follow the change.
    return !tournament.IsHeroInActiveTournamentDefenseTeam(operation.OwnedHeroId) ||
           teamId != GetPvpEventDefenseTeamId(tournament.RarityRequirementsId(), tournament.ElementRequirementsId());
}

// A costume whose class a class quest does not admit takes the hero out of that team. Other servers look at him before
// he has changed.
void Heroes::WearInTeam(const std::string& teamId, const std::string& ownedHeroId, const OptionalCostumeId& costumeId) {
    // The team id doubles as the key of the class group.
    const std::shared_ptr<HeroClassGroup> classes = GLH::Lookup(Config().HeroClass->ClassGroups, teamId);
    const HeroDefinition& judged =
        Config().HouseRules ? Definition(ownedHeroId, costumeId) : GetOwnedHero(ownedHeroId).ActiveHeroDefinition();
    const bool allowed = IsHeroAllowed(judged.Id, nullptr, nullptr, classes.get(), false);
    for (TeamMemberDefinition& member : Teams.Item(teamId).TeamMembers) {
        if (member.OwnedHeroId != ownedHeroId) continue;
        member.ActiveHeroDefinitionId = SlotCostumeId(costumeId);
        if (!allowed) member.Remove();
    }
}

OperationResult Heroes::ChangeActiveCostume(const ChangeActiveCostumeOperation& operation) {
    const std::string& ownedId = operation.OwnedHeroId;
    GLH::AssertEqual(CanChangeActiveCostume(ownedId, operation.CostumeId), OperationResult::Ok);
    // Chosen before anything changes, since a hero taken out of a team could no longer be found
    // there. The same list later says which teams to report.
    const OrderedSet<std::string> teamIds =
        GLH::Where(GetTeamsUsingOwnedIds({ownedId}),
                   [&](const std::string& teamId) { return FollowsCostumeChange(teamId, operation); });
    // Must come before the hero's own change below: without house rules, WearInTeam() judges him
    // by the costume he still wears.
    for (const std::string& teamId : teamIds) WearInTeam(teamId, ownedId, operation.CostumeId);
    // On the monster island only the team slots change, and the hero keeps his own active costume.
    if (!operation.IsMonsterIsland) OwnedHero(ownedId).SetActiveHeroDefinitionId(operation.CostumeId);
    _progress->RecordChange(ActiveCostumeChangedEvent(ownedId, operation.CostumeId));
    RecordTeamChanges(teamIds, false);
    return OperationResult::Ok;
}

}  // namespace morvik
