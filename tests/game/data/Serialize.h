#pragma once

#include "base/BinaryWriter.h"
#include "base/Errors.h"
#include "base/Wire.h"

/// Returns the wire format of a record.
template <class T> base::Bytes Serialize(const T& record) {
    base::BinaryWriter writer;
    writer.Write(record);
    return base::ToBytes(writer.Written());
}
