/*
 * Fills the loading view with a picture, an arena map, advice and a moving light, and replaces the
 * light with a progress bar while an update downloads. Show refreshes the content on each call,
 * but subscribes to the download events only when the view turns from hidden to visible; Hide ends
 * the subscriptions. The events lead to SetDownloading and OnProgress, while OnFrame adapts the
 * picture to the window and moves the light. The arena and the destination for the advice come
 * from LoadingScreen::Instance() and not from Show's arguments, so they must be set there first.
 */
#include "app/assets/AssetPathProvider.h"
#include "app/assets/AssetProvider.h"
#include "app/device/BXInfoHelperCombo.h"
#include "app/loading/IEffectManager.h"
#include "app/loading/IUpdateDownload.h"
#include "app/loading/LoadingAdvice.h"
#include "app/loading/LoadingScreenView.h"
#include "app/texts/Numbers.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/routine/Time.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"
#include "logging/AotLog.h"

using ViewType = LoadingScreen::ViewType;

/// Shows a picture of the destination, a map of the arena, some advice, and an animated light. During a download, it
/// shows the progress.
class PictureView final : public ZR_Client::Shared::LoadingScreenView {
public:
    struct BattleArenaView {
        engine::Handle<engine::SceneObject> _arenaView;
        engine::Handle<engine::Image> _arenaMapImage;
        engine::Handle<engine::Label> _arenaHeader, _arenaTips;
        RECORD(BattleArenaView)
    };
    /// The badge of a battle mode.
    struct BattleModeView {
        BattleMode m_type = BattleMode::Tutorial;
        engine::Handle<engine::SceneObject> m_dummy;
        RECORD(BattleModeView)
    };
    RECORD(PictureView)

private:
    void Show(ViewType type, BattleMode battleMode) override;
    void ShowText(const std::string& text) override;
    void Hide() override;
    // Asks _screen and not the component's own object, as the base class does, because Show and
    // Hide switch only _screen.
    bool IsShown() const override { return _screen->IsActive(); }
    void UnloadInactiveResources() override;
    void HACKUnloadBack() override;
    void OnFrame() override;

    void ShowArena(bool isShown);
    void ShowAdvice();
    void FitToWindow();
    void MoveLight();

    void SetDownloading(bool isDownloading);
    void OnProgress(float fraction);

    engine::Handle<engine::SceneObject> _screen;
    engine::Handle<engine::Camera> _camera;
    engine::Handle<engine::SpriteRenderer> m_splashScreen;
    BattleArenaView _arenaView;
    BXList<BattleModeView> _battleModes;
    engine::Handle<engine::Label> m_loadingAdvice;
    LoadingAdvice m_advice;

    engine::Handle<engine::Label> _loadingLabel;
    engine::Handle<engine::SceneObject> m_loadingHorizontalGroup; // contains the path of the light
    engine::Handle<engine::Rectangle> _light;
    float _seconds = 2.4f; // for the light to move across and back
    // Between the two turning points: 400 lets the light move from -200 to 200 around its anchor.
    float _distance = 400;

    engine::Handle<engine::SceneObject> _updateLabel, m_downloadProgressBar;
    engine::Handle<engine::Rectangle> _downloaded; // the filled part of the progress bar
    engine::Handle<engine::Label> _percentageLabel;

    // Progress of the light's cycle, at least 0 and below 1.
    float m_phase = 0;
    std::optional<ViewType> m_currentAdviceViewType; // not set: new advice is needed
    // Holds subscriptions only while the view is visible.
    Subscriptions m_download;
};
DESCRIBE(PictureView::BattleArenaView, _arenaView, _arenaMapImage, _arenaHeader, _arenaTips)
DESCRIBE(PictureView::BattleModeView, m_type, m_dummy)
DESCRIBE(PictureView, Base<engine::Component>, _screen, _camera, m_splashScreen, _arenaView, _battleModes,
         m_loadingAdvice, m_advice, _loadingLabel, m_loadingHorizontalGroup, _light, _seconds, _distance, _updateLabel,
         m_downloadProgressBar, _downloaded, _percentageLabel)

/// Returns null if the picture doesn't exist; the view works without it.
static base::Ref<engine::Sprite> LoadPicture(const std::string& path) {
    return AssetProvider::Instance().LoadAsset<engine::Sprite>(path, LoadingParams::DefaultUnimportant);
}

void PictureView::Show(ViewType type, BattleMode battleMode) {
    const LoadingScreen& screen = LoadingScreen::Instance();
    const bool isBattle = LoadingScreen::GetGroup(type) == ViewType::Battle;
    ShowText(StringExt::Translate(isBattle ? "lbl_loading_battle" : "lbl_loading_village"));

    // Without pictures neither the splash sprite nor the arena map is loaded, which saves the time
    // and memory for both.
    m_splashScreen->SetOn(LoadingScreen::HasPicture);
    if (LoadingScreen::HasPicture)
        m_splashScreen->Sprite = LoadPicture(AssetPathProvider::LoadginScreen(type, screen.CurrentArena));
    // The first battle of the tutorial gets no map, even though other battles do.
    ShowArena(LoadingScreen::HasPicture && isBattle && type != ViewType::TutorialFirstBattle);
    // Visits all badges, so that the one from an earlier battle is switched off. Types other than
    // Battle itself show none, even if they belong to the Battle group.
    for (const BattleModeView& mode : _battleModes)
        mode.m_dummy->SetActive(type == ViewType::Battle && mode.m_type == battleMode);
    // After Hide the optional is empty and differs from every type, so each new appearance brings
    // new advice. A repeated Show for the same destination keeps the text that the player is
    // reading.
    if (m_currentAdviceViewType != screen.CurrentViewType) ShowAdvice();

    // Everything below belongs to the change from hidden to visible. Without this return, a second
    // Show would subscribe again and each event would be handled twice.
    if (_screen->IsActive()) return;
    _screen->SetActive(true);
    SetDownloading(false);
    const auto download = BX::Core::SingletonManual<IUpdateDownload>::Instance();
    // Without a download service the view works as usual and simply never shows progress.
    if (!download) return;
    m_download.Add(download->EventUpdateDownloadStarted, [this] { SetDownloading(true); });
    m_download.Add(download->EventUpdateDownloadProgressChanged, Method<&PictureView::OnProgress>(this));
    m_download.Add(download->EventUpdateDownloadFinished, [this](const std::string&) { SetDownloading(false); });
}

void PictureView::ShowText(const std::string& text) {
    _loadingLabel->SetText(text);
    // Players can see the title while the window is hidden.
    engine::Screen::Current().SetTitle(std::string(BXInfoHelperCombo::GameName) + ": " + text);
    Aldermoor::Logging::AotLog::Information("{Text}", text);
}

// Leaves the pictures assigned; HACKUnloadBack drops them. Ending the subscriptions keeps later
// download events from changing a hidden view.
void PictureView::Hide() {
    m_download.Clear();
    m_currentAdviceViewType.reset();
    _screen->SetActive(false);
    engine::Screen::Current().SetTitle(BXInfoHelperCombo::GameName);
}

void PictureView::UnloadInactiveResources() {
    if (const auto effects = BX::Core::SingletonManual<IEffectManager>::Instance()) effects->ClearAllEffects();
}
// Only gives up the references, so that a later release of unused assets can free the sprites.
// Show assigns them anew when they are needed.
void PictureView::HACKUnloadBack() {
    m_splashScreen->Sprite = nullptr;
    _arenaView._arenaMapImage->Sprite = nullptr;
}

void PictureView::ShowArena(bool isShown) {
    _arenaView._arenaView->SetActive(isShown);
    // Keeps the old map and texts in the hidden object, and avoids loading a map for a destination
    // that has no arena.
    if (!isShown) return;
    const ArenaType arena = LoadingScreen::Instance().CurrentArena;
    // The name serves as a text key in two forms: for Paris, the header uses "Paris" and the tips
    // use "loading_screen_tips_paris".
    const std::string name = base::EnumText(arena);
    _arenaView._arenaMapImage->Sprite = LoadPicture(AssetPathProvider::LoadingScreenArenaMinimap(arena));
    _arenaView._arenaHeader->SetText(StringExt::Translate(name));
    _arenaView._arenaTips->SetText(StringExt::Translate("loading_screen_tips_" + base::ToLower(name)));
}

/// Called when the view appears, and when the destination changes while it is visible.
void PictureView::ShowAdvice() {
    const LoadingScreen& screen = LoadingScreen::Instance();
    // Remembered even if no advice is found below, so that Show doesn't ask again until the
    // destination changes or the view is hidden.
    m_currentAdviceViewType = screen.CurrentViewType;
    const std::string id = m_advice.Next(screen.CurrentViewType, screen.CurrentArena);
    // If there is no advice, the previous text stays.
    if (!id.empty()) m_loadingAdvice->SetText(StringExt::Translate(id));
}

// ---- Animation

void PictureView::OnFrame() {
    // While hidden, the light's phase stands still, and the next appearance continues from there.
    if (!_screen->IsActive()) return;
    FitToWindow();
    MoveLight();
}

/// Everything important is in the central 16:9 area. The picture also covers the rest of the window.
void PictureView::FitToWindow() {
    constexpr float Width = 12.8f, Height = 7.2f;
    // A window narrower than 16:9 needs a greater visible height to keep the full width: at 4:3 it
    // is 12.8 / 1.333 = 9.6. At 2:1 the quotient is only 6.4, so the height remains 7.2. The
    // camera takes half of it.
    const float aspect = _camera->Aspect(), height = std::max(Height, Width / aspect);
    _camera->OrthographicSize = height / 2;
    // The larger ratio covers both directions without distortion. At 4:3 it is max(9.6 / 7.2, 12.8
    // / 12.8) = 1.333, at 2:1 it is max(1, 14.4 / 12.8) = 1.125, which makes the picture 14.4 by
    // 8.1.
    const float scale = std::max(height / Height, height * aspect / Width);
    m_splashScreen->Size = {Width * scale, Height * scale};
}

void PictureView::MoveLight() {
    // The remainder keeps the phase in range even after a very long frame: from 0, a frame of 3
    // seconds gives 3 / 2.4 = 1.25 and thus 0.25.
    m_phase = std::fmod(m_phase + engine::Time::RealFrameTime() / _seconds, 1.0f);
    // The cosine slows the light at both ends and makes the cycle close without a jump. Phases 0,
    // 0.25 and 0.5 give positions 0, 0.5 and 1, so with a distance of 400 the light is at -200, 0
    // and 200.
    const float position = 0.5f - 0.5f * std::cos(m_phase * 2 * std::numbers::pi_v<float>);
    _light->SetAnchoredPosition({(position - 0.5f) * _distance, 0});
}

// ---- Download

void PictureView::SetDownloading(bool isDownloading) {
    // Empties the bar before it appears, so that the end of an earlier download isn't seen.
    OnProgress(0);
    _updateLabel->SetActive(isDownloading);
    m_downloadProgressBar->SetActive(isDownloading);
    // ShowText may still change the hidden label; the text appears when the download ends.
    _loadingLabel->GetObject().SetActive(!isDownloading);
    m_loadingHorizontalGroup->SetActive(!isDownloading);
}
// Expects a fraction from 0 to 1: 0.256 fills about a quarter of the bar and gives "25.60 %",
// before the decimal point is localised.
void PictureView::OnProgress(float fraction) {
    _downloaded->SetAnchorMax({fraction, 1});
    _percentageLabel->SetText(Numbers::LocalizeDecimalPoint(base::ToText(fraction * 100, "0.00")) + " %");
}
