#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "core/support/clock.h"
#include "engine/scene/field_types.h"
#include "engine/scene/world_service.h"
#include "engine/solid/solid.h"

namespace morvik::engine {

COMPONENT_FIELDS(Collider) = {FIELD(Shape), FIELD(Size), FIELD(Center)};

namespace {

// A body as it lies in the world. A box: its centre and the three half edges. A capsule: the half of its inner line in
// Half[1], and a radius around that.
struct Body {
    engine::Collider* Collider;
    Vector3 Center;
    Vector3 Half[3];
    float Radius;
    Vector3 Min, Max;
};

Body BodyOf(Collider& collider) {
    const Matrix& matrix = collider.Transform().LocalToWorld();
    const Vector3 half = collider.Size * 0.5f;
    Body body{
        &collider, matrix.Point(collider.Center), {matrix.X * half.x, matrix.Y * half.y, matrix.Z * half.z}, 0, {}, {}};
    if (collider.Shape == BodyShape::Capsule) {
        body.Radius = std::max(Length(body.Half[0]), Length(body.Half[2]));
        const float reach = Length(body.Half[1]);
        body.Half[1] *= reach > body.Radius ? 1 - body.Radius / reach : 0.0f;
        body.Half[0] = body.Half[2] = {};
    }
    const auto reach = [&](float a, float b, float c) { return std::abs(a) + std::abs(b) + std::abs(c) + body.Radius; };
    const Vector3 extent{reach(body.Half[0].x, body.Half[1].x, body.Half[2].x),
                         reach(body.Half[0].y, body.Half[1].y, body.Half[2].y),
                         reach(body.Half[0].z, body.Half[1].z, body.Half[2].z)};
    body.Min = body.Center - extent;
    body.Max = body.Center + extent;
    return body;
}

// Two boxes are apart when they are apart along one of 15 directions: the normals of their faces, and those of the
// planes that an edge of one spans with an edge of the other.
bool BoxesTouch(const Body& a, const Body& b) {
    const Vector3 between = b.Center - a.Center;
    const auto apart = [&](Vector3 direction) {
        float reach = 0;
        for (const Body* body : {&a, &b}) {
            for (const Vector3& half : body->Half) reach += std::abs(Dot(half, direction));
        }
        return std::abs(Dot(between, direction)) > reach;
    };
    for (const Body* body : {&a, &b}) {
        for (int i = 0; i < 3; i++) {
            if (apart(Cross(body->Half[i], body->Half[(i + 1) % 3]))) return false;
        }
    }
    for (const Vector3& edge : a.Half) {
        for (const Vector3& other : b.Half) {
            if (apart(Cross(edge, other))) return false;
        }
    }
    return true;
}

// From a point to the nearest one of a box.
float DistanceToBox(Vector3 point, const Body& box) {
    Vector3 nearest = box.Center;
    for (const Vector3& half : box.Half) {
        const float length = SquaredLength(half);
        if (length > 0) nearest += half * std::clamp(Dot(point - box.Center, half) / length, -1.0f, 1.0f);
    }
    return Distance(point, nearest);
}

// The least value between -1 and 1 of a function that first falls and then rises.
template <class Function>
float Least(const Function& function) {
    float low = -1, high = 1;
    for (int i = 0; i < 24; i++) {
        const float third = (high - low) / 3;
        if (function(low + third) < function(high - third)) {
            high -= third;
        } else {
            low += third;
        }
    }
    return function((low + high) / 2);
}

bool Touch(const Body& a, const Body& b) {
    for (float Vector3::*axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
        if (a.Min.*axis > b.Max.*axis || b.Min.*axis > a.Max.*axis) return false;
    }
    if (a.Radius == 0 && b.Radius == 0) return BoxesTouch(a, b);
    if (a.Radius == 0) return Touch(b, a);
    // How near the other body comes to the capsule's inner line.
    return Least([&](float t) { return DistanceToBox(a.Center + a.Half[1] * t, b); }) <= a.Radius + b.Radius;
}

class ContactSteps : public WorldService<ContactSteps> {
public:
    static constexpr auto Stage = &World::Input;

    void Run() {
        constexpr int MostSteps = 10;  // a frame that took ages is not made up for
        constexpr double Rounding = 1e-6;
        _time += Clock::Current().DeltaTime();
        for (int i = 0; i < MostSteps && _time >= StepSeconds - Rounding; i++) {
            _time -= StepSeconds;
            Step();
        }
        _time = std::min(_time, StepSeconds);
    }

    void SetStepSeconds(double seconds) {
        StepSeconds = std::max(seconds, 0.001);
        _time = 0;
    }

    std::vector<Collider*> Colliders;  // the active ones
    double StepSeconds = 0.02;

private:
    struct Contact {
        Handle<Collider> A, B;
        std::pair<int32_t, int32_t> Ids;
    };

    void Step() {
        _before.swap(_contacts);
        _contacts.clear();
        FindContacts();
        std::ranges::sort(_contacts, {}, &Contact::Ids);
        for (const Contact& contact : _contacts) {
            if (std::ranges::binary_search(_before, contact.Ids, {}, &Contact::Ids)) continue;
            // An earlier contact may have switched one of them off.
            if (!contact.A || !contact.A->IsActive() || !contact.B || !contact.B->IsActive()) continue;
            Tell(contact.A, contact.B);
            Tell(contact.B, contact.A);
        }
    }

    // The game runs along z, so only what overlaps there is compared.
    void FindContacts() {
        _bodies.clear();
        for (Collider* collider : Colliders) _bodies.push_back(BodyOf(*collider));
        std::ranges::sort(_bodies, {}, [](const Body& body) { return body.Min.z; });
        for (size_t i = 0; i < _bodies.size(); i++) {
            const Body& a = _bodies[i];
            for (size_t j = i + 1; j < _bodies.size() && _bodies[j].Min.z <= a.Max.z; j++) {
                if (!Touch(a, _bodies[j])) continue;
                Collider *first = a.Collider, *second = _bodies[j].Collider;
                if (first->InstanceId() > second->InstanceId()) std::swap(first, second);
                _contacts.push_back({first, second, {first->InstanceId(), second->InstanceId()}});
            }
        }
    }

    static void Tell(const Handle<Collider>& side, const Handle<Collider>& other) {
        if (!side || !other) return;
        for (Component* component = side->Owner().FirstComponent(); component;
             component = Object::NextComponent(*component)) {
            auto* handler = component->IsActive() ? InterfaceOf<ContactHandler>(component) : nullptr;
            if (handler && other) RunGuarded([handler, &other] { handler->OnContactEnter(*other); });
        }
    }

    double _time = 0;
    std::vector<Body> _bodies;
    std::vector<Contact> _contacts, _before;
};

}  // namespace

void Collider::OnEnabled() { ContactSteps::Current().Colliders.push_back(this); }

void Collider::OnDisabled() { std::erase(ContactSteps::Current().Colliders, this); }

double Contacts::StepSeconds() { return ContactSteps::Current().StepSeconds; }

void Contacts::SetStepSeconds(double seconds) { ContactSteps::Current().SetStepSeconds(seconds); }

}  // namespace morvik::engine
