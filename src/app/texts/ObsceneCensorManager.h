#pragma once

#include "app/texts/WordPattern.h"
#include "core/utils/Singleton.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/Texts.h"

#include <memory>
#include <optional>

/// Finds forbidden words and disguised spellings of them, such as "tr4sh". The patterns for both come from servers, and
/// the texts from players. So the running time is bounded: any line of chat takes less than a tenth of a millisecond.
class WordFilter {
public:
    /// If the patterns are invalid or too complex, logs an error and forbids nothing.
    explicit WordFilter(const ZR_Core::ObsceneCensorDesc& words);

    bool HasBadWords(std::string_view text) const;
    /// Replaces each character of forbidden words with "*".
    std::string FilterText(std::string_view text) const;

private:
    struct SimplifiedText;
    SimplifiedText SimplifyText(std::string_view text) const;

    std::optional<WordPattern> m_badWords, m_exceptions; // not set if there are no such words
};

/// The word filter for the current balance.
class ObsceneCensorManager : public BX::Core::Singleton<ObsceneCensorManager> {
public:
    bool HasBadWords(std::string_view text) { return Filter().HasBadWords(text); }
    std::string FilterText(std::string_view text) { return Filter().FilterText(text); }

private:
    const WordFilter& Filter();

    ZR_Core::BalanceRecord<ZR_Core::ObsceneCensorDesc> m_settings;
    std::unique_ptr<const WordFilter> m_filter;
};
