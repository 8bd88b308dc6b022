/*
 * Checks the filter that masks bad words in chats. WordPattern finds the ranges that a regular
 * expression matches, WordFilter combines the letters, pretext, words and exceptions of the
 * settings into a search and masks the result, and ObsceneCensorManager filters with the settings
 * of the current balance. Patterns can be damaged or costly, so further tests demand that
 * unreadable ones allow the text and that a line of chat stays within a time limit.
 */
#include "Clocks.h"
#include "app/texts/ObsceneCensorManager.h"
#include "base/Format.h"
#include "game/balance/TestBalance.h"

#include <gmock/gmock.h>

namespace {

// "{pretext}" in BadWords stands for the Pretext pattern, which is how "UnTr4sh" is masked
// together with its "Un". Letters lists the characters that count as a letter of a pattern, such
// as "4" for "a".
const ZR_Core::ObsceneCensorDesc FilterSettings{.Letters = R"({"a": "[aа4]", "о": "[оo0]"})",
                                                .Pretext = "(un)?",
                                                .BadWords = "{pretext}t_r_a_sh|в_о_р|ш{vowel}ш",
                                                .Exceptions = "trashing|воробей"};

/// The filter reads "@" as "a", "/\" as "л", and other signs and "ё" as spaces. In patterns, "_" matches any number of
/// spaces.
TEST(WordFilter, MasksDisguisedWords) {
    const WordFilter filter(FilterSettings);
    // In "t.r-@sh" the signs are read as spaces, which "_" skips, and "@" as "a", so the whole
    // word gets seven stars. Stars count letters, not bytes: "в 0 р" has five characters and gets
    // five. "шёш" stays because its "ё" is read as a space and not as a vowel. Bytes that aren't
    // valid UTF-8 pass through unchanged.
    const std::pair<const char*, const char*> cases[] = {
        {"Hail, friends of Åse!", "Hail, friends of Åse!"},
        {"You UnTr4sh!", "You *******!"},
        {"t.r.@.s.h, TRASH", "t.r.@.s.h, *****"}, // the pattern has no "_" between s and h
        {"t.r-@sh Ö", "******* Ö"},
        {"trashing trash", "trashing *****"},
        {"Воробей, ты в 0 р", "Воробей, ты *****"},
        {"ШУШ, шёш", "***, шёш"},
        {"/\\ trash /\\ вор", "/\\ ***** /\\ ***"},
        {"\xFF trash \xFF", "\xFF ***** \xFF"},
        {"", ""},
    };
    for (const auto& [text, filtered] : cases) {
        EXPECT_EQ(filter.FilterText(text), filtered);
        // Both methods must agree: there are bad words exactly when FilterText changes the text.
        EXPECT_EQ(filter.HasBadWords(text), std::string(text) != filtered) << text;
    }
    // The pattern has two letters but the match has three characters, since "/\\" is read as one
    // "л". The mask covers the original characters, hence three stars.
    EXPECT_EQ(WordFilter({.Letters = R"({"а": "[аa]"})", .BadWords = "ла"}).FilterText("x/\\@!"), "x***!");
}

TEST(WordFilter, AllowsEverythingWithoutReadablePatterns) {
    // Several of these contain a plain "x" that would match "xyz" by itself. That nothing is found
    // shows that one unreadable or oversized part switches off the whole pattern.
    for (const char* pattern : {"", "a*|", "(", "x)", "[x", "*x", "[z-x]", "(?!a)b", "x|a{9999999}", "x|(){9999999}",
                                "x|(a|b|x)*a(a|b|x){900}c"})
        EXPECT_FALSE(WordFilter({.BadWords = pattern}).HasBadWords("xyz")) << pattern;
    // Unreadable Letters switch the filter off too: here the JSON is incomplete, and below a key
    // has two letters.
    EXPECT_FALSE(WordFilter({.Letters = "[", .BadWords = "x"}).HasBadWords("xyz"));
    EXPECT_FALSE(WordFilter({.Letters = R"({"xy": "x"})", .BadWords = "x"}).HasBadWords("xyz"));
}

TEST(WordPattern, ReadsRegularExpressions) {
    // Alternatives are tried from left to right. In "abab", "a|ab" takes just the "a" twice, while
    // "ab|a" masks "aba" completely, as "ab" and then "a". In "xxx", "x{2}" takes two and leaves
    // the third. The last case shows that invalid bytes count as parts of a word: there is no
    // "\\b" between "\xFF" and "\xFE".
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"a|ab", "abab", "*b*b"},
        {"ab|a", "aba", "***"},
        {"a+?b?|x{2}|y{2,}", "aab x xxx yyyy y", "*** x **x **** y"},
        {"(a|b){1,2}?c", "abc ababc", "*** ab***"},
        {"\\bax\\b|^b|z$", "ax axe max b bz z", "** axe max b bz *"},
        {"[^\\d\\sa-x\\]]+|[]q]", "a1 yz]x", "a1 ***x"},
        {"\\x61\\x62|q\\B.", "ab qa q", "** ** q"},
        {"\xFF\\b", "\xFF\xFE \xFF", "\xFF\xFE *"},
    };
    for (const auto& [pattern, text, expected] : cases) {
        std::string masked = text;
        // FindAll gives offsets in bytes, and `end` lies just behind the match.
        for (const auto [begin, end] : WordPattern(pattern).FindAll(text))
            std::fill(masked.begin() + begin, masked.begin() + end, '*');
        EXPECT_EQ(masked, expected) << pattern;
    }
}

/// Returns the typical time for a text of 200 letters, in milliseconds.
double MeasureFilterTime(const WordFilter& filter, const std::vector<std::string>& words) {
    // Without a seed the generator repeats the same sequence, so each run measures the same texts.
    std::minstd_rand random;
    std::vector<double> times;
    for (int i = 0; i < 100; ++i) {
        std::string text;
        while (text.size() < 200) text += words[random() % words.size()];
        const double start = ThreadCpuSeconds();
        filter.FilterText(text);
        times.push_back((ThreadCpuSeconds() - start) * 1000);
    }
    std::ranges::sort(times);
    // The middle of the 100 sorted times isn't affected by a few slow runs, unlike the average or
    // the maximum.
    return times[50];
}

/// Sanitizers slow the filter down about this much. Builds without them have the same time limit.
constexpr int SanitizerFactor = 10;

/// Chats mustn't stall, no matter which patterns and texts people write.
TEST(WordFilter, TakesATenthOfAMillisecondForALineOfChat) {
    const std::vector<std::string> fragments = {"a", "a", "a", "b", "b", "x", "x", "c", " ", "1"};
    // Nested repeats such as "(a+)+$" can take a backtracking search exponential time, and counted
    // ones such as "(.?){900}q" grow large when expanded. Each pattern also serves as the
    // exception, so that search is measured as well.
    for (const char* pattern : {"(a+)+$", "(a|b|x)*a(a|b|x){12}c", "(.*)*z", "(x+x+)+y", "(.?){900}q",
                                "((a?b?x?){20}){40}q", "(.*.*.*a.*b.*)*q|x", "[^a].{900}|[^b].{900}"})
        EXPECT_LT(MeasureFilterTime(WordFilter({.BadWords = pattern, .Exceptions = pattern}), fragments),
                  0.1 * SanitizerFactor)
            << pattern;

    std::string list = "q";
    // The doubled braces come out as single ones, which leaves "{pretext}" for the filter. For i =
    // 26 the letter is "a" again, giving "{pretext}a_26_x+b". This matches "una 26 xxb" below,
    // with "un" from the pretext.
    for (int i = 0; i < 1000; ++i) list += base::Format("|{{pretext}}{0}_{1}_x+b", char('a' + i % 26), i);
    const WordFilter filter({.Pretext = "(un)?_", .BadWords = list});
    EXPECT_EQ(filter.FilterText("hail, una 26 xxb 999 friend"), "hail, ********** 999 friend");
    EXPECT_LT(MeasureFilterTime(filter, {"hail ", "friend, ", "where ", "are ", "you? ", "We ", "fight ", "at ", "the ",
                                         "ships ", "1 "}),
              0.1)
        << "an ordinary list of words is fast enough even with sanitizers";
}

TEST(ObsceneCensorManager, KnowsTheWordsOfTheBalance) {
    auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    balance.ObsceneCensorSettings = ZR_Core::MakeRecord(FilterSettings);
    EXPECT_TRUE(ObsceneCensorManager::Instance().HasBadWords("trash"));
    // The manager has to follow the new settings: it masks "mead" now and no longer knows "trash".
    balance.ObsceneCensorSettings = ZR_Core::MakeRecord(ZR_Core::ObsceneCensorDesc{.BadWords = "mead"});
    EXPECT_EQ(ObsceneCensorManager::Instance().FilterText("trash and mead"), "trash and ****");
    // Both objects are shared by the whole process, so they are freed to keep these words out of
    // other tests.
    ZR_Core::Managers::BalanceManager::FreeInstance();
    ObsceneCensorManager::FreeInstance();
}

}
