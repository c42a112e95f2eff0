// What moves on the gallery's pages.

#include <cmath>

#include "core/runtime/inject.h"
#include "core/runtime/task.h"
#include "core/support/clock.h"
#include "devtools/gallery.h"
#include "engine/drawing/image.h"
#include "engine/drawing/render_target.h"
#include "engine/input/pointer.h"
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
    int32_t Count = 0;
    Handle<Object> Row;

protected:
    void OnCreated() override {
        static const char* const icons[] = {"icon_gems", "icon_gold", "icon_food", "icon_iron", "icon_energy"};
        constexpr float Height = 160;
        for (int32_t i = 0; i < Count; i++) {
            Object& row = Template::Copy(*Row, &Owner());
            row.SetName("Row " + std::to_string(i));
            row.Transform().SetAnchoredPosition({0, -Height * static_cast<float>(i)});
            row.Find("Icon")->Get<Image>()->SetSprite(Assets::Load<Sprite>(icons[i % 5]));
            row.Find("Stars")->Transform().SetSize(Axis::Horizontal, static_cast<float>(128 * (i % 7 + 1)));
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
    void OnDrag(PointerEvent& event) override { Transform().SetPosition(Transform().Position() + Vector3(event.Delta)); }
    void OnEndDrag(PointerEvent&) override { Transform().SetLocalScale(1); }

    COMPONENT(GalleryDraggable, Component)
};
COMPONENT_FIELDS(GalleryDraggable) = {};

// Two fingers scale and turn it.
class GalleryPinchable : public Component {
public:
    void OnFrame() override {
        const std::vector<Touch>& touches = Input::Current().Touches();
        if (touches.size() < 2) {
            _pinching = false;
            return;
        }
        const Vector2 span = touches[1].Position - touches[0].Position;
        const float length = Length(span), angle = std::atan2(span.y, span.x) * 57.29578f;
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
            const float value = Curve.Evaluate((static_cast<float>(i) + 0.5f) / Columns);
            mesh.AddQuad({rect.X + width * static_cast<float>(i), rect.Y, width * 0.8f, rect.Height * value}, {0, 0, 1, 1},
                         Color());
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
    void OnStart() override {
        constexpr int32_t Size = 256;
        auto first = std::make_shared<RenderTarget>(Size, Size), second = std::make_shared<RenderTarget>(Size, Size);
        Mesh mesh;
        mesh.AddQuad({0.1f, 0.1f, 0.8f, 0.8f}, Picture->UvRect(), Color32(255, 255, 255));
        Material plain("default"), blur("blur");
        plain.SetTexture("_MainTex", Picture->Texture());
        first->Clear({0.14f, 0.1f, 0.23f, 1});
        first->Draw(mesh, plain);
        constexpr float Ninth = 1.0f / 9 / Size;
        for (int pass = 0; pass < 3; pass++) {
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
    Vector3 Speed;

    void OnFrame() override {
        Transform().SetLocalPosition(Transform().LocalPosition() + Speed * Clock::Current().DeltaTime());
    }
    void OnContactEnter(Collider& other) override {
        Get<SolidImage>()->Color = {0.85f, 0.2f, 0.2f, 1};
        std::printf("%s met %s\n", Name().c_str(), other.Name().c_str());
    }

    COMPONENT(GalleryRunner, Component)
};
COMPONENT_FIELDS(GalleryRunner) = {FIELD(Speed)};

// Three services that need each other.
class GalleryService : public ZorBehaviour {
protected:
    void Initialize() override {
        std::printf("%s is ready\n", Name().c_str());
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
COMPONENT_FIELDS(GalleryServiceC) = {INJECT(_a), INJECT(_b)};

// Glides as a task for two seconds; another routine hides it after one, which ends the task.
class GalleryGlider : public Component {
protected:
    void OnStart() override {
        const auto task = TaskManager::Run("glide", this, Task::SoftTween(2, [this](float phase) {
                                               Transform().SetAnchoredPosition({-380 + 760 * phase, 0});
                                           }));
        task->AddFinalizer([] { std::printf("the glide has ended\n"); });
        TaskManager::Run("hide", nullptr, Task::ExecuteDelayedAction(1, [self = Handle<Component>(this)] {
                             if (self) self->Owner().SetActive(false);
                         }));
    }
    COMPONENT(GalleryGlider, Component)
};
COMPONENT_FIELDS(GalleryGlider) = {};

// Plays its clips one after another and shows the present one's shape.
class GallerySounds : public Graphic {
public:
    std::vector<std::shared_ptr<AudioClip>> Clips;

    void OnFrame() override {
        AudioSource& source = Get<AudioSource>() ? *Get<AudioSource>() : Owner().Add<AudioSource>();
        if (source.Playing() || _next >= Clips.size()) return;
        source.Clip = Clips[_next++];
        source.Play();
        MarkMeshDirty();
    }

protected:
    void FillMesh(Mesh& mesh) override {
        if (_next == 0) return;
        constexpr size_t Columns = 90;
        const std::vector<float>& samples = Clips[_next - 1]->Samples();
        const morvik::Rect rect = Transform().Rect();
        const float width = rect.Width / Columns;
        for (size_t i = 0; i < Columns; i++) {
            float peak = 0.01f;
            for (size_t s = samples.size() * i / Columns; s < samples.size() * (i + 1) / Columns; s++) {
                peak = std::max(peak, std::abs(samples[s]));
            }
            mesh.AddQuad({rect.X + width * static_cast<float>(i), -peak * rect.Height / 2, width * 0.7f, peak * rect.Height},
                         {0, 0, 1, 1}, Color());
        }
    }

private:
    size_t _next = 0;

    COMPONENT(GallerySounds, Graphic)
};
COMPONENT_FIELDS(GallerySounds) = {FIELD(Clips)};

}  // namespace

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
}

}  // namespace morvik
