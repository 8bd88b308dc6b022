/*
 * Stores the image as Base64 text in the local preferences, either whole under m_key or split into
 * numbered parts. GetAvailableKeys finds out which form is present, and loading, deleting and
 * IsAvailable all build on it.
 */
#include "core/storage/BinaryStorageLocalPrefs.h"

#include "base/Base64.h"
#include "core/storage/ILocalPrefs.h"

namespace BX::Core::Engine {

namespace {
constexpr size_t PartLength = 500'000;
}

void BinaryStorageLocalPrefs::Clear() {
    BinaryStorageBase::Clear();
    DeleteAllKeys();
}

bool BinaryStorageLocalPrefs::IsAvailable() const { return !GetAvailableKeys().empty(); }

bool BinaryStorageLocalPrefs::SaveBytes(base::ByteView data) {
    ILocalPrefs& prefs = LocalPrefs();
    const std::string text = base::ToBase64(data);
    // Old keys must go first: a leftover m_key would hide new parts, and surplus parts would be
    // appended when loading.
    DeleteAllKeys();
    if (text.size() < PartLength) {
        prefs.SetString(m_key, text);
    } else {
        // The last part includes the remainder, so it is up to twice as long as the others.
        const size_t last = text.size() / PartLength - 1;
        // With 1,200,000 characters, `last` is 1: part 0 gets 500,000 and part 1 the other
        // 700,000.
        for (size_t part = 0; part < last; ++part)
            prefs.SetString(GetKey(part), std::string_view(text).substr(part * PartLength, PartLength));
        prefs.SetString(GetKey(last), std::string_view(text).substr(last * PartLength));
    }
    prefs.Save();
    return true;
}

base::Bytes BinaryStorageLocalPrefs::LoadBytes() const {
    std::string text;
    for (const std::string& key : GetAvailableKeys()) text += LocalPrefs().GetString(key);
    return base::FromBase64(text);
}

BXList<std::string> BinaryStorageLocalPrefs::GetAvailableKeys() const {
    const ILocalPrefs& prefs = LocalPrefs();
    if (prefs.HasKey(m_key)) return {m_key};
    BXList<std::string> keys;
    // Stops at the first missing number, so parts must be numbered from 0 without gaps.
    for (size_t part = 0; prefs.HasKey(GetKey(part)); ++part) keys.Add(GetKey(part));
    return keys;
}

void BinaryStorageLocalPrefs::DeleteAllKeys() {
    for (const std::string& key : GetAvailableKeys()) LocalPrefs().DeleteKey(key);
}

}
