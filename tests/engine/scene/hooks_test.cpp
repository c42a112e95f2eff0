/*
 * Shakes the object tree with random changes made from inside its own hooks and checks that hook
 * order and tree links hold. Meddle spends one unit of Budget and calls Change, whose edits run
 * hooks of Meddler components, and these call Meddle again. Known holds handles to objects that
 * later edits may pick, and seeding Dice makes a run repeatable. The tree is checked after each
 * frame, the hook counts after the world has ended.
 */
#include <gtest/gtest.h>

#include <random>

#include "core/support/clock.h"
#include "engine/drawing/image.h"
#include "engine/engine.h"
#include "engine/layout/layout.h"
#include "engine/scene/scenes.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"

namespace morvik::engine {
namespace {

std::mt19937 Dice;

// Takes the remainder instead of a standard distribution, whose results may differ between
// libraries. sides must be above 0.
int Roll(int sides) { return static_cast<int>(Dice() % static_cast<uint32_t>(sides)); }

std::vector<Handle<Object>> Known;
int32_t Budget = 0;  // what hooks may still do in this round
int32_t Created = 0, Destroyed = 0;

void Meddle();

// Does anything to the tree from inside any hook, and checks the order of its own.
class Meddler : public Component {
public:
    // A component whose object was never active may go without either hook; one that was created
    // must have had OnDestroyed before its memory goes.
    ~Meddler() override { EXPECT_TRUE(!_created || _destroyed); }

    void OnFrame() override {
        EXPECT_TRUE(_enabled && _started);
        Meddle();
    }
    void OnLateFrame() override { Meddle(); }
    void OnRectResized() override {
        EXPECT_TRUE(_enabled);
        Meddle();
    }
    void OnChildrenChanged() override {
        EXPECT_TRUE(_enabled);
        Meddle();
    }

protected:
    // The flags change before Meddle in these hooks, because Meddle may run further hooks of this
    // same component, and those check the flags.
    void OnCreated() override {
        EXPECT_FALSE(_created);
        _created = true;
        Created++;
        Meddle();
    }
    void OnEnabled() override {
        EXPECT_TRUE(_created && !_enabled && !_destroyed);
        _enabled = true;
        Meddle();
    }
    void OnStart() override {
        EXPECT_TRUE(_enabled && !_started);
        _started = true;
        Meddle();
    }
    void OnDisabled() override {
        EXPECT_TRUE(_enabled);
        _enabled = false;
        Meddle();
    }
    void OnDestroyed() override {
        EXPECT_TRUE(_created && !_enabled && !_destroyed);
        _destroyed = true;
        Destroyed++;
        Meddle();
    }
    void OnBeforeParentChanged() override { Meddle(); }
    void OnParentChanged() override { Meddle(); }
    void OnCanvasChanged() override { Meddle(); }

private:
    bool _created = false, _enabled = false, _started = false, _destroyed = false;

    COMPONENT(Meddler, Component)
};
COMPONENT_FIELDS(Meddler) = {};

Object* Any() {
    // Handles of destroyed objects compare equal to an empty one, so this leaves living objects.
    // The list may end up empty, which Roll could not take.
    std::erase(Known, Handle<Object>());
    return Known.empty() ? nullptr : Known[static_cast<size_t>(Roll(static_cast<int>(Known.size())))].Get();
}

Routine Wander(Handle<Object> object) {
    for (int i = 0; i < 3; i++) {
        Meddle();
        if (object && Roll(4) == 0) object->Destroy();
        co_yield NextFrame{};
    }
}

void Change() {
    Object* object = Any();
    Object* other = Any();
    // An empty Known gives null twice, so past this block both pointers are set, though they may
    // be the same object.
    if (!object || Known.size() < 20) {
        Object& made = Object::Create("made", other);
        // Entered before Add, whose hooks may throw or may already want to pick this object.
        Known.emplace_back(made);
        made.Add<Meddler>();
        return;
    }
    switch (Roll(17)) {
        case 0:
        case 1: object->Destroy(); break;
        case 2: object->DestroyChildren(other); break;
        case 3:
        case 4:
            // A parent from the object's own subtree would be refused with an exception and waste
            // the turn.
            if (!other->IsPartOf(*object)) object->SetParent(other, static_cast<Object::Keep>(Roll(2)));
            break;
        case 5: object->SetParent(nullptr); break;
        case 6:
        case 7: object->SetActive(!object->Active()); break;
        case 8: object->Add<Meddler>(); break;
        case 9:
            if (Meddler* meddler = object->Get<Meddler>()) object->Remove(*meddler);
            break;
        case 10:
            if (Meddler* meddler = object->Get<Meddler>()) meddler->SetEnabled(!meddler->Enabled());
            break;
        case 11:
            if (Known.size() < 60) Known.emplace_back(Template::Copy(*object, other));
            break;
        case 12: object->SetSiblingIndex(Roll(4)); break;
        case 13: object->Transform().SetSizeDelta({static_cast<float>(Roll(500)), 100}); break;
        case 14:
            if (Roll(2)) object->Transform().StretchToParent();
            if (!object->Get<LayoutGroup>()) object->Add<VerticalGroup>();
            Layout::Rebuild(object->Transform());
            break;
        case 15:
            if (!object->Get<Graphic>()) object->Add<Image>();
            if (!object->Get<Canvas>()) object->Add<Canvas>();
            break;
        case 16:
            if (Meddler* meddler = object->Get<Meddler>(); meddler && meddler->IsActive()) {
                // The first step of Wander runs inside this call and may destroy meddler; the next
                // line relies on its memory lasting until the end of the frame.
                meddler->StartRoutine(Wander(other));
                if (Roll(2)) meddler->StopAllRoutines();
            }
            break;
    }
}

void Meddle() {
    if (Budget <= 0 || Roll(3) == 0) return;
    // Taken before the change, so nested calls see the smaller number and the recursion ends.
    Budget--;
    try {
        Change();
    } catch (const Exception&) {  // nothing comes to what is being destroyed, or below itself
    }
}

// An object is active in the tree when it and its whole chain of parents are active, so the
// expected value is handed down; roots start with true.
void CheckTree(const Object& object, bool activeAbove) {
    const bool active = activeAbove && object.Active();
    EXPECT_EQ(object.ActiveInTree(), active);
    for (int32_t i = 0; i < object.ChildCount(); i++) {
        const Object& child = object.Child(i);
        ASSERT_TRUE(child.Exists());
        ASSERT_EQ(child.Parent(), &object);
        ASSERT_EQ(child.SiblingIndex(), i);
        CheckTree(child, active);
    }
}

TEST(HooksTest, MayDoAnythingToTheTree) {
    InitializeEngine();
    for (uint32_t seed = 1; seed <= 100 && !testing::Test::HasFailure(); seed++) {
        SCOPED_TRACE(seed);
        Dice.seed(seed);
        Created = Destroyed = 0;
        {
            World world;
            for (int frame = 0; frame < 40; frame++) {
                Budget = 40;
                Meddle();
                world.RunFrame();
                for (const Object* root : world.Roots()) CheckTree(*root, true);
            }
            // The world is destroyed at the end of this block, with some budget left so that hooks
            // also meddle while it goes down.
            Budget = 20;
        }
        EXPECT_EQ(Created, Destroyed);
        Known.clear();
    }
}

}  // namespace
}  // namespace morvik::engine
