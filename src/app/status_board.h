#pragma once

#include <vector>

#include "client/runtime/zor_behaviour.h"
#include "engine/drawing/image.h"

namespace morvik {

class GameProgressManager;
class ServerConnector;

// A whole number, drawn from strokes. For boards that must do without the game's texts.
class NumberImage : public engine::Graphic {
public:
    void SetValue(int64_t value);

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    int64_t _value = 0;

    COMPONENT(NumberImage, engine::Graphic)
};

// What the player owns, as the client knows it: the first thing to see until the home base exists.
class StatusBoard : public ZorBehaviour {
public:
    void OnFrame() override;

private:
    void Show();

    engine::Handle<GameProgressManager> _gameProgressManager;
    engine::Handle<ServerConnector> _serverConnector;
    engine::Handle<NumberImage> _gems;
    engine::Handle<NumberImage> _food;
    engine::Handle<NumberImage> _iron;
    engine::Handle<NumberImage> _recruits;
    engine::Handle<NumberImage> _level;
    engine::Handle<NumberImage> _energy;
    engine::Handle<engine::Object> _energyFill;  // its right anchor
    engine::Handle<engine::Object> _online;
    engine::Handle<engine::Object> _offline;

    COMPONENT(StatusBoard, ZorBehaviour)
};

}  // namespace morvik
