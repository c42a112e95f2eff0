/*
 * Builds the JSON of an operation by walking the description of its class and choosing a value for
 * each member by type and name. Operation remembers the type's name and starts the walk, which
 * goes down through objects and lists to numbers and texts. The same key can mean different things
 * in different operations, so many choices look at the remembered name through Is. Candidates come
 * from the player's state and the rules, and OneOf draws among them, giving a default value when
 * there are none.
 */
#include "tests/soak/guesser.h"

#include "core/json/json_handler.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/map/map_state.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/base/base_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/base/production/recipes.h"
#include "rules/model/heroes/configuration/hero_configuration.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/pvp/pvp_event_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/social/inbox/inbox_state.h"
#include "rules/social/profile/profile_state.h"
#include "rules/state/game_progress.h"
#include "rules/state/operation.h"

namespace morvik {

namespace {

using Ids = std::vector<std::string>;

// Case counts, so callers leave out a first letter that varies: "ostumeId" is found in both
// "costumeId" and "CostumeId".
bool Has(const std::string& key, const char* part) { return key.find(part) != std::string::npos; }

// Every text below a node that stands under the key, or is a key of the object that does.
void Gather(const JsonNode& node, std::string_view key, Ids& found) {
    // Items of a list are searched under the same key, as a list gives them no name of their own.
    for (const JsonNode& item : node.Items()) Gather(item, key, found);
    for (const auto& [name, value] : node.Fields()) {
        // Only fields with another name are searched further; below a match just the first layer
        // is taken. With the key "id", {"a": [{"id": "x"}, {"id": "y"}]} gives x and y.
        if (name.Str() != key) {
            Gather(value, key, found);
            continue;
        }
        if (value.IsString()) found.emplace_back(value.Str());
        for (const JsonNode& item : value.Items()) found.emplace_back(item.Str());
        for (const auto& field : value.Fields()) found.emplace_back(field.Key.Str());
    }
}

template <class Part>
Ids TextsIn(const Part& part, std::string_view key) {
    // Repeated texts are kept, so one that occurs twice is drawn twice as often.
    Ids found;
    Gather(JsonHandler::Write(part), key, found);
    return found;
}

}  // namespace

JsonNode Guesser::Operation(OperationType type) {
    // Must be set before Object runs, because the guesses below it ask Is about this name.
    _operation = NameOf(type);
    // The sample serves only to reach the model of the actual class. The namespace is spelled out
    // because the plain name would mean this method.
    const auto sample =
        std::static_pointer_cast<morvik::Operation>(ModelFamilyOf<morvik::Operation>().Make(_operation));
    JsonNode json = Object(sample->ActualModel());
    // Set after the guessing, so that these two values stand whatever was guessed for them.
    json.SetField("operationType", JsonNode(_operation));
    json.SetField("randomSeed", JsonNode(0));
    return json;
}

JsonNode Guesser::Object(const ModelInfo& model) {
    // Teams and levels are made whole, since members guessed one by one would hardly ever fit
    // together.
    if (model.TypeName() == "TeamDefinition") return Team();
    if (model.TypeName() == "LevelId") return Level();
    JsonNode object = JsonNode::Object();
    for (const ModelInfo::Member& member : model.Members()) {
        // Tags are left out, and optional members half of the time; a member that is not optional
        // costs no draw here.
        if (member.Tag || (member.Optional && _random.NextInt(2) == 0)) continue;
        object.AddField(member.Key, Value(*member.Type, std::string(member.Key.Str())));
    }
    return object;
}

JsonNode Guesser::Value(const TypeInfo& type, const std::string& key) {
    switch (type.Kind) {
        case TypeKind::Int64:
        case TypeKind::Int32:
        case TypeKind::Float: return JsonNode(Number(key));
        case TypeKind::Bool: return JsonNode(_random.NextInt(2) == 0);
        // One text in 40 is wrong on purpose; an empty list of candidates gives an empty text.
        case TypeKind::String: return JsonNode(_random.NextInt(40) == 0 ? "nonsense" : OneOf(Texts(key)));
        case TypeKind::Enum: return OneOf(type.Names().Entries()).Node;
        case TypeKind::List:
        case TypeKind::Set: return List(*type.Item, key);
        // An object whose model has a family gets a bare node instead of a guess.
        case TypeKind::Object: return type.Model().Family() ? JsonNode() : Object(type.Model());
        case TypeKind::Optional:
        // The wrapper is dropped but the key is kept, so the value inside is still guessed by its
        // member's name.
        case TypeKind::Pointer: return Value(*type.Item, key);
        default: return JsonNode::Array();
    }
}

JsonNode Guesser::List(const TypeInfo& item, const std::string& key) {
    JsonNode list = JsonNode::Array();
    if (key == "nodeIds") {
        // Makes a run from 0 without gaps and never an empty one: a draw of 2 gives 0, 1, 2.
        for (int32_t node = 0, last = _random.NextInt(3); node <= last; node++) list.Add(JsonNode(node));
        return list;
    }
    // The number of teams must match the player's; other lists get 0 to 3 items, each guessed by
    // the key of the list.
    const int32_t count = key == "teams" ? _state.Heroes->MainTeamsCount : _random.NextInt(4);
    for (int32_t i = 0; i < count; i++) list.Add(Value(item, key));
    return list;
}

int64_t Guesser::Number(const std::string& key) {
    // One number in 40 is negative or at the edge of 32 bits, whatever its key.
    if (_random.NextInt(40) == 0) return OneOf(std::array{-1, -1000, INT32_MAX, INT32_MIN});
    // Has to stand before the general "Time" rule, which would make these two end at this very
    // moment.
    if (key == "expirationTime" || key == "endTime") return _state.Time + 86'400;
    if (key.ends_with("Time")) return _state.Time;
    // Draws of 0 and 1 give 0 and a draw of 2 gives 1, so one level in three is 1.
    if (key == "level" && Is("Convert")) return _random.NextInt(3) / 2;
    if (key == "duration") return 86'400;
    if (key == "amount") return _random.NextInt(1, 2000);
    if (key == "requiredPoints") {
        const auto* path = _state.ChallengeSeason->CurrentChallengeSeasonPath();
        return path ? OneOf(path->Milestones.Keys().ToList()) : 0;
    }
    // The limit is itself drawn, which favours small numbers: 0 can come up under every limit,
    // larger numbers only under the larger ones.
    return _random.NextInt(_random.NextInt(1, 6));
}

// The first rule that fits wins, so narrow ones stand before wide ones: "ownedHeroIdTo" before
// "ownedHero", and "trackId" in a season before other tracks. A new rule must go above any wider
// one that would catch its key.
Ids Guesser::Texts(const std::string& key) const {
    const LogicConfiguration& rules = *_state.Config;
    if (Has(key, "ostumeId")) {
        Ids costumes;
        for (const auto& hero : rules.Battle->Heroes.Values()) {
            if (hero->IsCostume()) costumes.push_back(hero->Id);
        }
        return costumes;
    }
    if (key.starts_with("ownedHeroIdTo")) return {"0", "1"};  // so that some grow far
    if (key.starts_with("ownedWeaponIdTo")) {
        const Ids owned = _state.Weapons->OwnedIdToWeaponDefinitions.Keys().ToList();
        // Few candidates, so that the same weapons are picked again and again.
        return {"5", owned.empty() ? "5" : owned.back()};
    }
    if (Has(key, "ownedHero")) return _state.Heroes->OwnedIdToHeroDefinitions.Keys().ToList();
    if (Has(key, "ownedWeapon")) return _state.Weapons->OwnedIdToWeaponDefinitions.Keys().ToList();
    // "slotId" fits here, while "lotteryId" also contains "lot" and is kept for the products
    // below.
    if (Has(key, "lot") && !Has(key, "lottery")) return Slots();
    if (key == "itemId") return Is("Forge") ? TextsIn(*rules.Forge, "itemId") : rules.Inventory->Items.Keys().ToList();
    if (key == "recipeId")
        return Is("Weaponsmith") ? TextsIn(*rules.Weaponsmith, "id") : TextsIn(*rules.TrainingCamp, "id");
    if (key == "productId" || key == "lotteryId") return rules.Shop->Products.Keys().ToList();
    if (key == "offerId") return rules.Shop->Offers.Keys().ToList();
    if (key == "provinceId") return rules.Map->Provinces({}, {}).Keys().ToList();
    if (key == "configId") return rules.Quests->QuestLines.Keys().ToList();
    if (key == "mailId") return TextsIn(*_state.Inbox, "inbox");
    if (key == "teamId") return {"main_0", "main_1", "rare", "epic", "legendary", "zombie", "hexmap_attack"};
    if (key == "avatarId") return {_state.Profile->AvatarId};
    if (key == "avatarBackgroundId" || key == "avatarPinId") return {"default"};
    if (key == "activeDailyMissionTracks") return {"daily_food", "daily_iron", "daily_battles", "daily_xp"};
    if (key == "trackId" && Is("Season")) return _state.Missions->ChallengeSeasonFixedMissions.Keys().ToList();
    if (key == "trackId") return _state.Missions->MissionTracks.Keys().ToList();
    if (key == "id" && Is("Wanted")) return _state.Missions->WantedMissions.Keys().ToList();
    if (key == "id" && Is("QuestMission")) return _state.Missions->QuestMissions.Keys().ToList();
    if (key == "transactionId") return {std::to_string(_state.Time)};
    return {"Ann", "Bob the Brave", "Carla"};
}

// Those of the building that the operation is named after, when there are any.
Ids Guesser::Slots() const {
    Ids all = _state.Config->Base->Slots.Keys().ToList(), fitting;
    for (const std::string& slot : all) {
        const BuildingState* const building = _state.Base->TryGetBuildingState(slot);
        // A slot with a building fits if the operation's name contains the building's type, one
        // without a building only if it contains "CreateBuilding". When none fits, all are
        // returned, so that a guess is still made and can be refused.
        if (building ? Is(NameOf(building->TypeOfBuilding()).c_str()) : Is("CreateBuilding")) fitting.push_back(slot);
    }
    return fitting.empty() ? all : fitting;
}

JsonNode Guesser::Team() {
    const bool tournament = Is("PvpEvent");
    // An operation of the event gets a team for the event's requirements, any other a team for a
    // rarity drawn here.
    TeamDefinition team = _state.Heroes->GetBestPvpEventDefenseTeam(
        tournament ? _state.PvpEvents->RarityRequirementsId() : OneOf(Ids{"", "rare", "epic"}),
        tournament ? _state.PvpEvents->ElementRequirementsId() : "");
    // Now and then the first place goes to any owned hero, who may break the requirement or
    // already be in the team.
    if (_random.NextInt(4) == 0) team.TeamMembers[0].OwnedHeroId = OneOf(Texts("ownedHero"));
    return JsonHandler::Write(team);
}

JsonNode Guesser::Level() {
    LevelId level = _state.Map->GetCurrentLevelId(MapSeasons{}, LevelDifficultyMode{});
    // The two draws are independent, so about a quarter of the guesses keep the current level as
    // it is.
    if (_random.NextInt(2) == 0) level.ProvinceId = OneOf(Texts("provinceId"));
    if (_random.NextInt(2) == 0) level.Index = static_cast<int32_t>(Number("index"));
    // Among these are the outposts, and perhaps some that new rules have taken out.
    if (Is("RequestOpponent")) level = {"province_" + std::to_string(_random.NextInt(1, 10)), _random.NextInt(5)};
    return JsonHandler::Write(level);
}

}  // namespace morvik
