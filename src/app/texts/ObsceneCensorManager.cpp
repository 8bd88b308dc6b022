#include "app/texts/ObsceneCensorManager.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "base/Json.h"
#include "base/Text.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"

#include <re2/re2.h>

using Aldermoor::Logging::AotLog;
using re2::RE2;

// Patterns and texts have one byte for each character: there are but Latin and Russian letters. So places in one text
// are places in another, and a search is faster.

static constexpr char Other = 1; // stands in no text

static char ByteOf(char32_t character) {
    if (character < 0x80) return char(character);
    if (character >= U'А' && character <= U'я') return char(0xC0 + (character - U'А'));
    if (character == U'ё') return char(0xB8);
    return Other;
}

static std::string BytesOf(std::string_view text) {
    std::string bytes;
    while (!text.empty()) bytes += ByteOf(base::TakeCharacter(text));
    return bytes;
}

// ---- Texts

/// What the patterns see of a text.
struct WordFilter::Letters {
    std::string Bytes;
    std::vector<uint32_t> Places; // where each begins in the text, and its end

    /// Calls `found` with the begin and end of each match that isn't empty, until it answers true.
    template <class F> bool Search(const Expression& expression, F found) const {
        re2::StringPiece match;
        for (size_t at = 0; expression && at < Bytes.size();) {
            if (!expression->Match(Bytes, at, Bytes.size(), RE2::UNANCHORED, &match, 1)) return false;
            const size_t begin = match.data() - Bytes.data(), end = begin + match.size();
            if (end > begin && found(begin, end)) return true;
            at = std::max(end, begin + 1);
        }
        return false;
    }
};

/// Punctuation is white space.
static char Simplify(char32_t character) {
    const char32_t small = base::ToLower(character);
    if (small == U'@') return 'a';
    const bool isLetter = (small >= U'а' && small <= U'я') || (small >= U'a' && small <= U'z');
    const bool isKept = isLetter || (small >= U'0' && small <= U'9') || (small < 0x80 && base::IsWhiteSpace(small));
    return isKept ? ByteOf(small) : ' ';
}

// ---- Patterns

/// Text for a letter, such as all that look like it.
using LookAlikes = std::map<char, std::string>;

static LookAlikes ReadLookAlikes(const std::string& json) {
    LookAlikes letters;
    if (json.empty()) return letters;
    const auto table = base::Json::Parse(json);
    for (const auto& [name, value] : table.Members()) {
        const std::string letter = BytesOf(name);
        if (letter.size() != 1) throw base::FormatException("'" + name + "' is no letter.");
        letters[letter[0]] = BytesOf(value.Get<std::string>());
    }
    return letters;
}

/// "_" stands for any white space. What stands in braces is filled in later.
static std::string FormatString(const std::string& pattern, const LookAlikes& letters) {
    std::string result;
    bool isInBraces = false;
    for (const char letter : BytesOf(pattern)) {
        const auto found = letters.find(letter);
        if (isInBraces || letter == '{')
            isInBraces = letter != '}';
        else if (letter == '_') {
            result += "\\s*";
            continue;
        } else if (found != letters.end()) {
            result += found->second;
            continue;
        }
        result += letter;
    }
    return result;
}

/// The alternatives of an expression, as far as they don't lie in parentheses.
static std::vector<std::string_view> SplitAlternatives(std::string_view pattern) {
    std::vector<std::string_view> parts;
    size_t begin = 0;
    int32_t depth = 0;
    bool isInClass = false;
    for (size_t at = 0; at < pattern.size(); ++at) {
        const char letter = pattern[at];
        if (letter == '\\')
            ++at;
        else if (isInClass || letter == '[')
            isInClass = letter != ']';
        else if (letter == '(' || letter == ')')
            depth += letter == '(' ? 1 : -1;
        else if (letter == '|' && depth == 0) {
            parts.push_back(pattern.substr(begin, at - begin));
            begin = at + 1;
        }
    }
    parts.push_back(pattern.substr(begin));
    return parts;
}

/// Of "{pretext}a|{pretext}b" it makes "{pretext}(?:a|b)": a search then needn't follow each word from each letter on.
static std::string JoinPretexts(const std::string& pattern) {
    constexpr std::string_view Pretext = "{pretext}";
    std::string joined;
    bool isOpen = false;
    for (std::string_view part : SplitAlternatives(pattern)) {
        const bool hasPretext = part.starts_with(Pretext);
        if (isOpen && !hasPretext) joined += ')';
        if (!joined.empty()) joined += '|';
        if (hasPretext && !isOpen) joined += "{pretext}(?:";
        joined += hasPretext ? part.substr(Pretext.size()) : part;
        isOpen = hasPretext;
    }
    return isOpen ? joined + ')' : joined;
}

WordFilter::Expression WordFilter::Compile(const std::string& pattern) {
    if (pattern.empty()) return nullptr;
    RE2::Options options;
    options.set_encoding(RE2::Options::EncodingLatin1);
    options.set_log_errors(false);
    auto expression = std::make_unique<const RE2>(pattern, options);
    if (!expression->ok()) throw base::FormatException(expression->error());
    return expression;
}

WordFilter::WordFilter(const ZR_Core::ObsceneCensorDesc& words) {
    try {
        const LookAlikes letters = ReadLookAlikes(words.Letters);
        std::string badWords = JoinPretexts(FormatString(words.BadWords, letters));
        badWords = base::Replace(badWords, "{pretext}", FormatString(words.Pretext, letters));
        badWords = base::Replace(badWords, "{vowel}", BytesOf("[аеиоуыэюяёaeioyu]"));
        badWords = base::Replace(badWords, "{consonant}", BytesOf("[^аеиоуыэюяёaeioyu\\x20\\d]"));
        m_exceptions = Compile(BytesOf(words.Exceptions));
        m_badWords = Compile(badWords);
        if (!IsQuick(badWords)) throw base::FormatException("It takes too long to look for them.");
    } catch (const base::FormatException& error) {
        m_badWords = nullptr;
        m_exceptions = nullptr;
        AotLog::Error("The words that players may not use are of no use: {Reason}", error.Message());
    }
}
WordFilter::~WordFilter() = default;

/// Patterns that count, as ".{900}", can be slow. Lines made of the patterns' own letters tell, once the search has
/// seen some; they take longer than what people write.
bool WordFilter::IsQuick(const std::string& pattern) const {
    constexpr base::TimeSpan Longest = std::chrono::milliseconds(1);
    constexpr size_t Lines = 21, Length = 200;
    std::string letters = " ";
    std::ranges::copy_if(pattern, std::back_inserter(letters), [](uint8_t c) { return c >= 0x80 || std::isalnum(c); });
    std::minstd_rand random;
    std::array<base::TimeSpan, Lines> times;
    for (base::TimeSpan& time : times) {
        Letters line;
        while (line.Bytes.size() < Length) line.Bytes += letters[random() % letters.size()];
        const base::TimeSpan start = base::Clock::Device().Elapsed();
        for (const Expression* expression : {&m_exceptions, &m_badWords})
            line.Search(*expression, [](size_t, size_t) { return false; });
        time = base::Clock::Device().Elapsed() - start;
    }
    return *std::ranges::min_element(times) < Longest;
}

// ---- The filter

WordFilter::Letters WordFilter::Read(std::string_view text) const {
    constexpr std::string_view Roof = "/\\"; // looks like a letter
    Letters letters;
    for (std::string_view rest = text; !rest.empty();) {
        letters.Places.push_back(uint32_t(text.size() - rest.size()));
        if (rest.starts_with(Roof)) {
            letters.Bytes += ByteOf(U'л');
            rest.remove_prefix(Roof.size());
        } else {
            letters.Bytes += Simplify(base::TakeCharacter(rest));
        }
    }
    letters.Places.push_back(uint32_t(text.size()));
    std::string allowed = letters.Bytes;
    letters.Search(m_exceptions, [&](size_t begin, size_t end) {
        std::fill(allowed.begin() + begin, allowed.begin() + end, ' ');
        return false;
    });
    letters.Bytes = std::move(allowed);
    return letters;
}

bool WordFilter::HasBadWords(std::string_view text) const {
    return Read(text).Search(m_badWords, [](size_t, size_t) { return true; });
}

std::string WordFilter::FilterText(std::string_view text) const {
    const Letters letters = Read(text);
    std::string result;
    size_t copied = 0; // bytes of the text
    letters.Search(m_badWords, [&](size_t begin, size_t end) {
        const size_t from = letters.Places[begin], to = letters.Places[end];
        result += text.substr(copied, from - copied);
        for (std::string_view word = text.substr(from, to - from); !word.empty(); result += '*')
            base::TakeCharacter(word);
        copied = to;
        return false;
    });
    return result += text.substr(copied);
}

const WordFilter& ObsceneCensorManager::Filter() {
    const auto& words = ZR_Core::Managers::BalanceManager::Instance().ObsceneCensorSettings;
    if (!m_filter || m_words != words) {
        m_words = words;
        m_filter = std::make_unique<const WordFilter>(*words);
    }
    return *m_filter;
}
