/*
 * Shows one message in a scroll view, with an info button if a handler for it was set before
 * Enter.
 */
#include "ui/stack/dialogs/simple_dialog.h"

#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(SimpleDialog) = {
    FIELD(_messageScrollable),
    FIELD(_scroll),
    FIELD(_infoButton),
};

void SimpleDialog::SetMessageKey(const TextKey& key) { _messageScrollable->SetKey(key); }
void SimpleDialog::SetTextSize(TextSize size) { _messageScrollable->SetSize(size); }
void SimpleDialog::SetTextAlignment(engine::Alignment alignment) { _messageScrollable->SetAlignment(alignment); }

void SimpleDialog::SetInfoButtonClick(std::function<void(engine::Transform&)> action) {
    // Cleared first, so an empty action removes an earlier handler and Enter then hides the
    // button.
    _infoButton->OnClick = nullptr;
    if (action) _infoButton->OnClick = [this, action] { action(_infoButton->RectTransform()); };
}

void SimpleDialog::Enter() {
    _infoButton->Owner().SetActive(_infoButton->OnClick != nullptr);
    // A short message fills the view, and so stands in its middle.
    _messageScrollable->Get<engine::FixedLayout>()->Minimum.y = _scroll->Transform().Size().y;
}

// Sets the same scroll position on each call, so a shift while the dialog grows does not last.
void SimpleDialog::OnRevealAnimationFrameFinish() { _scroll->SetVerticalPosition(1); }

}  // namespace morvik
