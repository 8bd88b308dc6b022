#pragma once

#include "core/storage/ILocalPrefs.h"

#include <filesystem>
#include <variant>

namespace engine {

/// What the game remembers on this device: settings, which everybody reaches as LocalPrefs(), and secrets. A key has
/// one value. Changes are seen at once, and Save brings all of them to the disk together: whatever happens meanwhile,
/// the next start finds everything as it was at one Save. Two copies of the game may run: each adds what it changes to
/// what the other has saved. Main thread only.
///
/// All of it lies encrypted in the file "settings", and the key in "settings.key", which only the user can read. That
/// guards a copied file, not an account that somebody else got into.
class DeviceStore final : public BX::Core::Engine::ILocalPrefs {
public:
    /// A damaged file is reported, kept as "settings.damaged" and replaced by an empty store. One that can't be read
    /// now stays, and gets the changes as soon as it can.
    explicit DeviceStore(const std::filesystem::path& folder);
    DeviceStore(const DeviceStore&) = delete;
    /// Saves.
    ~DeviceStore() override;
    /// The one of the running program.
    static DeviceStore& Current() { return *BX::Core::SingletonManual<DeviceStore>::Instance(); }

    bool HasKey(std::string_view key) const override;
    float GetFloat(std::string_view key, float defaultValue = 0) const override;
    void SetFloat(std::string_view key, float value) override;
    int32_t GetInt(std::string_view key, int32_t defaultValue = 0) const override;
    void SetInt(std::string_view key, int32_t value) override;
    std::string GetString(std::string_view key, std::string_view defaultValue = {}) const override;
    void SetString(std::string_view key, std::string_view value) override;
    void DeleteKey(std::string_view key) override;
    /// Secrets stay.
    void DeleteAll() override;
    /// Waits for the disk. A failure is logged, and the next call tries again.
    void Save() override;
    /// False when the last Save has failed.
    bool IsSaved() const noexcept { return !m_hasFailed; }
    /// The same in the background, for what changes all the time. Only Save tells of failures.
    void SaveSoon();

    /// Passwords, tokens and keys of the player. Empty when there is none.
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
