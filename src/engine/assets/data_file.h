#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/assets/asset.h"
#include "engine/scene/fields.h"

namespace morvik::engine {

// A data asset that people write: styles, gradients, icon tables, client configurations. Its class has a field list as
// a component has (fields.h), and is registered once by DataFile::Register<Moods>().
//
//     class Moods : public engine::DataFile {                 DATA_FILE_FIELDS(Moods) = {
//     public:                                                     FIELD(Tint),
//         Color Tint;                                             FIELD(Faces),
//         std::map<std::string, Face> Faces;                  };
//         DATA_FILE(Moods)
//     };
//
// The file "NAME.data" begins with the class and sets fields as a template does. Assets::Load<Moods>("NAME") reads it;
// a file of another class is none.
//
//     Moods
//         tint=$night
//         faces={
//             glad={sprite=face_glad sound=sound/laugh}
//             sad={sprite=face_sad}
//         }
//
// A class that is derived from another one lists the base's fields too. A registry may hand data files out.
class DataFile : public Asset, public Entity {
public:
    using Asset::InstanceId;

    template <class T>
    static void Register() {
        Register(T::ClassName, [] { return std::shared_ptr<DataFile>(std::make_shared<T>()); });
    }
    // Of a text, as if it stood in that file; throws with all that is wrong.
    static std::shared_ptr<DataFile> FromText(std::string_view text, const std::string& file);

protected:
    virtual void OnLoaded() {}  // all fields are read; what it throws is a fault of the file

private:
    using Maker = std::shared_ptr<DataFile> (*)();
    static void Register(const char* className, Maker make);
    virtual std::span<const FieldInfo> Fields() const = 0;
};

#define DATA_FILE(Class)                                                       \
public:                                                                        \
    static constexpr const char* ClassName = #Class;                           \
                                                                               \
private:                                                                       \
    using FieldSelf = Class;                                                   \
    static const std::initializer_list<::morvik::engine::FieldInfo> FieldList; \
    std::span<const ::morvik::engine::FieldInfo> Fields() const override { return FieldList; }
#define DATA_FILE_FIELDS(Class) FIELD_STRUCT_FIELDS(Class)

}  // namespace morvik::engine
