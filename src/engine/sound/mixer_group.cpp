/*
 * Keeps the mixer groups in one table by name and turns their levels into factors, each multiplied
 * by those of its parents.
 */
#include "engine/sound/sound.h"

#include <map>

namespace morvik::engine {

namespace {

std::map<std::string, std::shared_ptr<MixerGroup>, std::less<>>& Groups() {
    static std::map<std::string, std::shared_ptr<MixerGroup>, std::less<>> groups{
        {"Master", std::make_shared<MixerGroup>("Master", nullptr)}};
    return groups;
}

}  // namespace

std::shared_ptr<MixerGroup> MixerGroup::Find(std::string_view name) {
    const auto found = Groups().find(name);
    return found == Groups().end() ? nullptr : found->second;
}

std::shared_ptr<MixerGroup> MixerGroup::Add(std::string_view name, std::string_view parent) {
    // The parent counts only for a new group; one that exists keeps its own.
    auto& group = Groups()[std::string(name)];
    if (!group) group = std::make_shared<MixerGroup>(std::string(name), Find(parent));
    return group;
}

void MixerGroup::SetLevel(float decibels) { _level = std::clamp(decibels, Silent, 20.0f); }

float MixerGroup::Gain() const {
    // -20 dB gives 0.1; -80 dB gives exactly 0 in place of 0.0001.
    const float own = _level <= Silent ? 0 : std::pow(10.0f, _level / 20);
    return _parent ? own * _parent->Gain() : own;
}

}  // namespace morvik::engine
