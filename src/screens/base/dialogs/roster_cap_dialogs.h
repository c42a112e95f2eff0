/*
 * Declares one dialog layout for a shop product, with picture, name and a line of text, and two
 * variants that inherit its ConfigureContent unchanged and differ only in type and tracking id.
 */
#pragma once

#include "rules/common/text_key.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class StyledText;

// A product's picture and name, over a line about it.
class ProductDialog : public AbstractDialog {
public:
    // The caller chooses the line, so the same three fields serve both derived dialogs.
    void ConfigureContent(SpriteRef productSprite, const TextKey& itemTitle, const TextKey& line);

private:
    engine::Handle<engine::Image> _image;
    engine::Handle<StyledText> _name, _line;

    COMPONENT(ProductDialog, AbstractDialog)
};

class ShopConfirmationDialog : public ProductDialog {
public:
    std::string TrackingId() const override { return "ShopConfirmation"; }
    COMPONENT(ShopConfirmationDialog, ProductDialog)
};

class CapIncreasedDialog : public ProductDialog {
public:
    std::string TrackingId() const override { return "CapIncreased"; }
    COMPONENT(CapIncreasedDialog, ProductDialog)
};

}  // namespace morvik
