#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class ActivityManager;
class CustomButton;
class ToggleButton;

// The player picks a mode of the ColorBlindHelper and sees what it does to the tiles. Nothing is stored before Save.
class ColorBlindModeDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "ColorBlindModeDialog"; }
    void ConfigureContent();

private:
    void ToggleMode(int32_t mode);
    void Save();
    ToggleButton& Checkbox(int32_t box) const;

    engine::Handle<GenericButton> _saveButton;
    std::vector<engine::Handle<engine::Image>> _shields;  // red, green, blue, yellow, purple
    std::vector<engine::Handle<CustomButton>> _choices;   // off, deuteranopia, protanopia, tritanopia
    engine::Handle<ActivityManager> _activityManager;
    int32_t _colorBlindMode = 0;

    COMPONENT(ColorBlindModeDialog, AbstractDialog)
};

void RegisterOptionsTypes();

}  // namespace morvik
