#pragma once

#include "async/TaskCompletionSource.h"
#include "base/FullRecordJson.h"
#include "base/RecordJson.h"
#include "base/Timer.h"
#include "core/events/Event.h"
#include "net/core/NetworkThread.h"
#include "servers/StoreFile.h"

#include <filesystem>

namespace GameServers {

/// For timers: returns a function that runs `work` on the thread if the object still exists by then.
template <class T>
std::function<void()> RunOnThread(base::Ref<base::SyncContext> thread, T* object,
                                  std::type_identity_t<void (*)(T&)> work) {
    return [thread = std::move(thread), object = base::Weak(object), work] {
        thread->Post([object, work] {
            if (const auto lockedObject = object.Lock()) work(*lockedObject);
        });
    };
}

/// The persistent data of the servers: records of all kinds in one file. It also defines the thread on which the rules
/// of all servers run, one after the other; once the servers have started, only that thread uses the store.
///
/// Clients are answered only once everything that the answer depends on is on disk. Other changes are written within a
/// second.
class Store : public base::Object {
public:
    /// A store for tests that uses no file and is lost when it is destroyed. Until clients connect, the test's own
    /// thread may use it.
    static constexpr char InMemory[] = ":memory:";

    /// Throws FileInUseException if other servers use the file. From a damaged file it recovers what can be read: see
    /// PopLoss.
    explicit Store(const std::filesystem::path& file = InMemory,
                   base::Ref<base::SyncContext> thread = BX::Network::NetworkThread::Instance());
    ~Store() override;

    const base::Ref<base::SyncContext> Thread;

    /// The transactions from this number on were rolled back. Listeners discard everything that they have cached from
    /// them.
    ActionNative<int64_t> EventRolledBack;
    /// The number of the current transaction or, if there is none, of the previous one.
    int64_t TransactionNumber() const { return m_transactionNumber; }

    /// Everything that results from one client request. It is rolled back unless Commit is called.
    class StoreTransaction {
    public:
        explicit StoreTransaction(Store& store);
        StoreTransaction(const StoreTransaction&) = delete;
        ~StoreTransaction();
        void Commit();

    private:
        const base::Ref<Store> m_store;
        const size_t m_callbackCount;
        bool m_isOpen = true;
    };

    /// Runs `callback` once everything up to the end of this transaction is on disk; never, if the transaction is
    /// rolled back.
    void RunAfterCommit(base::Action callback);
    /// Writes everything to disk now.
    void Save();
    /// From now on, keeps a good copy of the file, which is used if the file is damaged.
    void EnableBackups();
    /// Returns what was lost with a damaged file, and clears it once this transaction is committed.
    StoreLoss PopLoss();
    /// Raised when data turns out to be unreadable.
    ActionNative<StoreLoss> EventDataLost;
    /// Makes sure that nothing this transaction deletes or replaces remains anywhere in the database's files. Only for
    /// rare cases, since the whole file is rewritten.
    void PurgeLogOnSave() { m_purgesLog = true; }

    /// Runs `action` in a transaction on Thread, and completes once the result is on disk. Can be called from any
    /// thread.
    template <class F> auto RunTransactionAsync(F action) -> Duskel::Async::Task<std::invoke_result_t<F>>;

    // ---- Used by Records

    struct StoredRecord {
        int64_t Id;
        std::string Text;
    };
    std::vector<StoredRecord> Find(const std::string& kind);
    std::vector<StoredRecord> Find(const std::string& kind, int64_t id);
    std::vector<StoredRecord> Find(const std::string& kind, const std::string& key);
    std::vector<int64_t> FindIds(const std::string& kind);
    void Put(const std::string& kind, int64_t id, const std::string& key, const std::string& text);
    void Remove(const std::string& kind, int64_t id);
    /// Deletes all records of a kind except the `count` with the highest IDs.
    void KeepNewest(const std::string& kind, int64_t count);
    /// Moves a record that can't be read to a separate table and logs it, so that all others can still be used.
    void Quarantine(const std::string& kind, int64_t id, const std::exception_ptr& reason);
    int64_t NewId(const std::string& kind, int64_t first);

private:
    void Begin();
    std::vector<Database::Row> Write(Sql statement, const std::vector<Database::Value>& values);
    void RollBack() noexcept;
    void PurgeLog() noexcept;

    const std::filesystem::path m_file;
    const std::optional<base::File> m_lock; // not set for an in-memory store
    Database m_database;
    std::optional<StoreBackup> m_backup; // set once EnableBackups was called
    base::Timer m_saveTimer, m_backupTimer;
    bool m_isChanged = false; // since the last save
    bool m_purgesLog = false;
    int m_openTransactions = 0; // number of open transactions, each nested in the previous one
    int64_t m_transactionNumber = 0, m_savedTransaction = 0;
    std::vector<base::Action> m_commitCallbacks;
};

template <class F> auto Store::RunTransactionAsync(F action) -> Duskel::Async::Task<std::invoke_result_t<F>> {
    const Duskel::Async::TaskCompletionSource<std::invoke_result_t<F>> answer;
    Thread->Post([store = base::Ref(this), action = std::move(action), answer]() mutable {
        try {
            StoreTransaction transaction(*store);
            auto result = action();
            store->RunAfterCommit(
                [answer, result = std::move(result)]() mutable { answer.TrySetResult(std::move(result)); });
            transaction.Commit();
        } catch (...) {
            answer.TrySetException(std::current_exception());
        }
    });
    return answer.Task();
}

/// The records of one kind, each with an ID and optionally a unique key. They are stored as JSON: members that are
/// added later get the default value of a new record.
template <class T> class Records {
public:
    Records(base::Ref<Store> store, std::string kind) : m_store(std::move(store)), m_kind(std::move(kind)) {}

    std::optional<T> Find(int64_t id) const { return First(m_store->Find(m_kind, id)); }
    std::optional<T> FindByKey(const std::string& key) const { return First(m_store->Find(m_kind, key)); }
    std::vector<T> All() const { return Read(m_store->Find(m_kind)); }

    void Put(int64_t id, const T& record, const std::string& key = {}) {
        m_store->Put(m_kind, id, key, base::ToFullJson(base::RecordAccess::Of(record)));
    }
    void Remove(int64_t id) { m_store->Remove(m_kind, id); }
    void KeepNewest(int64_t count) { m_store->KeepNewest(m_kind, count); }
    /// Deletes the records for which `isOld` returns true, and returns their IDs. The newest is checked first.
    template <class F> std::vector<int64_t> RemoveIf(F isOld) {
        std::vector<Store::StoredRecord> found = m_store->Find(m_kind);
        std::ranges::sort(found, std::greater(), &Store::StoredRecord::Id);
        std::vector<int64_t> removed;
        for (const Store::StoredRecord& stored : found)
            if (const std::optional<T> record = First({stored}); record && isOld(*record)) removed.push_back(stored.Id);
        for (const int64_t id : removed) Remove(id);
        return removed;
    }
    /// Returns an ID that no record has ever had, including deleted ones.
    int64_t NewId(int64_t first = 1) { return m_store->NewId(m_kind, first); }

private:
    std::vector<T> Read(const std::vector<Store::StoredRecord>& found) const {
        std::vector<T> records;
        for (const auto& [id, text] : found) try {
                T record;
                base::PopulateFull(base::RecordAccess::Of(record), text);
                records.push_back(std::move(record));
            } catch (const std::exception&) {
                m_store->Quarantine(m_kind, id, std::current_exception());
            }
        return records;
    }
    std::optional<T> First(const std::vector<Store::StoredRecord>& found) const {
        std::vector<T> records = Read(found);
        return records.empty() ? std::nullopt : std::optional(std::move(records.front()));
    }

    base::Ref<Store> m_store;
    std::string m_kind;
};

}
