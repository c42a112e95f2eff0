/*
 * Declares the dialogs that confirm a finished purchase, each reporting its own tracking id. Three
 * of them get their content from the caller through a Configure method and keep handles to the
 * scene objects that display it. The last takes no content and does its work when it is enabled.
 */
#pragma once

#include <string>
#include <vector>

#include "core/support/event.h"
#include "rules/common/text_key.h"
#include "ui/presentation/client_data/client_data_types.h"
#include "ui/stack/dialogs/abstract_dialog.h"

namespace morvik {

namespace engine {
class Image;
}

class HeroDefinition;
class StyledText;

// What is shown when something has been bought.

class CapIncreasedDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "CapIncreased"; }
    void ConfigureContent(int32_t previousValue, int32_t currentValue, SpriteRef productSprite,
                          const TextKey& itemTitle);

private:
    engine::Handle<engine::Image> _image;
    engine::Handle<StyledText> _previousValue, _currentValue, _itemTitle;

    COMPONENT(CapIncreasedDialog, AbstractDialog)
};

// Gems, or a battle item.
class PurchaseCompletedDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "PurchaseCompleted"; }
    void ConfigureContent(int32_t gems);
    // The counterpart of ConfigureContent for an item: it needs an id as well as an amount, where
    // gems need just the number.
    void ConfigureAsBattleItem(const std::string& itemId, int32_t amount);

    engine::Transform& GemIcon() const;
    StyledText& AmountLabel() const;

protected:
    void OnCreated() override;

private:
    engine::Handle<StyledText> _amount;
    engine::Handle<engine::Image> _itemIcon;

    COMPONENT(PurchaseCompletedDialog, AbstractDialog)
};

class CollectHeroesDialog : public AbstractDialog {
public:
    std::string TrackingId() const override { return "CollectHeroes"; }
    void ConfigureContent(const std::vector<HeroDefinition>& heroes);

private:
    TemplateRef _portrait;
    engine::Handle<engine::Object> _heroesParent;

    COMPONENT(CollectHeroesDialog, AbstractDialog)
};

class ExtraBuildersPurchasedDialog : public AbstractDialog {
public:
    // The id does not follow the class name, so whatever looks this dialog up by its tracking id
    // has to use this string.
    std::string TrackingId() const override { return "SubscriptionActivated"; }

protected:
    void OnEnabled() override;

    COMPONENT(ExtraBuildersPurchasedDialog, AbstractDialog)
};

}  // namespace morvik
