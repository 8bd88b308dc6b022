#pragma once

#include "base/Wire.h"

namespace ZR_MultiplayerCore {

/// Writes the keys of a dictionary as numbers of type K. Used for the members in WIRE(...):
///
///     KeysAs<uint8_t>(Scores)
///     KeysAs<int32_t>(As<uint16_t>(AccountScores))    the values become uint16_t
template <class K, class ValueFormat> struct KeysAsFormat {
    template <class D> static void Write(base::BinaryWriter& writer, const D& dictionary) {
        writer.Write(
            dictionary, [&writer](auto key) { writer.Write(static_cast<K>(key)); },
            [&writer](const auto& value) { ValueFormat::Write(writer, value); });
    }
    template <class D> static void Read(base::BinaryReader& reader, D& dictionary) {
        reader.Read(
            dictionary, [&reader] { return static_cast<typename D::key_type>(reader.Read<K>()); },
            [&reader] { return base::wire::NewItem<ValueFormat, typename D::mapped_type>(reader); });
    }
};

template <class K, class F> auto KeysAs(F&& field) {
    return base::wire::WithFormat<KeysAsFormat<K, base::wire::FormatOf<F>>>(std::forward<F>(field));
}

}
