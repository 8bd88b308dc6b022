#include "base/RecordType.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Text.h"

namespace base {

namespace {
/// Removes the next entry from the list and returns it. Commas inside brackets and quotes don't separate entries.
std::string_view PopEntry(std::string_view& text) {
    int depth = 0;
    bool isQuoted = false;
    size_t end = 0;
    for (; end < text.size() && (text[end] != ',' || depth || isQuoted); ++end) {
        if (text[end] == '"') isQuoted = !isQuoted;
        if (isQuoted) continue;
        if (std::string_view("(<{").find(text[end]) != text.npos) ++depth;
        if (std::string_view(")>}").find(text[end]) != text.npos) --depth;
    }
    const std::string_view entry = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return entry;
}

/// The member's name in an entry such as "Column(Secret(Token), "a_token Text")": the first name that isn't followed by
/// a parenthesis.
std::string_view MemberNameOf(std::string_view entry) {
    const std::string_view first = entry.substr(0, entry.find_first_of(",)"));
    return Trim(first.substr(first.rfind('(') + 1));
}

std::vector<const ClassTraits*>& DescribedClasses() {
    [[clang::no_destroy]] static std::vector<const ClassTraits*> classes;
    return classes;
}

/// Maps full names to classes, and also short names, if they are unique.
std::unordered_map<std::string_view, const RecordType*> IndexClassNames() {
    std::unordered_map<std::string_view, const RecordType*> names;
    for (const RecordType* type : RecordType::All()) {
        const std::string_view name = type->Name();
        const auto [found, isNew] = names.try_emplace(name.substr(name.rfind('.') + 1), type);
        if (!isNew) found->second = nullptr;
    }
    for (const RecordType* type : RecordType::All()) names[type->Name()] = type;
    return names;
}
}

RecordRegistration::RecordRegistration(const ClassTraits& traits) { DescribedClasses().push_back(&traits); }

const std::vector<const RecordType*>& RecordType::All() {
    [[clang::no_destroy]] static const auto all = [] {
        std::vector<const RecordType*> types;
        for (const ClassTraits* traits : DescribedClasses()) types.push_back(&traits->Type());
        return types;
    }();
    return all;
}

const RecordType* RecordType::Find(std::string_view name) {
    [[clang::no_destroy]] static const auto names = IndexClassNames();
    const auto found = names.find(name);
    return found == names.end() ? nullptr : found->second;
}

JsonScalar ScalarOf(const std::any& argument) {
    if (const auto* text = std::any_cast<std::string>(&argument)) return *text;
    if (const auto* text = std::any_cast<const char*>(&argument)) return *text;
    if (const auto* number = std::any_cast<int32_t>(&argument)) return int64_t{*number};
    if (const auto* number = std::any_cast<float>(&argument)) return double{*number};
    if (const auto* number = std::any_cast<double>(&argument)) return *number;
    return std::monostate();
}

void ThrowBadArguments() { throw ArgumentException("Wrong arguments for this operation."); }

void MemberList::Add(const void* record, size_t offsetOfBase, std::initializer_list<DescribeEntry> entries) {
    for (const DescribeEntry& entry : entries) {
        const std::string_view name = MemberNameOf(PopEntry(m_text));
        const uint32_t offset =
            entry.Address ? static_cast<const char*>(entry.Address) - static_cast<const char*>(record) : 0;
        if (entry.Type) {
            m_type.m_members.push_back({name, entry.JsonName ? entry.JsonName : name, entry.Type, entry.Access, &m_type,
                                        offset, entry.Marks, entry.Column, entry.Label});
        } else if (entry.Base) {
            m_type.Inherit(entry.Base(), offsetOfBase);
        } else if (entry.Operation) {
            m_type.m_operations.push_back({name, offset, entry.Operation});
        } else if (entry.Event) {
            m_type.m_events.push_back({name, offset, entry.Event});
        } else if (entry.Queries) {
            m_type.m_table = entry.Column; // here, the table's name
            m_type.m_tableQueries = entry.Queries;
        } else {
            m_type.m_marks |= entry.Marks;
        }
    }
}

namespace {
template <class Part> void AddInherited(std::vector<Part>& parts, const std::vector<Part>& inherited, size_t offset) {
    for (Part part : inherited) {
        part.Offset += offset;
        parts.push_back(part);
    }
}
}

RecordType::RecordType(const ClassTraits& traits, std::string_view text)
    : m_traits(traits), m_name(TypeName(traits.Info)) {
    MemberList members(*this, text);
    traits.ListMembers(members);
    if (m_base) {
        AddInherited(m_members, m_base->m_members, m_baseOffset);
        AddInherited(m_operations, m_base->m_operations, m_baseOffset);
        AddInherited(m_events, m_base->m_events, m_baseOffset);
    }
    ChooseJsonMembers();
}

void RecordType::ChooseJsonMembers() {
    for (Member& member : m_members) {
        const bool isHidden = &member != FindMember(member.Name); // by a member of the same name in a derived class
        if (isHidden || !IsInJson(member)) continue;
        if (Is(MemberMarks::Required)) member.Marks |= MemberMarks::Required;
        m_jsonMembers.push_back(&member);
    }
}

void RecordType::Inherit(const RecordType& base, size_t offset) {
    m_base = &base;
    m_baseOffset = offset;
    m_marks = base.m_marks;
    m_table = base.m_table;
    m_tableQueries = base.m_tableQueries;
}

bool RecordType::IsInJson(const Member& member) const {
    if (m_table) return member.Column || member.Is(MemberMarks::InJson);
    if (member.Is(MemberMarks::InJsonObject)) return Is(MemberMarks::InJsonObject);
    return !member.Is(MemberMarks::NotInJson);
}

bool RecordType::Is(const RecordType& base) const noexcept {
    const RecordType* type = this;
    while (type && type != &base) type = type->m_base;
    return type;
}

const Member* RecordType::FindMember(std::string_view name) const noexcept {
    const auto found = std::ranges::find(m_members, name, &Member::Name);
    return found == m_members.end() ? nullptr : &*found;
}

const Operation* RecordType::FindOperation(std::string_view name) const noexcept {
    const auto found = std::ranges::find(m_operations, name, &Operation::Name);
    return found == m_operations.end() ? nullptr : &*found;
}

const EventMember* RecordType::FindEvent(std::string_view name) const noexcept {
    const auto found = std::ranges::find(m_events, name, &EventMember::Name);
    return found == m_events.end() ? nullptr : &*found;
}

size_t RecordType::OffsetOf(const RecordType& base) const {
    size_t offset = 0;
    for (const RecordType* type = this; type != &base; type = type->m_base) {
        if (!type) throw InvalidCastException(m_name + " isn't of type " + base.Name() + ".");
        offset += type->m_baseOffset;
    }
    return offset;
}

void* RecordType::NewAs(const RecordType& base) const {
    const size_t offset = OffsetOf(base);
    if (!m_traits.Create) throw NotSupportedException("Can't create a new " + m_name + ".");
    const std::align_val_t alignment{m_traits.Alignment};
    void* memory = m_traits.Alignment > __STDCPP_DEFAULT_NEW_ALIGNMENT__ ? operator new(m_traits.Size, alignment) :
                                                                         operator new(m_traits.Size);
    m_traits.Create(memory);
    return static_cast<char*>(memory) + offset;
}

void ClearRecord(AnyRecord record) {
    // Needs a new default record each time, because records mustn't share the objects that their members refer to.
    const ClassTraits& traits = record.Type.Traits();
    if (!traits.Create) throw NotSupportedException("Can't create a new " + record.Type.Name() + ".");
    void* defaultRecord = __builtin_alloca_with_align(traits.Size, 8 * 64); // the alignment is in bits
    traits.Create(defaultRecord);
    CopyMembers({record.Type, defaultRecord}, record);
    traits.Destroy(defaultRecord);
}

void CopyMembers(AnyRecord from, AnyRecord to, const IObjectCopies* copies) {
    const RecordType& commonType = from.Type.Is(to.Type) ? to.Type : from.Type;
    const char* source = static_cast<const char*>(from.Object) + from.Type.OffsetOf(commonType);
    char* target = static_cast<char*>(const_cast<void*>(to.Object)) + to.Type.OffsetOf(commonType);
    for (const Member& member : commonType.Members())
        member.Get(source, [&](const void* value) {
            member.Set(target, [&](void* targetValue) { CopyValue(*member.Type, value, targetValue, copies); });
        });
}

bool AreEqual(AnyRecord a, AnyRecord b) {
    return &a.Type == &b.Type && std::ranges::all_of(a.Type.Members(), [&](const Member& member) {
        bool isEqual = false;
        member.Get(a.Object, [&](const void* left) {
            member.Get(b.Object, [&](const void* right) { isEqual = AreEqual(*member.Type, left, right); });
        });
        return isEqual;
    });
}

}
