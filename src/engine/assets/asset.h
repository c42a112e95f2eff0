#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace morvik::engine {

// Something that was loaded or made once and is shared by all who use it: textures, sprites, materials, sounds,
// templates, texts, bytes. It lives as long as somebody, or the place that it was loaded from, holds it.
class Asset {
public:
    Asset();
    virtual ~Asset();
    Asset(const Asset&) = delete;
    Asset& operator=(const Asset&) = delete;

    int32_t InstanceId() const { return _instanceId; }  // unique in this run, over entities too
    const std::string& Name() const { return _name; }   // the file's name without folder and ending
    const std::string& Path() const { return _path; }   // as it is asked for; empty when it was made at run time
    void SetName(std::string name) { _name = std::move(name); }

private:
    friend class AssetSource;
    int32_t _instanceId;
    std::string _name;
    std::string _path;
};

// A file as it is.
class TextAsset : public Asset {
public:
    std::string Text;  // or bytes
};

}  // namespace morvik::engine
