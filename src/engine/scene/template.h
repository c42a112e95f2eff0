#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/scene/object.h"

namespace morvik::engine {

// A tree of objects to copy, written as a text file "NAME.tree" that people read and write. A bare word is an object, a
// line with a colon one of its components; indentation says what belongs to what.
//
//     Dialog anchors=center size=900,600                       # an object and its place
//         : Image sprite=panels/frame mode=Sliced              # a component and its fields
//         : Dialog title=Title/Text buttons=[Yes, No]          # references are paths from the object
//         Title anchors=stretch,top size=0,80
//             Text
//                 : StyledText key="dialog.title" color=$cream-light
//         Yes < widgets/button position=-200,60                # built on another template ...
//             Label                                            # ... whose parts are changed by name
//                 : StyledText key="yes"
//             + Badge size=60,60                               # ... and that gets one more
//         No < widgets/button position=200,60
//
// An object's components stand before its children. Inherited parts of equal names, and components of one type, are
// changed in the order in which they stand; a component that is one too many is new. A reference that is written as ""
// is none. Colours are "#RRGGBB", "#RRGGBBAA" or names of the palette: "$night", "$night:0.6" with an opacity.
//
// Places: anchors (left center right stretch, then top middle bottom stretch; or four shares), pivot, position, size
// (of what goes beyond the anchors: 0 where they stretch, else 100), margins (left, top, right, bottom), scale,
// rotation. Also: active, tag, layer. A long line goes on in the next, deeper indented ones.
//
// A template is read and built at the first use. One that does not exist is answered with none, silently and cheaply.
class Template : public Asset {
public:
    // Of a text, as if it stood in that file; throws with all that is wrong.
    static std::shared_ptr<Template> FromText(std::string_view text, const std::string& file);

    ~Template() override;

    // The root object of the template itself. It was never activated, but its components take calls. A change shows in
    // every later copy. It can be neither moved nor destroyed.
    Object& Root() const { return *_root; }

    // A deep copy: references inside the template point into the copy, those to outside stay. It is as active as its
    // template, and its hooks have run when the call returns. Under a parent it keeps its local placement.
    Object& Instantiate(Object* parent = nullptr) const { return Copy(*_root, parent); }
    template <class T>
    T& Instantiate(Object* parent = nullptr) const {  // the copy's T, on its root or below; fails when it has none
        Object& copy = Instantiate(parent);
        T* component = copy.GetInDescendants<T>();
        if (!component)
            throw InvalidOperationException("No component of type " + T::Type().Name() + " in " + copy.Name());
        return *component;
    }

    // Live objects are copied in the same way.
    static Object& Copy(const Object& original, Object* parent = nullptr);
    // Takes over all field values of another component of the same type; references point where the other's do.
    static void CopyFields(Component& to, const Component& from);

    struct Problem {
        std::string File;
        int Line;
        std::string Message;

        std::string ToString() const { return File + ":" + std::to_string(Line) + ": " + Message; }
    };
    // Builds a text without showing it and lists all that is wrong: unknown components, fields, references and assets,
    // omitted references, values of the wrong type. What lies in "scenes/" may have several objects at its top.
    static std::vector<Problem> Check(std::string_view text, const std::string& file);

private:
    friend class TreeBuilder;
    class CopiesOfTree;

    explicit Template(Object* root) : _root(root) {}
    // None when the text has no object.
    static Object* Build(std::string_view text, const std::string& file, bool checking, std::vector<Problem>& problems);
    static void CopyTree(Object& to, const Object& from);
    static void CopyFields(Component& to, const Component& from, const CopyMap& copies);

    Object* _root;
};

}  // namespace morvik::engine
