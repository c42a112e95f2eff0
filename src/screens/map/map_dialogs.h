#pragma once

#include <vector>

#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

class EntityIdWithAmount;
class StyledText;

// What the chest of a province holds, while it cannot be opened yet.
class ProvinceRewardsPreviewDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "ProvinceRewardsPreviewDialog"; }
    void ConfigureContents(const std::vector<EntityIdWithAmount>& rewards);

private:
    engine::Handle<engine::Object> _contents;
    engine::Handle<StyledText> _message;

    COMPONENT(ProvinceRewardsPreviewDialog, AbstractDialog)
};

// Announces the second season.
class Season2BeginDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "Season2Begin"; }

    COMPONENT(Season2BeginDialog, AbstractDialog)
};

}  // namespace morvik
