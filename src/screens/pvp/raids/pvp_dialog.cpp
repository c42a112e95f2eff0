/*
 * Gives dialogs lookup of parts by path, tabbed pages and rows whose example loot is redrawn over
 * and over. A derived dialog fills its parts, hands its pages to PrepareTabs and registers rows
 * with AddExampleRow. StartShuffle then runs one tagged task over the registered rows until
 * StopShuffle kills that tag.
 */
#include "screens/pvp/raids/pvp_dialog.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/runtime/inject.h"
#include "core/collections/list_utils.h"
#include "core/random/deterministic_random.h"
#include "engine/scene/field_types.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/shop/loot/loot_configuration.h"
#include "rules/shop/shop_logic.h"
#include "rules/state/game_progress.h"
#include "screens/events/parts/dynamic_rewards_entry.h"
#include "ui/presentation/entities/reward_lists.h"
#include "ui/stack/activity_manager.h"
#include "ui/stack/dialogs/dialog_frame.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/tab_type.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

COMPONENT_FIELDS(PvpDialog) = {INJECT(_activityManager)};

const GameProgress& PvpDialog::Progress() { return Screens().ProgressManager().CurrentProgress(); }
engine::Object& PvpDialog::Part(std::string_view path) { return *Frame().Contents().Find(path); }
StyledText& PvpDialog::Label(std::string_view path) { return *Part(path).Get<StyledText>(); }

bool PvpDialog::Show(std::string_view path, bool shown) {
    Part(path).SetActive(shown);
    return shown;
}

void PvpDialog::PrepareTabs(const std::vector<Page>& pages) {
    Tabs& tabs = *Part("Tabs").Get<Tabs>();
    std::vector<TabType> types;
    for (const Page& page : pages) types.push_back(page.Tab);
    tabs.Prepare(types);
    // The handler keeps its own copy of the pages, because it outlives the caller's list. It is
    // subscribed before the first SwitchTab so that this switch can reach it too. The list must
    // hold at least one page, since front() is taken.
    _tabSwitched = tabs.OnTabSwitched.Subscribe([this, pages](TabType tab) {
        for (const Page& page : pages) Show(page.Path, page.Tab == tab);
        OnTabSwitched(tab);
    });
    tabs.SwitchTab(types.front());
}

void PvpDialog::AddExampleRow(DynamicRewardsEntry& row, const LootConfiguration& loot) {
    // The pointer shares ownership of the whole configuration while pointing at the loot inside
    // it. The loot must therefore belong to the current configuration, which then stays alive as
    // long as the row is registered.
    _exampleRows.emplace_back(row, std::shared_ptr<const LootConfiguration>(Progress().Config, &loot));
}

void PvpDialog::StartShuffle() {
    // A second start replaces the running task, so two shuffles don't draw into the same rows.
    StopShuffle();
    BehaviourExtension::StartTask(*this, Shuffle(), {_shuffleTag});
}

Routine PvpDialog::Shuffle() {
    constexpr size_t Seeds = 9999;
    constexpr float SecondsBetweenRows = 0.04f, SecondsBetweenRounds = 3;
    const std::shared_ptr<const LogicConfiguration> rules = Progress().Config;
    co_yield NextFrame{};  // the rows may not be shown yet
    while (true) {
        for (const auto& [row, loot] : _exampleRows) {
            DeterministicRandom random =
                DeterministicRandom::WithSeed(static_cast<int32_t>(ListUtils::RandomPosition(Seeds)));
            CommonUtils::Entities drawn;
            ShopLogic::DrawLootItems(random, *rules, *loot, drawn);
            row->ShuffleBundleItems(CommonUtils::StackAndSortEntities(std::move(drawn), *rules, false));
            co_yield WaitForUnscaledSeconds(SecondsBetweenRows);
        }
        // Five rows take 5 x 0.04 = 0.2 seconds, then the round rests for 3. This wait also keeps
        // the endless loop yielding when no row is registered.
        co_yield WaitForUnscaledSeconds(SecondsBetweenRounds);
    }
}

}  // namespace morvik
