#include "app/texts/ZRTextManager.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "engine/device/DeviceStore.h"

DESCRIBE(ZRTextManager, Base<BX::Core::Engine::TextManager>, m_supportedLanguages)

/// Returns null if there is no storage for settings, as in most tests.
static std::string* ChosenLanguage() {
    const bool hasStorage = bool(BX::Core::SingletonManual<engine::DeviceStore>::Instance());
    return hasStorage ? &Profile::Instance().LocalizationSettings.CurrentLanguage : nullptr;
}

/// Subscribes after the initial language was set, so that only languages that the player chooses are stored. Without a
/// stored language, each start uses the device's.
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
