#pragma once

#include "base/Guid.h"
#include "core/collections/BXList.h"
#include "engine/assets/Sprite.h"
#include "engine/ui/Image.h"

// The emblem of a clan: three pictures over each other, of which each has a list. A GUID tells which.

namespace ZR_Client {

namespace Clans {
struct GuidConverter {
    /// The numbers of the emblem, the shield and the wreath.
    using Indexes = std::array<uint16_t, 3>;
    static Indexes GuidToIndexes(const base::Guid& guid);
    static base::Guid IndexesToGuid(const Indexes& indexes);
};
}

struct EmblemPack {
    base::Ref<engine::Sprite> Emblem, Shield, Wreath;
};

/// The pictures that there are. Clans keep their places: new ones come last.
class ClanEmblemSettings final : public engine::Asset {
public:
    /// The emblems of the game: content/resources/settings/ClanEmblems.json.
    static base::Ref<ClanEmblemSettings> Current();

    using Sprites = BXList<base::Ref<engine::Sprite>>;
    static constexpr int32_t ElementsConstCount = 3;

    static int32_t ElementsCount() { return ElementsConstCount; }
    /// The first picture stands for one that there isn't.
    EmblemPack GetEmblem(const base::Guid& guid) const;
    /// Throws Exception for a negative one.
    const Sprites& GetElementSprites(int32_t elementIndex) const;
    /// What the element is called.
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
