/*
 * Plays a few random camera flights over the village and then brings back the normal screens. Show
 * starts a chain in which the end of each flight calls PlayNextFlight again. The last flight or a
 * click leads to StartFadeIn, and the callbacks of the two fades then lead to ShowVillage and
 * OnVillageSeen. m_isFadeInStarted keeps this second half from starting twice in one showing. The
 * container passes the panel's closing event on to its own subscribers.
 */
#include "screens/village/VillageIntro.h"

#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/village/VillageRenderer.h"
#include "core/utils/RandomUtils.h"
#include "ui/manager/UIManager.h"

using BX::Core::Engine::UILegacy::Raycast2DClicker;

DESCRIBE(VillageIntroPanel, Base<Panel>, m_animCounts, m_maxAnimsCount, m_fadeTime, m_waitInFadeTime, m_buttonSkip,
         m_clickerDesc, OPERATION(OnClick))
DESCRIBE(VillageIntroContainer, Base<PanelContainer>)

static const bool isIntroRegistered = UIManager::VillageIntroContainer.RegisterClass<VillageIntroContainer>();

static CameraManagerVillage& Cameras() { return CameraManagerVillage::Instance(); }

/// Shows either the screens or the intro.
static void ShowScreens(bool areShown, const engine::Handle<engine::Camera>& introCamera) {
    const auto& screens = UIManager::Instance();
    screens.UICamera()->SetOn(areShown);
    screens.HeaderCamera()->SetOn(areShown);
    introCamera->SetOn(!areShown);
}

void VillageIntroPanel::Show() {
    Panel::Show();
    m_buttonSkip->SetActive(true);
    Cameras().SetMainCamera("camera_village_intro");
    ShowScreens(/*areShown*/ false, Camera());
    // These three must be reset before PlayNextFlight below, which continues from whatever they
    // hold.
    m_animIndexes.Clear();
    m_currentAnimIndex = 0;
    m_isFadeInStarted = false;
    for (int32_t i = 1; i <= m_maxAnimsCount; ++i) m_animIndexes.Add(i);
    auto& screens = UIManager::Instance();
    screens.FadeOut(m_fadeTime, 0); // the darkness disappears
    Cameras().DisableCameraInput();
    PlayNextFlight();
    m_clicker = base::Make<Raycast2DClicker>(m_clickerDesc, Camera());
    screens.ControlInput().AddClicker(m_clicker);
    ShowFinish();
}

void VillageIntroPanel::PlayNextFlight() {
    // With three flights to play, the fourth call raises the index to 4 and ends the series. An
    // empty list ends it earlier if fewer flights exist than should be played.
    if (++m_currentAnimIndex > m_animCounts || m_animIndexes.empty())
        return OnClick(); // starts the fade, unless OnFlight has done so
    const int32_t index = BX::Core::RandomUtils::GetRandomNumber(0, m_animIndexes.Count());
    const int32_t flight = m_animIndexes[index];
    // Taking the number out of the list prevents a repeat within one showing.
    m_animIndexes.RemoveAt(index);
    Cameras().PlayCameraAnimation("camera_village_intro_" + std::to_string(flight),
                                  Method<&VillageIntroPanel::PlayNextFlight>(this),
                                  Method<&VillageIntroPanel::OnFlight>(this));
}

/// Starts the fade before the last animation ends.
void VillageIntroPanel::OnFlight(engine::Animation& animation, const std::string& name) {
    if (m_currentAnimIndex != m_animCounts || m_isFadeInStarted) return;
    const auto flight = animation.State(name);
    // With a fade of 0.5 seconds, a flight of 4 seconds starts it at 3.5, so the picture is still
    // moving while it darkens.
    if (flight && flight->Length() - flight->Time <= m_fadeTime) StartFadeIn();
}

void VillageIntroPanel::OnClick() {
    if (!m_isFadeInStarted) StartFadeIn();
}

/// Makes the screen dark. FadeOut makes it visible again.
void VillageIntroPanel::StartFadeIn() {
    constexpr float DarkTime = 1; // in seconds
    m_isFadeInStarted = true;
    UIManager::Instance().FadeIn(m_fadeTime, DarkTime, Method<&VillageIntroPanel::ShowVillage>(this));
}

void VillageIntroPanel::ShowVillage() {
    // The cameras are switched while the screen is dark, so the jump isn't seen.
    ShowScreens(/*areShown*/ true, Camera());
    Cameras().SetMainCamera("camera_village");
    Cameras().EnableCameraInput();
    if (const auto village = VillageRenderer::Instance())
        village->VillageSettings().PlayEmbientSounds(/*isVillageIntro*/ false);
    // m_isFadeInStarted stays true during this fade, so a late OnClick can't start the ending
    // again.
    UIManager::Instance().FadeOut(m_fadeTime, m_waitInFadeTime, Method<&VillageIntroPanel::OnVillageSeen>(this));
    Hide();
    CallIfRegistered(&ZR_Client::ITutorialFlow::PlayTutorialInVillage);
    EventIntroHasFinishedPlaying.SafeInvoke();
}

/// Removes the intro once the village is visible.
void VillageIntroPanel::OnVillageSeen() {
    RemoveClicker();
    UIManager::Instance().HideVillageIntro();
}

void VillageIntroPanel::RemoveClicker() {
    // Emptying the field first makes a second call do nothing, since both OnVillageSeen and
    // OnDeInit come here.
    if (m_clicker) UIManager::Instance().ControlInput().RemoveClicker(std::exchange(m_clicker, nullptr));
}

/// The player may leave the village before the intro ends.
void VillageIntroPanel::OnDeInit() {
    if (CameraManagerVillage::Inited()) Cameras().StopCameraAnimation();
    ShowScreens(/*areShown*/ true, Camera());
    RemoveClicker();
    // ShowVillage has already hidden the panel if the intro got that far.
    if (IsVisible(State())) Hide();
}

void VillageIntroContainer::ShowStartPanel() {
    ZRPanelContainer::ShowStartPanel();
    auto& intro = dynamic_cast<VillageIntroPanel&>(*CurrentPanel());
    // The base call has to come first, because the panel is taken from CurrentPanel. The cast
    // throws if that is a panel of another type.
    m_subscriptions.Add(intro.EventIntroHasFinishedPlaying, [this] { EventIntroHasFinishedPlaying.SafeInvoke(); });
}
