#include "rules/shop/paid/purchase_payload.h"

#include <span>

#include "core/support/logging.h"
#include "rules/common/glh.h"
#include "rules/missions/season/challenge_season_state.h"
#include "rules/shop/catalogue/shop_configuration.h"
#include "rules/shop/paid/piggy_bank_state.h"
#include "rules/shop/shop_logic.h"
#include "rules/shop/shop_operations.h"
#include "rules/state/game_progress.h"

namespace morvik {

MODEL_MEMBERS(PurchasePayload) = {
    MEMBER(ProductId),
    MEMBER(_userSelectedContentIndex, Optional),
    MEMBER(ContentId, Optional),
    MEMBER(Contents, JsonKey("stashContents"), Optional, IgnoreInHash),
};

namespace {

// The purchase is paid: a choice that no longer exists gets the first entry.
EntityIdWithAmount SelectedEntry(const ShopConfiguration& shop, const OfferProductDefinition& product, int32_t index) {
    GLH::AssertWithContext(
        index >= 0,
        "Products with UserSelectableContentId should always specify userSelectedContentIndex in the payload");
    const std::vector<EntityIdWithAmount>& choices = shop.GetCustomContents(*product.UserSelectableContentId);
    GLH::AssertWithContext(!choices.empty(),
                           "Products with UserSelectableContentId should reference a non-empty list of items");
    if (index < std::ssize(choices)) return At(choices, index);
    const OutOfRangeException error("The userSelectedContentIndex '" + std::to_string(index) + "' for product '" +
                                    product.Id + "' is too high. The product only contains '" +
                                    std::to_string(choices.size()) + "' userSelectableContents");
    Logging::LogException(error.Message(), error);
    return choices.front();
}

// Some products are more than their contents. Their note begins with what they are, under their own id: a pass with its
// length, a stash with its size.
std::vector<EntityIdWithAmount> NoteOf(const ProductDefinition& product, EntityType kind, int32_t amount,
                                       std::span<const EntityIdWithAmount> contents) {
    std::vector<EntityIdWithAmount> note = {{kind, product.Id, amount}};
    note.insert(note.end(), contents.begin(), contents.end());
    return note;
}

// Without what its note says; none when the contents are all that it is.
std::shared_ptr<ProductDefinition> OrderedProduct(const std::string& id, std::span<const EntityIdWithAmount> note) {
    std::shared_ptr<ProductDefinition> product;
    if (note.empty() || note.front().Id != id) return product;
    switch (note.front().Type) {
        case EntityType::VipPass: product = std::make_shared<VipPackageOfferProductDefinition>(); break;
        case EntityType::SeasonPass: product = std::make_shared<SeasonPassProductDefinition>(); break;
        default: product = std::make_shared<PiggyBankStashProductDefinition>();
    }
    product->Id = id;
    return product;
}

}  // namespace

// The contents are those that the player sees, whatever the operation says, and whatever the product gives by the time
// it is paid.
void ShopLogic::AddPendingPurchaseProductPayload(const AddPendingPurchasePayloadOperation& operation) {
    PurchasePayload payload = operation.Payload;
    const ProductDefinition& product = _config->GetProduct(payload.ProductId);
    payload.ContentId = GetActiveOfferProductContentId(payload.ProductId);
    payload.Contents.reset();
    if (const auto* stash = product.TryAs<PiggyBankStashProductDefinition>()) {
        payload.Contents =
            NoteOf(product, EntityType::Item, stash->StashSize, PiggyBankState->OrderStashContents(stash->StashSize));
    } else if (const auto* vip = product.TryAs<VipPackageOfferProductDefinition>()) {
        payload.Contents = NoteOf(product, EntityType::VipPass, vip->Duration, vip->InstantContents);
    } else if (product.ProductType() == ProductType::SeasonPass) {
        payload.Contents =
            NoteOf(product, EntityType::SeasonPass, 1,
                   _gameProgress->ChallengeSeason->GetAllContentsForCurrentSeasonPass(*_config, product.Id));
    } else if (const auto* gems = product.TryAs<GoldProductDefinition>()) {
        payload.Contents = Entities{{EntityType::Gold, std::nullopt, gems->Gold}};
    } else if (const auto* offer = product.TryAs<OfferProductDefinition>()) {
        payload.Contents = ContentsOf(*offer, payload);
    }
    _pendingPayloads.SetItem(operation.Payload.ProductId, std::move(payload));
}

// On other servers a payment brings what the product is by then, whatever is noted here.
bool ShopLogic::IsOrdered(std::string_view productId) const {
    const PurchasePayload* order = _pendingPayloads.TryGetValue(productId);
    return order && order->Contents && _gameProgress->Config->HouseRules;
}

// The payload itself stays until the next order: only that of an offer leaves the state, and its hash, when it is paid.
std::optional<ShopLogic::Entities> ShopLogic::TakeOrder(const std::string& productId) {
    if (!IsOrdered(productId)) return std::nullopt;
    return std::exchange(_pendingPayloads.Item(productId).Contents, std::nullopt);
}

// New rules came between the order and the payment, by which the store no longer sells it.
void ShopLogic::DeliverOrder(const PurchaseProductOperation& purchase) {
    GLH::AssertNotNull(purchase.TransactionId);
    GLH::Assert(Transactions.Add(*purchase.TransactionId));
    const std::string& id = purchase.ProductId;
    std::optional<PurchasePayload> payload;
    if (const auto product = OrderedProduct(id, *_pendingPayloads.Item(id).Contents)) {
        DeliverProduct(purchase.TransactionId, *product, payload);
    } else {
        DeliverPackage(id, *TakeOrder(id), std::nullopt);
    }
}

// Without a note, as in a gift, the player gets what the stash holds now.
ShopLogic::Entities ShopLogic::ClaimStash(const PiggyBankStashProductDefinition& product) {
    std::optional<Entities> ordered = TakeOrder(product.Id);
    if (!ordered) return PiggyBankState->ClaimStashContents(product.StashSize);
    std::erase_if(*ordered, [&](const EntityIdWithAmount& entity) { return entity.Id == product.Id; });
    PiggyBankState->RemoveOrderedBags();
    DonateEntities(*ordered);
    return *ordered;
}

ShopLogic::Entities ShopLogic::GetPayloadContentsAndDispose(const OfferProductDefinition& product,
                                                            std::optional<PurchasePayload>& payload) {
    const PurchasePayload* stored = _pendingPayloads.TryGetValue(product.Id);
    const bool isOrdered = IsOrdered(product.Id);
    payload = stored
                  ? *stored
                  : PurchasePayload::ForPayloadErrorFallback(product.Id, 0, GetActiveOfferProductContentId(product.Id));
    _pendingPayloads.Remove(product.Id);
    return isOrdered ? *payload->Contents : ContentsOf(product, *payload);
}

ShopLogic::Entities ShopLogic::ContentsOf(const OfferProductDefinition& product, const PurchasePayload& payload) const {
    Entities contents = product.Contents;
    if (const auto custom = GLH::Lookup(_config->CustomOfferContents, payload.ContentId.value_or(""))) {
        contents.insert(contents.end(), custom->Contents.begin(), custom->Contents.end());
    }
    if (!IsNullOrEmpty(product.UserSelectableContentId)) {
        contents.push_back(SelectedEntry(*_config, product, payload.UserSelectedContentIndex()));
    }
    return contents;
}

}  // namespace morvik
