#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <string_view>
#include <vector>

/// A regular expression for texts with one byte per letter: Latin letters, and Russian ones as in Windows-1251. The
/// constructor compiles it to a deterministic automaton. So whatever the pattern is, a search takes at most one table
/// lookup per letter for each possible start of a match.
class WordPattern {
public:
    /// Throws FormatException if the pattern is invalid or too complex.
    explicit WordPattern(std::string_view pattern);

    struct Match {
        size_t Begin, End;
    };
    /// Returns the non-empty matches from left to right.
    std::vector<Match> FindAll(std::string_view text) const;

private:
    void ClassifyLetters(const std::vector<std::bitset<256>>& sets);

    // The class of each letter. The pattern treats all letters of a class alike.
    std::array<uint16_t, 256> m_letterClasses{};
    std::vector<uint8_t> m_classExamples; // one letter of each class
    // The next state, for each state and letter class. Class 0 stands for the end of the text.
    std::vector<uint16_t> m_transitions;
    // The first state of a search that begins at the start of the text, after a word's letter, or after anything else.
    std::array<uint16_t, 3> m_startStates{};
};
