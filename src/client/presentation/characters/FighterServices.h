#pragma once

#include "client/presentation/quality/QualityManager.h"

/// What the player's settings allow fighters.
inline const QualityValues& FighterQuality() {
    static const QualityValues none;
    return QualityManager::Inited() ? QualityManager::Instance().Settings() : none;
}
