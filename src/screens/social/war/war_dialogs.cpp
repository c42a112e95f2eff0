/*
 * Fills the two dialogs of the war, each with two tabbed pages: battles and top players in one,
 * rules and support in the other. The opening functions make a dialog, give it its content and
 * then show it. For the history, players and battles are turned into plain configurations, which
 * the pooled lists pass on to the row views through SetConfiguration. Both dialogs turn their
 * pages by the same helper and keep the subscription it returns.
 */
#include "screens/social/war/war_dialogs.h"

#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/common/formatting_tags.h"
#include "screens/social/profile/profile_avatar.h"
#include "screens/social/war/openers.h"
#include "screens/social/war/war_widgets.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/tabs.h"

namespace morvik {

COMPONENT_FIELDS(AllianceWarAttackEntry) = {};
COMPONENT_FIELDS(AllianceWarTopDamageEntry) = {FIELD(_allyColor), FIELD(_enemyColor)};
COMPONENT_FIELDS(AllianceWarTopDamageDialog) = {FIELD(_tabs), FIELD(_scrollRectTop), FIELD(_scrollRectHistory),
                                                FIELD(_topEntryTemplate), FIELD(_historyEntryTemplate)};
COMPONENT_FIELDS(AllianceWarInfoDialog) = {FIELD(_tabs), FIELD(_scrollRectInfo), FIELD(_scrollRectSupport),
                                           FIELD(_contentSupport)};

namespace {

// Two tabs with a page each; the first is shown.
Subscription TurnPagesByTabs(Tabs& tabs, TabType firstTab, engine::Object& firstPage, TabType secondTab,
                             engine::Object& secondPage) {
    tabs.Prepare({firstTab, secondTab});
    // The tab types are copied into the handler, as the parameters are gone after the return. The
    // pages are held by reference and have to live as long as the subscription; here they are
    // parts of the dialog that keeps it.
    Subscription turn = tabs.OnTabSwitched.Subscribe([=, &firstPage, &secondPage](TabType tab) {
        firstPage.SetActive(tab == firstTab);
        secondPage.SetActive(tab == secondTab);
    });
    // Comes after the subscription, so that the handler also runs for the first tab and sets both
    // pages.
    tabs.SwitchTab(firstTab);
    return turn;
}

}  // namespace

// ---- the rows ----

WarHistoryItemConfig WarHistoryItemConfig::Of(const WarBattleEntry& battle, const AllianceWarClientState& war) {
    // The names are looked up now and stored as text, so a row does not need the war later. IsAlly
    // tells the side of the attacker, not of the defender.
    return {WarPlayerName(war.GetPlayer(battle.AttackerId).get()),
            WarPlayerName(war.GetPlayer(battle.DefenderId).get()), battle.PointsWon, war.IsAlly(battle.AttackerId)};
}

void AllianceWarAttackEntry::Init(const WarHistoryItemConfig& attack) {
    const auto write = [this](const char* part, const std::string& text, bool ofAlly) {
        Label(part).SetText(text);
        Label(part).SetColor(ofAlly ? TextColor::PvpBlue : TextColor::HeroCardRed);
    };
    // The points take the attacker's colour and the defender gets the other one. An ally's attack
    // for 120 points reads blue name, red name, blue 120.
    write("Line/Attacker", attack.AttackerName, attack.IsAlly);
    write("Line/Defender", attack.DefenderName, !attack.IsAlly);
    write("Line/Points", std::to_string(attack.Damage), attack.IsAlly);
}

void AllianceWarAttackEntry::SetConfiguration(const WarHistoryItemConfig& config) {
    Init(config);
    Show("Plate", true);
    // The scale is set and not multiplied, so a row that is configured again stays at 1.25 and
    // does not grow to 1.5625.
    Part("Line").Transform().SetLocalScale(1.25f);
}

void AllianceWarTopDamageEntry::SetConfiguration(const WarTopDamageItemConfig& config) {
    Picture("Background").SetColor(config.IsAlly ? _allyColor : _enemyColor);
    Part<ProfileAvatar>("Avatar").Configure(config.PlayerData);
    Label("Position").SetText(std::to_string(config.RankingPosition));
    // Markup in a player's name is to be read as plain characters and must not format the label.
    Label("Name").SetText(DisableMarkup(config.PlayerData.Name));
    Label("Damage").SetText(std::to_string(config.Damage));
}

// ---- the history ----

void ShowAllianceWarAttackHistoryDialog(ActivityManager& screens, const std::vector<WarPointsByPlayer>& topEntries,
                                        const AllianceWarClientState& warState) {
    auto& dialog = screens.MakeDialog<AllianceWarTopDamageDialog>();
    dialog.UpdateContent(topEntries, warState);
    screens.ShowDialogWithoutButtons("alliance.war.attack_info", dialog, DialogType::Normal);
}

// Builds both lists from the war as it is now; battles fought later need another call.
void AllianceWarTopDamageDialog::UpdateContent(const std::vector<WarPointsByPlayer>& topPlayers,
                                               const AllianceWarClientState& warState) {
    TopList::Configurations top;
    for (const WarPointsByPlayer& entry : topPlayers) {
        // The rank comes from the size before the entry is added: the first gets 0 + 1 = 1. Equal
        // points still get different ranks. The player's id is the key, so each player should
        // occur once.
        top.push_back(
            {entry.Player->Id,
             {entry.Player->AsPlayerData(), static_cast<int32_t>(top.size()) + 1, entry.WarPoints, entry.IsAlly}});
    }
    HistoryList::Configurations history;
    for (const WarBattleEntry& battle : warState.BattleHistory) {
        // One player can attack several times, so his id alone would not tell the rows apart. With
        // the position in front, his first and third battles of the list become "0_" and "2_" plus
        // the id.
        history.emplace_back(std::to_string(history.size()) + "_" + battle.AttackerId,
                             WarHistoryItemConfig::Of(battle, warState));
    }
    _topPooledScroll =
        std::make_unique<TopList>(top, _topEntryTemplate->Root(), *_scrollRectTop, *_scrollRectTop->Content);
    _historyPooledScroll = std::make_unique<HistoryList>(history, _historyEntryTemplate->Root(), *_scrollRectHistory,
                                                         *_scrollRectHistory->Content);
    _tabSwitch = TurnPagesByTabs(*_tabs, TabType::AttackHistory, _scrollRectHistory->Owner(), TabType::TopAttackers,
                                 _scrollRectTop->Owner());
}

// Updates just the list whose tab is open. Both lists are made in UpdateContent, which therefore
// has to run before the first frame.
void AllianceWarTopDamageDialog::OnFrame() {
    _tabs->CurrentTab == TabType::TopAttackers ? _topPooledScroll->Update() : _historyPooledScroll->Update();
}

// ---- the rules ----

void ShowAllianceWarInfoDialog(ActivityManager& screens, const TextKey& supportText) {
    auto& dialog = screens.MakeDialog<AllianceWarInfoDialog>();
    dialog.Prepare(supportText);
    screens.ShowDialogWithoutButtons("alliance.war.info_button", dialog, DialogType::Normal);
}

void AllianceWarInfoDialog::Prepare(const TextKey& supportText) {
    // Only the support text differs from war to war; the page of rules is shown as it stands in
    // the scene.
    _contentSupport->SetKey(supportText);
    _tabSwitch =
        TurnPagesByTabs(*_tabs, TabType::WarRules, *_scrollRectInfo, TabType::EnemySupport, *_scrollRectSupport);
}

}  // namespace morvik
