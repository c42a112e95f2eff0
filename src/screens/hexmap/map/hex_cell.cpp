/*
 * Draws a hex of the map from its record and keeps it in step with later changes. SetConfiguration
 * releases what the cell showed before, then sets fog, contents, ground, blocked sign, players and
 * highlight; the other calls change single aspects, with or without animation. The fog is simply
 * the colour of the hexagon graphic over the ground. Running effects carry tags, by which a new
 * state stops those it replaces. The variant for dialogs reuses the same drawing but drops its
 * record once it is filled.
 */
#include "screens/hexmap/map/hex_cell.h"

#include "client/content/localisation/language_keys.h"
#include "client/progress/configuration_manager.h"
#include "client/runtime/engine_tools.h"
#include "core/time/game_time.h"
#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "rules/configuration/logic_configuration.h"
#include "rules/hexmap/hex_map_configuration.h"
#include "rules/map/quests/quests_configuration.h"
#include "screens/hexmap/hex_map_activity.h"
#include "screens/hexmap/hex_map_client_configuration.h"
#include "screens/hexmap/map/hex_map_player.h"
#include "screens/hexmap/map/hex_map_view_controller.h"
#include "ui/presentation/art/bundled_art.h"
#include "ui/presentation/client_data/battle_client_configuration.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/text/styled_text.h"
#include "ui/toolkit/widgets/bars/titan_slider.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"
#include "ui/toolkit/widgets/icons/common_icons.h"

namespace morvik {

COMPONENT_FIELDS(HexagonGraphic) = {FIELD(_sprite)};
COMPONENT_FIELDS(HexCellTimer) = {FIELD(_label)};
COMPONENT_FIELDS(HexCell) = {FIELD(_hexagon), FIELD(_investigateModeActiveColor)};
COMPONENT_FIELDS(HexCellInvestigation) = {};

namespace {

constexpr float FogSeconds = 0.2f, GrowingSeconds = 0.5f;

// At phase p the sign stands at start * (1 - p) with scale p * p: halfway from (100, 0) it is at
// (50, 0) and a quarter of its size.
Routine FlyBlockSign(engine::Handle<engine::Object> sign, Vector3 start, float delay) {
    const std::function<void(float)> show = [=](float phase) {
        if (!sign) return;
        sign->Transform().SetLocalPosition(start * (1 - phase));
        sign->Transform().SetLocalScale(phase * phase);
    };
    // Added before the first wait, so the end state is already provided for during the delay. The
    // call after it shrinks the sign to nothing until the flight begins.
    Task::Current().AddFinalizer([show] { show(1); });
    show(0);
    co_yield Task::WaitForSeconds(delay);
    co_yield Task::GenericTween(GrowingSeconds, show);
}

}  // namespace

// ---- the hexagon ----

void HexagonGraphic::AddHexagon(engine::Mesh& mesh, Rect place, Rect uv, Color32 color) {
    // With the ratio 0.866 the corners run from 0.067 to 0.933 of the width and over the full
    // height. The same fractions serve the place and the texture, so the picture is cut and not
    // squeezed.
    constexpr float Left = 0.5f - InnerRadiusRatio / 2, Right = 0.5f + InnerRadiusRatio / 2;
    constexpr Vector2 Corners[] = {{0.5f, 1}, {Right, 0.75f}, {Right, 0.25f}, {0.5f, 0}, {Left, 0.25f}, {Left, 0.75f}};
    // Indexes count from what the mesh already holds, so several hexagons can share one mesh.
    const int32_t top = mesh.VertexCount();
    for (const Vector2 corner : Corners)
        mesh.AddVertex(place.Min() + corner * place.Size(), color, uv.Min() + corner * uv.Size());
    // Six corners make a fan of four triangles from the top one: 0-1-2, 0-2-3, 0-3-4 and 0-4-5.
    for (int32_t i = 1; i < 5; i++) mesh.AddTriangle(top, top + i, top + i + 1);
}

void HexagonGraphic::SetSprite(std::shared_ptr<engine::Sprite> sprite) {
    if (sprite == _sprite) return;
    _sprite = std::move(sprite);
    // Another sprite can change both the texture and its part in use, hence the mesh as well as
    // the material.
    MarkMeshDirty();
    MarkMaterialDirty();
}

std::shared_ptr<engine::Texture> HexagonGraphic::DrawingTexture() const {
    return _sprite ? _sprite->Texture() : nullptr;
}

void HexagonGraphic::FillMesh(engine::Mesh& mesh) {
    // A transparent hexagon adds no vertices, which is the case for a revealed hex outside
    // investigation mode. Without a sprite the whole unit square serves as texture area.
    if (Color().a > 0) AddHexagon(mesh, Transform().Rect(), _sprite ? _sprite->UvRect() : Rect{0, 0, 1, 1}, Color());
}

// ---- the timer ----

void HexCellTimer::Configure(std::string textKey, int64_t endTime) {
    _textKey = std::move(textKey);
    _endTime = endTime;
    // No time that is shown equals -1, so the label is written at once even if the new countdown
    // starts at the second last shown.
    _shownSeconds = -1;
    OnFrame();
}

void HexCellTimer::OnFrame() {
    const int64_t left = _endTime - GameTime::ServerTimeSeconds();
    // The timer only switches its owner off. Whoever configures it again must also show it, as
    // UpdateHordeRespawnTimerIfNeeded does.
    if (left < 1) return Owner().SetActive(false);
    // The exchange stores the new value and compares the old one, so the text is set when the
    // second changes and not on each frame.
    if (std::exchange(_shownSeconds, left) != left) _label->SetFriendlyTimeWithText(_textKey, left, 2);
}

// ---- taking a hex ----

HexCellState HexCell::State() const { return _config->View->Screen().CellAt(_config->Index); }
bool HexCell::Investigating() const { return _config->View->IsInvestigateModeActive; }

void HexCell::SetConfiguration(const PooledHexCellItemConfig& config, Vector2 position) {
    // Release still needs the old record, and Init sets the new one that the steps below read.
    Release();
    Init(config);
    ShowType();
    ShowAsBlocked(HexMapConfiguration::IsWalkableCellType(config.TypeId) && config.View->BlockedByNearbyEnemy(config));
    UpdatePlayers(position);
    UpdateHighlight();
}

// Nothing that was begun for one hex may end on the next.
void HexCell::Release() {
    if (!_config) return;
    // The tasks are stopped while the record is still set, because the finalizer in AnimateColor
    // reads it through Investigating().
    for (const TaskTag& tag : {_motionTag, _colorTag, _artTag}) TaskManager::KillAllWithTag(tag);
    // ReloadTitanIfNeeded takes any child for a loaded figure, so one left here would stand for
    // the next titan.
    Part("Enemy/Art").DestroyChildren();
    _config = nullptr;
}

void HexCell::Init(const PooledHexCellItemConfig& config) {
    _config = &config;
    if (config.Revealed) {
        ShowAsRevealed(false, true);
    } else {
        config.Unlocked ? ShowAsUnlocked(false) : ShowAsLocked(false);
    }
    // Without animation SetFog ignores its flag for the additional objects, so they are set here.
    SetAdditionalObjectsActiveIfNeeded(config.Revealed && !Investigating());
}

void HexCell::ShowType() {
    const HexCellClientData& looks = _config->View->Looks().GetCellTypeData(_config->TypeId);
    // The product wraps at 32 bits and its upper half picks the ground: neighbours look different,
    // yet a hex keeps its ground whenever it is shown. With three grounds, index 1 gives 40503 and
    // ground 0, index 2 gives 15470 and ground 2. The list must not be empty, as its size is the
    // divisor.
    const uint32_t scattered = static_cast<uint32_t>(_config->Index) * 2654435761u >> 16;
    _hexagon->SetSprite(looks.Image);
    Picture("Ground").SetSprite(looks.Grounds.at(scattered % looks.Grounds.size()));
}

// ---- the fog ----

void HexCell::ShowAsLocked(bool animated) {
    // A fade still running would paint over a colour that is set directly.
    TaskManager::KillAllWithTag(_colorTag);
    ShowContentIfNeeded(animated);
    SetFog(_config->View->Looks().LockedCellColor, animated);
}

void HexCell::ShowAsUnlocked(bool animated) {
    // Water takes the revealed look as soon as it is unlocked.
    if (HexMapConfiguration::IsWater(_config->TypeId)) return ShowAsRevealed(animated, true);
    ShowContentIfNeeded(animated);
    SetFog(_config->View->Looks().UnlockedCellColor, animated);
}

void HexCell::ShowAsRevealed(bool animated, bool shouldShowContent) {
    // The second parameter governs only whether the contents grow in; they are brought up to date
    // in either case.
    ShowContentIfNeeded(animated && shouldShowContent && !Investigating());
    SetFog(RevealedColor(Investigating()), animated, true);
}

Color HexCell::RevealedColor(bool investigating) const {
    // White with zero alpha lets the ground show through entirely.
    if (!investigating) return {1, 1, 1, 0};
    const HexCellState cell = State();
    const bool interesting = cell.HasAliveEnemy() || cell.HasValidChest() || !_config->Players.empty();
    return interesting ? _investigateModeActiveColor : _config->View->Looks().InvestigateModeInactiveColor;
}

void HexCell::SetFog(Color target, bool animated, bool showAdditionalObjects) {
    animated ? AnimateColor(showAdditionalObjects, _hexagon->Color(), target) : _hexagon->SetColor(target);
}

void HexCell::AnimateColor(bool showAdditionalObjects, Color from, Color to) {
    TaskManager::KillAllWithTag(_colorTag);
    const auto blend = [this, from, to](float phase) { _hexagon->SetColor(Lerp(from, to, phase)); };
    // The finalizer tests the handle first, since the blend uses the bare pointer, then sets the
    // exact target. Campsite and water wait for the end of the fade, and the mode is asked anew
    // because it may have changed meanwhile.
    BehaviourExtension::StartTask(*this, Task::GenericTween(FogSeconds, blend), {_colorTag})
        ->AddFinalizer([=, self = engine::Handle(this)] {
            if (!self) return;
            blend(1);
            if (showAdditionalObjects && !self->Investigating()) self->SetAdditionalObjectsActiveIfNeeded(true);
        });
}

void HexCell::Flash() {
    // AnimateColor stops the fade too, but only after its arguments are evaluated. Here it happens
    // before the current colour is read as the one to return to.
    TaskManager::KillAllWithTag(_colorTag);
    AnimateColor(false, Color::White, _hexagon->Color());
}

void HexCell::SetAdditionalObjectsActiveIfNeeded(bool revealed) {
    Show("Campsite", revealed && HexMapConfiguration::IsCampsiteCellType(_config->TypeId));
    Show("Water", revealed && HexMapConfiguration::IsWater(_config->TypeId));
}

void HexCell::UpdateHighlight() {
    if (Show("Highlight", _config->Highlighted)) Picture("Highlight").SetColor(_config->HighlightColor);
}

// Meant for revealed hexes, as the record's flag is not checked. The mode comes as an argument, so
// the colour does not depend on when the view switches its own flag.
void HexCell::OnToggleInvestigationMode(bool active) {
    TaskManager::KillAllWithTag(_colorTag);
    _hexagon->SetColor(RevealedColor(active));
    MarkIfWorthALook(active);
    SetAdditionalObjectsActiveIfNeeded(!active);
}

// Without a foe, the foe's frame alone tells that there is something to look at.
void HexCell::MarkIfWorthALook(bool investigating) {
    const HexCellState cell = State();
    if (!cell.HasAliveEnemy())
        HighLightForInvestigation(investigating && (cell.HasValidChest() || !_config->Players.empty()));
}

// Borrows the enemy's node for its frame alone, in white; ShowEnemy brings the other parts back
// and colours the frame again.
void HexCell::HighLightForInvestigation(bool on) {
    if (!Show("Enemy", on)) return;
    for (const char* part : {"Enemy/Horde", "Enemy/Count", "Enemy/Life", "Enemy/Shadow", "Enemy/Art"})
        Show(part, false);
    Picture("Enemy/Frame").SetColor(Color::White);
}

// ---- what stands there ----

void HexCell::ShowContentIfNeeded(bool animated) {
    // Until the hex is revealed, a state made from the index alone is used, so the real contents
    // are not consulted.
    const HexCellState cell = _config->Revealed ? State() : HexCellState(_config->Index);
    ShowContent(Part("Chest"), cell.HasChest(), animated);
    UpdateChestIfNeeded(cell);
    UpdateHordeRespawnTimerIfNeeded(cell);
    ShowContent(Part("Enemy"), cell.HasAliveEnemy(), animated);
    if (cell.HasAliveEnemy()) ShowEnemy(cell);
    // Must come after the enemy's node has been switched, or a hex without a foe would lose its
    // frame again.
    if (_config->Revealed) MarkIfWorthALook(Investigating());
}

void HexCell::ShowContent(engine::Object& content, bool show, bool animated) {
    const auto grow = [content = engine::Handle(content)](float phase) {
        if (content) content->Transform().SetLocalScale(phase * phase);
    };
    content.SetActive(show);
    // Full size is set even without growth, since an earlier animation may have left the node
    // smaller.
    if (!show || !animated) return grow(1);
    BehaviourExtension::StartTask(*this, Task::GenericTween(GrowingSeconds, grow), {_motionTag})->AddFinalizer([grow] {
        grow(1);
    });
}

void HexCell::ShowEnemy(const HexCellState& cell) {
    constexpr Color Danger{0.93f, 0.3f, 0.29f, 1};
    Picture("Enemy/Frame").SetColor(Danger);
    Show("Enemy/Shadow", true);
    Show("Enemy/Art", cell.HasTitan());
    Show("Enemy/Horde", cell.HasHorde());
    if (Show("Enemy/Life", cell.HasTitan())) {
        ReloadTitanIfNeeded(*cell.EnemyId);
        Part<TitanSlider>("Enemy/Life").Configure(cell.TitanMaxHealth, cell.TitanCurrentHealth(), true);
    }
    if (Show("Enemy/Count", cell.HasHorde())) {
        const int32_t total = _config->View->Screen().HexMapConfig().HordeTotalBattleEnemyCount;
        // The label takes the number left before the total, the bar the other way round.
        Label("Enemy/Count/Text").SetFormatKey("common.value_and_max", cell.HordeEnemiesLeft, total);
        Part<TitanSlider>("Enemy/Count").Configure(total, cell.HordeEnemiesLeft, true);
    }
}

void HexCell::UpdateChestIfNeeded(const HexCellState& cell) {
    if (!cell.HasChest()) return;
    engine::Image& chest = Picture("Chest");
    chest.SetSprite(
        CommonIcons::GetIcon(cell.HasRelicChest ? IconType::HexMapRelicChest : IconType::HexMapTreasureChest));
    // A claimed chest stays visible, but grey and at a quarter of its opacity.
    chest.SetColor(cell.ChestClaimed ? Color{0.75f, 0.75f, 0.75f, 0.25f} : Color::White);
}

void HexCell::UpdateHordeRespawnTimerIfNeeded(const HexCellState& cell) {
    const auto map = _config->View->Screen().HexMapState();
    // The timer appears only for a defeated horde that returns before the map ends. With the end
    // at 1000 and the clock at 400, a return at 700 is shown and one at 1100 is not.
    const bool comesBack = cell.HasHorde() && cell.EnemyDefeated() && !map->Finished &&
                           cell.HordeRespawnTime >= GameTime::ServerTimeSeconds() &&
                           cell.HordeRespawnTime <= map->EndTime();
    if (Show("Respawn", comesBack))
        Part<HexCellTimer>("Respawn").Configure("hexmap.horde.respawn", cell.HordeRespawnTime);
}

void HexCell::ReloadTitanIfNeeded(const std::string& enemyId) {
    engine::Object& holder = Part("Enemy/Art");
    // ShowEnemy runs at each refresh of a living titan. A child means that the figure is there, a
    // running task that it is on its way; without both tests it could appear twice.
    if (holder.ChildCount() > 0 || TaskManager::IsTaskWithTagRunning(_artTag)) return;
    HexMapActivity& screen = _config->View->Screen();
    const EnemyClientData& looks = screen.Manager().Configurations().BattleClientConfiguration().GetEnemyData(enemyId);
    // The task belongs to the screen and not to the cell, so Release has to end it by its tag.
    LoadEnemyFigure(screen, enemyId, holder, looks.TitanOffset * 2, looks.TitanScale * 2, {_artTag});
}

std::string HordeNameKey(const LogicConfiguration& rules, const HexCellState& cell) {
    // A horde is named after the quest line of its level, so the state must have a level.
    return Language::GetQuestNameKey(Present(rules.Quests->GetQuestLineConfiguration(*cell.LevelId)).Id);
}

void LoadEnemyFigure(engine::Component& owner, const std::string& enemyId, engine::Object& holder, Vector2 offset,
                     float scale, std::vector<TaskTag> tags) {
    const auto place = [holder = engine::Handle(holder), offset, scale](const BundledEnemyData::Figure& art) {
        // The holder may be gone when the figure arrives, or there may be no art; then nothing is
        // placed.
        if (!holder || !art) return;
        engine::Object& figure = art->Instantiate(holder.Get());
        figure.GetInDescendants<engine::Image>()->SetPreserveAspect(true);
        figure.Transform().SetAnchoredPosition(offset);
        figure.Transform().SetLocalScale({scale, scale, 1});
    };
    BehaviourExtension::StartTask(owner, BundledEnemyData::LoadOrGetFromCache(enemyId, place), std::move(tags));
}

void HexCell::ShowAsBlocked(bool blocked, bool animated, float delay, const engine::Transform* origin) {
    engine::Object& sign = Part("Block");
    sign.SetActive(blocked);
    if (!blocked || !animated) return;
    // The origin is converted to the cell's own space, where the flight ends at zero. Without an
    // origin the sign grows on the spot.
    const Vector3 start = origin ? Transform().ToLocal(origin->Position()) : Vector3{};
    BehaviourExtension::StartTask(*this, FlyBlockSign(engine::Handle(sign), start, delay), {_motionTag});
}

void HexCell::UpdatePlayers(Vector2 position) {
    const auto& players = _config->Players;
    // Above whoever stands here; else clear of the names in the row above.
    Part("Respawn").Transform().SetAnchoredPosition({0, players.empty() ? 60.0f : 190.0f});
    if (players.empty()) return;
    // The first player gets the full marker below; the others are taken from the back. Of ten
    // players, places 1 to 9 fall to indexes 9 down to 1, so place 8 bears the plus and place 9 is
    // hidden.
    for (size_t place = 1; place < players.size(); place++) {
        HexMapPlayer& small = *players[players.size() - place];
        small.ShowFullVersion(false, static_cast<int32_t>(place), SmallPlayersLimit);
        small.Owner().SetParent(&Part("SmallPlayers"));
        small.Owner().SetAsLastSibling();
    }
    _config->View->PutInPlayersLayer(*players.front(), position);
    players.front()->ShowFullVersion(true);
}

// ---- in a dialog ----

void HexCellInvestigation::Init(const PooledHexCellItemConfig& config, const HexCellState& cellState) {
    // Only the base Init runs, so ground, blocked sign, players and highlight are not set here.
    HexCell::Init(config);
    if (cellState.HasAliveEnemy()) {
        Label("Name").SetKey(
            cellState.HasTitan()
                ? Language::GetEnemyNameKey(*cellState.EnemyId)
                : HordeNameKey(*config.View->Screen().Manager().Configurations().LogicConfiguration(), cellState));
    } else {
        // Without a living enemy the hex is taken to hold a chest, so the caller must not pass an
        // empty one.
        Label("Name").SetKey(cellState.HasRelicChest ? "hexmap.relic_chest" : "hexmap.treasure_chest");
        // Init may have lit the frame for a chest in investigation mode; the entry shows the chest
        // without it.
        HighLightForInvestigation(false);
    }
    _hexagon->SetEnabled(false);
    _config = nullptr;  // the map may be made anew under the dialog
}

}  // namespace morvik
