#pragma once

#include "engine/assets/TextAsset.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/screens/Subpanel.h"

// Pages with long texts.

/// The credits. The list scrolls by itself, and pauses when the player moves it.
class CreditsSubpanel final : public Subpanel {
public:
    void OnInit() override;
    void Show() override;
    void Hide() override;
    RECORD(CreditsSubpanel)

private:
    using Row = base::Ref<engine::SceneObject>;

    void CleanUp() override;
    void OnTick() override;
    void AddRow(const Row& row, const BXList<std::string>& texts);
    void PauseAutoScroll();

    engine::Handle<ZRScrollList> m_scrollList;
    Row m_companyLogoPrototype, m_departmentLinePrototype, m_developerLinePrototype, m_spacePrototype;
    /// An XML document "Elements" with "CompanyLogo", "Department" (Name), "Developer" (Title, Name) and "Space".
    base::Ref<engine::TextAsset> m_creditsXML;
    float m_autoScrollSpeed = 0.05f;    // the fraction of the whole list per second
    float m_autoScrollReEnableTime = 2; // in seconds after the player has moved the list

    bool m_autoscrollEnabled = false;
    float m_currentScrollPercent = 0; // from 0 to 1
    float m_currentAutoScrollReEnableTimer = 0;
};

/// Texts with several sections, such as the terms of use.
class LicenseSubpanel final : public Subpanel {
public:
    struct LicenseItem {
        std::string m_header;       // a text ID
        BXList<std::string> m_text; // text IDs
        RECORD(LicenseItem)
    };

    void Show() override;
    void ClearScrollList() { m_scrollList->Clear(); }
    RECORD(LicenseSubpanel)

private:
    void CleanUp() override;
    void AddText(const std::string& path, const std::string& id);

    engine::Handle<ZRScrollList> m_scrollList;
    BXList<LicenseItem> m_licenseItems;
    std::string m_itemPrototypePath, m_itemHeaderPrototypePath;
    bool m_needUpdate = true;
};
