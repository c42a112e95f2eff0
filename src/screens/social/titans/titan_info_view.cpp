/*
 * Draws the titan screen and keeps it in step with time. Prepare sets up what stays the same for
 * one titan, namely tap actions, traits and pictures, and must run before any redraw because the
 * rest reads its data through _activity. UpdateTitanInfo redraws what can change, from bars and
 * outcome to event log and buttons. OnFrame runs the escape countdown and calls UpdateTitanInfo
 * when the passing of time alone has changed the titan's situation. Pictures arrive later through
 * callbacks, which CleanupReferences cuts off.
 */
#include <algorithm>

#include "client/alliance/alliance_manager.h"
#include "client/content/bundles/bundled_backgrounds.h"
#include "client/content/localisation/language.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "client/session/server_connector.h"
#include "core/support/string_utils.h"
#include "engine/drawing/image.h"
#include "engine/drawing/palette.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/canvas.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/battle/modes/titan_battle_result.h"
#include "rules/common/formatting_tags.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/state/game_progress.h"
#include "screens/social/titans/openers.h"
#include "screens/social/titans/titan_info.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/presentation/tooltips/openers.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(TitanInfoViewController) = {FIELD(_logLineTemplate)};

namespace {

// In seconds, like the countdown it is compared with.
constexpr int64_t EscapeTimeHighlightDuration = 120;
constexpr float ForegroundOffset = 50;

// ShowStars makes the row one height wide per star, and this scale keeps the result at a similar
// width: 12 stars take 12 * 0.46 = 5.52 heights, 13 take 5.59, 14 take 5.88 and 15 take 5.85.
// Above 15 the scale no longer shrinks, so the row grows again.
float ScaleOfStarRow(int32_t stars) { return stars >= 15 ? 0.39f : stars == 14 ? 0.42f : stars == 13 ? 0.43f : 0.46f; }

}  // namespace

void TitanInfoViewController::Prepare(TitanInfoActivity& activity) {
    _activity = activity;
    // SecondsToTitanEscape is never negative, so the first OnFrame after this sees a change and
    // writes the time, even if the number equals that of an earlier visit.
    _lastSecondsToEscape = -1;
    Part<ActivityLayout>("Layout").SetCloseButtonAction([this] { _activity->Exit(); });
    // The same test as in TitanInfoActivity::Continue, so the label matches where the tap leads.
    Part<GenericButton>("Buttons/Continue")
        .SetContents({activity.BattleResult() ? "titanresults.tomap" : "common.next"});
    OnTap("Buttons/Continue", [this] { _activity->Continue(); });
    OnTap("Buttons/Retry", [this] { _activity->ForwardToBattle(); });
    OnTap("Sheet/Stage/Stars",
          [this] { ShowTitanStarsTooltip(_activity->Manager(), Part("Sheet/Stage/Stars").Transform()); });
    OnTap("Sheet/Stage/Repair/Info", [this] {
        _activity->Manager().ShowInformationBox("titan.info.armor.title", "titan.info.armor",
                                                Part("Sheet/Stage/Repair/Info").Transform());
    });
    const auto enemy = TitanOf(activity.Titan().EnemyConfigId, *activity.Progress().Config->Battle);
    // The enemy is captured by value because the tap comes after Prepare has returned; the level
    // is read at the tap and so follows later refreshes.
    OnTap("Sheet/Stage/Special", [this, enemy] {
        ShowTitanSpecialTooltip(_activity->Manager(), Part("Sheet/Stage/Special").Transform(),
                                *_activity->Progress().Config, *enemy, _activity->Titan().Level);
    });
    ShowTraits(*enemy);
    LoadPictures(*enemy);
}

void TitanInfoViewController::ShowTraits(const EnemyConfiguration& enemy) {
    const BattleClientConfiguration& looks = _activity->Manager().Configurations().BattleClientConfiguration();
    const LogicConfiguration& config = *_activity->Progress().Config;
    Label("Sheet/Stage/Title/Name").SetKey(Language::GetEnemyNameKey(enemy.Id));
    Picture("Sheet/Stage/Title/Tint").SetColor(looks.ElementClientData(enemy.Element).Color);
    for (const char* herald : {"Sheet/Stage/Title/Left", "Sheet/Stage/Title/Right"})
        Picture(herald).SetSprite(looks.GetElementHerald(enemy.Element));

    const std::string item = ExclusiveItemOf(_activity->Titan(), *config.Alliance);
    // Show returns the visibility it was given, a pattern used throughout this view. An empty item
    // id hides the slot, and Init is then skipped.
    if (Show("Sheet/Stage/Rare", !item.empty())) Part<GridItem>("Sheet/Stage/Rare/Item").Init(EntityType::Item, item);

    // The method ends here for enemies without an element shield, so traits that concern every
    // titan belong above this line.
    if (!Show("Sheet/Stage/Barrier", enemy.CharacterProperty == CharacterPropertyType::ElementShield)) return;
    Picture("Sheet/Stage/Barrier/Shield").SetColor(looks.GetHeraldGlowColor(enemy.Element));
    // The element's name in lower case ends the key: one named Fire would give
    // "character.property.title.elementshield.fire".
    const TextKey title =
        "character.property.title.elementshield." + StringUtils::ToLowerInvariant(NameOf(enemy.Element));
    // The multiplier is stored per mil and shown as a percentage, so 150 would read as 15 percent.
    const TextKey message("character.property.description.elementshield",
                          Language::PerMilToPercentage(config.Battle->ElementShieldReflectionMultiplierPerMil));
    OnTap("Sheet/Stage/Barrier", [=, this] {
        _activity->Manager().ShowInformationBox(title, message, Part("Sheet/Stage/Barrier").Transform());
    });
}

void TitanInfoViewController::LoadPictures(const EnemyConfiguration& enemy) {
    // Drops the previous titan's art and pending loads before new ones are started.
    CleanupReferences();
    const BattleClientConfiguration& looks = _activity->Manager().Configurations().BattleClientConfiguration();
    // Takes the id by value and asks for the configuration again, as it may run after this method
    // has returned and its parameter is gone.
    const auto place = [this, id = enemy.Id](const TemplateRef& art) {
        PlaceTitan(Part("Sheet/Stage/Art"), art, _activity->Manager().Configurations().BattleClientConfiguration(), id);
    };
    // The tag is what lets CleanupReferences kill this load.
    BehaviourExtension::StartTask(*_activity, BundledEnemyData::LoadOrGetFromCache(enemy.Id, place), {_loadTag});

    // An enemy's own background takes precedence over the one shared by all titans.
    _backgroundId = enemy.CustomBackgroundId.empty() ? _activity->Progress().Config->Battle->TitanBackgroundId
                                                     : enemy.CustomBackgroundId;
    const auto background = looks.GetBackground(_backgroundId);
    // The low resolution skyline bridges the wait for the full art. If there is none, the skyline
    // stays hidden; the ground waits for the full art in either case.
    Picture("Sheet/Stage/Window/Skyline").SetSprite(background->LowResSprite);
    Show("Sheet/Stage/Window/Skyline", background->LowResSprite != nullptr);
    Show("Sheet/Stage/Window/Ground", false);
    BundledBackgroundData::GetAsync(
        _backgroundId, [this, self = engine::Handle(*this), id = _backgroundId, background](const auto& art) {
            // This request does not carry the load tag and cannot be killed by it, so the callback
            // checks for itself: the view may have been destroyed, or the id may have changed
            // through a cleanup or a newer request. Without the test, late art could replace the
            // current background.
            if (!self || _backgroundId != id) return;
            Picture("Sheet/Stage/Window/Skyline").SetSprite(art->Skyline);
            Picture("Sheet/Stage/Window/Ground").SetSprite(art->Ground);
            Show("Sheet/Stage/Window/Skyline", true);
            Show("Sheet/Stage/Window/Ground", true);
            _backgroundController.Setup(*background, Part("Sheet/Stage/Window/Skyline"), ForegroundOffset);
        });
}

// Runs both before a new load and when the screen is left, so it has to work with nothing loaded
// as well.
void TitanInfoViewController::CleanupReferences() {
    TaskManager::KillAllWithTag(_loadTag);
    Part("Sheet/Stage/Art").DestroyChildren();
    _backgroundId.clear();
    _backgroundController.Clean();
}

void TitanInfoViewController::UpdateTitanInfo() {
    const TitanState& titan = _activity->Titan();
    const bool dead = titan.CurrentHealth() < 1;
    // Says only that the titan is there to be fought. Whether this player may attack is a separate
    // question, which UpdateButtons puts to CanAttackTitan.
    _canFightTitan = !dead && _activity->SecondsToTitanEscape() > 0;
    // An escaped titan keeps its bars and gets the outcome text as well; a dead one shows the
    // outcome alone.
    if (Show("Sheet/Stage/Bars", !dead)) ShowBars("Sheet/Stage/Bars", titan);
    if (Show("Sheet/Stage/Status", !_canFightTitan)) ShowOutcome("Sheet/Stage/Status/Text", titan);
    Show("Sheet/Stage/Times/Escape", _canFightTitan);
    // Both values are kept for OnFrame to compare with. If they were not renewed here, one change
    // would make it redraw everything each second.
    _shownArmor = titan.CurrentArmor();
    _shownRepair = ArmorRepairOf(titan, _activity->Progress().Time);
    const bool repairShown = ShowArmorRepair("Sheet/Stage/Repair", titan, _activity->Progress().Time);
    // The escape time shifts by 40 units depending on whether the repair line is visible.
    Part("Sheet/Stage/Times/Escape").Transform().SetAnchoredPosition({0, repairShown ? -195.0f : -235.0f});
    ShowStars("Sheet/Stage/Stars", titan.Stars);
    Part("Sheet/Stage/Stars").Transform().SetLocalScale(ScaleOfStarRow(titan.Stars));

    const auto showAll = [this](const std::string& titanId) {
        ShowTitanTopDamageDialog(_activity->Manager(), titanId);
    };
    Part<TitanTopDamagePreviewList>("Sheet/Top").UpdateList(titan, _activity->Alliances(), showAll, false);
    if (_activity->IsLatest()) UpdateEventLog();  // else the feed tells of the next one by now
    UpdateButtons();
}

void TitanInfoViewController::UpdateButtons() {
    const TitanBattleResult* result = _activity->BattleResult();
    // Waiting concerns only a screen that shows a battle result; a plain visit ignores the flag.
    const bool waiting = result && _activity->WaitingForResults;
    const bool retry = result && _canFightTitan && _activity->HasEnergyOrRefill();
    auto& next = Part<GenericButton>("Buttons/Continue");
    // Grey is a matter of looks here and does not block the tap: before a battle, ForwardToBattle
    // then explains why no attack is possible. When Retry is on offer, Continue gives up the green
    // style.
    next.SetStyle(!_activity->CanAttackTitan() ? ButtonStyle::GreyedOut
                  : retry                      ? ButtonStyle::Normal
                                               : ButtonStyle::Green);
    // After a battle the button leads to the map and needs only the server's answer; before one it
    // needs a titan that can still be fought.
    next.SetInteractable(result ? !waiting : _canFightTitan);
    Show("Buttons/Retry", retry);
    Part<GenericButton>("Buttons/Retry").SetInteractable(!waiting);
    // Everything below reads result, which is null before a battle.
    if (!Show("Sheet/Result", result != nullptr)) return;
    Show("Sheet/Result/KeepAttacking", retry);
    // Exactly one of the two is visible: the waiting note, or the damage once the answer is in.
    Show("Sheet/Result/Damage", !Show("Sheet/Result/Waiting", waiting));
    Label("Sheet/Result/Damage")
        .SetKey("titanresults.damagedealt", Language::FormattedBigNumber(result->TotalDamage()));
}

// The newest first. The player's own hit of a moment ago stands out, in light letters on a dark ground.
void TitanInfoViewController::UpdateEventLog() {
    std::vector<AllianceEvent> attacks =
        TitanInfoActivity::TitanAttackedEvents(_activity->Alliances().CurrentAllianceEvents);
    // TitanAttackedEvents returns the oldest first, so after this index 0 is the latest attack.
    std::ranges::reverse(attacks);
    // The emptiness test must come first, as the others read attacks[0]; the player may be missing
    // too. "Recently" is judged by the text key that the friendly time would use, so highlight and
    // wording agree.
    const bool ownIsNewest = !attacks.empty() && attacks[0].SourcePlayer &&
                             attacks[0].SourcePlayer->Id == _activity->Manager().Connector().PlayerId() &&
                             Language::GetFriendlyTimeAgo(attacks[0].Timestamp).Id == "time.recently";
    Picture("Sheet/Log").SetColor(ownIsNewest ? engine::Palette::Get("night") : Color::White);
    engine::Object& lines = Part("Sheet/Log/List/Content");
    lines.DestroyChildren();
    for (const AllianceEvent& attack : attacks) {
        // Compares addresses, which works only because the loop variable is a reference; a copy
        // would never match the front element.
        const bool isFirst = &attack == &attacks.front();
        const std::string name =
            attack.SourcePlayer ? attack.SourcePlayer->Name : Language::GetText("alliance.exmember");
        // The damage is the event's first parameter, with "0" for an event that has none.
        const std::string damage = attack.Params && !attack.Params->empty() ? attack.Params->front() : "0";
        engine::Object& line = _logLineTemplate->Instantiate(&lines);
        // The name is shortened first, so the limit of 12 applies to the name itself, and markup
        // is then disabled so that a player's name cannot style the line.
        line.Get<StyledText>()->SetFormatKey("titaninfo.attackevent", Language::GetFriendlyTimeAgo(attack.Timestamp),
                                             L(DisableMarkup(Language::GetLengthLimitedName(name, 12))), L(damage));
        line.Get<StyledText>()->SetColor(!ownIsNewest ? TextColor::PaperBrown
                                         : isFirst    ? TextColor::BrightYellow
                                                      : TextColor::Default);
        line.Get<engine::CanvasGroup>()->SetAlpha(ownIsNewest && !isFirst ? 0.5f : 1);
    }
    // Once the titan is dead or gone, an empty log stays without the note.
    Show("Sheet/Log/Empty", attacks.empty() && _canFightTitan);
    // Returns the list to its start, where the newest attack is.
    lines.Transform().SetAnchoredPosition({0, 0});
}

void TitanInfoViewController::OnFrame() {
    const int64_t seconds = _activity->SecondsToTitanEscape();
    // The exchange stores the new value while comparing the old one, so the rest runs only when
    // the number of seconds has changed, not on each frame.
    if (seconds == std::exchange(_lastSecondsToEscape, seconds)) return;
    StyledText& time = Label("Sheet/Stage/Times/Escape/Time");
    time.SetFriendlyTime(seconds, 2);
    time.SetColor(seconds <= EscapeTimeHighlightDuration ? TextColor::SummonFreeOrange : TextColor::Default);
    const TitanState& titan = _activity->Titan();
    // Repair goes from pending to done to not shown purely by time, without any alliance change to
    // trigger a refresh.
    const bool repairMovedOn =
        ArmorRepairOf(titan, _activity->Progress().Time) != _shownRepair || titan.CurrentArmor() != _shownArmor;
    // The second condition catches the moment of escape. UpdateTitanInfo then sets _canFightTitan
    // to false, so it fires once: going from 1 to 0 seconds redraws, and staying at 0 does
    // nothing.
    if (repairMovedOn || (seconds < 1 && _canFightTitan)) UpdateTitanInfo();
}

}  // namespace morvik
