/*
 * Plays the board's side of a match: special tiles go off in chain order, then the combo text and
 * sounds follow. Each special tile is hidden and replaced by pooled effects, chosen by its type
 * and tinted by its element. Hiding leaves the tile in the grid with its element and position,
 * which the effects still read. The count of exploded bombs is carried from round to round of a
 * turn, so that the text can tell whether the blasts have grown.
 */
#include <algorithm>

#include "rules/battle/configuration/battle_configuration.h"
#include "screens/battle/battle_activity.h"
#include "screens/battle/battle_view_controller.h"
#include "screens/battle/board/grid_element.h"
#include "screens/battle/hud/battle_widgets.h"
#include "screens/battle/view/battler_views.h"
#include "ui/toolkit/audio/zor_audio.h"
#include "ui/toolkit/audio/zor_audio_assets.h"

namespace morvik {

// Everything but the gradient keeps its default; callers add the source, target or cells that
// their effect needs.
BattleViewController::Properties BattleViewController::Tinted(std::string gradient) {
    return {.TintGradient = std::move(gradient)};
}

// Sets the special tiles off, link by link of their chain. The plain ones stay for the volley that follows.
Routine BattleViewController::MatchElements(std::vector<Combo> combos, int32_t currentMatchRound,
                                            int32_t currentMatchCombo, int32_t currentBlastCombo,
                                            int32_t extraElementalDamagePerMil) {
    // Ends a pulsing hint; the frame yielded below gives it a chance to set its tiles back to
    // normal size and grey.
    _stopNextMoveHintRoutine = true;
    if (currentMatchRound == 1) _previousCurrentTurnBombsExploded = 0;
    // Later rounds of the same turn, and rounds set off by an item, do not count as a move of the
    // player and leave a titan's stun alone.
    if (currentMatchRound == 1 && !_itemIsAtWork) {
        _battleCounters->OnPlayerMove();
        for (const Handle<Enemy>& enemy : _enemies) {
            if (TitanEnemy* titan = enemy->Get<TitanEnemy>()) titan->Stun(false);
        }
    }
    co_yield NextFrame{};

    // The combos were taken by value, so the routine can sort them and keep them across its waits.
    // The stable sort keeps the given order within one link.
    std::stable_sort(combos.begin(), combos.end(),
                     [](const Combo& a, const Combo& b) { return a.ChainIndex < b.ChainIndex; });
    bool showExtra = false;
    int32_t chain = 0;
    for (const Combo& combo : combos) {
        if (combo.ChainIndex > chain)
            co_yield WaitForUnscaledSeconds(0.5f * (combo.ChainIndex - std::exchange(chain, combo.ChainIndex)));

        std::vector<ElementType> colourBombs;  // one of each colour is shown
        for (const Position cell : combo.Positions) {
            GridElement& tile = Present(GetTile(cell));
            tile.ThawIfFrozen();
            // Stands before the skip below, so a tile that is not played still counts towards the
            // extra damage text.
            showExtra |= tile.Element == _activity->OpposingEventElementType();
            if (tile.Special == SpecialElementType::Match5) {
                // One such tile already sends bolts to the others of its colour, so a second one
                // in the same combo would repeat them. The list starts afresh with each combo.
                if (std::find(colourBombs.begin(), colourBombs.end(), tile.Element) != colourBombs.end()) continue;
                colourBombs.push_back(tile.Element);
            }
            PlaySpecialTile(tile);
        }
    }
    ShowComboText(currentMatchCombo, currentBlastCombo, extraElementalDamagePerMil,
                  showExtra && extraElementalDamagePerMil > 0);

    ZorAudio::PlaySound(Sounds().ShieldsMatch);
    const auto variations = static_cast<int32_t>(ZorAudio::GetAllVariationsOfGroup(Sounds().ShieldsCombo).size());
    // Variations are named by number from 1. With five of them a combo of 7 plays "5"; the inner
    // max keeps the clamp's upper bound from falling below 1 when the group is empty.
    ZorAudio::PlaySound(Sounds().ShieldsCombo, 0, {}, {},
                        std::to_string(std::clamp(currentMatchCombo, 1, std::max(variations, 1))));
}

void BattleViewController::ShowComboText(int32_t matchCombo, int32_t blastCombo, int32_t extraDamagePerMil,
                                         bool showExtra) {
    // A lone match without extra damage gets no text. Leaving here, or at the check below, also
    // leaves the remembered blast count as it was.
    if (matchCombo <= 1 && blastCombo <= 1 && !showExtra) return;
    const BattleConfiguration& battle = _activity->Logic().BattleConfig();
    const int32_t increment = battle.GetWeaponBaseDamageMultiplierIncrementPerMil(matchCombo, blastCombo);
    if (increment <= 0 && extraDamagePerMil <= 0) return;

    // Stores the new count and compares the old one with it: 2 after 1 has grown, 2 after 2 has
    // not, so the same blasts are not announced again in a later round.
    const bool blastsHaveGrown = std::exchange(_previousCurrentTurnBombsExploded, blastCombo) < blastCombo;
    const bool isBombCombo =
        battle.WeaponBaseDamageMultiplierIncrementPerBlastComboPerMil >= 1 && blastCombo >= 2 && blastsHaveGrown;
    _comboText->Owner().SetActive(true);
    _comboText->SetCombo(matchCombo, increment, extraDamagePerMil, showExtra, isBombCombo);
}

// Plain tiles, bombs and thawed ones fall to the default and stay visible.
void BattleViewController::PlaySpecialTile(GridElement& tile) {
    switch (tile.Special) {
        case SpecialElementType::Match4Horizontal:
            return PlayMatchAnimation(tile, Animations().Match4HorizontalShock, 0);
        case SpecialElementType::Match4Vertical: return PlayMatchAnimation(tile, Animations().Match4VerticalShock, 0);
        case SpecialElementType::TargetPracticeColumn:
            return PlayMatchAnimation(tile, Animations().TargetPracticeVerticalShock, 0);
        case SpecialElementType::TargetPracticeMatch5:
            return PlayMatchAnimation(tile, Animations().TargetPracticeVerticalShock, 1);
        case SpecialElementType::Match4Square: return PlayMatch4Animation(tile);
        case SpecialElementType::Match5: return PlayMatch5Animation(tile);
        case SpecialElementType::EventSpecial: return PlayCustomMatchAnimationIfNeeded(tile);
        default: return;
    }
}

// A shock along a line.
void BattleViewController::PlayMatchAnimation(GridElement& tile, const EffectRef& effect, int32_t columnsAround) {
    tile.Hide();
    ZorAudio::PlaySound(Sounds().Match4Trigger);
    Properties properties = Tinted(tile.Element);
    properties.Source = &tile;
    properties.MatchProperties = {tile.Position};
    const auto [column, row] = tile.Position;
    // The range is cut at the board's edges: one column around column 0 gives 0 and 1, around
    // column 3 it gives 2 to 4. An empty cell starts no shock.
    for (int32_t x = std::max(column - columnsAround, 0);
         x <= std::min(column + columnsAround, BattleLogic::Columns - 1); x++) {
        if (GridElement* start = GetElementAt(x, row))
            PlayAnimationFromPoolByRequest(effect, properties, &start->Anchor());
    }
}

// A burst, with a flame towards each diagonal neighbour.
void BattleViewController::PlayMatch4Animation(GridElement& tile) {
    struct Flame {
        float Angle;
        Position Towards;
    };
    // Angles run counterclockwise from straight up, with Y growing upwards: 45 points to the upper
    // left, 225 to the lower right.
    constexpr Flame Flames[] = {{135, {-1, -1}}, {225, {1, -1}}, {45, {-1, 1}}, {315, {1, 1}}};

    tile.Hide();
    ZorAudio::PlaySound(Sounds().Match4SquareTrigger);
    Properties properties = Tinted(tile.Element);
    properties.MatchProperties = {tile.Position};
    PlayAnimationFromPoolByRequest(Animations().Match4Smoke, properties, &tile.Anchor());
    for (const auto& [angle, towards] : Flames) {
        const int32_t x = tile.Position.X + towards.X, y = tile.Position.Y + towards.Y;
        // Drops flames that would leave the board; a tile at {0, 0} keeps just the one towards {1,
        // 1}. Whether the neighbouring cell holds a tile does not matter.
        if (x < 0 || x >= BattleLogic::Columns || y < 0 || y >= BattleLogic::Rows) continue;
        PlayAnimationFromPool(Animations().Match4Flame, properties, *_animationLayer, &tile.Anchor(), angle);
    }
}

// A bolt to every tile of its colour.
void BattleViewController::PlayMatch5Animation(GridElement& tile) {
    // Each effect is anchored at the exploding tile; a bolt differs from the shock by having a
    // target.
    const auto play = [&](const EffectRef& effect, GridElement* target) {
        Properties properties = Tinted(tile.Element);
        properties.Source = &tile;
        properties.Target = target;
        PlayAnimationFromPoolByRequest(effect, properties, &tile.Anchor());
    };
    tile.Hide();
    ZorAudio::PlaySound(Sounds().Match5Trigger);
    play(Animations().Match5Shock, nullptr);
    for (int32_t x = 0; x < BattleLogic::Columns; x++) {
        for (int32_t y = 0; y < BattleLogic::Rows; y++) {
            GridElement* other = GetElementAt(x, y);
            // Compares the element alone, so special tiles of the same colour are hit as well.
            if (other && other != &tile && other->Element == tile.Element) play(Animations().Match5Lighting, other);
        }
    }
}

void BattleViewController::PlayCustomMatchAnimationIfNeeded(GridElement& comboElement) {
    for (const auto& [type, look] : _levelPropertyDatas) {
        // The tile is hidden only when a level property brings an animation; otherwise it stays in
        // view. With several such properties each plays, and hiding again is harmless.
        if (!look->MatchAnimation) continue;
        ZorAudio::PlaySound(look->CustomMatchAudio);
        Properties properties = Tinted(comboElement.Element);
        properties.Source = &comboElement;
        properties.IsSpecialAnimation = true;
        PlayAnimationFromPoolByRequest(look->MatchAnimation, properties, &comboElement.Anchor());
        comboElement.Hide();
    }
}

}  // namespace morvik
