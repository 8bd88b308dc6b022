#pragma once

#include "base/Record.h"
#include "game/data/records/Tasks.h"

/// Copies all described members, and the objects that they share with other records as well.
void CopyDeeply(base::AnyRecord from, base::AnyRecord to);

/// A record for whoever keeps it: nothing of it belongs to the message or the balance that it came with. Where a member
/// may refer to objects of several classes, say how to copy it, as for the progress of a task below.
template <class T> T OwnCopy(const T& record) {
    T copy;
    CopyDeeply(base::RecordAccess::Of(record), base::RecordAccess::Of(copy));
    return copy;
}
ZR_Core::TaskProgressDesc OwnCopy(const ZR_Core::TaskProgressDesc& progress);
