/*
 * Offers the languages as a list of buttons and applies the choice. The opener fills the dialog
 * before showing it, because enabling it schedules a scroll to the button that was remembered
 * during filling. A choice saves the setting, reloads the texts and closes the dialog.
 */
#include "screens/startup/language_picker_dialog.h"

#include <algorithm>

#include "client/content/localisation/language.h"
#include "client/runtime/engine_tools.h"
#include "client/services/user_settings.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "screens/startup/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/glyphs/dynamic_font.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(LanguagePickerDialog) = {
    FIELD(_languageGroup),
    FIELD(_buttonTemplate),
    FIELD(_scrollRect),
};

namespace {

// These are left out of the list even when the language counts as available.
bool IsHiddenLanguage(LanguageType language) {
    using enum LanguageType;
    constexpr LanguageType HiddenLanguages[] = {Turkish,
                                                Arabic,
                                                EnglishUnitedKingdom,
                                                EnglishCanada,
                                                EnglishInternational,
                                                PortugueseBrazil,
                                                Romanian,
                                                Hungarian,
                                                Filipino,
                                                Vietnamese,
                                                Ukrainian,
                                                Belgian,
                                                Mexican};
    return std::find(std::begin(HiddenLanguages), std::end(HiddenLanguages), language) != std::end(HiddenLanguages);
}

}  // namespace

void ShowLanguagePickerDialog(ActivityManager& screens) {
    LanguagePickerDialog& dialog = screens.MakeDialog<LanguagePickerDialog>();
    dialog.ConfigureContent();
    screens.ShowDialog("languages.title", dialog, DialogType::Normal, {ButtonInfo("common.cancel")});
}

void LanguagePickerDialog::SetLanguageButtonContents(GenericButton& button, LanguageType language) {
    button.SetContents({L(engine::Existing(Language::FindLocaleMapping(language)).Name)});
}

void LanguagePickerDialog::ConfigureContent() {
    for (const Language::LocaleMapping& locale : Language::OrderedLanguageLocaleMapping()) {
        const LanguageType language = locale.Type;
        if (!Language::IsLanguageAvailable(language) || IsHiddenLanguage(language)) continue;
        GenericButton& button = _buttonTemplate->Instantiate<GenericButton>(&_languageGroup->Owner());
        button.Owner().SetName(NameOf(language));
        button.InScrollableList = true;
        button.SetMinimumWidth(ButtonWidth);
        button.SetHeight(ButtonHeight);
        button.SetForceUppercase(false);
        button.SetStyle(language == Language::Current() ? ButtonStyle::Highlighted : ButtonStyle::Darkened);
        // Stays empty when the current language is hidden or not available, and the list then
        // opens at its top.
        if (language == Language::Current()) _currentButton = button.Owner();
        SetLanguageButtonContents(button, language);
        // The language is captured by value, since the loop variable is gone by the time of a
        // click.
        button.OnClick = [this, language] { Choose(language); };
    }
}

void LanguagePickerDialog::Choose(LanguageType language) {
    UserSettings::Settings().GameLanguage = language;
    // Saved before the texts are loaded, so the choice is kept even if the app ends during the
    // load.
    UserSettings::Save();
    FontManager::Flush();
    Language::Load(language);
    Close();
}

void LanguagePickerDialog::OnEnabled() {
    // Put off, since a list that was only just enabled may not have its final sizes yet.
    BehaviourExtension::ExecuteDelayedAction(*this, [this] { ScrollToCurrentLanguage(); });
}

// Into the middle of the view, as far as the list's ends allow.
void LanguagePickerDialog::ScrollToCurrentLanguage() {
    // The sizes and positions read below are right only after this.
    engine::Layout::Rebuild(_languageGroup->Transform());
    const float view = _scrollRect->Transform().Size().y, way = _languageGroup->Transform().Size().y - view;
    // `way` is how far the list can travel. At 0 or less it fits into the view, and the division
    // below would have no meaning.
    if (!_currentButton || way <= 0) return _scrollRect->SetVerticalPosition(1);
    // Local y grows upwards, so buttons further down have a more negative y and the sign is
    // turned.
    const float fromTop = -_currentButton->Transform().LocalPosition().y;
    // Position 1 is the top and 0 the bottom. With a view of 600 and a list of 1600, `way` is
    // 1000: a button 800 from the top gives (800 - 300) / 1000 = 0.5 and position 0.5. One at 100
    // gives -0.2, which is held at 0, so the list stays at the top.
    _scrollRect->SetVerticalPosition(1 - std::clamp((fromTop - view / 2) / way, 0.0f, 1.0f));
}

}  // namespace morvik
