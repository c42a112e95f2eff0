/*
 * Shows a count on a badge whose template is filled in when first needed, and redraws it only when
 * the count changes.
 */
#include "ui/toolkit/widgets/icons/count_indicator.h"

#include "engine/scene/field_types.h"
#include "ui/toolkit/layout/ui_template_tools.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

const UiTemplateReference CountIndicatorTemplate("CountIndicatorTemplate");

COMPONENT_FIELDS(CountIndicator) = {FIELD(_count)};

void CountIndicator::SetCount(int32_t count) {
    if (std::exchange(_count, count) != count) Refresh();
}

void CountIndicator::Refresh() {
    // Once the badge has been built, a count of 0 must go on, to hide it.
    if (_count <= 0 && Owner().ChildCount() == 0) return;  // most badges never show
    const engine::Object& badge = UiTemplateTools::EnsureTemplate(Owner(), CountIndicatorTemplate);
    badge.Find("Background")->SetActive(_count > 0);
    badge.Find("Label")->SetActive(_count > 0);
    badge.Find("Label")->Get<StyledText>()->SetText(_count > 99 ? "99+" : std::to_string(_count));
}

}  // namespace morvik
