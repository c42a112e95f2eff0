// The bodies of the three-dimensional scene.

#include <cmath>
#include <numbers>

#include <GLES3/gl3.h>

#include "engine/drawing/gl_program.h"

namespace morvik::engine {

namespace {

// A body of size 1. The shader stretches the box, and moves the capsule's halves apart.
struct UnitBody {
    // DescribeBody hands these fields to the shader by their offsets, so a new one needs its own
    // attribute there.
    struct Point {
        Vector3 Position, Normal;
        float Half;  // of the capsule: 1 above, -1 below; 0: a box
    };
    std::vector<Point> Points;
    std::vector<uint16_t> Triangles;

    // The corners come row by row, not around the edge: a b c and c b d share the diagonal from b
    // to c.
    void AddQuad(size_t a, size_t b, size_t c, size_t d) {
        for (const size_t corner : {a, b, c, c, b, d}) Triangles.push_back(static_cast<uint16_t>(corner));
    }
};

UnitBody UnitBox() {
    UnitBody body;
    constexpr Vector3 axes[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    for (size_t side = 0; side < 6; side++) {
        // Both the direction of the side and its middle. Side 3 gives axis 1 with a minus, (0,
        // -0.5, 0); doubled below, it is a normal of length 1. Each side has four points of its
        // own, since the normals differ at the shared corners.
        const Vector3 normal = axes[side / 2] * (side % 2 == 0 ? 0.5f : -0.5f);
        const Vector3 u = axes[(side / 2 + 1) % 3] * 0.5f, v = axes[(side / 2 + 2) % 3] * 0.5f;
        const size_t first = body.Points.size();
        for (const Vector3& corner : {normal - u - v, normal + u - v, normal - u + v, normal + u + v}) {
            body.Points.push_back({corner, normal * 2, 0});
        }
        body.AddQuad(first, first + 1, first + 2, first + 3);
    }
    return body;
}

UnitBody UnitCapsule() {
    UnitBody body;
    constexpr int32_t Around = 16, Rings = 5;  // of each half
    for (int32_t ring = 0; ring < 2 * Rings; ring++) {
        // Rings 0 to 4 take steps 0 to 4, and rings 5 to 9 take steps 4 to 8. Rings 4 and 5 thus
        // lie in the same place but belong to different halves, and the quads between them become
        // the capsule's straight wall when the halves move apart.
        const int32_t step = ring < Rings ? ring : ring - 1;  // the equator is there twice
        // From the top pole to the bottom one: step 0 gives a quarter turn up, step 4 gives 0,
        // step 8 a quarter turn down.
        const float angle = std::numbers::pi_v<float> * (0.5f - static_cast<float>(step) / (2 * Rings - 2));
        // The last of the 17 points repeats the first, so a quad can take its neighbour at i + 1
        // without wrapping around.
        for (int32_t i = 0; i <= Around; i++) {
            const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / Around;
            const Vector3 normal{std::cos(angle) * std::cos(turn), std::sin(angle), std::cos(angle) * std::sin(turn)};
            body.Points.push_back({normal * 0.5f, normal, ring < Rings ? 1.0f : -1.0f});
            if (ring == 0 || i == Around) continue;
            // Joins this ring to the one before, which ring 0 lacks. At ring 1 and i = 0 the quad
            // is 17, 18, 0, 1.
            const auto here = static_cast<size_t>(ring * (Around + 1) + i);
            body.AddQuad(here, here + 1, here - Around - 1, here - Around);
        }
    }
    return body;
}

// The arrays that draw the body once for each SolidBody in the buffer.
uint32_t DescribeBody(const UnitBody& body, uint32_t instances) {
    using Point = UnitBody::Point;
    uint32_t arrays = 0;
    glGenVertexArrays(1, &arrays);
    // Bound before the buffers, because the vertex array remembers the index buffer bound while it
    // is current.
    glBindVertexArray(arrays);
    uint32_t buffers[2];
    glGenBuffers(2, buffers);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(body.Points.size() * sizeof(Point)), body.Points.data(),
                 GL_STATIC_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(body.Triangles.size() * sizeof(uint16_t)),
                 body.Triangles.data(), GL_STATIC_DRAW);
    uint32_t location = 0;
    const auto add = [&location](int32_t size, GLenum type, size_t stride, size_t offset, uint32_t divisor) {
        glEnableVertexAttribArray(location);
        // Only the bytes of a colour are scaled, so that 255 arrives as 1.
        glVertexAttribPointer(location, size, type, type == GL_UNSIGNED_BYTE, static_cast<int32_t>(stride),
                              reinterpret_cast<const void*>(offset));
        glVertexAttribDivisor(location++, divisor);
    };
    add(3, GL_FLOAT, sizeof(Point), offsetof(Point, Position), 0);
    add(3, GL_FLOAT, sizeof(Point), offsetof(Point, Normal), 0);
    add(1, GL_FLOAT, sizeof(Point), offsetof(Point, Half), 0);
    // An attribute keeps the buffer that is bound when it is described, so the switch must stand
    // between the point's attributes and the body's.
    glBindBuffer(GL_ARRAY_BUFFER, instances);
    // X, Y, Z, Origin and Size, as they follow each other at the start of SolidBody; they take
    // locations 3 to 7, and the tint 8. Divisor 1 moves on once for each body instead of each
    // point.
    for (size_t i = 0; i < 5; i++) add(3, GL_FLOAT, sizeof(SolidBody), i * sizeof(Vector3), 1);
    add(4, GL_UNSIGNED_BYTE, sizeof(SolidBody), offsetof(SolidBody, Tint), 1);
    return arrays;
}

}  // namespace

void GlDevice::MakeSolids() {
    // The buffer must have its name before the bodies are described. Both arrays refer to it, so
    // DrawSolids can refill it without describing anything again.
    glGenBuffers(1, &_solidBodies);
    for (const bool capsule : {false, true}) {
        const UnitBody body = capsule ? UnitCapsule() : UnitBox();
        _solidArrays[capsule] = DescribeBody(body, _solidBodies);
        _solidIndexCounts[capsule] = static_cast<int32_t>(body.Triangles.size());
    }
}

void GlDevice::DrawSolids(std::span<const SolidBody> bodies, bool capsules, const Material& material,
                          const std::array<Vector4, 4>& camera) {
    if (_solidBodies == 0) MakeSolids();
    const Program* program = Use(material, nullptr, Frame::Solid);
    if (!program || bodies.empty()) return;
    // Reads all 16 numbers from the first one on, so the four vectors must lie in memory without
    // gaps.
    glUniformMatrix4fv(program->View, 1, GL_FALSE, &camera[0].x);
    glBindBuffer(GL_ARRAY_BUFFER, _solidBodies);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(bodies.size_bytes()), bodies.data(), GL_STREAM_DRAW);
    glBindVertexArray(_solidArrays[capsules]);
    // On for the bodies alone; left on, it would make later flat drawing depend on depth.
    glEnable(GL_DEPTH_TEST);
    glDrawElementsInstanced(GL_TRIANGLES, _solidIndexCounts[capsules], GL_UNSIGNED_SHORT, nullptr,
                            static_cast<int32_t>(bodies.size()));
    glDisable(GL_DEPTH_TEST);
}

}  // namespace morvik::engine
