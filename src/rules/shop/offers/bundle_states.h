#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/shop/offers/product_rotation_state.h"

namespace morvik {

class WeeklyRotationConfiguration;
enum class ProductRotationSlot : int32_t;

// A slot that sells one bundle from a limited stock. The bundle stays when its time is up, until the next one comes.
class BundleState : public IProductRotationState {
public:
    void Init(GameProgress& progress);

    const std::string& CurrentProductId() const { return _currentProductId; }  // "" before the first
    const ProductDefinition* CurrentProduct() const override;
    const IGameTimer& Timer() const override { return _timer; }
    void OnProductSold(const std::string& productId) override;

protected:
    void PutOnSale(const std::string& productId, int32_t stock);

    GameProgress* _gameProgress = nullptr;
    GameTimer _timer;

private:
    std::string _currentProductId;

    POLYMORPHIC_MODEL(BundleState, IProductRotationState)
};

// Battle items and emblems: the same for all players, by the days of the week.
class WeeklyProductRotationState : public BundleState {
public:
    void Init(GameProgress& progress, const WeeklyRotationConfiguration& scheduleConfig, ProductRotationSlot slot);
    void CatchUp();

private:
    ProductRotationSlot _rotationSlot{};
    const std::vector<RotationElement>* _rotation = nullptr;
    const WeeklyRotationConfiguration* _scheduleConfig = nullptr;

    POLYMORPHIC_MODEL(WeeklyProductRotationState, BundleState)
};

// Comes back at a fixed period.
class WarBundleState : public BundleState {
public:
    void CatchUp();

    POLYMORPHIC_MODEL(WarBundleState, BundleState)
};

// Runs with the challenge event that started it.
class EventBundleProductState : public BundleState {
public:
    void ActivateOffer(const GenericEventDefinition& event);  // nothing while another event's bundle is on sale
    void OnProductSold(const std::string& productId) override;

    POLYMORPHIC_MODEL(EventBundleProductState, BundleState)
};

}  // namespace morvik
