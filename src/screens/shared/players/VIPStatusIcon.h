#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/SceneObject.h"
#include "game/data/balance/VillageBalance.h"

/// The pictures for a title.
struct VIPStatusIcon {
    ZR_Core::VIPStatus m_status{};
    BXList<engine::Handle<engine::SceneObject>> m_icons;
    RECORD(VIPStatusIcon)

    /// Shows only the pictures for this title.
    static void Show(const BXList<VIPStatusIcon>& icons, ZR_Core::VIPStatus status) {
        for (const VIPStatusIcon& icon : icons)
            for (const auto& picture : icon.m_icons) picture->SetActive(icon.m_status == status);
    }
};
