#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"

enum class PanelType : int32_t;

/// Other templates for some screens, so that designers can try them.
class ExperimentalUIConfig final : public engine::Asset {
public:
    class Item {
    public:
        ::PanelType PanelType{};
        BXList<std::string> Variants; ///< paths of templates

        int32_t CurrentVariantIndex() const noexcept { return m_current; }
        const std::string& CurrentVariantPath() const { return Variants[m_current]; }
        /// After the last comes the first. The choice lasts until the game ends.
        void NextVariant() noexcept { m_current = m_current + 1 < Variants.Count() ? m_current + 1 : 0; }
        RECORD(Item)

    private:
        int32_t m_current = 0;
    };

    /// The looks that designers try. Where there are several for one screen, the first counts.
    BXList<Item>& Items() noexcept { return _items; }
    RECORD(ExperimentalUIConfig)

private:
    BXList<Item> _items;
};

class NewsAnnouncerSettings final : public engine::Asset {
public:
    /// Whether the player is told what has changed after an update.
    bool ShowMessageBoard() const noexcept { return _showMessageBoard; }
    RECORD(NewsAnnouncerSettings)

private:
    bool _showMessageBoard = false;
};
