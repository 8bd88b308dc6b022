/*
 * Keeps named counters and weak references to collections, and turns the counters into sorted text
 * reports. Each table has its own mutex and hands out copies, so reports are built without
 * blocking the threads that count. DoShapshot stores the current counts, and the Compare methods
 * later list the names whose count differs from them. Without an earlier snapshot, they compare
 * with 0.
 */
#include "devtools/memory/ObjectCounter.h"

#include "base/Format.h"
#include "logging/Logger.h"

namespace BX::Core {

void ObjectCounter::Table::Add(std::string_view name, int32_t change) {
    std::lock_guard guard(m_mutex);
    // Searches by string_view, so that a string is only built for a new name, whose count starts
    // at 0. Entries stay in the map even when their count returns to 0.
    const auto found = m_counts.find(name);
    (found == m_counts.end() ? m_counts[std::string(name)] : found->second) += change;
}
ObjectCounter::Counts ObjectCounter::Table::Copy() const {
    std::lock_guard guard(m_mutex);
    return m_counts;
}
ObjectCounter::Counts ObjectCounter::Table::Snapshot() const {
    std::lock_guard guard(m_mutex);
    return m_snapshot;
}
void ObjectCounter::Table::TakeSnapshot() {
    std::lock_guard guard(m_mutex);
    m_snapshot = m_counts;
}

std::vector<int32_t> ObjectCounter::CollectionTable::Copy() const {
    std::lock_guard guard(m_mutex);
    std::vector<int32_t> counts;
    // The shared pointer keeps the collection alive while it is counted. Destroyed collections
    // leave no gap in the result, so an index can mean a different collection in a later call.
    for (const Entry& entry : m_collections)
        if (const auto collection = entry.Ref.lock()) counts.push_back(entry.Count(collection.get()));
    // An old text. "Deads" are collections that were destroyed.
    if (const size_t dead = m_collections.size() - counts.size())
        Logger::LogWarning("StaticReferencesAnalizer",
                           base::Format("Collections has the Deads WeakReferenceInfo {0} from {1}! ignored.", dead,
                                        m_collections.size()));
    return counts;
}

// ---- Reports

namespace {
struct Row {
    std::string Name; // the full name
    int32_t Weight;   // the sort key
    std::string Text;
    // "CharacterEffect.Tick" gives "Tick". Without a dot, npos + 1 wraps to 0 and gives the whole
    // name.
    std::string_view ShortName() const { return std::string_view(Name).substr(Name.rfind('.') + 1); }
};

/// The report always contains the first row, even if `limit` is 0.
std::string Report(const char* title, std::vector<Row> rows, bool orderByName, int32_t limit) {
    // Rows of equal weight are sorted by short name. The sort is stable, so rows with equal short
    // names keep the map's order by full name.
    std::ranges::stable_sort(rows, [&](const Row& a, const Row& b) {
        return !orderByName && a.Weight != b.Weight ? a.Weight > b.Weight : a.ShortName() < b.ShortName();
    });
    // Written before the rows are cut, so the title shows the full number.
    std::string text = base::Format("{0} {1}:\n", title, rows.size());
    // With 3 rows, a limit of 5 keeps 3, a limit of 2 keeps 2 and a limit of 0 keeps 1.
    if (limit != -1) rows.resize(std::min(rows.size(), size_t(std::max(limit, 1))));
    for (const Row& row : rows) text += row.Name + " - " + row.Text + "\n";
    return text;
}

std::string ToText(const char* title, const ObjectCounter::Table& table, bool orderByName, int32_t limit) {
    std::vector<Row> rows;
    for (const auto& [name, count] : table.Copy()) rows.push_back({name, count, std::to_string(count)});
    return Report(title, std::move(rows), orderByName, limit);
}

std::string Compare(const char* title, const ObjectCounter::Table& table, bool orderByName, int32_t limit) {
    std::vector<Row> rows;
    // A private copy, so the lookup below may insert a 0 for a name that is newer than the
    // snapshot. A count that went from 3 to 10 gives "[3, 10]" and the weight 7.
    auto snapshot = table.Snapshot();
    for (const auto& [name, count] : table.Copy())
        if (const int32_t old = snapshot[name]; old != count)
            rows.push_back({name, count - old, base::Format("[{0}, {1}]", old, count)});
    return Report(title, std::move(rows), orderByName, limit);
}

std::mutex s_collectionsMutex;
// Not destroyed at exit, so that a late call still finds it.
[[clang::no_destroy]] std::vector<int32_t> s_collectionsSnapshot;
}

std::string ObjectCounter::ToStringType(bool orderByName, int32_t limit) {
    return ToText("ToStringType", Types, orderByName, limit);
}
std::string ObjectCounter::ToStringMethod(bool orderByName, int32_t limit) {
    return ToText("ToStringMethod", Methods, orderByName, limit);
}
std::string ObjectCounter::CompareTypeWithShapshot(bool orderByName, int32_t limit) {
    return Compare("CompareTypeWithShapshot", Types, orderByName, limit);
}
std::string ObjectCounter::CompareMethodWithShapshot(bool orderByName, int32_t limit) {
    return Compare("CompareMethodWithShapshot", Methods, orderByName, limit);
}

// The tables are copied one after the other, so counts that change meanwhile can fall between
// them.
void ObjectCounter::DoShapshot() {
    for (Table* table : {&Types, &Methods, &Pointers}) table->TakeSnapshot();
    // Copied before the lock below is taken, so that the two mutexes are never held together.
    auto counts = Collections.Copy();
    std::lock_guard guard(s_collectionsMutex);
    s_collectionsSnapshot = std::move(counts);
}
std::vector<int32_t> ObjectCounter::CollectionsShapshot() {
    std::lock_guard guard(s_collectionsMutex);
    return s_collectionsSnapshot;
}

}
