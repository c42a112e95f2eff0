#pragma once

#include "screens/shop/offers/offer_dialog.h"

namespace morvik {

class ShopItemView;

// One product on a whole page. Its gems and its first things of value have places of their own, and a line tells what
// is best about it.
class ShowcaseOfferDialog : public OfferDialog {
protected:
    using Contents = std::vector<EntityIdWithAmount>;
    struct Places {
        engine::Handle<GridItem> Gold;
        engine::Handle<engine::Image> GoldImage;
        std::vector<engine::Handle<GridItem>> Featured;  // in the order of their use
        engine::Handle<engine::Object> Further;          // the parent of all the rest

        FIELD_STRUCT(Places)
    };

    void ConfigureContent() override;
    virtual void AddDynamicContents(const Contents& contents) = 0;

    // The first `unusedFeatured` places stay empty. Answers what came into the very first one, or none.
    static const EntityIdWithAmount* Fill(const Places& places, const Contents& contents, size_t unusedFeatured = 0);
    void ShowGuarantee(const EntityIdWithAmount* featured, Vector2 position);
    bool ShowHighlight(const Contents& contents, bool epicSummons);  // false when it names nothing of them
    void PlaceDimmerAndButton(float dimmerTop, float buttonHeight);
    void NarrowDimmer(float bottom);

    Places _fixed;
    engine::Handle<StyledText> _extraText;

private:
    engine::Handle<StyledText> _guaranteedText;  // on a plate, its parent

    COMPONENT(ShowcaseOfferDialog, OfferDialog)
};

// With three layouts, by the number of contents.
class LargeOfferDialog : public ShowcaseOfferDialog {
public:
    std::string TrackingId() const override { return "LargeOffer"; }

protected:
    void AddDynamicContents(const Contents& contents) override;

private:
    void Arrange(size_t count);

    Places _dynamic, _perma;
    engine::Handle<engine::Object> _doubleGoldText, _stars, _fixedGlows;
    engine::Handle<StyledText> _disclaimerText;

    COMPONENT(LargeOfferDialog, ShowcaseOfferDialog)
};

// With one.
class LargeOfferDialogNew : public ShowcaseOfferDialog {
public:
    std::string TrackingId() const override { return "LargeOfferNew"; }

protected:
    void AddDynamicContents(const Contents& contents) override;

    COMPONENT(LargeOfferDialogNew, ShowcaseOfferDialog)
};

// What the buyer gets, and the gift for everybody in the alliance.
class LargeFullContentsOfferDialog : public OfferDialog {
public:
    std::string TrackingId() const override { return "LargeFullContentsOffer"; }

protected:
    void ConfigureContent() override;

private:
    void ShowGift(const OfferProductDefinition& product);
    bool ShowGemsApart(const OfferProductDefinition& product);

    engine::Handle<CustomButton> _infoButtonForYou, _infoButtonForAlliance, _customGemButton;
    engine::Handle<StyledText> _customGemText;
    engine::Handle<engine::Object> _yourItemsParent, _allianceItemsParent;

    COMPONENT(LargeFullContentsOfferDialog, OfferDialog)
};

// Its gems beside the shop's pack of half as many.
class DoubleValueOfferDialog : public OfferDialog {
public:
    std::string TrackingId() const override { return "DoubleValueOffer"; }

protected:
    void ConfigureContent() override;

private:
    engine::Handle<ShopItemView> _normalGoldShopItem, _discountedGoldShopItem;

    COMPONENT(DoubleValueOfferDialog, OfferDialog)
};

}  // namespace morvik
