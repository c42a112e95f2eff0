/*
 * Fills and opens the short message dialogs that carry a picture of their topic. An opener makes
 * the dialog through the ActivityManager, configures its picture, message and tracking id, and
 * then hands it to ShowDialog with a title key and the buttons. Topic dialogs take the normal
 * picture by way of MakeTopicDialog, while the lack of energy and ShowSmallIconSimpleDialog take
 * the smaller one. Both ways meet in Configure, which lets just one of the two images be seen.
 */
#include "ui/stack/dialogs/special_info_dialog.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/map/map_configuration.h"
#include "rules/social/alliance/alliance_info_type.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/stack/dialogs/openers.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(SpecialInfoDialog) = {FIELD(_messageText), FIELD(_icon), FIELD(_iconSmaller)};

// Takes an icon type and looks its sprite up; the small variant below is given the sprite itself,
// so its picture need not be one of the common icons.
void SpecialInfoDialog::ConfigureContent(std::string trackingId, IconType icon, const TextKey& message) {
    Configure(std::move(trackingId), *_icon, CommonIcons::GetIcon(icon), message);
}

void SpecialInfoDialog::ConfigureSmallIconContent(std::string trackingId, std::shared_ptr<engine::Sprite> sprite,
                                                  const TextKey& message) {
    Configure(std::move(trackingId), *_iconSmaller, std::move(sprite), message);
}

// The image passed as shown must be this dialog's own _icon or _iconSmaller, because it is
// recognised by its address. With any other image both would be hidden.
void SpecialInfoDialog::Configure(std::string trackingId, engine::Image& shown, std::shared_ptr<engine::Sprite> sprite,
                                  const TextKey& message) {
    _trackingId = std::move(trackingId);
    // Both images are switched on every call, not just the wanted one, so a dialog that is
    // configured a second time with the other size does not keep its former picture.
    for (engine::Image* icon : {&*_icon, &*_iconSmaller}) icon->Owner().SetActive(icon == &shown);
    shown.SetSprite(std::move(sprite));
    _messageText->SetKey(message);
}

// ---- the openers ----

namespace {

// The dialog comes back configured but not yet shown: the caller still has to pass it to
// ShowDialog, and can change its frame before that.
SpecialInfoDialog& MakeTopicDialog(ActivityManager& manager, const std::string& trackingId, IconType icon,
                                   const TextKey& message) {
    SpecialInfoDialog& dialog = manager.MakeDialog<SpecialInfoDialog>();
    dialog.ConfigureContent(trackingId, icon, message);
    return dialog;
}

// The type goes into the tracking id alone. Icon and title are the same for all alliance dialogs,
// and the caller chooses the message.
SpecialInfoDialog& MakeAllianceDialog(ActivityManager& manager, AllianceInfoType type, const TextKey& message) {
    return MakeTopicDialog(manager, "AllianceInfo" + NameOf(type), IconType::ButtonAlliances, message);
}

void ShowLackOfEnergy(ActivityManager& manager, const std::string& trackingId, IconType energy,
                      const std::string& topic, ActivityManager::Buttons buttons) {
    // The two texts are found by a fixed pattern: the topic "levelinfo" needs the keys
    // "levelinfo.notenoughenergy.title" and "levelinfo.notenoughenergy.message". A new topic needs
    // both.
    ShowSmallIconSimpleDialog(manager, trackingId, CommonIcons::GetIcon(energy), topic + ".notenoughenergy.title",
                              topic + ".notenoughenergy.message", std::move(buttons));
}

}  // namespace

void ShowAllianceInfoDialog(ActivityManager& screens, AllianceInfoType infoType, std::vector<TextArgument> arguments) {
    TextKey message(Language::GetAllianceInfoKey(infoType));
    // Without arguments the key stays as its constructor made it.
    if (!arguments.empty()) message.Arguments = std::move(arguments);
    screens.ShowDialog("alliance.title", MakeAllianceDialog(screens, infoType, message), DialogType::Normal, {});
}

void ShowAllianceSimpleDialog(ActivityManager& screens, const TextKey& messageKey, std::vector<ButtonInfo> buttons) {
    // The dialog is made while the arguments are evaluated, so it is fully configured by the time
    // ShowDialog starts.
    screens.ShowDialog("alliance.title", MakeAllianceDialog(screens, AllianceInfoType::Generic, messageKey),
                       DialogType::Normal, std::move(buttons));
}

void ShowAllianceSimpleWideDialog(ActivityManager& screens, const TextKey& messageKey,
                                  std::vector<ButtonInfo> buttons) {
    // Kept in a variable, unlike in the narrow variant, because the frame has to get its size
    // before the dialog is shown.
    SpecialInfoDialog& dialog = MakeAllianceDialog(screens, AllianceInfoType::Generic, messageKey);
    dialog.Frame().SetSize(DialogSize::Medium);
    screens.ShowDialog("alliance.title", dialog, DialogType::Normal, std::move(buttons));
}

void ShowChatSimpleDialog(ActivityManager& screens, const std::string& trackingId, const TextKey& messageKey,
                          std::vector<ButtonInfo> buttons) {
    screens.ShowDialog("chat.title", MakeTopicDialog(screens, trackingId, IconType::ButtonChat, messageKey),
                       DialogType::Normal, std::move(buttons));
}

void ShowQuestsSimpleDialog(ActivityManager& screens, const std::string& trackingId, const TextKey& messageKey,
                            std::vector<ButtonInfo> buttons) {
    screens.ShowDialog("quests.title", MakeTopicDialog(screens, trackingId, IconType::ButtonEvents, messageKey),
                       DialogType::Normal, std::move(buttons));
}

void ShowRaidsSimpleDialog(ActivityManager& screens, const std::string& trackingId, const TextKey& messageKey,
                           std::vector<ButtonInfo> buttons) {
    screens.ShowDialog("raids.title", MakeTopicDialog(screens, trackingId, IconType::ButtonPvp, messageKey),
                       DialogType::Normal, std::move(buttons));
}

void ShowMapSwitchSimpleDialog(ActivityManager& screens, MapSeasons mapSeason, const TextKey& sneakPeekTimer) {
    const MapConfiguration& map = *screens.Configurations().LogicConfiguration()->Map;
    // An empty timer id means that there is no countdown to tell of, so the text names the
    // province that unlocks the season. The index counts from zero and the player's number from
    // one: index 11 is shown as 12. With a timer, the fixed text and the timer's text are joined
    // into one key.
    const TextKey message =
        sneakPeekTimer.Id.empty()
            ? TextKey("button.map_switcher.info.description", map.GetProvinceIndex(map.Season2UnlockAtProvince) + 1)
            : TextKey::Intersperse("$$",
                                   std::vector<TextKey>{"map.province.locked.story_continues_timer", sneakPeekTimer});
    // The title depends on the season, so every season needs a key that starts with
    // "season.title." and ends in its name in lower case.
    screens.ShowDialog("season.title." + Language::Lower(mapSeason),
                       MakeTopicDialog(screens, "MapSwitchLocked", IconType::ButtonMap, message), DialogType::Normal,
                       {});
}

void ShowPveEnergySimpleDialog(ActivityManager& screens, const std::string& trackingId,
                               std::vector<ButtonInfo> buttons) {
    ShowLackOfEnergy(screens, trackingId, IconType::PveEnergy, "levelinfo", std::move(buttons));
}

void ShowAllianceEnergySimpleDialog(ActivityManager& screens, const std::string& trackingId,
                                    std::vector<ButtonInfo> buttons) {
    ShowLackOfEnergy(screens, trackingId, IconType::AllianceEnergy, "titaninfo", std::move(buttons));
}

// Title and message are plain key strings here, without arguments; the message becomes a TextKey
// when it is passed on. ShowLackOfEnergy ends here as well, so a change to this dialog also
// changes both energy dialogs.
void ShowSmallIconSimpleDialog(ActivityManager& screens, const std::string& trackingId,
                               std::shared_ptr<engine::Sprite> sprite, const std::string& title,
                               const std::string& message, std::vector<ButtonInfo> buttons) {
    SpecialInfoDialog& dialog = screens.MakeDialog<SpecialInfoDialog>();
    dialog.ConfigureSmallIconContent(trackingId, std::move(sprite), message);
    screens.ShowDialog(title, dialog, DialogType::Normal, std::move(buttons));
}

}  // namespace morvik
