/*
 * Shows the raid tiers as a row of cards that snaps to one of them, and the plate that counts down
 * the season. Init turns the tier data into list items and centres the active one; after that
 * OnFrame drives the list and centres it anew when the window's width changes the spacing. The
 * pool and the snapping must agree on item count and spacing, so Centre sets both up together. The
 * timer is independent of the cards and refreshes itself on the progress manager's tick.
 */
#include "screens/pvp/parts/raid_tier_selector.h"

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/device_info.h"
#include "engine/drawing/image.h"
#include "engine/drawing/texture.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/canvas.h"
#include "engine/scene/field_types.h"
#include "rules/common/math_utils.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/pvp/raid_season_state.h"
#include "rules/pvp/raids_configuration.h"
#include "rules/state/game_progress.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/lists/scroll_helpers.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

DATA_FILE_FIELDS(RaidTierClientConfiguration) = {FIELD(TitleColor), FIELD(TitleGradientColor), FIELD(BorderColor)};
COMPONENT_FIELDS(RaidTierItem) = {};
COMPONENT_FIELDS(RaidTierSelector) = {FIELD(_itemTemplate)};
COMPONENT_FIELDS(RaidSeasonTimer) = {};

int32_t RaidTierItem::Spacing() const {
    // A canvas 1080 wide gives 50 and one 1440 wide gives 100; halfway, at 1260, it is 75.
    return static_cast<int32_t>(MathUtils::Map(DeviceInfo::MainCanvas()->Transform().Size().x, 1080, 1440, 50, 100));
}

void RaidTierItem::SetConfiguration(const RaidTierSelectorItemConfig& config) {
    Picture("Body/Logo").SetSprite(CommonIcons::GetRaidTierIcon(config.Id));
    Label("Body/Trophies").SetText(std::to_string(config.MinTrophies) + "+");
    Show("Body/Rays", config.Active);
    Show("Body/Own", config.Active);
    auto& title = Part<FreetypeText>("Body/Title");
    title.SetKey("raids.tiers." + config.Id);
    // Without a client configuration the colours are left as they are.
    if (config.ClientConfig) {
        title.SetColor(config.ClientConfig->TitleColor);
        title.SetGradientTopColor(config.ClientConfig->TitleGradientColor);
        Picture("Body/Border").SetColor(config.ClientConfig->BorderColor);
    }
    // The callback is copied because the config is only borrowed for this call. It gets the
    // button's transform, so the owner can place something at it.
    OnTap("Body/Info", [this, show = config.OnClickInfoButton] { show(Part("Body/Info").Transform()); });
}

void RaidTierItem::SetPhase(float phase) {
    phase = std::clamp(phase, 0.0f, 1.0f);
    Show("Body/Info", phase > 0.5f);
    Part("Body").Transform().SetLocalScale(0.8f + 0.2f * phase);
    Part<engine::CanvasGroup>("Body").SetAlpha(0.5f + 0.5f * phase);
}

// A card waiting in the pool lets go of its logo; SetConfiguration sets one again when the card is
// reused.
void RaidTierItem::ReturnedToPool() { Picture("Body/Logo").SetSprite(nullptr); }

void RaidTierSelector::Init(const std::vector<RaidTierSelectorItemConfig>& raidTiersData) {
    List::Configurations items;
    for (const RaidTierSelectorItemConfig& tier : raidTiersData) {
        // The size before the insertion is the index this tier is about to get. If no tier is
        // active, the index keeps its earlier value.
        if (tier.Active) _activeIndex = static_cast<int32_t>(items.size());
        items.emplace_back(tier.Id, tier);
    }
    engine::ScrollView& scroll = *Get<engine::ScrollView>();
    // The list is built on the first call only; later calls hand new items to the same one.
    if (_pooledScroll) {
        _pooledScroll->UpdateConfigurations(items);
    } else {
        _pooledScroll = std::make_shared<List>(items, _itemTemplate->Root(), scroll, *scroll.Content);
    }
    Centre(_activeIndex);
}

// Needs the pooled list, whose item count it reads. The spacing is stored first, as OnFrame
// compares against it, and the width is set before the snapping is initialised and the item
// selected.
void RaidTierSelector::Centre(int32_t index) {
    HorizontalScrollSnap& snap = *Get<HorizontalScrollSnap>();
    _spacing = Spacing();
    // The tiers lie further apart in a wider window: the next ones are seen only if the list is as wide.
    Transform().SetSize(engine::Axis::Horizontal, DeviceInfo::MainCanvas()->Transform().Size().x);
    snap.Initialize(static_cast<int32_t>(_pooledScroll->Items().size()), _spacing);
    snap.SelectItem(index, false);
    _pooledScroll->ScrollToIndex(index);
}

// Read from the template, so it is known before any card exists.
int32_t RaidTierSelector::Spacing() const { return _itemTemplate->Root().Get<RaidTierItem>()->Spacing(); }

void RaidTierSelector::ScrollToActiveTier() { Get<HorizontalScrollSnap>()->SelectItem(_activeIndex, true); }

void RaidTierSelector::OnFrame() {
    if (!_pooledScroll) return;
    // Keeps the tier in focus, not the active one, in the centre. Centre stores the new spacing,
    // so this runs once for each change.
    if (_spacing != Spacing()) Centre(_pooledScroll->FocusedIndex());  // the window has another size
    _pooledScroll->Update();
}

void RaidSeasonTimer::OnEnabled() {
    // Fills the plate at once, without waiting for the first tick.
    Refresh();
    _tick = Screens().ProgressManager().OnTick.Subscribe([this] { Refresh(); });
}

void RaidSeasonTimer::Refresh() {
    const RaidSeasonState* season =
        Screens().ProgressManager().HasValidGameProgress() ? &*Progress().RaidSeasonState : nullptr;
    // Also leaves here when there is no valid progress: season is then null and must not be used
    // below.
    if (!Show("Plate", season && (season->ParticipatingInActiveSeason() || season->AllowedToParticipate()))) return;

    const bool battling = season->InBattlingPhase();
    // The cooldown is the last stretch of the season, so battling ends that much earlier. With a
    // season end at 10,000 and a cooldown of 3,000 the battling phase counts down to 7,000 and the
    // later phases to 10,000.
    const int64_t end = season->ActiveSeasonEndTime() - (battling ? Rules().Raids->RaidSeasonCooldownPeriod : 0);
    StyledText& phase = Label("Plate/Phase");
    phase.SetKey(battling                  ? "raids.season.active"
                 : season->InRewardPhase() ? "raids.season.inactive"
                                           : "raids.season.waiting_for_rewards");
    phase.SetColor(battling ? TextColor::LightGreen : TextColor::BrightYellow);
    Label("Plate/Time").SetFriendlyTime(end - Progress().Time, 2);
    Show("Plate/Cooldown", !battling);
}

}  // namespace morvik
