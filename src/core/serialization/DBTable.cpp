/*
 * Parses the table and column declarations of a record description into attributes, or returns
 * nullopt where there is none.
 */
#include "core/serialization/DBTable.h"

#include "base/Text.h"

namespace BX::Core::Serialization {

std::optional<DBTableAttribute> GetDBTable(const base::RecordType& type) {
    if (!type.Table()) return std::nullopt;
    return DBTableAttribute{type.Table(), base::ParseEnum<DBQueryType>(type.TableQueries())};
}

std::optional<DBFieldAttribute> GetDBField(const base::Member& member) {
    if (!member.Column) return std::nullopt;
    const auto words = base::Split(member.Column, " ");
    DBFieldAttribute field{words[0], DBType()};
    // The words after the name can be in any order. "id key Integer Array" gives the name id,
    // IsKey, and both type flags combined.
    for (size_t i = 1; i < words.size(); ++i)
        if (words[i] == "key")
            field.IsKey = true;
        else if (words[i] == "serial")
            field.IsSerial = true;
        else
            field.FieldType |= base::ParseEnum<DBType>(words[i]);
    return field;
}

}
