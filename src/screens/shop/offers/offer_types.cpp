#include "screens/shop/offers/offers_manager.h"
#include "ui/presentation/client_data/offer_client_data.h"

namespace morvik {

void RegisterOfferTypes() {
    engine::DataFile::Register<OfferClientData>();
    engine::ComponentType::Register<OffersManager>();
}

}  // namespace morvik
