/*
 * Shows who has done the most damage to a titan. ShowTitanTopDamageDialog opens the dialog at once
 * with a loading indicator and asks the alliance manager for the list; the answer either fills the
 * dialog through UpdateContent or closes it with an error. UpdateContent turns the answer into row
 * configurations for a pooled list, which OnFrame keeps updated and whose entries draw themselves
 * in SetConfiguration.
 */
#include "screens/social/titans/titan_top_damage_dialog.h"

#include "client/alliance/alliance_manager.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/common/formatting_tags.h"
#include "screens/social/profile/openers.h"
#include "screens/social/profile/profile_avatar.h"
#include "screens/social/titans/openers.h"
#include "screens/social/titans/titan_info.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

COMPONENT_FIELDS(TitanTopDamageEntry) = {};
COMPONENT_FIELDS(TitanTopDamageDialog) = {FIELD(_scrollRect), FIELD(_loadingIndicator), FIELD(_entryTemplate)};

void ShowTitanTopDamageDialog(ActivityManager& screens, const std::string& titanId) {
    const engine::Handle dialog(screens.MakeDialog<TitanTopDamageDialog>());
    screens.ShowDialog("titans.topdmg", *dialog, DialogType::Normal);
    dialog->ShowLoadingIndicator(true);
    const auto show = [&screens, dialog](const std::vector<DamageByPlayerData>& topPlayers) {
        // The player may have closed the dialog before the answer came; the handle is then empty,
        // and the failure path below makes the same test.
        if (dialog) dialog->UpdateContent(topPlayers, screens);
    };
    const auto fail = [&screens, dialog](const std::string& code) {
        if (!dialog) return;
        dialog->Close();
        screens.ShowLightweightError(code);
    };
    screens.Screen<TitanInfoActivity>().Alliances().GetTitanTopDamagePlayers(titanId, show, fail);
}

void TitanTopDamageDialog::UpdateContent(const std::vector<DamageByPlayerData>& topPlayers, ActivityManager& screens) {
    List::Configurations rows;
    for (const DamageByPlayerData& entry : topPlayers) {
        // Entries without player data are left out and, as the rank counts the rows made so far,
        // leave no gap: if the second of three is missing, the third is ranked 2.
        if (!entry.PlayerData) continue;
        TopDamageItemConfig row;
        // Copied, because the rows are used after the answer's list has gone.
        row.PlayerData = std::make_shared<PlayerData>(*entry.PlayerData);
        row.RankingPosition = static_cast<int32_t>(rows.size()) + 1;
        row.Damage = entry.Damage;
        row.OnClick = [&screens](const std::string& playerId) { StartPlayerInfoActivity(screens, playerId); };
        rows.emplace_back(entry.PlayerData->Id, std::move(row));
    }
    _pooledScroll = std::make_unique<List>(rows, _entryTemplate->Root(), *_scrollRect, *_scrollRect->Content);
    ShowLoadingIndicator(false);
}

void TitanTopDamageDialog::OnFrame() {
    // There is no list until the first answer has arrived.
    if (_pooledScroll) _pooledScroll->Update();
}

// An entry can be given another row later, so each label and the tap action are set anew, the
// latter with its own copies of callback and id.
void TitanTopDamageEntry::SetConfiguration(const TopDamageItemConfig& config) {
    Part<ProfileAvatar>("Avatar").Configure(*config.PlayerData);
    Label("Position").SetText(std::to_string(config.RankingPosition));
    Label("Name").SetText(DisableMarkup(config.PlayerData->Name));
    Label("Damage").SetText(std::to_string(config.Damage));
    OnTap("Open", [open = config.OnClick, id = config.PlayerData->Id] { open(id); });
}

}  // namespace morvik
