#pragma once

#include "engine/drawing/texture.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/graphics/shapes.h"

// The layers behind a battle. Each is a little wider than its rectangle, so that a shake shows no edge.
namespace morvik {

// One picture, repeated from the bottom up; it rolls towards the player as its phase grows.
class BattleGround : public CurvedGraphic {
public:
    void SetImage(SpriteRef image);
    float Phase() const { return _phase; }  // in pictures
    void SetPhase(float phase);
    float PictureHeight() const;  // as it is shown; 0 without one
    std::shared_ptr<engine::Texture> DrawingTexture() const override { return _image ? _image->Texture() : nullptr; }

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    SpriteRef _image;
    float _phase = 0;

    COMPONENT(BattleGround, CurvedGraphic)
};

// The skyline, whose lower edge bows with the world.
class BattleSky : public CurvedGraphic {
public:
    void SetSkyline(SpriteRef skyline);
    std::shared_ptr<engine::Texture> DrawingTexture() const override {
        return _skyline ? _skyline->Texture() : nullptr;
    }

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    SpriteRef _skyline;

    COMPONENT(BattleSky, CurvedGraphic)
};

// A haze in its colour that fades above and below the middle of its rectangle.
class BattleHorizon : public CurvedGraphic {
protected:
    void FillMesh(engine::Mesh& mesh) override;

    COMPONENT(BattleHorizon, CurvedGraphic)
};

// Two rows of soft clouds that drift past each other.
class BattleFog : public CurvedGraphic {
public:
    std::shared_ptr<engine::Texture> DrawingTexture() const override { return _image ? _image->Texture() : nullptr; }
    void OnFrame() override;

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    SpriteRef _image;
    float _speed1 = 0, _speed2 = 0;  // clouds a second
    float _phase1 = 0, _phase2 = 0;

    COMPONENT(BattleFog, CurvedGraphic)
};

}  // namespace morvik
