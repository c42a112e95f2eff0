/*
 * Opens information boxes about stage properties, alliance scores and the blessings of the hex
 * map. Stage properties become one paragraph each under a common title, and blessings become rows
 * copied from a template. Texts with parameters of a blessing are resolved before the box opens,
 * because the instance they are read from may last no longer than one row.
 */
#include <algorithm>

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/descriptions/special_description_helper.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/services/feature_status.h"
#include "engine/scene/template.h"
#include "rules/battle/characters/blessings/blessing_configuration.h"
#include "rules/battle/characters/blessings/blessing_instance.h"
#include "rules/battle/characters/blessings/blessings.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/hexmap/hex_map_state.h"
#include "rules/map/level_properties.h"
#include "rules/social/alliance/alliance_data.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/info/info_rows.h"

namespace morvik {

// Two kinds of property bring a special with them, whose description follows as a second
// paragraph. The lambda is generic because it reads SpecialId and BasePower from either type. The
// general text is looked up by id, the special by the property, so both arguments must mean the
// same property.
TextKey GetLevelPropertyDescriptionKey(ActivityManager& screens, const LevelPropertyConfiguration& property,
                                       const std::string& levelPropertyId) {
    const auto config = screens.Configurations().LogicConfiguration();
    const TextKey description = Language::GetLevelPropertyDescription(config, levelPropertyId);
    const auto withSpecial = [&](const auto& source) {
        const auto special = SpecialDescriptionHelper::MakeSpecial(config, source.SpecialId, 1, source.BasePower);
        return TextKey::Paragraphs({description, SpecialDescriptionHelper::GetKey(special)});
    };
    if (const auto* event = dynamic_cast<const EventSpecialPropertyConfiguration*>(&property))
        return withSpecial(*event);
    if (const auto* code = dynamic_cast<const CodeElementsPropertyConfiguration*>(&property)) return withSpecial(*code);
    return description;
}

void ShowStagePropertyInformationBox(ActivityManager& screens, engine::Transform& rect,
                                     const LevelPropertyConfiguration& property) {
    ShowStagePropertyInformationBox(screens, rect, std::vector{&property});
}

// The first property gives the title for all of them, so their order matters. An empty list opens
// no box, and the pointers must not be null.
void ShowStagePropertyInformationBox(ActivityManager& screens, engine::Transform& rect,
                                     const std::vector<const LevelPropertyConfiguration*>& properties) {
    if (properties.empty()) return;
    std::vector<TextKey> descriptions;
    for (const auto* property : properties)
        descriptions.push_back(GetLevelPropertyDescriptionKey(screens, *property, property->Id));
    screens.ShowInformationBox(Language::GetLevelPropertyTitleKey(properties.front()->Id),
                               TextKey::Paragraphs(descriptions), rect, 0, engine::Alignment::MiddleLeft);
}

void ShowAllianceScoreInfo(ActivityManager& screens, const AllianceData& allianceData, engine::Transform& rect) {
    screens.ShowInformationBox("alliance.score.title",
                               TextKey::Format("alliance.score.description", allianceData.Trophies,
                                               allianceData.TitanScore, allianceData.WarScore),
                               rect);
}

namespace {

// The wording with turns needs both the caller's wish and a blessing that works over time; other
// blessings keep their usual text even when turns are asked for.
TextKey DescribeBlessing(const BlessingInstance& blessing, bool showTurnsToTrigger) {
    const bool turns = showTurnsToTrigger && dynamic_cast<const OverTimeBlessingInstance*>(&blessing);
    const std::string key =
        turns ? Language::GetOverTimeBlessingDescriptionKey(blessing) : Language::GetBlessingDescriptionKey(blessing);
    // The parameters are read here and the result holds finished text, so it stays valid after the
    // blessing is gone.
    return Language::Literal(Language::GetShownText(
        TextKey::NamedFormat(key, [&](const std::string& name) { return blessing.GetTextParameter(name); })));
}

}  // namespace

void ShowBlessingsInformation(ActivityManager& screens, bool showTurnsToTrigger,
                              const SpriteAndTextComponent& rowTemplate, engine::Transform& rect,
                              const std::vector<const BlessingInstance*>& activeBlessings) {
    const TextKey title = "hexmap.blessings.title.yours", message = "level.info.property.description.hexmap_blessing";
    const HexMapState* const hexMap = FeatureStatus::Alliance().HexMap;
    // Without a map or without blessings the box still opens and says that there are none, above
    // the general explanation.
    if (!hexMap || !hexMap->HasBlessings()) {
        return screens.ShowInformationBox(title, TextKey::Paragraphs({"hexmap.blessings.no_blessings", message}), rect);
    }

    const auto config = screens.Configurations().LogicConfiguration();
    const BattleConfiguration& battle = *config->Battle;
    std::vector<std::string> ids = hexMap->BlessingsToAmounts.Keys().ToList();
    // The island may follow newer rules than a battle that is open.
    std::erase_if(ids, [&](const std::string& id) { return !battle.Blessings.ContainsKey(id); });
    // Must follow the filter, since the comparison looks up both ids in the battle's
    // configuration. Ids with equal Blessing() keep the order they came in.
    std::stable_sort(ids.begin(), ids.end(), [&](const std::string& a, const std::string& b) {
        return battle.Blessings.Item(a)->Blessing() < battle.Blessings.Item(b)->Blessing();
    });

    std::vector<engine::Object*> rows;
    for (const std::string& id : ids) {
        // An instance handed in by the caller is preferred, so the row tells that one's values.
        // The first with a matching id counts.
        const auto active = std::find_if(activeBlessings.begin(), activeBlessings.end(),
                                         [&](const auto* one) { return one->Id() == id; });
        // Stands in for a blessing that isn't among the active ones, built from the amount held on
        // the map. It is destroyed at the end of this round, which is why the row gets text and
        // not the instance.
        const auto fresh =
            battle.Blessings.Item(id)->CreateInstance(nullptr, hexMap->BlessingsToAmounts.Item(id), nullptr, battle);
        // Each row begins as a child of the rect's owner and is then handed to the box with the
        // others.
        engine::Object& row = engine::Template::Copy(rowTemplate.Owner(), &rect.Owner());
        row.Get<SpriteAndTextComponent>()->Init(
            screens.Configurations().BattleClientConfiguration().GetBlessingIcon(id),
            DescribeBlessing(active == activeBlessings.end() ? *fresh : **active, showTurnsToTrigger));
        rows.push_back(&row);
    }
    // If the filter has removed all ids, the list is empty and the box shows the explanation
    // alone.
    screens.ShowInformationBox(title, message, rect, VerticalPosition::Auto, true, false, rows);
}

}  // namespace morvik
