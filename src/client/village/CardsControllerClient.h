#pragma once

#include "client/village/Forward.h"
#include "village/cards/CardsControllerBase.h"

class CardsControllerClient : public CardsControllerBase {
public:
    /// When the host has other cards for sale.
    base::DateTime NextUpdateCardsStoreTime() const { return NextRefreshTime(); }
};
