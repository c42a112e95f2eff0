/*
 * Lets the player confirm taking weapons apart and lists the parts that this may give.
 * ShowDisassemblyDialog fills the dialog and hands the confirmed set to the roster screen, which
 * does the work; nothing here changes the progress. ConfigureDialog turns the owned ids into
 * groups of equal weapons, each group becomes a row of a pooled list, and each row holds one
 * weapon portrait and an entry for each possible part. The rows point into the configuration, so
 * the dialog holds on to it for as long as it lists them.
 */
#include "screens/weapons/upgrade/disassembly_dialog.h"

#include <algorithm>

#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/items/inventory_configuration.h"
#include "rules/model/weapons/weapon_level_up_configuration.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/state/game_progress.h"
#include "screens/heroes/roster/roster_activity.h"
#include "screens/weapons/openers.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/entities/entity_tooltips.h"
#include "ui/presentation/portraits/weapon_portrait.h"
#include "ui/presentation/portraits/weapon_sorter.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(DisassemblyWeaponPartEntry) = {INJECT(_activityManager)};
COMPONENT_FIELDS(DisassemblyLootEntry) = {FIELD(_partTemplate)};
// _listedConfig and _list aren't named here, because ConfigureDialog sets them itself.
COMPONENT_FIELDS(DisassemblyDialog) = {FIELD(_scroll),   FIELD(_emptyState),    FIELD(_infoButton),
                                       FIELD(_infoText), FIELD(_entryTemplate), INJECT(_activityManager)};

// The dialog is filled before it is shown. The confirm action captures the set and both callbacks
// by value, since it runs long after this function has returned, but it holds screens by
// reference, so the manager has to outlive the dialog.
void ShowDisassemblyDialog(ActivityManager& screens, const OrderedSet<std::string>& weaponsToDisassemble,
                           std::function<void()> onBegin, std::function<void()> onDone) {
    DisassemblyDialog& dialog = screens.MakeDialog<DisassemblyDialog>();
    dialog.ConfigureDialog(weaponsToDisassemble.Items());
    const std::function<void()> confirm = screens.CloseThen(
        [=, &screens] { screens.Screen<RosterActivity>().Disassembly(weaponsToDisassemble, onDone, onBegin); });
    screens.ShowDialog(
        "roster.disassembly", dialog, DialogType::Normal,
        {{"common.cancel", std::function<void()>(), ButtonStyle::Darkened}, {"roster.disassembly", confirm}});
}

// ---- what is listed ----

std::vector<const ItemConfiguration*> DisassemblyLootConfig::GetItemConfigs(const WeaponDefinition& weapon,
                                                                            const LogicConfiguration& config) {
    // The result depends on the kind's rarity, element and trainer flag and on the ascension, but
    // not on the weapon's level.
    const WeaponConfiguration& kind = config.Battle->GetWeaponConfig(weapon.Id);
    const WeaponLevelUpParameters& parameters = config.WeaponLevelUp->GetConfig(kind.Rarity, weapon.AscensionLevel);
    // The weights begin with that of finding nothing.
    const std::vector<int32_t>& slots =
        kind.IsTrainer ? parameters.TrainerDisassemblyPartsPerRarity : parameters.DisassemblyRarityWeights;
    // The index that belongs to rarity 1 differs: ordinary weights have it at 1, after the entry
    // for nothing, and trainer counts have it at 0. Weights of {50, 30, 0, 20} thus list the parts
    // of rarity 1 and 3, and trainer counts of {0, 2} list those of rarity 2.
    const int32_t firstRarity = kind.IsTrainer ? 1 : 0;

    std::vector<const ItemConfiguration*> parts;
    for (int32_t rarity = 1; rarity - firstRarity < std::ssize(slots); rarity++) {
        // A rarity with no weight or count can't drop, so its parts aren't promised.
        if (slots[rarity - firstRarity] <= 0) continue;
        // A weapon without an element is looked up under All, as None is not passed on as an
        // element of parts.
        const auto fitting = config.Inventory->GetWeaponParts(
            rarity, kind.Element == ElementType::None ? ElementType::All : kind.Element);
        parts.insert(parts.end(), fitting.begin(), fitting.end());
    }
    return parts;
}

// Each id either raises the count of a group with an equal definition or starts a new group, for
// which the parts are looked up once. Three ids of which the first and third are equal give two
// groups, with counts 2 and 1. Each id must be in the collection when this is called.
std::vector<DisassemblyLootConfig> DisassemblyLootConfig::GroupsOf(const std::vector<std::string>& ownedWeaponIds,
                                                                   const GameProgress& progress) {
    std::vector<DisassemblyLootConfig> groups;
    for (const std::string& ownedId : ownedWeaponIds) {
        const WeaponDefinition& weapon = progress.Weapons->GetOwnedWeaponDefinition(ownedId);
        const auto alike = std::ranges::find_if(
            groups, [&](const DisassemblyLootConfig& group) { return group.Weapon.WeaponDefinition == weapon; });
        if (alike != groups.end()) {
            alike->Count++;
        } else {
            groups.push_back({{ownedId, weapon}, 1, GetItemConfigs(weapon, *progress.Config)});
        }
    }
    const WeaponOrder order(progress);
    // The sort is stable, so groups that compare as equal stay in the order in which their first
    // weapons were given.
    std::ranges::stable_sort(groups, [&](const auto& a, const auto& b) {
        return order.CompareWeaponsForDisassembly(a.Weapon, b.Weapon) < 0;
    });
    return groups;
}

// ---- the rows ----

void DisassemblyWeaponPartEntry::Configure(const ItemConfiguration& item) {
    // The injected manager is used two lines below, so it must be there before anything else is
    // done.
    EnsureInjection();
    Owner().SetName(item.Id);
    Picture("Picture").SetSprite(_activityManager->Configurations().ItemsConfiguration().GetImage(item.Id));
    // The id is captured by value, so the tap doesn't depend on the item reference that was passed
    // in.
    Get<CustomButton>()->OnClick = [this, id = item.Id] {
        CommonUtils::ShowEntityTooltip({EntityType::Item, id, 1}, _activityManager->Configurations(), *_activityManager,
                                       Transform());
    };
    engine::Image& stars = Picture("Stars");
    // The width is that of one star times the rarity: a sprite 20 wide gives 60 for rarity 3. An
    // item of rarity 0 has its stars hidden and keeps the old width.
    if (Show("Stars", item.Rarity > 0))
        stars.Transform().SetSize(engine::Axis::Horizontal, stars.Sprite()->NativeSize().x * item.Rarity);
}

// The parts fill rows of three, rounded up, and the portrait sets the least height. Three parts
// need 176, less than the portrait's 262, which gives 272 with the margin; four need two rows,
// 352, which gives 362. A change to the layout of the parts has to be followed here.
int32_t DisassemblyLootEntry::Height(const DisassemblyLootConfig& config) {
    constexpr int32_t PartsInRow = 3, RowHeight = 176, PortraitHeight = 262;
    const auto parts = static_cast<int32_t>(config.ItemConfigs.size());
    return std::max((parts + PartsInRow - 1) / PartsInRow * RowHeight, PortraitHeight) + 10;
}

void DisassemblyLootEntry::SetConfiguration(const DisassemblyLootConfig& config) {
    Part<WeaponPortrait>("Weapon").SetValues(config.Weapon.WeaponDefinition, {},
                                             {.Size = WeaponPortraitSize::Compact, .ClickEnabled = false});
    if (Show("Count", config.Count > 1)) Label("Count").SetFormatKey("common.amount", config.Count);
    engine::Object& parts = Part("Parts");
    // The list is pooled, so this row may have shown another group before; without this its old
    // parts would stay beside the new ones.
    parts.DestroyChildren();
    for (const ItemConfiguration* item : config.ItemConfigs)
        _partTemplate->Instantiate<DisassemblyWeaponPartEntry>(&parts).Configure(*item);
}

// ---- the dialog ----

void DisassemblyDialog::ConfigureDialog(const std::vector<std::string>& ownedWeaponIds) {
    _infoButton->OnClick = [this] {
        _activityManager->ShowInformationBox("roster.disassembly", "roster.disassembly.info",
                                             _infoButton->RectTransform());
    };
    _infoText->SetKey("roster.disassembly.description", static_cast<int32_t>(ownedWeaponIds.size()));
    _emptyState->SetActive(ownedWeaponIds.empty());

    const GameProgress& progress = _activityManager->ProgressManager().CurrentProgress();
    // The groups hold plain pointers to items of this configuration. Sharing its ownership keeps
    // them valid even if the progress takes up a new configuration while the dialog is open.
    _listedConfig = progress.Config;
    using List = PooledScroll<DisassemblyLootConfig, DisassemblyLootEntry>;
    List::Configurations rows;
    for (const DisassemblyLootConfig& group : DisassemblyLootConfig::GroupsOf(ownedWeaponIds, progress))
        rows.emplace_back(group.Weapon.WeaponDefinition.Id, group);
    _list = std::make_unique<List>(rows, _entryTemplate->Root(), *_scroll, *_scroll->Content);
}

// There is no list until ConfigureDialog has run.
void DisassemblyDialog::OnFrame() {
    if (_list) _list->Update();
}

}  // namespace morvik
