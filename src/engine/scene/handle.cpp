#include "engine/scene/handle.h"

#include <cstdlib>
#include <new>

#include "engine/scene/instance_id.h"

namespace morvik::engine {

EntitySlot* EntitySlots = nullptr;

namespace {

// Slots live as long as the process: handles in statics may be read until the very end.
struct SlotTable {
    uint32_t Count = 1;  // slot 0 means "none"
    uint32_t Capacity = 0;
    uint32_t FirstFree = 0;
} Table;

// A free slot keeps the number of the next free one where a used one keeps its entity. No handle reads it: they all
// have an older generation.
uint32_t NextFree(const EntitySlot& slot) { return static_cast<uint32_t>(reinterpret_cast<uintptr_t>(slot.Target)); }
void SetNextFree(EntitySlot& slot, uint32_t next) {
    slot.Target = reinterpret_cast<Entity*>(static_cast<uintptr_t>(next));
}

uint32_t TakeSlot(Entity* entity) {
    uint32_t slot = Table.FirstFree;
    if (slot != 0) {
        Table.FirstFree = NextFree(EntitySlots[slot]);
    } else {
        if (Table.Count >= Table.Capacity) {
            Table.Capacity = Table.Capacity == 0 ? 4096 : Table.Capacity * 2;
            void* grown = std::realloc(static_cast<void*>(EntitySlots), Table.Capacity * sizeof(EntitySlot));
            if (!grown) throw std::bad_alloc();
            EntitySlots = static_cast<EntitySlot*>(grown);
            EntitySlots[0] = {nullptr, 0};
        }
        slot = Table.Count++;
        EntitySlots[slot].Generation = 1;
    }
    EntitySlots[slot].Target = entity;
    return slot;
}

}  // namespace

Entity::Entity() : _slot(TakeSlot(this)), _instanceId(NextInstanceId()) {}

Entity::~Entity() { Forget(); }

void Entity::Forget() {
    if (_slot == 0) return;
    EntitySlot& slot = EntitySlots[_slot];
    slot.Generation++;
    SetNextFree(slot, Table.FirstFree);
    Table.FirstFree = _slot;
    _slot = 0;
}

}  // namespace morvik::engine
