/*
 * Defines how a LevelId is read from a data file and lists the fields of a StoryStep.
 */
#include "client/content/story/story_step.h"

#include "core/support/parse_number.h"
#include "engine/scene/field_types.h"

namespace morvik {

namespace {

void ReadLevelId(void* field, const engine::TemplateValue& value, engine::TemplateReader& reader) {
    // The last slash parts the two: "province_1/3" becomes province "province_1" and index 3.
    // Without a slash, or without a number behind it, the value is reported and the field keeps
    // what it had.
    const size_t slash = value.Text.rfind('/');
    const auto index = slash == std::string::npos ? std::nullopt : ParseNumber<int32_t>(value.Text.substr(slash + 1));
    if (!index) return reader.Report(value, value.Text + " is no level");
    *static_cast<LevelId*>(field) = {value.Text.substr(0, slash), *index};
}

}  // namespace

const engine::FieldType engine::FieldTypeOf<LevelId>::Value = {
    .Name = [] { return std::string("level"); },
    .Read = &ReadLevelId,
    .Copy = &engine::CopyField<LevelId>,
};

FIELD_STRUCT_FIELDS(StoryStep) = {
    FIELD(Id),         FIELD(Type),      FIELD(IsCheckpoint),  FIELD(Music),           FIELD(LevelId),
    FIELD(Background), FIELD(Character), FIELD(CharacterMood), FIELD(CharacterOnLeft),
};

}  // namespace morvik
