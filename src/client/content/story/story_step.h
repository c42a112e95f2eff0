#pragma once

#include <string>

#include "client/content/playlist_type.h"
#include "engine/scene/fields.h"
#include "rules/map/level_id.h"

namespace morvik {

// A dialog of one of the four kinds of story, or the screen on which the player has to do something.
MORVIK_ENUM(StoryStepType, TutorialStory, SeasonStory, QuestStory, OnBoardingBattle, Base, Map, Menu, Profile, HeroMenu,
            ForgeMenu, TrainingMenu, TeamEdit, PveBattle, War, LevelInfo, MiniGameLevel, MiniGameStory)

// Who speaks; Nobody is the narrator. This and the next are also the names of their data files.
MORVIK_ENUM(StoryCharacter, Nobody, MainWoman, MainVillain, BlondeMale, PilotFemale = 5, StoneGuy = 7, HeistFox = 100,
            HeistPanther, WesternCalamity = 110, WesternGunslinger, RaidersLeader, RaidersHunter,
            MercenaryHeadband = 120, MercenaryPonytail, MercenaryTankchair, HalloweenWitch, HalloweenWolfman, Dasha,
            MasterworkCamo, MasterworkGoggles, ClassAssault, ClassMedic, ClassDemolitions, ClassSentry, ClassRecon,
            ClassSupport, ClassWarfighter, ClassEngineer, ClassSpy, ClassSharpshooter, ClassSharpshooterB,
            ClassWarfighterB, AllianceOpsFlying, AllianceOpsNuclear, AllianceOpsHivemind, AllianceOpsCyborg,
            ZombiesShield, ZombiesHorde, ZombiesAntiArmor, ZombiesDemolitions, SummerDiva, SummerShark, S2Detective,
            S2Driver, S2Graffiti, S2StreetChef, S2Mayor, S2LaserEye, S2EvilGroup, S2StoneGuyLeft, S2PilotFemaleLeft,
            S2OldTimers, S2StreetChefLeft, S2MayorGuards, S2Exosuit, S2EvilGroupNameless, S2EvilGroupMemberOne,
            S2EvilGroupMemberTwo, LimitedJocasta, LimitedMagnat, LimitedGold, S2Dragonfist, S2Scorpion,
            S2ScorpionShadowed, S2Gangers, S2GraffitiLeft, MonsterIslandAxxent, MonsterIslandHunter,
            MonsterIslandNapalm, S2Mantis, S2ZombieHorde, S2Darkskull, S2Robogeisha, S2Trigon, MusicRoadie,
            MusicUndertaker, MusicVocals, MutantMoth, MutantClaw, MutantHorns, CostumeViggo, CostumeViggoViking,
            CostumeLillian, CostumeLillianClimber)

MORVIK_ENUM(StoryBackground, SunnyVillage, Base, CountryNight, TheAlps = 4, Icepark, Dam, DamParachuting, DamDiving,
            CarrierDeck, WaterfallJungle, NeonNightClub, Farm, Beach, Powerplant, RedCanyon, CityDay, CityNight,
            WesternTown, WaterfallJungleTutorial, Apocalypse, JungleTemple, HalloweenMoontown, MasterworkTrain,
            AutumnForestBarricades, BlackOpsAirfield, SpookyMansion, ZombieCity, DesertWasteland, EliteManor, BaseNight,
            MachineHall, ZombieBridge, SummerBeachDay, SummerBeachNight, S2DrifterVillage, S2OilFields, S2NeonCity,
            S2DriveIn, S2ShoppingStreet, S2DesertCityView, S2HighwayLights, S2RainyBridge, S2Windmills, S2BackAlley,
            S2ComputerRoom, S2CyberCanyon, S2TowerReservoir, MonsterIsland, S2Deadropolis, S2ThreateningForest,
            S2Airport, S2DriftStreet, S2NeonClub, S2ExecutiveWing, MusicBackstage, MutantSewer, HeroCostumeManor)

// One step of a tutorial flow, or of the story of a level or a quest line.
struct StoryStep {
    std::string Id;  // of its text; screens know the steps by it (tutorial_steps.h)
    StoryStepType Type = StoryStepType::TutorialStory;
    bool IsCheckpoint = false;  // a restart resumes here
    PlaylistType Music = PlaylistType::SameAsPrevious;
    morvik::LevelId LevelId;  // of a battle, a team or a minigame

    // For dialogs.
    StoryBackground Background = StoryBackground::SunnyVillage;
    StoryCharacter Character = StoryCharacter::Nobody;
    std::string CharacterMood;  // a head of the character's art
    bool CharacterOnLeft = false;

    FIELD_STRUCT(StoryStep)
};

// In data files a level is written "province_1/3".
template <>
struct engine::FieldTypeOf<LevelId> {
    static const FieldType Value;
};

}  // namespace morvik
