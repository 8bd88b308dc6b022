#pragma once

#include "client/presentation/quality/QualityManager.h"

/// What the player's quality settings allow for characters.
inline const QualityValues& FighterQuality() {
    static const QualityValues none;
    return QualityManager::Inited() ? QualityManager::Instance().Settings() : none;
}
