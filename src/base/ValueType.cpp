#include "base/ValueType.h"

#include "base/DateTime.h"
#include "base/Decimal.h"
#include "base/Errors.h"
#include "base/Json.h"
#include "base/RecordType.h"

namespace base {

namespace {
/// Makes the copy refer to the original's object. Returns false if the copy needs an object of its own.
bool TryShareObject(const ValueType& type, const void* from, void* to, const IObjectCopies* copies) {
    if (!type.Holder->Share) return false;
    const Object* object = copies && type.Reference ? type.Reference->Get(from) : nullptr;
    if (object && !copies->CopyOf(*object)) return false; // CopyOf returns null if the object must be copied, too
    type.Holder->Share(to, from);
    return true;
}

void CopyHolder(const ValueType& type, const void* from, void* to, const IObjectCopies* copies) {
    if (TryShareObject(type, from, to, copies)) return;
    const HolderAccess& holder = *type.Holder;
    const void* held = holder.Get(from);
    holder.Reset(to);
    if (!held) return;
    void* target = holder.Make(to);
    if (!target) throw NotSupportedException("Can't copy an object: its class has no usable default constructor.");
    CopyValue(*type.Item, held, target, copies);
}

void CopyReference(const ReferenceAccess& reference, const void* from, void* to, const IObjectCopies* copies) {
    const Object* object = reference.Get(from);
    if (object && copies) object = copies->CopyOf(*object);
    reference.Set(to, object, /*owner*/ object);
}

void CopyItems(const ValueType& type, const void* from, void* to, const IObjectCopies* copies) {
    type.Container->Clear(to);
    type.Each(from, [&](const void* key, const void* item) {
        type.Add(to, [&](void* newKey, void* newItem) {
            if (key) CopyValue(*type.Key, key, newKey, copies);
            CopyValue(*type.Item, item, newItem, copies);
        });
    });
}

bool AreHeldEqual(const ValueType& type, const void* a, const void* b) {
    const void* left = type.Holder->Get(a);
    const void* right = type.Holder->Get(b);
    return left == right || (left && right && AreEqual(*type.Item, left, right));
}

bool AreItemsEqual(const ValueType& type, const void* a, const void* b) {
    if (type.Container->Count(a) != type.Container->Count(b)) return false;
    std::vector<std::pair<const void*, const void*>> left;
    type.Each(a, [&](const void* key, const void* item) { left.emplace_back(key, item); });
    bool areEqual = true;
    auto other = left.begin();
    type.Each(b, [&](const void* key, const void* item) {
        areEqual =
            areEqual && (!key || AreEqual(*type.Key, other->first, key)) && AreEqual(*type.Item, other->second, item);
        ++other;
    });
    return areEqual;
}
}

void CopyValue(const ValueType& type, const void* from, void* to, const IObjectCopies* copies) {
    switch (type.Kind) {
    case ValueKind::Text: *static_cast<std::string*>(to) = ValueAs<std::string>(from); break;
    case ValueKind::Bytes: *static_cast<Bytes*>(to) = ValueAs<Bytes>(from); break;
    case ValueKind::AsText: type.Text->Copy(from, to); break;
    case ValueKind::Json: *static_cast<Json*>(to) = ValueAs<Json>(from); break;
    case ValueKind::Record: CopyMembers(type.Record(from), type.Record(to), copies); break;
    case ValueKind::Holder: CopyHolder(type, from, to, copies); break;
    case ValueKind::Reference: CopyReference(*type.Reference, from, to, copies); break;
    case ValueKind::List:
    case ValueKind::Dictionary: CopyItems(type, from, to, copies); break;
    default: std::memcpy(to, from, type.Size);
    }
}

bool AreEqual(const ValueType& type, const void* a, const void* b) {
    switch (type.Kind) {
    case ValueKind::Float: return ValueAs<float>(a) == ValueAs<float>(b);
    case ValueKind::Double: return ValueAs<double>(a) == ValueAs<double>(b);
    case ValueKind::Text: return ValueAs<std::string>(a) == ValueAs<std::string>(b);
    case ValueKind::Bytes: return ValueAs<Bytes>(a) == ValueAs<Bytes>(b);
    case ValueKind::Decimal: return ValueAs<Decimal>(a) == ValueAs<Decimal>(b);
    case ValueKind::DateTime: return ValueAs<DateTime>(a) == ValueAs<DateTime>(b);
    case ValueKind::AsText: return type.Text->AreEqual(a, b);
    case ValueKind::Json: return ValueAs<Json>(a) == ValueAs<Json>(b);
    case ValueKind::Record: return AreEqual(type.Record(a), type.Record(b));
    case ValueKind::Holder: return AreHeldEqual(type, a, b);
    case ValueKind::Reference: return type.Reference->Get(a) == type.Reference->Get(b);
    case ValueKind::List:
    case ValueKind::Dictionary: return AreItemsEqual(type, a, b);
    default: return std::memcmp(a, b, type.Size) == 0;
    }
}

}
