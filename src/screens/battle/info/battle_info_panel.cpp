/*
 * Shows either an item that waits for its target or the sheet of a battler, in one panel with one
 * state. SetPanelState switches the parts to match that state. While an item waits, requests for a
 * battler's sheet are turned away, until Hide ends the wait. A battler's sheet lasts as long as a
 * finger is down; the item's part stays until it is hidden.
 */
#include "screens/battle/info/battle_info_panel.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/input/pointer.h"
#include "screens/battle/info/character_info_sheet.h"
#include "screens/battle_views/battlers/character.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(BattleInfoPanel) = {
    FIELD(_itemInfoPanel),         FIELD(_itemInfoTitle),
    FIELD(_itemInfoMessage),       FIELD(_itemInfoChooseTargetText),
    FIELD(_itemInfoIcon),          FIELD(_itemInfoAutoCastButton),
    FIELD(_closeAreaItem),         FIELD(_characterSheet),
    INJECT(_configurationManager),
};

void BattleInfoPanel::SetCloseButtonAction(std::function<void()> action) {
    _closeAreaItem->OnClick = std::move(action);
}
engine::Transform& BattleInfoPanel::AutoCastButtonTransform() const { return _itemInfoAutoCastButton->Transform(); }

void BattleInfoPanel::SetPanelState(InfoPanelState state) {
    _panelState = state;
    const bool ofBattler = state == InfoPanelState::Hero || state == InfoPanelState::Enemy;
    _itemInfoPanel->SetActive(state == InfoPanelState::BattleItem);
    _closeAreaItem->Owner().SetActive(state == InfoPanelState::BattleItem);
    _characterSheet->Owner().SetActive(ofBattler);
    Owner().SetActive(state != InfoPanelState::Hidden);
    // Forgetting the battler turns Refresh into a no-op and keeps it from reading the stored
    // instance and level properties after the sheet has closed.
    if (!ofBattler) _character = nullptr;
}

// Keeps the arguments for Refresh. The instance and the level properties are held by address, so
// both must live as long as the sheet is open.
void BattleInfoPanel::ShowCharacterInfo(Character& view, const CharacterInstance& instance, bool isPvp,
                                        const LevelPropertyTable& levelProperties) {
    if (WaitingForItemTarget) return;
    EnsureInjection();
    _character = view;
    _characterInstance = &instance;
    _isPvp = isPvp;
    _levelProperties = &levelProperties;

    // The layout is asked for on each call and also picks the state, so Hero and Enemy here tell
    // which layout is in use.
    const bool asHero = CharacterInfoSheet::UsesHeroLayout(instance, *_configurationManager);
    SetPanelState(asHero ? InfoPanelState::Hero : InfoPanelState::Enemy);
    _characterSheet->Show({instance, asHero, isPvp, levelProperties, *_configurationManager});
}

// Runs the whole display again with the same arguments, so changes in the instance since then show
// up.
void BattleInfoPanel::Refresh() {
    if (_character) ShowCharacterInfo(*_character, *_characterInstance, _isPvp, *_levelProperties);
}

void BattleInfoPanel::ShowItemInfo(const std::string& itemId, bool hasTargets, bool targetsAll,
                                   bool isFirstTutorialBattleActive, std::function<void()> onAutoCastClick) {
    EnsureInjection();
    WaitingForItemTarget = true;
    _itemInfoTitle->SetKey(Language::GetItemNameKey(itemId));
    _itemInfoMessage->SetKey(_configurationManager->GetItemDescription(itemId));
    _itemInfoIcon->SetSprite(_configurationManager->ItemsConfiguration().GetImage(itemId));
    // Targeting all wins over the other cases for the text, while the colour depends on hasTargets
    // alone.
    _itemInfoChooseTargetText->SetKey(targetsAll   ? "battle.useitem"
                                      : hasTargets ? "battle.autotarget"
                                                   : "battle.notarget");
    _itemInfoChooseTargetText->SetColor(hasTargets ? TextColor::BrightYellow : TextColor::ResourceUnavailable);
    _itemInfoChooseTargetText->Owner().SetActive(!isFirstTutorialBattleActive);
    // Without targets the button loses its action, including one left from an earlier item.
    _itemInfoAutoCastButton->OnClick = hasTargets ? std::move(onAutoCastClick) : nullptr;
    SetPanelState(InfoPanelState::BattleItem);
}

// The flag is read and cleared in one step, so the pause in input follows an item but not a
// battler's sheet, and sheets can open again.
void BattleInfoPanel::Hide() {
    // Used or put away: a second tap would cast the special of whoever lies under the finger.
    if (std::exchange(WaitingForItemTarget, false)) ActivityManager::LetPlayerLook();
    SetPanelState(InfoPanelState::Hidden);
}

void BattleInfoPanel::OnFrame() {
    const bool ofBattler = _panelState == InfoPanelState::Hero || _panelState == InfoPanelState::Enemy;
    // The item's part is left out because the player lifts the finger before choosing a target.
    if (ofBattler && engine::Input::Current().Touches().empty()) Hide();
}

}  // namespace morvik
