#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "core/collections/indexed_dictionary.h"
#include "core/json/owned.h"
#include "core/random/deterministic_random.h"
#include "rules/battle/board/combat/combat_terms.h"
#include "rules/battle/board/records/step_records.h"
#include "rules/battle/board/records/use_special_info.h"
#include "rules/battle/board/tiles/board.h"
#include "rules/map/level_id.h"

namespace morvik {

class BattleAction;
class BattleConfiguration;
class BattleData;
class BattleItemConfiguration;
class BattleResult;
class BattleTelemetry;
class BombsPropertyConfiguration;
class DamageMinionEffectInstance;
class EnemyConfiguration;
class EnemyDefinition;
class EnemyPositionInFormation;
class HeroConfiguration;
class IBattleTransitionHandler;
class ItemData;
class LevelConfiguration;
class LevelPropertyConfiguration;
class LogicConfiguration;
class MinionEffectInstance;
class MinionInstance;
class StatusEffectOverTimeLevelPropertyConfiguration;
class TeamData;
class WeaponAttackInfo;
class WeaponAttackTargetInfo;
enum class LevelPropertyType : int32_t;
enum class MinionEffectTrigger : int32_t;
enum class StatusEffectType : int32_t;

using BattleItems = IndexedDictionary<std::string, std::shared_ptr<ItemData>>;

// The rules of one battle. It takes one player action at a time, resolves the whole turn that follows within the call,
// and tells its handler every visible step. Client and server reach the same end from the same seed and actions: the
// order of the steps, their rounding and the number of draws are all part of the result. Const methods draw nothing.
//
// A mode derives from it. It is constructed, then set up by its own Init, which calls the one here first and then makes
// the waves and items. The battle owns every character that ever stood in it and must outlive the records it gave out.
// Every failure is an exception, after which the battle is of no further use.
class BattleLogic {
public:
    static constexpr int32_t Columns = Board::Columns;
    static constexpr int32_t Rows = Board::Rows;
    static constexpr int32_t TotalElements = Board::TotalElements;
    static constexpr int32_t NoTargetIndex = -1;

    BattleLogic(const BattleLogic&) = delete;
    BattleLogic& operator=(const BattleLogic&) = delete;
    virtual ~BattleLogic();

    // ======== what a mode answers ========

    virtual BattleType TypeOfBattle() const = 0;
    virtual std::shared_ptr<BattleResult> GetBattleResult() const = 0;
    virtual const LevelConfiguration& GetLevelConfiguration(const LevelId& levelId) const = 0;
    virtual int32_t CurrentDamageMultiplierPerMil() const { return 1000; }
    virtual int32_t TotalHordeEnemiesCount() const;  // -1 without a horde

    // ======== driving the battle ========

    // The handler is not owned; none hears nothing, as at first.
    void SetBattleTransitionHandler(IBattleTransitionHandler* handler);
    void SendInitializeBattleEvents() const;
    void SendFailedSwitchEvent(Position p1, Position p2) const;

    // Fails instead of answering for a kind of action that this kind of battle never allows.
    BattleActionResultCode CanPerformAction(const BattleAction& playerAction) const;
    // Fails, with nothing changed, unless the check answers Ok.
    BattleActionResultCode PerformAction(const BattleAction& playerAction);
    // The enemies' part of a turn without a move of the player.
    void SkipTurn();

    // Applies the actions unheard; the handler is gone afterwards. A failure carries the status text.
    std::shared_ptr<BattleResult> Replay(const std::vector<std::shared_ptr<BattleAction>>& playerActions, bool debug);
    void ReplayAction(const BattleAction& playerAction);

    // The action (may be none) and the board; verbose adds the generator and every character.
    std::string GetDebugStatus(const BattleAction* battleAction, bool verbose) const;
    static const char* GetElementCode(ElementType v);
    static const char* GetSpecialCode(SpecialElementType v);  // one character, in UTF-8

    // ======== how it stands ========

    IRandom& Random;
    HeroList HeroInstances;  // in team order
    std::vector<EnemyList> EnemyWaves;
    EnemyList ReplacedEnemies;  // those whose slots newcomers of a horde have taken
    IndexedDictionary<CharacterInstance*, CharacterInstance*> CharacterReplacementsToOriginalCharacters;
    IndexedDictionary<LevelPropertyType, const LevelPropertyConfiguration*> LevelProperties;
    BattleItems Items;  // the battle's own copy
    CharacterSpecialInstance* CurrentEventSpecial = nullptr;
    std::optional<std::vector<ElementType>> CurrentCodeElements;  // only in levels that have them
    Owned<BattleTelemetry> Telemetry;

    int32_t CurrentWave = 0;  // from 1
    int32_t CurrentTurn = 0;  // enemies' turns played
    int32_t TurnCountForCurrentWave = 0;
    int32_t EnemiesKilledCount = 0;
    int32_t HeroesRevivedTimes = 0;
    int32_t HighestCombo = 0;
    int32_t FoodReward = 0;  // of the enemies defeated so far
    int32_t IronReward = 0;
    bool AttackHeroesWithHigherHealth = false;
    ElementType OpposingEventElementType = ElementType::None;
    bool LogDetails = false;

    const LogicConfiguration& Config() const { return *_config; }
    const BattleConfiguration& BattleConfig() const { return _battleConfig; }
    bool HouseRules() const;  // as the rules say under which the battle is fought
    const std::optional<LevelId>& CurrentLevelId() const { return _levelId; }

    const HeroList& CurrentHeroes() const { return HeroInstances; }
    // The dead included; empty while the waves are still being made.
    const EnemyList& CurrentWaveEnemies() const;
    const EnemyList& CurrentEnemies() const { return CurrentWaveEnemies(); }
    EnemyList CurrentAliveEnemies() const;
    // By the character's Index, which in a wave with an empty slot is not its place in the list; none when nobody has
    // it.
    HeroInstance* GetHeroInstance(int32_t positionIndex) const;
    EnemyInstance* GetEnemyInstance(int32_t positionIndex) const;
    CharacterInstance* GetCharacter(bool isEnemy, int32_t positionIndex) const;

    int32_t TotalWaves() const { return static_cast<int32_t>(EnemyWaves.size()); }
    int32_t TurnsLeft() const { return _currentMaxTurns - CurrentTurn; }
    int32_t TurnsOfRevive() const;  // that it would add
    bool OutOfTurns() const { return _currentMaxTurns >= 1 && CurrentTurn >= _currentMaxTurns; }
    bool IsBattleFinished() const { return !AreHeroesAlive() || !EnemiesAliveAnywhere() || OutOfTurns(); }
    // A ghost counts as alive in these, and so does a horde that is still to come.
    bool AreHeroesAlive() const;
    bool EnemiesAliveInCurrentWave() const;
    bool EnemiesAliveAnywhere() const { return CurrentWave < TotalWaves() || EnemiesAliveInCurrentWave(); }
    int32_t EnemiesAliveInCurrentWaveCount() const;
    int32_t TotalEnemiesAliveCount() const;
    int32_t AliveHeroCount() const;  // without ghosts
    bool IsAlmostVictory() const;

    // The level's property of a kind, or none. T is the class of that kind.
    template <class T = LevelPropertyConfiguration>
    const T* FindLevelProperty(LevelPropertyType kind) const {
        const LevelPropertyConfiguration* const* property = LevelProperties.TryGetValue(kind);
        return property ? static_cast<const T*>(*property) : nullptr;
    }
    template <class T>
    const T* FindLevelProperty() const {
        return FindLevelProperty<T>(T::Type);
    }
    bool LevelHasNoHealOrRevive() const;
    LevelPropertyType CurrentBombLevelPropertyType() const;

    int32_t CurrentEventSpecialMana() const { return _currentEventSpecialMana; }
    bool CanCastEventSpecial() const;
    // The colour collected most often, and how often; None unless some colour came twice.
    ElementType GetActiveCodeElement(int32_t& maxElementCount) const;

    const ElementData& GetElement(Position position) const { return _board[position].Element; }
    int32_t GetTileCount(ElementType tileColor) const { return _board.GetTileCount(tileColor); }
    // A switch that makes a match, if possible one that hits an enemy. Pass a generator that is not the battle's.
    bool FindValidMove(Position& position1, Position& position2, IRandom& random) const;

    // ======== for the rules of characters, effects and specials ========

    int32_t GetNewSpecialActionIndex() { return ++_specialActionIndex; }
    int32_t GetNewMinionInstanceId() { return ++_minionInstanceId; }

    // Keeps the object until the battle ends.
    template <class T>
    T& Own(std::shared_ptr<T> object) {
        T& kept = Present(object);
        _owned.push_back(std::move(object));
        return kept;
    }
    template <class T, class... Arguments>
    T& Make(Arguments&&... arguments) {
        return Own(std::make_shared<T>(std::forward<Arguments>(arguments)...));
    }

    // ---- chance: an empty list is a failure ----

    // Draws nothing for a single item.
    template <class List>
    static auto Pick(const List& items, IRandom& random) {
        const auto count = static_cast<int32_t>(items.size());
        return At(items, count <= 1 ? 0 : random.NextInt(count));
    }
    template <class List>
    auto Pick(const List& items) {
        return Pick(items, Random);
    }
    // Draws for a single item too.
    template <class T>
    T PickAndRemove(std::vector<T>& items) {
        const int32_t index = Random.NextInt(static_cast<int32_t>(items.size()));
        T item = std::move(At(items, index));
        items.erase(items.begin() + index);
        return item;
    }
    // Different ones, as many as there are at most; one draw for each.
    template <class T>
    std::vector<T> PickAmount(std::vector<T> items, int32_t amount) {
        std::vector<T> taken;
        while (std::ssize(taken) < amount && !items.empty()) taken.push_back(PickAndRemove(items));
        return taken;
    }

    // ---- damage. A blow is: miss roll, GetDamage, ApplyDamageModifiers, ApplyDamageInvulnerabilitiesIfNeeded, the
    // character's Hit, ApplyLifestealIfNeeded, HitAttackersBackIfNeeded. ----

    int32_t GetDamage(int32_t attack, int32_t defense, const DamageTerms& terms = {});  // one draw
    // The same with another generator, for estimates that must leave the battle as it is.
    int32_t GetDamage(int32_t attack, int32_t defense, const DamageTerms& terms, IRandom& random) const;
    ModifiedDamage ApplyDamageModifiers(CharacterInstance& defender, Attackers attackers, int32_t damage,
                                        const BlowKind& kind, const SpecialActions& sideEffects);
    // An ethereal character takes only what its minions can bear, and gains nothing.
    static int32_t ApplyDamageInvulnerabilitiesIfNeeded(const CharacterInstance& target, int32_t hitPoints,
                                                        AttackNotificationType& notification);
    static int32_t ApplyRegenerationInvulnerabilitiesIfNeeded(const CharacterInstance& target, int32_t hitPoints,
                                                              AttackNotificationType& notification);
    static int32_t ApplyItemDamageModifierIfNeeded(const CharacterInstance& target, int32_t healthPoints);

    static bool DefenderReflectsDamage(const CharacterInstance& defender, Attackers attackers,
                                       bool bypassDefensiveBuffs);
    static bool DefenderReflectsDamageUsingElementMirror(const CharacterInstance& defender, Attackers attackers,
                                                         bool bypassDefensiveBuffs);
    static bool DefenderReflectsDamageUsingSoulConnect(const CharacterInstance& defender, bool bypassDefensiveBuffs);

    // Hit the target's connected allies for their shares and answer the share that the target keeps.
    int32_t ApplySoulConnectionIfNeeded(CharacterInstance& target, int32_t damage, const SpecialActions& sideEffects,
                                        bool bypassDefensiveBuffs);
    int32_t ApplyReflectedSoulConnectionIfNeeded(CharacterInstance& target, int32_t damage,
                                                 const SpecialActions& sideEffects, bool bypassDefensiveBuffs);

    // Reflects the blow, or else counter-attacks; the latter rewrites the blow's notification.
    void HitAttackersBackIfNeeded(CharacterInstance& defender, Attackers attackers, ModifiedDamage& blow,
                                  const DefenderBeforeHit& before, const SpecialActions& sideEffects);
    bool SoulConnectReflectDamageIfNeeded(CharacterInstance& defender, int32_t totalDamage,
                                          const SpecialActions& sideEffects, bool bypassDefensiveBuffs);
    bool ReflectDamageIfNeeded(CharacterInstance& defender, Attackers attackers, int32_t totalDamage,
                               const SpecialActions& sideEffects, bool bypassDefensiveBuffs);
    void ApplyLifestealIfNeeded(Attackers characters, HitResult hit, const SpecialActions& sideEffects);

    // Plain damage without an attacker, with its record; they answer the damage after the ethereal cap.
    int32_t ApplyHealthDamageToTarget(CharacterInstance& target, int32_t damage, const SpecialActions& specialActions,
                                      const SpecialActions& sideEffects, bool isMainTarget);
    int32_t ApplyCurrentHealthBasedDamageToTarget(CharacterInstance& target, int32_t damageMultiplierPerMil,
                                                  const SpecialActions& specialActions,
                                                  const SpecialActions& sideEffects, bool isMainTarget);
    int32_t ApplyMaxHealthBasedDamageToTarget(CharacterInstance& target, int32_t damageMultiplierPerMil,
                                              const SpecialActions& specialActions, const SpecialActions& sideEffects,
                                              bool isMainTarget);

    // The side effects may be none.
    void TryResistDeathIfNeeded(CharacterInstance& target, int32_t hitPoints, const SpecialActions& sideEffects,
                                bool wasAliveBeforeHit);
    // What a special's heal or armour becomes on a target that is low in health.
    static int32_t ApplyHealPropertiesIfNeeded(const UseSpecialInfo& useSpecialInfo, const CharacterInstance& target,
                                               int32_t amount, bool isPropertyEffect);
    static int32_t ApplyArmorPropertiesIfNeeded(const UseSpecialInfo& useSpecialInfo, const CharacterInstance& target,
                                                int32_t amount, bool isPropertyEffect);

    // ---- sides: in roster order, the dead included ----

    CharacterList GetCurrentCharacters(bool heroSide) const;

    CharacterList GetAllies(const CharacterInstance& character) const;
    CharacterList GetEnemies(const CharacterInstance& character) const;
    CharacterList GetOppositeSideCharacters(const CharacterInstance& caster) const { return GetEnemies(caster); }
    std::vector<int32_t> GetAliveCharacterIndexesOnOppositeSide(const CharacterInstance& caster,
                                                                bool ignoreGhosts) const;
    CharacterList GetLivingCharacters(bool heroSide) const;  // without the dead and the ghosts
    HeroInstance& GetFirstAliveHero() const;                 // the first hero when none lives
    // A side as a special names it, turned into the side of the battle that it means for this caster.
    static SideAffectedType ActualSideAffected(const CharacterInstance& caster, SideAffectedType side);
    static SideAffectedType ActualSideAffected(bool casterIsEnemy, SideAffectedType side);

    // ---- targets. A caster by pointer may be none. ----

    CharacterList GetPossibleTargets(SideAffectedType actualSide, SpecialEffectType specialEffectType,
                                     const TargetOptions& options = {}) const;
    // Around the main target at that position; nobody for -1. Where nobody stands, only the types that need no main
    // target reach anybody.
    CharacterList GetTargets(TargetType targetType, bool targetIsEnemy, int32_t targetIndex,
                             SideAffectedType actualSide, SpecialEffectType specialEffectType,
                             CharacterInstance* caster, const TargetOptions& options = {});
    // The same for the screen, without options.
    CharacterList GetTargetInterfaces(TargetType targetType, bool targetIsEnemy, int32_t targetIndex,
                                      SideAffectedType actualSide, SpecialEffectType specialEffectType) const;
    // These two choose the main target themselves, which may draw. Their side is as the caster sees it.
    ChosenTargets GetTargetsForSpecial(const CharacterSpecialInstance& special, CharacterInstance& caster,
                                       const TargetOptions& options);
    CharacterList GetTargetsBySide(SideAffectedType sideAffected, TargetType targetType,
                                   SpecialEffectType specialEffectType, CharacterInstance& caster, bool allowGhosts);
    CharacterList GetSpecialStatusEffectTargets(const StatusEffectDefinition& definition, CharacterInstance& caster,
                                                int32_t mainTargetIndex);

    CharacterList FilterTargetsByType(const CharacterList& possibleTargets, CharacterInstance& mainTarget,
                                      TargetType targetType, SideAffectedType actualSide, CharacterInstance* caster,
                                      bool addPropertyTargets);
    static CharacterList FilterTargetsByTaunt(const CharacterList& pool, const CharacterInstance* caster,
                                              SpecialEffectType effectType);
    static CharacterList FilterTargetsByGhost(const CharacterList& pool, bool allowGhosts);
    static CharacterList GetTauntCharacters(const CharacterList& characters);
    static bool IsFriendlyEffect(const CharacterInstance* caster, const CharacterInstance& target,
                                 SpecialEffectType effectType, bool allowFriendlyFire = false);
    CharacterInstance& SelectRandomTarget(const CharacterList& pool);  // draws for a pool of one too

    // ---- whether it lands ----

    bool IsAttackMissed(int32_t accuracyPerMil, int32_t dodgePerMil);
    static bool IsHiddenByStealth(const CharacterInstance& target);  // and not tracked
    // Decided once for each target of a cast, and recorded then.
    bool EffectTargetIsMissed(UseSpecialInfo& useSpecialInfo, CharacterInstance& target,
                              const SpecialActions& specialActions, SpecialEffectType effectType, bool isDirectTarget,
                              std::optional<int32_t> customEffectAccuracyPerMil = {});
    // The roll itself, remembered in the given table.
    bool SpecialEffectMissed(UseSpecialInfo& useSpecialInfo, TargetMissTable& misses, CharacterInstance& caster,
                             CharacterInstance& target, SpecialEffectType effectType,
                             const SpecialActions& specialActions, const MissRoll& roll);
    // Alive (or to be revived), not missed and not reflected.
    bool CanApplyEffectFromSpecial(UseSpecialInfo& useSpecialInfo, CharacterInstance& target,
                                   const SpecialActions& specialActions, SpecialEffectType effectType,
                                   const EffectCheck& check = {});
    bool TargetIsProtectedByTaunt(UseSpecialInfo& useSpecialInfo, CharacterInstance& target,
                                  const SpecialActions& specialActions, SpecialEffectType effectType) const;
    static bool ElementImmuneToSpecialEffect(const CharacterSpecialInstance& special, CharacterInstance& target,
                                             const SpecialActions& specialActions);
    bool ReflectedSpecial(UseSpecialInfo& useSpecialInfo, CharacterInstance& target,
                          const SpecialActions& specialActions, const EffectCheck& check);
    void ApplyLuckyNineEffectIfNeeded(const CharacterSpecialInstance& special, CharacterInstance& target,
                                      const SpecialActions& specialActions);

    // ---- casts ----

    // The one body of every cast; answers its records.
    SpecialActions UseSpecial(CharacterSpecialInstance& special, CharacterInstance& caster,
                              CharacterList directEffectTargets, bool mainTargetIsEnemy, int32_t mainTargetIndex,
                              CastKind kind = CastKind::Own);
    // The direct-effect targets may be none.
    void RemoveBuffsBySpecial(UseSpecialInfo& useSpecialInfo, const SpecialActions& specialActions,
                              const CharacterList* directEffectTargets);
    void ApplyStatusEffectsFromSpecialProperty(UseSpecialInfo& useSpecialInfo, CharacterInstance& caster,
                                               bool mainTargetIsEnemy, int32_t mainTargetIndex,
                                               const std::vector<StatusEffectDefinition>& statusEffects,
                                               const SpecialActions& specialActions);
    void ApplyWeaponPassiveStatusEffectsIfNeeded(UseSpecialInfo& useSpecialInfo, CharacterInstance& caster,
                                                 int32_t mainTargetIndex, const CharacterList& directEffectTargets,
                                                 const SpecialActions& specialActions, bool isDamageEffect);
    void ApplySpecialSupportAttacksIfNeeded(CharacterInstance& caster, CharacterInstance& target,
                                            const SpecialActions& specialActions);
    void ApplySpecialSupportRevengeIfNeeded(CharacterInstance& caster, const SpecialActions& specialActions);
    void PerformSupportAttack(CharacterInstance& attacker, CharacterInstance& defender,
                              const SpecialActions& specialActions, const std::string& customAnimationId);
    void ApplyManaDrainIfNeeded(const SpecialActions& specialActions);
    // On every living character; after each hit, heal, summon and kill of minions.
    void RemoveKeepConditionStatusEffectsIfNeeded(const SpecialActions& specialActions);
    void RemoveEnemiesWithoutHealthPoints();

    // ---- alternative forms ----

    CharacterInstance& ReplaceCharacter(CharacterInstance& originalCharacter, const std::string& alternativeFormId);
    // A ReturnOriginalCharacterInfo, or none when the character replaces nobody.
    SpecialAction ReturnOriginalCharacterIfNeeded(CharacterInstance& replacement);

    // ---- minions ----

    void SummonMinion(CharacterInstance& caster, CharacterInstance& receiver, const MinionConfiguration& configuration,
                      const SpecialActions& specialActions, const SummonOptions& options = {});
    void ApplyMinionEffects(MinionInstance& minion, CharacterInstance& owner, const SpecialActions& sideEffects,
                            MinionEffectTrigger effectTrigger, const std::string& specialId = {});

protected:
    // With a generator of its own, which Init takes from the record.
    explicit BattleLogic(std::shared_ptr<const LogicConfiguration> config);
    // A bare battle that draws from the caller's generator and needs no Init: it can only make the waves of a level.
    BattleLogic(IRandom& random, std::shared_ptr<const LogicConfiguration> config);

    // Level properties, heroes, the event special and, except in the tutorial, the first board.
    void Init(const BattleData& battleData);

    // ======== what a mode may replace ========

    virtual int32_t GetEnemyAttackMultiplierPerMil(const LevelConfiguration& levelConfiguration) const;
    virtual std::string PickWaveFormation(const std::vector<std::string>& waveFormations, int32_t index);
    virtual ElementType ChooseInitialElementForPosition(int32_t i, int32_t j);
    virtual ElementType ChooseElement();
    virtual bool SpecialShieldsEnabled() const { return true; }
    virtual void GenerateSpecialShieldIfNeeded(Position position, SpecialElementType specialElementToGenerate);
    // One round of matching; it calls itself for each round of the cascade.
    virtual void ActivateCombosAndContinueMatching(const std::vector<Combo>& combos, bool fromItem);
    virtual bool UseEnemySpecial(EnemyInstance& enemy);
    virtual ModifiedDamage GetNormalAttackDamageToHero(EnemyInstance& enemy, CharacterInstance& targetHero,
                                                       bool isCritical, const SpecialActions& sideEffects);
    virtual CharacterInstance& ChooseTargetHero(const CharacterList& pool);
    virtual void OnEnemyDefeated(EnemyInstance& enemy);
    virtual void OnEnemyTurnStarts() {}

    // ======== what a mode sets its battle up with ========

    // Fills EnemyWaves and answers all their enemies.
    EnemyList CreateEnemyWaves(const LevelConfiguration& levelConfiguration, bool useTutorialAttackTurns = false,
                               bool spawnAssassinForTutorial = false);
    std::vector<int32_t> GetRandomStartingTurnsToAttack(int32_t enemyCount, bool tutorial);
    // The level's common level, with one draw when it has a deviation.
    int32_t DrawCommonEnemyLevel(const LevelConfiguration& levelConfiguration);
    void AddWeaponStatusEffects(const WeaponInstance* weapon, CharacterInstance& bearer);
    void AddStartingStatusEffects(const WeaponInstance* weapon, EnemyInstance& enemy);
    void SetupMultipleStartingStatusEffects(const EnemyList& enemies);  // if the level has them
    // Counts each one's family on its side, and gives the level's family boost.
    void SetUpFamilies(const CharacterList& side);
    void ApplyBattleOrWaveStartFamilyBonuses(bool heroSide, bool isNewWave);
    const SpecialActions& WaveStartRecords() const { return _currentWaveStartSpecialActions; }
    BattleItems CloneItems(const BattleItems& originalItems) const;
    void DistributeSingleRewardType(int32_t totalReward, const EnemyList& enemies, int32_t receiverCount,
                                    const std::function<void(EnemyInstance&, int32_t)>& storeReward);
    void GenerateInitialElements();

    IBattleTransitionHandler* Handler;  // never none
    // The colours that new tiles are drawn from.
    std::vector<ElementType> Elements{ElementType::Red, ElementType::Green, ElementType::Blue, ElementType::Yellow,
                                      ElementType::Purple};
    Board _board;

private:
    // ---- turn/set_up.cpp, turn/waves.cpp ----
    struct WaveInMaking;
    void InitLevelProperties(const std::vector<std::string>& ids);
    void CreateHeroes(const BattleData& battleData);
    void AddStartingStatusEffects(const TeamData& team, HeroInstance& hero);
    void InitializeEventSpecial();
    void InitializeEventSpecial(const std::string& specialId, int32_t basePower);
    void CreateWave(WaveInMaking& wave, bool useTutorialAttackTurns);
    std::shared_ptr<EnemyDefinition> ChooseEnemy(WaveInMaking& wave, int32_t slot);
    std::string ChooseRandomEnemyId(WaveInMaking& wave, int32_t slot);
    const EnemyConfiguration* DrawAssassin(WaveInMaking& wave);
    EnemyInstance& CreateEnemy(WaveInMaking& wave, int32_t slot, std::shared_ptr<EnemyDefinition> definition);
    void AddLevelStatusEffect(const std::string& id, EnemyInstance& enemy, const SpecialActions& records, bool isShown);
    void SpawnNewHordeEnemiesIfNeeded();
    bool SpawnNewHordeEnemy();
    EnemyInstance& CreateHordeEnemyInstance(const EnemyPositionInFormation& enemyPosition, int32_t enemyIndex);

    // ---- turn/actions.cpp, turn/turn_loop.cpp ----
    BattleActionResultCode CanReviveHeroes() const;
    void ReviveHeroes();
    void MatchAndPerformEnemiesTurn(const std::vector<Combo>& combos);
    void PlayBombs();
    void PlayUpkeep(bool heroesTurn);
    void PlayEnemiesSide();
    void StartUserTurn(bool canTriggerLevelProperty);
    void StartNextWave(bool canTriggerLevelProperty);
    void PerformEnemiesTurn();
    EnemyAttackInfo PerformNormalAttack(EnemyInstance& enemy, const CharacterList& livingHeroes);
    void ApplyAndUpdateStatusEffects(bool heroesTurn);
    void ApplyAndUpdateOverTimePassiveSkills(bool heroesTurn);
    void ApplyBlessingsIfNeeded();
    void ApplyTalentsForTurn(bool heroesTurn);
    void ReviveGhosts(bool heroesTurn);
    void UpdateFamilyBonuses();
    void ApplySpellSlayEffectsIfNeeded(bool heroSide);

    // ---- turn/level_properties.cpp ----
    void ApplyLevelProperties(ElementData& element);
    void ApplyStatsFamilyBoostIfNeeded(CharacterInstance& character) const;
    void ApplyTurnBasedLevelProperties();
    void ApplyDamageFromLevelProperty(StagePropertyType stagePropertyType, HeroInstance& hero,
                                      int32_t maxHealthFractionAsDamagePerMil, int32_t fixedDamage,
                                      const SpecialActions& specialActions);
    void ApplyStatusEffectOverTimeLevelProperty(const StatusEffectOverTimeLevelPropertyConfiguration& property,
                                                const SpecialActions& specialActions);
    void ApplyLevelPropertyFamilyBonusIfNeeded(CharacterInstance& caster, int32_t mainTargetIndex,
                                               const SpecialActions& specialActions);

    // ---- tiles/matching.cpp, tiles/special_tiles.cpp ----
    struct Refill;
    BattleActionResultCode CanSwitchElements(Position p1, Position p2) const;
    void SwitchElementsAndMatch(Position p1, Position p2);
    void ResetTurnCounters();
    void UpdateHighestCombo();
    void AddExplodedElementsToCombos(std::vector<Combo>& combos);
    void MatchAllPossibleElements(bool fromItem);
    void RemoveMatchesAndGenerateNewElements();
    int32_t SettleColumn(int32_t column, Refill& refill);
    void MakeSureThereAreValidMatches(bool fromItem);
    void ShuffleElementsGrid();
    bool MatchesCanHitEnemies(Position p1, Position p2, ElementType element2) const;
    BattleActionResultCode CanTriggerSpecialElement(Position position) const;
    void TriggerSpecialElement(Position position);
    void ExplodeSpecialElement(Position position, std::vector<Combo>& blasts);
    void ApplyMatchedSpecialElements();
    void UpdateBombGridElementsTurns(bool newSpawnsOnly);
    std::vector<Combo> GetReadyToDetonateBombCombos() const;
    const BombsPropertyConfiguration& CurrentBombs() const;
    void DefuseBomb(Position position);
    SpecialAction RewardForDefusing(CharacterInstance& hero, int32_t age);
    AttackInfo HitWithBomb(CharacterInstance& hero);
    void DetonateBomb(Position position);
    void AddCodeElementIfNeeded(ElementType color);

    // ---- combat/weapon_fire.cpp, combat/damage.cpp, combat/targeting.cpp, combat/misses.cpp ----
    struct Shot;
    struct ShotOutcome;
    void FireWeapons(const std::vector<Combo>& combos);
    WeaponAttackInfo FireWeapon(Position position, Shot& shot);
    WeaponAttackTargetInfo ShootAt(EnemyInstance& target, const Shot& shot);
    ModifiedDamage GetWeaponDamage(EnemyInstance& target, const Shot& shot, ShotOutcome& outcome);
    static bool HasElementShield(const CharacterInstance& defender);
    void HitWithWeapon(EnemyInstance& target, const Shot& shot, ShotOutcome& outcome);
    const WeaponInstance& CreateDefaultWeapon(ElementType type);
    static bool IsEnemyInFront(Position position, const EnemyInstance& enemy);
    bool HasEnemyInFront(Position position) const;
    void GetEnemiesInFront(Position position, EnemyList& enemies) const;
    SpecialActions GiveManaToHeroesWithElement(ElementType element, int32_t mana);
    bool RollAgainstDodge(UseSpecialInfo& cast, TargetMissTable& misses, CharacterInstance& caster,
                          CharacterInstance& target, int32_t accuracyPerMil, const SpecialActions& specialActions,
                          const MissRoll& roll);
    AttackNotificationType RollMiss(int32_t accuracyPerMil, const CharacterInstance& target);
    int32_t ApplySoulConnection(StatusEffectType type, CharacterInstance& target, int32_t damage,
                                const SpecialActions& sideEffects);
    SpecialActionInfo& HitAndRecord(CharacterInstance& target, int32_t damage, CharacterInstance* attacker,
                                    const SpecialActions& sideEffects);
    void CounterattackDamageIfNeeded(CharacterInstance& defender, Attackers attackers, ModifiedDamage& blow,
                                     const DefenderBeforeHit& before, const SpecialActions& sideEffects);
    CharacterList GetTargetsOfPattern(const CharacterList& possibleTargets, CharacterInstance* mainTarget,
                                      TargetType targetType, SideAffectedType actualSide) const;
    void AddTouchingTargets(CharacterInstance& target, CharacterList& result, SideAffectedType actualSide) const;
    CharacterList AddExtraTargetsIfNeeded(CharacterInstance* caster, CharacterInstance& mainTarget,
                                          CharacterList currentTargets, const CharacterList& pool);
    CharacterInstance& ChooseMainTarget(SideAffectedType sideAffected, CharacterInstance& caster,
                                        const CharacterList& pool);

    // ---- casts/ ----
    BattleActionResultCode CanUseHeroSpecial(int32_t heroIndex) const;
    void UseHeroSpecial(int32_t heroIndex, int32_t clickedTargetIndex, bool clickedTargetIsEnemy);
    void CastHeroSpecial(CharacterSpecialInstance& special, HeroInstance& hero, bool targetIsEnemy, int32_t targetIndex,
                         CastKind kind);
    CharacterSpecialInstance* DrawFamilySpecial(CharacterInstance& caster, const std::string& family);
    int32_t ClickedIndex(bool isEnemy, int32_t index) const {
        return GetCharacter(isEnemy, index) ? index : NoTargetIndex;
    }
    void CastEnemyFamilySpecials(EnemyInstance& enemy);
    void ApplyPossessionIfNeeded(bool heroesTurn);
    void TurnCastOnOwnSideIfCursed(UseSpecialInfo& cast, const SpecialActions& records);
    void CollectPropertyTargets(UseSpecialInfo& cast);
    CharacterList GetSpecialPropertiesTargets(CharacterSpecialPropertyInstance& property, UseSpecialInfo& cast);
    void ApplyOnSpecialEffectsIfNeeded(CharacterInstance& caster, const SpecialActions& records);
    struct MainTarget;
    CharacterList ApplyDirectEffects(UseSpecialInfo& cast, MainTarget main, const SpecialActions& records);
    void ApplySpecialPropertiesIfNeeded(UseSpecialInfo& cast, const SpecialActions& records,
                                        bool applyDelayedProperties);
    void ApplyStatusEffectOfSpecial(UseSpecialInfo& cast, const StatusEffectDefinition& definition, MainTarget main,
                                    const CharacterList& armoredTargets, const SpecialActions& records);
    void SummonMinionsOfSpecial(UseSpecialInfo& cast, const SpecialActions& records);
    void ApplyHealArmorReapIfNeeded(const UseSpecialInfo& cast, const SpecialActions& records);
    void ApplyActivatedFamilyBonuses(UseSpecialInfo& cast, const SpecialActions& records);
    CharacterInstance& CreateReplacement(EnemyInstance& original, const HeroConfiguration& form);
    CharacterInstance& CreateReplacement(HeroInstance& original, std::shared_ptr<const HeroConfiguration> form);
    void PutInItsPlace(CharacterInstance& character);

    BattleActionResultCode CanUseItem(const std::string& itemId) const;
    void UseItem(const std::string& itemId, int32_t clickedTargetIndex, bool clickedTargetIsEnemy);
    void UseItemOn(const BattleItemConfiguration& item, CharacterInstance& target, bool isClicked,
                   const SpecialActions& records);
    HitResult ApplyDirectEffectOfItem(SpecialEffectType effect, int32_t healthPoints, CharacterInstance& target,
                                      AttackNotificationType& notification, const SpecialActions& sideEffects);
    int32_t GiveManaOfItem(const BattleItemConfiguration& item, CharacterInstance& target,
                           AttackNotificationType& notification);
    BattleActionResultCode CanUseEventSpecial() const;
    void UseEventSpecial();

    struct MinionAction;
    void ExecuteMinionActions(bool heroesTurn);
    bool ApplyMinionEffect(MinionAction& action, MinionEffectInstance& effect, CharacterInstance& target);
    SpecialAction GiveToMinionOwner(MinionAction& action, MinionEffectInstance& effect,
                                    const CharacterInstance& target);
    bool AddMinionStatusEffect(MinionAction& action, const StatusEffectDefinition& definition,
                               CharacterInstance& effectTarget);
    void ApplyMinionDamageEffect(MinionAction& action, const DamageMinionEffectInstance& effect,
                                 CharacterInstance& target);
    void AbsorbDamageIfNeeded(MinionAction& action, const DamageMinionEffectInstance& effect, int32_t damage,
                              int32_t defendersHealthBeforeAttack);

    std::shared_ptr<const LogicConfiguration> _config;
    const BattleConfiguration& _battleConfig;
    DeterministicRandom _ownRandom;
    std::vector<std::shared_ptr<const void>> _owned;
    std::array<const WeaponInstance*, ElementTypes> _defaultWeapons{};  // by colour, made when first fired

    std::optional<LevelId> _levelId;
    int32_t _levelPropertyEffectLevel = 0;
    SpecialActions _currentWaveStartSpecialActions;

    int32_t _actionCount = 0;
    int32_t _specialActionIndex = 0;
    int32_t _minionInstanceId = 0;
    int32_t _currentMaxTurns = 0;  // no limit below 1
    int32_t _lastHordeEnemySpawnedTurn = 0;
    int32_t _currentEventSpecialMana = 0;
    int32_t _extraElementalDamagePerMil = 0;  // of the event's colour; it only grows

    int32_t _currentTurnMatchCombos = 0;
    int32_t _currentTurnBlastCombos = 0;
    int32_t _currentTurnMatchRound = 0;
};

}  // namespace morvik
