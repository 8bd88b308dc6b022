#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

/// How good something is: the colour of its rim, and of its name.
ENUM(ItemQuality, int32_t, Grey, Green, Blue, Violet, Gold)
/// What a stamp on the corner of an item says.
ENUM(ItemMark, int32_t, None, Taken, Locked, New)
/// Fits: something that was chosen elsewhere can go there.
ENUM(ItemState, int32_t, Usual, Chosen, Fits, Off)

/// A thing as players see it. What stays empty isn't shown.
struct ItemLook {
    std::string Picture; ///< below gui/: "icons/silver"
    ItemQuality Quality{};
    std::string Name, Note, Count;
    int32_t Rank = 0;
    ItemMark Mark{};
    RECORD(ItemLook)
};

/// Fills a slot, card, row or offer of the kit. Each has some of these parts:
///
///     slot->Show({.Picture = "icons/metal", .Quality = ItemQuality::Green, .Count = "31"});
///     slot->SetState(ItemState::Chosen);
class ItemView final : public engine::Component {
public:
    const ItemLook& Look() const noexcept { return m_look; }
    void Show(const ItemLook& look);
    void SetState(ItemState state);
    /// The colour for the name or amount of something that good.
    static engine::Color ColorOf(ItemQuality quality);
    RECORD(ItemView)

private:
    void OnCreated() override;
    void ShowState() const;

    // Each part is there or not.
    engine::Handle<engine::Image> m_frame, m_row, m_picture, m_mark;
    engine::Handle<engine::Label> m_name, m_note, m_count, m_rank;
    engine::Handle<engine::Label> m_colored; // which of them has the colour of the quality
    engine::Handle<engine::SceneObject> m_chosen, m_fits;
    std::string m_frames = "gui/kit/slot_"; // and the quality: the picture of the frame

    ItemLook m_look; // at first what designers show
    ItemState m_state{};
};
