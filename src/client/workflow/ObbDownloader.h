#pragma once

#include "async/TaskCompletionSource.h"
#include "ui/screens/ZRPanelContainer.h"
#include "ui/touch/ControlInput.h"

/// What a store keeps of the game until after its installation. Where there is such a store, it registers itself as
/// SingletonManual<IExpansionFiles>. On Linux there is none: the game comes whole, and nobody sees the screen below.
struct IExpansionFiles {
    virtual ~IExpansionFiles() = default;
    virtual void SetPublicKey(const std::string& key) = 0;
    /// The path of the main file; empty while it is missing.
    virtual std::string MainFilePath() const = 0;
    /// The store shows how far it is, and the player what went wrong.
    virtual void BeginDownload() = 0;
};

/// The first screen of a game that isn't all there yet. The player starts the download, and the game goes on as soon as
/// the file is there.
class ObbDownloader final : public ZRPanelContainer<ObbDownloader> {
public:
    /// Shows the screen until then.
    static Duskel::Async::Task<> DownloadAsync();

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;
    void Tick() override;

    /// Ends with the file's coming.
    Duskel::Async::Task<> DownloadObb() const { return m_arrival.Task(); }
    /// The player wants it.
    void OnDownloadObb();
    bool LoadedInitially() const noexcept { return m_loadedInitially; }
    RECORD(ObbDownloader)

private:
    /// Whether it is there. `logInstallation`: it has come just now.
    bool TryLoadGame(bool logInstallation);

    engine::Handle<engine::Camera> m_uiCamera;
    engine::Handle<engine::SpriteRenderer> m_splashSprite;
    engine::Handle<BX::Core::Engine::UILegacy::ControlInput> m_controlInput;
    BX::Core::Engine::UILegacy::RaycastClicker::Desc m_2dClickerDesc;
    std::string m_publicKey; // of the published game, in the form that the store wants

    base::Ref<BX::Core::Engine::UILegacy::RaycastClicker> m_clicker;
    bool m_tickableEnabled = false; // before
    bool m_loadedInitially = false;
    Duskel::Async::TaskCompletionSource<> m_arrival;
    Subscriptions m_subscriptions;
};
