#pragma once

#include "core/storage/BinaryStorageBase.h"

namespace BX::Core::Engine {

/// Stores the binary image of the settings as Base64 in the engine's key-value store: a short image under the key
/// itself, a long one in parts named "key_0", "key_1" and so on.
class BinaryStorageLocalPrefs : public BinaryStorageBase {
public:
    explicit BinaryStorageLocalPrefs(std::string key) : m_key(std::move(key)) {}

    void Clear() override;
    bool IsAvailable() const override;

protected:
    bool SaveBytes(base::ByteView data) override;
    base::Bytes LoadBytes() const override;

private:
    std::string GetKey(size_t index) const { return m_key + "_" + std::to_string(index); }
    BXList<std::string> GetAvailableKeys() const;
    void DeleteAllKeys();

    std::string m_key;
};

}
