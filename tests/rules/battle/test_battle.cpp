/*
 * Builds battles for tests from a short description and lets a test drive and watch them. A ground
 * is made first: a small configuration written as JSON, with the test's own changes laid over it,
 * and a level with the waves asked for. The battle then initialises itself from that ground and
 * passes itself on as its own source of randomness, which is how it can note each draw. After that
 * a test sets tiles, gives effects, casts or plays, and reads healths, board, draws and log.
 * Set-up makes draws of its own, so the records are emptied last.
 */
#include "tests/rules/battle/test_battle.h"

#include <string_view>

#include "core/json/json_handler.h"
#include "rules/battle/characters/minions/minion_configuration.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/battle_data.h"
#include "rules/battle/modes/battle_result.h"
#include "rules/battle/skills/character_special_instance.h"
#include "rules/battle/skills/family_bonuses/family_bonus_configuration.h"
#include "rules/battle/skills/passives/passive_skill_configuration.h"
#include "rules/battle/skills/talents/talent_skill_configuration.h"
#include "rules/map/level_properties.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/items/item_configuration.h"
#include "rules/model/items/item_data.h"
#include "tests/rules/sample_state.h"

namespace morvik {

namespace {

// Round numbers keep expected damage easy to work out by hand. A new hero in a test's
// configuration starts from these too, so it needs only an id and whatever is different.
constexpr const char* UsualHero = R"({"rarity": 1, "baseHealth": 1000, "baseAttack": 100, "baseDefense": 100,
                                      "maxMana": 100, "specialId": "strike"})";
constexpr const char* UsualEnemy = R"({"element": "Yellow", "baseHealth": 1000, "baseDefense": 100, "maxMana": 100,
                                       "turnsToAttackPerMil": 2000})";
// Attack counts in full and defence by half. A strike with 2000 per mil of 100 attack is 200, less
// half of 100 defence, so it does 150 to a plain dummy. Tests all over rely on such results, so a
// change of a number here shifts their expectations.
constexpr const char* UsualBattle = R"({
    "defaultWeaponId": "default", "minimumDamage": 1, "maxSummonedMinions": 2,
    "damageAttackMultiplierPerMil": 1000, "damageDefenseMultiplierPerMil": 500, "damageDivisorForWeaponsPerMil": 1000,
    "criticalBaseDamageMultiplierIncrementPerMil": 1000, "weakPointHitBaseDamageMultiplierIncrementPerMil": 1000,
    "strongElementBaseDamageMultiplierIncrementPerMil": 500, "weakElementBaseDamageMultiplierDecrementPerMil": 500,
    "strongElementSpecialDamageMultiplierIncrementPerMil": 500, "elementShieldReflectionMultiplierPerMil": 500,
    "monstersSpecialStrengthMultiplierPerMil": 1000, "pvpHeroNormalAttackMultiplierPerMil": 1000,
    "pvpHeroSpecialAttackMultiplierPerMil": 1000, "pvpHeroDefenseMultiplierPerMil": 1000,
    "pvpHeroTurnsToAttackPerMil": 2000, "defaultManaPoints": 100, "defaultManaSpeed": 50, "manaPointsPerManaSpeed": 1,
    "manaPerWeaponAttack": 10, "manaPerWeaponMiss": 5, "manaPerWeaponReachingEndOfTheField": 4,
    "enemyManaPerTurn": 10, "enemyManaPerWeaponHit": 2,
    "heroes": [{"id": "red", "element": "Red"}, {"id": "green", "element": "Green"}, {"id": "blue", "element": "Blue"},
               {"id": "yellow", "element": "Yellow"}, {"id": "purple", "element": "Purple"}],
    "enemies": [{"id": "dummy"}, {"id": "brute", "baseAttack": 100}],
    "weapons": [{"id": "default"}],
    "characterSpecials": [
        {"id": "strike", "typeOfTarget": "Single", "directEffects": [
            {"effectType": "Damage", "basePowerMultiplierPerMil": 2000, "powerMultiplierIncrementPerLevelPerMil": 0}]},
        {"id": "mindless_attack", "sideAffected": "Heroes", "typeOfTarget": "Single", "directEffects": [
            {"effectType": "Damage", "basePowerMultiplierPerMil": 1000, "powerMultiplierIncrementPerLevelPerMil": 0}]}]
})";

// The place of a letter is the value of the enum it stands for, both here and in the next line, so
// the order must follow the enums. Capitals and small letters are told apart: B is a colour and b
// a kind.
constexpr std::string_view ColorLetters = "?RGBYP";
constexpr std::string_view KindLetters = " hvx5bftTe";

// Works on the top level only: a field in the changes replaces the old one whole. A list is not
// merged, so an entry that changes one element of a list has to repeat the others.
JsonNode Overlaid(JsonNode base, const JsonNode& changes) {
    for (const JsonNode::Field& field : changes.Fields()) base.SetField(field.Key.Str(), field.Value);
    return base;
}

// Each entry starts from the one of its id, or from a blank one of the class that its tag names.
template <class T>
void FillTable(BattleConfiguration::Table<T>& table, const JsonNode& entries, const char* tagKey, const char* usual) {
    for (const JsonNode& entry : entries.Items()) {
        const std::string id(entry.GetField("id").Str());
        JsonNode start;
        // A known id comes first, so an entry that changes something already there can leave out
        // its tag and keeps the fields it does not mention. For example, {"id": "dummy",
        // "passiveSkills": ["dread"]} still has the usual 1000 health.
        if (table.ContainsKey(id)) {
            start = JsonHandler::Write(table.Item(id));
        } else if (tagKey) {
            start =
                JsonHandler::Write(std::static_pointer_cast<T>(ModelFamilyOf<T>().Make(entry.GetField(tagKey).Str())));
        } else if constexpr (!std::is_abstract_v<T>) {
            // An abstract class cannot be built with T(), so the branch has to vanish at compile
            // time for such tables; their new entries start from the tag instead.
            start = Overlaid(JsonHandler::Write(T()), ParseJson(usual));
        }
        // The entry becomes a new object that takes the old one's place in the table, so a pointer
        // fetched earlier goes on showing the old values.
        table.SetItem(id, JsonHandler::Read<std::shared_ptr<T>>(Overlaid(start, entry)));
    }
}

void ChangeConfiguration(LogicConfiguration& config, const JsonNode& changes) {
    // Held until the function returns, so the readings inside fill and the last one at the end all
    // happen under it.
    const StrictReading strict;
    BattleConfiguration& battle = *config.Battle;
    OrderedSet<std::string> tables;
    // Notes each key as well, because the plain settings further down have to pass over the
    // tables.
    const auto fill = [&](const char* key, auto& table, const char* tagKey = nullptr, const char* usual = "{}") {
        FillTable(table, changes.GetField(key), tagKey, usual);
        tables.Add(key);
    };
    fill("heroes", battle.Heroes, nullptr, UsualHero);
    fill("alternativeForms", battle.AlternativeForms, nullptr, UsualHero);
    fill("enemies", battle.Enemies, nullptr, UsualEnemy);
    fill("weapons", battle.Weapons, nullptr, R"({"rarity": 1})");
    fill("characterSpecials", battle.CharacterSpecials);
    fill("families", battle.Families);
    fill("waveFormations", battle.WaveFormations);
    fill("statusEffects", battle.StatusEffects, "statusEffect");
    fill("specialProperties", battle.SpecialProperties, "propertyType");
    fill("passiveSkills", battle.PassiveSkills, "passiveSkillType");
    fill("talentSkills", battle.TalentSkills, "talentSkill");
    fill("familyBonuses", battle.FamilyBonuses, "bonusType");
    fill("blessings", battle.Blessings, "blessing");
    fill("minions", battle.Minions, "minionType");
    fill("minionEffects", battle.MinionEffects, "effectType");
    fill("levelProperties", battle.LevelProperties, "propertyType");
    // The one table outside the battle section. Its key is noted like the others, which keeps it
    // from being set on the battle below.
    fill("items", config.Inventory->Items, "itemType");

    // Plain settings are changed by writing the whole section out, replacing fields and reading it
    // back. This has to follow the tables, so that they are written out already filled. Their keys
    // are skipped because the raw lists would overwrite the completed entries with ones that hold
    // only the changed fields.
    JsonNode whole = JsonHandler::Write(battle);
    for (const JsonNode::Field& field : changes.Fields()) {
        if (!tables.Contains(field.Key.Str())) whole.SetField(field.Key.Str(), field.Value);
    }
    JsonHandler::ReadInto(battle, whole);
}

// The pointer is made with an empty owner, so it neither counts references nor ever deletes the
// section. The shipped configuration must therefore outlive its users, and since the cast takes
// away const, nothing may be written through the borrowed section: it would change for every other
// test too.
template <class Section>
void Borrow(Owned<Section>& section, const Owned<Section>& shipped) {
    section = std::shared_ptr<Section>(std::shared_ptr<void>(), const_cast<Section*>(&*shipped));
}

// Adds a formation to the battle and a wave to the level, tied together by an id made from the
// running number, so the first is "wave_1".
void AddWave(const std::vector<Foe>& foes, int32_t specialLevel, BattleConfiguration& battle,
             LevelConfiguration& level) {
    auto formation = std::make_shared<WaveFormation>();
    formation->Id = "wave_" + TextForm(++level.NumberOfWaves);
    WaveConfiguration& wave = level.PredeterminedWaves.emplace_back();
    wave.WaveFormationId = formation->Id;
    for (const Foe& foe : foes) {
        // Taken before the definition is added, so it is the place that one is about to get. A foe
        // without an id leaves a spot in the formation with no enemy: dummy, none, dummy gives the
        // indexes 0, -1, 1 and two definitions.
        const int32_t index = foe.Id.empty() ? -1 : static_cast<int32_t>(wave.EnemyDefinitions.size());
        formation->EnemyPositions.push_back({index, 2, foe.LeftPositionPerMil, foe.BottomPositionPerMil});
        if (foe.Id.empty()) continue;
        EnemyDefinition& definition = *wave.EnemyDefinitions.emplace_back(std::make_shared<EnemyDefinition>());
        definition.Id = foe.Id;
        definition.AscensionLevel = 1;
        definition.SpecialLevel = specialLevel;
    }
    battle.WaveFormations.Add(formation->Id, formation);
}

// Describes the two sides of a battle from a ground. It keeps only a reference, and hands out
// pointers into the ground, so the ground has to live longer than this object.
class TestBattleData : public BattleData {
public:
    explicit TestBattleData(const TestGround& ground) : _ground(ground) {
        for (const std::string& id : ground.SetUp.Heroes) {
            OwnTeam.HeroDefinitions.push_back(HeroDefinition::BasicHeroWithId(id));
            OwnTeam.HeroDefinitions.back().SpecialLevel = ground.SetUp.SpecialLevel;
            if (ground.SetUp.Talented) OwnTeam.HeroDefinitions.back().UnlockedTalentNodeIds.emplace().Add(0);
            // A weapon with the same id as a hero goes to him without being asked for; the others
            // carry the default one.
            const bool hasOwnWeapon = ground.Config->Battle->Weapons.ContainsKey(id);
            OwnTeam.WeaponDefinitions.push_back({hasOwnWeapon ? id : "default", 1, 1});
        }
        LevelProperties.emplace();
        // Every level property in the configuration is in force, so a test switches one on merely
        // by defining it.
        for (const std::string& id : ground.Config->Battle->LevelProperties.Keys()) LevelProperties->push_back(id);
    }

    morvik::BattleType BattleType() const override { return _ground.SetUp.Type; }
    std::optional<LevelId> BattleLevelId() const override { return _ground.Level.Id; }
    const IndexedDictionary<std::string, int32_t>* HeroBlessings() const override { return &_ground.SetUp.Blessings; }
    std::shared_ptr<BattleResult> BattleFleeResult() const override { return std::make_shared<PveBattleResult>(); }

private:
    // Uses the constructor that takes a finished ground, so the configuration is not built a
    // second time.
    void InitLogic(const std::shared_ptr<const LogicConfiguration>&) override {
        Logic = std::make_shared<TestBattle>(_ground, _ground.SetUp.Seed);
    }

    const TestGround& _ground;
};

template <class Side>
std::vector<int32_t> HealthsOf(const Side& side) {
    std::vector<int32_t> healths;
    for (const CharacterInstance* character : side) healths.push_back(character->CurrentHealth);
    return healths;
}

}  // namespace

// Large sections that tests do not change are borrowed from the shipped configuration, while those
// that are changed here get objects of their own.
TestGround::TestGround(BattleSetUp setUp) : SetUp(std::move(setUp)), Config(std::make_shared<LogicConfiguration>()) {
    const LogicConfiguration& shipped = *SampleConfiguration();
    Borrow(Config->CharacterLevelUp, shipped.CharacterLevelUp);
    Borrow(Config->WeaponLevelUp, shipped.WeaponLevelUp);
    Borrow(Config->Costumes, shipped.Costumes);
    Borrow(Config->Events, shipped.Events);
    Borrow(Config->Map, shipped.Map);
    Config->HouseRules = shipped.HouseRules;
    Config->HeroClass = std::make_shared<HeroClassConfiguration>(*shipped.HeroClass);
    Config->Inventory.Create();
    Config->Battle.Create();
    // The usual battle goes in first, so that the test's changes find its entries by id and alter
    // them instead of starting blank ones.
    ChangeConfiguration(*Config, ParseJson(UsualBattle));
    ChangeConfiguration(*Config, ParseJson(SetUp.Config));

    Level.Id = {"province_1", 0};
    Level.ProvinceId = Level.Id.ProvinceId;
    Level.CommonEnemyIds = {"dummy"};
    Level.CommonEnemiesLevel = 1;
    Level.EnemyAttackMultiplierPerMil = 1000;
    // Waves come after the configuration because each adds its formation to the battle section.
    // Adjust follows, so that it can still change everything laid out so far, and InitForTutorial
    // runs on the final state.
    for (const std::vector<Foe>& wave : SetUp.Waves) AddWave(wave, SetUp.SpecialLevel, *Config->Battle, Level);
    if (SetUp.Adjust) SetUp.Adjust(*Config, Level);
    Config->Battle->InitForTutorial();
}

// What is noted is the question and not the answer, so a test can check how often and with what
// chance the rules drew, whatever the seed.
int32_t WatchedRandom::NextInt(int32_t value) {
    Draws.push_back("int(" + TextForm(value) + ")");
    return _random.NextInt(value);
}

int32_t WatchedRandom::NextInt(int32_t minValue, int32_t maxValue) {
    Draws.push_back("range(" + TextForm(minValue) + ", " + TextForm(maxValue) + ")");
    // The number is drawn even when it is not used, so a steady battle goes through the same
    // random sequence as any other. When steady, a range whose ends lie 2 apart gives its middle:
    // from 4 to 6 it is 5. Other ranges keep their drawn value.
    const int32_t drawn = _random.NextInt(minValue, maxValue);
    return _steady && maxValue - minValue == 2 ? minValue + 1 : drawn;
}

bool WatchedRandom::NextBool(int32_t probabilityPerMil) {
    Draws.push_back("bool(" + TextForm(probabilityPerMil) + ")");
    return _random.NextBool(probabilityPerMil);
}

// The ground is a temporary that is gone when the delegated constructor returns, so whatever the
// battle needs later must be copied or shared out of it.
TestBattle::TestBattle(BattleSetUp setUp) : TestBattle(TestGround(setUp), setUp.Seed) {}

// The battle hands itself to its logic as the random source, so the logic's draws pass through the
// noting methods above.
TestBattle::TestBattle(const TestGround& ground, int32_t seed)
    : WatchedRandom(seed, ground.SetUp.Steady),
      BattleLogic(*this, ground.Config),
      _type(ground.SetUp.Type),
      _level(ground.Level) {
    Init(TestBattleData(ground));
    CreateEnemyWaves(_level);
    for (const auto& [id, item] : Config().Inventory->Items) Items.Add(id, std::make_shared<ItemData>(item, 2));

    SetBattleTransitionHandler(&Log);
    // Keeps a copy of the board as it is now and puts it back after a refill, so repeated moves
    // meet the same tiles. A board set later by a test is not the one restored. The function holds
    // a pointer to this battle, which therefore has to stay where it was built.
    if (ground.SetUp.Steady) Log.AfterRefill = [this, first = _board] { _board = first; };
    // Comes last, since building the board and the waves may already have drawn and logged.
    Clear();
}

void TestBattle::Clear() {
    Log.Clear();
    Draws.clear();
}

std::vector<int32_t> TestBattle::HeroHealths() const { return HealthsOf(HeroInstances); }
std::vector<int32_t> TestBattle::EnemyHealths() const { return HealthsOf(CurrentWaveEnemies()); }

// Each string is one row. A colour letter moves on to the next tile, and a kind letter belongs to
// the tile before it, so a row must begin with a colour. In "Rh G" the first tile is R with the
// kind at place 1, the second a plain G; spaces only separate.
void TestBattle::SetBoard(const std::vector<std::string>& rows) {
    for (int32_t y = 0; y < Rows; y++) {
        int32_t x = -1;
        for (const char letter : At(rows, y)) {
            if (const size_t color = ColorLetters.find(letter); color != std::string_view::npos) {
                // Replaces the whole tile, so a kind it had before does not linger when only a
                // colour is given.
                _board[{++x, y}] = {.Element = {static_cast<ElementType>(color)}, .JustSpawned = false};
            } else if (letter != ' ') {
                _board[{x, y}].Element.Special = static_cast<SpecialElementType>(KindLetters.find(letter));
            }
        }
    }
}

// Writes the form that SetBoard reads, with one space between tiles and no letter for a tile
// without a kind, so a board can be compared as text or set again.
std::vector<std::string> TestBattle::BoardRows() const {
    std::vector<std::string> rows(Rows);
    for (int32_t number = 0; number < TotalElements; number++) {
        const ElementData& tile = GetElement(Board::PositionOf(number));
        std::string& row = At(rows, number / Columns);
        if (!row.empty()) row += ' ';
        row += At(ColorLetters, static_cast<int32_t>(tile.Color));
        if (tile.Special != SpecialElementType::None) row += At(KindLetters, static_cast<int32_t>(tile.Special));
    }
    return rows;
}

// Colours prepared in Refills are used up from the front without a draw; with "RG" the first tile
// is R, the second G and the third is chosen as usual.
ElementType TestBattle::ChooseElement() {
    if (Refills.empty()) return BattleLogic::ChooseElement();
    const auto color = static_cast<ElementType>(ColorLetters.find(Refills.front()));
    Refills.erase(0, 1);
    return color;
}

void TestBattle::Give(CharacterInstance& target, const std::string& statusEffectId, int32_t turns,
                      CharacterInstance* caster, int32_t level) {
    const StatusEffectConfiguration& config = *BattleConfig().StatusEffects.Item(statusEffectId);
    // Without a caster the effect counts as coming from an attack of 100, a buff from the target's
    // own side and a debuff from the other. An effect of the same type that the target already has
    // is passed along as the previous one.
    const StatusEffectArguments arguments{
        .Level = level,
        .BaseAttack = caster ? caster->Attack : 100,
        .TurnsDuration = turns,
        .CastedByAlly = caster ? caster->IsEnemy() == target.IsEnemy() : !config.IsDebuff(),
        .Caster = caster,
        .MaxMana = target.MaxMana,
        .Target = &target,
        .PreviousInstance = target.GetFirstStatusEffect(config.StatusEffect())};
    target.AddStatusEffect(config.CreateInstance(arguments), *this, Log.Records,
                           {.IsMainTarget = true, .Caster = caster});
}

// Fills the mana first, so a hero can cast at any moment, and then goes through the same action a
// player's cast uses, with all that follows from it.
void TestBattle::Cast(int32_t heroIndex, const CharacterInstance& target) {
    Hero(heroIndex).CurrentMana = Hero(heroIndex).MaxMana;
    Act<UseHeroSpecialAction>(heroIndex, target.Index, target.IsEnemy());
}

// Uses the special directly and not through an action. The result tells whether it was cast, which
// a test should assert before it looks at the effects.
bool TestBattle::CastAsEnemy(int32_t enemyIndex) {
    Enemy(enemyIndex).CurrentMana = Enemy(enemyIndex).MaxMana;
    return UseEnemySpecial(Enemy(enemyIndex));
}

// Marks the cells as matched itself and hands them over as one finished combo, so they are not
// searched for here and may lie anywhere.
void TestBattle::Fire(ElementType color, const std::vector<Position>& cells) {
    for (const Position cell : cells) _board[cell] = {.Element = {color}, .IsMatched = true};
    ActivateCombosAndContinueMatching({{cells}}, false);
}

// Makes one action per call. The first hero in order who can cast and has a target does so, and
// only if there is none are tiles switched. The choices come from the generator passed in, so with
// a separate one they leave the battle's own draws undisturbed.
void TestBattle::PlayAutomatically(IRandom& random) {
    for (const HeroInstance* hero : HeroInstances) {
        if (!hero->CanUseSpecial()) continue;
        const SideAffectedType side = hero->GetSpecial()->SideAffected();
        const CharacterList targets = GetPossibleTargets(side, SpecialEffectType::None);
        if (targets.empty()) continue;
        const CharacterInstance* target = Pick(targets, random);
        return Act<UseHeroSpecialAction>(hero->Index, target->Index, target->IsEnemy());
    }
    Position p1, p2;
    FindValidMove(p1, p2, random);
    Switch(p1, p2);
}

std::shared_ptr<BattleResult> TestBattle::GetBattleResult() const {
    auto result = std::make_shared<PveBattleResult>();
    // Enemies in waves still to come count as well, and if both sides have fallen it is no
    // victory. Asked in the middle of a battle, it says false.
    result->IsVictory = !EnemiesAliveAnywhere() && AreHeroesAlive();
    return result;
}

}  // namespace morvik
