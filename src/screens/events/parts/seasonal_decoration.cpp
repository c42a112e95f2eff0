/*
 * Matches the base's look to the active seasonal event: each enabling looks the event up, and when
 * it differs from the one last applied, the sky, the per-event objects and the two groups of
 * extras are redone from that event's client data.
 */
#include "screens/events/parts/seasonal_decoration.h"

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/scene/template.h"
#include "rules/common/glh.h"
#include "rules/events/events_state.h"
#include "rules/state/game_progress.h"
#include "rules/tutorial/tutorials_state.h"
#include "screens/events/event_client_data.h"

namespace morvik {

FIELD_STRUCT_FIELDS(SeasonalEventObjects) = {FIELD(EventIds), FIELD(SeasonalObjects)};

COMPONENT_FIELDS(SeasonalDecoration) = {FIELD(_skyImage), FIELD(_extraObjects), FIELD(_extraObjectsTop),
                                        FIELD(_seasonalEventObjects), INJECT(_gameProgressManager)};

void SeasonalDecoration::CheckMinorEvent() {
    if (!_gameProgressManager->HasValidGameProgress()) return;
    const GameProgress& progress = _gameProgressManager->CurrentProgress();
    // A newcomer learns his way on the plain island.
    const bool settled = progress.Tutorials->IsTutorialCompleted(TutorialType::Onboarding);
    const GenericEventDefinition* event = settled ? progress.Events->GetActiveEvent(EventType::Seasonal) : nullptr;
    const std::string id = event ? event->Id : "";
    // The exchange stores the new id and compares the old one. Before the first run the optional
    // holds no value, which differs even from "", so the first pass also does its work without an
    // event and hides the sky.
    if (std::exchange(_dressedFor, id) == id) return;

    const auto looks = event ? EventsClientConfiguration::GetSeasonalEventClientData(id) : nullptr;
    const SpriteRef sky = looks ? looks->BaseSky : nullptr;
    _skyImage->SetSprite(sky);
    _skyImage->Owner().SetActive(sky != nullptr);
    for (const SeasonalEventObjects& entry : _seasonalEventObjects) {
        // Without a sky these objects stay hidden, even when their entry lists the event.
        for (const auto& object : entry.SeasonalObjects)
            object->SetActive(sky && GLH::ArrayContains(entry.EventIds, id));
    }
    // The extras of the previous event go first, or the new ones would pile up on top of them.
    _extraObjects->DestroyChildren();
    _extraObjectsTop->DestroyChildren();
    if (looks && looks->BaseExtraObjects) looks->BaseExtraObjects->Instantiate(_extraObjects.Get());
    if (looks && looks->BaseExtraObjectsTop) looks->BaseExtraObjectsTop->Instantiate(_extraObjectsTop.Get());
}

}  // namespace morvik
