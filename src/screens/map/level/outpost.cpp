/*
 * Shows who holds an outpost and leads from there to a raid when it is not the player. Prepare()
 * decides ownership from whether the level is completed, and Enter() puts the view into the
 * matching state and, for another's outpost, asks for an opponent. The answer either names the
 * owner and frees the continue button or closes the screen with a notice. Continue() then closes
 * the player's own outpost or starts the attack, after a confirmation if a PvP shield is up.
 */
#include "screens/map/level/outpost.h"

#include "client/progress/game_progress_manager.h"
#include "engine/scene/field_types.h"
#include "net/messages/operation_response.h"
#include "rules/battle/modes/battling_state.h"
#include "rules/battle/modes/opponent_data.h"
#include "rules/common/formatting_tags.h"
#include "rules/map/map_state.h"
#include "rules/state/game_progress.h"
#include "screens/map/openers.h"
#include "screens/pvp/openers.h"
#include "screens/shop/openers.h"
#include "ui/stack/activity_layout.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/buttons/generic_button.h"

namespace morvik {

COMPONENT_FIELDS(OutpostActivity) = {};
COMPONENT_FIELDS(OutpostViewController) = {
    FIELD(_activityLayout),        FIELD(_continueButton),    FIELD(_ownerName),
    FIELD(_watchtowerDescription), FIELD(_attackDescription), FIELD(_searchingIndicator),
};

void StartOutpostActivity(ActivityManager& screens, const LevelId& levelId) {
    OutpostActivity& screen = screens.Screen<OutpostActivity>();
    screens.PushActivity(screen, [&] { screen.Prepare(levelId); });
}

void OutpostActivity::Prepare(const LevelId& levelId) {
    InstantiateView(_view);
    _levelId = levelId;
    _playerIsOwner = Manager().ProgressManager().CurrentProgress().Map->IsLevelCompleted(levelId);
}

void OutpostActivity::Enter() {
    // Comes before the request, because it puts the view into the searching state and would
    // otherwise wipe out an owner already shown by a quick answer.
    _view->Prepare(*this, _playerIsOwner);
    if (!_playerIsOwner) {
        // The callback keeps the visit number of its request. If the player leaves during visit 0,
        // Leave() makes it 1, and the late answer, still carrying 0, neither names an owner nor
        // closes the screen.
        Manager().ProgressManager().RequestOpponent(false, _levelId,
                                                    [this, visit = _visit](const OpponentDataResponse& response) {
                                                        if (visit == _visit) OnOpponentFound(response);
                                                    });
    }
    Activity::Enter();
}

void OutpostActivity::Leave() {
    _visit++;
    Activity::Leave();
}

void OutpostActivity::OnOpponentFound(const OpponentDataResponse& response) {
    // The name is another player's text, so it is passed as a literal instead of a key, with its
    // markup disabled.
    if (response.Data) return _view->ShowOwner(TextKey::Literal(DisableMarkup(response.Data->Name)));
    Close([this] {
        Manager().ShowSimpleDialog("NoOpponentFound", "raids.noopponent.title", "raids.noopponent.message");
    });
}

void OutpostActivity::Continue() {
    if (_playerIsOwner) return Close();
    if (!Manager().ProgressManager().CurrentProgress().Battling->PvpShield().ShieldEnabled()) return Attack();
    // The shield is given up and the raid started inside the callback, so a player who does not
    // confirm keeps the shield and stays here.
    ShowConfirmDisableShieldDialog(Manager(), [this] {
        Manager().ProgressManager().DisablePvpShield();
        Attack();
    });
}

void OutpostActivity::Attack() { StartRaidOpponentActivity(Manager(), _levelId, false); }

void OutpostViewController::Prepare(OutpostActivity& activity, bool playerIsOwner) {
    _activityLayout->SetCloseButtonAction([&activity] { activity.Close(); });
    _watchtowerDescription->SetActive(playerIsOwner);
    _attackDescription->SetActive(!playerIsOwner);
    _continueButton->SetContents({playerIsOwner ? "common.ok" : "common.next"});
    _continueButton->OnClick = [&activity] { activity.Continue(); };
    playerIsOwner ? ShowOwner("common.you") : ShowSearchingForOpponentView(true);
}

void OutpostViewController::ShowOwner(const TextKey& name) {
    _ownerName->SetKey(name);
    ShowSearchingForOpponentView(false);
}

void OutpostViewController::ShowSearchingForOpponentView(bool show) {
    _searchingIndicator->SetActive(show);
    // Switches the parent of the name, so whatever else sits under that parent comes and goes with
    // it.
    _ownerName->Owner().Parent()->SetActive(!show);
    // Keeps the button from reaching Continue(), and so Attack(), before an opponent has been
    // found.
    _continueButton->SetInteractable(!show);
}

}  // namespace morvik
