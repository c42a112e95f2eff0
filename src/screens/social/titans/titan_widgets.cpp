/*
 * Holds the drawing steps shared by views that show a titan: figure, bars, stars, armour repair
 * and outcome, each written to parts found by a path the caller gives. These steps work from the
 * TitanState and time passed in, so callers repeat them whenever either changes. The second half
 * fills the short list of top damage dealers, where names may arrive late and are matched to the
 * update that asked for them.
 */
#include "screens/social/titans/titan_widgets.h"

#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language.h"
#include "core/time/client_timer.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/common/formatting_tags.h"
#include "rules/common/glh.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/social/alliance/titan_state.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/titan_slider.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(TitanView) = {};
COMPONENT_FIELDS(TitanTopDamageSimpleEntry) = {};
COMPONENT_FIELDS(TitanTopDamagePreviewList) = {};

TitanView::ArmorRepair TitanView::ArmorRepairOf(const TitanState& titan, int64_t now) {
    const int64_t left = titan.ArmorRepairTime - now;
    // A dead or escaped titan, or one without armour, has no repair to report, whatever the repair
    // time says.
    if (titan.CurrentHealth() < 1 || now >= titan.EscapeTime || titan.CurrentArmor() < 1 ||
        left < -ArmorRepairedTextVisibleDuration)
        return ArmorRepair::None;
    // With a repair time of 1000, time 990 is Pending with 10 seconds left and time 1000 is Done.
    // Done lasts for ArmorRepairedTextVisibleDuration, after which the test above gives None.
    return left > 0 ? ArmorRepair::Pending : ArmorRepair::Done;
}

void TitanView::PlaceTitan(engine::Object& holder, const TemplateRef& art, const BattleClientConfiguration& looks,
                           const std::string& enemyId) {
    // Emptied before the art is checked, so missing art leaves an empty holder rather than the
    // previous figure.
    holder.DestroyChildren();
    if (!art) return;
    const EnemyClientData& data = looks.GetEnemyData(enemyId);
    engine::Object& figure = art->Instantiate(&holder);
    figure.GetInDescendants<engine::Image>()->SetPreserveAspect(true);
    figure.Transform().SetAnchoredPosition(data.TitanOffset);
    figure.Transform().SetLocalScale(data.TitanScale);
}

std::string TitanView::ExclusiveItemOf(const TitanState& titan, const AllianceConfiguration& config) {
    const ExtraTitanLootConfiguration* extra = config.TitanExtraLoot.TryGetValue(titan.EnemyConfigId);
    // An empty string means that this titan has no extra loot; the titan screen hides the item
    // slot on it.
    return extra ? extra->RewardItem : "";
}

void TitanView::ShowBars(const std::string& path, const TitanState& titan) {
    Part<TitanSlider>(path + "/Life").ConfigureForUiTitan(titan);
    Label(path + "/Health").SetFormatKey("common.value_and_max_spaces", titan.CurrentHealth(), titan.MaxHealth);
    // Without armour left the bar is hidden and the slider below is not touched.
    if (!Show(path + "/Armor", titan.CurrentArmor() > 0)) return;
    auto& armor = Part<engine::Slider>(path + "/Armor");
    armor.SetLimits(0, static_cast<float>(titan.MaxArmor));
    armor.SetValue(static_cast<float>(titan.CurrentArmor()));
}

void TitanView::ShowStars(const std::string& path, int32_t stars) {
    engine::Transform& row = Part(path).Transform();
    // One square of the row's height per star: a row 40 high with 7 stars becomes 280 wide.
    row.SetSize(engine::Axis::Horizontal, row.Rect().Height * static_cast<float>(stars));
}

void TitanView::ShowStarsInTwoRows(const std::string& path, const std::string& extraPath, int32_t stars) {
    constexpr int32_t StarsInARow = 10;
    ShowStars(path, std::min(stars, StarsInARow));
    // 13 stars give a full row of 10 and a second one of 3; with exactly 10 the second row is
    // hidden.
    if (Show(extraPath, stars > StarsInARow)) ShowStars(extraPath, stars - StarsInARow);
}

bool TitanView::ShowArmorRepair(const std::string& path, const TitanState& titan, int64_t now) {
    const ArmorRepair repair = ArmorRepairOf(titan, now);
    if (repair == ArmorRepair::Pending) ShowCountdown(path + "/Time", titan.ArmorRepairTime - now);
    if (repair == ArmorRepair::Done) Label(path + "/Time").SetKey("teamedit.done");
    // Tells the caller whether the line is visible, which the titan screen uses to place the
    // escape time.
    return Show(path, repair != ArmorRepair::None);
}

void TitanView::ShowOutcome(const std::string& path, const TitanState& titan) {
    const bool dead = titan.CurrentHealth() < 1;
    // Processed is tested first, so neither defeat nor escape is announced before the titan has
    // been processed. The colour below follows the same order and has to change with it.
    Label(path).SetKey(!titan.Processed ? "titanresults.processing"
                       : dead           ? "titanresults.defeated"
                                        : "titanresults.escaped");
    Label(path).SetColor(!titan.Processed ? TextColor::Default
                         : dead           ? TextColor::ResourceAvailable
                                          : TextColor::ResourceUnavailable);
}

void TitanView::ShowCountdown(const std::string& path, int64_t seconds) {
    Label(path).SetKey(std::make_shared<ClientTimer>(seconds), 2);
}

// ---- the hardest hitters ----

void TitanTopDamageSimpleEntry::Init(const std::string& playerName, int32_t dmgDone, int32_t rank, bool lengthLimited) {
    const std::string name = lengthLimited ? Language::GetLengthLimitedName(playerName, 12) : playerName;
    // Markup is disabled in the name only, so the tags around the rank keep working while a
    // player's name cannot add its own.
    Label("Name").SetText("[#!]" + std::to_string(rank) + ".[#] " + DisableMarkup(name));
    Label("Damage").SetText(std::to_string(dmgDone));
}

void TitanTopDamageSimpleEntry::SetEmpty() {
    Label("Name").SetText("");
    Label("Damage").SetText("");
}

void TitanTopDamagePreviewList::UpdateList(const TitanState& titan, IAllianceMemberNameProvider& names,
                                           std::function<void(const std::string&)> onClickGetTopDamageList,
                                           bool lengthLimited) {
    // Numbers this call. If call 4 asks for a name and call 5 begins before the answer, the
    // callback of call 4 finds _updates at 5 and leaves the row alone.
    const int32_t update = ++_updates;
    int32_t rank = 0;
    for (TitanTopDamageSimpleEntry* row : Owner().GetAllInDescendants<TitanTopDamageSimpleEntry>()) {
        // Emptied even if a name will follow, so that no earlier player stays visible during the
        // wait.
        row->SetEmpty();
        // Rank counts from 1. With three rows and two top players the third stays empty; the loop
        // goes on instead of stopping so that each remaining row is cleared too.
        if (++rank > std::ssize(titan.TopPlayers)) continue;
        const DamageByPlayerId& entry = titan.TopPlayers[rank - 1];
        names.GetMemberName(entry.PlayerId,
                            [=, self = engine::Handle(*this), damage = entry.Damage](const std::string& name) {
                                if (self && self->_updates == update) row->Init(name, damage, rank, lengthLimited);
                            });
    }
    // The note appears only while the titan can still be attacked; a finished hunt without hits
    // shows nothing.
    Show("NoAttacks", titan.TopPlayers.empty() && titan.IsHunted(GLH::ServerTimeSeconds()));
    // The full list is offered from three players on, and the rows react to taps only then.
    Part<CustomButton>("Rows").SetInteractable(Show("More", titan.TopPlayers.size() > 2));
    for (const char* button : {"Rows", "More"})
        OnTap(button, [onClickGetTopDamageList, id = titan.Id] { onClickGetTopDamageList(id); });
}

}  // namespace morvik
