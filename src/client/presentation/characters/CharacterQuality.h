#pragma once

#include "client/presentation/quality/QualityManager.h"

/// The player's quality settings for characters.
inline const QualityValues& CharacterQuality() {
    static const QualityValues none;
    return QualityManager::Inited() ? QualityManager::Instance().Settings() : none;
}
