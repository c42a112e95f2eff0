#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/json/owned.h"
#include "rules/state/timed_resource_state.h"

namespace morvik {

class AdConfiguration;
class AllianceConfiguration;
class BankConfiguration;
class BaseConfiguration;
class BattleConfiguration;
class CasinoConfiguration;
class ChallengeSeasonsConfiguration;
class CharacterLevelUpConfiguration;
class ChatConfiguration;
class CostumeConfiguration;
class EventsConfiguration;
class FacebookConfiguration;
class ForgeConfiguration;
class HeroAscensionConfiguration;
class HeroClassConfiguration;
class InventoryConfiguration;
class LegalConfiguration;
class MapConfiguration;
class MiniGameConfiguration;
class MissionsConfiguration;
class ProfileConfiguration;
class ProgressionConfiguration;
class PvpEventsConfiguration;
class QuestsConfiguration;
class RaidsConfiguration;
class SchedulesGlobalConfiguration;
class ShopConfiguration;
class TrainingCampConfiguration;
class ViralityConfiguration;
class WatchtowerConfiguration;
class WeaponLevelUpConfiguration;
class WeaponsmithConfiguration;

// What the rules read: a section for each feature. It is made anew for every activation (client_config.h) and does not
// change after Init(), so that a state, a battle or a screen may go on with the one that it began with.
//
//     std::shared_ptr<const LogicConfiguration>   keeps the whole configuration alive, the client's part included.
class LogicConfiguration {
public:
    LogicConfiguration();
    ~LogicConfiguration();

    // Builds the tables of the sections and checks them; fails with a GameLogicException at the first fault. Does
    // nothing for a default configuration and for one without quests: they are not complete.
    void Init();
    void InitLootTiers();  // before tables are drawn from or checked

    // Quests, Battle, Map and Shop are set when the parts are put together.
    Owned<EventsConfiguration> Events;
    Owned<PvpEventsConfiguration> PvpEvents;
    Owned<ProgressionConfiguration> Progression;
    Owned<ProfileConfiguration> Profile;
    Owned<MissionsConfiguration> Missions;
    Owned<QuestsConfiguration> Quests;
    Owned<ChallengeSeasonsConfiguration> ChallengeSeasons;
    Owned<BattleConfiguration> Battle;
    Owned<RaidsConfiguration> Raids;
    Owned<BaseConfiguration> Base;
    Owned<MapConfiguration> Map;
    Owned<InventoryConfiguration> Inventory;
    Owned<ForgeConfiguration> Forge;
    Owned<TrainingCampConfiguration> TrainingCamp;
    Owned<CasinoConfiguration> Casino;
    Owned<WatchtowerConfiguration> Watchtower;
    Owned<BankConfiguration> Bank;
    Owned<WeaponsmithConfiguration> Weaponsmith;
    Owned<ShopConfiguration> Shop;
    Owned<AllianceConfiguration> Alliance;
    TimedResourceConfiguration PveEnergy;
    TimedResourceConfiguration PvpEnergy;
    TimedResourceConfiguration VideoAds;
    Owned<CharacterLevelUpConfiguration> CharacterLevelUp;
    Owned<WeaponLevelUpConfiguration> WeaponLevelUp;
    Owned<HeroAscensionConfiguration> HeroAscension;
    Owned<HeroClassConfiguration> HeroClass;
    Owned<CostumeConfiguration> Costumes;
    int32_t InitialGemAmount = 0;
    // Where the common rules lose or double what a player has earned, ours do not, and ours fill up unfinished loot
    // tables. Other servers send rules without this, and refuse, again at each start, who reckons otherwise than they.
    bool HouseRules = false;
    Owned<ChatConfiguration> Chat;
    Owned<ViralityConfiguration> Virality;
    Owned<FacebookConfiguration> Facebook;
    Owned<morvik::AdConfiguration> AdConfiguration;
    int32_t MailExpirationTime = 0;
    bool IsDefault = false;
    Owned<LegalConfiguration> Legal;
    Owned<SchedulesGlobalConfiguration> SchedulesGlobalConfig;
    Owned<MiniGameConfiguration> MiniGame;
    std::optional<std::string> ChatRulesUrl;
    std::optional<std::string> ShareIdeaUrl;
    std::string AccountDeletionHelpshiftPage;

    MODEL(LogicConfiguration)
};

}  // namespace morvik
