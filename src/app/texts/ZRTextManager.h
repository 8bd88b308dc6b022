#pragma once

#include "app/texts/TextManager.h"

/// The texts of the game. It begins with the language that the player has chosen, or else with that of the device.
class ZRTextManager final : public BX::Core::Engine::TextManager {
public:
    static ZRTextManager& Instance() { return dynamic_cast<ZRTextManager&>(TextManager::Instance()); }
    /// What players can choose, as "english".
    const BXList<std::string>& SupportedLanguages() const noexcept { return m_supportedLanguages; }
    RECORD(ZRTextManager)

protected:
    void Init() override;
    std::string GetCurrentLanguage() const override;

private:
    BXList<std::string> m_supportedLanguages;
    Subscriptions m_subscriptions;
};
