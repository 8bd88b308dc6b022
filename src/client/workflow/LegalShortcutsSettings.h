#pragma once

#include "engine/assets/Asset.h"

namespace ZR_Client {

/// The addresses of the game's legal texts.
class LegalShortcutsSettings final : public engine::Asset {
public:
    static constexpr const char* Path = "settings/LegalShortcuts";

    const std::string& PrivacyUrl() const noexcept { return _privacyUrl; }
    const std::string& UserAgreementUrl() const noexcept { return _userAgreementUrl; }
    RECORD(LegalShortcutsSettings)

private:
    std::string _privacyUrl, _userAgreementUrl;
};

}
