/*
 * Runs a chest by the events of its own animation. Open stores a callback and raises a flag for
 * the animation controller; when the motion reports "open", the chest counts as open, its sound
 * plays and the callback fires. ShowOpen sets the open state itself and jumps to the end of the
 * motion, which OnEnabled also uses to bring back a chest that was open before.
 */
#include "ui/presentation/rewards/reward_chest.h"

#include "client/runtime/engine_tools.h"
#include "engine/assets/assets.h"
#include "engine/drawing/image.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/widgets/icons/icon_type.h"

namespace morvik {

COMPONENT_FIELDS(RewardChest) = {FIELD(_box), FIELD(_lid), FIELD(_mouth)};

namespace {

// The word ends the names of two sprites: "green" loads chest_box_green and chest_lid_green. A new
// colour therefore needs both.
const char* ColourOf(IconType icon) {
    switch (icon) {
        case IconType::ProvinceCompletionChest:
        case IconType::WantedChestRareGreen: return "green";
        case IconType::ValorChest:
        case IconType::WantedChestRareBlue: return "blue";
        case IconType::MegaValorChest:
        case IconType::WantedChestRarePurple: return "purple";
        case IconType::WantedChestRareRed: return "red";
        case IconType::WantedChestRare:
        case IconType::TournamentChestRewardBronze: return "orange";
        case IconType::MasterworkChest:
        case IconType::TournamentChestRewardSilver:
        case IconType::TournamentChestRewardIron: return "stone";
        case IconType::WantedChestRareYellow:
        case IconType::HexMapTreasureChest:
        case IconType::TournamentChestRewardGold: return "yellow";
        default: return "wood";
    }
}

}  // namespace

void RewardChest::SetLook(IconType icon) {
    const std::string colour = ColourOf(icon);
    _box->SetSprite(engine::Assets::Load<engine::Sprite>("chest_box_" + colour));
    _lid->SetSprite(engine::Assets::Load<engine::Sprite>("chest_lid_" + colour));
}

engine::AnimationController& RewardChest::Motion() const { return *Get<engine::AnimationController>(); }
engine::Transform& RewardChest::Mouth() const { return _mouth->Transform(); }

void RewardChest::OnCreated() {
    _events = Get<engine::AnimationPlayer>()->EventReached.Subscribe([this](const std::string& event) {
        if (event == "land") ZorAudio::PlaySound("summon_drop");
        if (event != "open") return;
        _isOpen = true;
        ZorAudio::PlaySound("hexmap_chest");
        // The member is emptied before the call, so the callback runs once at most and may itself
        // call Open with a new one.
        Fire(std::exchange(_onOpen, {}));
    });
}

void RewardChest::OnEnabled() {
    if (_isOpen) ShowOpen();  // its motion would begin anew
}

void RewardChest::Open(std::function<void()> onOpen) {
    // Stored before the flag is raised, so that it is in place when "open" arrives. A second call
    // replaces a callback still waiting.
    _onOpen = std::move(onOpen);
    Motion().SetFlag("isKnown", true);
}

void RewardChest::ShowOpen() {
    _isOpen = true;
    Motion().Play("open", 1);
    // A step of no length applies the end pose at once instead of with the next frame.
    Motion().Advance(0);
}

}  // namespace morvik
