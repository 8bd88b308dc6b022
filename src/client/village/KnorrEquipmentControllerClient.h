#pragma once

#include "village/trade/KnorrEquipmentControllerBase.h"

class KnorrEquipmentControllerClient : public KnorrEquipmentControllerBase {};
