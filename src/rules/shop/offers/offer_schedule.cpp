/*
 * Answers questions about offers from the configuration alone, without any player state. Lookups
 * go over the scheduled entries, the forced entries or the offer definitions, and an entry leads
 * to its definition through its Id. The lists returned hold pointers into the configuration, so
 * they are good only while it stays unchanged.
 */
#include "rules/common/glh.h"
#include "rules/shop/catalogue/shop_configuration.h"

// What the configuration alone can tell of its offers.

namespace morvik {

bool ShopConfiguration::IsOfferForced(std::string_view offerId) const {
    return GLH::Any(ForcedOffers, [&](const ForcedOfferEntry& entry) { return entry.Id == offerId; });
}

bool ShopConfiguration::IsOfferActive(std::string_view offerId, int64_t time) const {
    return GLH::Any(ScheduledOffers,
                    [&](const ScheduledOfferEntry& entry) { return entry.IsActive(time) && entry.Id == offerId; });
}

// Keeps the order of the configuration, so of two active entries for one offer StartOffer takes
// the first.
std::vector<const ScheduledOfferEntry*> ShopConfiguration::GetActiveScheduledOffers(int64_t time) const {
    std::vector<const ScheduledOfferEntry*> active;
    for (const ScheduledOfferEntry& entry : ScheduledOffers) {
        if (entry.IsActive(time)) active.push_back(&entry);
    }
    return active;
}

OfferType ShopConfiguration::GetScheduledOfferType(const ScheduledOfferEntry& entry) const {
    return GetOffer(entry.Id).OfferType();
}

// Goes over all definitions, whether or not an entry schedules them, and includes disabled ones.
std::vector<const OfferDefinition*> ShopConfiguration::GetScheduledOffersOfType(OfferType type) const {
    std::vector<const OfferDefinition*> offers;
    for (const auto& offer : Offers.Values()) {
        if (offer->OfferType() == type) offers.push_back(offer.get());
    }
    return offers;
}

std::vector<const PlayerProgressOfferDefinition*> ShopConfiguration::GetStarterOffers() const {
    std::vector<const PlayerProgressOfferDefinition*> starters;
    for (const OfferDefinition* offer : GetScheduledOffersOfType(OfferType::PlayerProgress)) {
        // Cannot be null, as the type is fixed by the class and only this class has
        // PlayerProgress.
        const auto* own = offer->TryAs<PlayerProgressOfferDefinition>();
        if (own->IsStarterOffer() && !own->Disabled) starters.push_back(own);
    }
    return starters;
}

std::vector<const ScheduledOfferEntry*> ShopConfiguration::GetCalendarOffers(std::string_view minorEventId,
                                                                             int64_t firstAllowedStartTime,
                                                                             int64_t lastAllowedEndTime) const {
    std::vector<const ScheduledOfferEntry*> days;
    for (const ScheduledOfferEntry& entry : ScheduledOffers) {
        // An end of 0 means no upper bound, and a negative one lets nothing through. Both bounds
        // apply to the start and are exclusive: with 100 and 200, starts from 101 to 199 qualify.
        const bool earlyEnough =
            lastAllowedEndTime == 0 || (lastAllowedEndTime > 0 && entry.StartTime() < lastAllowedEndTime);
        if (entry.StartTime() <= firstAllowedStartTime || !earlyEnough) continue;
        const auto* offer = GetOffer(entry.Id).TryAs<CalendarOfferDefinition>();
        if (offer && offer->AssociatedEvent == minorEventId) days.push_back(&entry);
    }
    return days;
}

bool ShopConfiguration::OffersOfSameTypeOverlapping(std::span<const ScheduledOfferEntry> entries,
                                                    std::string& error) const {
    struct Run {
        const ScheduledOfferEntry* Entry;
        OfferType Type;
        int64_t Start, End;

        // The end is exclusive, so a run that starts at 200 does not collide with one that ends at
        // 200.
        bool StartsDuring(const Run& other) const { return Start >= other.Start && Start < other.End; }
        std::string ToString() const { return Entry->Id + " (starts at: " + std::to_string(Start) + ")"; }
    };
    std::vector<Run> runs;
    for (const ScheduledOfferEntry& entry : entries) {
        if (!entry.Skipped) runs.push_back({&entry, GetScheduledOfferType(entry), entry.StartTime(), entry.EndTime()});
    }

    // Cleared first, so the text is empty when nothing overlaps.
    error.clear();
    for (auto first = runs.begin(); first != runs.end(); ++first) {
        for (auto second = first + 1; second != runs.end(); ++second) {
            // Entries need not be sorted, so both directions are tested. Of 100 to 200 and 150 to
            // 180, only the second starts during the other.
            if (first->Type != second->Type || !(second->StartsDuring(*first) || first->StartsDuring(*second)))
                continue;
            error = "Detected overlapping offers of type " + NameOf(first->Type) + ": " + first->ToString() + " and " +
                    second->ToString();
            return true;
        }
    }
    return false;
}

}  // namespace morvik
