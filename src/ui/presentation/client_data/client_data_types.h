#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

namespace morvik {

namespace engine {
class Material;
class Sprite;
class Template;
}  // namespace engine

using SpriteRef = std::shared_ptr<engine::Sprite>;
using TemplateRef = std::shared_ptr<engine::Template>;
using EffectRef = TemplateRef;  // with an AnimationRoot on its root

// The looks of things by the ids of their configuration.
template <class T>
using ClientDataTable = std::map<std::string, T, std::less<>>;

// The entry, or none.
template <class Table, class Key>
const typename Table::mapped_type* FindClientData(const Table& table, const Key& key) {
    const auto found = table.find(key);
    return found == table.end() ? nullptr : &found->second;
}

}  // namespace morvik
