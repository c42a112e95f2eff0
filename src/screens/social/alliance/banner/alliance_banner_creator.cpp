/*
 * Lets the player put together a banner from a symbol, a flag and two colours. The carousels
 * report the focused item and the swatches a tapped colour; both write the choice into `_preview`
 * and pass it to the banner, so the picture and Current() stay in step. `_opening` keeps the
 * banner that the editor was opened with, and returning to it takes the same paths as the player's
 * own choices. Initialize has to come first, as it connects and fills the carousels.
 */
#include "screens/social/alliance/banner/alliance_banner_creator.h"

#include <algorithm>
#include <tuple>

#include "engine/drawing/image.h"
#include "engine/input/scroll_view.h"
#include "engine/scene/field_types.h"
#include "engine/scene/template.h"
#include "screens/social/alliance/banner/alliance_banner.h"
#include "ui/stack/activity_manager.h"
#include "ui/toolkit/widgets/buttons/custom_button.h"

namespace morvik {

COMPONENT_FIELDS(AllianceArtItem) = {FIELD(_image), FIELD(_scaler), FIELD(_emptyObject)};
COMPONENT_FIELDS(AllianceArtCarousel) = {FIELD(_scrollRect), FIELD(_arrowLeft), FIELD(_arrowRight),
                                         FIELD(_itemTemplate)};
COMPONENT_FIELDS(AllianceBannerColor) = {FIELD(_color), FIELD(_selectedFrame), FIELD(_button)};
COMPONENT_FIELDS(AllianceBannerCreator) = {
    FIELD(_symbols),           FIELD(_flags),       FIELD(_banner),         FIELD(_colorLeftPreview),
    FIELD(_colorRightPreview), FIELD(_colorPicker), FIELD(_swatchesParent), FIELD(_swatchTemplate)};

// ---- the carousels ----

void AllianceArtItem::SetConfiguration(const AllianceArtData& art) {
    _image->SetSprite(art.GetImage());
    _emptyObject->SetActive(art.Id == AllianceClientConfiguration::NoSymbolId);
}

// Phase 0 gives a scale of 0.3 and an alpha of 0.5, phase 1 gives 0.6 and 0.9.
void AllianceArtItem::SetPhase(float phase) {
    _scaler->Transform().SetLocalScale(0.3f + 0.3f * phase);
    _image->SetAlpha(0.5f + 0.4f * phase);
}

// Builds a new scroll over a sorted copy of the table. OnFocused has to be set before a focus is
// reported, since calling an empty std::function throws.
void AllianceArtCarousel::Fill(std::vector<AllianceArtData> table) {
    std::ranges::stable_sort(table, AllianceBannerCreator::NameCountLess, &AllianceArtData::Id);
    std::vector<std::pair<std::string, AllianceArtData>> items;
    for (const AllianceArtData& art : table) items.emplace_back(art.Id, art);
    _scroll = std::make_unique<PooledScroll<AllianceArtData, AllianceArtItem>>(items, _itemTemplate->Root(),
                                                                               *_scrollRect, *_scrollRect->Content);
    _scroll->FocusChanged.SubscribeForever([this](int32_t) { OnFocused(_scroll->FocusedConfig().Id); });
    _arrowLeft->OnClick = [this] { Step(-1); };
    _arrowRight->OnClick = [this] { Step(1); };
}

// Reports the focus itself, so that the listener is told even when the item was in focus already.
// Movement is stopped first, as a swing still under way could carry the list past the item.
void AllianceArtCarousel::ScrollTo(const std::string& id) {
    const auto& items = _scroll->Items();
    const auto found = std::ranges::find(items, id, &ScrollListEntry::Name);
    _scrollRect->StopMovement();
    _scroll->ScrollToIndex(found == items.end() ? 0 : static_cast<int32_t>(found - items.begin()));
    OnFocused(_scroll->FocusedConfig().Id);
}

// At either end the step leads outside the list and nothing happens.
void AllianceArtCarousel::Step(int32_t direction) {
    const int32_t index = _scroll->FocusedIndex() + direction;
    if (index >= 0 && index < std::ssize(_scroll->Items())) ScrollTo(_scroll->Items()[index].Name);
}

void AllianceArtCarousel::OnFrame() {
    if (_scroll) _scroll->Update();
}

// ---- colours ----

void AllianceBannerColor::Initialize(Color color, bool selected) {
    _color->SetColor(color);
    SetSelected(selected);
}

void AllianceBannerColor::SetOnClick(std::function<void()> action) { _button->OnClick = std::move(action); }

// Goes on from the swatches that are there already, so opening the picker again adds none. The
// position in `_colors` doubles as colour index, which needs a table whose indices run from 0
// without gaps.
void AllianceBannerCreator::MakeSwatches() {
    const AllianceClientConfiguration& art = AllianceClientConfiguration::Get();
    for (auto index = static_cast<int32_t>(_colors.size()); index < std::ssize(art.ColorsClientData); index++) {
        AllianceBannerColor& swatch = _swatchTemplate->Instantiate<AllianceBannerColor>(_swatchesParent.Get());
        swatch.Initialize(art.GetAllianceColor(index), false);
        _colors.emplace_back(swatch);
    }
}

void AllianceBannerCreator::OpenColorPicker(bool left) {
    MakeSwatches();
    _colorPicker->Owner().SetActive(true);
    ActivityManager::LetPlayerLook();  // a tap beside the colours closes them
    // Both sides share the swatches, so each opening marks the current colour of its side anew and
    // binds the taps to that side.
    for (int32_t index = 0; index < std::ssize(_colors); index++) {
        _colors[index]->SetSelected(index == (left ? _preview.ColorLeftIndex : _preview.ColorRightIndex));
        _colors[index]->SetOnClick([this, left, index] {
            for (const auto& swatch : _colors) swatch->SetSelected(swatch == _colors[index]);
            ChangeColor(left, index);
        });
    }
}

void AllianceBannerCreator::ChangeColor(bool left, int32_t index) {
    const Color color = AllianceClientConfiguration::Get().GetAllianceColor(index);
    (left ? _preview.ColorLeftIndex : _preview.ColorRightIndex) = index;
    (left ? _colorLeftPreview : _colorRightPreview)->Initialize(color, false);
    _banner->ChangeColor(left, color);
}

// ---- the editor ----

void AllianceBannerCreator::Initialize(Choice current) {
    _opening = std::move(current);
    _covered = false;
    _symbols->OnFocused = [this](const std::string& id) {
        _preview.SymbolId = id;
        _banner->ChangeSymbol(AllianceClientConfiguration::Get().GetAllianceSymbol(id));
    };
    _flags->OnFocused = [this](const std::string& id) {
        _preview.FlagId = id;
        _banner->ChangeFlag(AllianceClientConfiguration::Get().GetAllianceFlag(id));
    };
    _symbols->Fill(AllianceClientConfiguration::Get().SymbolsClientData);
    _flags->Fill(AllianceClientConfiguration::Get().FlagsClientData);
    _colorLeftPreview->SetOnClick([this] { OpenColorPicker(true); });
    _colorRightPreview->SetOnClick([this] { OpenColorPicker(false); });
    _colorPicker->OnClick = [this] { _colorPicker->Owner().SetActive(false); };
    ReturnToOpeningChoice();
}

void AllianceBannerCreator::OnEnabled() {
    // Initialize sets OnFocused, so its presence tells that it has run. Before that, ScrollTo
    // would have no scroll to work on.
    if (_symbols->OnFocused && !_covered) ReturnToOpeningChoice();
}

// By another screen, as the shop on the way to the gems that founding costs, and not by another tab.
void AllianceBannerCreator::OnDisabled() { _covered = Owner().Active() && Owner().Parent()->Active(); }

// ScrollTo calls OnFocused, which sets the ids in `_preview`; an id that isn't in the table is
// thereby replaced by that of the first item.
void AllianceBannerCreator::ReturnToOpeningChoice() {
    _symbols->ScrollTo(_opening.SymbolId);
    _flags->ScrollTo(_opening.FlagId);
    ChangeColor(true, _opening.ColorLeftIndex);
    ChangeColor(false, _opening.ColorRightIndex);
    _colorPicker->Owner().SetActive(false);
}

bool AllianceBannerCreator::NameCountLess(std::string_view x, std::string_view y) {
    // By the text before the first number, then by that number: of two, the one with fewer digits is less.
    const auto keyOf = [](std::string_view name) {
        constexpr std::string_view Digits = "0123456789";
        // Without a digit the start becomes the length, where substr gives an empty text; npos
        // would make it throw.
        const size_t start = std::min(name.find_first_of(Digits), name.size());
        // If the digits run to the end, npos minus start is just a very large count, which substr
        // cuts to what is left.
        std::string_view number = name.substr(start, name.find_first_not_of(Digits, start) - start);
        while (number.starts_with('0')) number.remove_prefix(1);
        // symbol2 gives (symbol, 1, 2) and symbol10 gives (symbol, 2, 10), so 1 < 2 decides. The
        // digits are compared as text, so a long number can't overflow. The whole name comes last
        // and separates symbol02 from symbol2.
        return std::tuple(name.substr(0, start), number.size(), number, name);
    };
    return keyOf(x) < keyOf(y);
}

}  // namespace morvik
