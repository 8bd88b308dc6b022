#pragma once

#include "core/utils/Ask.h"

#include <string_view>

/// Knows words that players mustn't use in names. Whoever does registers himself as a SingletonManual<IObsceneCensor>;
/// without him every word is fine.
struct IObsceneCensor {
    virtual ~IObsceneCensor() = default;
    virtual bool HasBadWords(std::string_view text) const = 0;
};
