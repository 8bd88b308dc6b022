/*
 * Looks up the header's current panel; a panel of another type also gives null.
 */
#include "screens/shared/HeaderPanel.h"

#include "ui/manager/UIManager.h"

HeaderPanel* HeaderPanel::Current() {
    const auto& header = UIManager::VillageHeader.Instance();
    return header ? dynamic_cast<HeaderPanel*>(header->CurrentPanel().Get()) : nullptr;
}
