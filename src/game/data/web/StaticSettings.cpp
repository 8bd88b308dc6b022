/*
 * Sets up the web layer at start-up: first the keys, then the certificate check, then the bridge
 * that reads URLs.
 */
#include "game/data/web/StaticSettings.h"

#include "core/utils/Singleton.h"
#include "game/data/util/Pathes.h"
#include "game/data/web/WWWBridge.h"
#include "game/data/web/X509Validation.h"

namespace ZR_Core::Utils {

void StaticSettings::Init(CryptoKeys keys) {
    ZRCryptoUtils::Init(std::move(keys));
    HTTP::X509Validation::Init();
    // Created on the first call only; a later Init would replace the keys but keep this bridge.
    static const base::Ref<IWWWBridge> bridge = base::Make<WWWBridgeImplementation>();
    static const BX::Core::Registered<IWWWBridge> registered(*bridge);
    PlatformUtils::Pathes::CertificatesPath = "Certificates";
}

}
