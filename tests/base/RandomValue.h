/*
 * Walks the description of a record and gives each member random content, so one filler serves all
 * described types. Fill for a record sets its members through their descriptions; Fill for a value
 * chooses the content by the kind of the value, and nested records, holders and containers lead
 * back into both. Nesting depth and secrecy are kept in the filler during this recursion, so
 * threads can't share one. The same seed and the same calls repeat the same choices.
 */
#pragma once

#include "base/DateTime.h"
#include "base/Decimal.h"
#include "base/Json.h"
#include "base/RecordType.h"

#include <memory>
#include <random>

// Fills values of any described type with random content.

namespace base::tests {

/// Creates a record whose class is only known by its description.
inline std::shared_ptr<void> NewRecord(const RecordType& type) {
    const ClassTraits& traits = type.Traits();
    // Storage is raw because the class is unknown here; Create then constructs the record in it.
    void* memory = ::operator new(traits.Size, std::align_val_t(traits.Alignment));
    traits.Create(memory);
    // The deleter destroys the record before freeing its memory, with the alignment used to
    // allocate it. It refers to the traits, so they have to outlive the record.
    return {memory, [&traits](void* record) {
                traits.Destroy(record);
                ::operator delete(record, std::align_val_t(traits.Alignment));
            }};
}

// With NeverDefault, members are filled again while they equal those of a newly created record.
enum class Values : uint8_t { Any, NeverDefault };

class RandomFiller {
public:
    /// Part of every secret text.
    static constexpr std::string_view SecretMark = "hush";

    explicit RandomFiller(uint32_t seed, Values values = Values::Any) : m_random(seed), m_values(values) {}

    // Tries each member up to 50 times, until a value is accepted and, with NeverDefault, differs
    // from the default. After that it moves on without an error, as for an enum with a single
    // entry. Types without Create have no default to compare with.
    void Fill(const RecordType& type, void* record) {
        const auto defaultRecord = m_values == Values::NeverDefault && type.Traits().Create ? NewRecord(type) : nullptr;
        for (const Member& member : type.Members())
            for (int tries = 0; tries < 50; ++tries)
                if (TrySet(member, record) && !HasDefaultValue(member, record, defaultRecord.get())) break;
    }

private:
    static constexpr int MaxDepth = 6; // records may contain records of their own type
    // Gives 0 to end - 1, so end must be positive. Unlike the standard distributions, the plain
    // remainder gives the same numbers with every standard library.
    int RandomNumber(int end) { return static_cast<int>(m_random() % static_cast<uint32_t>(end)); }

    // Get hands the value to a callback, so the comparison is nested in two of them. Without a
    // default record nothing counts as default.
    static bool HasDefaultValue(const Member& member, const void* record, const void* defaultRecord) {
        bool isEqual = false;
        if (defaultRecord)
            member.Get(record, [&](const void* value) {
                member.Get(defaultRecord,
                           [&](const void* defaultValue) { isEqual = AreEqual(*member.Type, value, defaultValue); });
            });
        return isEqual;
    }

    /// Returns false if the member rejects the value. For example, the type of a reward determines the class of its
    /// contents, and types without such a class are rejected.
    bool TrySet(const Member& member, void* record) {
        try {
            member.Set(record, [&](void* value) {
                // Applies to the items of a list too, but the members of a nested record set it
                // again from their own marks.
                m_isSecret = member.Is(MemberMarks::Secret);
                Fill(*member.Type, value);
                m_isSecret = false;
            });
            return true;
        } catch (const Exception&) {
            return false;
        }
    }

    std::string RandomText() {
        // Includes characters that JSON must escape and letters of two, three and four bytes in
        // UTF-8.
        static constexpr std::string_view Pieces[] = {"a", "Z", "7", " ", "\"", "\n", "ё", "€", "𝄞"};
        std::string text(m_isSecret ? SecretMark : "");
        for (int left = RandomNumber(6); left > 0; --left) text += Pieces[RandomNumber(std::size(Pieces))];
        return text;
    }

    void Fill(const ValueType& type, void* value) {
        // Small numbers, since some wire formats are narrower than the members.
        if (UseNumber(type.Kind, value, [&](auto& number) {
                number = static_cast<std::remove_reference_t<decltype(number)>>(RandomNumber(100));
            }))
            return;
        switch (type.Kind) {
        case ValueKind::Text: *static_cast<std::string*>(value) = RandomText(); break;
        case ValueKind::Bytes:
            static_cast<Bytes*>(value)->assign(RandomNumber(5), static_cast<uint8_t>(RandomNumber(256)));
            break;
        // The random part is below 2^32 ticks of 100 ns, so the dates lie within about seven
        // minutes.
        case ValueKind::DateTime:
            *static_cast<DateTime*>(value) = DateTime(630'000'000'000'000'000 + m_random(), DateTimeKind::Utc);
            break;
        // Eighths have at most three decimals and are exact, such as 999 / 8 = 124.875.
        case ValueKind::Decimal: *static_cast<Decimal*>(value) = Decimal(RandomNumber(1000)) / Decimal(8); break;
        case ValueKind::Enum: FillEnum(type, value); break;
        case ValueKind::Record:
            FillNested([&] {
                const AnyRecord record = type.Record(value);
                Fill(record.Type, const_cast<void*>(record.Object));
            });
            break;
        case ValueKind::Holder:
            FillNested([&] {
                void* held = type.Holder->Get(value);
                // An empty holder stays empty in one of three cases, so that null gets covered as
                // well.
                if (!held && RandomNumber(3) > 0) held = type.Holder->Make(value);
                if (held) Fill(*type.Item, held);
            });
            break;
        case ValueKind::List:
        case ValueKind::Dictionary:
            // Cleared outside FillNested, so that a container at the depth limit ends up empty
            // instead of keeping old items.
            type.Container->Clear(value);
            FillNested([&] { FillContainer(type, value); });
            break;
        default: break;
        }
    }

    // Copies the low bytes of the 64-bit number, which relies on little-endian order. The enum
    // needs at least one entry.
    void FillEnum(const ValueType& type, void* value) {
        const auto& entries = type.Enum().Entries();
        const int64_t number = entries[RandomNumber(static_cast<int>(entries.size()))].Value;
        std::memcpy(value, &number, type.Size);
    }

    void FillContainer(const ValueType& type, void* value) {
        // The number counts down and also serves as the key, so three entries get the keys 3, 2
        // and 1.
        for (int number = RandomNumber(4); number > 0; --number)
            type.Add(value, [&](void* key, void* item) {
                if (key) FillKey(*type.Key, key, number);
                if (type.Item->Kind == ValueKind::Holder && !type.Item->Holder->Get(item))
                    type.Item->Holder->Make(item); // lists don't contain null
                Fill(*type.Item, item);
            });
    }
    /// Different numbers give different keys, if the type has enough values.
    void FillKey(const ValueType& type, void* key, int number) {
        // With two entries, the numbers 3 and 1 both select entry 1, so such keys repeat.
        if (type.Kind == ValueKind::Enum) {
            const auto& entries = type.Enum().Entries();
            std::memcpy(key, &entries[number % entries.size()].Value, type.Size);
        } else if (type.Kind == ValueKind::Text) {
            *static_cast<std::string*>(key) = std::to_string(number);
        } else {
            UseNumber(type.Kind, key,
                      [&](auto& to) { to = static_cast<std::remove_reference_t<decltype(to)>>(number); });
        }
    }

    // Ends the recursion of types that contain themselves: at the depth limit the value is left as
    // it is.
    template <class F> void FillNested(F fill) {
        if (m_depth == MaxDepth) return;
        ++m_depth;
        fill();
        --m_depth;
    }

    std::mt19937 m_random;
    const Values m_values;
    int m_depth = 0;
    bool m_isSecret = false;
};

}
