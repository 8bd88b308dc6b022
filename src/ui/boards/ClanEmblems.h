#pragma once

#include "base/Guid.h"
#include "core/collections/BXList.h"
#include "engine/assets/Sprite.h"
#include "engine/ui/Image.h"

// Clan emblems consist of three elements, drawn on top of each other: an emblem, a shield and a wreath. Each is chosen
// from a list of pictures. The choice is stored as a GUID.

namespace ZR_Client {

namespace Clans {
struct GuidConverter {
    /// The indices of the emblem, the shield and the wreath.
    using Indexes = std::array<uint16_t, 3>;
    static Indexes GuidToIndexes(const base::Guid& guid);
    static base::Guid IndexesToGuid(const Indexes& indexes);
};
}

struct EmblemPack {
    base::Ref<engine::Sprite> Emblem, Shield, Wreath;
};

/// The available pictures. Clans store indices, so new pictures must be added at the end.
class ClanEmblemSettings final : public engine::Asset {
public:
    /// The game's emblems: content/resources/settings/ClanEmblems.json.
    static base::Ref<ClanEmblemSettings> Current();

    using Sprites = BXList<base::Ref<engine::Sprite>>;
    static constexpr int32_t ElementsConstCount = 3;

    static int32_t ElementsCount() { return ElementsConstCount; }
    /// Uses the first picture if an index doesn't exist.
    EmblemPack GetEmblem(const base::Guid& guid) const;
    /// The pictures to choose from: emblems (0), shields (1) or wreaths (2). Larger indices return the emblems. Throws
    /// Exception if the index is negative.
    const Sprites& GetElementSprites(int32_t elementIndex) const;
    /// The localisation key for the name of the element.
    const std::string& GetElementNameKey(int32_t elementIndex) const;
    RECORD(ClanEmblemSettings)

private:
    BXList<std::string> _elementsNameKeys;
    Sprites _emblems, _shields, _wreaths;
};

}

namespace ZR_Client::UI::Village {

/// Shows the emblem of a clan.
class ClanEmblemVisualizer final : public engine::Component {
public:
    void SetEmblem(const EmblemPack& emblem);
    void SetEmblem(const base::Guid& guid) { SetEmblem(ClanEmblemSettings::Current()->GetEmblem(guid)); }
    RECORD(ClanEmblemVisualizer)

private:
    engine::Handle<engine::Image> _emblemImage, _shieldImage, _wreathImage;
};

}
