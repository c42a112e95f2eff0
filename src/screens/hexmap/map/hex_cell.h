#pragma once

#include <memory>
#include <string>

#include "client/runtime/task.h"
#include "engine/drawing/graphic.h"
#include "ui/toolkit/layout/composite_view.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

namespace engine {
class Sprite;
}
class HexCellState;
class LogicConfiguration;
struct PooledHexCellItemConfig;

// The hexagon that stands on a point in a square sprite, over the whole height of its rectangle.
class HexagonGraphic : public engine::Graphic {
public:
    static constexpr float InnerRadiusRatio = 0.8660254f;

    static void AddHexagon(engine::Mesh& mesh, Rect place, Rect uv, Color32 color);
    void SetSprite(std::shared_ptr<engine::Sprite> sprite);
    std::shared_ptr<engine::Texture> DrawingTexture() const override;

protected:
    void FillMesh(engine::Mesh& mesh) override;

private:
    std::shared_ptr<engine::Sprite> _sprite;

    COMPONENT(HexagonGraphic, engine::Graphic)
};

// Counts down to a time of the server's clock, and hides then.
class HexCellTimer : public engine::Component {
public:
    void Configure(std::string textKey, int64_t endTime);
    void OnFrame() override;

private:
    engine::Handle<StyledText> _label;
    std::string _textKey;
    int64_t _endTime = 0;
    int64_t _shownSeconds = -1;

    COMPONENT(HexCellTimer, engine::Component)
};

// Shows whichever hex the grid gives it: "templates/hexmap/cell". The hexagon is the fog over its ground.
class HexCell : public CompositeView {
public:
    static constexpr int32_t SmallPlayersLimit = 8;

    // The record must stay until the next call or Release().
    void SetConfiguration(const PooledHexCellItemConfig& config, Vector2 position);
    void Release();

    void ShowAsRevealed(bool animated, bool shouldShowContent);
    void ShowAsUnlocked(bool animated);
    void ShowAsLocked(bool animated);
    void ShowContentIfNeeded(bool animated);
    void UpdateHighlight();
    // An animated sign flies over from `origin`.
    void ShowAsBlocked(bool blocked, bool animated = false, float delay = 0, const engine::Transform* origin = nullptr);
    void Flash();
    void OnToggleInvestigationMode(bool active);
    void UpdatePlayers(Vector2 position);

protected:
    void Init(const PooledHexCellItemConfig& config);
    void HighLightForInvestigation(bool on);

    engine::Handle<HexagonGraphic> _hexagon;
    const PooledHexCellItemConfig* _config = nullptr;

private:
    HexCellState State() const;
    bool Investigating() const;
    Color RevealedColor(bool investigating) const;
    void MarkIfWorthALook(bool investigating);
    void SetFog(Color target, bool animated, bool showAdditionalObjects = false);
    void AnimateColor(bool showAdditionalObjects, Color from, Color to);
    void SetAdditionalObjectsActiveIfNeeded(bool revealed);
    void ShowType();
    void ShowContent(engine::Object& content, bool show, bool animated);
    void ShowEnemy(const HexCellState& cell);
    void UpdateChestIfNeeded(const HexCellState& cell);
    void UpdateHordeRespawnTimerIfNeeded(const HexCellState& cell);
    void ReloadTitanIfNeeded(const std::string& enemyId);

    Color _investigateModeActiveColor;
    const TaskTag _motionTag{"hex_cell_motion"}, _colorTag{"hex_cell_color"}, _artTag{"hex_cell_art"};

    COMPONENT(HexCell, CompositeView)
};

// A hex's foe or chest as an entry of a dialog.
class HexCellInvestigation : public HexCell {
public:
    void Init(const PooledHexCellItemConfig& config, const HexCellState& cellState);
    morvik::CustomButton& CustomButton() { return Part<morvik::CustomButton>("Button"); }

    COMPONENT(HexCellInvestigation, HexCell)
};

std::string HordeNameKey(const LogicConfiguration& rules, const HexCellState& cell);

// Puts an enemy's still figure into `holder` when it arrives. The task ends with `owner`.
void LoadEnemyFigure(engine::Component& owner, const std::string& enemyId, engine::Object& holder, Vector2 offset,
                     float scale, std::vector<TaskTag> tags);

}  // namespace morvik
