/*
 * Keeps the list of a dialog's buttons and passes everything else on: looks to the DialogFrame
 * below it, closing to the host that DialogActivity::Configure() has set.
 */
#include "ui/stack/dialogs/abstract_dialog.h"

#include "client/runtime/engine_tools.h"
#include "engine/assets/assets.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "ui/stack/activity.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(AbstractDialog) = {};

DialogFrame& AbstractDialog::Frame() { return *Owner().GetInDescendants<DialogFrame>(); }

engine::Image* AbstractDialog::Dimmer() { return Frame().Dimmer(); }

void AbstractDialog::AddButton(GenericButton& button, bool changeParent) {
    Buttons.emplace_back(button);
    // A button that keeps its parent is still in the list, so ClearAllButtonActions() reaches it.
    if (changeParent) Frame().AddButton(button);
}

void AbstractDialog::ClearAllButtonActions() {
    for (const engine::Handle<GenericButton>& button : Buttons) {
        if (button) button->OnClick = nullptr;
    }
}

void AbstractDialog::Close(std::function<void()> onConcluded) {
    // Without a host, `onConcluded` is not called either.
    if (_host) _host->Close(std::move(onConcluded));
}

}  // namespace morvik
