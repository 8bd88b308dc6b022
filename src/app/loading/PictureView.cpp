#include "app/device/BXInfoHelperCombo.h"
#include "app/loading/LoadingScreenView.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/resources/Resources.h"
#include "engine/routine/Time.h"
#include "engine/text/TextMesh.h"
#include "logging/AotLog.h"

/// A picture of where the player is going, what is being loaded, and a light that runs along a groove meanwhile.
class PictureView final : public ZR_Client::Shared::LoadingScreenView {
    void Show(LoadingScreen::ViewType type, BattleMode) override {
        const bool isVillage = LoadingScreen::GetGroup(type) == LoadingScreen::ViewType::Village;
        const std::string text = StringExt::Translate(isVillage ? "lbl_loading_village" : "lbl_loading_battle");
        _caption->SetText(text);
        const std::string_view path = isVillage ? "gui/village_loading_screen_2048x2048"
                                      : LoadingScreen::HasBattlePicture
                                          ? "gui/loading_screen_battle/loading_screen_background_breendalen"
                                          : "";
        _picture->Sprite = path.empty() ? nullptr : engine::Resources::Load<engine::Sprite>(path);
        _screen->SetActive(true);
        engine::Screen::Current().SetTitle(std::string(BXInfoHelperCombo::GameName) + ": " +
                                           text); // when it isn't seen
        Aldermoor::Logging::AotLog::Information("{Text}", text);
    }
    void Hide() override {
        _screen->SetActive(false);
        engine::Screen::Current().SetTitle(BXInfoHelperCombo::GameName);
    }
    void UnloadInactiveResources() override {
        if (const auto effects = BX::Core::SingletonManual<IEffectManager>::Instance()) effects->ClearAllEffects();
    }
    void HACKUnloadBack() override { _picture->Sprite = nullptr; }

    void OnFrame() override {
        FitToWindow();
        MoveLight();
    }

    /// All that matters lies in 16 by 9 parts in the middle. The picture covers whatever the window has around them.
    void FitToWindow() {
        constexpr float Width = 12.8f, Height = 7.2f;
        const float aspect = _camera->Aspect(), height = std::max(Height, Width / aspect);
        _camera->OrthographicSize = height / 2;
        const float scale = std::max(height / Height, height * aspect / Width);
        _picture->Size = {Width * scale, Height * scale};
    }

    void MoveLight() {
        m_phase = std::fmod(m_phase + engine::Time::RealFrameTime() / _seconds, 1.0f);
        const float way = 0.5f - 0.5f * std::cos(m_phase * 2 * std::numbers::pi_v<float>);
        _light->GetObject().SetLocalPosition({(way - 0.5f) * _distance, 0, -0.1f});
    }

    engine::Handle<engine::SceneObject> _screen;
    engine::Handle<engine::Camera> _camera;
    engine::Handle<engine::SpriteRenderer> _picture, _light;
    engine::Handle<engine::TextMesh> _caption;
    float _seconds = 2.4f; // there and back
    float _distance = 4;
    float m_phase = 0;
    RECORD(PictureView)
};
DESCRIBE(PictureView, Base<engine::Component>, _screen, _camera, _picture, _light, _caption, _seconds, _distance)
