/*
 * Draws the wanted missions as bars on a foldable board and sums up the chests that can be opened
 * on one button. UpdateMissions is the centre: it runs on enabling, on mission changes, on each
 * tick and after the player's actions, and reads the state afresh instead of keeping it. A tap
 * goes to OnMissionClicked, which opens the chest, explains the mission or its pause, or offers to
 * skip the cooldown for gold. Callbacks that may run later carry the slot's index or a copied id,
 * since the state can be replaced in between.
 */
#include "screens/missions/wanted_missions.h"

#include <algorithm>
#include <cmath>

#include "client/content/localisation/language_keys.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/services/feature_status.h"
#include "core/support/clock.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/layout/slider.h"
#include "engine/scene/field_types.h"
#include "rules/battle/board/records/element_type.h"
#include "rules/missions/active_mission_state.h"
#include "rules/missions/mission_operations.h"
#include "rules/missions/missions_configuration.h"
#include "rules/missions/missions_state.h"
#include "rules/missions/wanted_mission_state.h"
#include "rules/model/base/base_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorial_types.h"
#include "screens/shop/openers.h"
#include "screens/shop/storefront.h"
#include "ui/presentation/rewards/collect_bundle_items_dialog.h"
#include "ui/presentation/rewards/openers.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(ReadyChest) = {FIELD(_glow), FIELD(_chestAnimationCurve)};
COMPONENT_FIELDS(WantedMissionProgressBar) = {
    FIELD(_button),     FIELD(_name),  FIELD(_value),      FIELD(_slider),       FIELD(_background), FIELD(_fill),
    FIELD(_chestImage), FIELD(_chest), FIELD(_skipSymbol), FIELD(_defaultColor), FIELD(_greyColor),  FIELD(_rareColors),
};
COMPONENT_FIELDS(WantedMissions) = {FIELD(_foldButton),
                                    FIELD(_chest),
                                    FIELD(_board),
                                    FIELD(_elsewhere),
                                    FIELD(_missionBars),
                                    INJECT(_progressManager),
                                    INJECT_OPTIONAL(_activityManager)};

namespace {

// How a slot is drawn. Element is also the key into the bar's rare colours, with None for missions
// that have no element of their own.
struct WantedLook {
    ElementType Element;
    TextColor NameColor;
    IconType Chest;
};

// A rare mission takes its look from its goal subject, read as an element. One that parses as Red
// gets the red name and red chest; a subject that is no element, or one without a row, falls
// through to the plain rare chest.
WantedLook LookOfWanted(const WantedMissionConfiguration& wanted) {
    constexpr WantedLook RareLooks[] = {
        {ElementType::Red, TextColor::HeroCardRed, IconType::WantedChestRareRed},
        {ElementType::Green, TextColor::HeroCardGreen, IconType::WantedChestRareGreen},
        {ElementType::Blue, TextColor::HeroCardBlue, IconType::WantedChestRareBlue},
        {ElementType::Yellow, TextColor::HeroCardYellow, IconType::WantedChestRareYellow},
        {ElementType::Purple, TextColor::HeroCardPurple, IconType::WantedChestRarePurple},
    };
    if (!wanted.Rare) return {ElementType::None, TextColor::Default, IconType::WantedChestCommon};
    const std::optional<ElementType> element = TryParseEnum<ElementType>(wanted.Mission.GoalSubject);
    for (const WantedLook& look : RareLooks) {
        if (look.Element == element) return look;
    }
    return {ElementType::None, TextColor::Default, IconType::WantedChestRare};
}

bool IsAboutRaids(const WantedMissionState& slot) { return slot.Config().Mission.Goal == MissionGoal::KillPvpEnemies; }

TextKey RaidTierText(const GameProgress& progress) { return "raids.tierscolored." + progress.RaidTier(); }

}  // namespace

void ReadyChest::SetReady(bool ready) {
    _animateChest = ready;
    _glow->SetActive(ready);
    // OnFrame stops touching the scale once this is off, so without the reset a chest could stay
    // frozen in the middle of a jump.
    if (!ready) Transform().SetLocalScale(1);
}

void ReadyChest::OnFrame() {
    if (!_animateChest) return;
    // Runs from -2 up to 1 and is clamped at 0 below, so the curve rests at its start for two
    // seconds and plays in the third. At time 10 the remainder is 1 and the phase -1, so 0; at
    // 11.5 it is 2.5 and the phase 0.5. The common clock keeps several ready chests in step.
    const double phase =
        std::fmod(Clock::Current().UnscaledTime(), AnimationCycleDuration) - AnimationCycleDuration + 1;
    Transform().SetLocalScale(_chestAnimationCurve.Evaluate(static_cast<float>(std::max(phase, 0.0))));
}

void WantedMissionProgressBar::Show(const WantedMissionState& slot, const std::string& defaultId) {
    const ActiveMissionState* const mission = slot.Mission();
    // The mission may be null only while this is true, so each use of it below is guarded by it.
    const bool waiting = !mission || slot.Cooldown().Ticking();
    // A completed mission does not count as paused: its chest can still be opened, so it keeps its
    // colours.
    const bool paused = mission && slot.PauseTimer().Ticking() && !mission->Completed();
    const bool greyed = waiting || paused;
    const WantedLook look = LookOfWanted(slot.Config());

    _name->SetKey(Language::GetMissionNameKey(waiting ? defaultId : slot.Id));
    _name->SetColor(waiting ? TextColor::Default : look.NameColor);
    // While waiting, a range of 0 to 1 with the value 0 draws an empty bar without needing a
    // mission.
    _slider->SetLimits(0, waiting ? 1 : mission->GoalAmount());
    _slider->SetValue(waiting ? 0 : mission->ProgressAmount());
    _value->SetColor(paused ? TextColor::FadedGrey : TextColor::Default);
    if (greyed) {
        // If pause and cooldown run together, the pause time is shown.
        _value->SetFriendlyTime((paused ? slot.PauseTimer() : slot.Cooldown()).SecondsLeft(), 2);
    } else {
        _value->SetFormatKey("common.value_and_max", mission->ProgressAmount(), mission->GoalAmount());
    }

    const Color color = greyed                               ? _greyColor
                        : _rareColors.contains(look.Element) ? _rareColors.at(look.Element)
                                                             : _defaultColor;
    _background->SetColor(color);
    _fill->SetColor(color);
    _chestImage->SetSprite(CommonIcons::GetIcon(greyed ? IconType::WantedChestCommon : look.Chest));
    _chestImage->SetColor(greyed ? Color{0, 0.5f, 0.45f, 1} : Color{0.5f, 0.5f, 0.5f, 1});
    // Testing for waiting first keeps a null mission from being read. The chest stops glowing as
    // soon as its rewards are being collected.
    _chest->SetReady(!waiting && mission->Completed() && !slot.CollectingRewards());
    // Shown for a cooldown but not for a pause, which a tap merely explains.
    _skipSymbol->SetActive(slot.Cooldown().Ticking());
}

// ---- the board ----

void WantedMissions::UpdateVisibility(bool visible) {
    Owner().SetActive(visible);
    if (visible) UpdateMissions();
}

void WantedMissions::OnEnabled() {
    const auto fold = [this] {
        // Toggles by the board's real state, so both buttons can share one handler.
        SetUnfolded(!_board->Active());
        ActivityManager::LetPlayerLook();
    };
    _foldButton->OnClick = _elsewhere->OnClick = fold;
    UpdateMissions();
    // The tick keeps the countdowns moving and notices when they end, even if no mission has
    // changed.
    _subscriptions = {
        _progressManager->OnMissionsUpdated.Subscribe([this] { UpdateMissions(); }),
        _progressManager->OnTick.Subscribe([this] { UpdateMissions(); }),
    };
}

void WantedMissions::OnDisabled() {
    _subscriptions.clear();
    // The board is folded again whenever this is disabled, so it does not come back open.
    SetUnfolded(false);
}

void WantedMissions::SetUnfolded(bool unfolded) {
    if (_board) _board->SetActive(unfolded);
}

const GameProgress& WantedMissions::Progress() const { return _progressManager->CurrentProgress(); }

// The reference belongs to the current progress, so look it up again in a callback instead of
// storing it. An index past the end throws.
const WantedMissionState& WantedMissions::Slot(size_t index) const {
    return *Progress().Missions->GetWantedMissions().at(index);
}

// Raid missions need the watchtower; titan missions need an alliance or the finished titan
// tutorial. Other goals are offered at once.
bool WantedMissions::IsOffered(const WantedMissionState& slot) const {
    if (IsAboutRaids(slot)) return Progress().Base->HasWatchtower();
    if (slot.Config().Mission.Goal != MissionGoal::KillTitans) return true;
    return FeatureStatus::Alliance().Joined() ||
           _activityManager->IsTutorialCompleted(SimpleTutorialType::FirstTitanInfo);
}

void WantedMissions::UpdateMissions() {
    // UpdateVisibility can lead here from outside, so the injected fields are ensured before their
    // first use.
    EnsureInjection();
    if (!_progressManager->HasValidGameProgress()) return;
    const std::vector<const WantedMissionState*> slots = Progress().Missions->GetWantedMissions();
    int32_t ready = 0;
    for (size_t i = 0; i < _missionBars.size(); i++) {
        WantedMissionProgressBar& bar = *_missionBars[i];
        // The size test comes first, as there may be more bars than slots. Hidden bars are skipped
        // below and add nothing to the count of ready chests.
        bar.Owner().SetActive(i < slots.size() && IsOffered(*slots[i]));
        if (!bar.Owner().Active()) continue;
        // The fallback name goes by place: the first is enemies, the second heroes once there is a
        // watchtower, and the rest titans. Without a watchtower the second says titans too.
        bar.Show(*slots[i], i == 0                                       ? "wanted_enemies"
                            : i == 1 && Progress().Base->HasWatchtower() ? "wanted_heroes"
                                                                         : "wanted_titans");
        bar.Button().OnClick = [this, i, &bar] { OnMissionClicked(i, bar.Transform()); };
        ready += slots[i]->CanCollectRewards;
    }
    _foldButton->SetIndicatorCount(ready);
    _chest->SetReady(ready > 0);
}

void WantedMissions::OnMissionClicked(size_t index, engine::Transform& rect) {
    const WantedMissionState& slot = Slot(index);
    const TextKey title("missions.wanted", TextKey(Language::GetMissionNameKey(slot.Id)));
    // The order matters: a completed mission opens its chest even while a pause runs, matching
    // what the bar shows, and a pause is explained before any skip is offered.
    if (slot.Completed()) return OpenChest(slot);
    if (slot.PauseTimer().Ticking())
        return _activityManager->ShowInformationBox(title, "missions.paused." + slot.Id, rect);
    if (slot.Cooldown().Ticking()) return OfferSkip(index, rect);

    const std::string description = "missions.description." + slot.Id;
    const TextKey goal = IsAboutRaids(slot) ? TextKey(description, RaidTierText(Progress())) : TextKey(description);
    _activityManager->ShowInformationBox(title, TextKey::Format("$$$$", TextKey("missions.description.start"), goal),
                                         rect);
}

void WantedMissions::OpenChest(const WantedMissionState& slot) {
    // A second tap during collection, or one while the manager must wait, does nothing.
    if (slot.CollectingRewards() || _progressManager->MustWait()) return;
    // Copied, because the slot may be replaced once collecting begins.
    const std::string id = slot.Id;
    const bool raids = IsAboutRaids(slot);
    const TextKey description =
        raids ? TextKey("raids.tiers.loottier", RaidTierText(Progress())) : TextKey("common.rewardgiven");
    const engine::Handle<CollectBundleItemsDialog> dialog =
        ShowCollectBundleItemsDialog(*_activityManager, "missions.completed", {}, {}, description, true,
                                     CollectItemsDialogStyle::Default, false, raids);
    dialog->ComeFrom(LookOfWanted(slot.Config()).Chest);
    // The dialog is already open and gets its contents when the operation reports back. The handle
    // is tested because the player may have closed it by then.
    _progressManager->CollectWantedMissionRewards(id, [dialog](const CollectWantedMissionRewardsOperation& operation) {
        if (dialog) dialog->RevealRewards(operation.EntitiesReceived, "common.empty");
    });
    UpdateMissions();
}

void WantedMissions::OfferSkip(size_t index, engine::Transform& rect) {
    const TimedResourceState& skips = Progress().Missions->WantedMissionsSkips();
    if (skips.GetCurrentAmount() < 1) {
        // With no skip left, the box counts down to the next one instead of offering a button.
        return _activityManager->ShowInformationBox("missions.wanted.skips_used.title", {}, rect, 0,
                                                    engine::Alignment::MiddleCenter, VerticalPosition::Auto,
                                                    std::make_shared<ClientTimer>(skips.GetSecondsToNextUpdate()));
    }
    // Works out the cost at each call, so the button and the confirmation follow the running
    // cooldown. It yields 0 once the cooldown is over or the board is gone.
    const auto price = [self = engine::Handle<WantedMissions>(this), index] {
        return self && self->Slot(index).Cooldown().Ticking() ? self->Slot(index).Cooldown().CurrentSkipCost() : 0;
    };
    // The time may run out while the player thinks about it.
    const auto skip = [this, index] {
        if (Slot(index).Cooldown().Ticking() && Slot(index).Cooldown().CanSkip())
            _progressManager->SkipWantedMissionCooldown(Slot(index).Id);
        UpdateMissions();
    };
    const auto confirm = [this, index, price, skip] {
        const GameTimer& cooldown = Slot(index).Cooldown();
        // The box may have outlasted the cooldown, and then there is nothing left to pay for.
        if (!cooldown.Ticking()) return;
        // If the cooldown cannot be skipped, the out-of-gold dialog appears; otherwise the player
        // confirms first, and skip checks both conditions again before spending.
        cooldown.CanSkip() ? ShowConsumeGoldConfirmationDialog(*_activityManager, price, skip)
                           : ShowOutOfGoldDialog(*_activityManager);
    };
    const ButtonInfo button("button.skip", CommonIcons::GetIcon(IconType::Gold), Storefront::Live(price), confirm);
    _activityManager->ShowInformationBox("missions.wanted.skip", rect, VerticalPosition::Bottom, {button});
}

}  // namespace morvik
