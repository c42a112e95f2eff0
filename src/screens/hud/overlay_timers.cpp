/*
 * Keeps the running parts of the HUD in step with the player's state by recomputing offers,
 * adverts, countdowns and summon tags on each tick and writing the results into the widgets.
 * OverlayRules decides about adverts, trades, event notices and the next season; the methods here
 * turn those answers into visibility, text and colour. As this runs so often, the energy timers
 * compare with the seconds of the last tick, and the summon tags with what is already on screen,
 * before touching anything costlier.
 */
#include <algorithm>
#include <array>

#include "client/services/feature_status.h"
#include "client/services/user_settings.h"
#include "core/time/client_timer.h"
#include "engine/drawing/palette.h"
#include "engine/layout/layout.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/model/heroes/configuration/costume_configuration.h"
#include "rules/model/level/progression_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/shop_logic.h"
#include "screens/hud/overlay_controller.h"
#include "screens/hud/overlay_parts.h"
#include "ui/toolkit/text/freetype_text.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/icon_button.h"

namespace morvik {

namespace {

// Timers and adverts are shown and hidden through the object around them, so that their
// surroundings go with them. The part must have a parent.
engine::Object& HolderOf(engine::Component& part) { return *part.Owner().Parent(); }

void CountDown(StyledText& text, int64_t seconds) { text.SetKey(std::make_shared<ClientTimer>(seconds), 2); }

}  // namespace

void OverlayController::OnTick() {
    UpdateLimitedOffers();
    UpdateShopIndicators();
    UpdateRaidIndicators();
    UpdateShopBundle();
    UpdateEnergyTimers();
    UpdateEventTimers();
    UpdatePathOfValorTimer();
    UpdateMiniGame();
    UpdateSummonTimers();
}

void OverlayController::UpdateLimitedOffers() {
    for (const Place& place : _offerButtons) {
        if (IOfferButton* offer = place->Get<IOfferButton>()) offer->Refresh();
    }
    // Many at once shrink, so that they stay above the buttons of their column.
    engine::Object& column = *_offerButtons.at(0)->Parent();
    const auto& grid = *column.Get<engine::GridGroup>();
    const auto shown = std::ranges::count_if(_offerButtons, [](const Place& place) { return place->Active(); });
    // Only active offers count. With a cell of 100, spacing of 20 and a column 600 high, six
    // offers need 720 and the column is scaled to 600 / 720, about 0.83; five need exactly 600 and
    // keep scale 1.
    const float needed = static_cast<float>(shown) * (grid.CellSize.y + grid.Spacing.y);
    const float room = column.Transform().Size().y;
    column.Transform().SetLocalScale(needed > room ? room / needed : 1);
}

void OverlayController::UpdateMiniGame() {
    if (IMiniGameButton* button = _miniGamesButton->Get<IMiniGameButton>()) button->UpdateMiniGameButtonIfNeeded();
}

void OverlayController::UpdateShopBundle() {
    // While the summon buttons are hidden nothing here is worked out, so adverts and trade count
    // keep their last state until the container shows again.
    if (!_summonButtonContainer->ActiveInTree()) return;
    const OverlayRules::Adverts adverts = OverlayRules::ChooseAdverts(
        Progress(), {_vipPassSeen.Value(), _inviteFriendsAdLastSeen.Value(), _joinAllianceAdLastSeen.Value(),
                     UserSettings::Settings().RegistrationTime});
    _shopBundleButton->Owner().SetActive(adverts.Bundle);
    _shopVipButton->Owner().SetActive(adverts.Vip);
    _bundleAdInviteFriendsButton->Owner().SetActive(adverts.Invite);
    _joinAllianceAdvertButton->Owner().SetActive(adverts.JoinAlliance);
    // The advert for joining an alliance puts this holder away, even when a bundle, VIP or invite
    // advert applies as well.
    HolderOf(*_shopBundleButton)
        .SetActive(!_joinAllianceAdvertButton->Owner().Active() && (adverts.Bundle || adverts.Vip || adverts.Invite));

    const int32_t trades = OverlayRules::TradableBadgeKinds(Progress());
    _tradeAvailableButton->Owner().SetActive(trades > 0);
    _tradeAvailableCount->SetText(std::to_string(trades));

    IShopBundleButton* const bundle = _shopBundleButton->Get<IShopBundleButton>();
    // The button keeps its earlier product when the rules name none.
    if (bundle && adverts.Product) bundle->UpdateProductIfNeeded(*adverts.Product);
}

void OverlayController::UpdateEnergyTimers() {
    const TimedResourceState* const energies[] = {&Progress().PveEnergy, &Progress().PvpEnergy,
                                                  &Progress().TitanEnergy};
    StyledText* const texts[] = {&*_pveEnergyTimerText, &*_pvpEnergyTimerText, &*_allianceEnergyTimerText};
    // The two arrays run in parallel and share their index with _lastEnergySeconds, so a new
    // energy has to be added at the same place in each.
    for (size_t index = 0; index < std::size(energies); index++) {
        const int64_t seconds = energies[index]->GetSecondsToNextUpdate();
        // The exchange stores the new value and yields the old one, so text and holder are touched
        // only when the seconds differ. The change to 0 still gets through and hides the holder.
        if (std::exchange(_lastEnergySeconds[index], seconds) == seconds) continue;
        HolderOf(*texts[index]).SetActive(seconds > 0);
        if (seconds > 0) texts[index]->SetFriendlyTime(seconds, 2);
    }
}

void OverlayController::UpdateEventTimers() {
    const OverlayRules::EventNotice notice =
        OverlayRules::CurrentEventNotice(Progress(), GameTime::ServerTimeSeconds());
    // The notice belongs to the events button and goes when that is not visible. A locked button
    // keeps the text, in stone colours, but loses gleam and countdown.
    const bool shown = notice.Shown && _eventsButton->IsVisible();
    const bool locked = _eventsButton->GreyedOut();
    _eventText->Owner().SetActive(shown);
    _eventTextGleam->SetActive(shown && !locked);
    HolderOf(*_eventTimer).SetActive(shown && !locked && notice.SecondsLeft);
    if (!shown) return;

    FreetypeText& label = _eventText->InnerText();
    label.SetColor(engine::Palette::Get(locked ? "stone" : "yellow"));
    label.SetGradientTopColor(engine::Palette::Get(locked ? "stone-light" : "yellow-light"));
    label.SetUseGradient(true);
    if (notice.SecondsLeft) CountDown(*_eventTimer, *notice.SecondsLeft);
}

void OverlayController::UpdatePathOfValorTimer() {
    // The countdown is for the time between seasons: an active season or a button that is not
    // offered gives 0 seconds, which hides it.
    const bool waiting = !Progress().ChallengeSeason->IsChallengeSeasonActive() && IsOffered(*_pathOfValorButton);
    const int64_t seconds = waiting ? OverlayRules::SecondsToNextChallengeSeason(Progress()) : 0;  // 0: none is to come
    HolderOf(*_pathOfValorTimer).SetActive(seconds > 0 && !_pathOfValorButton->GreyedOut());
    if (seconds > 0) CountDown(*_pathOfValorTimer, seconds);
}

void OverlayController::UpdateSummonTimers() {
    const GameProgress& progress = Progress();
    const LotteryConfiguration& lottery = progress.Config->Shop->Lottery;
    const IGameTimer& timer = progress.Shop->FreeDailySummonTimer();
    // One reason is enough: the daily timer has run out, tokens are left for a summon, or one of
    // the two tutorial summons is still free.
    const bool free = !timer.Ticking() || _currentlyDoableSummonsWithTokens > 0 ||
                      std::ranges::any_of(std::array{&lottery.DailySummonId, &lottery.EpicWeaponSummonId},
                                          [&](const auto* id) { return progress.Shop->IsFreeTutorialSummon(*id); });
    const bool costume = OverlayRules::IsCostumeSummonVisible(progress) &&
                         _currentlyDoableCostumeSummonsWithTokens > 0 &&
                         progress.Progression->XpLevel >= progress.Config->Costumes->CostumeSummonXpLevelRequirement;
    // An advert is offered only when no summon is free. Costume summons do not rule it out, so
    // both tags can show together.
    const bool advert =
        !free && lottery.FreeSummonAdsEnabled && progress.Shop->CanPlayFreeAdSummon() && FeatureStatus::HasAdsToShow();

    const bool waiting = !free && !costume && !advert;
    HolderOf(*_freeLotteryTimerText).SetActive(waiting);
    if (waiting) {
        // The nearer of the two ends is shown: with 7200 seconds to the free summon and 3600 to
        // the end of the costume lottery, the text gives 3600. A negative remainder means that
        // lottery is over, and the daily timer counts alone.
        const int64_t costumeLeft = lottery.CostumeLottery.GetCurrentEndTime(progress.Time) - progress.Time;
        _freeLotteryTimerText->SetFriendlyTime(
            costumeLeft < 0 ? timer.SecondsLeft() : std::min(timer.SecondsLeft(), costumeLeft), 2);
    }
    // Both tags already stand as wanted, so the indicator, which is refreshed after a change of
    // tags, is left alone.
    if (_freeLotteryTag->Active() == (free || costume) && _freeAdLotteryTag->Active() == advert) return;
    _freeLotteryTag->SetActive(free || costume);
    _freeAdLotteryTag->SetActive(advert);
    UpdateFreeSummonsIndicator();
}

}  // namespace morvik
