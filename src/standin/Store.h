#pragma once

#include "async/TaskCompletionSource.h"
#include "base/RecordJson.h"
#include "base/Timer.h"
#include "base/WholeRecord.h"
#include "core/events/Event.h"
#include "net/core/NetworkThread.h"
#include "standin/StoreFile.h"

#include <filesystem>

namespace StandIn {

/// For a timer: an object does its work on the thread, unless it has gone by then.
template <class T>
std::function<void()> OnThread(base::Ref<base::SyncContext> thread, T* object,
                               std::type_identity_t<void (*)(T&)> work) {
    return [thread = std::move(thread), object = base::Weak(object), work] {
        thread->Post([object, work] {
            if (const auto here = object.Lock()) work(*here);
        });
    };
}

/// What the servers keep, whatever is switched off: records of all kinds in one file. It also names the thread on which
/// the rules of all servers run, one after the other; only that thread uses it, once the servers have begun.
///
/// Clients are answered when the disk has all that the answer tells. What nobody was told is written within a second.
class Store : public base::Object {
public:
    /// The file of a test: there is none, and all ends with the store. Until clients come, the test's own thread may
    /// use it.
    static constexpr char InMemory[] = ":memory:";

    /// Throws FileInUseException when other servers use the file. Of a damaged one it keeps what can be read: see
    /// TakeLoss.
    explicit Store(const std::filesystem::path& file = InMemory,
                   base::Ref<base::SyncContext> thread = BX::Network::NetworkThread::Instance());
    ~Store() override;

    const base::Ref<base::SyncContext> Thread;

    /// Turns have come to nothing, from the one with this number on. Whoever remembers what he has read in them forgets
    /// that.
    ActionNative<int64_t> EventUndone;
    /// The number of the present turn, or of the last one.
    int64_t TurnNumber() const { return m_turnNumber; }

    /// What follows from one question of a client: all of it if Keep is called, or else nothing.
    class Turn {
    public:
        explicit Turn(Store& store);
        Turn(const Turn&) = delete;
        ~Turn();
        void Keep();

    private:
        const base::Ref<Store> m_store;
        const size_t m_toldBefore;
        bool m_isOpen = true;
    };

    /// Runs when the disk has everything up to the end of this turn, and never when the turn comes to nothing.
    void Tell(base::Action tell);
    /// Writes everything now.
    void Save();
    /// From now on there is always a good copy of the file, which helps when that is damaged.
    void KeepCopies();
    /// What has been lost with a damaged file. Once this turn is kept, nobody is told again.
    StoreLoss TakeLoss();
    /// It can't be read any more.
    ActionNative<StoreLoss> EventLost;
    /// What this turn removes and replaces mustn't stay anywhere in the database's files. Only for rare cases, since
    /// the whole file is written anew.
    void LeaveNoTrace() { m_leavesNoTrace = true; }

    /// Takes a turn on Thread, and answers when the disk has what came of it. For any thread.
    template <class F> auto AskAsync(F question) -> Duskel::Async::Task<std::invoke_result_t<F>>;

    // ---- For Records

    struct Found {
        int64_t Id;
        std::string Text;
    };
    std::vector<Found> Find(const std::string& kind);
    std::vector<Found> Find(const std::string& kind, int64_t id);
    std::vector<Found> Find(const std::string& kind, const std::string& key);
    void Put(const std::string& kind, int64_t id, const std::string& key, const std::string& text);
    void Remove(const std::string& kind, int64_t id);
    /// Removes all records of a kind but the ones with the highest numbers.
    void KeepNewest(const std::string& kind, int64_t count);
    /// Does the same when the servers start, and gives the room of what has gone back to the disk. There is only
    /// something to do if KeepNewest wasn't called each time.
    void Shrink(const std::string& kind, int64_t count);
    /// Puts a record aside that can't be read. The log names it, and everybody else goes on.
    void PutAside(const std::string& kind, int64_t id, const std::exception_ptr& reason);
    int64_t NewId(const std::string& kind, int64_t first);

private:
    void Begin();
    std::vector<Database::Row> Write(Sql statement, const std::vector<Database::Value>& values);
    void Undo() noexcept;
    void RemoveTraces() noexcept;

    const std::filesystem::path m_file;
    const std::optional<base::File> m_lock; // none in memory
    Database m_database;
    std::optional<StoreCopy> m_copy; // once copies are kept
    base::Timer m_saveSoon, m_copySoon;
    bool m_isChanged = false; // since it was last written
    bool m_leavesNoTrace = false;
    int m_turns = 0; // open ones, each inside the one before
    int64_t m_turnNumber = 0, m_savedTurn = 0;
    std::vector<base::Action> m_told;
};

template <class F> auto Store::AskAsync(F question) -> Duskel::Async::Task<std::invoke_result_t<F>> {
    const Duskel::Async::TaskCompletionSource<std::invoke_result_t<F>> answer;
    Thread->Post([store = base::Ref(this), question = std::move(question), answer]() mutable {
        try {
            Turn turn(*store);
            auto result = question();
            store->Tell([answer, result = std::move(result)]() mutable { answer.TrySetResult(std::move(result)); });
            turn.Keep();
        } catch (...) {
            answer.TrySetException(std::current_exception());
        }
    });
    return answer.Task();
}

/// The records of one kind, each under its number, and if need be also under a text that no other has. They are kept as
/// JSON: a member that is new later has the value of a new record.
template <class T> class Records {
public:
    Records(base::Ref<Store> store, std::string kind) : m_store(std::move(store)), m_kind(std::move(kind)) {}

    std::optional<T> Find(int64_t id) const { return First(m_store->Find(m_kind, id)); }
    std::optional<T> FindByKey(const std::string& key) const { return First(m_store->Find(m_kind, key)); }
    std::vector<T> All() const { return Read(m_store->Find(m_kind)); }

    void Put(int64_t id, const T& record, const std::string& key = {}) {
        m_store->Put(m_kind, id, key, base::ToWholeJson(base::RecordAccess::Of(record)));
    }
    void Remove(int64_t id) { m_store->Remove(m_kind, id); }
    void KeepNewest(int64_t count) { m_store->KeepNewest(m_kind, count); }
    void Shrink(int64_t count) { m_store->Shrink(m_kind, count); }
    /// Removes those that `isOld` says, and returns their numbers. It is asked about the newest one first.
    template <class F> std::vector<int64_t> RemoveOld(F isOld) {
        std::vector<Store::Found> found = m_store->Find(m_kind);
        std::ranges::sort(found, std::greater(), &Store::Found::Id);
        std::vector<int64_t> removed;
        for (const Store::Found& one : found)
            if (const std::optional<T> record = First({one}); record && isOld(*record)) removed.push_back(one.Id);
        for (const int64_t id : removed) Remove(id);
        return removed;
    }
    /// One that no record had before, also none that has gone.
    int64_t NewId(int64_t first = 1) { return m_store->NewId(m_kind, first); }

private:
    std::vector<T> Read(const std::vector<Store::Found>& found) const {
        std::vector<T> records;
        for (const auto& [id, text] : found) try {
                T record;
                base::PopulateWhole(base::RecordAccess::Of(record), text);
                records.push_back(std::move(record));
            } catch (const std::exception&) {
                m_store->PutAside(m_kind, id, std::current_exception());
            }
        return records;
    }
    std::optional<T> First(const std::vector<Store::Found>& found) const {
        std::vector<T> records = Read(found);
        return records.empty() ? std::nullopt : std::optional(std::move(records.front()));
    }

    base::Ref<Store> m_store;
    std::string m_kind;
};

}
