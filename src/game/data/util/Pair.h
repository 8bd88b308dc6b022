/*
 * Joins two values in a record type. The accessors return references into the pair, so these are
 * valid only as long as it exists.
 */
#pragma once

#include "base/DescribeTemplate.h"
#include "base/Format.h"

namespace ZR_Core::Utils {

/// A key and its value, stored as { "m_key": ..., "m_value": ... }.
template <class K, class V> class Pair {
public:
    Pair() = default;
    Pair(K key, V value) : m_key(std::move(key)), m_value(std::move(value)) {}
    const K& Key() const { return m_key; }
    const V& Value() const { return m_value; }
    std::string ToString() const { return base::Format("[{0}, {1}]", m_key, m_value); }
    RECORD(Pair)

private:
    // The braces make numbers zero and pointers null in a default pair.
    K m_key{};
    V m_value{};
};

DESCRIBE_TEMPLATE((class K, class V), (Pair<K, V>), m_key, m_value)

}
