#pragma once

#include <memory>

#include "core/json/model.h"

namespace morvik {

// Status effects, minions, blessings, special properties, talents, passive skills and family bonuses each come in
// kinds. A kind is a tag, the configuration class that the tag selects in JSON, and the instance class that such a
// configuration makes in a battle. One line makes it known, and a class may serve any number of tags:
//
//     AddKind<ShockStatusConfiguration, ShockStatusInstance>(StatusEffectType::Shock);
//
// The instance is constructed from (its configuration, Arguments...). It refers to the configuration, which must
// outlive it.
template <class Tag, class Instance, class... Arguments>
class KindConfiguration {
public:
    virtual ~KindConfiguration() = default;

    // What is read under `tag` is of the kind `kind`.
    template <class ItsConfiguration, class ItsInstance>
    static void Add(Tag tag, Tag kind) {
        ModelFamilyOf<ItsConfiguration>().Add(tag, [kind] {
            auto configuration = std::make_shared<ItsConfiguration>();
            KindConfiguration& base = *configuration;
            base._kind = kind;
            base._make = [](const KindConfiguration& self, Arguments... arguments) -> std::shared_ptr<Instance> {
                return std::make_shared<ItsInstance>(static_cast<const ItsConfiguration&>(self), arguments...);
            };
            return configuration;
        });
    }

protected:
    Tag Kind() const { return _kind; }

    // None for a configuration that was not read under a tag.
    std::shared_ptr<Instance> MakeInstance(Arguments... arguments) const {
        return _make ? _make(*this, arguments...) : nullptr;
    }

private:
    Tag _kind = {};
    std::shared_ptr<Instance> (*_make)(const KindConfiguration&, Arguments...) = nullptr;
};

template <class Configuration, class Instance, class Tag>
void AddKind(Tag tag) {
    Configuration::template Add<Configuration, Instance>(tag, tag);
}

// Makes every kind known, once however often it is called. Needed before a battle configuration is read.
void AddBattleKinds();

}  // namespace morvik
