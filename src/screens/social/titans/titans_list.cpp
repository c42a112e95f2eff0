/*
 * Fills the tab of titans from one call, SetTitan(), and keeps it true to the clock with
 * UpdateEntries(). SetTitan() picks one of three looks: the lookout and "soon" without a titan,
 * the card alone during the hunt, and the card with a countdown to the next titan after it. The
 * card keeps the titan it was given and whether its hunt is over, so later updates need only the
 * time. The entry of the next titan keeps nothing but the moment it counts to.
 */
#include "screens/social/titans/titans_list.h"

#include "client/alliance/alliance_manager.h"
#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "core/time/game_time.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/battle/configuration/battle_configuration.h"
#include "rules/battle/modes/titan_battle.h"
#include "rules/configuration/alliance_configuration.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/model/enemies/enemy_configuration.h"
#include "rules/state/game_progress.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/presentation/tiles/grid_item.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(AllianceTitanEntry) = {INJECT(_activityManager), INJECT(_allianceManager)};
COMPONENT_FIELDS(AllianceNextTitanEntry) = {};
COMPONENT_FIELDS(TitansList) = {FIELD(_titanEntry), FIELD(_nextTitanEntry), FIELD(_lookout), INJECT(_activityManager)};

void TitansList::SetTitan(std::shared_ptr<const TitanState> titan, TemplateRef art, Actions actions) {
    EnsureInjection();
    const GameProgress& progress = _activityManager->ProgressManager().CurrentProgress();
    const int64_t now = GameTime::ServerTimeSeconds();  // the state's time lags while it catches up with a long sleep
    // True without a titan as well, so the next entry shows both before the first titan and after
    // a hunt.
    const bool over = !titan || !titan->IsHunted(now);
    _titanEntry->Owner().SetActive(titan != nullptr);
    _nextTitanEntry->Owner().SetActive(over);
    _lookout->SetActive(!titan);
    if (!titan) {
        // The art of the last titan would otherwise stay built under the hidden card.
        _titanEntry->CleanupReferences();
        return _nextTitanEntry->SetSoon();
    }
    // The cooldown runs from EscapeTime, even if the titan died sooner. With EscapeTime 1000, a
    // cooldown of two hours and now 1500 it leaves 1000 + 7200 - 1500 = 6700 seconds.
    if (over)
        _nextTitanEntry->SetTimer(titan->EscapeTime + progress.Config->Alliance->TitanCooldownHours * int64_t{3600} -
                                  now);
    // Comes last because it moves titan away, which the timer above still reads.
    _titanEntry->SetConfiguration(std::move(titan), art, actions, now);
}

void TitansList::UpdateEntries() {
    EnsureInjection();
    // A hidden card may hold no titan or an old one, so it is left alone.
    if (_titanEntry->Owner().Active()) _titanEntry->UpdateEntry(GameTime::ServerTimeSeconds());
    // SetSoon() clears the time, so this happens once for a countdown.
    if (_nextTitanEntry->Owner().Active() && _nextTitanEntry->Expired()) _nextTitanEntry->SetSoon();
}

// ---- the titan ----

void AllianceTitanEntry::SetConfiguration(std::shared_ptr<const TitanState> shown, const TemplateRef& art,
                                          const ITitansList::Actions& actions, int64_t now) {
    EnsureInjection();
    _titan = std::move(shown);
    const TitanState& titan = *_titan;
    _over = !titan.IsHunted(now);
    ShowLooks(art);
    ShowBars("Bars", titan);
    Part<TitanTopDamagePreviewList>("Top").UpdateList(titan, *_allianceManager, actions.ShowTopDamage, true);
    if (Show("Escape", !_over)) ShowCountdown("Escape/Time", titan.EscapeTime - now);
    ShowArmorRepair("Repair", titan, now);
    if (Show("Result", _over)) ShowOutcome("Result", titan);

    const auto& alliance = _allianceManager->CurrentAlliance;
    const bool mayAttack = !_allianceManager->AllianceTemporarilyDisabled && alliance && alliance->CanAttackTitan;
    auto& attack = Part<GenericButton>("Attack");
    attack.SetContents({_over ? "common.view" : "raids.attack"});
    attack.SetStyle(!mayAttack ? ButtonStyle::GreyedOut : _over ? ButtonStyle::Normal : ButtonStyle::Green);
    // The handler shares the titan and keeps it alive, whatever state the card is given later. It
    // is set for a grey button too.
    OnTap("Attack", [titan = _titan, actions] { actions.Attack(*titan); });
    OnTap("Stars", [this, actions] { actions.ShowStarsInfo(Part("Stars").Transform()); });
    OnTap("Repair/Info", [this, actions] { actions.ShowArmorInfo(Part("Repair/Info").Transform()); });
}

void AllianceTitanEntry::ShowLooks(const TemplateRef& art) {
    const BattleClientConfiguration& looks = _activityManager->Configurations().BattleClientConfiguration();
    const LogicConfiguration& config = *_activityManager->Configurations().LogicConfiguration();
    const std::string& enemyId = _titan->EnemyConfigId;
    PlaceTitan(Part("Art"), art, looks, enemyId);
    // enemyId must name a titan of the battle configuration, or there is no element to read.
    const Color color = looks.ElementClientData(TitanOf(enemyId, *config.Battle)->Element).Color;
    // Only the hue comes from the element; each picture keeps the alpha it had.
    for (const char* part : {"Tint", "Glow"}) Picture(part).SetColor(color.WithAlpha(Picture(part).Color().a));

    const int32_t stars = _titan->Stars;
    Label("Name").SetKey(Language::GetEnemyNameKey(enemyId));
    // Name and stars shrink together as the stars grow: 9 stars give Size60 and scale 0.42, 10
    // give Size40 and 0.38, 11 give Size35 and 0.33.
    Label("Name").SetSize(stars > 10 ? TextSize::Size35 : stars == 10 ? TextSize::Size40 : TextSize::Size60);
    ShowStars("Stars", stars);
    Part("Stars").Transform().SetLocalScale(stars > 10 ? 0.33f : stars == 10 ? 0.38f : 0.42f);

    const std::string item = ExclusiveItemOf(*_titan, *config.Alliance);
    if (Show("Rare", !item.empty())) Part<GridItem>("Rare/Item").Init(EntityType::Item, item, 1);
}

// Turns the card over once the clock reaches EscapeTime; _over then stops it from doing so again.
// A death is not noticed here but comes with the next SetConfiguration().
void AllianceTitanEntry::UpdateEntry(int64_t now) {
    if (!_titan || _over || now < _titan->EscapeTime) return;
    _over = true;
    Show("Escape", false);
    Show("Repair", false);
    Show("Top/NoAttacks", false);
    Show("Result", true);
    ShowOutcome("Result", *_titan);
}

// ---- the next one ----

void AllianceNextTitanEntry::SetTimer(int64_t seconds) {
    if (seconds < 1) return SetSoon();
    // Kept as a moment, not as a remainder, so nothing has to be counted down: 6700 seconds set at
    // 1500 end at 8200.
    _appearTime = GameTime::ServerTimeSeconds() + seconds;
    Label("Lines/Text").SetKey("titan.nexttitan.time");
    Show("Lines/Time", true);
    ShowCountdown("Lines/Time", seconds);
}

void AllianceNextTitanEntry::SetSoon() {
    _appearTime.reset();
    Label("Lines/Text").SetKey("titan.nexttitan.soon");
    Show("Lines/Time", false);
}

// False after SetSoon(), which leaves no time to reach; true from the very second of _appearTime
// on.
bool AllianceNextTitanEntry::Expired() const { return _appearTime && GameTime::ServerTimeSeconds() >= *_appearTime; }

}  // namespace morvik
