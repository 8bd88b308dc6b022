#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"

enum class PanelType : int32_t;

/// Alternative templates for some screens, with which designers can experiment.
class ExperimentalUIConfig final : public engine::Asset {
public:
    class Item {
    public:
        ::PanelType PanelType{};
        BXList<std::string> Variants; ///< paths of templates

        int32_t CurrentVariantIndex() const noexcept { return m_current; }
        const std::string& CurrentVariantPath() const { return Variants[m_current]; }
        /// Selects the next variant, or the first one after the last. The choice is kept until the game is closed.
        void NextVariant() noexcept { m_current = m_current + 1 < Variants.Count() ? m_current + 1 : 0; }
        RECORD(Item)

    private:
        int32_t m_current = 0;
    };

    /// The experiments. If there are several for one screen, the first one is used.
    BXList<Item>& Items() noexcept { return _items; }
    RECORD(ExperimentalUIConfig)

private:
    BXList<Item> _items;
};

class NewsAnnouncerSettings final : public engine::Asset {
public:
    /// True if the player is shown what has changed after an update.
    bool ShowMessageBoard() const noexcept { return _showMessageBoard; }
    RECORD(NewsAnnouncerSettings)

private:
    bool _showMessageBoard = false;
};
