#pragma once

#include <map>
#include <vector>

#include "engine/assets/data_file.h"
#include "engine/scene/component.h"
#include "engine/scene/field_types.h"

namespace morvik {

// The services and data assets that components find each other through. Every scene that provides some holds one; the
// first stays for the life of the program, and later ones hand it their components and remove themselves.
class Registry : public engine::Component {
public:
    // Set in the scene, in a meaningful order: the first object that fits a request answers it.
    std::vector<engine::Handle<engine::Component>> StaticComponents;
    std::vector<std::shared_ptr<engine::DataFile>> StaticData;  // after them; never copied

    static Registry& Instance();

    void RegisterComponent(engine::Entity& component);

    // The first registered object that is of the type; a data asset is answered as a copy that is made once for each
    // type asked for. Fails when nothing fits.
    engine::Entity& Get(const engine::FieldType& type);
    template <class T>
    T& Get() {
        return dynamic_cast<T&>(Get(engine::FieldTypeOf<engine::Handle<T>>::Value));
    }

    // For code that nobody can inject into.
    template <class T>
    static T& GetOnlyIfNoOtherWay() {
        return Instance().Get<T>();
    }

protected:
    void OnCreated() override;

private:
    void TakeOver(Registry& other);  // its static components, once
    engine::Entity* Find(const engine::FieldType& type);

    std::vector<engine::Handle<engine::Entity>> _components;
    std::map<const engine::FieldType*, engine::Handle<engine::Entity>> _componentsByType;
    std::vector<std::unique_ptr<engine::DataAsset>> _copies;
    bool _staticComponentsAdded = false;

    COMPONENT(Registry, engine::Component)
};

}  // namespace morvik
