/*
 * Marks entities as new when game progress reports them as added, and takes the marks away when
 * they are removed, cleared or no longer owned. EntityHighlightManager turns the events into calls
 * on one SavedEntityToCount for each type, which rewrites its whole preference when its marks
 * change. A connection to the main service loads the player's marks, and a newly set progress
 * prunes those of heroes, weapons and items. HighlightsUpdated fires after Add, Remove, Clear and
 * the pruning, even when no mark has changed.
 */
#include "client/services/entity_highlight_manager.h"

#include <algorithm>

#include "client/progress/game_progress_manager.h"
#include "client/runtime/inject.h"
#include "client/session/server_connector.h"
#include "core/json/json_text.h"
#include "rules/model/heroes/hero_events.h"
#include "rules/model/heroes/heroes.h"
#include "rules/model/items/items_inventory.h"
#include "rules/model/weapons/weapon_events.h"
#include "rules/model/weapons/weapons_state.h"
#include "rules/social/profile/profile_operations.h"
#include "rules/state/game_progress.h"

namespace morvik {

COMPONENT_FIELDS(EntityHighlightManager) = {INJECT(_gameProgressManager), INJECT(_serverConnector)};

namespace {

// Of another player, or unreadable: no marks.
IndexedDictionary<std::string, int32_t> ReadMarks(const std::string& stored, const std::string& member) {
    IndexedDictionary<std::string, int32_t> marks;
    if (stored.empty()) return marks;
    try {
        const JsonNode all = ParseJson(stored);
        // The member's name is the preference key followed by the player's id, such as
        // "new_heroes42" for player "42". The text of another player has no such member, so the
        // result stays empty.
        if (const JsonNode* own = all.FindField(member)) {
            for (const auto& [id, count] : own->Fields())
                marks.SetItem(std::string(id.Str()), static_cast<int32_t>(count.Long()));
        }
        return marks;
    } catch (const std::exception&) {
        // A new dictionary, so marks read before the failure are dropped as well.
        return {};
    }
}

}  // namespace

void SavedEntityToCount::Load(const std::string& playerId) {
    // The marks in memory are replaced by the stored ones, and the earlier ones are held back
    // until it is clear whether this is the first load.
    const auto earlier = std::exchange(_entityToCount, ReadMarks(_cachedPref.Value(), _cachedPref.Key() + playerId));
    // A player was set before, so the earlier marks are not carried over: they may belong to
    // someone else. The id has to be set before the loop below, because Add saves and Save does
    // nothing without a player.
    if (std::exchange(_playerId, playerId)) return;
    for (const auto& [id, count] : earlier) Add(id, count);
}

void SavedEntityToCount::Save() {
    if (!_playerId) return;
    JsonNode marks = JsonNode::Object();
    for (const auto& [id, count] : _entityToCount) marks.AddField(id, JsonNode(int64_t{count}));
    JsonNode all = JsonNode::Object();
    all.AddField(_cachedPref.Key() + *_playerId, std::move(marks));
    _cachedPref.SetValue(ToJsonText(all));
}

void SavedEntityToCount::Add(const std::string& id, int32_t count) {
    if (id.empty() || Contains(id)) return;
    // Negative counts become 0, so that -1 from GetEntityCount can only mean that there is no
    // mark.
    _entityToCount.SetItem(id, std::max(count, 0));
    Save();
}

void SavedEntityToCount::Remove(const std::string& id) {
    if (_entityToCount.Remove(id)) Save();
}

void SavedEntityToCount::Clear() {
    if (Count() == 0) return;
    _entityToCount.Clear();
    Save();
}

void SavedEntityToCount::KeepOnly(const std::function<bool(const std::string& id)>& isOwned) {
    // The ids are collected first, because Remove changes the dictionary that the loop walks
    // through.
    std::vector<std::string> gone;
    for (const auto& [id, count] : _entityToCount) {
        if (!isOwned(id)) gone.push_back(id);
    }
    for (const std::string& id : gone) Remove(id);
}

int32_t SavedEntityToCount::GetEntityCount(const std::string& id) const {
    return Contains(id) ? _entityToCount.Item(id) : -1;
}

// A type can have marks only through an entry here; for others Add, Remove and Clear return early.
// Each name is the preference key and also part of the member's name inside it, so changing one
// loses the marks already stored on devices.
EntityHighlightManager::EntityHighlightManager()
    : _highlightedEntities{
          {EntityType::Hero, SavedEntityToCount("new_heroes")},
          {EntityType::Weapon, SavedEntityToCount("new_weapons")},
          {EntityType::Item, SavedEntityToCount("new_items")},
          {EntityType::Avatar, SavedEntityToCount("new_avatars")},
          {EntityType::AvatarBackground, SavedEntityToCount("new_avatar_backrounds")},  // as devices have it stored
          {EntityType::AvatarPin, SavedEntityToCount("new_avatar_pins")},
      } {}

void EntityHighlightManager::PostAwake() {
    using enum EntityType;
    GameProgressManager& changes = *_gameProgressManager;
    // Heroes and weapons are marked by their owned id, parts of avatars by their Id. A missing
    // owned id is passed on as "", which is not marked. Items have a single event for gain and
    // loss, which OnItemCountChanged tells apart.
    _subscriptions = {
        changes.OnHeroAdded.Subscribe([this](const auto& hero) { Add(Hero, hero.OwnedId.value_or("")); }),
        changes.OnWeaponAdded.Subscribe([this](const auto& weapon) { Add(Weapon, weapon.OwnedId.value_or("")); }),
        changes.OnAvatarAdded.Subscribe([this](const auto& part) { Add(Avatar, part.Id); }),
        changes.OnAvatarBackgroundAdded.Subscribe([this](const auto& part) { Add(AvatarBackground, part.Id); }),
        changes.OnAvatarPinAdded.Subscribe([this](const auto& part) { Add(AvatarPin, part.Id); }),
        changes.OnHeroRemoved.Subscribe([this](const auto& hero) { Remove(Hero, hero.OwnedId); }),
        changes.OnWeaponRemoved.Subscribe([this](const auto& weapon) { Remove(Weapon, weapon.OwnedId); }),
        changes.OnItemCountChanged.Subscribe([this](const auto& change) { OnItemCountChanged(change); }),
        changes.OnProgressSet.Subscribe([this](const GameProgress& state, auto) { ForgetWhatHasGone(state); }),
        _serverConnector->OnMainServiceConnectionChanged.Subscribe([this](bool connected) {
            // This happens on each connection, not just the first; a later one reads the stored
            // marks again.
            if (connected) LoadAll();
        }),
    };
}

void EntityHighlightManager::LoadAll() {
    for (auto& [type, marks] : _highlightedEntities) marks.Load(_serverConnector->PlayerId());
}

void EntityHighlightManager::ForgetWhatHasGone(const GameProgress& state) {
    using enum EntityType;
    // Only heroes, weapons and items are checked against the state. Marks of avatars, backgrounds
    // and pins stay until Remove or Clear.
    _highlightedEntities.at(Hero).KeepOnly(
        [&](const std::string& id) { return state.Heroes->OwnedIdToHeroDefinitions.ContainsKey(id); });
    _highlightedEntities.at(Weapon).KeepOnly(
        [&](const std::string& id) { return state.Weapons->OwnedIdToWeaponDefinitions.ContainsKey(id); });
    _highlightedEntities.at(Item).KeepOnly(
        [&](const std::string& id) { return state.Inventory->GetItemAmount(id) > 0; });
    HighlightsUpdated.Fire();
}

void EntityHighlightManager::OnItemCountChanged(const ItemCountChangedEvent& change) {
    const std::string& id = change.ChangedItemData->Id;
    const int32_t amount = _gameProgressManager->CurrentProgress().Inventory->GetItemAmount(id);
    if (amount == 0) {
        Remove(EntityType::Item, id);
    } else if (amount == change.Change) {
        // The amount already includes the change, so the two are equal only if the player had none
        // before. From 0 to 3 both are 3 and the item is new; from 2 to 5 they are 5 and 3, and
        // nothing happens.
        Add(EntityType::Item, id);
    }
}

void EntityHighlightManager::Add(EntityType type, const std::string& id) {
    if (!_highlightedEntities.contains(type)) return;
    // 0 is the count that IsNew looks for.
    _highlightedEntities.at(type).Add(id, 0);
    HighlightsUpdated.Fire();
}

void EntityHighlightManager::Remove(EntityType type, const std::string& id) {
    if (!_highlightedEntities.contains(type)) return;
    _highlightedEntities.at(type).Remove(id);
    HighlightsUpdated.Fire();
}

void EntityHighlightManager::Clear(EntityType type) {
    if (!_highlightedEntities.contains(type)) return;
    _highlightedEntities.at(type).Clear();
    HighlightsUpdated.Fire();
}

bool EntityHighlightManager::IsNew(EntityType type, const std::string& id) const {
    // An entity marked with a higher count is contained but not new. Contains comes first, as it
    // also rules out types without an entry, for which at() would throw.
    return Contains(type, id) && _highlightedEntities.at(type).GetEntityCount(id) == 0;
}

bool EntityHighlightManager::Contains(EntityType type, const std::string& id) const {
    return _highlightedEntities.contains(type) && _highlightedEntities.at(type).Contains(id);
}

int32_t EntityHighlightManager::Count(EntityType type) const {
    return _highlightedEntities.contains(type) ? _highlightedEntities.at(type).Count() : 0;
}

}  // namespace morvik
