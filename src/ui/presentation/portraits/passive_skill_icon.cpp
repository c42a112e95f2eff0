/*
 * Puts the icon that the client configuration holds for a passive skill id on a button.
 */
#include "ui/presentation/portraits/passive_skill_icon.h"

#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(PassiveSkillIcon) = {FIELD(_passiveSkillIconPrimary), FIELD(_button)};

void PassiveSkillIcon::Configure(const std::string& passiveSkillId,
                                 const BattleClientConfiguration& battleClientConfig) {
    _passiveSkillIconPrimary->SetSprite(battleClientConfig.GetHeroPassiveSkillIcon(passiveSkillId));
}

// No click action is attached in this component; whoever places the icon sets it on the returned
// button.
CustomButton& PassiveSkillIcon::Button() const { return *_button; }

}  // namespace morvik
