#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/json/model.h"
#include "rules/state/game_timer.h"

namespace morvik {

class GameProgress;
class GenericEventDefinition;
class ProductDefinition;
class RotationElement;

// A place in the shop that shows one product at a time.
class IProductRotationState {
public:
    virtual ~IProductRotationState() = default;

    virtual const ProductDefinition* CurrentProduct() const = 0;  // or none
    virtual const IGameTimer& Timer() const = 0;                  // ask anew: it is not always the same one
    virtual bool Limited() const { return true; }
    virtual std::optional<std::string> FeaturedEntityId() const { return std::nullopt; }
    virtual bool IsFeaturedHero() const { return false; }

    int32_t ItemsInStock() const { return CurrentLimit; }
    bool SoldOut() const { return Limited() && CurrentLimit <= 0; }
    bool NewProductUnseen() const { return !NewProductSeen && Timer().Ticking(); }

    void MarkAsSeen() { NewProductSeen = true; }
    virtual void OnProductSold(const std::string& productId) = 0;

    bool NewProductSeen = true;
    int32_t CurrentLimit = 0;

    POLYMORPHIC_MODEL(IProductRotationState)
};

// Goes round a configured list, each element for its own time, from when the player began. The slot of the featured
// summon gives way to the summon of a running event.
class ProductRotationState : public IProductRotationState {
public:
    void Init(GameProgress& progress, const std::vector<RotationElement>& rotation, bool firstTime,
              bool featuredLottery);
    void CatchUp();

    int32_t Index = 0;

    const ProductDefinition* CurrentProduct() const override;
    const IGameTimer& Timer() const override { return HasAssociatedEvent() ? _eventTimer : _rotationTimer; }
    bool Limited() const override;
    std::optional<std::string> FeaturedEntityId() const override;
    bool IsFeaturedHero() const override;
    void OnProductSold(const std::string& productId) override;

    bool HasAssociatedEvent() const { return _associatedEvent && !_associatedEvent->empty(); }
    bool HasRotation() const;
    const RotationElement& CurrentRotationElement() const;  // these two fail without a rotation
    const std::string& CurrentProductId() const;
    int64_t EndOfProduct(const std::string& productId) const;  // 0 when neither the rotation nor the event has it now

private:
    const ProductDefinition* ProductOfEvent() const;  // none, too, when new rules have taken it out
    const GenericEventDefinition* FindEventWithSummon() const;
    void FollowEvent();
    void Advance();
    void Reset(GameTimer& timer);
    void ForgetPastEvents();

    GameProgress* _gameProgress = nullptr;
    const std::vector<RotationElement>* _rotation = nullptr;
    int64_t _fullRotationDuration = 0;
    bool _featuredLottery = false;

    GameTimer _rotationTimer;
    GameTimer _eventTimer;
    std::optional<std::string> _associatedEvent;

    POLYMORPHIC_MODEL(ProductRotationState, IProductRotationState)
};

}  // namespace morvik
