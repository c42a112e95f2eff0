#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The kind of a battle; each mode answers its own.
MORVIK_ENUM(BattleType, PvE, PvP, PvpEvent, OnBoardingTutorial, Titan, Quest, EventQuest, AllianceWar, HexMap,
            MusicEvent)

// What a tile does besides having a colour.
MORVIK_ENUM(SpecialElementType, None, Match4Horizontal, Match4Vertical, Match4Square, Match5, Bomb, Frozen,
            TargetPracticeColumn, TargetPracticeMatch5, EventSpecial)

// The kinds of damage that a level itself deals.
MORVIK_ENUM(StagePropertyType, None, Poison, Heat)

MORVIK_ENUM(DamageSourceType, None, Weapon, Item, SpecialSkill, StatusEffect, Minion, LevelProperty, CounterAttack,
            TileEffect, PassiveSkill, WarSupport, Reflect, SharedDamage, EnemyNormalAttack, TalentSkill, Family)

// The one word that the screen shows on a hit.
MORVIK_ENUM(AttackNotificationType, None, Dodged, Missed, Countered, Reflected, Resisted, Ethereal, Immune, ResistDeath,
            SupportAttack, Taunt, Protected, CustomAttack, Cursed, Reincarnation, Blaze, Critical, Resurrection,
            Stealth, BuffAmplified, DebuffAmplified, HealArmorReap, LowHealth, DebuffReturn, HealSteal, Blocked,
            HunterStun, FamilyBonus, SoulConnectReflect, LevelProperty, Misfired)

// Whether a player's action may be applied, and if not, why.
MORVIK_ENUM(BattleActionResultCode, Ok, AllEnemiesDead, NoMatches, DeadHeroUsed, NotEnoughMana, NoSpecialPower,
            ElementNotSpecial, UnknownItem, NotEnoughItems, Silenced, Possessed, SpellSlay, HeroesAlive)

}  // namespace morvik
