#pragma once

#include "client/presentation/quality/QualityManager.h"

/// The player's quality settings, for code that shows characters.
inline const QualityValues& CharacterQuality() {
    static const QualityValues defaults;
    return QualityManager::Inited() ? QualityManager::Instance().Settings() : defaults;
}
