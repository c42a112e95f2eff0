/*
 * Builds a second, complete set of rules for the scripted battles. Read writes the game's rules as
 * JSON, lays the authored differences over them and reads the result back, so the copy shares no
 * objects with the original. Init then puts the map and the battle section into that copy.
 */
#include "rules/tutorial/tutorial_configuration.h"

#include "core/json/authored_json.h"
#include "core/json/json_handler.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/common/glh.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"

namespace morvik {

MODEL_MEMBERS(TutorialConfiguration) = {MEMBER(Logic), MEMBER(_map), MEMBER(_battle), MEMBER(LevelParameters),
                                        AFTER_READ(Init)};

std::shared_ptr<TutorialConfiguration> TutorialConfiguration::Read(std::string text, const LogicConfiguration& logic) {
    AuthoredJson authored;
    authored.Add(AssetPath, std::move(text));
    JsonNode json = authored.Tree();
    const JsonNode logicJson = JsonHandler::Write(logic);

    JsonNode battle = logicJson.GetField("battle");
    // Replaces whole members: one that is itself an object must be authored in full, as its inner
    // fields are not merged.
    for (const JsonNode::Field& own : authored.Tree().GetField("battle").Fields())
        battle.SetField(own.Key.Str(), own.Value);
    json.SetField("battle", battle);
    json.SetField("logic", logicJson);
    return JsonHandler::Read<std::shared_ptr<TutorialConfiguration>>(json);
}

void TutorialConfiguration::Init() {
    // Both sections must be in place before the battle's Init, which is handed these rules.
    Logic->Map = _map;
    Logic->Battle = _battle;
    _map->Init(nullptr);
    _battle->Init(*Logic);
}

const MapConfiguration& TutorialConfiguration::Map() const { return *_map; }
const BattleConfiguration& TutorialConfiguration::Battle() const { return *_battle; }
const TutorialLevelParameters& TutorialConfiguration::ParametersOf(const LevelId& levelId) const {
    return At(LevelParameters, levelId.Index);
}

}  // namespace morvik
