#pragma once

#include "base/Record.h"
#include "game/data/records/Tasks.h"

/// Copies all described members, including the objects that they share with other records.
void CopyDeeply(base::AnyRecord from, base::AnyRecord to);

/// Returns a copy that shares nothing with the message or the balance that the record came from. If a member can refer
/// to objects of several classes, the record needs an overload, as for the progress of a task below.
template <class T> T DeepCopy(const T& record) {
    T copy;
    CopyDeeply(base::RecordAccess::Of(record), base::RecordAccess::Of(copy));
    return copy;
}
ZR_Core::TaskProgressDesc DeepCopy(const ZR_Core::TaskProgressDesc& progress);
