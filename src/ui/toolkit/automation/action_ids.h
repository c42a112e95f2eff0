#pragma once

#include <string>

#include "engine/scene/object.h"

// Tags by which scripts find controls, "Overlay.Roster": registered while they are enabled and have an id.

namespace morvik {

// A tag by which a control is found. It is in the table of its kind while it is enabled.
class ActionId : public engine::Component {
public:
    const std::string& Id() const { return _id; }
    void SetId(std::string id);
    engine::Transform& RectTransform() const { return Transform(); }

private:
    std::string _id;

    COMPONENT(ActionId, engine::Component)
};

// On a control that exists once. A second one with its id fails when it is enabled.
class UniqueActionId : public ActionId {
public:
    static engine::Found<UniqueActionId> GetAt(const std::string& id);
    static bool ContainsKey(const std::string& id) { return GetAt(id); }

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    COMPONENT(UniqueActionId, ActionId)
};

// On controls that share an id, in lists and grids. They are numbered from the top of the screen.
class DynamicActionId : public ActionId {
public:
    static engine::Found<DynamicActionId> GetAt(const std::string& id, int32_t number);
    static bool ContainsKey(const std::string& id, int32_t number) { return GetAt(id, number); }
    static int32_t IndexOf(const DynamicActionId& tag);  // or -1

protected:
    void OnEnabled() override;
    void OnDisabled() override;

    COMPONENT(DynamicActionId, ActionId)
};

}  // namespace morvik
