#pragma once

#include "core/utils/Singleton.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/Texts.h"

#include <memory>

namespace re2 {
class RE2;
}

/// Finds words that players may not use, also in the disguises that the patterns expect. Those come from servers, and
/// texts from players: whatever stands there, the time grows with the length of the text alone. A line of chat takes a
/// tenth of a millisecond.
class WordFilter {
public:
    /// Patterns that can't be read, or take too long, forbid nothing, and the log tells.
    explicit WordFilter(const ZR_Core::ObsceneCensorDesc& words);
    ~WordFilter();

    bool HasBadWords(std::string_view text) const;
    /// With a "*" for each character of those words.
    std::string FilterText(std::string_view text) const;

private:
    struct Letters;
    using Expression = std::unique_ptr<const re2::RE2>;
    static Expression Compile(const std::string& pattern);
    bool IsQuick(const std::string& pattern) const;
    Letters Read(std::string_view text) const;

    Expression m_badWords, m_exceptions; // none: there are no such words
};

/// The filter with the words of the present balance.
class ObsceneCensorManager : public BX::Core::Singleton<ObsceneCensorManager> {
public:
    bool HasBadWords(std::string_view text) { return Filter().HasBadWords(text); }
    std::string FilterText(std::string_view text) { return Filter().FilterText(text); }

private:
    const WordFilter& Filter();

    ZR_Core::BalanceRecord<ZR_Core::ObsceneCensorDesc> m_words;
    std::unique_ptr<const WordFilter> m_filter;
};
