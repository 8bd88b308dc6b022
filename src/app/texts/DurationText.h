#pragma once

#include "base/DateTime.h"
#include "engine/scene/Color.h"

namespace ZR_Client::Utils {

struct StringUtils {
    // ---- Durations, with the short words of the player's language for the units

    /// "1d 2h 5s": units that are 0 are left out.
    static std::string ConvertTimeSpanFull(base::TimeSpan time);
    /// Of the first units alone, as many as `accuracy` says. Without `allowNegative`, less than nothing is nothing.
    static std::string ConvertTimeSpan(base::TimeSpan time, int32_t accuracy, bool allowNegative = false);
    /// The largest unit alone, with weeks for more than 7 days.
    static std::string ConvertTimeSpanMinimized(base::TimeSpan time);

    // ---- Colours, for what follows in a text

    /// A tag, which ends with "</color>".
    static std::string GetStringColorRepresentationSdfText(engine::Color color) { return "<#" + ColorDigits(color) + ">"; }
    /// A code of the client's labels, which holds until the next.
    static std::string GetStringColorRepresentation(engine::Color color) { return "^C" + ColorDigits(color); }
    static std::string ColorDigits(engine::Color color);
};

}

using ZR_Client::Utils::StringUtils;
