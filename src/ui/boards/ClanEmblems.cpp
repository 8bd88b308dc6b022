/*
 * Translates the GUID that stores a clan's emblem into three pictures and puts them on the screen.
 * The GUID is split into three indices, each index selects a sprite from the list of its element,
 * and the visualizer assigns the resulting pack to its images. The element order 0 = emblem, 1 =
 * shield, 2 = wreath must be the same in all these steps.
 */
#include "ui/boards/ClanEmblems.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "engine/resources/Resources.h"

namespace ZR_Client {

using Clans::GuidConverter;

GuidConverter::Indexes GuidConverter::GuidToIndexes(const base::Guid& guid) {
    Indexes indexes;
    // Each index takes two bytes, the low one first: the bytes 0x2C and 0x01 give 0x012C = 300.
    // Three indices use bytes 0 to 5, and the others are ignored.
    for (size_t i = 0; i < indexes.size(); ++i)
        indexes[i] = static_cast<uint16_t>(guid.Bytes[2 * i] | guid.Bytes[2 * i + 1] << 8);
    return indexes;
}
base::Guid GuidConverter::IndexesToGuid(const Indexes& indexes) {
    base::Guid guid;
    for (size_t i = 0; i < indexes.size(); ++i) {
        // The cast keeps the low eight bits, so 300 is written as 0x2C and then 0x01, which
        // GuidToIndexes reads back as 300.
        guid.Bytes[2 * i] = static_cast<uint8_t>(indexes[i]);
        guid.Bytes[2 * i + 1] = static_cast<uint8_t>(indexes[i] >> 8);
    }
    return guid;
}

DESCRIBE(ClanEmblemSettings, Base<engine::Asset>, _elementsNameKeys, _emblems, _shields, _wreaths)

base::Ref<ClanEmblemSettings> ClanEmblemSettings::Current() {
    return engine::Resources::Load<ClanEmblemSettings>("settings/ClanEmblems");
}

EmblemPack ClanEmblemSettings::GetEmblem(const base::Guid& guid) const {
    const auto indexes = GuidConverter::GuidToIndexes(guid);
    const auto picture = [&](int32_t element) {
        const Sprites& sprites = GetElementSprites(element);
        // The fallback reads entry 0, so each list needs at least one picture.
        return sprites[indexes[element] < sprites.Count() ? indexes[element] : 0];
    };
    return {picture(0), picture(1), picture(2)};
}
const ClanEmblemSettings::Sprites& ClanEmblemSettings::GetElementSprites(int32_t elementIndex) const {
    if (elementIndex < 0)
        throw base::Exception(base::Format("Clan emblems consists only {0} elements", ElementsConstCount));
    return elementIndex == 1 ? _shields : elementIndex == 2 ? _wreaths : _emblems;
}
const std::string& ClanEmblemSettings::GetElementNameKey(int32_t elementIndex) const {
    return _elementsNameKeys[elementIndex < _elementsNameKeys.Count() ? elementIndex : 0];
}

}

namespace ZR_Client::UI::Village {

DESCRIBE(ClanEmblemVisualizer, Base<engine::Component>, _emblemImage, _shieldImage, _wreathImage)

void ClanEmblemVisualizer::SetEmblem(const EmblemPack& emblem) {
    _emblemImage->Sprite = emblem.Emblem;
    _shieldImage->Sprite = emblem.Shield;
    _wreathImage->Sprite = emblem.Wreath;
}

}
