#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

/// The quality of an item, shown by the colour of its frame and name.
ENUM(ItemQuality, int32_t, Grey, Green, Blue, Violet, Gold)
/// The stamp on the corner of an item.
ENUM(ItemMark, int32_t, None, Taken, Locked, New)
/// The state of an item or a slot. Fits: the item that is selected elsewhere can be placed here.
ENUM(ItemState, int32_t, Usual, Chosen, Fits, Off)

/// How an item is displayed. Empty parts are hidden.
struct ItemLook {
    std::string Picture; ///< relative to gui/, such as "icons/silver"
    ItemQuality Quality{};
    std::string Name, Note, Count;
    int32_t Rank = 0;
    ItemMark Mark{};
    RECORD(ItemLook)
};

/// Displays an item in a slot, card, row or offer of the UI kit. Each of them shows only some fields of ItemLook.
///
///     slot->Show({.Picture = "icons/metal", .Quality = ItemQuality::Green, .Count = "31"});
///     slot->SetState(ItemState::Chosen);
class ItemView final : public engine::Component {
public:
    const ItemLook& Look() const noexcept { return m_look; }
    void Show(const ItemLook& look);
    void SetState(ItemState state);
    /// The colour of the quality, for names and amounts.
    static engine::Color ColorOf(ItemQuality quality);
    RECORD(ItemView)

private:
    void OnCreated() override;
    void ShowState() const;

    // All parts are optional.
    engine::Handle<engine::Image> m_frame, m_row, m_picture, m_mark;
    engine::Handle<engine::Label> m_name, m_note, m_count, m_rank;
    engine::Handle<engine::Label> m_colored; // the label that uses the colour of the quality
    engine::Handle<engine::SceneObject> m_chosen, m_fits;
    std::string m_frames = "gui/kit/slot_"; // the path of the frame picture; the quality is appended

    ItemLook m_look; // initially set by designers
    ItemState m_state{};
};
