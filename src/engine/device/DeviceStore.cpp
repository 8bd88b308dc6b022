#include "engine/device/DeviceStore.h"

#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/File.h"
#include "base/SecureRandom.h"
#include "base/Thread.h"
#include "base/ThreadPool.h"
#include "core/collections/BXDictionary.h"
#include "engine/device/Seal.h"
#include "logging/Debug.h"

namespace engine {

namespace {
constexpr size_t KeySize = std::tuple_size_v<SealKey>;

/// Creates the key file, unless another instance of the game does so first.
void MakeKey(const std::string& path) {
    SealKey key;
    base::FillSecurely(key);
    const std::string tempPath = path + "." + std::to_string(getpid());
    base::WriteFile(tempPath, key, base::FilePermissions::OwnerOnly);
    std::error_code ignored;
    std::filesystem::create_hard_link(tempPath, path, ignored); // fails if the file exists
    std::filesystem::remove(tempPath);
}
}

struct DeviceStore::Content {
    BXDictionary<std::string, Value> Values;
    BXDictionary<std::string, std::string> Secrets;

    base::Bytes ToBytes() const;
    static Content FromBytes(base::ByteView bytes);
};

struct DeviceStore::Changes {
    bool DeletesAll = false; // deletes all values, before the changes below
    BXDictionary<std::string, std::optional<Value>> Values;
    BXDictionary<std::string, std::string> Secrets; // an empty text deletes the secret

    bool IsEmpty() const { return !DeletesAll && Values.empty() && Secrets.empty(); }
    void Add(const Changes& later) {
        if (later.DeletesAll) Values.Clear();
        DeletesAll |= later.DeletesAll;
        for (const auto& [key, value] : later.Values) Values.Set(key, value);
        for (const auto& [key, text] : later.Secrets) Secrets.Set(key, text);
    }
    void Apply(Content& content) const {
        if (DeletesAll) content.Values.Clear();
        for (const auto& [key, value] : Values)
            if (value)
                content.Values.Set(key, *value);
            else
                content.Values.Remove(key);
        ApplySecrets(content);
    }
    void ApplySecrets(Content& content) const {
        for (const auto& [key, text] : Secrets)
            if (text.empty())
                content.Secrets.Remove(key);
            else
                content.Secrets.Set(key, text);
    }
};

/// The settings file, shared by the store's thread and background saves.
class DeviceStore::File : public base::Object {
public:
    explicit File(const std::filesystem::path& folder)
        : m_folder(folder), m_path(folder / "settings"), m_previousPath(folder / "settings.former") {}

    Content Load();
    /// Queues the changes. Returns true if the caller has to call Flush, which is only necessary once for several
    /// changes.
    bool Add(Changes& changes) {
        std::lock_guard guard(m_pendingLock);
        m_pending.Add(std::exchange(changes, {}));
        return !m_pending.IsEmpty() && !std::exchange(m_isFlushScheduled, true);
    }
    /// Merges all queued changes into the file. If that fails, they stay queued for the next call.
    void Flush();

private:
    Content ReadCurrent();
    void RestorePrevious();
    void Repair(const std::exception_ptr& error);
    const SealKey& Key();
    std::optional<base::File> Lock() const;
    void RemoveLeftovers() const;

    const std::filesystem::path m_folder, m_path;
    const std::filesystem::path m_previousPath; // the previous version, in case the file is damaged
    std::mutex m_pendingLock;
    Changes m_pending;
    bool m_isFlushScheduled = false;
    std::mutex m_lock;     // protects the members below
    Content m_lastContent; // as last read or written
    std::optional<SealKey> m_key;
};

/// Returns nullopt if another instance keeps the lock for too long, or if the lock file can't be created. In the second
/// case, nothing can be saved either.
std::optional<base::File> DeviceStore::File::Lock() const {
    constexpr int MaxTries = 1000; // another instance that is suspended must not block this one
    for (int i = 0; i < MaxTries; ++i) try {
            return base::File(m_path.string() + ".lock", base::File::Access::Update, base::FilePermissions::OwnerOnly);
        } catch (const base::FileInUseException&) {
            base::Thread::Sleep(std::chrono::milliseconds(1));
        } catch (const base::IOException&) {
            break;
        }
    return std::nullopt;
}

DeviceStore::Content DeviceStore::File::Load() {
    std::lock_guard guard(m_lock);
    const auto lock = Lock();
    if (lock) RemoveLeftovers();
    try {
        m_lastContent = ReadCurrent();
    } catch (const base::IOException& error) {
        Debug::LogError("Failed to read the settings. The file isn't changed. " + error.Message());
    }
    return m_lastContent;
}

/// Removes files that an instance of the game was writing when it was killed.
void DeviceStore::File::RemoveLeftovers() const {
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator(m_folder, ignored)) {
        const std::string name = entry.path().filename();
        const bool isNewKey = name.starts_with("settings.key.");
        if (isNewKey || (name.starts_with("settings.") && name.ends_with(".new")))
            std::filesystem::remove(entry.path(), ignored);
    }
}

void DeviceStore::File::Flush() {
    std::lock_guard guard(m_lock);
    Changes changes;
    {
        std::lock_guard pending(m_pendingLock);
        changes = std::exchange(m_pending, {});
        m_isFlushScheduled = false;
    }
    if (changes.IsEmpty()) return;
    try {
        std::error_code error;
        std::filesystem::create_directories(m_folder, error);
        if (error) throw base::IOException("'" + m_folder.string() + "': " + error.message());
        const auto lock = Lock();
        Content content = ReadCurrent();
        changes.Apply(content);
        if (std::filesystem::exists(m_path, error)) // otherwise the previous version is the only one
            std::filesystem::remove(m_previousPath, error);
        std::filesystem::create_hard_link(m_path, m_previousPath, error); // keeps the content that is replaced now
        base::WriteFile(m_path, Seal(content.ToBytes(), Key()), base::FilePermissions::OwnerOnly);
        m_lastContent = std::move(content);
    } catch (...) {
        std::lock_guard pending(m_pendingLock);
        changes.Add(m_pending);
        m_pending = std::move(changes);
        throw;
    }
}

/// Always reads the file, since another instance of the game may have saved it meanwhile.
DeviceStore::Content DeviceStore::File::ReadCurrent() {
    std::error_code error;
    if (!std::filesystem::exists(m_path, error) && !error) {
        RestorePrevious();
        return m_lastContent;
    }
    const base::Bytes sealed = base::ReadFile(m_path);
    const SealKey& key = Key();
    try {
        return Content::FromBytes(Unseal(sealed, key));
    } catch (...) {
        Repair(std::current_exception());
        return m_lastContent;
    }
}

/// Reads the previous version of the file, unless m_lastContent has newer data. The settings include the player's
/// login, so losing them would mean losing the account.
void DeviceStore::File::RestorePrevious() {
    if (m_lastContent.Values.empty() && m_lastContent.Secrets.empty()) try {
            const base::Bytes previous = base::ReadFile(m_previousPath);
            m_lastContent = Content::FromBytes(Unseal(previous, Key()));
        } catch (const base::Exception&) { // start with empty settings
        }
}

/// Keeps a copy of the damaged file for troubleshooting.
void DeviceStore::File::Repair(const std::exception_ptr& error) {
    RestorePrevious();
    std::filesystem::path copyPath = m_path.string() + ".damaged";
    std::error_code ignored;
    for (int i = 2; std::filesystem::exists(copyPath, ignored); ++i)
        copyPath = m_path.string() + ".damaged." + std::to_string(i);
    std::filesystem::copy_file(m_path, copyPath, ignored);
    Debug::LogError("The settings are damaged. The game continues with the last readable ones, if any, and keeps the "
                    "damaged file as '" +
                    copyPath.string() + "'. " + base::ErrorMessage(error));
    base::WriteFile(m_path, Seal(m_lastContent.ToBytes(), Key()), base::FilePermissions::OwnerOnly);
}

const SealKey& DeviceStore::File::Key() {
    if (m_key) return *m_key;
    const std::string path = m_path.string() + ".key";
    std::error_code error;
    const bool isWhole = std::filesystem::file_size(path, error) == KeySize;
    if (!isWhole && !error) std::filesystem::remove(path);
    if (!isWhole) MakeKey(path);
    SealKey key;
    const base::Bytes content = base::ReadFile(path);
    if (content.size() != KeySize) throw base::IOException("'" + path + "' is damaged.");
    std::ranges::copy(content, key.begin());
    return m_key.emplace(key);
}

DeviceStore::DeviceStore(const std::filesystem::path& folder)
    : m_file(base::Make<File>(folder)), m_content(std::make_unique<Content>(m_file->Load())),
      m_changes(std::make_unique<Changes>()) {}

DeviceStore::~DeviceStore() { Save(); }

// ---- Settings

template <class T> T DeviceStore::Get(std::string_view key, T defaultValue) const {
    const Value* value = m_content->Values.Find(key);
    const T* found = value ? std::get_if<T>(value) : nullptr;
    return found ? *found : defaultValue;
}

void DeviceStore::Set(std::string_view key, Value value) {
    const Value* current = m_content->Values.Find(key);
    if (current && *current == value) return;
    m_changes->Values.Set(std::string(key), value);
    m_content->Values.Set(std::string(key), std::move(value));
}

bool DeviceStore::HasKey(std::string_view key) const { return m_content->Values.ContainsKey(key); }

float DeviceStore::GetFloat(std::string_view key, float defaultValue) const { return Get(key, defaultValue); }
void DeviceStore::SetFloat(std::string_view key, float value) { Set(key, value); }
int32_t DeviceStore::GetInt(std::string_view key, int32_t defaultValue) const { return Get(key, defaultValue); }
void DeviceStore::SetInt(std::string_view key, int32_t value) { Set(key, value); }
std::string DeviceStore::GetString(std::string_view key, std::string_view defaultValue) const {
    return Get(key, std::string(defaultValue));
}
void DeviceStore::SetString(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

void DeviceStore::DeleteKey(std::string_view key) {
    if (m_content->Values.Remove(key)) m_changes->Values.Set(std::string(key), std::nullopt);
}

void DeviceStore::DeleteAll() {
    m_content->Values.Clear();
    m_changes->Values.Clear();
    m_changes->DeletesAll = true;
}

// ---- Secrets

std::string DeviceStore::GetSecret(std::string_view key) const {
    const std::string* text = m_content->Secrets.Find(key);
    return text ? *text : "";
}

void DeviceStore::SetSecret(std::string_view key, std::string_view text) {
    if (GetSecret(key) == text) return;
    m_changes->Secrets.Set(std::string(key), std::string(text));
    m_changes->ApplySecrets(*m_content);
}

// ---- Saving

void DeviceStore::Save() {
    m_file->Add(*m_changes);
    try {
        m_file->Flush();
        m_hasFailed = false;
    } catch (...) {
        if (!std::exchange(m_hasFailed, true))
            Debug::LogError("The settings can't be saved. " + base::ErrorMessage(std::current_exception()));
    }
}

void DeviceStore::SaveInBackground() {
    if (!m_file->Add(*m_changes)) return;
    base::ThreadPool::Post([file = m_file] {
        try {
            file->Flush();
        } catch (const base::IOException&) { // the next Save reports it
        }
    });
}

// Strings may contain any bytes, so they are written without conversion.

base::Bytes DeviceStore::Content::ToBytes() const {
    base::BinaryWriter writer;
    const auto writeText = [&writer](std::string_view text) {
        writer.WriteCount(text.size());
        writer.WriteBytes(base::AsBytes(text));
    };
    const auto writeValue = [&](const Value& value) {
        writer.Write(static_cast<uint8_t>(value.index()));
        if (const auto* text = std::get_if<std::string>(&value)) return writeText(*text);
        const auto* number = std::get_if<int32_t>(&value);
        writer.Write(number ? *number : std::bit_cast<int32_t>(std::get<float>(value)));
    };
    writer.Write(Values, writeText, writeValue);
    writer.Write(Secrets, writeText, writeText);
    return base::ToBytes(writer.Written());
}

DeviceStore::Content DeviceStore::Content::FromBytes(base::ByteView bytes) {
    Content content;
    base::BinaryReader reader(bytes);
    const auto readText = [&reader] { return std::string(base::AsText(reader.ReadBytes(reader.ReadCount()))); };
    const auto readValue = [&]() -> Value {
        switch (reader.Read<uint8_t>()) {
        case 0: return reader.Read<int32_t>();
        case 1: return reader.Read<float>();
        default: return readText();
        }
    };
    reader.Read(content.Values, readText, readValue);
    reader.Read(content.Secrets, readText, readText);
    return content;
}

}
