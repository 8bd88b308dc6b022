#include "ui/feedback/InterfaceSounds.h"

#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "ui/touch/Control.h"

using BX::Core::Engine::UILegacy::UIBehaviourBase;

DESCRIBE(InterfaceSoundBehaviour, Base<UIBehaviourBase>, m_soundName)
DESCRIBE(ButtonInterfaceSound, Base<UIBehaviourBase>, m_button, m_soundName)

static void PlaySound(const std::string& name) {
    if (SoundManager::Inited())
        SoundManager::Instance().PlayAudioClip(SoundLevel::InterfaceLevel, name, /*parentTransform*/ nullptr,
                                               /*followTransform*/ false,
                                               /*item*/ nullptr);
}

void InterfaceSoundBehaviour::OnInit() { SubscribeToPanel(); }
void InterfaceSoundBehaviour::OnAppearStart() {
    m_shownSubscriptions.Add(Control()->EventClick, Method<&InterfaceSoundBehaviour::Play>(this));
}
void InterfaceSoundBehaviour::Play() const { PlaySound(m_soundName); }

void ButtonInterfaceSound::OnInit() {
    m_subscriptions.Add(m_button->EventClicked, [this] { PlaySound(m_soundName); });
}
