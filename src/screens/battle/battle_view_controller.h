/*
 * Declares the view of a battle, with its methods grouped by the source files that define them. A
 * step that takes time returns a Routine, while a plain method such as InitializeGrid may start a
 * task of its own under a tag and return at once. The board's steps share `_elements`, which holds
 * the tile of each cell, and the material through which the whole board is dimmed. Effects reach
 * back into the view as well: a shake asks it for the layers that it has to move.
 */
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "client/runtime/task.h"
#include "client/runtime/zor_behaviour.h"
#include "core/collections/grid.h"
#include "core/collections/indexed_dictionary.h"
#include "engine/motion/curve.h"
#include "rules/battle/board/records/step_records.h"
#include "rules/battle/board/records/tiles.h"
#include "rules/battle/board/records/weapon_attack_info.h"
#include "screens/battle/board/shake_target.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/effects/animation_root.h"
#include "ui/stack/stack_types.h"

namespace morvik {

namespace engine {
class CanvasGroup;
class Image;
class LayoutGroup;
}  // namespace engine

// A declaration is enough for the references, pointers and handles below. A source that uses the
// members of one of these types has to include its header, as board_steps.cpp includes
// grid_element.h before it moves a tile.
class BattleActivity;
class BattleBackgroundController;
class BattleCodeElementContainer;
class BattleCounters;
class BattleInfoPanel;
class BattleItem;
class BattleItemConfiguration;
class BattleSlider;
class BlessingInstance;
class Character;
class ComboText;
class CountdownTimer;
class CustomButton;
class Enemy;
class FreetypeText;
class GridElement;
class Hero;
class LevelPropertyButton;
class PvpOverlay;
class StyledText;
class TextKey;
class WarRuleConfiguration;
class Minion;
class WeaponProjectile;
struct CustomEnemyDeathInfo;
// EffectRequest, HitDetails and SkillCast are passed by value further down. A method's declaration
// may name an incomplete type in that way, but code that defines or calls such a method needs the
// whole struct.
struct EffectRequest;
struct HitDetails;
struct SkillCast;
struct SkillSide;
struct SingleAnimationRequest;

// All that a battle shows: the board, the battlers, the layers of effects and the display around them. It replays the
// steps that the rules report, each as a routine in the queue of its BattleActivity, and never changes the battle: what
// the player does is handed to the activity.
//
// The queue plays one routine after another. What goes on beside it runs as tasks under the tags below, and a later
// step waits for the tags that it must not overtake.
class BattleViewController : public ZorBehaviour {
public:
    // An empty handle tests as false, and code that keeps one for later relies on this: a shake
    // looks the view up again when its handle is empty, and TileMove::Show skips a tile that has
    // gone.
    template <class T>
    using Handle = engine::Handle<T>;
    using Properties = AnimationRoot::Properties;

    static constexpr float StageHeight = 1920;
    static float StageLoweredBy(float screenHeight);  // so that it ends at a tall screen's lower edge

    static constexpr float EndingSkipDelay = 1, AutoplayDelay = 0.5f;
    static constexpr float MaxProjectileVelocity = 2100, ProjectileAcceleration = 1000;
    static constexpr float FadeOpacity = 0.5f, FadeLength = 0.25f;
    static constexpr float WaitTimeout = 10;  // seconds that a step waits for a tag
    static constexpr const char* TutorialMainVillainId = "villain_main";
    // Lies outside the board and also beyond the neighbours of its cells. Columns run from 0 to 6
    // and rows from 0 to 4, so a step off the edge gives -1, 7 or 5, and neither a cell nor the
    // place beside it can equal -10 by accident.
    static constexpr Position NoSelection{-10, -10};

    BattleViewController();
    ~BattleViewController() override;

    // ======== life cycle (view/preparation.cpp) ========
    void Prepare(morvik::BattleActivity& activity);  // at the start of every battle
    void Clean();
    void ReparentPooledObjects();
    void OnSuspend();
    void OnFrame() override;

    // The method bears the name of the type that it returns and hides it within the class. That is
    // why the type is written with its namespace here and in the members below.
    morvik::BattleActivity& BattleActivity() const;
    const BattleClientConfiguration& ClientConfig() const;
    // Read through ClientConfig() on each call, not kept in a member. Animations and templates
    // come from the part that this method returns, sounds from the configuration itself.
    const morvik::BattleOnlyClientConfig& BattleOnlyClientConfig() const { return ClientConfig().BattleOnlyConfig(); }
    const BattleAnimations& Animations() const { return BattleOnlyClientConfig().Animations; }
    const BattleTemplates& Templates() const { return BattleOnlyClientConfig().Templates; }
    const BattleSounds& Sounds() const { return ClientConfig().Sounds; }

    // Returns a reference and so has no way to say that there is no such hero; the caller has to
    // pass an index that holds one. GetTile, in contrast, returns a pointer because a cell may be
    // empty.
    Hero& GetHeroAt(int32_t index) const;
    std::vector<Hero*> BattleHeroes() const;                                // the views that this battle uses
    // This is the live list, not a copy. Adding or removing enemies can invalidate the iterators
    // of a loop that runs over it, so a loop that may cause this needs its own copy.
    const std::vector<Handle<Enemy>>& Enemies() const { return _enemies; }  // in the order of the wave
    // A new list, but of plain pointers, which do not turn empty when a view goes. A routine that
    // waits between two uses should keep handles instead.
    std::vector<Enemy*> GetAliveEnemies() const;

    // For tutorials.
    CustomButton& ElementsHelper() const;
    BattleInfoPanel& InfoPanel() const;
    const SpriteRef& ElementsHelperSprite() const { return _elementsHelperSprite; }
    CustomButton& BattleSliderButton() const;
    engine::Transform& AutoCastButtonTransform() const;
    // This slot and the next are looked up by the item's id on each call. ItemSlot returns a
    // reference, so a caller has to know that the battle offers the item.
    engine::Transform& TutorialItem() const { return ItemSlot("battle_bandage"); }
    engine::Transform& TutorialItem2() const { return ItemSlot("battle_hand_grenade"); }

    // ======== the display around the board (view/display.cpp) ========
    void UpdateSecondsLeftTimer();
    void UpdateEventBattleTimer();
    // The key and the callback come by value because a routine goes on after the call that made it
    // has returned. A reference could by then point to a temporary that no longer exists.
    Routine AnimateBattleInfoText(TextKey key, std::function<void()> onFinished, bool isBoss);  // never as a task
    void UpdateBattleRewardCounters();
    void UpdateQuestCounters(bool animated);
    void UpdateHordeEnemiesKilledCounter();
    BattleSlider& HordeSlider() const;
    void UpdateBlessingsIfNeeded();
    void UpdateDamageMultiplier();
    void UpdateHeroLowHealthIfNeeded();
    void ConfigureLevelPropertyElements();

    // ======== input beside the board (view/input.cpp) ========
    bool UserInputEnabled = false;  // from the start of the player's turn until he acts
    bool BeginMove();               // takes it away until the next turn starts; false when the battle is over

    void SetAutoplay(bool on);
    void SwitchAutoplay();  // its button
    void SetEnemyTarget(Enemy& enemy);
    bool TargetProtectedByTaunt(Enemy& enemy);
    void HideEnemyTargetIndicators();
    void RevealEnemyTargetIndicators();
    void RemoveEnemyTargetIndicators();
    void EnableHeroSpecialsIfNeeded();
    void OnSelectHeroSpecial(Hero& hero);
    void OnShowCharacterInfo(Character& view, const CharacterInstance& instance);
    void HideCharacterInfo();
    void OnSelectItem(const std::string& itemId);
    bool ShowPossibleTargetsForItem(const BattleItemConfiguration& item);
    void OnSelectTargetForItem(const CharacterInstance& target);
    void HideBattleItemAction();
    void HideBattleItemTargetIndicators();
    void ForceClickHero(int32_t heroIndex, std::function<void()> onClick, const TextKey& descriptionKey);
    void ForceUsePotion(int32_t heroIndex, std::function<void()> onClick);
    void ForceUseGrenade(std::function<void()> onClick);  // on any of the enemies, or on all by the panel's button

    // ======== waves (view/waves.cpp) ========
    Routine ShowEnemyWave(EnemyList enemies);
    Routine SpawnNewEnemy(const EnemyInstance* enemy);
    Routine ShowWaveText(bool hasBoss, bool isTitan);
    // The list belongs to the routine, but its entries are plain pointers. The instances
    // themselves have to live until the routine is done with them.
    Routine LoadEnemiesIfNeeded(std::vector<const EnemyInstance*> enemies);
    Enemy& InstantiateEnemy(const EnemyInstance& enemyInstance, bool isSpawned);
    // Static, and given its own copy of the list, so sorting here cannot disturb `_enemies`, which
    // stays in the order of the wave.
    static void SortEnemyTransformsByPositionY(std::vector<Handle<Enemy>> views);
    void CleanEnemies();

    // ======== the turn's start and the battle's end (view/turn.cpp) ========
    Routine OnUserTurnStarts(bool battleStart);
    Routine OnBattleFinished();  // does its work once, whoever starts it
    void ConcludeEnding();
    void SkipEndingAnimation();
    bool IsVictory() const;
    void OnReviveHeroes();
    Routine OnTutorialDarkLordKilledParty();
    std::string GetDebugStatus() const;

    // ======== tiles (board/tile_input.cpp) ========
    GridElement& CreateNewGridElement(const ElementData& elementData, Position position);  // out of sight
    Color GetColorBlindAdjustments(ElementType element) const;
    // Has to work for rows outside the board too, because the steps use it to place tiles that are
    // still below the edge. InitializeGridTask, for example, asks for row -13 when it fills the
    // corner cell (0, 0).
    Vector2 GridPositionToAnchoredPosition(Position position) const;
    GridElement* GetElementAt(int32_t x, int32_t y) const { return GetTile({x, y}); }
    // A step that cannot do without the tile passes the result through Present, as ExchangeTiles
    // and UpdateBombGridElements do. One that accepts gaps tests the pointer, as GlowElements
    // does.
    GridElement* GetTile(Position position) const;  // none while the cell is empty
    void RemoveTile(Position position);             // empties the cell; its tile goes back to the pool
    void OnElementSwitched(Position position, Position direction);
    void OnElementClicked(Position position);
    void RequestSwitch(Position p1, Position p2);
    void ExplodeSpecialElement(Position position);
    void ForceSwitchElements(Position p1, Position p2, HandOrientation handOrientation, const TextKey& descriptionKey);
    void ForceClickElement(Position position, ArrowPosition arrowPosition, std::function<void()> onClick,
                           const TextKey& descriptionKey);
    // SwitchElements calls this after its two tiles have arrived, ShuffleElements before its tiles
    // set off.
    void HideHeraldSelectorsIfNeeded();
    Routine PulseHeraldsRoutine(Position p1, Position p2);
    Routine ShowNextMoveHintRoutine();

    // ======== the board's steps (board/board_steps.cpp, board/matches.cpp) ========
    void InitializeGrid(std::vector<ElementData> elements, std::vector<Position> positions);
    // `isReturnMove` marks the exchange that puts two tiles back. Its motion is the same as that
    // of the first exchange; it differs in the sound and in what `_lastMoveWasInvalidSwitch`
    // records. Both cells must hold a tile.
    Routine SwitchElements(Position p1, Position p2, bool isReturnMove);
    // Takes three pairs of lists, matched by index and of equal length within a pair: old and new
    // cells of the tiles that move, newcomers with their cells, and special tiles with theirs. The
    // special tiles are made first, on the board as it is before anything moves.
    Routine CreateNewElementsAndAdvance(std::vector<Position> oldPositions, std::vector<Position> newPositions,
                                        std::vector<ElementData> newElements,
                                        std::vector<Position> newElementsPositions,
                                        std::vector<ElementData> newSpecialElements,
                                        std::vector<Position> newSpecialElementsPositions);
    // The tiles at origPositions[i] and destPositions[i] trade places. Each pair must be listed
    // once only: with (1, 2) to (4, 0) and then (4, 0) to (1, 2), the second exchange would undo
    // the first.
    Routine ShuffleElements(std::vector<Position> origPositions, std::vector<Position> destPositions);
    // Finishes in the frame in which it runs, as do ClearCodeElements and UpdateBombGridElements.
    // Being routines, they can still take their turn in the queue and do not overtake the steps
    // before them.
    Routine AddCodeElement(ElementType codeElement);
    Routine ClearCodeElements();
    Routine UpdateBombGridElements(std::vector<Position> bombPositions, std::vector<int32_t> turns);
    // Tints the whole board through the material that its tiles share, and leaves
    // `UserInputEnabled` alone. A second call stops the fade of the first and goes on from the
    // colour reached so far.
    void ShowElementsAsActive(bool active);
    // A call during a running glow is dropped, not queued, and so is one while the view is
    // inactive or the grid has no children.
    void GlowElements();
    Routine MatchElements(std::vector<Combo> combos, int32_t currentMatchRound, int32_t currentMatchCombo,
                          int32_t currentBlastCombo, int32_t extraElementalDamagePerMil);
    void PlayCustomMatchAnimationIfNeeded(GridElement& comboElement);

    // ======== the battlers' steps (choreography/); each owns the lists that it is given ========
    Routine FireWeapons(std::vector<WeaponAttackInfo> attacks);
    Routine PerformEnemiesTurn(EnemyList enemies, std::vector<EnemyAttackInfo> attacks, HeroList heroes);
    // `special` and `casterHero` are only borrowed, whereas `specialActions` is the routine's own
    // copy. Whoever queues the cast has to see that both objects last until it has been played.
    Routine CastHeroSpecial(const CharacterSpecialInstance* special, const CharacterInstance* casterHero,
                            SpecialActions specialActions, bool isFamilySpecial, bool isEventSpecial);
    Routine CastEnemySpecial(const CharacterSpecialInstance* special, const EnemyInstance* casterEnemy,
                             SpecialActions specialActions, bool isFamilySpecial);
    Routine UseItem(std::string itemId, int32_t currentAmount, SpecialActions specialActions);
    Routine ReviveHeroes(SpecialActions specialActions);
    Routine UpdateStatusEffects(SpecialActions statusEffectActions, std::vector<StatusEffectInfo> statusEffectsToRemove,
                                bool heroesTurn, SpecialActions sideEffects);
    Routine ApplyBlessings(SpecialActions specialActions);
    Routine ApplyTurnBasedLevelPropertyEffects(SpecialActions specialActions);
    Routine ApplyOverTimePassiveSkills(SpecialActions specialActions);
    Routine ApplyBattleOrWaveStartEffects(SpecialActions specialActions);
    Routine ApplyTalents(SpecialActions specialActions);
    Routine ExecuteMinionAction(const CharacterInstance* character, int32_t minionInstanceIndex,
                                SpecialAction specialActionInfo);
    Routine ApplyBombDefuseEffects(Position bombPosition, SpecialActions bombEffects);
    Routine ApplyBombExplosionEffects(Position bombPosition, std::vector<AttackInfo> attacks);
    Routine UpdateAllianceWarRevengeAttack(int32_t currentRevengeAttackMana, SpecialActions specialActions,
                                           const WarRuleConfiguration* warRules);
    Routine UpdateEventSpecialMana(int32_t currentEventSpecialMana);
    void UpdateStagePropertyTurnCounter();
    void ClearShownMinionEffects();
    std::shared_ptr<CustomEnemyDeathInfo> GetCustomEnemyDeathInfo(Enemy& enemy);

    // ======== effects (choreography/effects.cpp) ========
    static Properties Tinted(std::string gradient);
    // The gradient's name is put together from "Element" and what NameOf returns, so a change to
    // an element's name also changes which gradient is asked for.
    static Properties Tinted(ElementType element) { return Tinted("Element" + NameOf(element)); }
    // A new copy, or one from the pool, below `parent` and at the place of `anchor`, which may be none.
    std::shared_ptr<Task> PlayAnimationInstance(const EffectRef& effect, Properties properties, engine::Object& parent,
                                                engine::Object* anchor, float angle = 0, float delay = 0,
                                                const TaskTag* taskTag = nullptr, std::optional<Vector3> offset = {});
    // `taskTag` is a pointer so that it can be left out. The tags at the end of this class are
    // members, so the address of one stays valid for as long as the view exists.
    std::shared_ptr<Task> PlayAnimationFromPool(const EffectRef& effect, Properties properties, engine::Object& parent,
                                                engine::Object* anchor, float angle = 0, float delay = 0,
                                                const TaskTag* taskTag = nullptr, std::optional<Vector3> offset = {});
    void PlayAnimationInstanceByRequest(const EffectRef& effect, Properties properties, engine::Object* anchor);
    void PlayAnimationFromPoolByRequest(const EffectRef& effect, Properties properties, engine::Object* anchor);
    void ReturnToPoolWithoutReparenting(engine::Component& instance, const TemplateRef& from);
    // FullscreenShake::Init asks for this when a layer starts to shake from rest. The list is a
    // copy, and the shake writes the resting place of each target into that copy, not into the
    // view's own list.
    std::vector<ShakeTarget> GetShakeTargets(ShakeLayer layer) const;
    void CleanupActiveAnimations();

protected:
    void Initialize() override;
    void SetScreenSizeDependantElements() override;
    void OnEnabled() override;

private:
    // ---- steps of the methods above ----
    void PrepareHeroes();
    void StopAutoplay();
    void PrepareItems();
    void PrepareOpponent();
    void PrepareButtons();
    void CreatePools();
    void PrepareTimersAndCounters();
    static int32_t LootOf(const EnemyInstance& enemy);  // as the counters count it
    int32_t BadgesOf(const EnemyInstance& enemy) const;
    void AddPropertyButton(std::vector<const LevelPropertyConfiguration*> properties);
    void ConfigurePropertyWidgets(const LevelPropertyConfiguration& property);
    engine::Transform& ItemSlot(const std::string& itemId) const;
    void BindEnemyInput(Enemy& enemy);
    void BindLongPress(Character& character);
    void ShowHeroNotification(Hero& hero, const char* key);
    void ClearHitFlashes();
    void UseSelectedItem(const std::function<void()>& use);
    void AnnounceWave();
    Routine FadeInEnemies();
    bool IsOutOfTime() const;
    void PlayEndingAnimation(const EffectRef& effect, const std::string& sound, const char* gradient);
    Routine AnimateDarkLordKilledPartyTask(Handle<engine::CanvasGroup> grid);
    Routine StopOlderHint();
    // Swaps the tiles in `_elements` and tells them their new cells during the call itself; only
    // the movement is left to the routine that it returns. A caller that dropped this routine
    // would have changed the board without moving anything on the screen.
    Routine ExchangeTiles(std::vector<Position> from, std::vector<Position> to, float duration);
    Routine InitializeGridTask(std::vector<ElementData> elements, std::vector<Position> positions);
    // References to the caller's lists are enough, because this is a plain method that has
    // finished with them when it returns. InitializeGridTask waits between tiles and therefore
    // owns its lists.
    void CreateSpecialElements(const std::vector<ElementData>& elements, const std::vector<Position>& positions);
    void PlaySpecialTile(GridElement& tile);
    void PlayMatchAnimation(GridElement& tile, const EffectRef& effect, int32_t columnsAround);
    void PlayMatch4Animation(GridElement& tile);
    void PlayMatch5Animation(GridElement& tile);
    void ShowComboText(int32_t matchCombo, int32_t blastCombo, int32_t extraDamagePerMil, bool showExtra);

    // ---- steps of the battlers' steps (choreography/) ----
    // effects.cpp
    std::shared_ptr<Task> Play(EffectRequest request);
    Routine PlayAnimationTask(EffectRequest request);
    morvik::PlayEffect EffectPlayer();
    void PlayAnimationAroundHero(Hero& hero, const EffectRef& back, const EffectRef& front, const std::string& tint,
                                 bool heroIsTarget);
    void ReturnToPoolDelayed(float delay, engine::Component& instance, const TemplateRef& from);
    void PlaySingleAnimation(const SingleAnimationRequest& request, const SkillSide& side);
    void PlayMultiPartAnimation(const SkillCast& cast, const std::string& tint, bool hostile);
    void AnimateBasicEffect(const SpecialActionInfo& action);
    // weapon_fire.cpp
    WeaponProjectile& InstantiateProjectile(const WeaponAttackInfo& attack, Vector3 worldPosition);
    Routine FireWeaponsTask(std::vector<Handle<WeaponProjectile>> flyingProjectiles);
    bool HitReachedTargets(WeaponProjectile& projectile, int32_t turn);
    bool FadeIntoFog(WeaponProjectile& projectile, int32_t turn);
    void ShowWeaponManaIfNeeded(WeaponProjectile& projectile, int32_t turn);
    void AnimateManaParticles(float duration, const SpecialAction& action, Vector3 start, int32_t turn, bool small);
    void AnimateManaParticlesScatter(ElementType element, Vector3 start);
    // hits.cpp
    void HitCharacter(Character& target, const AttackInfo& attack, HitDetails details);
    void PlayAttackAnimationIfNeeded(const SpecialActionInfo& action, Character& target);
    void PlayCustomAttackAnimationIfNeeded(const SpecialActionInfo& action, Character& target, bool playAttackSound,
                                           const std::vector<int32_t>* targetsOverride = nullptr);
    Routine PlayCustomAttackAndHit(SpecialAction action);
    void AnimateEnemyDeath(Enemy& enemy, bool markedForRevive);
    void DropLoot(Enemy& enemy, int32_t amount, bool badges);
    Routine ShowLootTask(bool badges, int32_t amount, Vector3 center, Vector3 feet, float delay);
    // titles.cpp
    Routine ShowSpecialTitle(std::string specialId, bool isFamilySpecial, Color color, Color gradientTopColor);
    Routine ShowTitle(std::string key, Color color, Color gradientTopColor, Handle<FreetypeText> title,
                      Handle<engine::CanvasGroup> panel);
    bool ResizeSpecialTitleIfNeeded();
    void FadeInDarkness();
    // Lowers the count and fades nothing by itself. A count of 2 becomes 1, and 0 stays 0, so a
    // surplus call leaves no negative count behind.
    void FadeOutDarkness() { _fadeCount = std::max(_fadeCount - 1, 0); }
    Routine DisplayDarkness();
    // enemy_turn.cpp, specials.cpp
    void ShowEnemyAttack(const EnemyAttackInfo& attack);
    Routine CastHeroSpecialTask(Handle<Hero> caster, const CharacterSpecialInstance* special,
                                SpecialActions specialActions, bool isEventSpecial);
    // The shared pointer comes by value, which gives the routine its own share in the animation
    // data and keeps the data alive until the routine ends.
    Routine ApplySpecialActionAndPlayAnimationTask(EffectTarget caster, std::shared_ptr<const BattleAnimationData> data,
                                                   SpecialActions specialActions, bool isEventSpecial);
    void SortRecords(SkillCast& cast, const SpecialActions& specialActions);
    bool PlayDeadBattlersAnimation(const SkillCast& cast);
    // Owns its cast because it runs on after the call. PlayDeadBattlersAnimation and
    // PlaySingleAnimations are plain methods and can borrow theirs.
    Routine PlaySpecialAnimationTask(SkillCast cast);
    void PlaySingleAnimations(const SkillCast& cast, const std::string& tint);
    // records.cpp, turn_effects.cpp
    Character& GetCharacter(const CharacterInstance& instance) const;
    std::vector<Character*> CharactersOfSide(bool enemies) const;
    // Defaults are filled in from the right, so a call that gives `delayFrames` has to spell out
    // both flags before it. ApplySpecialActions takes the same flags but offers no delay.
    void ApplySpecialAction(const SpecialAction& action, bool applySideEffects = true, bool isMinionEffect = false,
                            int32_t delayFrames = 0);
    void ApplyMainEffect(const SpecialAction& action, Character& view);
    void ApplySpecialActions(const SpecialActions& actions, bool applySideEffects = true, bool isMinionEffect = false);
    void ApplySideEffectsAndPlayAnimation(const SpecialActions& sideEffects, bool isMinionEffect = false);
    void PlayStatusEffectAnimationAndSoundIfNeeded(const SpecialActionInfo& action, Character& target);
    void ApplyAttackNotificationsAndShowTalentsAndPassives(const SpecialActionInfo& action, Character& target);
    void ShowSummon(const SpecialActionInfo& action, Character& master);
    std::shared_ptr<Task> SummonMinion(float delay, const SpecialAction& action);
    // Master and minion come as separate handles, since either view may go while the routine is
    // waiting, and a handle can be tested again afterwards.
    Routine MinionActionTask(Handle<Character> master, Handle<Minion> minion, SpecialAction action);

    // ---- layers ----
    Handle<engine::Object> _elementsGrid, _enemiesPanel, _weaponsPanel;
    Handle<engine::Object> _backgroundAnimationLayer, _animationLayerBehind, _animationLayer, _particlesLayer;
    Handle<engine::LayoutGroup> _heroesLayoutGroup;
    Handle<engine::Object> _heroesBackground, _topButtons, _endingAnchor;
    // `OriginalPosition` is not among the registered fields of a ShakeTarget. It gets its value in
    // the copy that a shake takes, at the moment the shaking starts.
    std::vector<ShakeTarget> _layerShakeTargets;
    Handle<engine::Image> _blackBackgroundImage, _blackout, _checkerboard;
    // InitializeGridTask activates its owner only when all tiles have been made, and then raises
    // its opacity from 0 to 1 while the tiles rise.
    Handle<engine::CanvasGroup> _checkerboardCanvas;
    Handle<BattleBackgroundController> _backgroundController;
    Handle<BattleInfoPanel> _infoPanel;

    // ---- the display ----
    Handle<PvpOverlay> _pvpOverlay;
    Handle<engine::Object> _pvpEnemyInfo, _pvpEnemyRemains, _tieBreakerInfo;
    Handle<StyledText> _pvpEnemyName, _pvpEnemyAlliance, _damageMultiplierText, _turnsText;
    Handle<FreetypeText> _waveText, _waveBossText;
    Handle<engine::CanvasGroup> _waveTitle, _waveBossTitle;
    Handle<StyledText> _timeLeftText, _timeLeftTitle;
    Handle<FreetypeText> _battleTimer;
    Handle<CustomButton> _timeLeftButton, _battleTimerButton;
    Handle<CountdownTimer> _countdownTimer;
    Handle<StyledText> _eventWaveCounter, _normalWaveCounter;
    Handle<ComboText> _comboText;
    Handle<CustomButton> _autoplayButton, _unselectEnemyTargetButton, _fleeButton;
    Handle<engine::Object> _autoplayButtonGlow;
    std::vector<Handle<BattleItem>> _items;
    Handle<engine::Object> _itemsPanel;
    Handle<StyledText> _resourcesCount, _assassinBadgesCount;
    Handle<engine::Object> _resourcesIcon, _assassinBadgesIcon;
    SpriteRef _resourcesSprite, _assassinBadgeSprite;
    Handle<CustomButton> _resourcesCollected, _assassinBadgesCollected;
    TemplateRef _resourcesParticlesTemplate, _assassinBadgeParticlesTemplate;
    Handle<engine::Object> _currentEnemyTarget;
    Handle<engine::Object> _levelPropertiesContainer, _levelPropertiesContainerTop;
    TemplateRef _levelPropertyButtonTemplate, _blessingsInfoTemplate;
    Handle<CustomButton> _blessingButton;
    Handle<StyledText> _blessingsTurnCounter;
    Handle<CustomButton> _battleCodeElementButton;
    Handle<BattleSlider> _battleSlider, _hordeSliderBesideSpecial;
    Handle<BattleCodeElementContainer> _battleCodeElementContainer;
    Handle<BattleCounters> _battleCounters;
    Handle<CustomButton> _elementsHelper;
    SpriteRef _elementsHelperSprite;
    Handle<engine::Object> _gridElementSelectorsTransform, _gridElementSelector1, _gridElementSelector2;

    // ---- titles ----
    Handle<FreetypeText> _specialTitle, _familySpecialTitle, _levelPropertyTitle, _warningTitle;
    Handle<engine::Object> _specialTitleContainer, _familySpecialTitleContainer;
    Handle<engine::CanvasGroup> _specialTitlePanel, _familySpecialTitlePanel, _levelPropertyTitlePanel,
        _warningTitlePanel;
    Color _heroSpecialColor, _heroSpecialGradientTopColor, _enemySpecialColor, _enemySpecialGradientTopColor;
    Color _eventSpecialColor, _eventSpecialGradientColor, _season2EventSpecialColor, _season2EventSpecialGradientColor;

    // ---- tuning ----
    int32_t _manaParticleCount = 10;
    float _specialTitleFastForwardDelay = 0.2f;
    float _enemySpawnDuration = 0.5f;
    // `_shieldAppearCurve` moves the tiles in CreateNewElementsAndAdvance, which clamps its value
    // to the range from 0 to 1. Overshoot is therefore cut off, and the curve has to reach 1 at
    // its end, or the tiles would stop short of their cells.
    engine::Curve _enemySpawnCurve, _shieldAppearCurve;
    int32_t _projectileOffset = 0;
    // The tint that ShowElementsAsActive(false) fades to, about 0.78 in each colour channel. Alpha
    // stays 1, so a dimmed board is darker but no more transparent. The division needs the float,
    // as 200 / 255 in integers is 0.
    Color _disabledElementsColor{200 / 255.0f, 200 / 255.0f, 200 / 255.0f, 1};

    // ---- of the battle at hand ----
    Handle<morvik::BattleActivity> _activity;
    // Seven columns by five rows, with the column first. An entry is empty while its cell has no
    // tile: when the board advances, each old cell is emptied as its tile is taken out, and stays
    // so until another tile moves in.
    Grid<Handle<GridElement>> _elements{7, 5};  // always the board of the step that is being shown
    Vector2 _gridElementSize;
    std::shared_ptr<engine::Material> _gridElementsMaterialInstance;  // of all tiles: its colour dims the board
    std::vector<Handle<Hero>> _heroes;                                // five, kept from battle to battle
    int32_t _heroesCount = 0;
    std::vector<Handle<Enemy>> _enemies;
    IndexedDictionary<std::string, Handle<BattleItem>> _itemIdToItemUi;
    std::vector<Handle<AnimationRoot>> _activeAnimations;
    std::vector<Handle<engine::Component>> _pooledObjects;  // back in their pools, but still where they were shown
    std::vector<Handle<LevelPropertyButton>> _propertyButtons;
    // The map and the list of blessings below hold plain pointers and own nothing, so the entries
    // have to go before the objects that they point to.
    IndexedDictionary<LevelPropertyType, const LevelPropertyClientData*> _levelPropertyDatas;
    std::vector<const BlessingInstance*> _blessings;

    // Starts at -1, which is no index into `_enemies`, so it must be tested before it is used as
    // one.
    int32_t _currentEnemyTargetIndex = -1;
    std::string _selectedItemId;
    Position _selectedHeraldPosition = NoSelection;
    bool _autoplay = false;
    bool _stopNextMoveHintRoutine = false;
    // Written by each SwitchElements: true after two tiles were put back, false again with the
    // next forward exchange.
    bool _lastMoveWasInvalidSwitch = false;
    // Set by GlowElements and cleared by an action delayed by the length of the glow. If that
    // action never ran, the board would not glow again.
    bool _glowing = false;
    bool _showElementsStrengths = false;
    // SwitchElements sets it to 0 once the tiles have arrived, after a return move too. A shuffle
    // leaves it as it is.
    int32_t _currentWeaponWave = 0;  // volleys since the player's move
    bool _itemIsAtWork = false;      // the tiles that it brings together are no move
    int32_t _previousCurrentTurnBombsExploded = 0;
    double _lastManaReceivedSoundTime = 0;
    int32_t _resourcesRewarded = 0, _assassinBadgesRewarded = 0;
    int32_t _lastBattleSecondsLeft = 0;  // 0 stops the timer
    int64_t _lastBattleTimeFractions = -1;
    int32_t _turnCount = 0;   // of this wave
    int32_t _turnsShown = 0;  // of the battle; tells heroes which mana comes late, from an earlier turn
    Vector2 _specialTitleSize;
    int32_t _fadeCount = 0;

    bool _finalSequenceStarted = false, _finalAnimationStarted = false, _concluded = false;
    double _endAnimationStart = 0;
    Handle<CustomButton> _skipButton;

    const TaskTag _battleActionTag{"BattleAction"}, _heroActionTag{"HeroActionTag"}, _enemyActionTag{"EnemyActionTag"};
    const TaskTag _fireWeaponsTag{"FireWeapons"}, _enemyDeathTag{"EnemyDeath"}, _battleParticlesTag{"BattleParticles"};
    const TaskTag _heroSpecialTitleTag{"HeroSpecialTitle"}, _familyHeroSpecialTitleTag{"FamilyHeroSpecialTitle"};
    const TaskTag _levelPropertyTitleTag{"LevelPropertyTitle"}, _darknessTag{"Darkness"};
    // `_elementsActivationTag` keeps the board to one fade at a time, since the running one is
    // killed before the next starts. `_battleInitGridTag` is put on the task of the rising tiles
    // and also given to the PvP overlay.
    const TaskTag _elementsActivationTag{"ElementsActivation"}, _battleInitGridTag{"InitGridTag"};
    const TaskTag _loadEnemiesOnDemandTag{"LoadEnemiesOnDemand"}, _autoplayStartTag{"AutoplayStart"};

    COMPONENT(BattleViewController, ZorBehaviour)
};

}  // namespace morvik
