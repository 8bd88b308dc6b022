#pragma once

#include "base/Record.h"

/// Copies all described members, and the objects that they share with other records as well.
void CopyDeeply(base::AnyRecord from, base::AnyRecord to);

/// A record for whoever keeps it: nothing of it belongs to the message or the balance that it came with.
template <class T> T OwnCopy(const T& record) {
    T copy;
    CopyDeeply(base::RecordAccess::Of(record), base::RecordAccess::Of(copy));
    return copy;
}
