/*
 * Shows the terms of service with two links and one way to accept. ShowTermsOfServiceDialog hands
 * the dialog its callbacks and puts it up. Accepting stores the version and closes the dialog,
 * after which the start-up sequence begins again and finds the terms accepted.
 */
#include "screens/startup/terms_of_service_dialog.h"

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/services/common_utils.h"
#include "engine/drawing/graphic.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/legal_configuration.h"
#include "screens/startup/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

FIELD_STRUCT_FIELDS(LegalLink) = {FIELD(Button), FIELD(Text), FIELD(Underline)};

COMPONENT_FIELDS(TermsOfServiceDialog) = {
    FIELD(_acceptButton),
    FIELD(_description),
    FIELD(_terms),
    FIELD(_privacy),
};

void ShowTermsOfServiceDialog(ActivityManager& screens, bool firstPrompt) {
    TermsOfServiceDialog& dialog = screens.MakeDialog<TermsOfServiceDialog>();
    const auto accept = [&screens, &dialog] {
        // The version is read at the click, not when the dialog opens. It is stored before the
        // close, since the sequence that follows checks it.
        screens.ProgressManager().AcceptTermsOfService(
            screens.Configurations().LogicConfiguration()->Legal->TermsOfServiceCurrentVersion);
        dialog.Close();
    };
    const auto open = [&screens](void (*openPage)(const LegalConfiguration&)) {
        // openPage is captured by value, because the parameter is gone by the time a link is
        // clicked.
        return [&screens, openPage] { openPage(*screens.Configurations().LogicConfiguration()->Legal); };
    };
    dialog.ConfigureContent(accept, open(&CommonUtils::OpenTermsOfService), open(&CommonUtils::OpenPrivacyPolicy),
                            firstPrompt);
    screens.ShowDialogWithoutButtons({}, dialog, DialogType::DecisionNeeded);
}

void LegalLink::ShowPressed(bool pressed) const {
    const TextColor color = pressed ? TextColor::Default : TextColor::TitleGreen;
    Text->SetColor(color);
    Underline->SetColor(UiStyles::GetTextColor(color));
}

void TermsOfServiceDialog::ConfigureContent(Action acceptOnClick, Action termsOnClick, Action privacyOnClick,
                                            bool newPlayer) {
    _acceptButton->OnClick = std::move(acceptOnClick);
    _terms.Button->OnClick = std::move(termsOnClick);
    _privacy.Button->OnClick = std::move(privacyOnClick);
    _description->SetKey(newPlayer ? "dialog.terms_of_service.description.new_player"
                                   : "dialog.terms_of_service.description.existing_player");
}

void TermsOfServiceDialog::OnEnabled() {
    // The list holds copies of both links, and it is gone after the loop. Each action therefore
    // keeps a copy of its own, whose handles still lead to the same button, text and underline.
    for (const LegalLink& link : {_terms, _privacy}) {
        link.ShowPressed(false);
        for (const bool down : {true, false}) link.Button->AttachAction(down, [link, down] { link.ShowPressed(down); });
    }
}

}  // namespace morvik
