#include "app/texts/WordPattern.h"

#include "base/Errors.h"

#include <algorithm>
#include <bitset>
#include <charconv>
#include <limits>
#include <map>
#include <optional>
#include <ranges>
#include <utility>

using base::FormatException;

namespace {

using Letters = std::bitset<256>;

template <class F> Letters LettersThat(F isIncluded) {
    Letters letters;
    for (int i = 0; i < 256; ++i) letters[i] = isIncluded(i);
    return letters;
}

const Letters Digits = LettersThat([](int c) { return c >= '0' && c <= '9'; });
const Letters Blanks = LettersThat([](int c) { return c == ' ' || (c >= '\t' && c <= '\r'); });
const Letters WordCharacters = LettersThat([](int c) {
    // In Windows-1251, 0xB8 is "ё", and 0xC0 to 0xFF are "А" to "я".
    return Digits[c] || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == 0xB8 || c >= 0xC0;
});

// ---- Parsing

/// Conditions on the position between two letters.
enum Anchor { WordBoundary, NoWordBoundary, TextBegin, TextEnd };

/// A node of the syntax tree.
struct Node {
    enum Type { Letter, Anchor, Sequence, Choice, Repeat };
    static constexpr int Endless = std::numeric_limits<int>::max();

    Type Kind;
    Letters LetterSet = {}; ///< if it is a letter
    int AnchorKind = 0;     ///< if it is an anchor
    std::vector<Node> Parts = {};
    int Min = 1, Max = 1; ///< number of repetitions
    bool IsLazy = false;  ///< prefers fewer repetitions
};

class Parser {
public:
    explicit Parser(std::string_view pattern) : m_remaining(pattern) {}
    Node Read() {
        Node root = ReadChoice();
        if (!m_remaining.empty()) throw FormatException("Unmatched \")\".");
        return root;
    }

private:
    static constexpr int MaxDepth = 100;

    bool Skip(std::string_view text) {
        const bool isNext = m_remaining.starts_with(text);
        if (isNext) m_remaining.remove_prefix(text.size());
        return isNext;
    }
    uint8_t ReadByte() {
        if (m_remaining.empty()) throw FormatException("Unexpected end of the pattern.");
        const uint8_t letter = m_remaining[0];
        m_remaining.remove_prefix(1);
        return letter;
    }
    std::optional<int> ReadNumber(int base = 10, size_t longest = 9) {
        int number = 0;
        const char* begin = m_remaining.data();
        const auto end = std::from_chars(begin, begin + std::min(longest, m_remaining.size()), number, base).ptr;
        if (end == begin || *begin == '-') return {};
        m_remaining.remove_prefix(end - begin);
        return number;
    }

    Node ReadChoice() {
        Node choice{Node::Choice};
        do choice.Parts.push_back(ReadSequence());
        while (Skip("|"));
        return choice;
    }
    Node ReadSequence() {
        Node sequence{Node::Sequence};
        while (!m_remaining.empty() && m_remaining[0] != '|' && m_remaining[0] != ')')
            sequence.Parts.push_back(ReadRepeated());
        return sequence;
    }
    Node ReadRepeated() {
        Node once = ReadOnce();
        Node repeat{Node::Repeat};
        if (Skip("*"))
            repeat.Min = 0, repeat.Max = Node::Endless;
        else if (Skip("+"))
            repeat.Max = Node::Endless;
        else if (Skip("?"))
            repeat.Min = 0;
        else if (!SkipCount(repeat))
            return once;
        repeat.IsLazy = Skip("?");
        repeat.Parts.push_back(std::move(once));
        return repeat;
    }
    /// Reads "{2}", "{2,}" or "{2,4}". Any other brace is a letter.
    bool SkipCount(Node& repeat) {
        const std::string_view start = m_remaining;
        if (Skip("{"))
            if (const auto min = ReadNumber()) {
                const bool isRange = Skip(",");
                repeat.Min = *min;
                repeat.Max = isRange ? ReadNumber().value_or(Node::Endless) : *min;
                if (Skip("}") && repeat.Min <= repeat.Max) return true;
            }
        m_remaining = start;
        return false;
    }

    Node ReadOnce() {
        if (Skip("(")) return ReadGroup();
        if (Skip("[")) return {Node::Letter, ReadClass()};
        if (Skip("\\b")) return {.Kind = Node::Anchor, .AnchorKind = WordBoundary};
        if (Skip("\\B")) return {.Kind = Node::Anchor, .AnchorKind = NoWordBoundary};
        if (Skip("^")) return {.Kind = Node::Anchor, .AnchorKind = TextBegin};
        if (Skip("$")) return {.Kind = Node::Anchor, .AnchorKind = TextEnd};
        if (Skip(".")) return {Node::Letter, ~Letters().set('\n')};
        if (std::string_view("*+?").find(m_remaining[0]) != std::string_view::npos)
            throw FormatException("There is nothing to repeat.");
        return {Node::Letter, ReadLetters()};
    }
    Node ReadGroup() {
        if (!Skip("?:") && m_remaining.starts_with('?')) throw FormatException("Unsupported kind of group.");
        if (++m_depth > MaxDepth) throw FormatException("The groups are nested too deeply.");
        Node group = ReadChoice();
        --m_depth;
        if (!Skip(")")) throw FormatException("A group isn't closed.");
        return group;
    }
    Letters ReadClass() {
        const bool isNegated = Skip("^");
        Letters members;
        do { // a "]" at the start is a member
            const Letters first = ReadLetters();
            members |= first;
            if (m_remaining.size() < 2 || m_remaining[0] != '-' || m_remaining[1] == ']' || first.count() != 1)
                continue;
            Skip("-");
            const Letters last = ReadLetters();
            const size_t from = first._Find_first(), to = last._Find_first();
            if (last.count() != 1 || from > to) throw FormatException("Invalid character range.");
            for (size_t i = from; i <= to; ++i) members.set(i);
        } while (!Skip("]"));
        return isNegated ? ~members : members;
    }
    /// Reads a letter, or an escape sequence for a set of letters.
    Letters ReadLetters() {
        const uint8_t letter = ReadByte();
        if (letter != '\\') return Letters().set(letter);
        const uint8_t escape = ReadByte();
        switch (escape) {
        case 'd': return Digits;
        case 'D': return ~Digits;
        case 's': return Blanks;
        case 'S': return ~Blanks;
        case 'w': return WordCharacters;
        case 'W': return ~WordCharacters;
        case 't': return Letters().set('\t');
        case 'n': return Letters().set('\n');
        case 'r': return Letters().set('\r');
        case 'x':
            if (const auto code = ReadNumber(16, 2)) return Letters().set(*code);
            break;
        default:
            if (!WordCharacters[escape]) return Letters().set(escape);
        }
        throw FormatException("Unknown escape sequence.");
    }

    std::string_view m_remaining;
    int m_depth = 0;
};

// ---- The pattern as a nondeterministic finite automaton (NFA)

struct Step {
    enum Type { Letter, Anchor, Fork, Found };
    Type Kind;
    int Next = 0;
    int Other = 0; ///< a letter's set (its index), an anchor's kind, or the step that a fork tries after `Next`
};

/// What is on one side of a position in the text.
enum Side { Nothing, WordLetter, OtherLetter };
constexpr Side Sides[] = {Nothing, WordLetter, OtherLetter};
Side SideOf(uint8_t letter) { return WordCharacters[letter] ? WordLetter : OtherLetter; }

struct Neighbours {
    Side Before, After;
    bool Satisfy(int anchor) const {
        const bool isWordBoundary = (Before == WordLetter) != (After == WordLetter);
        switch (anchor) {
        case WordBoundary: return isWordBoundary;
        case NoWordBoundary: return !isWordBoundary;
        case TextBegin: return Before == Nothing;
        default: return After == Nothing;
        }
    }
};

/// The NFA states that a search is in at the same time, highest priority first.
using Steps = std::vector<int>;

class Nfa {
public:
    explicit Nfa(const Node& pattern) {
        const int found = Add({Step::Found});
        m_begin = {Build(pattern, found)};
        m_lastVisits.resize(m_steps.size());
    }

    const std::vector<Letters>& Sets() const { return m_sets; }
    Steps Begin() { return EpsilonClosure(m_begin, nullptr); }
    Steps Advance(uint8_t letter, const Steps& steps);
    /// Returns the states that can be reached without reading a letter. Anchors remain in the result if `neighbours` is
    /// null. States with a lower priority than a match are dropped.
    Steps EpsilonClosure(const Steps& steps, const Neighbours* neighbours);
    bool HasFound(const Steps& steps) const { return !steps.empty() && m_steps[steps.back()].Kind == Step::Found; }
    bool HasAnchors(const Steps& steps) const {
        return std::ranges::any_of(steps, [this](int step) { return m_steps[step].Kind == Step::Anchor; });
    }

private:
    /// Limits the time and memory that a pattern from a server can take.
    void AddCost(size_t amount = 1) {
        constexpr size_t MaxCost = 10'000'000;
        if ((m_cost += amount) > MaxCost) throw FormatException("The pattern is too complicated.");
    }
    int Add(Step step) {
        m_steps.push_back(step);
        return int(m_steps.size()) - 1;
    }
    int Build(const Node& node, int next);
    int BuildRepeat(const Node& node, int next);

    size_t m_cost = 0;
    std::vector<Step> m_steps;
    std::vector<Letters> m_sets;
    Steps m_begin;
    std::vector<size_t> m_lastVisits; // when each state was last reached
    size_t m_visitNumber = 0;
};

/// Builds the states from back to front, since each one needs its successor.
int Nfa::Build(const Node& node, int next) {
    AddCost(100 + m_sets.size()); // for the node's memory, and for the search in the sets
    switch (node.Kind) {
    case Node::Letter: {
        const auto set = int(std::ranges::find(m_sets, node.LetterSet) - m_sets.begin());
        if (set == int(m_sets.size())) m_sets.push_back(node.LetterSet);
        return Add({Step::Letter, next, set});
    }
    case Node::Anchor: return Add({Step::Anchor, next, node.AnchorKind});
    case Node::Repeat: return BuildRepeat(node, next);
    case Node::Sequence:
        for (const Node& part : std::views::reverse(node.Parts)) next = Build(part, next);
        return next;
    default: break;
    }
    int choice = -1;
    for (const Node& part : std::views::reverse(node.Parts)) {
        const int branch = Build(part, next);
        choice = choice < 0 ? branch : Add({Step::Fork, branch, choice});
    }
    return choice;
}

int Nfa::BuildRepeat(const Node& node, int next) {
    const Node& part = node.Parts[0];
    const auto fork = [&](int repeat, int end) {
        return node.IsLazy ? Step{Step::Fork, end, repeat} : Step{Step::Fork, repeat, end};
    };
    int required = node.Min, repeat = next;
    if (node.Max == Node::Endless) {
        const int loop = Add({Step::Fork});
        repeat = Build(part, loop);
        m_steps[loop] = fork(repeat, next);
        if (required-- == 0) repeat = Add(fork(repeat, next)); // the loop itself requires one repetition
    } else {
        for (int i = node.Min; i < node.Max; ++i) repeat = Add(fork(Build(part, repeat), next));
    }
    while (required-- > 0) repeat = Build(part, repeat);
    return repeat;
}

Steps Nfa::EpsilonClosure(const Steps& steps, const Neighbours* neighbours) {
    ++m_visitNumber;
    Steps reached;
    for (Steps open(steps.rbegin(), steps.rend()); !open.empty();) { // highest priority last
        const int step = open.back();
        open.pop_back();
        AddCost();
        if (std::exchange(m_lastVisits[step], m_visitNumber) == m_visitNumber) continue;
        const auto [kind, next, other] = m_steps[step];
        if (kind == Step::Fork)
            open.insert(open.end(), {other, next});
        else if (kind != Step::Anchor || !neighbours)
            reached.push_back(step);
        else if (neighbours->Satisfy(other))
            open.push_back(next);
        if (kind == Step::Found) break;
    }
    return reached;
}

Steps Nfa::Advance(uint8_t letter, const Steps& steps) {
    AddCost(steps.size());
    Steps next;
    for (const int step : steps)
        if (m_steps[step].Kind == Step::Letter && m_sets[m_steps[step].Other][letter])
            next.push_back(m_steps[step].Next);
    Steps reached = EpsilonClosure(next, nullptr);
    AddCost(5 * reached.size()); // accounts for looking them up and storing them
    return reached;
}

}

// ---- The transition table of the deterministic automaton (DFA)

// State numbers must leave MatchEndBit free, and the table should fit into the processor's cache.
constexpr size_t MaxStates = 0x8000, MaxTableSize = 1 << 19;
constexpr uint16_t Dead = 0; // the state without any possible match
// This bit is added to the next state if a match ends before the letter that leads there.
constexpr uint16_t MatchEndBit = 0x8000;
constexpr uint16_t TextEndClass = 0; // the letter class for the end of the text

WordPattern::WordPattern(std::string_view pattern) {
    Nfa search(Parser(pattern).Read());
    ClassifyLetters(search.Sets());
    using State = std::pair<Side, Steps>; // what precedes the position, if it matters, and the NFA states
    std::map<State, uint16_t> numbers;
    std::vector<const State*> states;
    const auto numberOf = [&](Side before, Steps steps) {
        const auto [entry, isNew] = numbers.try_emplace({search.HasAnchors(steps) ? before : Nothing, std::move(steps)},
                                                        uint16_t(states.size()));
        if (isNew) states.push_back(&entry->first);
        return entry->second;
    };
    numberOf(Nothing, {}); // Dead
    for (const Side before : Sides) m_startStates[before] = numberOf(before, search.Begin());
    for (size_t i = 0; i < states.size(); ++i) {
        if (states.size() > MaxStates || m_transitions.size() > MaxTableSize)
            throw FormatException("The pattern is too complicated.");
        const auto& [before, steps] = *states[i];
        std::array<Steps, 3> reached;
        for (const Side after : Sides) {
            const Neighbours neighbours{before, after};
            reached[after] = search.EpsilonClosure(steps, &neighbours);
        }
        m_transitions.push_back(search.HasFound(reached[Nothing]) ? MatchEndBit : 0);
        for (const uint8_t letter : m_classExamples) {
            const Side side = SideOf(letter);
            const uint16_t next = numberOf(side, search.Advance(letter, reached[side]));
            m_transitions.push_back(next | (search.HasFound(reached[side]) ? MatchEndBit : 0));
        }
    }
}

void WordPattern::ClassifyLetters(const std::vector<Letters>& sets) {
    std::map<std::vector<bool>, uint16_t> kinds;
    for (int letter = 0; letter < 256; ++letter) {
        std::vector<bool> isInSet = {WordCharacters[letter]};
        for (const Letters& set : sets) isInSet.push_back(set[letter]);
        const auto [kind, isNew] = kinds.try_emplace(std::move(isInSet), uint16_t(kinds.size() + 1));
        if (isNew) m_classExamples.push_back(uint8_t(letter));
        m_letterClasses[letter] = kind->second;
    }
}

std::vector<WordPattern::Match> WordPattern::FindAll(std::string_view text) const {
    // A search starts at each letter and continues until no match is possible any more.
    std::vector<uint32_t> begins;
    std::vector<uint16_t> states;
    std::vector<size_t> ends(text.size()); // where the match that starts at each letter ends
    Side before = Nothing;
    for (size_t position = 0; position <= text.size(); ++position) {
        uint16_t letterClass = TextEndClass;
        if (position < text.size()) {
            letterClass = m_letterClasses[uint8_t(text[position])];
            begins.push_back(uint32_t(position));
            states.push_back(m_startStates[before]);
            before = SideOf(text[position]);
        }
        size_t activeCount = 0;
        for (size_t i = 0; i < states.size(); ++i) {
            const uint16_t next = m_transitions[states[i] * (m_classExamples.size() + 1) + letterClass];
            if (next & MatchEndBit) ends[begins[i]] = position;
            begins[activeCount] = begins[i];
            states[activeCount] = next & ~MatchEndBit;
            activeCount += states[activeCount] != Dead;
        }
        begins.resize(activeCount);
        states.resize(activeCount);
    }
    std::vector<Match> matches;
    for (size_t begin = 0; begin < text.size(); begin = std::max(ends[begin], begin + 1))
        if (ends[begin] > begin) matches.push_back({begin, ends[begin]});
    return matches;
}
