#include "village/buildings/Knorr.h"

void Knorr::SetMaterialsSackCount(int32_t count) {
    if (std::exchange(m_materialsSackCount, count) != count) EventMaterialsSacksCountChanged.SafeInvoke(*this);
}
void Knorr::SetRunesSackCount(int32_t count) {
    if (std::exchange(m_runesSackCount, count) != count) EventRunesSacksCountChanged.SafeInvoke(*this);
}
void Knorr::AddRing(const VIPRingDesc&) { throw base::NotImplementedException(); }
