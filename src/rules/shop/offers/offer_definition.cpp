/*
 * Lists the members by which offers, their products and their schedule entries are read and
 * written as models, and registers the concrete offer classes in the family of OfferDefinition. A
 * new offer class needs both its own member list and an Add in AddOfferDefinitions.
 */
#include "rules/shop/offers/offer_definition.h"

namespace morvik {

MODEL_MEMBERS(ProductIdWithAmount) = {MEMBER(Id), MEMBER(PurchaseLimit), MEMBER(UnlockInterval, Optional)};

MODEL_MEMBERS(OfferDefinition) = {
    TYPE_TAG(OfferType),
    MEMBER(Id),
    MEMBER(Products),
    MEMBER(BonusProduct, Optional),
    MEMBER(ProductIntervalSeconds, Optional),
    MEMBER(Disabled, Optional),
};
// Empty because the class adds nothing of its own; Id, Products and the rest are listed with its
// base.
MODEL_MEMBERS(SpecialDayOfferDefinition) = {};
MODEL_MEMBERS(CalendarOfferDefinition) = {MEMBER(AssociatedEvent)};
MODEL_MEMBERS(SpecialSummonOfferDefinition) = {};
MODEL_MEMBERS(SpecialSummonSecondOfferDefinition) = {};
MODEL_MEMBERS(AutomaticallyRecurringOfferDefinition) = {};
MODEL_MEMBERS(AutomaticallyRecurringCheapOfferDefinition) = {};
// MinRegisteredTime defaults to 0, which the start check takes as no lower bound.
MODEL_MEMBERS(PlayerProgressOfferDefinition) = {
    MEMBER(ExtraRequirement, Optional),
    MEMBER(PlayerLevelToTrigger),
    MEMBER(TimeToTrigger),
    MEMBER(Duration),
    MEMBER(MinRegisteredTime, Optional),
    MEMBER(OfferGroup, Optional),
    MEMBER(AllowMultiplePurchasesPerGroup, Optional),
};
// An empty ProvinceUnlockedToTrigger drops the map condition when the start is checked.
MODEL_MEMBERS(LevelProgressOfferDefinition) = {
    MEMBER(Duration),
    MEMBER(ProvinceUnlockedToTrigger),
    MEMBER(ProvinceLevelUnlockedToTrigger),
    MEMBER(MinRegisteredTime, Optional),
};

MODEL_MEMBERS(ScheduledOfferEntry) = {
    MEMBER(Id), MEMBER(_startTime), MEMBER(_endTime), MEMBER(CustomContent, Optional), MEMBER(Skipped, Optional),
};
MODEL_MEMBERS(ForcedOfferEntry) = {MEMBER(Id), MEMBER(CustomContent, Optional)};
MODEL_MEMBERS(OfferContentDefinition) = {MEMBER(Id), MEMBER(Contents)};

void AddOfferDefinitions() {
    // Each value of OfferType has its class here.
    ModelFamilyOf<OfferDefinition>()
        .Add<SpecialDayOfferDefinition>()
        .Add<CalendarOfferDefinition>()
        .Add<SpecialSummonOfferDefinition>()
        .Add<AutomaticallyRecurringOfferDefinition>()
        .Add<AutomaticallyRecurringCheapOfferDefinition>()
        .Add<PlayerProgressOfferDefinition>()
        .Add<LevelProgressOfferDefinition>()
        .Add<SpecialSummonSecondOfferDefinition>();
}

}  // namespace morvik
