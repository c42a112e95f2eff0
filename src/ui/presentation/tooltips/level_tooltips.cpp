#include <algorithm>

#include "client/content/localisation/descriptions/composite_texts.h"
#include "client/content/localisation/descriptions/special_description_helper.h"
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
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/info/info_rows.h"

namespace morvik {

TextKey ActivityManager::GetLevelPropertyDescriptionKey(const LevelPropertyConfiguration& property,
                                                        Id levelPropertyId) {
    const auto config = Configurations().LogicConfiguration();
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

void ActivityManager::ShowStagePropertyInformationBox(Target rect, const LevelPropertyConfiguration& property) {
    ShowStagePropertyInformationBox(rect, std::vector{&property});
}

void ActivityManager::ShowStagePropertyInformationBox(
    Target rect, const std::vector<const LevelPropertyConfiguration*>& properties) {
    if (properties.empty()) return;
    std::vector<TextKey> descriptions;
    for (const auto* property : properties)
        descriptions.push_back(GetLevelPropertyDescriptionKey(*property, property->Id));
    ShowInformationBox(Language::GetLevelPropertyTitleKey(properties.front()->Id), TextKey::Paragraphs(descriptions),
                       rect, 0, engine::Alignment::MiddleLeft);
}

void ActivityManager::ShowAllianceScoreInfo(const AllianceData& allianceData, Target rect) {
    ShowInformationBox("alliance.score.title",
                       TextKey::Format("alliance.score.description", allianceData.Trophies, allianceData.TitanScore,
                                       allianceData.WarScore),
                       rect);
}

namespace {

TextKey DescribeBlessing(const BlessingInstance& blessing, bool showTurnsToTrigger) {
    const bool turns = showTurnsToTrigger && dynamic_cast<const OverTimeBlessingInstance*>(&blessing);
    const std::string key =
        turns ? Language::GetOverTimeBlessingDescriptionKey(blessing) : Language::GetBlessingDescriptionKey(blessing);
    return Language::Literal(Language::GetFormattedTextWithNamedArguments(
        key, [&](const std::string& name) { return blessing.GetTextParameter(name); }));
}

}  // namespace

void ActivityManager::ShowBlessingsInformation(bool showTurnsToTrigger, const SpriteAndTextComponent& rowTemplate,
                                               Target rect,
                                               const std::vector<const BlessingInstance*>& activeBlessings) {
    const TextKey title = "hexmap.blessings.title.yours", message = "level.info.property.description.hexmap_blessing";
    const HexMapState* const hexMap = FeatureStatus::Alliance().HexMap;
    if (!hexMap || !hexMap->HasBlessings()) {
        return ShowInformationBox(title, TextKey::Paragraphs({"hexmap.blessings.no_blessings", message}), rect);
    }

    const auto config = Configurations().LogicConfiguration();
    const BattleConfiguration& battle = *config->Battle;
    std::vector<std::string> ids = hexMap->BlessingsToAmounts.Keys().ToList();
    std::stable_sort(ids.begin(), ids.end(), [&](Id a, Id b) {
        return battle.Blessings.Item(a)->Blessing() < battle.Blessings.Item(b)->Blessing();
    });

    std::vector<engine::Object*> rows;
    for (Id id : ids) {
        const auto active = std::find_if(activeBlessings.begin(), activeBlessings.end(),
                                         [&](const auto* one) { return one->Id() == id; });
        const auto fresh =
            battle.Blessings.Item(id)->CreateInstance(nullptr, hexMap->BlessingsToAmounts.Item(id), nullptr, battle);
        engine::Object& row = engine::Template::Copy(rowTemplate.Owner(), &rect.Owner());
        row.Get<SpriteAndTextComponent>()->Init(
            Configurations().BattleClientConfiguration().GetBlessingIcon(id),
            DescribeBlessing(active == activeBlessings.end() ? *fresh : **active, showTurnsToTrigger));
        rows.push_back(&row);
    }
    ShowInformationBox(title, message, rect, VerticalPosition::Auto, true, false, rows);
}

}  // namespace morvik
