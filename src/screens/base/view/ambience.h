#pragma once

#include "engine/drawing/image.h"
#include "engine/input/pointer.h"
#include "screens/base/base_client_configuration.h"

namespace morvik {

namespace engine {
class RenderTarget;
}
class SpriteFlipAnimation;

// Covers its rectangle with clouds, but for what is unlocked. Its texture is the mask: white where it is clear.
class BaseFog : public engine::TextureImage {
public:
    void SetPoints(const BaseSectionData& section);

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    std::shared_ptr<engine::Material> _maskMaterial, _blurMaterial;
    std::shared_ptr<engine::RenderTarget> _mask;

    COMPONENT(BaseFog, engine::TextureImage)
};

// Walks a path back and forth, and waves when tapped.
class LittlePeople : public engine::Component, public engine::PointerClickHandler {
public:
    static constexpr float WavingDuration = 1.6f;

    void Init(const BaseClientConfiguration& looks);
    void UpdateVisibility(int32_t strongholdLevel) { Owner().SetActive(strongholdLevel >= _showAtStrongholdLevel); }
    static LittlePersonState Facing(Vector2 direction);

    void OnPointerClick(engine::PointerEvent&) override;
    void OnFrame() override;

private:
    void FaceSegment();

    float _walkingSpeed = 60;
    int32_t _showAtStrongholdLevel = 0;
    std::vector<Vector2> _pathNodes;
    engine::Handle<SpriteFlipAnimation> _animation;

    std::map<LittlePersonState, std::vector<SpriteRef>> _littlePeopleData;
    size_t _currentPath = 0;  // the segment
    bool _returning = false;
    float _walked = 0;  // on it
    float _wavingLeft = 0;

    COMPONENT(LittlePeople, engine::Component)
};

}  // namespace morvik
