#pragma once

#include "app/texts/TextManager.h"

/// The texts of the game. The initial language is the player's choice, or otherwise the device's.
class ZRTextManager final : public BX::Core::Engine::TextManager {
public:
    static ZRTextManager& Instance() { return dynamic_cast<ZRTextManager&>(TextManager::Instance()); }
    /// The languages that players can choose, such as "english".
    const BXList<std::string>& SupportedLanguages() const noexcept { return m_supportedLanguages; }
    RECORD(ZRTextManager)

protected:
    void Init() override;
    std::string GetCurrentLanguage() const override;

private:
    BXList<std::string> m_supportedLanguages;
    Subscriptions m_subscriptions;
};
