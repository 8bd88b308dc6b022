#pragma once

#include "base/Enum.h"
#include "base/RecordType.h"

// The database tables for records, as declared by Table and Column in a DESCRIBE. The servers on this machine don't
// need them, because they store JSON.

namespace BX::Core::Serialization {

FLAGS(DBQueryType, int32_t, None = 0, DeleteAll = 1, DeleteByKey = 2, Insert = 4, SelectAll = 8, SelectAllByKey = 16,
      UpdateSingleByKey = 32, MultipleInsert = 64, MultipleUpdateByKey = 128, MultipleDeleteByKey = 256,
      MultipleUpsertByKey = 512, Any = 1023)

/// The column types of PostgreSQL. Array and Range are combined with one of the others.
FLAGS(DBType, int32_t, Bigint = 1, Boolean, Box, Bytea, Circle, Char, Date, Double, Integer, Line, LSeg, Money, Numeric,
      Path, Point, Polygon, Real, Smallint, Text, Time, Timestamp, Varchar, Refcursor, Inet, Bit, TimestampTZ,
      TimestampTz = TimestampTZ, Uuid, Xml, Oidvector, Interval, TimeTZ, TimeTz = TimeTZ, Name, Abstime, MacAddr, Json,
      Jsonb, Hstore, InternalChar, Varbit, Unknown, Oid, Xid, Cid, Cidr, TsVector, TsQuery, Regtype = 49, Geometry,
      Citext, Int2Vector, Tid, MacAddr8, Geography, Array = -2147483648, Range = 1073741824)

struct DBTableAttribute {
    std::string_view TableName;
    DBQueryType AllowedQueries;
};

struct DBFieldAttribute {
    std::string_view FieldName;
    DBType FieldType;
    bool IsKey = false;
    bool IsSerial = false;
};

/// Returns nullopt if the record has no table. Throws ArgumentException if the declaration is invalid.
std::optional<DBTableAttribute> GetDBTable(const base::RecordType& type);
/// Returns nullopt if the member has no column.
std::optional<DBFieldAttribute> GetDBField(const base::Member& member);

}
