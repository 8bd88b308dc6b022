#include "app/texts/ZRTextManager.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "engine/device/DeviceStore.h"

DESCRIBE(ZRTextManager, Base<BX::Core::Engine::TextManager>, m_supportedLanguages)

/// Returns null if nothing is stored, as in most tests.
static std::string* ChosenLanguage() {
    const bool hasStorage = bool(BX::Core::SingletonManual<engine::DeviceStore>::Instance());
    return hasStorage ? &Profile::Instance().LocalizationSettings.CurrentLanguage : nullptr;
}

/// Subscribes after the first language was set, which isn't the player's choice: another device may have another one.
void ZRTextManager::Init() {
    TextManager::Init();
    m_subscriptions.Add(EventLanguageChanged, [](const std::string& language) {
        if (std::string* chosen = ChosenLanguage()) *chosen = language;
    });
}

std::string ZRTextManager::GetCurrentLanguage() const {
    const std::string* chosen = ChosenLanguage();
    return chosen && !chosen->empty() ? *chosen : TextManager::GetCurrentLanguage();
}
