#pragma once

#include "core/json/enum_names.h"

namespace morvik {

// The kinds of popups that queue for their turn. The names are stored with the player's settings.
MORVIK_ENUM(PopupType, InstantPopup, AfterPurchaseInfo, MajorEventActive, SecondMajorEventActive, SeasonalEventActive,
            PleaseEnableNotifications, PleaseLinkYourAccount, VipAdvert, VipAdvertExpired, PendingOperationUI,
            ViralityAdvert, ViralityInviteDetected, PromotedSummonAdvert, SpecialSummonOffer,
            AutomaticallyRecurringOffer, AutomaticallyRecurringCheapOffer, CalendarOffer, PlayerProgressOffer,
            SpecialDayOffer, PleaseLikeUsOnFacebook, LowPriorityPopup, RaidSeason, JoinAllianceAdvert,
            JoinAllianceRewards, PathOfValorPopup, ValorPassOffer, ValorPassMidPathAd, VipBoostAdvert,
            PromotedSeasonalSummonAdvert, PromotedMapSeasonSummonAdvert, LevelProgressOffer, LegendsEventActive,
            PromotedLegendsSummonAdvert)

}  // namespace morvik
