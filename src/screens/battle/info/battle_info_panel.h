#pragma once

#include <functional>
#include <memory>
#include <string>

#include "client/runtime/zor_behaviour.h"
#include "rules/battle/board/records/battle_types.h"
#include "rules/common/text_key.h"
#include "ui/presentation/client_data/battle_client_configuration.h"

namespace morvik {

namespace engine {
class Image;
}
class Character;
class CharacterInfoSheet;
class ConfigurationManager;
class CustomButton;
class StyledText;

MORVIK_ENUM(InfoPanelState, Hidden, Hero, Enemy, BattleItem)

// Tells of a battler while a finger rests on it, or of the chosen item while its target is awaited. It only reads.
class BattleInfoPanel : public ZorBehaviour {
public:
    bool WaitingForItemTarget = false;

    // Not while an item's target is awaited.
    void ShowCharacterInfo(Character& view, const CharacterInstance& instance, bool isPvp,
                           const LevelPropertyTable& levelProperties);
    void ShowItemInfo(const std::string& itemId, bool hasTargets, bool targetsAll, bool isFirstTutorialBattleActive,
                      std::function<void()> onAutoCastClick);
    void Refresh();  // an open battler follows the battle
    void Hide();
    void SetCloseButtonAction(std::function<void()> action);
    engine::Transform& AutoCastButtonTransform() const;
    void OnFrame() override;

private:
    void SetPanelState(InfoPanelState state);

    engine::Handle<engine::Object> _itemInfoPanel;
    engine::Handle<StyledText> _itemInfoTitle, _itemInfoMessage, _itemInfoChooseTargetText;
    engine::Handle<engine::Image> _itemInfoIcon;
    engine::Handle<CustomButton> _itemInfoAutoCastButton, _closeAreaItem;
    engine::Handle<CharacterInfoSheet> _characterSheet;
    engine::Handle<ConfigurationManager> _configurationManager;

    InfoPanelState _panelState = InfoPanelState::Hidden;
    engine::Handle<Character> _character;
    const CharacterInstance* _characterInstance = nullptr;
    bool _isPvp = false;
    const LevelPropertyTable* _levelProperties = nullptr;  // the battle's

    COMPONENT(BattleInfoPanel, ZorBehaviour)
};

}  // namespace morvik
