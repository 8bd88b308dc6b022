#pragma once

#include "core/storage/ILocalPrefs.h"

#include <filesystem>
#include <variant>

namespace engine {

/// The data that the game stores on this device: settings, which all code accesses through LocalPrefs(), and secrets.
/// Changes are visible immediately; Save writes all of them to disk atomically, so that after a crash the game starts
/// with the state of one particular Save. Several processes can use the same folder: each merges its changes into what
/// the others have saved. The game itself runs only once per folder (see LockDataFolder). Main thread only.
///
/// Everything is encrypted in the file "settings". The encryption key is in "settings.key", which only the user can
/// read. This protects a copied file, but not a compromised user account.
class DeviceStore final : public BX::Core::Engine::ILocalPrefs {
public:
    /// If the file is damaged, logs an error, keeps the file as "settings.damaged" and starts with the previous
    /// version, or with an empty store if that is damaged too. If the file can't be read at the moment, leaves it
    /// unchanged, and merges the changes as soon as possible.
    explicit DeviceStore(const std::filesystem::path& folder);
    DeviceStore(const DeviceStore&) = delete;
    /// Saves the changes.
    ~DeviceStore() override;
    /// The store of the running program.
    static DeviceStore& Current() { return *BX::Core::SingletonManual<DeviceStore>::Instance(); }

    bool HasKey(std::string_view key) const override;
    float GetFloat(std::string_view key, float defaultValue = 0) const override;
    void SetFloat(std::string_view key, float value) override;
    int32_t GetInt(std::string_view key, int32_t defaultValue = 0) const override;
    void SetInt(std::string_view key, int32_t value) override;
    std::string GetString(std::string_view key, std::string_view defaultValue = {}) const override;
    void SetString(std::string_view key, std::string_view value) override;
    void DeleteKey(std::string_view key) override;
    /// Keeps the secrets.
    void DeleteAll() override;
    /// Blocks until the data is on the disk. A failure is logged, and the next call tries again.
    void Save() override;
    /// False if the last Save failed.
    bool IsSaved() const noexcept { return !m_hasFailed; }
    /// Saves in the background, for values that change all the time. Only Save reports failures.
    void SaveInBackground();

    /// The player's passwords, tokens and keys. Empty if there is none.
    std::string GetSecret(std::string_view key) const;
    /// An empty text deletes it.
    void SetSecret(std::string_view key, std::string_view text);

private:
    using Value = std::variant<int32_t, float, std::string>;
    template <class T> T Get(std::string_view key, T defaultValue) const;
    void Set(std::string_view key, Value value);

    struct Content;
    struct Changes;
    class File;

    const base::Ref<File> m_file;
    const std::unique_ptr<Content> m_content;
    const std::unique_ptr<Changes> m_changes; // since the last save
    bool m_hasFailed = false;
    BX::Core::Registered<ILocalPrefs, DeviceStore> m_registered{*this};
};

}
