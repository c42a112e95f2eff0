/*
 * Fills and links the two screens that celebrate a new level. StartLevelUpActivity pushes the
 * first, whose Prepare creates the view, hands it the event and stores the finishing callback. The
 * continue button and the back action both end in Continue, which takes that callback out of the
 * member and fires it. For a hundredth level with extra rewards the stored callback instead opens
 * the second screen, which carries the original callback and hands it to Close. The second screen
 * gets no event: it reads level and rewards from the current progress, which must already stand at
 * the new level.
 */
#include "screens/battle/results/level_up.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/base/base_state.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/state/game_progress.h"
#include "screens/battle/openers.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/client_data/catalogue_client_data.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/text/ui_styles.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

FIELD_STRUCT_FIELDS(LevelUpViewController::Row) = {
    FIELD(Box),
    FIELD(Previous),
    FIELD(Next),
};
COMPONENT_FIELDS(LevelUpViewController) = {
    FIELD(_continueButton), FIELD(_gemsTooltip),
    FIELD(_tokensTooltip),  FIELD(_newLevelText),
    FIELD(_levelNumber),    FIELD(_energyText),
    FIELD(_gemsAmount),     FIELD(_tokensAmount),
    FIELD(_pvpEnergyFlag),  FIELD(_allianceEnergyFlag),
    FIELD(_pveEnergy),      FIELD(_heroCap),
    FIELD(_weaponCap),      FIELD(_teamCost),
    FIELD(_tokensImage),    FIELD(_incrementScaleUpCurve),
    FIELD(_levelUpSound),   FIELD(_gifts),
};

void LevelUpViewController::Prepare(ActivityManager& manager, const LevelUpEvent& levelUpData, bool inAlliance,
                                    std::function<void()> onContinue) {
    // Has to be set before the rest: ConfigureTokens reads it below, and the tooltip handlers made
    // by Explain read it when tapped.
    _manager = manager;
    // Row animations may still be waiting for their delay when the player moves on, so they are
    // killed by tag before the callback runs.
    _continueButton->OnClick = [this, onContinue] {
        TaskManager::KillAllWithTag(_animationTag);
        onContinue();
    };
    const GameProgress& progress = manager.ProgressManager().CurrentProgress();
    const bool raids = progress.Base->HasWatchtower();
    _levelNumber->SetText(std::to_string(levelUpData.XpLevel));
    _newLevelText->SetKey("battleresults.levelup.subtitle", "[#!]" + std::to_string(levelUpData.XpLevel) + "[#]");
    _pvpEnergyFlag->SetActive(raids);
    _allianceEnergyFlag->SetActive(inAlliance);
    // The plural text goes with at least one of the two flags above; with neither lit, the
    // singular one is used.
    _energyText->SetKey(raids || inAlliance ? "battleresults.levelup.energiesrecovered"
                                            : "battleresults.levelup.energyrecovered");
    ZorAudio::PlaySound(_levelUpSound);

    // The rosters' caps include what was bought.
    const XpLevelConfiguration &before = levelUpData.OldLevelConfig, &now = levelUpData.NewLevelConfig;
    // Passed by reference through the four calls, and moved on by ShowRow only for rows that are
    // shown. If just the energy and the team cost change, they start at 0.8 and 1.0 seconds, with
    // no gap for the hidden rows between them.
    float delay = 0.8f;
    ShowRow(_pveEnergy, now.MaximumPveEnergy - before.MaximumPveEnergy, now.MaximumPveEnergy,
            "resources.name.pveenergy", "resources.description.pveenergy", delay);
    // The growth comes from the two level configurations, but the cap is the player's own. As
    // ShowRow subtracts one from the other, bought places stay in both numbers: a growth of 5 at a
    // cap of 130 reads 125, then 130.
    ShowRow(_heroCap, now.HeroRosterCap - before.HeroRosterCap, progress.Progression->HeroRosterCap(), "herocap.name",
            "herocap.description", delay);
    ShowRow(_weaponCap, now.WeaponRosterCap - before.WeaponRosterCap, progress.Progression->WeaponRosterCap(),
            "weaponcap.name", "weaponcap.description", delay);
    ShowRow(_teamCost, now.MaximumTeamCost - before.MaximumTeamCost, now.MaximumTeamCost, "teamedit.cost",
            "teamcost.description", delay);

    _gemsTooltip->Owner().SetActive(now.GoldReward > 0);
    _gemsAmount->SetKey("common.amount", now.GoldReward);
    Explain(*_gemsTooltip, "resources.name.gold", "resources.description.gold");
    // Gifts left from an earlier Prepare would otherwise stand beside the new ones.
    for (GridItem* earlier : _gifts->GetAllInDescendants<GridItem>()) earlier->Owner().Destroy();
    // The token has its own place with a tooltip, so its id is kept to leave it out of the gifts
    // below. A lottery token with another id is still added as an ordinary gift.
    const std::string token = ConfigureTokens(now);
    for (const XpItemRewardConfiguration& item : now.ItemsReward) {
        if (item.ItemId != token) AddGift({EntityType::Item, item.ItemId, item.Amount});
    }
    // An absent list counts as an empty one. value_or returns a vector by value, which the loop
    // keeps alive until it ends.
    for (const EntityIdWithAmount& gift : now.ExtraRewards.value_or(std::vector<EntityIdWithAmount>())) AddGift(gift);
    constexpr float FittingGifts = 4;
    const auto gifts = std::ranges::count_if(_gifts->Children(), [](const auto& gift) { return gift->Active(); });
    // Up to four active children keep their full size, and more shrink the whole container: 5 give
    // 0.8, 8 give 0.5. With none, the float division gives infinity and min still answers 1.
    _gifts->Transform().SetLocalScale(std::min(1.0f, FittingGifts / static_cast<float>(gifts)));
}

void LevelUpViewController::Explain(CustomButton& button, std::string titleKey, std::string messageKey) {
    // The keys are copied into the handler because callers pass temporaries. The button is held by
    // reference, which works because the handler is stored in that same button.
    button.OnClick = [this, &button, titleKey, messageKey] {
        _manager->ShowInformationBox(titleKey, messageKey, button.Transform());
    };
}

// Takes the new value and the growth and works out the old value from them. An unchanged row is
// hidden and returns early, so it neither starts a task nor uses up delay.
void LevelUpViewController::ShowRow(const Row& row, int32_t growth, int32_t now, const char* titleKey,
                                    const char* messageKey, float& delay) {
    row.Box->Owner().SetActive(growth != 0);
    if (growth == 0) return;
    row.Previous->SetText(std::to_string(now - growth));
    row.Next->SetText(std::to_string(now));
    Explain(*row.Box, titleKey, messageKey);
    // Only the new number is animated. The tag is what lets the continue button stop the task.
    BehaviourExtension::StartTask(*this, AnimateLevelUpUpgrade(row.Next, delay), {_animationTag});
    delay += 0.2f;
}

void LevelUpViewController::AddGift(const EntityIdWithAmount& gift) {
    // Created under _gifts, where the next Prepare finds it to destroy and the scaling counts it.
    UiStyles::Instance().GridItem->Instantiate<GridItem>(_gifts.Get()).Init(gift, {.DontScaleAmount = true});
}

// Answers the id of the one that is shown.
std::string LevelUpViewController::ConfigureTokens(const XpLevelConfiguration& newConfig) {
    // Hidden first, so that a level without a token does not keep the one of an earlier level on
    // show.
    _tokensTooltip->Owner().SetActive(false);
    const auto& items = _manager->ProgressManager().CurrentProgress().Config->Inventory->Items;
    for (const XpItemRewardConfiguration& reward : newConfig.ItemsReward) {
        // The kind is not part of the reward, so it is looked up in the inventory configuration.
        // The first lottery token found wins and ends the search.
        if (items.Item(reward.ItemId)->ItemType() != ItemType::LotteryToken) continue;
        _tokensTooltip->Owner().SetActive(true);
        _tokensAmount->SetKey("common.amount", reward.Amount);
        _tokensImage->SetSprite(_manager->Configurations().ItemsConfiguration().GetImage(reward.ItemId));
        Explain(*_tokensTooltip, Language::GetItemNameKey(reward.ItemId),
                Language::GetItemDescriptionKey(reward.ItemId));
        return reward.ItemId;
    }
    return {};
}

// A coroutine, so the handle is taken by value and stays valid in its frame across the waits. The
// number grows by the curve while its colour goes from white to the target.
Routine LevelUpViewController::AnimateLevelUpUpgrade(engine::Handle<FreetypeText> text, float delay) {
    const Color target = UiStyles::GetTextColor(TextColor::ResourceAvailable);
    const auto show = [text, target](float scale, float share) {
        // The text can be destroyed during the delay or the tween, and the finalizer uses this
        // too.
        if (!text) return;
        text->Transform().SetLocalScale(scale);
        text->SetColor(Lerp(Color::White, target, std::min(share, 1.0f)));
    };
    // Registered before the first wait, so it is in place however early the task ends; it leaves
    // the number at normal size in its final colour.
    Task::Current().AddFinalizer([show] { show(1, 1); });
    show(0.8f, 0);
    co_yield WaitForUnscaledSeconds(delay);
    // The colour runs at twice the phase: halfway at 0.25, complete at 0.5 and capped from there,
    // while the scale follows the curve to the end.
    co_yield Task::GenericTween(0.3f,
                                [this, show](float phase) { show(_incrementScaleUpCurve.Evaluate(phase), 2 * phase); });
}

COMPONENT_FIELDS(LevelUpActivity) = {};

void LevelUpActivity::Prepare(const LevelUpEvent& levelUpEvent, std::function<void()> onLevelUpFinished) {
    const auto& extraRewards = levelUpEvent.NewLevelConfig.ExtraRewards;
    _onLevelUpFinished = onLevelUpFinished;
    // Levels 100 and 200 qualify, 150 does not. The optional is tested before it is dereferenced,
    // and an empty list counts as no rewards.
    if (levelUpEvent.XpLevel % 100 == 0 && extraRewards && !extraRewards->empty()) {
        // Captures the parameter, not the member: the member is being overwritten with this very
        // lambda.
        _onLevelUpFinished = [this, onLevelUpFinished] { StartLevelHundredActivity(Manager(), onLevelUpFinished); };
    }
    InstantiateView(_view);
    _view->Owner().SetActive(true);
    // AllianceJoined may be unset, which counts as not being in an alliance.
    _view->Prepare(Manager(), levelUpEvent, AllianceJoined && AllianceJoined(), [this] { Continue(); });
    _view->ContinueButton().DisableTemporary(1);  // it lies where the results had theirs
}

// The member is emptied before the call, so a tap and a back press cannot fire the callback twice,
// and a callback that prepares this screen again keeps its new one.
void LevelUpActivity::Continue() { Fire(std::exchange(_onLevelUpFinished, nullptr)); }

bool LevelUpActivity::HandleBackAction() {
    Continue();
    return true;
}

// ---- every hundredth level ----

COMPONENT_FIELDS(LevelHundredViewController) = {FIELD(_continueButton), FIELD(_lvlText), FIELD(_level),
                                                FIELD(_avatarRewards)};

void LevelHundredViewController::Prepare(ActivityManager& manager, std::function<void()> onContinue) {
    const ProgressionState& progression = *manager.ProgressManager().CurrentProgress().Progression;
    const int32_t level = progression.XpLevel;
    _continueButton->OnClick = std::move(onContinue);
    _lvlText->SetKey("battleresults.levelup.level_100.description", level);
    _level->SetText(std::to_string(level));

    std::vector<SpriteRef> avatars;
    for (const EntityIdWithAmount& reward :
         progression.CurrentXpLevelConfiguration().ExtraRewards.value_or(std::vector<EntityIdWithAmount>())) {
        // Other kinds of reward are passed over here, as this screen has places for avatars only.
        if (reward.Type == EntityType::Avatar)
            avatars.push_back(manager.Configurations().AvatarsConfiguration().GetAvatarCharacter(reward.Id.value()));
    }
    for (size_t i = 0; i < _avatarRewards.size(); i++) {
        // The parent is switched because it is the frame; hiding the image alone would leave an
        // empty frame. With 2 avatars and 3 frames, the third frame goes.
        _avatarRewards[i]->Owner().Parent()->SetActive(i < avatars.size());
        if (i < avatars.size()) _avatarRewards[i]->SetSprite(avatars[i]);
    }
}

COMPONENT_FIELDS(LevelHundredActivity) = {};

void LevelHundredActivity::Prepare(std::function<void()> onLevelUpFinished) {
    _onLevelUpFinished = std::move(onLevelUpFinished);
    InstantiateView(_view);
    _view->Owner().SetActive(true);
    _view->Prepare(Manager(), [this] { Continue(); });
}

// It closes first, so that whoever has opened the level-up finds that one on top.
void LevelHundredActivity::Continue() { Close(std::exchange(_onLevelUpFinished, nullptr)); }

bool LevelHundredActivity::HandleBackAction() {
    Continue();
    return true;
}

// ---- openers ----

void StartLevelUpActivity(ActivityManager& screens, std::shared_ptr<const LevelUpEvent> levelUpEvent,
                          std::function<void()> onLevelUpFinished) {
    auto& screen = screens.Screen<LevelUpActivity>();
    // The lambda holds locals by reference, so PushActivity has to run it before this function
    // returns.
    screens.PushActivity(screen, [&] { screen.Prepare(Present(levelUpEvent), onLevelUpFinished); });
}

void StartLevelHundredActivity(ActivityManager& screens, std::function<void()> onLevelUpFinished) {
    auto& screen = screens.Screen<LevelHundredActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(onLevelUpFinished); });
}

}  // namespace morvik
