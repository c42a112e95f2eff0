// What moves on the gallery's pages.

#include <cmath>
#include <cstdio>
#include <numbers>

#include "client/runtime/inject.h"
#include "client/runtime/task.h"
#include "core/support/clock.h"
#include "core/support/geometry/noise.h"
#include "devtools/gallery.h"
#include "engine/drawing/image.h"
#include "engine/drawing/render_target.h"
#include "engine/input/pointer.h"
#include "engine/input/scroll_view.h"
#include "engine/layout/slider.h"
#include "engine/motion/animation.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/solid/solid.h"
#include "engine/sound/sound.h"

namespace morvik {

using namespace engine;

namespace {

// Copies its first row for as many rows as it is told.
class GalleryRows : public Component {
public:
    // With 0 the list stays empty and gets a height of 0.
    int32_t Count = 0;
    Handle<Object> Row;

protected:
    // Places the copies one below the other and then makes this object as tall as all of them. Row
    // 3 lies at -480, and 20 rows give a height of 3200, which is the length a scroll view has to
    // cover.
    void OnCreated() override {
        static const char* const icons[] = {"icon_gems", "icon_gold", "icon_food", "icon_iron", "icon_energy"};
        constexpr float Height = 160;
        for (int32_t i = 0; i < Count; i++) {
            Object& row = Template::Copy(*Row, &Owner());
            row.SetName("Row " + std::to_string(i));
            row.Transform().SetAnchoredPosition({0, -Height * static_cast<float>(i)});
            row.Find("Icon")->Get<Image>()->SetSprite(Assets::Load<Sprite>(icons[i % 5]));
            // The width grows by 128 with each row and starts over after seven: row 0 gets 128,
            // row 6 gets 896 and row 7 gets 128 again.
            row.Find("Stars")->Transform().SetSize(Axis::Horizontal, static_cast<float>(128 * (i % 7 + 1)));
            // A copy of a hidden original would otherwise stay hidden.
            row.SetActive(true);
        }
        Transform().SetSize(Axis::Vertical, Height * static_cast<float>(Count));
    }

    COMPONENT(GalleryRows, Component)
};
COMPONENT_FIELDS(GalleryRows) = {FIELD(Count), FIELD(Row)};

class GalleryDraggable : public Component, public DragHandler {
public:
    void OnBeginDrag(PointerEvent&) override { Transform().SetLocalScale(1.1f); }
    void OnDrag(PointerEvent& event) override {
        // Moves by what the pointer has moved since the last event, so the object keeps its
        // distance to the finger and does not jump to it.
        Transform().SetPosition(Transform().Position() + Vector3(event.Delta));
    }
    // Goes back to 1, not to an earlier scale, so objects that use this are expected to have a
    // scale of 1.
    void OnEndDrag(PointerEvent&) override { Transform().SetLocalScale(1); }

    COMPONENT(GalleryDraggable, Component)
};
COMPONENT_FIELDS(GalleryDraggable) = {};

// Two fingers scale and turn it.
class GalleryPinchable : public Component {
public:
    // Measures the line between the first two fingers in every frame and applies its length and
    // angle to the object, relative to what they were when the pinch began.
    void OnFrame() override {
        const std::vector<Touch>& touches = Input::Current().Touches();
        if (touches.size() < 2) {
            // With fewer than two fingers the pinch is over; the next one takes new reference
            // values.
            _pinching = false;
            return;
        }
        const Vector2 span = touches[1].Position - touches[0].Position;
        // The factor turns radians into degrees, the unit in which the rotation is kept here.
        const float length = Length(span), angle = std::atan2(span.y, span.x) * 57.29578f;
        // True only in the first frame of a pinch. The values stored then make the lines below
        // reproduce the present scale and rotation, so nothing jumps. At scale 1 with fingers 200
        // apart, _scale becomes 0.005; at 300 apart the scale is then 1.5.
        if (!std::exchange(_pinching, true)) {
            _scale = Transform().LocalScale().x / length;
            _rotation = Transform().LocalRotation().z - angle;
        }
        Transform().SetLocalScale(_scale * length);
        Transform().SetLocalRotation(_rotation + angle);
    }

private:
    bool _pinching = false;
    float _scale = 1;
    // The object's angle minus that of the fingers: 10 degrees with fingers at 30 gives -20, and
    // fingers turned to 50 bring the object to 30.
    float _rotation = 0;

    COMPONENT(GalleryPinchable, Component)
};
COMPONENT_FIELDS(GalleryPinchable) = {};

// Draws a curve from 0 to 1 as columns.
class GalleryCurve : public Graphic {
public:
    engine::Curve Curve;

protected:
    void FillMesh(Mesh& mesh) override {
        constexpr int32_t Columns = 40;
        const morvik::Rect rect = Transform().Rect();
        const float width = rect.Width / Columns;
        for (int32_t i = 0; i < Columns; i++) {
            // Samples the middle of each column: the first at 0.0125, the last at 0.9875. A value
            // of 1 fills the whole height, and a fifth of each column's width stays free as a gap.
            const float value = Curve.Evaluate((static_cast<float>(i) + 0.5f) / Columns);
            mesh.AddQuad({rect.X + width * static_cast<float>(i), rect.Y, width * 0.8f, rect.Height * value},
                         {0, 0, 1, 1}, Color());
        }
    }

    COMPONENT(GalleryCurve, Graphic)
};
COMPONENT_FIELDS(GalleryCurve) = {FIELD(Curve)};

// Shows a blurred copy of a picture in the TextureImage beside it.
class GalleryBlur : public Component {
public:
    std::shared_ptr<Sprite> Picture;

protected:
    // Draws the picture into one target and then blurs it back and forth between two, since each
    // copy reads one target while it writes the other.
    void OnStart() override {
        constexpr int32_t Size = 256;
        auto first = std::make_shared<RenderTarget>(Size, Size), second = std::make_shared<RenderTarget>(Size, Size);
        Mesh mesh;
        // A tenth of the target stays free on every side, which gives the blur room to spread
        // beyond the picture's edges.
        mesh.AddQuad({0.1f, 0.1f, 0.8f, 0.8f}, Picture->UvRect(), Color32(255, 255, 255));
        Material plain("default"), blur("blur");
        plain.SetTexture("_MainTex", Picture->Texture());
        first->Clear({0.14f, 0.1f, 0.23f, 1});
        first->Draw(mesh, plain);
        // A ninth of one pixel, as a fraction of the target's side, so the offset keeps its
        // meaning in pixels if Size changes.
        constexpr float Ninth = 1.0f / 9 / Size;
        for (int pass = 0; pass < 3; pass++) {
            // Each pass blurs sideways into the second target and then upright back into the
            // first. The result is therefore in the first one after any number of passes.
            blur.SetVector("_Offset", {Ninth * 2, 0, 0, 0});
            second->Copy(first, blur);
            blur.SetVector("_Offset", {0, Ninth * 2, 0, 0});
            first->Copy(second, blur);
        }
        Get<TextureImage>()->SetTexture(first);
    }

    COMPONENT(GalleryBlur, Component)
};
COMPONENT_FIELDS(GalleryBlur) = {FIELD(Picture)};

// Runs at a steady speed, and turns red when it meets another.
class GalleryRunner : public Component, public ContactHandler {
public:
    // Distance per second on each axis; OnFrame multiplies it by the frame's time, so the pace
    // does not depend on the frame rate.
    Vector3 Speed;

    void OnFrame() override {
        Transform().SetLocalPosition(Transform().LocalPosition() + Speed * Clock::Current().DeltaTime());
    }
    void OnContactEnter(Collider& other) override {
        // Nothing sets the colour back, so a runner stays red after its first contact.
        Get<SolidImage>()->Color = {0.85f, 0.2f, 0.2f, 1};
        std::printf("%s met %s\n", Name().c_str(), other.Name().c_str());
    }

    COMPONENT(GalleryRunner, Component)
};
COMPONENT_FIELDS(GalleryRunner) = {FIELD(Speed)};

// Three services that need each other. Each shows beside it when it is ready.
class GalleryService : public ZorBehaviour {
protected:
    // Expects to sit below an object that also has a child named "Ready", which starts hidden and
    // is shown here.
    void Initialize() override {
        std::printf("%s is ready\n", Owner().Parent()->Name().c_str());
        Owner().Parent()->Find("Ready")->SetActive(true);
        ZorBehaviour::Initialize();
    }
    COMPONENT(GalleryService, ZorBehaviour)
};
COMPONENT_FIELDS(GalleryService) = {};
class GalleryServiceA : public GalleryService {
    COMPONENT(GalleryServiceA, GalleryService)
};
COMPONENT_FIELDS(GalleryServiceA) = {};
class GalleryServiceB : public GalleryService {
    Handle<GalleryServiceA> _a;
    COMPONENT(GalleryServiceB, GalleryService)
};
COMPONENT_FIELDS(GalleryServiceB) = {INJECT(_a)};
class GalleryServiceC : public GalleryService {
    Handle<GalleryServiceA> _a;
    Handle<GalleryServiceB> _b;
    COMPONENT(GalleryServiceC, GalleryService)
};
// The needs run in one direction: the first service needs none, the second needs the first, and
// this one needs both. They form no circle, so there is an order in which all can become ready.
COMPONENT_FIELDS(GalleryServiceC) = {INJECT(_a), INJECT(_b)};

// Glides along its parent as a task of two seconds. Another routine hides it after one; that ends the task, and its
// finaliser shows the sign for it.
class GalleryGlider : public Component {
public:
    Handle<Object> EndSign;

protected:
    // Starts two tasks: the glide, which belongs to this component, and the hiding, which is given
    // no owner and so does not hang on the object that it switches off.
    void OnStart() override {
        const auto task = TaskManager::Run("glide", this, Task::SoftTween(2, [this](float phase) {
                                               // Both anchors get the same point, so the object
                                               // travels across its parent at half height: phase 0
                                               // is one side, 0.5 the middle and 1 the other side.
                                               Transform().SetAnchors({phase, 0.5f}, {phase, 0.5f});
                                           }));
        // Captures a copy of the handle, not this component, because the finaliser may run when
        // the component is no longer usable. The sign itself may be gone too, hence the test.
        task->AddFinalizer([sign = EndSign] {
            std::printf("the glide has ended\n");
            if (sign) sign->SetActive(true);
        });
        // Comes at half of the glide's time. The handle is tested because the glider may have been
        // destroyed during the wait.
        TaskManager::Run("hide", nullptr, Task::ExecuteDelayedAction(1, [self = Handle<Component>(this)] {
                             if (self) self->Owner().SetActive(false);
                         }));
    }
    COMPONENT(GalleryGlider, Component)
};
COMPONENT_FIELDS(GalleryGlider) = {FIELD(EndSign)};

// Plays its clips one after another, and shows the shape of each on a line of its own; the present one is bright.
class GallerySounds : public Graphic {
public:
    std::vector<std::shared_ptr<AudioClip>> Clips;

    void OnFrame() override {
        // The source is added in the first frame if the page has not provided one, and found again
        // in later frames.
        AudioSource& source = Get<AudioSource>() ? *Get<AudioSource>() : Owner().Add<AudioSource>();
        // Waits for the present clip to end and stops for good after the last one, since _started
        // never goes back.
        if (source.Playing() || _started >= Clips.size()) return;
        source.Clip = Clips[_started++];
        source.Play();
        // The bright line has moved on, so the mesh must be filled again.
        MarkMeshDirty();
    }

protected:
    void FillMesh(Mesh& mesh) override {
        const float height = Transform().Rect().Height / static_cast<float>(Clips.size());
        // Starts in the middle of the top line and goes down by one line for each clip. With a
        // height of 300 and three clips, the centres lie 50, 150 and 250 below the top edge.
        float y = Transform().Rect().YMax() - height / 2;
        for (size_t i = 0; i < Clips.size(); i++, y -= height) {
            // _started is already one past the present clip, so i + 1 finds it. Before the first
            // start no line is bright; after the end the last one stays so.
            AddShape(mesh, *Clips[i], y, height, Color().WithAlpha(i + 1 == _started ? 1 : 0.35f));
        }
    }

private:
    // Draws a clip as 90 bars around the height y, each as tall as the loudest sample in its slice
    // of the clip.
    void AddShape(Mesh& mesh, const AudioClip& clip, float y, float height, morvik::Color color) const {
        constexpr size_t Columns = 90;
        // Held for the whole method, because the reference to the samples below is valid only as
        // long as their owner lives.
        const std::shared_ptr<const engine::ClipSamples> held = clip.Samples();
        const std::vector<int16_t>& samples = held->All();
        const morvik::Rect rect = Transform().Rect();
        const float width = rect.Width / Columns;
        float most = 0;
        // The loudest sample of this clip is the measure for its bars, so a quiet clip fills its
        // line as well as a loud one.
        for (const float sample : samples) most = std::max(most, std::abs(sample));
        for (size_t i = 0; i < Columns; i++) {
            float peak = 0;
            // Multiplying before dividing makes the slices meet without gaps, whatever the
            // remainder. With 1000 samples the first column takes 0 to 10, the second 11 to 21 and
            // the last 988 to 999.
            for (size_t s = samples.size() * i / Columns; s < samples.size() * (i + 1) / Columns; s++) {
                peak = std::max(peak, std::abs(static_cast<float>(samples[s])));
            }
            // The loudest bar takes 80 percent of the line, and bars below 4 are raised to 4 so
            // that silence still shows. In a line of 100, a peak half as loud as the loudest gives
            // 40.
            const float size = std::max(peak / most * height * 0.8f, 4.0f);
            mesh.AddQuad({rect.X + width * static_cast<float>(i), y - size / 2, width * 0.7f, size}, {0, 0, 1, 1},
                         color);
        }
    }

    // How many clips have been started, which is also the index of the next one.
    size_t _started = 0;

    COMPONENT(GallerySounds, Graphic)
};
COMPONENT_FIELDS(GallerySounds) = {FIELD(Clips)};

// Shows how far a list is scrolled.
class GalleryScrollPosition : public Component {
public:
    Handle<ScrollView> List;

protected:
    void OnEnabled() override {
        // The slider runs against the list's y: a position of 1 gives 0, and 0.25 gives 0.75.
        _changed = List->Changed.Subscribe([this](Vector2 position) { Get<Slider>()->SetValue(1 - position.y); });
    }
    // The handler captures this component and must not be called while it is disabled; enabling
    // subscribes again.
    void OnDisabled() override { _changed.Cancel(); }

private:
    Subscription _changed;

    COMPONENT(GalleryScrollPosition, Component)
};
COMPONENT_FIELDS(GalleryScrollPosition) = {FIELD(List)};

// Hops for a second, rests for one, and turns a somersault now and then.
class GalleryHopper : public Component {
public:
    void OnFrame() override {
        const double before = _seconds;
        _seconds += Clock::Current().DeltaTime();
        auto& controller = *Get<AnimationController>();
        // The first second of every two hops, the other rests: 4.3 seconds leave 0.3 and hop, 5.3
        // leave 1.3 and rest.
        controller.SetFlag("hops", std::fmod(_seconds, 2) < 1);
        // True in the frame that crosses a multiple of five seconds: from 4.99 to 5.01 the
        // quotient's floor goes from 0 to 1. Comparing floors works at any frame rate, where a
        // test for exactly 5 would miss.
        if (std::floor(before / 5) != std::floor(_seconds / 5)) controller.SetTrigger("turn");
    }

private:
    double _seconds = 0;

    COMPONENT(GalleryHopper, Component)
};
COMPONENT_FIELDS(GalleryHopper) = {};

// A mesh with a colour for each corner, drawn as it is.
class GalleryWheel : public Component {
protected:
    // Builds a fan of six triangles around a white centre, with the corners 60 degrees apart on a
    // circle as wide as this object.
    void OnStart() override {
        constexpr Color32 Colors[] = {{238, 77, 74}, {247, 137, 58}, {255, 201, 56},
                                      {92, 192, 86}, {61, 155, 238}, {167, 102, 234}};
        const float radius = Transform().Size().x / 2;
        Mesh mesh;
        mesh.AddVertex({}, {255, 255, 255}, {});
        for (int32_t i = 0; i < 6; i++) {
            const float angle = static_cast<float>(i) * std::numbers::pi_v<float> / 3;
            mesh.AddVertex(Vector2{std::cos(angle), std::sin(angle)} * radius, Colors[i], {});
            // Vertex 0 is the centre, so corner i has the index i + 1. The remainder closes the
            // ring: the last triangle is 0, 1, 6. The others name a corner that is added only in
            // the next round, so the indices hold once the loop is done.
            mesh.AddTriangle(0, (i + 1) % 6 + 1, i + 1);
        }
        Owner().Add<MeshImage>().SetMesh(std::move(mesh));
    }

    COMPONENT(GalleryWheel, Component)
};
COMPONENT_FIELDS(GalleryWheel) = {};

// A texture whose pixels are written while it is shown: noise that drifts by, a new row in every frame.
class GalleryNoise : public Component {
public:
    // Uses the texture as a ring of lines. Each frame overwrites the oldest line with a new row
    // and moves the visible window on by one, so the picture drifts although only one line is
    // written.
    void OnFrame() override {
        if (!_texture) {
            // Repeat is needed because the window reaches past the texture's edge in most frames
            // and has to go on at the other side.
            _texture = std::make_shared<Texture>(Picture{Side, Side, std::vector<Color32>(Side * Side)},
                                                 TextureFilter::Point, TextureWrap::Repeat);
            Get<TextureImage>()->SetTexture(_texture);
            for (_row = 0; _row < Side; _row++) WriteRow();
        }
        WriteRow();
        _row++;
        Get<TextureImage>()->SetUvRect({0, static_cast<float>(_row % Side) / Side, 1, 1});
    }

private:
    static constexpr int32_t Side = 48;

    void WriteRow() {
        std::array<Color32, Side> row;
        for (int32_t x = 0; x < Side; x++) {
            // Takes the running row number without the remainder, so each row continues the noise
            // of the row before it and no seam appears where the lines wrap.
            const float value = PerlinNoise(static_cast<float>(x) / 9, static_cast<float>(_row) / 9);
            row[static_cast<size_t>(x)] = Lerp(Color{0.14f, 0.09f, 0.22f}, Color{0.24f, 0.61f, 0.93f}, value);
        }
        _texture->Write(0, _row % Side, Side, 1, row);
    }

    std::shared_ptr<Texture> _texture;
    int32_t _row = 0;

    COMPONENT(GalleryNoise, Component)
};
COMPONENT_FIELDS(GalleryNoise) = {};

// Stays on the screen above a thing in space.
class GalleryLabel : public Component {
public:
    Handle<Object> Target;
    // How far above the target's position the label points, measured in space and not on the
    // screen.
    float Height = 0;

    // Placed in the late step, while movers such as GalleryRunner change their position in
    // OnFrame. It needs a target and a main camera.
    void OnLateFrame() override {
        const Vector3 top = Target->Transform().Position() + Vector3{0, Height, 0};
        Transform().SetPosition(Camera::Main()->WorldToScreen(top));
    }

    COMPONENT(GalleryLabel, Component)
};
COMPONENT_FIELDS(GalleryLabel) = {FIELD(Target), FIELD(Height)};

}  // namespace

// Has to list every component that a page's template names. GalleryService is left out, as it
// serves only as the base of the three services.
void RegisterGalleryTypes() {
    ComponentType::Register<GalleryRows>();
    ComponentType::Register<GalleryDraggable>();
    ComponentType::Register<GalleryPinchable>();
    ComponentType::Register<GalleryCurve>();
    ComponentType::Register<GalleryBlur>();
    ComponentType::Register<GalleryRunner>();
    ComponentType::Register<GalleryServiceA>();
    ComponentType::Register<GalleryServiceB>();
    ComponentType::Register<GalleryServiceC>();
    ComponentType::Register<GalleryGlider>();
    ComponentType::Register<GallerySounds>();
    ComponentType::Register<GalleryScrollPosition>();
    ComponentType::Register<GalleryHopper>();
    ComponentType::Register<GalleryWheel>();
    ComponentType::Register<GalleryNoise>();
    ComponentType::Register<GalleryLabel>();
}

}  // namespace morvik
