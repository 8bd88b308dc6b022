#pragma once

#include "async/TaskCompletionSource.h"
#include "ui/screens/ZRPanelContainer.h"
#include "ui/touch/ControlInput.h"

/// The files that a store delivers after the game's installation, called OBB files. Platforms with such a store
/// register an implementation as SingletonManual<IExpansionFiles>. On Linux there is none: the game is complete, and
/// the screen below is never shown.
struct IExpansionFiles {
    virtual ~IExpansionFiles() = default;
    virtual void SetPublicKey(const std::string& key) = 0;
    /// The path of the main file, or empty if it is missing.
    virtual std::string MainFilePath() const = 0;
    /// The store shows the progress and any errors.
    virtual void BeginDownload() = 0;
};

/// The first screen of a game whose files aren't complete yet. The player starts the download, and the game continues
/// as soon as the main file exists.
class ObbDownloader final : public ZRPanelContainer<ObbDownloader> {
public:
    /// Shows the screen until the file exists.
    static Duskel::Async::Task<> DownloadAsync();

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;
    void Tick() override;

    /// Finishes when the file exists.
    Duskel::Async::Task<> DownloadObb() const { return m_arrival.Task(); }
    /// Called when the player requests the download.
    void OnDownloadObb();
    bool LoadedInitially() const noexcept { return m_loadedInitially; }
    RECORD(ObbDownloader)

private:
    /// If the main file exists, lets the game continue and returns true. The first time, also sends an analytics event
    /// if `logInstallation` is set.
    bool TryLoadGame(bool logInstallation);

    engine::Handle<engine::Camera> m_uiCamera;
    engine::Handle<engine::SpriteRenderer> m_splashSprite;
    engine::Handle<BX::Core::Engine::UILegacy::ControlInput> m_controlInput;
    BX::Core::Engine::UILegacy::RaycastClicker::Desc m_2dClickerDesc;
    std::string m_publicKey; // of the published game, in the store's format

    base::Ref<BX::Core::Engine::UILegacy::RaycastClicker> m_clicker;
    bool m_tickableEnabled = false; // the previous value of TickableManager::Enabled
    bool m_loadedInitially = false; // true if the file already existed when the screen opened
    Duskel::Async::TaskCompletionSource<> m_arrival;
    Subscriptions m_subscriptions;
};
