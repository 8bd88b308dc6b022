/*
 * Changes the counts of goods. Materials and runes then notify their listeners, who already see
 * the new count, even if it is the same as before.
 */
#include "village/items/Goods.h"

#include "core/diagnostics/Guards.h"

void Material::SetCount(int32_t count) {
    m_desc.Count = count;
    EventCountChanged.SafeInvoke(*this);
}

void Rune::SetCount(int32_t count) {
    // Checked before storing, so a refused count leaves the old one.
    BX::Core::Int32Guard::ShouldNotBeNegative(count, "value");
    m_desc.Count = count;
    EventCountChanged.SafeInvoke(*this);
}

void VillageGlyph::SetCount(int32_t count) {
    if (count < 0)
        throw base::ArgumentOutOfRangeException("Invalid glyph count! Glyph Balance ID: " +
                                                base::EnumText(BalanceID()) + ", Count: " + base::ToText(count));
    m_desc.Count = count;
}
