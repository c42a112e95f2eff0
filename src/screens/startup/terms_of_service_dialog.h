#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

namespace engine {
class Graphic;
}
class CustomButton;
class StyledText;

// A link: a text with a line under it, white while it is pressed.
struct LegalLink {
    engine::Handle<CustomButton> Button;
    engine::Handle<StyledText> Text;
    engine::Handle<engine::Graphic> Underline;

    void ShowPressed(bool pressed) const;

    FIELD_STRUCT(LegalLink)
};

// Stands between a player and the game until the current terms are accepted.
class TermsOfServiceDialog : public AbstractDialog {
public:
    using Action = std::function<void()>;
    void ConfigureContent(Action acceptOnClick, Action termsOnClick, Action privacyOnClick, bool newPlayer);

    std::string TrackingId() const override { return "TermsOfService"; }

protected:
    void OnEnabled() override;

private:
    engine::Handle<GenericButton> _acceptButton;
    engine::Handle<StyledText> _description;
    LegalLink _terms;
    LegalLink _privacy;

    COMPONENT(TermsOfServiceDialog, AbstractDialog)
};

}  // namespace morvik
