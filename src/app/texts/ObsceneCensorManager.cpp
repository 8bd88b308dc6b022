#include "app/texts/ObsceneCensorManager.h"

#include "base/Errors.h"
#include "base/Json.h"
#include "base/Text.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"

using Aldermoor::Logging::AotLog;

// Patterns and texts are converted to one byte per character, since only Latin and Russian letters matter.

static constexpr char UnknownCharacter = 1; // any other character in a pattern; simplified texts don't contain it

static char ByteOf(char32_t character) {
    if (character < 0x80) return char(character);
    if (character >= U'А' && character <= U'я') return char(0xC0 + (character - U'А'));
    if (character == U'ё') return char(0xB8);
    return UnknownCharacter;
}

static std::string BytesOf(std::string_view text) {
    std::string bytes;
    while (!text.empty()) bytes += ByteOf(base::PopCharacter(text));
    return bytes;
}

// ---- Texts

/// The simplified text that the patterns are applied to.
struct WordFilter::SimplifiedText {
    std::string Bytes;
    std::vector<uint32_t> Offsets; // where each character starts in the original text, then the end of that text
};

/// Keeps digits, and Latin and Russian letters except "ё". Other characters become whitespace.
static char Simplify(char32_t character) {
    const char32_t small = base::ToLower(character);
    if (small == U'@') return 'a';
    const bool isLetter = (small >= U'а' && small <= U'я') || (small >= U'a' && small <= U'z');
    const bool isKept = isLetter || (small >= U'0' && small <= U'9') || (small < 0x80 && base::IsWhiteSpace(small));
    return isKept ? ByteOf(small) : ' ';
}

// ---- Patterns

/// The replacement for a letter in patterns, such as all characters that look like it.
using LookAlikes = std::map<char, std::string>;

static LookAlikes ReadLookAlikes(const std::string& json) {
    LookAlikes letters;
    if (json.empty()) return letters;
    const auto table = base::Json::Parse(json);
    for (const auto& [name, value] : table.Members()) {
        const std::string letter = BytesOf(name);
        if (letter.size() != 1) throw base::FormatException("'" + name + "' isn't a letter.");
        letters[letter[0]] = BytesOf(value.Get<std::string>());
    }
    return letters;
}

/// Replaces letters with their look-alikes, and "_" with a pattern for optional whitespace. Names in braces are
/// replaced later.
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

static std::optional<WordPattern> Compile(const std::string& pattern) {
    return pattern.empty() ? std::nullopt : std::optional<WordPattern>(pattern);
}

WordFilter::WordFilter(const ZR_Core::ObsceneCensorDesc& words) {
    try {
        const LookAlikes letters = ReadLookAlikes(words.Letters);
        std::string badWords = FormatString(words.BadWords, letters);
        badWords = base::Replace(badWords, "{pretext}", FormatString(words.Pretext, letters));
        badWords = base::Replace(badWords, "{vowel}", BytesOf("[аеиоуыэюяёaeioyu]"));
        badWords = base::Replace(badWords, "{consonant}", BytesOf("[^аеиоуыэюяёaeioyu\\x20\\d]"));
        m_exceptions = Compile(BytesOf(words.Exceptions));
        m_badWords = Compile(badWords);
    } catch (const base::FormatException& error) {
        m_badWords.reset();
        m_exceptions.reset();
        AotLog::Error("The patterns for forbidden words are invalid: {Reason}", error.Message());
    }
}

// ---- The filter

static std::vector<WordPattern::Match> FindAll(const std::optional<WordPattern>& pattern, const std::string& text) {
    return pattern ? pattern->FindAll(text) : std::vector<WordPattern::Match>();
}

WordFilter::SimplifiedText WordFilter::SimplifyText(std::string_view text) const {
    constexpr std::string_view DisguisedLetter = "/\\"; // looks like the Russian letter "л"
    SimplifiedText letters;
    for (std::string_view rest = text; !rest.empty();) {
        letters.Offsets.push_back(uint32_t(text.size() - rest.size()));
        if (rest.starts_with(DisguisedLetter)) {
            letters.Bytes += ByteOf(U'л');
            rest.remove_prefix(DisguisedLetter.size());
        } else {
            letters.Bytes += Simplify(base::PopCharacter(rest));
        }
    }
    letters.Offsets.push_back(uint32_t(text.size()));
    for (const auto [begin, end] : FindAll(m_exceptions, letters.Bytes))
        std::fill(letters.Bytes.begin() + begin, letters.Bytes.begin() + end, ' ');
    return letters;
}

bool WordFilter::HasBadWords(std::string_view text) const {
    return !FindAll(m_badWords, SimplifyText(text).Bytes).empty();
}

std::string WordFilter::FilterText(std::string_view text) const {
    const SimplifiedText letters = SimplifyText(text);
    std::string result;
    size_t copied = 0; // the number of bytes of `text` that are in the result
    for (const auto [begin, end] : FindAll(m_badWords, letters.Bytes)) {
        const size_t from = letters.Offsets[begin], to = letters.Offsets[end];
        result += text.substr(copied, from - copied);
        for (std::string_view word = text.substr(from, to - from); !word.empty(); result += '*')
            base::PopCharacter(word);
        copied = to;
    }
    return result += text.substr(copied);
}

const WordFilter& ObsceneCensorManager::Filter() {
    const auto& words = ZR_Core::Managers::BalanceManager::Instance().ObsceneCensorSettings;
    if (!m_filter || m_settings != words) {
        m_settings = words;
        m_filter = std::make_unique<const WordFilter>(*words);
    }
    return *m_filter;
}
