#pragma once

#include <string>

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class StyledText;
class Tabs;
class ZorInputField;

// One device shows a code, and the one that enters it plays that account from then on. The game that it leaves can be
// had back here without a code.
class LinkBetweenOsDialog : public AbstractDialog {
public:
    static constexpr size_t CodeLength = 6;

    void ConfigureContent();

    std::string TrackingId() const override { return "LinkBetweenOs"; }

private:
    void GenerateTransferCode();
    void ApplyCode(const std::string& code);

    engine::Handle<Tabs> _tabs;
    engine::Handle<engine::Object> _generateContent;
    engine::Handle<engine::Object> _inputContent;
    engine::Handle<StyledText> _generateInfoText;
    engine::Handle<GenericButton> _generateCodeButton;
    engine::Handle<StyledText> _codeText;
    engine::Handle<engine::Object> _codePlaceholder;
    engine::Handle<StyledText> _inputWarningText;
    engine::Handle<ZorInputField> _inputField;
    engine::Handle<GenericButton> _attemptLinkButton;
    engine::Handle<GenericButton> _otherGameButton;
    engine::Handle<GenericButton> _infoButton;
    engine::Handle<ActivityManager> _activityManager;
    Subscription _tabSwitched;

    COMPONENT(LinkBetweenOsDialog, AbstractDialog)
};

// Brings an account of the released game into a beta build.
class ImportProgressFromProductionDialog : public AbstractDialog {
public:
    static constexpr size_t CodeLength = 7;

    void ConfigureContent();

    std::string TrackingId() const override { return "TransferProgressFromProduction"; }

private:
    void Import();

    engine::Handle<ZorInputField> _inputField;
    engine::Handle<GenericButton> _importButton;
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(ImportProgressFromProductionDialog, AbstractDialog)
};

}  // namespace morvik
