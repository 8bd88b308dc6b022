#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <string_view>
#include <vector>

/// A regular expression for texts whose letters have one byte each: Latin ones, and Russian ones as in Windows-1251.
/// All that a search can come to is worked out in advance. So whatever the pattern is, a search only looks up a number
/// for each letter and each place where a match may have begun.
class WordPattern {
public:
    /// Throws FormatException when it can't be read, or when there is too much to work out.
    explicit WordPattern(std::string_view pattern);

    struct Match {
        size_t Begin, End;
    };
    /// The matches that aren't empty, from left to right.
    std::vector<Match> FindAll(std::string_view text) const;

private:
    void SortLetters(const std::vector<std::bitset<256>>& sets);

    std::array<uint16_t, 256> m_kinds{}; // letters that the pattern doesn't tell apart are of one kind
    std::vector<uint8_t> m_examples;     // a letter of each kind
    std::vector<uint16_t> m_next;        // for each state and kind, or the end of the text
    std::array<uint16_t, 3> m_first{};   // the state in which a search begins, by what stands before
};
