/*
 * Declares the dialog that previews the parts from taking weapons apart, with the grouping behind
 * it and the two kinds of entry inside it. DisassemblyLootConfig does the calculation without any
 * view, the loot entry draws one group as a row, and the part entry draws one item within that
 * row. The dialog joins them through a pooled list and has to be configured before it has anything
 * to list.
 */
#pragma once

#include "rules/model/weapons/weapon_definition.h"
#include "ui/stack/dialogs/abstract_dialog.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/lists/pooled_scroll.h"

namespace morvik {

class ActivityManager;
class CustomButton;
class GameProgress;
class ItemConfiguration;
class LogicConfiguration;
namespace engine {
class Template;
}

// Weapons that are alike, and the parts that they may give.
struct DisassemblyLootConfig {
    KeyWeaponDefinitionPair Weapon;  // the first of them
    // At least 1, as a group is made from its first weapon.
    int32_t Count = 1;
    std::vector<const ItemConfiguration*> ItemConfigs = {};  // the commonest first

    // The rarest weapons first. The parts point into the state's configuration.
    static std::vector<DisassemblyLootConfig> GroupsOf(const std::vector<std::string>& ownedWeaponIds,
                                                       const GameProgress& progress);
    // Empty if no rarity has a positive weight or count.
    static std::vector<const ItemConfiguration*> GetItemConfigs(const WeaponDefinition& weapon,
                                                                const LogicConfiguration& config);
};

class DisassemblyWeaponPartEntry : public CompositeView {
public:
    void Configure(const ItemConfiguration& item);

private:
    engine::Handle<ActivityManager> _activityManager;

    COMPONENT(DisassemblyWeaponPartEntry, CompositeView)
};

class DisassemblyLootEntry : public CompositeView, public IScrollListItem<DisassemblyLootConfig> {
public:
    int32_t Spacing() const override { return 16; }
    // Worked out from the number of parts alone, so it doesn't need a row that has been filled
    // already.
    int32_t Height(const DisassemblyLootConfig& config) override;
    void SetConfiguration(const DisassemblyLootConfig& config) override;

private:
    std::shared_ptr<engine::Template> _partTemplate;

    COMPONENT(DisassemblyLootEntry, CompositeView)
};

// Shows what taking weapons apart may give; it draws nothing itself.
class DisassemblyDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "Disassembly"; }

    // Takes owned ids and not kinds of weapon; an empty list is allowed and switches on the empty
    // state.
    void ConfigureDialog(const std::vector<std::string>& ownedWeaponIds);
    void OnFrame() override;

private:
    engine::Handle<engine::ScrollView> _scroll;
    engine::Handle<engine::Object> _emptyState;
    engine::Handle<CustomButton> _infoButton;
    engine::Handle<StyledText> _infoText;
    std::shared_ptr<engine::Template> _entryTemplate;
    engine::Handle<ActivityManager> _activityManager;

    // Keeps alive the items that the rows point to. It is declared before _list and so is
    // destroyed after it.
    std::shared_ptr<const LogicConfiguration> _listedConfig;
    std::unique_ptr<PooledScroll<DisassemblyLootConfig, DisassemblyLootEntry>> _list;

    COMPONENT(DisassemblyDialog, AbstractDialog)
};

}  // namespace morvik
