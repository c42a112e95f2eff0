/*
 * Lists, for the records in sample_records.h, the members that the JSON model code sees and the
 * marks on them. A table belongs to the MODEL or POLYMORPHIC_MODEL line of its type, so a member
 * added to a struct needs an entry here as well. Members marked Optional start as zero, false,
 * null or empty in the struct; those that start elsewhere, such as Hero's Level at 1 or Building's
 * Active at true, have no such mark.
 */
#include "bench/sample_records.h"

namespace morvik::sample {

MODEL_MEMBERS(Timer) = {
    MEMBER(StartTime),
    MEMBER(Duration, Optional),
};

MODEL_MEMBERS(Hero) = {
    MEMBER(Id),
    MEMBER(Level),
    MEMBER(AscensionLevel, Optional),
    MEMBER(SpecialLevel, Optional),
    MEMBER(UnlockedTalentNodeIds, Optional),
    MEMBER(PermanentCostumeBonusLevel, JsonKey("pcb"), Optional),
    MEMBER(Xp),
    MEMBER(ParentHeroOwnedId, JsonKey("p"), Optional),
};

// MappedBy names the member of the value that is also its key in the dictionary: a costume is a
// Hero, so "id" is Hero's Id. The string is spelled as the JSON key, with a small first letter,
// and has to follow when that member is renamed.
MODEL_MEMBERS(OwnedHero) = {
    MEMBER(Key),
    MEMBER(HeroDefinition),
    MEMBER(Costumes, JsonKey("c"), MappedBy("id"), Optional),
    MEMBER(ActiveHeroDefinitionId, JsonKey("a"), Optional),
    MEMBER(Favourite, Optional),
    MEMBER(ReceivedTime, IgnoreInHash),
};

MODEL_MEMBERS(Weapon) = {
    MEMBER(Id),
    MEMBER(Level),
    MEMBER(AscensionLevel),
};

MODEL_MEMBERS(OwnedWeapon) = {
    MEMBER(Key),
    MEMBER(WeaponDefinition),
};

MODEL_MEMBERS(Team) = {
    MEMBER(Name),
    MEMBER(HeroIds),
    MEMBER(WeaponIds),
    MEMBER(LeaderIndex, Optional),
};

// The tag comes from a virtual method and not from a field, so that a building read through a
// pointer to the base can be told apart by its class.
MODEL_MEMBERS(Building) = {
    MEMBER(Level),
    MEMBER(Slot),
    MEMBER(Active),
    MEMBER(LastCollectionTime),
    MEMBER(Action, JsonKey("buildingAction")),
    MEMBER(BuildingTimer),
    TYPE_TAG(TypeOfBuilding),
};

// These three add no fields to Building. A field added to one of them belongs in its own table, as
// with Forge below.
MODEL_MEMBERS(House) = {};
MODEL_MEMBERS(Farm) = {};
MODEL_MEMBERS(Mine) = {};

MODEL_MEMBERS(Forge) = {
    MEMBER(ActiveRecipeId, Optional),
    MEMBER(UnlockedRecipeIds),
    MEMBER(RecipeTimer),
};

MODEL_MEMBERS(Mission) = {
    MEMBER(Id),
    MEMBER(Kind),
    MEMBER(Progress),
    MEMBER(Target),
    MEMBER(RewardCollected, Optional),
    MEMBER(EndTime, Optional),
    MEMBER(RequiredElement, Optional),
};

MODEL_MEMBERS(LevelRecord) = {
    MEMBER(LevelId),
    MEMBER(Stars),
    MEMBER(TimesWon),
    MEMBER(BestTime, Optional),
};

MODEL_MEMBERS(EventState) = {
    MEMBER(EventId),    MEMBER(Score),  MEMBER(BestRank, Optional),
    MEMBER(Difficulty), MEMBER(Levels), MEMBER(ClaimedRewardIds),
};

MODEL_MEMBERS(BattleReport) = {
    MEMBER(OpponentName), MEMBER(Time), MEMBER(TrophyChange), MEMBER(Won, Optional), MEMBER(OpponentHeroIds),
};

// Items and Statistics have no MappedBy, since their values are plain numbers without a member
// that could repeat the key. The values of the other dictionaries hold their key themselves, so
// key and member must agree.
MODEL_MEMBERS(PlayerState) = {
    MEMBER(ConfigId),
    MEMBER(Time),
    MEMBER(StartTime),
    MEMBER(Random),
    MEMBER(Gold),
    MEMBER(Food),
    MEMBER(Iron),
    MEMBER(Recruits),
    MEMBER(Trophies, IgnoreInHash),
    MEMBER(Name, IgnoreInHash),
    MEMBER(AllianceId, Optional),
    MEMBER(Heroes, MappedBy("key")),
    MEMBER(Weapons, MappedBy("key")),
    MEMBER(Items),
    MEMBER(Buildings, MappedBy("slot")),
    MEMBER(Teams),
    MEMBER(Missions),
    MEMBER(Levels),
    MEMBER(Events, MappedBy("eventId")),
    MEMBER(Statistics),
    MEMBER(SeenTutorialIds),
    MEMBER(Reports),
};

MODEL_MEMBERS(HeroConfiguration) = {
    MEMBER(Id),
    MEMBER(ElementType, JsonKey("element")),
    MEMBER(ClassType),
    MEMBER(FamilyId),
    MEMBER(AttackPerAscension),
    MEMBER(DefensePerAscension),
    MEMBER(HealthPerAscension),
    MEMBER(ManaSpeedPerMil),
    MEMBER(AttackAnimationDelay),
    MEMBER(Rarity),
    MEMBER(SpecialId),
    MEMBER(Origin, Optional),
    MEMBER(IsTrainer),
    MEMBER(CanBeReceivedDate, Optional),
    MEMBER(FeaturedInUi, Optional),
    MEMBER(ParentHeroId, Optional),
    MEMBER(CostumeBonusesId, Optional),
    MEMBER(PassiveSkillIds, Optional),
};

MODEL_MEMBERS(Enemy) = {
    MEMBER(EnemyId), MEMBER(Level), MEMBER(Wave, Optional), MEMBER(Slot, Optional), MEMBER(HealthFactorPerMil),
};

MODEL_MEMBERS(Reward) = {
    MEMBER(EntityId),
    MEMBER(Amount),
    MEMBER(Weight, Optional),
};

MODEL_MEMBERS(LevelConfiguration) = {
    MEMBER(Id),      MEMBER(EnergyCost), MEMBER(Xp), MEMBER(BackgroundId), MEMBER(DialogueId, Optional),
    MEMBER(Enemies), MEMBER(Rewards),
};

MODEL_MEMBERS(BattleConfiguration) = {
    MEMBER(BoardColumns),           MEMBER(BoardRows),
    MEMBER(ComboDamageFactor),      MEMBER(Heroes, MappedBy("id")),
    MEMBER(Levels, MappedBy("id")), MEMBER(SpecialDescriptions),
};

}  // namespace morvik::sample
