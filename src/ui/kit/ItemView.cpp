#include "ui/kit/ItemView.h"

#include "app/assets/SpriteLoading.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "ui/touch/Locks.h"

DESCRIBE(ItemLook, Picture, Quality, Name, Note, Count, Rank, Mark)
DESCRIBE(ItemView, Base<engine::Component>, m_frame, m_row, m_picture, m_mark, m_name, m_note, m_count, m_rank,
         m_colored, m_chosen, m_fits, m_frames, m_look, m_state)

static engine::Color FromBytes(int32_t red, int32_t green, int32_t blue) {
    return {float(red) / 255, float(green) / 255, float(blue) / 255, 1};
}

static const engine::Color Dark = FromBytes(0x74, 0x85, 0x8F), Bright = FromBytes(0xF6, 0xEB, 0xD0);

engine::Color ItemView::ColorOf(ItemQuality quality) {
    switch (quality) {
    case ItemQuality::Grey: return FromBytes(0xD5, 0xDE, 0xE4);
    case ItemQuality::Green: return FromBytes(0xB9, 0xE0, 0x7A);
    case ItemQuality::Blue: return FromBytes(0x9C, 0xCB, 0xFF);
    case ItemQuality::Violet: return FromBytes(0xE0, 0xB6, 0xF5);
    case ItemQuality::Gold: return FromBytes(0xFF, 0xD9, 0x78);
    }
    return {};
}

void ItemView::OnCreated() {
    Show(m_look);
    ShowState();
}

static void Write(const engine::Handle<engine::Label>& label, const std::string& text) {
    if (!label) return;
    label->SetText(text);
    label->GetObject().SetActive(!text.empty());
}

/// Hides the image if the path is empty.
static void SetPicture(const engine::Handle<engine::Image>& image, const std::string& path) {
    if (!image) return;
    if (!path.empty()) SpriteLoading::SetSprite(image, path);
    image->GetObject().SetActive(!path.empty());
}

void ItemView::Show(const ItemLook& look) {
    m_look = look;
    SetPicture(m_picture, look.Picture.empty() ? "" : "gui/" + look.Picture);
    SetPicture(m_mark, look.Mark == ItemMark::None ? "" : "gui/kit/stamp_" + base::ToLower(base::EnumText(look.Mark)));
    Write(m_name, look.Name);
    Write(m_note, look.Note);
    Write(m_count, look.Count);
    Write(m_rank, look.Rank > 0 ? std::to_string(look.Rank) : "");
    if (m_rank) m_rank->GetObject().Parent()->SetActive(look.Rank > 0); // including its background
    ShowState();
}

void ItemView::SetState(ItemState state) {
    m_state = state;
    ShowState();
}

void ItemView::ShowState() const {
    const bool isOff = m_state == ItemState::Off;
    const ItemQuality quality = isOff ? ItemQuality::Grey : m_look.Quality;
    SetPicture(m_frame, m_frames + base::ToLower(base::EnumText(quality)));
    SetPicture(m_row, m_state == ItemState::Chosen ? "gui/kit/row_chosen" : isOff ? "gui/kit/row_off" : "gui/kit/row");
    if (m_picture) SetGrey(m_picture->GetObject(), isOff);
    for (const auto& label : {m_name, m_count, m_colored}) {
        if (!label) continue;
        engine::TextStyle style = label->Style();
        style.Color = isOff ? Dark : label == m_colored ? ColorOf(quality) : Bright;
        label->SetStyle(std::move(style));
    }
    if (m_chosen) m_chosen->SetActive(m_state == ItemState::Chosen);
    if (m_fits) m_fits->SetActive(m_state == ItemState::Fits);
}
