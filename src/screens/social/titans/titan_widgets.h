#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "ui/presentation/client_data/client_data_types.h"
#include "ui/toolkit/layout/composite_view.h"

// What the titan's screens, its card and its marker on the map have in common.

namespace morvik {

class AllianceConfiguration;
class BattleClientConfiguration;
class IAllianceMemberNameProvider;
class TitanState;

// Base of all that shows a titan. Each method takes the path of a part that is built on the template it names.
class TitanView : public CompositeView {
public:
    static constexpr int64_t ArmorRepairedTextVisibleDuration = 300;
    enum class ArmorRepair { None, Pending, Done };
    static ArmorRepair ArmorRepairOf(const TitanState& titan, int64_t now);

    // In the place of whatever the holder had.
    static void PlaceTitan(engine::Object& holder, const TemplateRef& art, const BattleClientConfiguration& looks,
                           const std::string& enemyId);
    static std::string ExclusiveItemOf(const TitanState& titan, const AllianceConfiguration& config);  // or empty

protected:
    void ShowBars(const std::string& path, const TitanState& titan);  // "templates/titans/bars"
    void ShowStars(const std::string& path, int32_t stars);           // "templates/titans/stars"
    void ShowStarsInTwoRows(const std::string& path, const std::string& extraPath, int32_t stars);
    bool ShowArmorRepair(const std::string& path, const TitanState& titan, int64_t now);  // "templates/titans/repair"
    void ShowOutcome(const std::string& path, const TitanState& titan);                   // a label
    void ShowCountdown(const std::string& path, int64_t seconds);                         // a label

    COMPONENT(TitanView, CompositeView)
};

class TitanTopDamageSimpleEntry : public CompositeView {
public:
    void Init(const std::string& playerName, int32_t dmgDone, int32_t rank, bool lengthLimited);
    void SetEmpty();

    COMPONENT(TitanTopDamageSimpleEntry, CompositeView)
};

// The hardest hitters, and a way to all of them: "templates/titans/top_preview".
class TitanTopDamagePreviewList : public CompositeView {
public:
    void UpdateList(const TitanState& titan, IAllianceMemberNameProvider& names,
                    std::function<void(const std::string& titanId)> onClickGetTopDamageList, bool lengthLimited);

private:
    int32_t _updates = 0;  // a name may come after the next one

    COMPONENT(TitanTopDamagePreviewList, CompositeView)
};

void RegisterTitanTypes();

}  // namespace morvik
