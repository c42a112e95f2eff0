#pragma once

#include <memory>
#include <string>

#include "rules/state/language_type.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

namespace engine {
class ScrollView;
class VerticalGroup;
}  // namespace engine

// A button for each language, in that language; the current one is lit and in view.
class LanguagePickerDialog : public AbstractDialog {
public:
    static constexpr int32_t ButtonWidth = 740, ButtonHeight = 110;

    void ConfigureContent();
    static void SetLanguageButtonContents(GenericButton& button, LanguageType language);

    std::string TrackingId() const override { return "LanguagePicker"; }

protected:
    void OnEnabled() override;

private:
    void Choose(LanguageType language);
    void ScrollToCurrentLanguage();

    engine::Handle<engine::VerticalGroup> _languageGroup;
    std::shared_ptr<engine::Template> _buttonTemplate;
    engine::Handle<engine::ScrollView> _scrollRect;
    engine::Handle<engine::Object> _currentButton;

    COMPONENT(LanguagePickerDialog, AbstractDialog)
};

}  // namespace morvik
