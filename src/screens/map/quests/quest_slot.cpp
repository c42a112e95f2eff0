/*
 * Draws the button of one quest line on the map and its larger variant for events. Init is the
 * entry point: it injects the quest manager, sets icon and name, lets ShowKind pick the look, then
 * starts the timer and settles the completed and new marks. ShowKind maps the line's difficulty
 * through SlotKindOf and lets ShowSeason override the background for seasonal lines.
 * EventQuestSlot plugs into the same Init through the two virtual methods, ShowKind and
 * IsQuestCompleted.
 */
#include "screens/map/quests/quest_slot.h"

#include "client/content/localisation/language_keys.h"
#include "client/quests/quest_manager.h"
#include "client/runtime/inject.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "rules/map/quests/quests_configuration.h"
#include "rules/map/quests/quests_state.h"
#include "rules/state/game_progress.h"
#include "screens/events/event_client_data.h"
#include "screens/events/parts/event_widgets.h"
#include "ui/toolkit/text/styled_text.h"

namespace morvik {

namespace {

enum class SlotFinish { Plain, Common, Golden };

// The defaults serve difficulties that name only a text: {"quests.zombie"} gives bright yellow on
// a plain button. A null TextKey makes ShowKind leave the label's text and colour as they are.
struct SlotKind {
    const char* TextKey;
    TextColor Color = TextColor::BrightYellow;
    SlotFinish Finish = SlotFinish::Plain;
};

SlotKind SlotKindOf(QuestLineDifficulty difficulty) {
    using enum QuestLineDifficulty;
    switch (difficulty) {
        case RecurringCommon:
        case RecurringWeapon: return {"quests.common", TextColor::FadedGrey, SlotFinish::Common};
        case RecurringUncommon: return {"quests.uncommon", TextColor::PvpBlue, SlotFinish::Common};
        case RecurringRare: return {"quests.rare", TextColor::Default, SlotFinish::Golden};
        case Special: return {"quests.special", TextColor::BrightYellow, SlotFinish::Golden};
        case EventEasy:
        case EventMedium:
        case EventHard: return {"quests.challenge"};
        case SeasonalEventEasy:
        case SeasonalEventNormal:
        case SeasonalEventAdvanced: return {"quests.seasonal"};
        case ClassQuest: return {"quests.class", TextColor::LightGreen, SlotFinish::Common};
        case EventMercenary: return {"quests.mercenary"};
        case EventMasterwork: return {"quests.masterwork"};
        case AllianceRegular:
        case AllianceVeteran:
        case AllianceElite: return {"quests.allianceops"};
        case EventZombie: return {"quests.zombie"};
        case Legends: return {"quests.legends", TextColor::BrightYellow, SlotFinish::Golden};
        case EventMusic: return {"quests.music"};
        case RecurringCostume: return {"quests.costume", TextColor::BrightYellow, SlotFinish::Golden};
        default: return {nullptr};
    }
}

bool IsQuestLineCompleted(int32_t activeQuestLineId, const QuestLineConfiguration& config,
                          const GameProgress& progress) {
    // Without a progress record GetProgress gives null, and the line counts as not completed.
    const QuestLineProgress* line = progress.Quests->GetProgress(activeQuestLineId);
    return line && line->IsCompleted(config);
}

}  // namespace

COMPONENT_FIELDS(QuestSlot) = {FIELD(_background),
                               FIELD(_icon),
                               FIELD(_rareDecoration),
                               FIELD(_name),
                               FIELD(_timer),
                               FIELD(_questTypeText),
                               FIELD(_new),
                               FIELD(_completed),
                               FIELD(_commonDecoration),
                               FIELD(_specialDecoration),
                               FIELD(_rareGlow),
                               FIELD(_seasonalBorder),
                               FIELD(_rareDecorationSprite),
                               FIELD(_uncommonDecorationSprite),
                               FIELD(_normalButtonSprite),
                               FIELD(_goldenButtonSprite),
                               FIELD(_defaultIconScale),
                               INJECT(_questManager)};

void QuestSlot::Init(const ActiveQuestLine& activeQuestLine, const QuestLineConfiguration& config, SpriteRef icon,
                     Vector2 iconScale, Vector2 position, const GameProgress& currentProgress,
                     std::function<void(int32_t)> onClick) {
    // Has to precede IsQuestCompleted below, which reads the injected _questManager for lines of
    // an event.
    EnsureInjection();
    Owner().SetName("Slot_" + config.Id);
    _icon->SetSprite(std::move(icon));
    // A zero iconScale means that no special size is asked for, so the default applies, 150 by 150
    // unless the field is set otherwise.
    _icon->Transform().SetSizeDelta(iconScale == Vector2() ? _defaultIconScale : iconScale);
    _name->SetKey(Language::GetQuestNameKey(activeQuestLine.QuestLineId));
    ShowKind(config);
    // One timer serves both the countdown text and the visibility test at the end, so the two
    // agree on the time left.
    const auto timer = std::make_shared<ClientTimer>(activeQuestLine.ExpirationTime - GameTime::ServerTimeSeconds());
    _timer->SetKey(timer, 2);
    Transform().SetAnchoredPosition(position);
    _completed->SetActive(IsQuestCompleted(activeQuestLine.Id, config, currentProgress));
    _new->SetActive(!currentProgress.Quests->HasProgress(activeQuestLine.Id));
    // The id is copied, so the handler doesn't depend on activeQuestLine outliving this call.
    OnClick = [onClick = std::move(onClick), id = activeQuestLine.Id] { onClick(id); };
    Owner().SetActive(timer->SecondsLeft() > 0);
}

void QuestSlot::ShowKind(const QuestLineConfiguration& config) {
    const SlotKind kind = SlotKindOf(config.Difficulty);
    if (kind.TextKey) {
        _questTypeText->SetKey(kind.TextKey);
        _questTypeText->SetColor(kind.Color);
    }
    _background->SetSprite(kind.Finish == SlotFinish::Golden ? _goldenButtonSprite : _normalButtonSprite);
    _commonDecoration->SetActive(kind.Finish == SlotFinish::Common);
    _specialDecoration->SetActive(config.IsSpecial());
    // The decoration is shared: rare lines get the rare sprite, uncommon ones the other. For the
    // rest it is hidden, so the sprite it is still given goes unseen.
    _rareDecoration->Owner().SetActive(config.Rare() || config.Difficulty == QuestLineDifficulty::RecurringUncommon);
    _rareDecoration->SetSprite(config.Rare() ? _rareDecorationSprite : _uncommonDecorationSprite);
    if (_seasonalBorder) _seasonalBorder->SetActive(config.IsSeasonal());
    if (_rareGlow) _rareGlow->SetActive(config.Rare() || config.IsSeasonal());
    // Reset to white before the season is applied, or a slot reused after a seasonal line would
    // keep that season's tint.
    _background->SetColor(Color::White);
    if (config.IsSeasonal()) ShowSeason(config.EventOrigin);
}

void QuestSlot::ShowSeason(const std::string& eventId) {
    const auto looks = EventsClientConfiguration::GetSeasonalEventClientData(eventId);
    // With no client data for the event, the slot keeps the sprite and white tint that ShowKind
    // has just set.
    if (!looks) return;
    if (looks->QuestSlotButtonSprite) _background->SetSprite(looks->QuestSlotButtonSprite);
    _background->SetColor(looks->QuestSlotButtonColor);
    if (_seasonalBorder) _seasonalBorder->Get<engine::Image>()->SetColor(looks->QuestSlotBorderColor);
}

// Lines outside events are judged alone. For an event, one unfinished line is enough to clear the
// mark on all its slots: with three lines active and two done, none of the three is marked. Only
// lines in the manager's active list are counted.
bool QuestSlot::IsQuestCompleted(int32_t activeQuestLineId, const QuestLineConfiguration& config,
                                 const GameProgress& progress) const {
    if (!config.EventQuestLine()) return IsQuestLineCompleted(activeQuestLineId, config, progress);
    for (const ActiveQuestLine& line : _questManager->GetActiveQuestLines()) {
        const QuestLineConfiguration& other = *_questManager->GetQuestLineConfiguration(line.QuestLineId);
        if (other.EventOrigin == config.EventOrigin && !IsQuestLineCompleted(line.Id, other, progress)) return false;
    }
    return true;
}

COMPONENT_FIELDS(EventQuestSlot) = {FIELD(_eventName), FIELD(_scene), FIELD(_borderImage)};

// Runs the base look first, then adds the event's border, name and scene. The event must have
// client data here, as looks is read without a test.
void EventQuestSlot::ShowKind(const QuestLineConfiguration& config) {
    QuestSlot::ShowKind(config);
    const auto looks = EventsClientConfiguration::GetEventClientData(config.EventOrigin);
    // Lifts a channel by 30 percent and caps it at full: 0.5 becomes 0.65, while 0.9 would be 1.17
    // and stays at 1.
    const auto brighter = [](float channel) { return std::min(channel * 1.3f, 1.0f); };
    const Color tint = looks->FeaturedBannerTint;
    _borderImage->SetColor({brighter(tint.r), brighter(tint.g), brighter(tint.b), 1});
    _eventName->Show(Language::GetQuestNameKey(config.Id), *looks);
    _scene->Show(*looks);
}

bool EventQuestSlot::IsQuestCompleted(int32_t activeQuestLineId, const QuestLineConfiguration& config,
                                      const GameProgress& progress) const {
    return config.IsLegendsQuest() && QuestSlot::IsQuestCompleted(activeQuestLineId, config, progress);
}

}  // namespace morvik
