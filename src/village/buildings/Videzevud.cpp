#include "village/buildings/Videzevud.h"

#include "village/session/GameTime.h"

bool Videzevud::IsPremiumAccount() const { return m_premiumAccountEndTime > GameTime(); }
void Videzevud::ReceivePremiumAccountTime(int32_t) { throw base::NotImplementedException(); }
void Videzevud::PurchasePremiumAccountTimeBySupport(int32_t) { throw base::NotImplementedException(); }
VidezevudChest Videzevud::GenerateNextChest(int32_t, int32_t, bool, bool) { throw base::NotImplementedException(); }
void Videzevud::AddChestOpenPoints(int32_t) {}
void Videzevud::SyncLeagueNumber() {}
