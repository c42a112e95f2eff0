#pragma once

#include "rules/common/text_key.h"
#include "rules/state/resource_type.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class StyledText;

// Offers the missing food or iron for gems.
class GetMaterialsDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "GetMaterials"; }
    void ConfigureDialog(ResourceType missingResourceType, std::function<void()> shopButtonAction);
    void Resume() override { Close(AskAgain); }

    std::function<void()> AskAgain;  // after the shop, which may have sold what is missing, or the gems for it

private:
    engine::Handle<StyledText> _text;
    engine::Handle<engine::Image> _image;
    engine::Handle<GenericButton> _shopButton;

    COMPONENT(GetMaterialsDialog, AbstractDialog)
};

}  // namespace morvik
