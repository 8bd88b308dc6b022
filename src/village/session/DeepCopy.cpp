/*
 * Copies records without sharing nested objects between source and copy.
 */
#include "village/session/DeepCopy.h"

void CopyDeeply(base::AnyRecord from, base::AnyRecord to) {
    struct ShareNothing : base::IObjectCopies {
        const base::Object* CopyOf(const base::Object&) const override { return nullptr; } // null: create a copy
    };
    const ShareNothing copies;
    base::CopyMembers(from, to, &copies);
}

ZR_Core::TaskProgressDesc DeepCopy(const ZR_Core::TaskProgressDesc& progress) {
    ZR_Core::TaskProgressDesc copy = progress;
    if (!progress.AdditionalSettings) return copy;
    // The plain copy still refers to the source's settings. A new object, of the class that fits
    // the task type, must replace them before their members are copied.
    copy.AdditionalSettings = ZR_Core::CreateTaskProgressSettings(progress.TaskType());
    CopyDeeply(progress.AdditionalSettings->AsRecord(), copy.AdditionalSettings->AsRecord());
    return copy;
}
