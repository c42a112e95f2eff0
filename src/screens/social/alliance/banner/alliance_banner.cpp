/*
 * Paints an alliance's banner out of two cloth images and a symbol. Each change of flag or colour
 * ends in UpdateMirroring, which compares the two cloth colours and decides between one whole
 * cloth and two halves. The colours have no fields of their own: they are read back from the
 * images.
 */
#include "screens/social/alliance/banner/alliance_banner.h"

#include "engine/drawing/image.h"
#include "engine/scene/field_types.h"
#include "engine/scene/object.h"
#include "rules/social/alliance/alliance_summary.h"
#include "screens/social/alliance/banner/alliance_client_configuration.h"

namespace morvik {

COMPONENT_FIELDS(AllianceBanner) = {FIELD(_bannerShape), FIELD(_bannerShapeMirror), FIELD(_bannerSymbol),
                                    FIELD(_normalFlags), FIELD(_mirroredFlags)};

namespace {

// Compares squared distances: 1e-10 stands for a distance of 0.00001, far below one step of an
// 8-bit channel, 1 / 255 or about 0.004.
bool IsSameDye(Color x, Color y) {
    const float r = x.r - y.r, g = x.g - y.g, b = x.b - y.b, a = x.a - y.a;
    return r * r + g * g + b * b + a * a < 1e-10f;
}

}  // namespace

void AllianceBanner::Initialize(const AllianceSummary& alliance) {
    const AllianceClientConfiguration& art = AllianceClientConfiguration::Get();
    Initialize(art.GetAllianceFlag(alliance.FlagId), art.GetAllianceSymbol(alliance.SymbolId),
               art.GetAllianceColor(alliance.ColorPrimaryIndex), art.GetAllianceColor(alliance.ColorSecondaryIndex));
}

void AllianceBanner::Initialize(SpriteRef flag, SpriteRef symbol, Color leftColor, Color rightColor) {
    ChangeFlag(std::move(flag));
    ChangeColor(true, leftColor);
    ChangeColor(false, rightColor);
    ChangeSymbol(std::move(symbol));
}

void AllianceBanner::ChangeColor(bool left, Color color) {
    (left ? _bannerShape : _bannerShapeMirror)->SetColor(color);
    UpdateMirroring();
}

void AllianceBanner::ChangeFlag(SpriteRef flag) {
    _currentFlag = std::move(flag);
    UpdateMirroring();
}

void AllianceBanner::ChangeSymbol(SpriteRef symbol) { _bannerSymbol->SetSprite(std::move(symbol)); }

void AllianceBanner::UpdateMirroring() {
    const auto show = [this](const SpriteRef& cloth) {
        _bannerShape->SetSprite(cloth);
        _bannerShapeMirror->SetSprite(cloth);
    };
    const bool split = !IsSameDye(_bannerShape->Color(), _bannerShapeMirror->Color());
    // With equal colours the mirror image is hidden and the first one carries the whole flag.
    _bannerShapeMirror->Owner().SetActive(split);
    if (!split) return show(_currentFlag);
    // The two lists run in parallel: the flag found at i in one has its half at i in the other,
    // and `at` throws if that list is shorter.
    for (size_t i = 0; i < _normalFlags.size(); i++) {
        if (_normalFlags[i] == _currentFlag) show(_mirroredFlags.at(i));
    }
}

}  // namespace morvik
