/*
 * Declares a dialog with one message and two images of different size, one of which is shown at a
 * time. Both public configuring methods pass through the private Configure, and one of them has to
 * run before the dialog is shown, since the tracking id is empty until then.
 */
#pragma once

#include <memory>
#include <string>

#include "rules/common/text_key.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

namespace engine {
class Sprite;
}
class StyledText;
// The underlying type given here must be the same as in the enum's definition, or the two will not
// compile together.
enum class IconType : int32_t;

// A short message under the picture of its topic. openers.h has a function for each topic.
class SpecialInfoDialog : public AbstractDialog {
public:
    void ConfigureContent(std::string trackingId, IconType icon, const TextKey& message);
    void ConfigureSmallIconContent(std::string trackingId, std::shared_ptr<engine::Sprite> sprite,
                                   const TextKey& message);

    std::string TrackingId() const override { return _trackingId; }

private:
    void Configure(std::string trackingId, engine::Image& shown, std::shared_ptr<engine::Sprite> sprite,
                   const TextKey& message);

    engine::Handle<StyledText> _messageText;
    engine::Handle<engine::Image> _icon;
    engine::Handle<engine::Image> _iconSmaller;
    std::string _trackingId;

    COMPONENT(SpecialInfoDialog, AbstractDialog)
};

}  // namespace morvik
