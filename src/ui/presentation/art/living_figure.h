#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/drawing/graphic.h"

namespace morvik {

namespace engine {
class Image;
class Figure;
class StateChart;
}  // namespace engine

// Lets the figure move that the image of its object shows: a hero, an enemy. Whatever sprite the image gets, its
// colour, material and place stay the image's own; a picture that is no figure stays as it is.
//
// The moves are the states of "templates/figures/SET", where the set is the figure's own: each is a clip whose objects
// are limbs. A number at the end of a limb's name only delays it: "tail3" does what "tail" does, a little later.
class LivingFigure : public engine::MeshEffect {
public:
    // Beside the image; it is made when there is none.
    static LivingFigure& Of(engine::Image& image);

    float Speed = 1;
    bool Still = false;      // it keeps its pose
    std::string HiddenLimb;  // something else is shown in its place

    // Glides into the move from where it is. What the set does not have is passed over.
    void Play(std::string_view move, float normalizedTime = 0);
    const std::string& Move() const;  // empty while there is no figure
    // Where a point of the picture at rest is now, in the space of the image, as part of that limb; and its turn.
    std::pair<Vector2, float> Carry(std::string_view limb, Vector2 point) const;

    void OnFrame() override;
    void Modify(engine::Mesh& mesh) override;

protected:
    void OnEnabled() override;

private:
    struct Pose {
        Vector2 Place;
        Vector2 Scale{1, 1};
        float Turn = 0;  // degrees
    };
    struct Placed {  // of a limb, in the units of the sprite
        Vector2 Joint;
        Vector2 Scale;
        float Turn;
    };
    const engine::Figure* Follow();  // what the image shows, when it is a figure
    void Enter(size_t state, double time);
    Pose PoseOf(std::string_view limb) const;
    std::vector<Pose> PresentPoses() const;  // the whole figure's, then the limbs'
    static Placed PlaceOf(const engine::Figure& figure, const std::vector<Pose>& poses, int32_t limb);

    std::shared_ptr<const engine::Figure> _figure;
    std::shared_ptr<engine::StateChart> _chart;
    std::vector<Pose> _before;      // when the present move began
    Vector2 _scale{1, 1}, _origin;  // from the sprite's units to the image's
    size_t _state = 0;
    double _time = 0;
    float _glide = 1;  // from the poses before, 0, to the move's own, 1
    std::string _firstMove;
    float _firstTime = 0;

    COMPONENT(LivingFigure, engine::MeshEffect)
};

// Something beside a living picture that goes with one of its limbs, such as other mouths for a face. The limb that it
// replaces is hidden while one of its parts is shown.
class LimbRider : public engine::Component {
public:
    void OnLateFrame() override;

protected:
    void OnCreated() override;

private:
    engine::Handle<LivingFigure> _figure;
    std::string _limb = "head", _replaced = "mouth";
    Vector2 _rest;

    COMPONENT(LimbRider, engine::Component)
};

}  // namespace morvik
