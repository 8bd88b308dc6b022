#pragma once

#include "app/texts/WordPattern.h"
#include "core/utils/Singleton.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/Texts.h"

#include <memory>
#include <optional>

/// Finds words that players may not use, also in the disguises that the patterns expect. Those come from servers, and
/// texts from players: whatever stands there, a line of chat takes less than a tenth of a millisecond.
class WordFilter {
public:
    /// Patterns that can't be read, or are too complicated, forbid nothing, and the log tells.
    explicit WordFilter(const ZR_Core::ObsceneCensorDesc& words);

    bool HasBadWords(std::string_view text) const;
    /// The text with a "*" for each character of those words.
    std::string FilterText(std::string_view text) const;

private:
    struct Letters;
    Letters Read(std::string_view text) const;

    std::optional<WordPattern> m_badWords, m_exceptions; // none: there are no such words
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
