/*
 * Answers how battles and the things in them look, from tables spread over several data files. The
 * accessors ask a LazyResource in Parts for its table, and the getters search those tables, the
 * object's own fields or its caches by key; the functions at the end hand out the two shared
 * configurations and register the data types. The getters differ in what an unknown key gives: an
 * exception where Required is used, otherwise a plain object, a placeholder picture or null. The
 * battle-only part and the battle items can be unloaded, so references into them must not outlive
 * that.
 */
#include "ui/presentation/client_data/battle_client_configuration.h"

#include "client/content/bundles/bundled_backgrounds.h"
#include "client/content/lazy_resource.h"
#include "client/progress/configuration_manager.h"
#include "core/support/logging.h"
#include "engine/device/engine_log.h"
#include "engine/drawing/material.h"
#include "engine/drawing/texture.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/map/level_properties.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

namespace {

// ---- the files of the parts ----

class ElementsClientConfiguration : public engine::DataFile {
public:
    // The member has the name of its type and hides it inside the class, so the type has to be
    // written with morvik:: here.
    std::map<ElementType, morvik::ElementClientData> ElementClientData;
    DATA_FILE(ElementsClientConfiguration)
};
DATA_FILE_FIELDS(ElementsClientConfiguration) = {FIELD(ElementClientData)};

// Two tables share this file: the weapons' looks and the icons of their passives. Asking for
// either one brings in both.
class BattleClientWeaponConfiguration : public engine::DataFile {
public:
    ClientDataTable<WeaponClientData> Data;
    ClientDataTable<IconClientData> WeaponPassiveData;
    DATA_FILE(BattleClientWeaponConfiguration)
};
DATA_FILE_FIELDS(BattleClientWeaponConfiguration) = {FIELD(Data), FIELD(WeaponPassiveData)};

class BattleClientEnemyConfiguration : public engine::DataFile {
public:
    ClientDataTable<EnemyClientData> Data;
    DATA_FILE(BattleClientEnemyConfiguration)
};
DATA_FILE_FIELDS(BattleClientEnemyConfiguration) = {FIELD(Data)};

class HeroPortraitsClientConfiguration : public engine::DataFile {
public:
    ClientDataTable<HeroPortraitData> HeroPortraitsData;
    DATA_FILE(HeroPortraitsClientConfiguration)
};
DATA_FILE_FIELDS(HeroPortraitsClientConfiguration) = {FIELD(HeroPortraitsData)};

class FamiliesClientConfiguration : public engine::DataFile {
public:
    ClientDataTable<IconClientData> FamiliesClientData;
    DATA_FILE(FamiliesClientConfiguration)
};
DATA_FILE_FIELDS(FamiliesClientConfiguration) = {FIELD(FamiliesClientData)};

class MinionsClientConfiguration : public engine::DataFile {
public:
    ClientDataTable<morvik::MinionClientData> MinionClientData;
    DATA_FILE(MinionsClientConfiguration)
};
DATA_FILE_FIELDS(MinionsClientConfiguration) = {FIELD(MinionClientData)};

class LevelPropertiesClientConfiguration : public engine::DataFile {
public:
    ClientDataTable<LevelPropertyClientData> LevelPropertiesClientData;
    DATA_FILE(LevelPropertiesClientConfiguration)
};
DATA_FILE_FIELDS(LevelPropertiesClientConfiguration) = {FIELD(LevelPropertiesClientData)};

class SpecialsClientConfiguration : public engine::DataFile {
public:
    ClientDataTable<IconClientData> SpecialIconsData;
    DATA_FILE(SpecialsClientConfiguration)
};
DATA_FILE_FIELDS(SpecialsClientConfiguration) = {FIELD(SpecialIconsData)};

class BattleClientStatusEffectConfiguration : public engine::DataFile {
public:
    ClientDataTable<StatusEffectClientData> Data;
    DATA_FILE(BattleClientStatusEffectConfiguration)
};
DATA_FILE_FIELDS(BattleClientStatusEffectConfiguration) = {FIELD(Data)};

class BattleClientItemsConfiguration : public engine::DataFile {
public:
    ClientDataTable<BattleItemClientData> Data;
    DATA_FILE(BattleClientItemsConfiguration)
};
DATA_FILE_FIELDS(BattleClientItemsConfiguration) = {FIELD(Data)};

// True only when the filter is LogKind::Log itself. At another setting the look-ups that ask this
// give the same results but write no warning.
bool IsLoggingVerbose() { return engine::EngineLog::Filter() == LogKind::Log; }

// Null for an unknown id, so callers check before they read. The text of the warning is the prefix
// followed by the id: "Missing asset for " and "wolf" give "Missing asset for wolf".
template <class T>
const T* FindOrWarn(const ClientDataTable<T>& table, const std::string& id,
                    const char* missing = "Missing asset for ") {
    const T* found = FindClientData(table, id);
    if (!found && IsLoggingVerbose()) Logging::LogWarning(missing + id);
    return found;
}

// For keys that must have an entry: it throws instead of giving null, so callers use the result
// unchecked. The words in what stand in the middle of the message, so "a bomb" gives "Cannot
// resolve a bomb for " and then the key. The result refers to the found entry and is no copy, so
// the table has to outlive it.
template <class Table, class Key>
const auto& Required(const Table& table, const Key& key, const char* what) {
    const auto* found = FindClientData(table, key);
    if (!found) throw GameLogicException(std::string("Cannot resolve ") + what + " for " + TextForm(key));
    return *found;
}

}  // namespace

FIELD_STRUCT_FIELDS(BattleTextData) = {
    FIELD(TextSize),
    FIELD(BaseTextColor),
    FIELD(TopGradientColor),
    FIELD(ShadowColor),
};
FIELD_STRUCT_FIELDS(BattleAssets) = {
    FIELD(GridElementMaterial),
    FIELD(AutoplayOn),
    FIELD(AutoplayOff),
};

// BattleSounds::All walks this list, so a name left out here is left out there too. Each entry has
// to be a std::string, because All reads every one as such without looking at its type.
FIELD_STRUCT_FIELDS(BattleSounds) = {
    FIELD(Victory),
    FIELD(Defeat),
    FIELD(TitanBattleOver),
    FIELD(AttackSoundHeroBossHit),
    FIELD(AttackSoundHeroBossArmor),
    FIELD(AttackSoundEnemy),
    FIELD(MeleeAttackEnemy),
    FIELD(DodgeSound),
    FIELD(ShieldsMatch),
    FIELD(ShieldsMatchPre),
    FIELD(ShieldsCombo),
    FIELD(ShieldsBullet),
    FIELD(ShieldsBullet4),
    FIELD(ShieldsBullet5),
    FIELD(WrongMatch),
    FIELD(ShieldsAppear),
    FIELD(Match4Appear),
    FIELD(Match4Trigger),
    FIELD(Match4SquareAppear),
    FIELD(Match4SquareTrigger),
    FIELD(Match5Appear),
    FIELD(Match5Trigger),
    FIELD(ManaReceived),
    FIELD(LootDrop),
    FIELD(HeroSpecialTrigger),
    FIELD(SelectEnemyTarget),
    FIELD(ReviveHero),
    FIELD(EnemyNormalDeathSound),
    FIELD(EnemyBossDeathPrewarmSound),
    FIELD(EnemyBossDeathSound),
    FIELD(EnemyBossDeathScreamSound),
    FIELD(EnemyBossDeathScreamBigSound),
    FIELD(EnterBossWave),
    FIELD(BlazeSound),
};

// Collects the names through the field list, so a new sound needs no change here once it is
// listed. Fields without a name come along as empty strings.
std::vector<std::string> BattleSounds::All() const {
    std::vector<std::string> names;
    // Offset is added to a char pointer because it counts bytes from the start of the struct;
    // added to this directly, it would step by whole BattleSounds objects.
    for (const engine::FieldInfo& field : FieldList)
        names.push_back(*reinterpret_cast<const std::string*>(reinterpret_cast<const char*>(this) + field.Offset));
    return names;
}

FIELD_STRUCT_FIELDS(BattleAnimations) = {
    FIELD(Victory),
    FIELD(Defeat),
    FIELD(TitanFightOver),
    FIELD(MatchedElement),
    FIELD(MatchedElementFailure),
    FIELD(Match5Shock),
    FIELD(Match5Lighting),
    FIELD(Match4Smoke),
    FIELD(Match4Flame),
    FIELD(Match4VerticalShock),
    FIELD(Match4HorizontalShock),
    FIELD(TargetPracticeVerticalShock),
    FIELD(HeroHitBack),
    FIELD(HeroHitFront),
    FIELD(HeroBossHitFront),
    FIELD(HeroHitFatallyFront),
    FIELD(HeroFlashBack),
    FIELD(HeroFlashFront),
    FIELD(HeroPrepareToCastSpecial),
    FIELD(HeroMuzzleFlash),
    FIELD(ReviveHero),
    FIELD(EnemyAppearingOverlay),
    FIELD(EnemyAppearingGradient),
    FIELD(EnemyNormalAttack),
    FIELD(EnemyBossAttack),
    FIELD(EnemyMeleeAttack),
    FIELD(EnemyPrepareToCastSpecial),
    FIELD(EnemyMuzzleFlash),
    FIELD(EnemyDeathAnimations),
    FIELD(MachineDeathAnimation),
    FIELD(AllianceWarRevengeArrows),
    FIELD(AllianceWarRevengeHeal),
    FIELD(AllianceWarRevengeBuff),
    FIELD(HeroBoss),
    FIELD(BasicAttackCheap),
    FIELD(BasicAttackExpensive),
    FIELD(BasicSpecialAttack),
    FIELD(BasicFriendlyEffect),
    FIELD(BasicMinionAttack),
    FIELD(BasicFiendAttack),
    FIELD(Blaze),
    FIELD(HealSteal),
};

FIELD_STRUCT_FIELDS(BattleTemplates) = {
    FIELD(Hero),
    FIELD(Enemy),
    FIELD(Titan),
    FIELD(Projectile),
    FIELD(Minion),
    FIELD(TooltipMinion),
    FIELD(WeaponTrail),
    FIELD(WeaponSmoke),
    FIELD(GridElement),
    FIELD(StatusEffect),
    FIELD(ManaParticles),
    FIELD(ManaParticlesSmall),
    FIELD(ManaParticlesScatter),
    FIELD(EnemyLoot),
    FIELD(DamageText),
    FIELD(FullScreenButton),
};

// Specials is not listed, since it is a cache that fetches files by id and not a value of this
// file.
DATA_FILE_FIELDS(BattleOnlyClientConfig) = {FIELD(Animations), FIELD(Templates)};
// The caches and the parts stay out of this list for the same reason: they have files of their
// own.
DATA_FILE_FIELDS(BattleClientConfiguration) = {FIELD(BattleTextsData), FIELD(Assets), FIELD(Sounds)};

// Ties each part's type to its path. The types above are known only in this source file, so the
// header declares Parts by name alone and holds it through a pointer.
struct BattleClientConfiguration::Parts {
    LazyResource<ElementsClientConfiguration> Elements{"Configuration/BattleData/ElementsConfig"};
    LazyResource<BattleClientWeaponConfiguration> Weapons{"Configuration/BattleData/WeaponData"};
    LazyResource<BattleClientEnemyConfiguration> Enemies{"Configuration/BattleData/EnemyData"};
    LazyResource<HeroPortraitsClientConfiguration> Portraits{"Configuration/BattleData/HeroPortraitsData"};
    LazyResource<FamiliesClientConfiguration> Families{"Configuration/BattleData/FamiliesData"};
    LazyResource<MinionsClientConfiguration> Minions{"Configuration/BattleData/MinionsData"};
    LazyResource<LevelPropertiesClientConfiguration> LevelProperties{"Configuration/BattleData/LevelPropertiesData"};
    LazyResource<SpecialsClientConfiguration> Specials{"Configuration/BattleData/SpecialsClientData"};
    LazyResource<BattleClientStatusEffectConfiguration> StatusEffects{"Configuration/BattleData/StatusEffectData"};
    LazyResource<BattleClientItemsConfiguration> Items{"Configuration/BattleData/BattleItemData"};
    LazyResource<BattleOnlyClientConfig> BattleOnly{"Configuration/BattleData/BattleOnlyConfig"};
    // Both icon collections have the same type; the path alone tells them apart, so a mix-up would
    // still compile.
    LazyResource<IconCollectionConfiguration> BlessingIcons{"Configuration/IconCollections/BlessingIconCollection"};
    LazyResource<IconCollectionConfiguration> PassiveSkillIcons{
        "Configuration/IconCollections/PassiveSkillIconCollection"};
};

BattleClientConfiguration::BattleClientConfiguration() : _parts(std::make_unique<Parts>()) {}
// Defaulted here and not in the header, because unique_ptr can delete Parts only where the struct
// is complete.
BattleClientConfiguration::~BattleClientConfiguration() = default;

// Throws for an element that the table lacks. GetElementHerald and GetHeraldGlowColor come through
// here, so they throw for it as well.
const ElementClientData& BattleClientConfiguration::ElementClientData(ElementType element) const {
    return Required(_parts->Elements.Reference()->ElementClientData, element, "ElementClientData");
}
const ClientDataTable<WeaponClientData>& BattleClientConfiguration::WeaponsClientData() const {
    return _parts->Weapons.Reference()->Data;
}
const ClientDataTable<IconClientData>& BattleClientConfiguration::WeaponPassiveClientData() const {
    return _parts->Weapons.Reference()->WeaponPassiveData;
}
const ClientDataTable<EnemyClientData>& BattleClientConfiguration::EnemiesClientData() const {
    return _parts->Enemies.Reference()->Data;
}
const ClientDataTable<HeroPortraitData>& BattleClientConfiguration::HeroPortraitsData() const {
    return _parts->Portraits.Reference()->HeroPortraitsData;
}
const ClientDataTable<IconClientData>& BattleClientConfiguration::FamiliesData() const {
    return _parts->Families.Reference()->FamiliesClientData;
}
const ClientDataTable<MinionClientData>& BattleClientConfiguration::MinionsData() const {
    return _parts->Minions.Reference()->MinionClientData;
}
const ClientDataTable<LevelPropertyClientData>& BattleClientConfiguration::LevelPropertiesData() const {
    return _parts->LevelProperties.Reference()->LevelPropertiesClientData;
}
const ClientDataTable<IconClientData>& BattleClientConfiguration::SpecialIconsData() const {
    return _parts->Specials.Reference()->SpecialIconsData;
}
const ClientDataTable<StatusEffectClientData>& BattleClientConfiguration::StatusEffectsClientData() const {
    return _parts->StatusEffects.Reference()->Data;
}
const ClientDataTable<BattleItemClientData>& BattleClientConfiguration::BattleItemsClientData() const {
    return _parts->Items.Reference()->Data;
}
const std::map<std::string, SpriteRef>& BattleClientConfiguration::BlessingIdsToIcons() const {
    return _parts->BlessingIcons.Reference()->Data;
}
const std::map<std::string, SpriteRef>& BattleClientConfiguration::PassiveSkillIdsToIcons() const {
    return _parts->PassiveSkillIcons.Reference()->Data;
}
// The reference points into the loaded part, so ask again after UnloadBattleOnlyConfig instead of
// storing it in a longer-lived object.
const BattleOnlyClientConfig& BattleClientConfiguration::BattleOnlyConfig() const {
    return *_parts->BattleOnly.Reference();
}

// Brings in four of the parts ahead of their first use, one after the other; the rest still wait
// until they are asked for. The coroutine keeps only a pointer to this object, which therefore has
// to live until the routine has ended.
Routine BattleClientConfiguration::WarmUpRoutine() const {
    co_yield _parts->Weapons.WarmUpRoutine();
    co_yield _parts->Enemies.WarmUpRoutine();
    co_yield _parts->StatusEffects.WarmUpRoutine();
    co_yield _parts->Portraits.WarmUpRoutine();
}

// The counterpart of UnloadBattleOnlyConfig: both name the same two parts, and one that is added
// here belongs there too.
Routine BattleClientConfiguration::WarmUpBattleOnlyConfig() const {
    co_yield _parts->BattleOnly.WarmUpRoutine();
    co_yield _parts->Items.WarmUpRoutine();
}

// The battle items go along with the battle-only part, so nothing obtained from
// BattleItemsClientData may be held across this call either.
void BattleClientConfiguration::UnloadBattleOnlyConfig() const {
    _parts->BattleOnly.Unload();
    _parts->Items.Unload();
}

// Never null. An unknown id gets a new plain object on each call, so two results for the same
// unknown id are different pointers. The caller shares ownership, and the data stays alive for it
// even if the cache lets go.
std::shared_ptr<const HeroClientData> BattleClientConfiguration::GetHeroData(const std::string& id) const {
    const auto known = HeroesFullData.Get(id);
    return known ? known : std::make_shared<HeroClientData>();
}

const EnemyClientData& BattleClientConfiguration::GetEnemyData(const std::string& id) const {
    // A reference is returned, so the plain entry has to outlive the call. One static object
    // serves all unknown ids, and its address says nothing about which id was asked for.
    static const EnemyClientData Plain;
    const EnemyClientData* const known = FindClientData(EnemiesClientData(), id);
    return known ? *known : Plain;
}

std::shared_ptr<BattleBackgroundData> BattleClientConfiguration::GetBackground(const std::string& id) const {
    // KnownOrPlain comes before the cache, which is asked for the id that comes out of it and not
    // for the one passed in.
    return BattleBackgrounds.Get(BundledBackgroundData::KnownOrPlain(id));
}

SpriteRef BattleClientConfiguration::GetHeroPortrait(const std::string& id) const {
    const HeroPortraitData* hero = FindClientData(HeroPortraitsData(), id);
    // There are two kinds of gap. A hero that is in the table without a portrait is warned of at
    // any log setting, and GetPortrait settles what is shown; an id that is not in the table gets
    // the missing-graphics icon without a warning.
    if (hero && !hero->Portrait) Logging::LogWarning("Missing portrait asset for " + id);
    return hero ? hero->GetPortrait() : CommonIcons::GetMissingGraphicsIcon();
}

SpriteRef BattleClientConfiguration::GetElementHerald(ElementType element, SpecialElementType special,
                                                      const LevelPropertyTable* levelProperties) const {
    // Fetched before anything else, so an element without an entry throws even when the picture
    // would come from a level property.
    const morvik::ElementClientData& look = ElementClientData(element);
    // These specials look the same in every level, so the element's own entry is enough and the
    // level properties are not consulted.
    switch (special) {
        case SpecialElementType::Match4Horizontal: return look.GridMatch4HorizontalImage;
        case SpecialElementType::Match4Vertical: return look.GridMatch4VerticalImage;
        case SpecialElementType::Match4Square: return look.GridMatch4SquareImage;
        case SpecialElementType::Match5: return look.GridMatch5Image;
        case SpecialElementType::TargetPracticeColumn: return look.GridTargetPracticeBombImage;
        case SpecialElementType::TargetPracticeMatch5: return look.GridTargetPracticeMatch5BombImage;
        default: break;
    }
    // What is left depends on the level. Without its properties even a bomb is shown as the plain
    // tile.
    if (!levelProperties) return look.GridImage;

    // The first property that fits and whose file is found decides. If Get gives null, the search
    // goes on: with two bomb properties of which the first has no file, the second one's picture
    // is used, and with no file for either the plain tile is.
    for (const auto& [type, property] : *levelProperties) {
        // A bomb property is told by its class, an event's by its key in the table. The special is
        // compared first, so the cast is made only for bombs.
        if (special == SpecialElementType::Bomb && dynamic_cast<const BombsPropertyConfiguration*>(property)) {
            // Once the file is found, it must have an entry for the element: Required throws here
            // and does not fall back to the plain tile.
            if (const auto bombs = BombLevelProperties.Get(property->Id))
                return Required(bombs->BombsClientData, element, "a bomb");
        } else if (special == SpecialElementType::EventSpecial && type == LevelPropertyType::EventSpecial) {
            if (const auto event = EventSpecialLevelProperties.Get(property->Id))
                return Required(event->EventSpecialClientData, element, "an event's tile");
        }
    }
    return look.GridImage;
}

SpriteRef BattleClientConfiguration::GetSpecialIcon(const std::string& specialId) const {
    const IconClientData* special = FindClientData(SpecialIconsData(), specialId);
    // An enemy's version of a special shares the hero's icon.
    if (!(special && special->Icon) && specialId.ends_with("_enemy")) {
        // ends_with has made sure that find has a hit, so the cut is a real one: "frost_enemy" is
        // looked up again as "frost". The second result replaces the first, and if it is null the
        // missing-graphics icon is shown.
        special = FindClientData(SpecialIconsData(), specialId.substr(0, specialId.find("_enemy")));
    }
    return special ? special->GetIcon() : CommonIcons::GetMissingGraphicsIcon();
}

SpriteRef BattleClientConfiguration::GetBlessingIcon(const std::string& blessingId) const {
    const SpriteRef* const icon = FindClientData(BlessingIdsToIcons(), blessingId);
    // An unknown id and an entry with an empty icon both arrive here as null, so both end with
    // OrPlaceholder.
    return CommonIcons::OrPlaceholder(icon ? *icon : nullptr);
}

// Searches the main file's own table and none of the parts. A type that the file does not list
// throws, so a new BattleTextType needs an entry there before it is asked for.
const BattleTextData& BattleClientConfiguration::GetBattleTextData(BattleTextType type) const {
    return Required(BattleTextsData, type, "BattleTextData");
}

const MinionClientData* BattleClientConfiguration::GetMinionData(const std::string& id) const {
    return FindOrWarn(MinionsData(), id);
}

// Null has two meanings here: the minion is unknown, or it is known but has no template. Only the
// first can bring a warning.
TemplateRef BattleClientConfiguration::GetMinionTemplate(const std::string& id) const {
    const MinionClientData* minion = GetMinionData(id);
    return minion ? minion->Template : nullptr;
}

// A family without an icon gets the same picture as an unknown one, but only the unknown one can
// be warned of.
SpriteRef BattleClientConfiguration::GetFamilyIcon(const std::string& familyId) const {
    const IconClientData* family = FindOrWarn(FamiliesData(), familyId);
    return CommonIcons::OrPlaceholder(family ? family->Icon : nullptr);
}

const LevelPropertyClientData* BattleClientConfiguration::GetLevelPropertyClientData(
    const std::string& levelPropertyId) const {
    return FindOrWarn(LevelPropertiesData(), levelPropertyId);
}

SpriteRef BattleClientConfiguration::GetLevelPropertyIcon(const std::string& levelPropertyId) const {
    const LevelPropertyClientData* property = GetLevelPropertyClientData(levelPropertyId);
    return CommonIcons::OrPlaceholder(property ? property->Icon : nullptr);
}

// Searches the table itself instead of calling GetLevelPropertyClientData, so that the warning
// speaks of an animation. A known property without one gives null and no warning. The property
// keeps ownership of the result, so callers must not delete it.
const BattleAnimationData* BattleClientConfiguration::GetLevelPropertyAnimation(
    const std::string& levelPropertyId) const {
    const LevelPropertyClientData* property =
        FindOrWarn(LevelPropertiesData(), levelPropertyId, "Missing animation for ");
    return property ? property->TurnBasedAnimationData.get() : nullptr;
}

SpriteRef BattleClientConfiguration::GetHeroPassiveSkillIcon(const std::string& passiveSkillId) const {
    const SpriteRef* const icon = FindClientData(PassiveSkillIdsToIcons(), passiveSkillId);
    // Warns of a missing entry only; an entry whose icon is empty goes to OrPlaceholder without a
    // word.
    if (!icon && IsLoggingVerbose()) Logging::LogWarning("Missing asset for " + passiveSkillId);
    return CommonIcons::OrPlaceholder(icon ? *icon : nullptr);
}

DATA_FILE_FIELDS(ItemsClientConfiguration) = {FIELD(ItemsClientData)};

SpriteRef ItemsClientConfiguration::GetImage(const std::string& itemId) const {
    const SpriteRef* image = FindClientData(ItemsClientData, itemId);
    // Unlike the battle look-ups, this one writes its line without asking IsLoggingVerbose, and as
    // an error. An item that is listed with an empty picture gets no line.
    if (!image) engine::EngineLog::Write(LogKind::Error, "Missing image for item '" + itemId + "'");
    return CommonIcons::OrPlaceholder(image ? *image : nullptr);
}

const BattleClientConfiguration& ConfigurationManager::BattleClientConfiguration() {
    // Loaded by the first call and shared by the later ones; if the load leaves the pointer empty,
    // the next call tries again. The type needs morvik:: because inside ConfigurationManager the
    // bare name means this method.
    if (!_battleLooks)
        _battleLooks = engine::Assets::Load<morvik::BattleClientConfiguration>("Configuration/BattleConfig");
    return Present(_battleLooks);
}

const ItemsClientConfiguration& ConfigurationManager::ItemsConfiguration() {
    if (!_itemLooks) _itemLooks = engine::Assets::Load<ItemsClientConfiguration>("Configuration/ItemsConfig");
    return Present(_itemLooks);
}

// The first ten types live in the unnamed namespace above, so no other source file can name them
// and they have to be registered from here. A new part follows the same steps: its class and field
// list, a line in Parts, an accessor and a call here.
void RegisterClientDataTypes() {
    using engine::DataFile;
    DataFile::Register<ElementsClientConfiguration>();
    DataFile::Register<BattleClientWeaponConfiguration>();
    DataFile::Register<BattleClientEnemyConfiguration>();
    DataFile::Register<HeroPortraitsClientConfiguration>();
    DataFile::Register<FamiliesClientConfiguration>();
    DataFile::Register<MinionsClientConfiguration>();
    DataFile::Register<LevelPropertiesClientConfiguration>();
    DataFile::Register<SpecialsClientConfiguration>();
    DataFile::Register<BattleClientStatusEffectConfiguration>();
    DataFile::Register<BattleClientItemsConfiguration>();
    DataFile::Register<BattleOnlyClientConfig>();
    DataFile::Register<BattleClientConfiguration>();
    DataFile::Register<ItemsClientConfiguration>();
    DataFile::Register<HeroClientData>();
    DataFile::Register<HeroSpecialClientData>();
    DataFile::Register<BombPropertyClientConfiguration>();
    DataFile::Register<EventSpecialPropertyClientConfiguration>();
    DataFile::Register<BattleBackgroundData>();
}

}  // namespace morvik
