/*
 * Binds the sections of the game's configuration to the JSON model and prepares them for use once
 * they are filled. Init is the entry point: it sets up loot tiers, then runs the sections' own
 * Init and Validate steps in a fixed order inside one CheckEntry. Sections are reached through
 * pointers and many steps receive the whole configuration, so they can read one another, and the
 * order of calls matters.
 */
#include "rules/configuration/logic_configuration.h"

#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/contradiction.h"
#include "rules/configuration/ad_configuration.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/facebook_configuration.h"
#include "rules/configuration/legal_configuration.h"
#include "rules/configuration/schedules.h"
#include "rules/events/events_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/minigames/casino_state.h"
#include "rules/minigames/mini_game_configuration.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/season/challenge_seasons_configuration.h"
#include "rules/model/base/bank_state.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/recipes.h"
#include "rules/model/base/watchtower_state.h"
#include "rules/model/heroes/configuration/character_level_up_configuration.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/heroes/configuration/hero_ascension_configuration.h"
#include "rules/model/heroes/configuration/hero_class_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/pvp/pvp_events_configuration.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/social/chat_configuration.h"
#include "rules/social/invites/virality_configuration.h"
#include "rules/social/profile/profile_configuration.h"

namespace morvik {

// Members marked Optional may be missing from the data, so code that uses one needs a test or a
// guarantee from its caller. Init tests Quests, and InitLootTiers tests HouseRules.
MODEL_MEMBERS(LogicConfiguration) = {
    MEMBER(Events),
    MEMBER(PvpEvents),
    MEMBER(Progression),
    MEMBER(Profile),
    MEMBER(Missions),
    MEMBER(Quests, Optional),
    MEMBER(ChallengeSeasons),
    MEMBER(Battle, Optional),
    MEMBER(Raids),
    MEMBER(Base),
    MEMBER(Map, Optional),
    MEMBER(Inventory),
    MEMBER(Forge),
    MEMBER(TrainingCamp),
    MEMBER(Casino),
    MEMBER(Watchtower),
    MEMBER(Bank),
    MEMBER(Weaponsmith),
    MEMBER(Shop, Optional),
    MEMBER(Alliance),
    MEMBER(PveEnergy),
    MEMBER(PvpEnergy),
    MEMBER(VideoAds),
    MEMBER(CharacterLevelUp),
    MEMBER(WeaponLevelUp),
    MEMBER(HeroAscension),
    MEMBER(HeroClass),
    MEMBER(Costumes),
    MEMBER(InitialGemAmount),
    MEMBER(HouseRules, Optional),
    MEMBER(Chat),
    MEMBER(Virality),
    MEMBER(Facebook),
    MEMBER(AdConfiguration),
    MEMBER(MailExpirationTime),
    MEMBER(IsDefault, Optional),
    MEMBER(Legal),
    MEMBER(SchedulesGlobalConfig),
    MEMBER(MiniGame),
    MEMBER(ChatRulesUrl, Optional),
    MEMBER(ShareIdeaUrl, Optional),
    MEMBER(AccountDeletionHelpshiftPage),
};

// Defaulted here, below the includes, where the section types are complete; an owning pointer such
// as std::unique_ptr needs that to destroy what it holds.
LogicConfiguration::LogicConfiguration() = default;
LogicConfiguration::~LogicConfiguration() = default;

void LogicConfiguration::InitLootTiers() {
    // Without HouseRules neither Missions nor Alliance gets its loot tiers, while the rest of Init
    // still goes ahead.
    if (!HouseRules) return;
    Missions->InitLootTiers();
    Alliance->InitLootTiers();
}

void LogicConfiguration::Init() {
    // A configuration without Quests, or one flagged IsDefault, is left as it was loaded: no loot
    // tiers, no Init, no Validate. Past this point Map, Battle and Shop are dereferenced untested
    // although they are Optional too, so data with Quests has to bring them as well.
    if (!Quests || IsDefault) return;
    InitLootTiers();
    ConfiguredValue checked;  // the section that is at work: what fails without a place is wrong with that
    // Notes the section before handing it back, so checked is already set when the chained call
    // starts. If Forge's Init fails, checked stands at Forge, having moved on from Base, Map and
    // Battle; Inventory is merely an argument there and is not noted.
    const auto in = [&checked](auto& section) -> auto& {
        checked = *section;
        return *section;
    };
    CheckEntry(checked, [&] {
        // Base receives the whole configuration while the sections below still await their Init,
        // so a step may rely only on what earlier lines have prepared.
        in(Base).Init(*this);
        in(Map).Init(this);
        in(Battle).Init(*this);
        in(Forge).Init(*Inventory);
        in(TrainingCamp).Init(*this);
        in(Weaponsmith).Init(*this);
        in(HeroAscension).Init(*this);
        in(WeaponLevelUp).Init(*this);
        in(HeroClass).Init();
        in(Shop).Init(*this);
        in(Quests).Init();
        in(Missions).Init();
        in(ChallengeSeasons).Init();
        in(PvpEvents).Init();
        in(SchedulesGlobalConfig).Init(*this);

        // Map, HeroClass, Battle and PvpEvents are validated after their own Init above, so these
        // checks see prepared data. Keep a new Validate below the Init of the sections it reads.
        in(Map).Validate();
        in(Raids).Validate();
        in(Inventory).Validate(*this);
        in(HeroClass).Validate(*this);
        in(Progression).Validate(*this);
        in(Events).Validate();
        in(Battle).Validate();
        in(PvpEvents).Validate();
        in(SchedulesGlobalConfig).Init(*this);
    });
}

}  // namespace morvik
