/*
 * Declares the dialog body that shows one message, with setters for its text, size and alignment
 * and a click action for an info button. The owner fills it through these setters, and
 * SimpleDialogId has to be set before TrackingId is read, since the id is put together anew at
 * each call.
 */
#pragma once

#include <functional>
#include <string>

#include "engine/layout/layout.h"
#include "rules/common/text_key.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/text/text_styles.h"

namespace morvik {

namespace engine {
class ScrollView;
}
class StyledText;

// The body of every dialog that is only a message; a long one scrolls.
class SimpleDialog : public AbstractDialog {
public:
    static constexpr int32_t HighPriority = 10, MediumPriority = 5;

    std::string SimpleDialogId;

    void SetMessageKey(const TextKey& key);
    void SetTextSize(TextSize size);
    void SetTextAlignment(engine::Alignment alignment);
    void SetInfoButtonClick(std::function<void(engine::Transform&)> action);

    // A SimpleDialogId of "InvalidName" gives "SimpleInvalidName"; an empty one leaves just
    // "Simple".
    std::string TrackingId() const override { return "Simple" + SimpleDialogId; }
    void Enter() override;
    void OnRevealAnimationFrameFinish() override;

private:
    engine::Handle<StyledText> _messageScrollable;
    engine::Handle<engine::ScrollView> _scroll;
    engine::Handle<GenericButton> _infoButton;

    COMPONENT(SimpleDialog, AbstractDialog)
};

}  // namespace morvik
