#include "ui/toolkit/toolkit_types.h"

#include "ui/toolkit/layout/screen_fitting.h"
#include "ui/toolkit/layout/sizers.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/glyphs/freetype_font.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"
#include "ui/toolkit/widgets/buttons/press_buttons.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"
#include "ui/toolkit/widgets/icons/icon_label.h"

namespace morvik {

void RegisterToolkitTypes() {
    using engine::ComponentType;
    using engine::DataFile;

    // text
    DataFile::Register<FreetypeFont>();
    DataFile::Register<UiStyles>();
    ComponentType::Register<FreetypeText>();
    ComponentType::Register<StyledText>();

    // layout
    ComponentType::Register<CanvasRefresher>();
    ComponentType::Register<HitArea>();
    ComponentType::Register<ImageSizeFitter>();
    ComponentType::Register<ParentSizer>();
    ComponentType::Register<VisualDeviceSimulator>();
    ComponentType::Register<ZorAspectRatioFitter>();

    // buttons
    ComponentType::Register<ContinuousClickButton>();
    ComponentType::Register<GenericButton>();
    ComponentType::Register<IconButton>();
    ComponentType::Register<LongClickButton>();
    ComponentType::Register<MenuSwapButton>();
    ComponentType::Register<NormalizedCoordinatesButton>();
    ComponentType::Register<PreciseButton>();
    ComponentType::Register<SilentButton>();
    ComponentType::Register<SimpleButton>();
    ComponentType::Register<TabButton>();
    ComponentType::Register<Tabs>();
    ComponentType::Register<ToggleButton>();

    // icons
    DataFile::Register<CommonIcons>();
    DataFile::Register<IconCollectionConfiguration>();
    ComponentType::Register<CountIndicator>();
    ComponentType::Register<IconLabel>();
}

}  // namespace morvik
