/*
 * Copies a record's members, with new objects in place of shared ones, as CopyOf returns null.
 */
#include "village/session/OwnCopy.h"

void CopyDeeply(base::AnyRecord from, base::AnyRecord to) {
    struct OfAll : base::IObjectCopies {
        const base::Object* CopyOf(const base::Object&) const override { return nullptr; }
    };
    const OfAll copies;
    base::CopyMembers(from, to, &copies);
}
