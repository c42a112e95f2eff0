/*
 * Keeps two tables from ids to enabled tags, one with a single tag for each id and one with a
 * list. Enabling enters a tag and disabling removes it, and SetId does both around a change of id.
 * Numbers in a list are worked out from screen positions at each lookup, so they shift when
 * controls move.
 */
#include "ui/toolkit/automation/action_ids.h"

#include <algorithm>
#include <map>

#include "engine/scene/field_types.h"

namespace morvik {

COMPONENT_FIELDS(ActionId) = {FIELD(_id)};
COMPONENT_FIELDS(UniqueActionId) = {};
COMPONENT_FIELDS(DynamicActionId) = {};

namespace {

// A tag leaves its table when it is disabled, which comes before its end.
std::map<std::string, UniqueActionId*> UniqueIds;
std::map<std::string, std::vector<DynamicActionId*>> DynamicIds;

// Sorts a copy, so the table keeps the order of enabling, which decides between tags of equal
// height. Heights 10, 30 and 20 get numbers 2, 0 and 1.
std::vector<DynamicActionId*> FromTheTop(const std::string& id) {
    const auto found = DynamicIds.find(id);
    if (found == DynamicIds.end()) return {};
    std::vector<DynamicActionId*> tags = found->second;
    std::stable_sort(tags.begin(), tags.end(), [](const auto* a, const auto* b) {
        return a->Transform().Position().y > b->Transform().Position().y;
    });
    return tags;
}

}  // namespace

void ActionId::SetId(std::string id) {
    if (id == _id) return;
    // Must come before the new id is stored, because the tag is looked up under its old one.
    OnDisabled();
    _id = std::move(id);
    if (IsActive()) OnEnabled();
}

engine::Found<UniqueActionId> UniqueActionId::GetAt(const std::string& id) {
    const auto found = UniqueIds.find(id);
    return engine::Found<UniqueActionId>(found == UniqueIds.end() ? nullptr : found->second);
}

void UniqueActionId::OnEnabled() {
    if (!Id().empty() && !UniqueIds.emplace(Id(), this).second) throw Exception("Duplicate unique id: " + Id());
}

void UniqueActionId::OnDisabled() {
    // A rejected duplicate must not remove the tag that holds the id.
    if (GetAt(Id()) == this) UniqueIds.erase(Id());
}

engine::Found<DynamicActionId> DynamicActionId::GetAt(const std::string& id, int32_t number) {
    const std::vector<DynamicActionId*> tags = FromTheTop(id);
    return engine::Found<DynamicActionId>(number >= 0 && number < std::ssize(tags) ? tags[number] : nullptr);
}

int32_t DynamicActionId::IndexOf(const DynamicActionId& tag) {
    const std::vector<DynamicActionId*> tags = FromTheTop(tag.Id());
    const auto found = std::find(tags.begin(), tags.end(), &tag);
    return found == tags.end() ? -1 : static_cast<int32_t>(found - tags.begin());
}

void DynamicActionId::OnEnabled() {
    if (!Id().empty()) DynamicIds[Id()].push_back(this);
}

void DynamicActionId::OnDisabled() {
    const auto found = DynamicIds.find(Id());
    if (found == DynamicIds.end()) return;
    std::erase(found->second, this);
    // Empty lists are dropped, so ids no longer in use do not pile up.
    if (found->second.empty()) DynamicIds.erase(found);
}

}  // namespace morvik
