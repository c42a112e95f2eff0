/*
 * Lets the player try a color blind mode on sample shields and stores it when he saves. ToggleMode
 * keeps the choice in the dialog, and Save writes it to the user settings, after a confirmation if
 * the mode was off before.
 */
#include "screens/options/color_blind_mode_dialog.h"

#include <algorithm>

#include "client/runtime/inject.h"
#include "client/services/color_blind_helper.h"
#include "engine/drawing/image.h"
#include "screens/options/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(ColorBlindModeDialog) = {FIELD(_saveButton), FIELD(_shields), FIELD(_choices),
                                          INJECT(_activityManager)};

void ShowColorBlindModeDialog(ActivityManager& screens) {
    ColorBlindModeDialog& dialog = screens.MakeDialog<ColorBlindModeDialog>();
    dialog.ConfigureContent();
    screens.ShowDialogWithoutButtons("options.button.color_blind", dialog, DialogType::Normal);
}

void ColorBlindModeDialog::ConfigureContent() {
    _saveButton->OnClick = [this] { Save(); };
    for (int32_t box = 0; box < std::ssize(_choices); box++) {
        // Choice and checkbox react alike. Boxes 0, 1, 2 and 3 stand for modes 0, 1, 3 and 5; max
        // keeps box 0 from giving -1.
        _choices[box]->OnClick = Checkbox(box).OnClick = [this, box] { ToggleMode(std::max(2 * box - 1, 0)); };
    }
    const int32_t stored = UserSettings::Settings().ColorBlindMode;
    // A stored value outside 0 to 6 is treated as off.
    ToggleMode(stored >= 0 && stored <= 6 ? stored : 0);
}

ToggleButton& ColorBlindModeDialog::Checkbox(int32_t box) const {
    return *_choices[box]->Owner().Find("Toggle")->Get<ToggleButton>();
}

void ColorBlindModeDialog::ToggleMode(int32_t mode) {
    _colorBlindMode = mode;
    // The reverse mapping, which also covers even modes: 3 and 4 both give box 2, and 0 gives box
    // 0.
    for (int32_t box = 0; box < std::ssize(_choices); box++) Checkbox(box).SetToggle(box == (mode + 1) / 2);
    const ColorBlindHelper::Levels levels = ColorBlindHelper::Mapping(mode);
    for (size_t element = 0; element < levels.size(); element++) {
        // One level for red, green and blue gives a gray; at() throws if there are fewer shields
        // than levels.
        _shields.at(element)->SetColor({levels[element], levels[element], levels[element], 1});
    }
}

void ColorBlindModeDialog::Save() {
    // Turning the mode off, or changing one already stored, needs no confirmation.
    if (_colorBlindMode == 0 || UserSettings::Settings().ColorBlindMode != 0) {
        UserSettings::Settings().ColorBlindMode = _colorBlindMode;
        return Close();
    }
    // Cancel uses this alone and leaves the setting as it was.
    const auto closeBoth = _activityManager->CloseThen([dialog = engine::Handle(*this)] {
        if (dialog) dialog->Close();
    });
    const auto switchOn = [mode = _colorBlindMode, closeBoth] {
        UserSettings::Settings().ColorBlindMode = mode;
        closeBoth();
    };
    _activityManager->ShowSimpleDialog(
        "ColorBlindModeConfirmation", "options.button.color_blind", "options.color_blind.confirmation",
        DialogType::DecisionNeeded,
        {{"common.cancel", closeBoth, ButtonStyle::Normal}, {"common.yes", switchOn, ButtonStyle::Red}});
}

}  // namespace morvik
