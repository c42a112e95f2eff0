/*
 * Finds the part at a path anew on each call and works on the component it needs there, so a path
 * has to match the template and the part has to carry that component.
 */
#include "ui/toolkit/layout/composite_view.h"

#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(CompositeView) = {};

bool CompositeView::Show(std::string_view path, bool shown) {
    Part(path).SetActive(shown);
    return shown;
}

StyledText& CompositeView::Label(std::string_view path) { return Part<StyledText>(path); }

engine::Image& CompositeView::Picture(std::string_view path) { return Part<engine::Image>(path); }

// Assigns the handler instead of adding one, so the action given last is the one that counts.
void CompositeView::OnTap(std::string_view path, std::function<void()> action) {
    Part<CustomButton>(path).OnClick = std::move(action);
}

}  // namespace morvik
