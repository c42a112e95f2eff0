#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "client/runtime/cached_pref.h"
#include "client/runtime/zor_behaviour.h"
#include "core/collections/indexed_dictionary.h"
#include "rules/common/entity.h"

namespace morvik {

class GameProgress;
class GameProgressManager;
class ItemCountChangedEvent;
class ServerConnector;

// The marks of one type of entity, in one preference, which holds those of the last player who saved. A count of 0 is
// plain "new"; a higher one is so many new units. Empty ids are ignored.
class SavedEntityToCount {
public:
    explicit SavedEntityToCount(std::string fieldName) : _cachedPref(std::move(fieldName)) {}

    // Nothing is saved before the first load; what was marked until then joins that player's marks.
    void Load(const std::string& playerId);

    void Add(const std::string& id, int32_t count);  // a marked one keeps its count
    void Remove(const std::string& id);
    void Clear();
    void KeepOnly(const std::function<bool(const std::string& id)>& isOwned);

    bool Contains(const std::string& id) const { return _entityToCount.ContainsKey(id); }
    int32_t Count() const { return static_cast<int32_t>(_entityToCount.Count()); }
    int32_t GetEntityCount(const std::string& id) const;  // -1 without a mark

private:
    void Save();

    IndexedDictionary<std::string, int32_t> _entityToCount;
    CachedPrefString _cachedPref;
    std::optional<std::string> _playerId;
};

// What the player has received and not yet looked at: heroes, weapons, items and the parts of avatars. It stays on this
// device. Other types are never new.
class EntityHighlightManager : public ZorBehaviour {
public:
    EntityHighlightManager();

    Event<> HighlightsUpdated;

    void Add(EntityType type, const std::string& id);
    void Remove(EntityType type, const std::string& id);
    void Clear(EntityType type);

    bool IsNew(EntityType type, const std::string& id) const;
    bool Contains(EntityType type, const std::string& id) const;
    int32_t Count(EntityType type) const;

protected:
    void PostAwake() override;

private:
    void OnItemCountChanged(const ItemCountChangedEvent& change);
    void LoadAll();
    void ForgetWhatHasGone(const GameProgress& state);  // on another device

    std::map<EntityType, SavedEntityToCount> _highlightedEntities;
    std::vector<Subscription> _subscriptions;
    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ServerConnector> _serverConnector;

    COMPONENT(EntityHighlightManager, ZorBehaviour)
};

}  // namespace morvik
