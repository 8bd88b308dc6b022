#include "engine/device/DeviceStore.h"

#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/File.h"
#include "base/SecureRandom.h"
#include "base/ThreadPool.h"
#include "logging/Debug.h"

namespace engine {

using BX::Core::SingletonManual;

namespace {
constexpr size_t KeySize = std::tuple_size_v<SealKey>;

/// When two copies of the game start for the first time at once, both get the key of the first.
void MakeKey(const std::string& path) {
    SealKey key;
    base::FillSecurely(key);
    const std::string own = path + "." + std::to_string(getpid());
    base::WriteFile(own, key, base::Readers::OwnerOnly);
    std::error_code isThere;
    std::filesystem::create_hard_link(own, path, isThere);
    std::filesystem::remove(own);
}
}

/// What was saved last stays, also when the disk gets to an earlier state after it.
class DeviceStore::File : public base::Object {
public:
    explicit File(std::filesystem::path path) noexcept : m_path(std::move(path)) {}

    /// For the thread of the store: the number of a new state.
    int64_t NextState() noexcept { return ++m_lastState; }
    void Write(int64_t state, base::ByteView content) {
        std::lock_guard guard(m_lock);
        if (state < m_written) return;
        base::WriteFile(m_path, content, base::Readers::OwnerOnly);
        m_written = state;
    }

private:
    const std::filesystem::path m_path;
    int64_t m_lastState = 0;
    std::mutex m_lock;
    int64_t m_written = 0;
};

DeviceStore::DeviceStore(const std::filesystem::path& folder)
    : m_path(folder / "settings"), m_file(base::Make<File>(m_path)) {
    std::error_code error; // a folder that can't be made shows when the store is saved
    std::filesystem::create_directories(folder, error);
    if (std::filesystem::exists(m_path, error)) Load();
    SingletonManual<ILocalPrefs>::SetInstance(this);
    SingletonManual<DeviceStore>::SetInstance(this);
}

DeviceStore::~DeviceStore() {
    SingletonManual<ILocalPrefs>::SetInstance(nullptr);
    SingletonManual<DeviceStore>::SetInstance(nullptr);
    Save();
}

// ---- Settings

template <class T> T DeviceStore::Get(std::string_view key, T defaultValue) const {
    const Value* value = m_values.Find(key);
    const T* found = value ? std::get_if<T>(value) : nullptr;
    return found ? *found : defaultValue;
}

void DeviceStore::Set(std::string_view key, Value value) {
    const Value* present = m_values.Find(key);
    if (present && *present == value) return;
    m_values.Set(std::string(key), std::move(value));
    m_isChanged = true;
}

bool DeviceStore::HasKey(std::string_view key) const { return m_values.ContainsKey(key); }

float DeviceStore::GetFloat(std::string_view key, float defaultValue) const { return Get(key, defaultValue); }
void DeviceStore::SetFloat(std::string_view key, float value) { Set(key, value); }
int32_t DeviceStore::GetInt(std::string_view key, int32_t defaultValue) const { return Get(key, defaultValue); }
void DeviceStore::SetInt(std::string_view key, int32_t value) { Set(key, value); }
std::string DeviceStore::GetString(std::string_view key, std::string_view defaultValue) const {
    return Get(key, std::string(defaultValue));
}
void DeviceStore::SetString(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

void DeviceStore::DeleteKey(std::string_view key) { m_isChanged |= m_values.Remove(key); }

void DeviceStore::DeleteAll() {
    m_isChanged = true;
    m_values.Clear();
}

// ---- Secrets

std::string DeviceStore::GetSecret(std::string_view key) const {
    const std::string* text = m_secrets.Find(key);
    return text ? *text : "";
}

void DeviceStore::SetSecret(std::string_view key, std::string_view text) {
    if (GetSecret(key) == text) return;
    m_isChanged = true;
    if (text.empty())
        m_secrets.Remove(key);
    else
        m_secrets.Set(std::string(key), std::string(text));
}

// ---- The file

void DeviceStore::Save() {
    if (!m_isChanged) return;
    try {
        m_file->Write(m_file->NextState(), Seal(ToBytes(), Key()));
        m_isChanged = m_hasFailed = false;
    } catch (...) {
        if (!std::exchange(m_hasFailed, true))
            Debug::LogError("The settings can't be saved. " + base::ErrorMessage(std::current_exception()));
    }
}

/// The store stays changed: the next Save makes sure that all of it is on the disk.
void DeviceStore::SaveSoon() {
    if (!m_isChanged) return;
    if (!m_key) return Save(); // the key couldn't be made yet
    base::ThreadPool::Post([file = m_file, state = m_file->NextState(), content = Seal(ToBytes(), Key())] {
        try {
            file->Write(state, content);
        } catch (const base::IOException&) {
        }
    });
}

void DeviceStore::Load() {
    try {
        FromBytes(Unseal(base::ReadFile(m_path), Key()));
    } catch (...) {
        m_values.Clear();
        m_secrets.Clear();
        const std::string aside = m_path.string() + ".damaged";
        std::error_code error;
        std::filesystem::rename(m_path, aside, error);
        Debug::LogError("The settings can't be read. The game begins with new ones and keeps the old file as '" +
                        aside + "'. " + base::ErrorMessage(std::current_exception()));
    }
}

const SealKey& DeviceStore::Key() {
    if (m_key) return *m_key;
    const std::string path = m_path.string() + ".key";
    std::error_code isMissing;
    const bool isWhole = std::filesystem::file_size(path, isMissing) == KeySize;
    if (!isWhole && !isMissing) std::filesystem::remove(path);
    if (!isWhole) MakeKey(path);
    SealKey key;
    const base::Bytes content = base::ReadFile(path);
    if (content.size() != KeySize) throw base::IOException("'" + path + "' is damaged.");
    std::ranges::copy(content, key.begin());
    return m_key.emplace(key);
}

// Texts may hold any bytes, so they are written as they are.

base::Bytes DeviceStore::ToBytes() const {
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
    writer.Write(m_values, writeText, writeValue);
    writer.Write(m_secrets, writeText, writeText);
    return base::ToBytes(writer.Written());
}

void DeviceStore::FromBytes(base::ByteView bytes) {
    base::BinaryReader reader(bytes);
    const auto readText = [&reader] { return std::string(base::AsText(reader.ReadBytes(reader.ReadCount()))); };
    const auto readValue = [&]() -> Value {
        switch (reader.Read<uint8_t>()) {
        case 0: return reader.Read<int32_t>();
        case 1: return reader.Read<float>();
        default: return readText();
        }
    };
    reader.Read(m_values, readText, readValue);
    reader.Read(m_secrets, readText, readText);
}

}
