/*
 * Fills the gallery's sample pages at run time with what their templates cannot hold: icons,
 * prices, timers, counts and selected tabs. One component adds children of its own, while the
 * other looks up existing children by path, so its template and this code must agree on names.
 * Both types have to be registered before a page that uses them is loaded.
 */
#include "devtools/toolkit_pages.h"

#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"
#include "ui/toolkit/widgets/buttons/tabs.h"
#include "ui/toolkit/widgets/icons/common_icons.h"
#include "ui/toolkit/widgets/icons/count_indicator.h"

namespace morvik {

namespace {

// A child for every common icon.
class IconSamples : public engine::Component {
    // Walks the enum's table, so a new icon type appears without a change here; types that have no
    // icon are passed over.
    void OnCreated() override {
        for (const EnumTable::Entry& type : EnumTableOf(IconType{}).Entries()) {
            const CommonIcons::Icon icon = CommonIcons::GetIcon(static_cast<IconType>(type.Value));
            if (icon) UiTemplateReference("ui/icon")->Instantiate<engine::Image>(&Owner()).SetSprite(icon);
        }
    }
    COMPONENT(IconSamples, engine::Component)
};
COMPONENT_FIELDS(IconSamples) = {};

// Does for the page of buttons what a screen's code does.
class ButtonSamples : public engine::Component {
    void OnStart() override {
        Button("Rows/Price").SetContents({"gallery.buy", CommonIcons::GetIcon(IconType::Gold), L(12500)});
        Button("Rows/Skip").SetContents({std::make_shared<ClientTimer>(90)});
        Button("States/Disabled").SetInteractable(false);
        ToggleButton& toggle = *Owner().Find("States/Toggle")->Get<ToggleButton>();
        toggle.SetToggle(true);
        // The state sits behind a shared pointer so that copies of the callback flip the same
        // value. It starts as true, like the toggle, and the first click therefore shows false.
        toggle.OnClick = [&toggle, on = std::make_shared<bool>(true)] { toggle.SetToggle(*on = !*on); };
        Owner().Find("Icons/Inbox")->Get<IconButton>()->SetIndicatorCount(3);
        Owner().Find("Icons/Missions")->Get<IconButton>()->SetIndicatorCount(120);

        using enum TabType;
        for (Tabs* tabs : Owner().GetAllInDescendants<Tabs>()) {
            // Only the object named "Tabs" opens on its second tab and gets a count on its first
            // button; the others open on the first tab.
            const bool first = tabs->Name() == "Tabs";
            tabs->Prepare({ShopFeatured, ShopGems, ShopResources, ShopVip});
            tabs->SwitchTab(first ? ShopGems : ShopFeatured);
            if (first) tabs->Owner().GetInDescendants<TabButton>()->Indicator().SetCount(2);
        }
    }
    // The path must lead to a child with a GenericButton, as neither lookup is checked.
    GenericButton& Button(std::string_view path) { return *Owner().Find(path)->Get<GenericButton>(); }
    COMPONENT(ButtonSamples, engine::Component)
};
COMPONENT_FIELDS(ButtonSamples) = {};

}  // namespace

void RegisterToolkitPageTypes() {
    engine::ComponentType::Register<IconSamples>();
    engine::ComponentType::Register<ButtonSamples>();
}

}  // namespace morvik
